/*
 * Carries three enemies, whose steps are tied together by animation events, OnTakeDamage handlers
 * and timers. The wasp shoots a sting and is slowed for a time when hurt. The brute rages when its
 * health falls below a mark: it stops attacking during the clip, then changes its skin, while
 * raised attack speed and damage run for their own time. The adept alternates two kinds of shot,
 * and the choice made while picking the clip decides what AttackRange later fires.
 */
#include "battle/enemies/late/glass_waste.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/late/late_shots.h"
#include "data/formulas/random_utils.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(GlassWasp);
REGISTER_COMPONENT(GlassWaspSkill0);
REGISTER_COMPONENT(GlassWaspSkill1);
REGISTER_COMPONENT(RuinBrute);
REGISTER_COMPONENT(RuinBruteSkill0);
REGISTER_COMPONENT(TwinAdept);

// ---- the Glass Wasp ----

void GlassWasp::RegisterAnimationEvents() {
    BaseRangedEnemy::RegisterAnimationEvents();
    // The event of the melee clip is bound to the shot, so the clip it plays up close fires too.
    SubscribeAnimationEvent({this, &GlassWasp::AttackRange}, ATTACK_MELEE_NAME);
}

void GlassWaspSkill0::Describe(Type<GlassWaspSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idBulletSkill", &GlassWaspSkill0::_idBulletSkill);
    t.Field("_speedBullet", &GlassWaspSkill0::_speedBullet);
}

void GlassWaspSkill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim || victim->IsDead()) return;
    // Started after the victim check: a cast that finds nobody alive does not start it here.
    StartCooldown();
    if (auto* sting = PutBullet<WaspSting>(_idBulletSkill, FirePoint()))
        sting->Init(_speedBullet, burstRadius, damage, enemy.Get(), victim);
}

void GlassWaspSkill1::Describe(Type<GlassWaspSkill1>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("chipEffect", &GlassWaspSkill1::chipEffect);
}

void GlassWaspSkill1::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnTakeDamage += {this, &GlassWaspSkill1::HandleOnTakeDamage};
}

