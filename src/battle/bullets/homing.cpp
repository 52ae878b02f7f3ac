/*
 * Moves a shot towards its target step by step and ends it exactly once. Launch stores the values
 * of this use, UpdateManually waits out the delay and then closes in on the target's present
 * place, and PlayImpactAnimation shows the impact, calls HitTarget and finishes. Subclasses set
 * their own values before Launch and say in HitTarget what the hit is.
 */
#include "battle/bullets/homing.h"

#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"

REGISTER_COMPONENT(MagicBall);
REGISTER_COMPONENT(BallBullet);
REGISTER_COMPONENT(FlyToTargetBullet);

void HomingBullet::Describe(Type<HomingBullet>& t) {
    t.Base<BaseBullet>();
    t.Field("speed", &HomingBullet::speed);
    t.Field("isRotation", &HomingBullet::isRotation);
    t.Field("myTrail", &HomingBullet::myTrail);
    t.Field("impactEffect", &HomingBullet::impactEffect);
    t.Field("audios", &HomingBullet::audios);
}

void HomingBullet::PoolReset() {
    BaseBullet::PoolReset();
    // A callback left from the last use must not be called by the next one.
    onFlyFinish = {};
}

void HomingBullet::Launch(float amount, BaseUnit* caster, BaseUnit* to, Callback<Vec2> finish, float delay) {
    damage = amount;
    SetShooter(caster);
    target = to;
    onFlyFinish = std::move(finish);
    timeDelay = delay;
    hasReachDestination = false;
    if (myTrail) myTrail->Clear();
    // Without a target the callback runs inside Launch and the shot is already on its way to the
    // pool when Init returns.
    if (!to) Finish();
}

void HomingBullet::UpdateManually() {
    if (hasReachDestination || IsPushToPool) return;
    BaseUnit* unit = target.Get();
    if (!unit) return Finish();
    const float seconds = TimeManager::GetDeltaTime();
    timeDelay -= seconds;
    // A delay of 0.1 with steps of 0.04 leaves 0.06, 0.02 and -0.02, so it moves in the third
    // step, by a full step.
    if (timeDelay > 0) return;

    const Vec2 position = Object().WorldPosition();
    const Vec2 way = unit->EffectPoint() - position;
    const float step = speed * seconds;
    // Squares are compared to spare a root. At speed 8 and 0.02 seconds the step is 0.16, and a
    // target within that is reached now instead of being overshot. A distance of zero also ends
    // here, so the division by length below never meets it.
    if (way.SqrLength() <= step * step) {
        hasReachDestination = true;
        Object().SetWorldPosition(unit->EffectPoint());
        return PlayImpactAnimation();
    }
    // From radians to degrees: a way straight up gives 90.
    if (isRotation) Object().SetRotation(std::atan2(way.y, way.x) * 57.29578f);
    Object().SetWorldPosition(position + way.Normalized() * step);
}

void HomingBullet::PlayImpactAnimation() {
    ShowEffect(impactEffect, Object().WorldPosition());
    SoundManager::Instance().PlayRandomSound(audios);
    HitTarget();
    Finish();
}

void HomingBullet::Finish() {
    // Emptied before the call, so the callback cannot run twice. It gets the place both after a
    // hit and when the target is lost, and before the shot returns to its pool.
    auto finish = std::exchange(onFlyFinish, {});
    finish(Object().WorldPosition());
    PushBulletToPool();
}

void MagicBall::Init(float amount, BaseUnit* caster, BaseUnit* to, Callback<Vec2> finish, float delay) {
    damageType = DamageType::MAGIC;
    Launch(amount, caster, to, std::move(finish), delay);
}

void MagicBall::HitTarget() { Strike(&*target, damage, DamageType::MAGIC, AttackType::RANGED); }

void BallBullet::Init(float amount, float flySpeed, DamageType type, Vec2 position, BaseUnit* caster,
                      BaseUnit* to, Callback<Vec2> finish) {
    speed = flySpeed;
    damageType = type;
    Object().SetWorldPosition(position);
    Launch(amount, caster, to, std::move(finish), 0);
}

void BallBullet::HitTarget() { Strike(&*target, damage, DamageType::MAGIC, AttackType::RANGED); }

void FlyToTargetBullet::Init(float flySpeed, Vec2 position, BaseUnit* to, Callback<Vec2> finish) {
    speed = flySpeed;
    Object().SetWorldPosition(position);
    // No damage and no shooter: HitTarget is left empty for this shot, so arrival only leads to
    // the callback.
    Launch(0, nullptr, to, std::move(finish), 0);
}
