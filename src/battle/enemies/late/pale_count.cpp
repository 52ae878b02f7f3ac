#include "battle/enemies/late/pale_count.h"

#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"

REGISTER_COMPONENT(Enemy27Controller);
REGISTER_COMPONENT(Enemy27Skill0);
REGISTER_COMPONENT(Enemy27Skill1);
REGISTER_COMPONENT(Enemy27Skill2);
REGISTER_COMPONENT(Enemy27Skill3);

// ---- how he fights ----

void Enemy27Controller::OnEnable() {
    BaseRangedEnemy::OnEnable();
    wasLeft = false;
}

bool Enemy27Controller::IsPlayingSkill() const {
    return IsPlaying(Anim::SKILL1_NAME) || IsPlaying(Anim::SKILL2_NAME) || IsPlaying(Anim::SKILL3_NAME) ||
           IsPlaying(Anim::SKILL4_NAME);
}

void Enemy27Controller::UpdateManually() {
    if (IsPlayingSkill()) return;
    if (AIState != AI_STATE::ATTACK) return Act();
    if (isStun) return;
    // Else he would stand for good, and shoot across the map at a blocker who has walked away.
    if (!isHunting && !isTaunted && (wasLeft || !target || target->IsDead()))
        return isBeingBlocked ? OnCancelCombat() : FindEnemy();
    if (canAttack && readyToAttack && !isHeldByClip) isHunting ? HuntAndStrike() : UpdateAttackState();
}

void Enemy27Controller::UpdateAttackState() {
    if (BaseSkillEnemy* skill = GetSkillActiveReady(); skill && CheckCanUseSkill() && target) {
        PauseAttack(skill->GetDurationSkill());
        return skill->PlaySkill();
    }
    PauseAttack(attackTime);
    if (!target) return;
    if (!onlyShoots && IsInStrikingRange()) {
        FaceTarget(false);
        return PlayAttack(GetAnimationName(AnimationType::MELEE_ATTACK));
    }
    shotTarget = target;
    FaceShotTarget();
    PlayAttack(GetAnimationName(AnimationType::RANGE_ATTACK));
    PlayAttackRangeSound();
}

void Enemy27Controller::UpdateAIState() {
    if (IsDead()) return;
    if (target && !target->IsDead()) return SetState(AI_STATE::ATTACK);
    SendBlockerAway();
    OnCancelCombat();
}

void Enemy27Controller::StopFor(BaseUnit* challenger) {
    wasLeft = false;
    BaseRangedEnemy::StopFor(challenger);
}

void Enemy27Controller::OnCancelCombat() {
    wasLeft = IsPlayingSkill();
    if (!wasLeft) BaseRangedEnemy::OnCancelCombat();
}

void Enemy27Controller::FindEnemy() {
    wasLeft = false;
    std::erase_if(enemyInSight, [](const auto& seen) { return !seen || seen->IsDead(); });
    if (!enemyInSight.empty()) {
        target = enemyInSight[0];
        return SetState(AI_STATE::ATTACK);
    }
    target = nullptr;
    if (IsPlayingSkill()) return;
    SetState(AI_STATE::MOVE);
    FacePoint(nextPoint);
}

// ---- his skills ----

void Enemy27Skill0::Describe(Type<Enemy27Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_rangeDetect", &Enemy27Skill0::_rangeDetect);
}

void Enemy27Skill0::OnHit() {
    Shield(enemy.Get());
    for (BaseUnit* unit : SkillKit::UnitsIn({enemy->Position(), Reach()}))
        if (unit != enemy.Get()) Shield(unit);
}

void Enemy27Skill0::Shield(BaseUnit* unit) {
    Lay<Enemy27ShieldEffect>(EffectIdConstants::ENEMY_27_SHIELD, unit, [&](Enemy27ShieldEffect& shield) {
        shield.SetShield(shieldHealth, shieldTime, unit);
        shield.SetSize(unit->headEffectOffset.y);
    });
}

void Enemy27Skill1::OnHit() {
    BaseUnit* count = enemy.Get();
    Lay<SpilledWine>(EffectIdConstants::ENEMY_27_MAGIC_AREA, count, [&](SpilledWine& wine) {
        wine.InitMagicArea(count, wineTime, {this, &Enemy27Skill1::Stain});
    });
    SkillKit::RaiseByPart(count, StatType::ATTACK_SPEED, haste, wineTime,
                          {.by = count, .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
}

void Enemy27Skill1::Stain(BaseUnit* unit) {
    SkillKit::Burn(unit, damage, wineTime, enemy.Get(), {.damageType = DamageType::MAGIC});
    SkillKit::LowerByPart(unit, StatType::RESISTANCE, weakness, wineTime,
                          {.by = enemy.Get(), .kind = EFFECT_TYPE::REDUCE_RESISTANCE});
}

void Enemy27Skill2::Describe(Type<Enemy27Skill2>& t) {
    t.Base<AnimatedSkill>();
    t.Field("rangeCircle", &Enemy27Skill2::rangeCircle).Required();
    t.Field("posBlood", &Enemy27Skill2::posBlood);
}

void Enemy27Skill2::OnWake() {
    BaseSkillEnemy::OnWake();
    rangeCircle->UnitOutRange += {this, &Enemy27Skill2::HandleUnitOutRange};
}

void Enemy27Skill2::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    rangeCircle->SetRange(Reach());
}

void Enemy27Skill2::OnHit() {
    BaseUnit* count = enemy.Get();
    SkillKit::Flash(EffectIdConstants::ENEMY_HEALING, count, drinkTime, SkillKit::SizeOf(*count));
    const std::vector<LifeRef<BaseUnit>> guests = rangeCircle->listUnitDetect;
    for (size_t i = 0; i < guests.size() && static_cast<float>(i) < victims; ++i) {
        BaseUnit* guest = guests[i].Get();
        if (!guest || guest->IsDead()) continue;
        Lay<Enemy27LifeSteal>(EffectIdConstants::ENEMY_27_LIFE_STEAL, count, [&](Enemy27LifeSteal& straw) {
            straw.SetHealingData(count, guest, sip, drinkTime, interval, posBlood.Get());
        });
    }
}

void Enemy27Skill2::HandleUnitOutRange(BaseUnit* unit) {
    if (unit->IsDead()) return;
    for (Enemy27LifeSteal* straw : enemy->GetEffects<Enemy27LifeSteal>())
        if (straw->GetHeroUnit() == unit) straw->ForceExpire();
}

void Enemy27Skill3::PlaySkill() {
    AnimatedSkill::PlaySkill();
    SkillKit::Protect(enemy.Get(), softening, GetDurationSkill());
}

void Enemy27Skill3::OnHit() {
    for (BaseUnit* unit : SkillKit::UnitsIn({enemy->Position(), Reach(), LayerConstants::ALLY_ONLY}))
        enemy->EventAttack({damage, DamageType::MAGIC, AttackType::AOE, enemy.Get(), unit});
}
