#include "battle/enemies/late/glimmermere.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/late/cast_circle.h"
#include "data/formulas/stats_utils.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Enemy28Skill0);
REGISTER_COMPONENT(Enemy29Skill0);
REGISTER_COMPONENT(Enemy30);
REGISTER_COMPONENT(Enemy30Skill0);
REGISTER_COMPONENT(Enemy31);
REGISTER_COMPONENT(Enemy31Skill0);

// ---- the Moon Howler ----

void Enemy28Skill0::Describe(Type<Enemy28Skill0>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("howlEffect", &Enemy28Skill0::howlEffect);
}

void Enemy28Skill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnAttack += {this, &Enemy28Skill0::HandleOnAttack};
}

void Enemy28Skill0::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    CalmDown();
}

void Enemy28Skill0::HandleOnAttack(const Hit&) {
    _valueIncrease = std::min<float>(_valueIncrease + hasteStep, mostHaste);
    SkillKit::RaiseByPart(enemy.Get(), StatType::ATTACK_SPEED, _valueIncrease, patience,
                          {.by = enemy.Get(), .kind = EFFECT_TYPE::BUFF});
    TimerService::Instance().Invoke(this, &Enemy28Skill0::CalmDown, patience);
    SkillKit::Show(howlEffect, enemy->EffectHeadPoint(), 0.9f, 0.6f + _valueIncrease);
}

// ---- the Hush Witch ----

void Enemy29Skill0::Describe(Type<Enemy29Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_rangeSkill", &Enemy29Skill0::_rangeSkill).Required();
    t.Field("ringEffect", &Enemy29Skill0::ringEffect);
}

void Enemy29Skill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    _rangeSkill->Init(victims, enemy->maxAttackRange, {this, &Enemy29Skill0::Hush});
}

void Enemy29Skill0::OnHit() {
    const float time = GetDurationSkill();
    _rangeSkill->OpenFor(time);
    SkillKit::Show(EffectIdConstants::ENEMY_29_EFFECT_HEAD, enemy->EffectHeadPoint(), time);
    if (const LifeRef<BaseEffect> ring = SkillKit::Show(ringEffect, enemy->Position()))
        ring->SetSize(enemy->maxAttackRange);
}

void Enemy29Skill0::Hush(BaseUnit* unit) {
    SkillKit::Flash(EffectIdConstants::ENEMY_29_EFFECT_BUFF_SKILL, unit, slowTime);
    if (std::count(s_listUnitGetAffect.begin(), s_listUnitGetAffect.end(), unit) > 0) return;
    const SkillKit::StatOptions options{.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    SkillKit::Lower(unit, StatType::ATTACK_SPEED,
                    StatsUtils::GetAttackSpeedIncrease(slowness, unit->attackTime), slowTime, options);
    SkillKit::Lower(unit, StatType::MOVE_SPEED, slowness, slowTime, options);
    // On the battle, for the witch may be gone before it wears off.
    Scene().Start(HushFor(unit, slowTime));
}

Routine Enemy29Skill0::HushFor(LifeRef<BaseUnit> unit, float time) {
    s_listUnitGetAffect.push_back(unit);
    co_await Seconds(time);
    std::erase_if(s_listUnitGetAffect, [&](const auto& hushed) { return !hushed || hushed == unit; });
}

// ---- the Thorn Archer ----

void Enemy30::Attack() {
    if (!target) return;
    damage = std::max(GetRandomMeleeDamage(), 0.0f);
    EventAttack({damage, damageType, AttackType::MELEE, this, target.Get()});
}

void Enemy30Skill0::OnHit() {
    auto& archer = dynamic_cast<Enemy30&>(*enemy);
    BaseUnit* victim = (archer.target ? archer.target : archer.shotTarget).Get();
    if (!victim) return;
    LaunchBullet(archer.skillBullet, {.damage = archer.damage * 2,
                                      .shooter = &archer,
                                      .from = archer.GetFirePoint(),
                                      .target = victim,
                                      .time = archer.flightTime});
}

// ---- the Drummer ----

void Enemy31::EndMarch() {
    usesSkillGait = hasCast = false;
    Stop(cooling);
    cooling = Start(WaitCountTimeCooldown());
}

Routine Enemy31::WaitCountTimeCooldown() {
    do {
        co_await Seconds(cooldown);
        while (isStun) co_await NextStep();
    } while (isSilent);
    usesSkillGait = true;
    ShowMarch();
}

void Enemy31::ShowMarch() {
    if (IsWalkingAnimated()) SetAnimation(GetAnimationName(AnimationType::MOVE), true);
}

void Enemy31::SetDirection(Vec2 value) {
    if (usesSkillGait && !IsDead()) BeatPot();
    BaseEnemy::SetDirection(value);
}

void Enemy31::BeatPot() {
    auto* skill = Get<Enemy31Skill0>();
    skill->BeginBeat();
    if (!std::exchange(hasCast, true))
        TimerService::Instance().Invoke(this, &Enemy31::EndMarch, skill->GetDurationSkill());
}

void Enemy31::UpdateMoveState() {
    if (!IsWalkingAnimated()) SetDirection(_direction);
    BaseEnemy::UpdateMoveState();
}

void Enemy31Skill0::Describe(Type<Enemy31Skill0>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("_rangeSkill", &Enemy31Skill0::_rangeSkill).Required();
    t.Field("beatEffect", &Enemy31Skill0::beatEffect);
}

void Enemy31Skill0::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    StartCooldown();
    auto& drummer = dynamic_cast<Enemy31&>(*enemy);
    drummer.cooldown = data.cooldown;
    drummer.EndMarch();
    _rangeSkill->Init(dancers, radius, {this, &Enemy31Skill0::Hurry});
}

void Enemy31Skill0::BeginBeat() {
    PlaySkill();
    if (_rangeSkill->IsOpen()) return;  // the last beat still sounds
    _rangeSkill->OpenFor(GetDurationSkill());
    enemy->PlaySkillSound(0);
    if (const LifeRef<BaseEffect> beat = SkillKit::Show(beatEffect, enemy->Position())) beat->SetSize(radius);
}

void Enemy31Skill0::Hurry(BaseUnit* unit) {
    const SkillKit::StatOptions options{.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    SkillKit::Raise(unit, StatType::MOVE_SPEED, pace, hasteTime, options);
    SkillKit::RaiseByPart(unit, StatType::ATTACK_SPEED, haste, hasteTime, options);
    SkillKit::Flash(EffectIdConstants::ENEMY_31_EFFECT_BUFF, unit, hasteTime);
}
