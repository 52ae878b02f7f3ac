/*
 * How the count fights, and his four skills. UpdateManually leaves him alone while a skill clip
 * plays, lets him walk when he is not attacking, and otherwise checks his target before he may
 * strike. A combat that ends in the middle of a clip is only noted in wasLeft, and a later update
 * acts on it. The skills shield those around him, stain them with wine, drink their health through
 * straws, or strike everyone in reach.
 */
#include "battle/enemies/late/pale_count.h"

#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"

REGISTER_COMPONENT(PaleCount);
REGISTER_COMPONENT(PaleCountSkill0);
REGISTER_COMPONENT(PaleCountSkill1);
REGISTER_COMPONENT(PaleCountSkill2);
REGISTER_COMPONENT(PaleCountSkill3);

// ---- how he fights ----

void PaleCount::OnEnable() {
    BaseRangedEnemy::OnEnable();
    // A leave still pending from before must not break off his first fight after he is enabled.
    wasLeft = false;
}

bool PaleCount::IsPlayingSkill() const {
    return IsPlaying(Anim::SKILL1_NAME) || IsPlaying(Anim::SKILL2_NAME) || IsPlaying(Anim::SKILL3_NAME) ||
           IsPlaying(Anim::SKILL4_NAME);
}

void PaleCount::UpdateManually() {
    if (IsPlayingSkill()) return;
    if (AIState != AI_STATE::ATTACK) return MoveOrFight();
    // A stunned count does not look for a new target either; wasLeft keeps its value until the
    // stun is over.
    if (isStunned) return;
    // Else he would stand for good, and shoot across the map at a blocker who has walked away.
    if (!isHunting && !isTaunted && (wasLeft || !target || target->IsDead()))
        return isBeingBlocked ? OnCancelCombat() : ChooseNextTarget();
    if (canAttack && readyToAttack && !isHeldByClip) isHunting ? HuntAndStrike() : UpdateAttackState();
}

void PaleCount::UpdateAttackState() {
    // A ready skill goes before any blow, and the pause is then as long as the skill and not
    // attackTime.
    if (BaseSkillEnemy* skill = GetSkillActiveReady(); skill && CheckCanUseSkill() && target) {
        PauseAttack(skill->GetDurationSkill());
        return skill->PlaySkill();
    }
    // The pause begins even without a target, so he tries again only after attackTime.
    PauseAttack(attackTime);
    if (!target) return;
    // He strikes by hand only when the target is near and he is not bound to shooting; otherwise
    // the same target is shot at.
    if (!onlyShoots && IsInStrikingRange()) {
        FaceTarget(false);
        return PlayAttack(ChooseClip(AnimationType::MELEE_ATTACK));
    }
    shotTarget = target;
    FaceShotTarget();
    PlayAttack(ChooseClip(AnimationType::RANGE_ATTACK));
    PlayAttackRangeSound();
}

void PaleCount::UpdateAIState() {
    if (IsDead()) return;
    if (target && !target->IsDead()) return SetState(AI_STATE::ATTACK);
    SendBlockerAway();
    OnCancelCombat();
}

void PaleCount::StopFor(BaseUnit* blocker) {
    // A new blocker cancels a leave that was put off for the last one.
    wasLeft = false;
    BaseRangedEnemy::StopFor(blocker);
}

// During a skill clip this only takes note. Once the clip is over, UpdateManually calls it again
// if he is still blocked, and then the base class really ends the combat.
void PaleCount::OnCancelCombat() {
    wasLeft = IsPlayingSkill();
    if (!wasLeft) BaseRangedEnemy::OnCancelCombat();
}

void PaleCount::ChooseNextTarget() {
    wasLeft = false;
    // The dead and the vanished have to go first, because the entry at the front is taken without
    // another look.
    std::erase_if(enemiesInSight, [](const auto& seen) { return !seen || seen->IsDead(); });
    if (!enemiesInSight.empty()) {
        target = enemiesInSight[0];
        return SetState(AI_STATE::ATTACK);
    }
    target = nullptr;
    // He keeps the attack state until the clip ends. The missing target then brings UpdateManually
    // back here, and he walks on.
    if (IsPlayingSkill()) return;
    SetState(AI_STATE::MOVE);
    FacePoint(nextPoint);
}

// ---- his skills ----

