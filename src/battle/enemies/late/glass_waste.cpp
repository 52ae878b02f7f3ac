#include "battle/enemies/late/glass_waste.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/late/late_shots.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Enemy32);
REGISTER_COMPONENT(Enemy32Skill0);
REGISTER_COMPONENT(Enemy32Skill1);
REGISTER_COMPONENT(Enemy34);
REGISTER_COMPONENT(Enemy34Skill0);
REGISTER_COMPONENT(Enemy35);

// ---- the Glass Wasp ----

void Enemy32::RegisterAnimationEvents() {
    BaseRangedEnemy::RegisterAnimationEvents();
    SubscribeAnimationEvent({this, &Enemy32::AttackRange}, ATTACK_MELEE_NAME);
}

void Enemy32Skill0::Describe(Type<Enemy32Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idBulletSkill", &Enemy32Skill0::_idBulletSkill);
    t.Field("_speedBullet", &Enemy32Skill0::_speedBullet);
}

void Enemy32Skill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim || victim->IsDead()) return;
    StartCooldown();
    if (auto* sting = PutBullet<BulletEnemy32>(_idBulletSkill, FirePoint()))
        sting->Init(_speedBullet, burstRadius, damage, enemy.Get(), victim);
}

void Enemy32Skill1::Describe(Type<Enemy32Skill1>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("chipEffect", &Enemy32Skill1::chipEffect);
}

void Enemy32Skill1::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnTakeDamage += {this, &Enemy32Skill1::HandleOnTakeDamage};
}

