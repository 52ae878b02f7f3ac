/*
 * Launches things that fly or fall to a place, or stand there for a while, and tells their owners
 * by callback. Most are given no damage: the callbacks for landing, touching or a set moment let
 * the owner act. The meteor is the exception, as it carries damage and follows a target.
 */
#include "battle/bullets/falling.h"

#include "engine/animation/tween.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(FlyToPositionBullet);
REGISTER_COMPONENT(FallFreeBullet);
REGISTER_COMPONENT(FallFreeTrailBullet);
REGISTER_COMPONENT(InvokeMethodBullet);
REGISTER_COMPONENT(AncientOfFireMeteor);

void FlyToPositionBullet::Init(Vec2 position, Vec2 end, Callback<Vec2> finish, bool showTrailMarkMagic,
                               float delay) {
    ShowMarkTrail(showTrailMarkMagic);
    // The plain trail is the opposite of the marked one, so they are never both switched on.
    if (myTrail) myTrail->SetEnabled(!showTrailMarkMagic);
    Launch({.from = position, .point = end, .delay = delay, .onLand = finish});
}

void FallFreeBullet::Init(Vec2 position, Vec2 end, const Sprite* sprite, float pace,
                          Callback<BaseBullet*> complete, Callback<BaseUnit*> collision, float delayPush,
                          bool isHidden) {
    // Callbacks are stored before Launch, because a straight bullet opens its area during the
    // launch and OnMeet may need them from then on.
    onFlyComplete = std::move(complete);
    onCollision = std::move(collision);
    hidesSpriteAtEnd = isHidden;
    myRender->sprite = sprite;
    // Brings back what an earlier flight may have faded; the picture too is set anew, since
    // Complete can have removed it.
    myRender->color.a = 1;
    myRender->flipX = end.x >= position.x;
    // It lies for half a second plus the delay, and a negative delay counts as 0: 1 gives 1.5
    // seconds, -1 gives 0.5.
    Launch({.from = position,
            .point = end,
            .speed = pace,
            .stay = 0.5f + std::max(delayPush, 0.0f),
            .onLand = {this, &FallFreeBullet::Complete}});
}

void FallFreeBullet::Complete(Vec2) {
    // Only the picture goes. The area still reports touches until the bullet is returned, which is
    // why onCollision is kept here.
    if (hidesSpriteAtEnd) myRender->sprite = nullptr;
    std::exchange(onFlyComplete, {})(this);
}

void FallFreeBullet::PoolReset() {
    StraightBullet::PoolReset();
    // Drops whatever the callbacks hold, so a pooled bullet cannot call an earlier owner.
    onFlyComplete = {};
    onCollision = {};
}

void FallFreeTrailBullet::FadeSpriteRenderer(float fadeValue, float duration) {
    Tween::Value(Object(), myRender->color.a, fadeValue, duration,
                 [render = myRender](float alpha) { render->color.a = alpha; });
}

void InvokeMethodBullet::Describe(Type<InvokeMethodBullet>& t) {
    t.Base<ZoneBullet>();
    t.Field("_mySprite", &InvokeMethodBullet::_mySprite);
}

void InvokeMethodBullet::Init(float timeCallback, float time, Action onCallback, Vec2 position,
                              bool isMirrored) {
    // The two times are independent: with 0.3 and 1 the callback comes at 0.3 seconds, while the
    // bullet is launched with a time of 1.
    TimerService::Instance().Invoke(this, std::move(onCallback), timeCallback);
    _mySprite->flipX = isMirrored;
    Launch({.point = position, .time = time});
}

AncientOfFireMeteor::AncientOfFireMeteor() {
    SetHit(hits, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED);
    // Together these let go of a target once he is dead, and keep the meteor flying to the last
    // place it had for him.
    losesDead = fliesOn = true;
}

void AncientOfFireMeteor::Init(float amount, Vec2 end, BaseUnit* caster, BaseUnit* to, Callback<Vec2> finish,
                               bool showTrailMarkMagic) {
    ShowMarkTrail(showTrailMarkMagic);
    // While there is a target he sets the aim; the given end counts when the meteor is launched
    // without one.
    Launch({.damage = amount, .shooter = caster, .target = to, .point = end, .onLand = finish});
}
