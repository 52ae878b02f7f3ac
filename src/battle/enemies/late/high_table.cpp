/*
 * The guard's shield, his slam and the priest's thunder, each begun by PlaySkill and carried out
 * in OnHit. While the shield is up, ReturnHit listens to the hits the guard takes; a timer, a new
 * row or his death ends that through EndShield. The slam starts its cooldown at the hit and leaves
 * the harm to a blast effect. The priest lets his circle gather victims during the cast, and
 * strikes those who still live when the hit comes.
 */
#include "battle/enemies/late/high_table.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/thunder.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/late/cast_circle.h"
#include "battle/towers/shooting_tower.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(OathGuardSkill0);
REGISTER_COMPONENT(OathGuardSkill1);
REGISTER_COMPONENT(ThunderPriestSkill0);

// ---- the Oath Guard ----

void OathGuardSkill0::Describe(Type<OathGuardSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_effect1", &OathGuardSkill0::_effect1).Required();
}

void OathGuardSkill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnGetKilled += {this, &OathGuardSkill0::HandleOnGetKilled};
}

void OathGuardSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    EndShield();
}

void OathGuardSkill0::PlaySkill() {
    AnimatedSkill::PlaySkill();
    // When the cast is cut off and no shield comes, he strikes back no longer than it would have lasted.
    if (!_effect1->IsSelfActive()) BeginShield(GetDurationSkill());
}

void OathGuardSkill0::OnHit() {
    // Protection and returned hits get the same time, so that neither outlasts the other.
    SkillKit::Protect(enemy.Get(), protection, shieldTime);
    _effect1->SetActive(true);
    BeginShield(shieldTime);
}

void OathGuardSkill0::BeginShield(float time) {
    // Taking the listener off first keeps it single. The cast and its hit can both come through
    // here, and two listeners would return each hit twice.
    enemy->OnTakeDamage -= {this, &OathGuardSkill0::ReturnHit};
    enemy->OnTakeDamage += {this, &OathGuardSkill0::ReturnHit};
    TimerService::Instance().Invoke(this, &OathGuardSkill0::EndShield, time);
}

void OathGuardSkill0::EndShield() {
    _effect1->SetActive(false);
    enemy->OnTakeDamage -= {this, &OathGuardSkill0::ReturnHit};
}

void OathGuardSkill0::ReturnHit(const Hit& hit) {
    BaseUnit* attacker = hit.attacker;
    if (!attacker || attacker->IsDead() || hit.damage <= 0) return;
    if (dynamic_cast<BaseTower*>(attacker) || dynamic_cast<TowerCrew*>(attacker)) return;
    // A hero who strikes back too must not keep the two of them at it for ever.
    if (std::exchange(isStrikingBack, true)) return;
    enemy->EventAttack({hit.damage * returned, hit.damageType, hit.attackType, enemy.Get(), attacker});
    // Lowered only once the blow is through, because an answer to it can arrive inside that call.
    isStrikingBack = false;
}

void OathGuardSkill1::Describe(Type<OathGuardSkill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_posEffect", &OathGuardSkill1::_posEffect);
    t.Field("_liveTimeEffect", &OathGuardSkill1::_liveTimeEffect);
    t.Field("signEffect", &OathGuardSkill1::signEffect);
}

void OathGuardSkill1::PlaySkill() {
    AnimatedSkill::PlaySkill();
    // He stays ready while he swings, and OnHit starts the cooldown, so a swing that is cut off
    // can be tried again.
    SetReady(true);
    SkillKit::Show(signEffect, enemy->PointBesideBody(_posEffect), 0.7f, 1.2f);
}

void OathGuardSkill1::OnHit() {
    StartCooldown();
    auto* blast =
        EffectSpawner::Instance()->TakeEffect<OathGuardSlam>(EffectIdConstants::EFFECT_ENEMY36_SKILL1);
    if (!blast) return;
    blast->InitEffect(enemy->PointBesideBody(_posEffect), damage, weakTime, weakness, TypeOfDamage(),
                      enemy.Get(), _liveTimeEffect);
}

// ---- the Thunder Priest ----

void ThunderPriestSkill0::Describe(Type<ThunderPriestSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_collider", &ThunderPriestSkill0::_collider).Required();
    t.Field("_idEffectThunder", &ThunderPriestSkill0::_idEffectThunder);
    t.Field("cloudEffect", &ThunderPriestSkill0::cloudEffect);
}

void ThunderPriestSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    _collider->SetActiveCollider(false);
}

void ThunderPriestSkill0::PlaySkill() {
    // Emptied before the circle opens, or those chosen in a cast that was cut off would be struck
    // by this one.
    _listAlly.clear();
    // The table counts those besides the first.
    _collider->Init(furtherVictims + 1, enemy->attackRange, {this, &ThunderPriestSkill0::Choose});
    _collider->OpenFor(GetDurationSkill());
    AnimatedSkill::PlaySkill();
}

// Only marks the unit with a cloud; the harm waits for OnHit.
void ThunderPriestSkill0::Choose(BaseUnit* unit) {
    _listAlly.push_back(unit);
    SkillKit::Show(cloudEffect, unit->Position());
}

void ThunderPriestSkill0::OnHit() {
    // Closed before the walk through the list, so that Choose adds nobody to it meanwhile.
    _collider->SetActiveCollider(false);
    for (const LifeRef<BaseUnit>& chosen : _listAlly) {
        BaseUnit* unit = chosen.Get();
        if (!unit || unit->IsDead()) continue;
        if (auto* thunder = EffectSpawner::Instance()->TakeEffect<PriestThunder>(_idEffectThunder))
            thunder->InitEffect(stunChance, stunTime, unit);
        // The damage falls even when no thunder effect could be taken; only the chance of a stun
        // goes with the effect.
        unit->EventTakeDamage({damage, TypeOfDamage(), AttackType::OTHER, enemy.Get(), unit});
    }
}
