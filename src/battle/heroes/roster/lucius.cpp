/*
 * Gives a hero a spear strike on order, a chance shockwave, a bonus that changes with his health,
 * and an aura earned by enemies who die near him. The strike is split between OnCastBegin, which
 * sends the spear down, and OnCastEvent, which does the harm. The other skills listen to hero and
 * range events from ReadLevel on and keep state between them: the last blow, the bonus in force,
 * the count of the fallen. Damage is worked out no earlier than the cast event, so his attack at
 * that moment counts.
 */
#include "battle/heroes/roster/lucius.h"

#include "battle/bullets/zones.h"
#include "battle/effects/signature/companion_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/map/camera_controller.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/columns.h"
#include "data/names/pool_ids.h"
#include "engine/animation/tween.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Lucius);
REGISTER_COMPONENT(LuciusSkill0);
REGISTER_COMPONENT(LuciusSkill1);
REGISTER_COMPONENT(LuciusSkill2);
REGISTER_COMPONENT(LuciusSkill3);

// Stamps the shot with his damage type and the side he faces at this moment.
void Lucius::PrepareShot(Shot& shot) {
    shot.damageType = damageType;
    shot.isFacingRight = IsFacingRight();
}

// ---- the falling spear ----

void LuciusSkill0::Describe(Type<LuciusSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("strike", &LuciusSkill0::strike);
    t.Field("explodeEffects", &LuciusSkill0::explodeEffects);
}

void LuciusSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    attackDamage = Param(Column::ATTACK_DAMAGE);
    bonusAttackPercent = Share(Column::BONUS_ATTACK_PERCENT);
    region = Param(Column::REGION);
    slowShare = Share(Column::SLOW_PERCENT);
    slowTime = Param(Column::SLOW_TIME);
    hpDoubleDamagePercent = Share(Column::HP_DOUBLE_DAMAGE_PERCENT);
}

void LuciusSkill0::OnCastBegin() {
    const Vec2 position = SkillPosition;
    SkillKit::Show(EffectIdConstants::SKILL_SIGN, position, 0.6f, region);
    constexpr float kFall = 0.2f, kMoment = 0.42f;  // it arrives when the figure's arm comes down
    // The spear comes from his side of the target. With him at (0,0) and the target at (5,0) it
    // starts at (3,6), and for (-5,0) at (-3,6). The two rotations match these falls: a step of 2
    // across and 6 down points about 71 degrees below the horizontal.
    const float side = position.x > myHero->Position().x ? -1.0f : 1.0f;
    // A fall still under way from an earlier cast would drag the spear off its new start.
    Tween::Stop(*strike);
    strike->SetActive(true);
    strike->SetWorldPosition(position + Vec2{side * 2, 6});
    strike->SetRotation(side < 0 ? -71.0f : -109.0f);
    // It waits 0.22 s and falls for 0.2 s, which makes the 0.42 s of kMoment.
    Tween::MoveWorld(*strike, position, kFall).Delay(kMoment - kFall).SetEase(Ease::InQuad);
}

void LuciusSkill0::OnCastEvent() {
    // The spear goes at once, the explosion follows 0.1 s later, and the circle takes in units for
    // 0.2 s, also those who step in meanwhile.
    strike->SetActive(false);
    TimerService::Instance().Invoke(this, &LuciusSkill0::ShowExplosion, 0.1f);
    SkillKit::OpenCircle({.center = SkillPosition, .radius = region, .time = 0.2f},
                         {this, &LuciusSkill0::HandleInRangeCollider});
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
}

void LuciusSkill0::ShowExplosion() { SkillKit::Show(GetExplodeEffectId(), SkillPosition, 2); }

void LuciusSkill0::HandleInRangeCollider(BaseUnit* unit) {
    SkillKit::Slow(unit, slowShare * 100, slowTime);
    float damage = attackDamage + myHero->maxDamage * bonusAttackPercent;
    // Judged by the health before this hit, and strictly below the limit: with a share of 0.3 and
    // maxHealth 1000, 299 is struck double and 300 is not. An attackDamage of 100 with maxDamage
    // 50 and a bonus share of 0.5 makes 125, or 250 doubled.
    if (unit->health < hpDoubleDamagePercent * unit->maxHealth) damage *= 2;
    unit->EventGetAttacked({damage, DamageType::PHYSICAL, AttackType::RANGED, myHero.Get(), unit});
}

