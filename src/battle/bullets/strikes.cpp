/*
 * Launches strikes that fall on a place, each with its own moment for the damage. The rune leaves
 * it to a timer, the arrow to the settings of its arc, and the blast to an action that sends out a
 * damage circle. The spear flies an eased line by itself and looks for its one target when it
 * meets units. Init fills in what the later stages read.
 */
#include "battle/bullets/strikes.h"

#include "battle/effects/skill_kit.h"
#include "engine/animation/tween.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BulletRuneOfNyx);
REGISTER_COMPONENT(ExplodeArrow);
REGISTER_COMPONENT(FederycSkill0Bullet);
REGISTER_COMPONENT(FederycSpearSkillBullet);

void BulletRuneOfNyx::InitBulletRuneOfNyx(float amount, BaseUnit* from) {
    Launch({.damage = amount, .shooter = from, .point = Position(), .time = 2.0f});
    // Who is hit is settled when the timer fires, 0.2 seconds after the launch.
    TimerService::Instance().Invoke(this, &BulletRuneOfNyx::HitAllInside, 0.2f);
}

ExplodeArrow::ExplodeArrow() {
    SetHit(ShotHits::AllOnTouch, HitWay::GetAttacked, DamageType::MAGIC, AttackType::RANGED);
    meetsTargetsSide = true;
    lead = 0.5f, leadsAllies = false;
    opensAt = 1, opensEarly = 0.05f;
    restTime = 0.3f;
}

void ExplodeArrow::Init(float amount, float aoe, float seconds, BaseUnit* from, BaseUnit* to,
                        Callback<BaseUnit*> onDealDamage) {
    // Without a target nothing is launched, and the callback is not kept.
    if (!to) return ReturnBullet();
    // Set at each throw, because the same arrow may go to an enemy now and to a friend next time.
    aimsAtBody = !IsEnemy(to);
    Launch({.damage = amount,
            .shooter = from,
            .target = to,
            .time = seconds,
            .radius = aoe,
            .onWound = onDealDamage});
}

// ---- the blast ----

void FederycSkill0Bullet::Describe(Type<FederycSkill0Bullet>& t) {
    t.Base<ZoneBullet>();
    t.Field("_dealDamagePoint", &FederycSkill0Bullet::_dealDamagePoint);
    t.Action("StrikeNow", &FederycSkill0Bullet::StrikeNow);
}

void FederycSkill0Bullet::Init(float amount, float region, DamageType type, float slowShare, float timeSlow,
                               Vec2 position, BaseUnit* from, Action onDeathUnit) {
    // A region of 2 gives a scale of 5.6; StrikeNow takes half of that, 2.8, as the radius of the
    // damage.
    _region = region * BASE_REGION;
    _slowShare = slowShare;
    _slowTime = timeSlow;
    _onDeathUnit = std::move(onDeathUnit);
    Object().SetScale({_region, _region});
    Launch({.damage = amount, .damageType = type, .shooter = from, .point = position});
}

void FederycSkill0Bullet::StrikeNow() {
    LaunchBullet(BulletIdConstants::DAMAGE_CIRCLE, {.damage = damage,
                                                    .damageType = damageType,
                                                    .shooter = shooter.Get(),
                                                    .point = _dealDamagePoint->WorldPosition(),
                                                    .radius = _region * 0.5f,
                                                    .onWound = {this, &FederycSkill0Bullet::HandleHit}});
}

void FederycSkill0Bullet::HandleHit(BaseUnit* unit) {
    // A unit killed by the blast is reported and not slowed. Survivors are slowed in percents, so
    // a share of 0.25 becomes 25.
    if (unit->IsDead()) return _onDeathUnit();
    SkillKit::Slow(unit, _slowShare * 100, _slowTime);
}

// ---- the spear ----

void FederycSpearSkillBullet::Init(float amount, DamageType type, Vec2 destination, float, float speed,
                                   BaseUnit* caster, BaseUnit* to, Action finish) {
    if (!to) return ReturnBullet();
    _onFlyFinish = std::move(finish);
    Launch({.damage = amount, .damageType = type, .shooter = caster, .point = destination, .speed = speed});
    // The shot is aimed at a place and names no target, so the target is put in after the launch,
    // for OnMeet to compare.
    target = to;
}

void FederycSpearSkillBullet::Aim(const Shot& shot) {
    start = Position();
    _destination = AimPoint(shot, 0);
    const float speed = shot.speed.value_or(0);
    // A way of 6 at a speed of 12 takes 0.5 seconds. Without a speed the time is 0, and the first
    // step lands the spear.
    time = speed > 0 ? Distance(start, _destination) / speed : 0;
    passed = 0;
    Face(_destination - start);
}

bool FederycSpearSkillBullet::Advance(float seconds) {
    passed += seconds;
    const float part = passed < time ? passed / time : 1;
    // The spear starts fast and slows down: at half its time it has done three quarters of the
    // way.
    Object().SetWorldPosition(Lerp(start, _destination, ApplyEase(Ease::OutQuad, part)));
    return part >= 1;
}

void FederycSpearSkillBullet::OnMeet(BaseUnit* unit) {
    // Everybody else whom it meets is left unhurt.
    if (target != unit) return;
    HitUnit(unit);
    // Life is stolen as negative damage, reckoned from the spear's own damage and not from what
    // the victim lost: lifeSteal of 0.2 and a damage of 50 heal 10.
    if (BaseUnit* thrower = shooter.Get(); thrower && !thrower->IsDead())
        thrower->TakeDamage(
            {-thrower->lifeSteal * damage, DamageType::DIRECT, AttackType::RANGED, nullptr, thrower});
    // The callback is taken out before it runs, so the spear does not keep it after the hit.
    std::exchange(_onFlyFinish, {})();
    ReturnBullet();
}