void Enemy32Skill1::HandleOnTakeDamage(const Hit& hit) {
    if (enemy->usesSkillGait || enemy->IsDead() || hit.damage < 0) return;
    enemy->usesSkillGait = true;
    SkillKit::Lower(enemy.Get(), StatType::MOVE_SPEED, slowness, slowTime,
                    {.by = hit.attacker, .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
    SkillKit::Show(chipEffect, enemy->Position());
    TimerService::Instance().Invoke(this, &Enemy32Skill1::Recover, slowTime);
}

// ---- the Ruin Brute ----

static constexpr std::string_view kRage = SKILL_NAME;

void Enemy34::UpdateMoveState() {
    if (IsWalkingAnimated())
        BaseEnemy::UpdateMoveState();
    else if (!IsPlaying(kRage))
        OnStepComplete();
}

void Enemy34::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    needs.looks.push_back({.skin = std::string(SKIN_POWER)});
    needs.Clip(kRage, kRage);
}

void Enemy34Skill0::Describe(Type<Enemy34Skill0>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("windUpEffect", &Enemy34Skill0::windUpEffect);
    t.Field("blowEffect", &Enemy34Skill0::blowEffect);
}

void Enemy34Skill0::ReadRow(const SkillData& dataSkill) {
    data = dataSkill;
    _isActiveSkill = false;
    enemy->SubscribeAnimationEvent({this, &Enemy34Skill0::PopCork}, kRage);
    enemy->OnTakeDamage -= {this, &Enemy34Skill0::HandleOnTakeDamage};
    // Who listens only after the life has begun hears of a hit when it has been applied.
    TimerService::Instance().Invoke(this, &Enemy34Skill0::Watch, 0.5f);
}

void Enemy34Skill0::Watch() { enemy->OnTakeDamage += {this, &Enemy34Skill0::HandleOnTakeDamage}; }

void Enemy34Skill0::HandleOnTakeDamage(const Hit&) {
    if (_isActiveSkill || enemy->IsDead() || enemy->HealthPercent() >= ragesBelow) return;
    _isActiveSkill = true;
    enemy->PlaySkillSound(0);
    enemy->canAttack = false;
    enemy->SetAnimation(kRage, false, enemy->GetAnimationName(AnimationType::IDLE), true);
    SkillKit::Show(windUpEffect, enemy->EffectHeadPoint() + enemy->DrawnShift());
    TimerService::Instance().Invoke(this, &Enemy34Skill0::BoilOver, enemy->GetAnimationLength(kRage) - 0.2f);
    SkillKit::StatOptions options{.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    SkillKit::RaiseByPart(enemy.Get(), StatType::ATTACK_SPEED, haste, rageTime, options);
    options.kind = EFFECT_TYPE::INCREASE_DAMAGE;
    SkillKit::RaiseByPart(enemy.Get(), StatType::DAMAGE, strength, rageTime, options);
}

void Enemy34Skill0::PopCork() { SkillKit::Show(blowEffect, enemy->Position() + enemy->DrawnShift()); }

void Enemy34Skill0::BoilOver() {
    enemy->myAnimSkeleton->SetSkin(std::string(SKIN_POWER));
    enemy->OnTakeDamage -= {this, &Enemy34Skill0::HandleOnTakeDamage};
    enemy->canAttack = true;
}

// ---- the Twin Adept ----

void Enemy35::Describe(Type<Enemy35>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("_idArrow", &Enemy35::_idArrow);
    t.Field("_idBullet", &Enemy35::_idBullet);
    t.Field("_speedBullet", &Enemy35::_speedBullet);
    t.Field("_center", &Enemy35::_center);
}

void Enemy35::OnWake() {
    BaseRangedEnemy::OnWake();
    constexpr int kThornArcher = 30, kHushWitch = 29;
    const BaseEnemyData* archer = EnemySpawner::Instance()->GetEnemyData(kThornArcher);
    const BaseEnemyData* witch = EnemySpawner::Instance()->GetEnemyData(kHushWitch);
    if (!archer || !witch) return Log::Error("[Enemy] " + PlaceOf(this) + " needs the rows of 29 and 30");
    _minDamageArrowAttackRange = archer->minRangedDamage;
    _maxDamageArrowAttackRange = archer->maxRangedDamage;
    _minDamageMagicAttackRange = witch->minRangedDamage;
    _maxDamageMagicAttackRange = witch->maxRangedDamage;
}

std::string_view Enemy35::GetAnimationName(AnimationType type) {
    return type == AnimationType::RANGE_ATTACK ? NextShotClip() : BaseEnemy::GetAnimationName(type);
}

std::string_view Enemy35::NextShotClip() {
    _isRangeAttackArrow = !_isRangeAttackArrow;
    return _isRangeAttackArrow ? ATTACK_RANGE_NAME : ATTACK_RANGE2_NAME;
}

void Enemy35::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    needs.Shot(ATTACK_RANGE_NAME);
    needs.Shot(ATTACK_RANGE2_NAME);
}

bool Enemy35::IsInStrikingRange() const {
    return target &&
           Distance(target->Position(), Position() + _center) - meleeDistance - target->meleeDistance < 0.01f;
}

void Enemy35::AttackRange() {
    if (shotTarget) _isRangeAttackArrow ? ThrowArrow() : ShotBullet();
}

void Enemy35::ThrowArrow() {
    auto* arrow = PutBullet<ArrowAttackRangeEnemy30>(_idArrow, GetFirePoint());
    if (!arrow) return;
    SoundManager::Instance().PlaySound(AttackRangeSounds.GetClip(0));
    arrow->Init(GetDamageArrow(), damageType, 0.5f, this, shotTarget.Get(), {}, 2);
}

void Enemy35::ShotBullet() {
    auto* magic = PutBullet<BulletEnemy29>(_idBullet, GetFirePoint());
    if (!magic) return;
    SoundManager::Instance().PlaySound(AttackRangeSounds.GetClip(1));
    magic->Init(GetDamageMagic(), _speedBullet, this, shotTarget.Get());
}

float Enemy35::GetDamageArrow() const {
    return RandomUtils::RangeFloat(_minDamageArrowAttackRange, _maxDamageArrowAttackRange, battleDice);
}
float Enemy35::GetDamageMagic() const {
    return RandomUtils::RangeFloat(_minDamageMagicAttackRange, _maxDamageMagicAttackRange, battleDice);
}