// ---- the shockwave ----

void LuciusSkill1::ReadLevel() {
    ratio = Share(Column::RATIO);
    damage = Param(Column::DAMAGE);
    bonusAttackPercent = Share(Column::BONUS_ATTACK_PERCENT);
    region = Param(Column::REGION);
    lastBlow = 0;
    Listen(myHero->OnDealDamage, &LuciusSkill1::HandleOnDealDamage);
}

void LuciusSkill1::HandleOnDealDamage(const Hit& hit) {
    // The wave itself is AOE, so it never becomes the blow the next wave is built on.
    if (hit.damage > 0 && hit.attackType == AttackType::MELEE) lastBlow = hit.damage;
}

bool LuciusSkill1::DecidesToCast() {
    // The roll stands last: without a living target or a melee attack no chance is drawn from
    // battleDice.
    return BaseSkillHero::DecidesToCast() && myHero->attackModule->AttackTypeUnit == AttackType::MELEE &&
           myHero->target && !myHero->target->IsDead() && RandomUtils::RollChance(ratio, battleDice);
}

void LuciusSkill1::OnCastBegin() {
    SkillKit::Show(EffectIdConstants::SKILL_SIGN, SkillPosition, 0.42f, region);
}

void LuciusSkill1::OnCastEvent() {
    SkillKit::Show(EffectIdConstants::LUCIUS_SHOCK_WAVE, SkillPosition);
    // If no bullet is to be had, the wave is seen but hurts nobody. Otherwise a last blow of 80,
    // damage 40 and half of a maxDamage of 100 make 170; before his first blow that part is zero.
    if (auto* wave = BulletSpawner::Instance()->TakeBullet<DamageCircle>(BulletIdConstants::DAMAGE_CIRCLE))
        wave->Init(lastBlow + damage + bonusAttackPercent * myHero->maxDamage, region, DamageType::PHYSICAL,
                   AttackType::AOE, SkillPosition, myHero.Get());
}

// ---- healthy or wounded ----

void LuciusSkill2::ReadLevel() {
    hpPercent = Share(Column::HP_PERCENT);
    attackSpeedPercent = Share(Column::ATTACK_SPEED_PERCENT);
    attackPerAttackSpeed = Param(Column::ATTACK_PER_ATTACK_SPEED);
    lifeStealPercent = Share(Column::LIFE_STEAL_PERCENT);
    // A plain number in spite of the field's name: the health that brings one percent of life
    // steal.
    hpPerLifeStealPercent = Param(Column::HP_PER_LIFE_STEAL);
    Listen(myHero->OnHeroBeginAttackNormal, &LuciusSkill2::HandleOnHeroBeginAttack);
    Listen(myHero->OnDealDamage, &LuciusSkill2::HandleOnDealDamage);
    // A fallen hero loses all effects, this one too.
    Listen(myHero->OnHeroInit, &LuciusSkill2::GiveBonusSoon);
}

// The wait lets the hero's setup finish, so that the bonus is not laid in the midst of it.
void LuciusSkill2::GiveBonusSoon() { TimerService::Instance().Invoke(this, &LuciusSkill2::GiveBonus, 0.5f); }

void LuciusSkill2::HandleOnHeroBeginAttack() {
    // Looked at only when an attack begins, so crossing the limit between attacks takes effect
    // with the next one. While the right bonus is in force nothing is laid again.
    if (DecidesToCast() && isBonusAttackSpeed != IsHealthy()) GiveBonus();
}

// The blows that heal him are seen to.
void LuciusSkill2::HandleOnDealDamage(const Hit& hit) {
    if (!isBonusAttackSpeed && myHero->lifeSteal > 0 && hit.damage > 0 && hit.attackType == AttackType::MELEE)
        myHero->ShowEffect(EffectIdConstants::LUCIUS_TEA_BREAK);
}