void PaleCountSkill0::Describe(Type<PaleCountSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_rangeDetect", &PaleCountSkill0::_rangeDetect);
}

void PaleCountSkill0::OnHit() {
    Shield(enemy.Get());
    // The search may find the count himself, who already has his shield from the line above.
    for (BaseUnit* unit : SkillKit::UnitsIn({enemy->Position(), Reach()}))
        if (unit != enemy.Get()) Shield(unit);
}

void PaleCountSkill0::Shield(BaseUnit* unit) {
    Lay<PaleCountShield>(EffectIdConstants::ENEMY_27_SHIELD, unit, [&](PaleCountShield& shield) {
        shield.SetShield(shieldHealth, shieldTime, unit);
        shield.SetSize(unit->headEffectOffset.y);
    });
}

void PaleCountSkill1::OnHit() {
    BaseUnit* count = enemy.Get();
    Lay<PaleCountWine>(EffectIdConstants::ENEMY_27_MAGIC_AREA, count, [&](PaleCountWine& wine) {
        wine.InitMagicArea(count, wineTime, {this, &PaleCountSkill1::Stain});
    });
    // His haste is given the same time as the wine he stands in.
    SkillKit::RaiseByPart(count, StatType::ATTACK_SPEED, haste, wineTime,
                          {.by = count, .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
}

// The wine calls this for a unit it touches. Burn and weakness both run for a full wineTime,
// counted from that touch.
void PaleCountSkill1::Stain(BaseUnit* unit) {
    SkillKit::Burn(unit, damage, wineTime, enemy.Get(), {.damageType = DamageType::MAGIC});
    SkillKit::LowerByPart(unit, StatType::RESISTANCE, weakness, wineTime,
                          {.by = enemy.Get(), .kind = EFFECT_TYPE::REDUCE_RESISTANCE});
}

void PaleCountSkill2::Describe(Type<PaleCountSkill2>& t) {
    t.Base<AnimatedSkill>();
    t.Field("rangeCircle", &PaleCountSkill2::rangeCircle).Required();
    t.Field("posBlood", &PaleCountSkill2::posBlood);
}

void PaleCountSkill2::OnWake() {
    BaseSkillEnemy::OnWake();
    rangeCircle->UnitOutRange += {this, &PaleCountSkill2::HandleUnitOutRange};
}

void PaleCountSkill2::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    rangeCircle->SetRange(Reach());
}

void PaleCountSkill2::OnHit() {
    BaseUnit* count = enemy.Get();
    SkillKit::ShowOn(EffectIdConstants::ENEMY_HEALING, count, drinkTime, SkillKit::SizeOf(*count));
    // A copy, so that the loop is not upset if units enter or leave the circle while the straws
    // are laid.
    const std::vector<LifeRef<BaseUnit>> guests = rangeCircle->listUnitDetect;
    for (size_t i = 0; i < guests.size() && static_cast<float>(i) < victims; ++i) {
        BaseUnit* guest = guests[i].Get();
        if (!guest || guest->IsDead()) continue;
        Lay<PaleCountLifeSteal>(
            EffectIdConstants::ENEMY_27_LIFE_STEAL, count, [&](PaleCountLifeSteal& straw) {
                straw.SetHealingData(count, guest, healthPerDrink, drinkTime, interval, posBlood.Get());
            });
    }
}

// A living guest who walks out of the circle breaks his own straw; the others go on drinking.
void PaleCountSkill2::HandleUnitOutRange(BaseUnit* unit) {
    if (unit->IsDead()) return;
    for (PaleCountLifeSteal* straw : enemy->GetEffects<PaleCountLifeSteal>())
        if (straw->GetHeroUnit() == unit) straw->ForceExpire();
}

void PaleCountSkill3::PlaySkill() {
    AnimatedSkill::PlaySkill();
    // He is protected from the start of the cast and for its length, not from the hit onwards.
    SkillKit::Protect(enemy.Get(), protection, GetDurationSkill());
}

void PaleCountSkill3::OnHit() {
    // The damage is not shared out: with 50 damage and three units in reach, each is dealt 50.
    for (BaseUnit* unit : SkillKit::UnitsIn({enemy->Position(), Reach(), LayerConstants::ALLY_ONLY}))
        enemy->EventAttack({damage, DamageType::MAGIC, AttackType::AOE, enemy.Get(), unit});
}
