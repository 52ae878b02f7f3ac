#include "battle/enemies/late/high_table.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/thunder.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/late/cast_circle.h"
#include "battle/towers/shooting_tower.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Enemy36Skill0);
REGISTER_COMPONENT(Enemy36Skill1);
REGISTER_COMPONENT(Enemy37Skill0);

// ---- the Oath Guard ----

void Enemy36Skill0::Describe(Type<Enemy36Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_effect1", &Enemy36Skill0::_effect1).Required();
}

void Enemy36Skill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnGetKilled += {this, &Enemy36Skill0::HandleOnGetKilled};
}

void Enemy36Skill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    EndShield();
}

void Enemy36Skill0::PlaySkill() {
    AnimatedSkill::PlaySkill();
    // When the cast is cut off and no shield comes, he strikes back no longer than it would have lasted.
    if (!_effect1->IsSelfActive()) RaiseTray(GetDurationSkill());
}

void Enemy36Skill0::OnHit() {
    SkillKit::Protect(enemy.Get(), softening, shieldTime);
    _effect1->SetActive(true);
    RaiseTray(shieldTime);
}

void Enemy36Skill0::RaiseTray(float time) {
    enemy->OnTakeDamage -= {this, &Enemy36Skill0::ReturnHit};
    enemy->OnTakeDamage += {this, &Enemy36Skill0::ReturnHit};
    TimerService::Instance().Invoke(this, &Enemy36Skill0::EndShield, time);
}

void Enemy36Skill0::EndShield() {
    _effect1->SetActive(false);
    enemy->OnTakeDamage -= {this, &Enemy36Skill0::ReturnHit};
}

void Enemy36Skill0::ReturnHit(const Hit& hit) {
    BaseUnit* attacker = hit.attacker;
    if (!attacker || attacker->IsDead() || hit.damage <= 0) return;
    if (dynamic_cast<BaseTower*>(attacker) || dynamic_cast<TowerCrew*>(attacker)) return;
    // A hero who strikes back too must not keep the two of them at it for ever.
    if (std::exchange(isStrikingBack, true)) return;
    enemy->EventAttack({hit.damage * returned, hit.damageType, hit.attackType, enemy.Get(), attacker});
    isStrikingBack = false;
}

void Enemy36Skill1::Describe(Type<Enemy36Skill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_posEffect", &Enemy36Skill1::_posEffect);
    t.Field("_liveTimeEffect", &Enemy36Skill1::_liveTimeEffect);
    t.Field("signEffect", &Enemy36Skill1::signEffect);
}

void Enemy36Skill1::PlaySkill() {
    AnimatedSkill::PlaySkill();
    SetReady(true);
    SkillKit::Show(signEffect, enemy->PlaceBeside(_posEffect), 0.7f, 1.2f);
}

void Enemy36Skill1::OnHit() {
    StartCooldown();
    auto* blast = EffectSpawner::Instance()->TakeEffect<GuardSlam>(EffectIdConstants::EFFECT_ENEMY36_SKILL1);
    if (!blast) return;
    blast->InitEffect(enemy->PlaceBeside(_posEffect), damage, weakTime, weakness, TypeOfDamage(), enemy.Get(),
                      _liveTimeEffect);
}

// ---- the Thunder Priest ----

void Enemy37Skill0::Describe(Type<Enemy37Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_collider", &Enemy37Skill0::_collider).Required();
    t.Field("_idEffectThunder", &Enemy37Skill0::_idEffectThunder);
    t.Field("cloudEffect", &Enemy37Skill0::cloudEffect);
}

void Enemy37Skill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    _collider->SetActiveCollider(false);
}

void Enemy37Skill0::PlaySkill() {
    _listAlly.clear();
    // The table counts those besides the first.
    _collider->Init(furtherVictims + 1, enemy->attackRange, {this, &Enemy37Skill0::Choose});
    _collider->OpenFor(GetDurationSkill());
    AnimatedSkill::PlaySkill();
}

void Enemy37Skill0::Choose(BaseUnit* unit) {
    _listAlly.push_back(unit);
    SkillKit::Show(cloudEffect, unit->Position());
}

void Enemy37Skill0::OnHit() {
    _collider->SetActiveCollider(false);
    for (const LifeRef<BaseUnit>& chosen : _listAlly) {
        BaseUnit* unit = chosen.Get();
        if (!unit || unit->IsDead()) continue;
        if (auto* thunder = EffectSpawner::Instance()->TakeEffect<PriestThunder>(_idEffectThunder))
            thunder->InitEffect(stunChance, stunTime, unit);
        unit->EventTakeDamage({damage, TypeOfDamage(), AttackType::OTHER, enemy.Get(), unit});
    }
}