void LuciusSkill2::GiveBonus() {
    // Set first, since both the kind and the amount below depend on it and have to agree.
    isBonusAttackSpeed = IsHealthy();
    SkillKit::Raise(
        myHero.Get(), isBonusAttackSpeed ? StatType::ATTACK_SPEED : StatType::LIFE_STEAL,
        isBonusAttackSpeed ? GetAspdBonus() : GetLifeStealBonus(), UNTIL_REMOVED,
        {.by = myHero.Get(), .kind = EFFECT_TYPE::BUFF, .effectId = EffectIdConstants::LUCIUS_STAT_PASSIVE});
}

float LuciusSkill2::GetAspdBonus() const {
    // Each attackPerAttackSpeed points of maxDamage bring one percent: 200 points at 4 each give
    // 0.5, on top of attackSpeedPercent. A value of zero switches the growth off instead of
    // dividing by it.
    const float grown = attackPerAttackSpeed > 0 ? myHero->maxDamage * 0.01f / attackPerAttackSpeed : 0;
    return StatsUtils::GetAttackSpeedIncrease(attackSpeedPercent + grown, myHero->maxAttackTime);
}
float LuciusSkill2::GetLifeStealBonus() const {
    // Grows the same way with health: maxHealth 3000 at 300 a percent adds 0.1, so a base of 0.05
    // becomes 0.15.
    return lifeStealPercent +
           (hpPerLifeStealPercent > 0 ? myHero->maxHealth * 0.01f / hpPerLifeStealPercent : 0);
}

// ---- courage ----

void LuciusSkill3::Describe(Type<LuciusSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeCircle", &LuciusSkill3::rangeCircle);
}

void LuciusSkill3::ReadLevel() {
    stack = Param(Column::STACK);
    attackIncrease = Param(Column::ATTACK_INCREASE);
    resistanceIncrease = Param(Column::RESISTANCE_INCREASE);
    armorIncrease = Param(Column::ARMOR_INCREASE);
    rangeCircle->SetRange(Param(Column::RANGE));
    Listen(rangeCircle->UnitOutRange, &LuciusSkill3::HandleEnemyOutRange);
    Listen(myHero->OnGetKilled, &LuciusSkill3::HandleHeroDie);
    _isBuff = false;
    SetStackCurrent(0);
}

void LuciusSkill3::SetStackCurrent(float value) {
    stackCurrent = value;
    myHero->ShowStack(stack > 1 ? value / stack : 0, IsReady);
}

void LuciusSkill3::HandleEnemyOutRange(BaseUnit* unit) {
    auto* enemy = dynamic_cast<BaseEnemy*>(unit);
    // Death is noticed as leaving the circle. An enemy who walks out alive or has got through is
    // not counted, nor is anybody while the hero himself is dead.
    if (!enemy || !enemy->isDead || enemy->HasGotThrough() || myHero->isDead) return;
    SetStackCurrent(stackCurrent + 1);
    // With a stack of 10 the tenth fallen enemy opens the aura. The count goes on after that, but
    // _isBuff keeps a second aura from opening.
    if (stackCurrent < stack || !DecidesToCast() || _isBuff) return;
    _isBuff = true;
    myHero->ShowEffect(EffectIdConstants::LUCIUS_PEP_TALK);
    OpenCourage();
}

void LuciusSkill3::OpenCourage() {
    constexpr float kWholeBattle = 3600;
    courage.Open({.radius = kAuraRadius, .layer = LayerConstants::ALLY_ONLY, .time = kWholeBattle},
                 myHero.Get(), {this, &LuciusSkill3::HandleInRangeCollider});
}

void LuciusSkill3::HandleInRangeCollider(BaseUnit* unit) {
    // The buff has no end of its own, so it must be handed to courage, which takes it back.
    courage.AddGivenEffect(Lay<LuciusCompanionBuff>(
        EffectIdConstants::LuciusCompanionBuff, unit, [&](LuciusCompanionBuff& buff) {
            buff.SetAffectData(attackIncrease, armorIncrease, resistanceIncrease, myHero.Get(), unit,
                               UNTIL_REMOVED);
        }));
}

// With him everybody's courage goes.
void LuciusSkill3::HandleHeroDie(const Hit&) {
    // Flag and count both start over, so after a revival courage has to be earned again from zero.
    _isBuff = false;
    SetStackCurrent(0);
    courage.Close();
}