void GlassWaspSkill1::HandleOnTakeDamage(const Hit& hit) {
    // usesSkillGait doubles as a lock: while it is set, a further hit neither deepens nor
    // lengthens the slowing. A hit of 0 damage counts, a negative one does not. With slowTime 3, a
    // first hit at 0 seconds brings Recover at 3.
    if (enemy->usesSkillGait || enemy->IsDead() || hit.damage < 0) return;
    enemy->usesSkillGait = true;
    SkillKit::Lower(enemy.Get(), StatType::MOVE_SPEED, slowness, slowTime,
                    {.by = hit.attacker, .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
    SkillKit::Show(chipEffect, enemy->Position());
    TimerService::Instance().Invoke(this, &GlassWaspSkill1::Recover, slowTime);
}

// ---- the Ruin Brute ----

static constexpr std::string_view kRage = SKILL_NAME;

// While the rage clip plays and it is not walking, neither branch runs, so the brute stands still.
void RuinBrute::UpdateMoveState() {
    if (IsWalkingAnimated())
        BaseEnemy::UpdateMoveState();
    else if (!IsPlaying(kRage))
        OnStepComplete();
}

void RuinBrute::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    needs.looks.push_back({.skin = std::string(SKIN_POWER)});
    needs.Clip(kRage, kRage);
}

void RuinBruteSkill0::Describe(Type<RuinBruteSkill0>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("windUpEffect", &RuinBruteSkill0::windUpEffect);
    t.Field("blowEffect", &RuinBruteSkill0::blowEffect);
}

void RuinBruteSkill0::ReadRow(const SkillData& dataSkill) {
    data = dataSkill;
    _isActiveSkill = false;
    enemy->SubscribeAnimationEvent({this, &RuinBruteSkill0::ShowBlowEffect}, kRage);
    // Removed at once and bound again by Watch half a second later, so a later ReadRow does not
    // leave two subscriptions.
    enemy->OnTakeDamage -= {this, &RuinBruteSkill0::HandleOnTakeDamage};
    // Who listens only after the life has begun hears of a hit when it has been applied.
    TimerService::Instance().Invoke(this, &RuinBruteSkill0::Watch, 0.5f);
}

void RuinBruteSkill0::Watch() { enemy->OnTakeDamage += {this, &RuinBruteSkill0::HandleOnTakeDamage}; }

void RuinBruteSkill0::HandleOnTakeDamage(const Hit&) {
    // _isActiveSkill is not cleared when the rage clip ends, so one ReadRow allows one rage.
    // Health exactly at ragesBelow is not low enough yet.
    if (_isActiveSkill || enemy->IsDead() || enemy->HealthPercent() >= ragesBelow) return;
    _isActiveSkill = true;
    enemy->PlaySkillSound(0);
    enemy->canAttack = false;
    enemy->SetAnimation(kRage, false, enemy->ChooseClip(AnimationType::IDLE), true);
    SkillKit::Show(windUpEffect, enemy->EffectHeadPoint() + enemy->DrawnShift());
    // Comes 0.2 seconds before the clip ends: with a clip of 1.2 the brute may attack again and
    // changes its skin at 1.0.
    TimerService::Instance().Invoke(this, &RuinBruteSkill0::EndRageClip,
                                    enemy->GetAnimationLength(kRage) - 0.2f);
    SkillKit::StatOptions options{.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    SkillKit::RaiseByPart(enemy.Get(), StatType::ATTACK_SPEED, haste, rageTime, options);
    // The options serve both raises; the kind is changed between the calls so that it marks the
    // damage and not the attack speed.
    options.kind = EFFECT_TYPE::INCREASE_DAMAGE;
    SkillKit::RaiseByPart(enemy.Get(), StatType::DAMAGE, strength, rageTime, options);
}

void RuinBruteSkill0::ShowBlowEffect() {
    SkillKit::Show(blowEffect, enemy->Position() + enemy->DrawnShift());
}

void RuinBruteSkill0::EndRageClip() {
    enemy->myAnimSkeleton->SetSkin(std::string(SKIN_POWER));
    enemy->OnTakeDamage -= {this, &RuinBruteSkill0::HandleOnTakeDamage};
    enemy->canAttack = true;
}

// ---- the Twin Adept ----

void TwinAdept::Describe(Type<TwinAdept>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("_idArrow", &TwinAdept::_idArrow);
    t.Field("_idBullet", &TwinAdept::_idBullet);
    t.Field("_speedBullet", &TwinAdept::_speedBullet);
    t.Field("_center", &TwinAdept::_center);
}

void TwinAdept::OnWake() {
    BaseRangedEnemy::OnWake();
    constexpr int kThornArcher = 30, kHushWitch = 29;
    const BaseEnemyData* archer = EnemySpawner::Instance()->GetEnemyData(kThornArcher);
    const BaseEnemyData* witch = EnemySpawner::Instance()->GetEnemyData(kHushWitch);
    // Both rows are checked before either is read; if one is missing, none of the four damage
    // bounds is filled in here.
    if (!archer || !witch) return Log::Error("[Enemy] " + PlaceOf(this) + " needs the rows of 29 and 30");
    _minDamageArrowAttackRange = archer->minRangedDamage;
    _maxDamageArrowAttackRange = archer->maxRangedDamage;
    _minDamageMagicAttackRange = witch->minRangedDamage;
    _maxDamageMagicAttackRange = witch->maxRangedDamage;
}

// Asking for RANGE_ATTACK has an effect: NextShotClip flips the kind, and AttackRange fires
// whatever was chosen last. Ask once for a shot, or the kinds no longer take turns.
std::string_view TwinAdept::ChooseClip(AnimationType type) {
    return type == AnimationType::RANGE_ATTACK ? NextShotClip() : BaseEnemy::ChooseClip(type);
}

std::string_view TwinAdept::NextShotClip() {
    _isRangeAttackArrow = !_isRangeAttackArrow;
    return _isRangeAttackArrow ? ATTACK_RANGE_NAME : ATTACK_RANGE2_NAME;
}

void TwinAdept::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    needs.Shot(ATTACK_RANGE_NAME);
    needs.Shot(ATTACK_RANGE2_NAME);
}

// Measures the gap left between the two reaches, from a point shifted by _center. At a distance of
// 1.5 with reaches of 0.9 and 0.6 the gap is 0 and it strikes; at 1.6 the gap is 0.1 and it does
// not.
bool TwinAdept::IsInStrikingRange() const {
    return target &&
           Distance(target->Position(), Position() + _center) - meleeDistance - target->meleeDistance < 0.01f;
}

void TwinAdept::AttackRange() {
    if (shotTarget) _isRangeAttackArrow ? ThrowArrow() : ShootBullet();
}

void TwinAdept::ThrowArrow() {
    auto* arrow = PutBullet<ThornArrow>(_idArrow, GetFirePoint());
    if (!arrow) return;
    SoundManager::Instance().PlaySound(AttackRangeSounds.DrawSound(0));
    arrow->Init(RollArrowDamage(), damageType, 0.5f, this, shotTarget.Get(), {}, 2);
}

void TwinAdept::ShootBullet() {
    auto* magic = PutBullet<HushWitchShot>(_idBullet, GetFirePoint());
    // Without a bullet there is no sound either, and the turn of this kind is still spent.
    if (!magic) return;
    SoundManager::Instance().PlaySound(AttackRangeSounds.DrawSound(1));
    magic->Init(RollMagicDamage(), _speedBullet, this, shotTarget.Get());
}

float TwinAdept::RollArrowDamage() const {
    return RandomUtils::RangeFloat(_minDamageArrowAttackRange, _maxDamageArrowAttackRange, battleDice);
}
float TwinAdept::RollMagicDamage() const {
    return RandomUtils::RangeFloat(_minDamageMagicAttackRange, _maxDamageMagicAttackRange, battleDice);
}
