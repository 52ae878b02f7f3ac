/*
 * Flies the shells of enemies and decides what their landing does. The bombardier's shells and the
 * dragon's fireball pass their damage on to an impact effect, which does the hurting; the
 * pomegranate reports its landing to a callback, while the dish and the ball of light strike for
 * themselves.
 */
#include "battle/bullets/enemy_shells.h"

#include "battle/bullets/enemy_hazards.h"
#include "data/names/pool_ids.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BombardierShot);
REGISTER_COMPONENT(BurningShell);
REGISTER_COMPONENT(Pomegranate);
REGISTER_COMPONENT(ShelfDragonFireball);
REGISTER_COMPONENT(IdolDish);
REGISTER_COMPONENT(AuroraBall);

void BombardierShot::Wound(BaseUnit* unit) {
    // The burst carries the damage in place of a direct blow, so if no effect can be put down, the
    // shell hurts nobody.
    if (auto* impact = PutEffect<EffectImpactBomb>(impactEffect, unit->Position()))
        impact->InitImpact(damage, 1, shooter.Get());
}

void BurningShell::Init(float amount, float ratioDamageBurn, float burnDuration, BaseUnit* from, BaseUnit* to,
                        float time) {
    ratioDamagePerSecond = ratioDamageBurn;
    duration = burnDuration;
    // The burn numbers are stored before the launch. The base must be named, because this Init
    // hides the one it inherits.
    BombardierShot::Init(amount, from, to, time);
}

void BurningShell::Wound(BaseUnit* unit) {
    if (auto* impact = PutEffect<BurningShellBurst>(impactEffect, unit->Position()))
        impact->InitImpact(damage, shooter.Get(), 1.5f, ratioDamagePerSecond, duration);
}

void Pomegranate::Describe(Type<Pomegranate>& t) {
    t.Base<ArcBullet>();
    t.Field("wholePicture", &Pomegranate::wholePicture);
    t.Field("clusterPicture", &Pomegranate::clusterPicture);
}

void Pomegranate::Init(float time, Vec2 point, Callback<Vec2> onFlyFinish, bool isCluster) {
    // The part of the flight at which it lands: with a time of 1.5 seconds the whole fruit bursts
    // after about 0.5, still in the air, and a pip flies the full 1.5. It is set on every launch
    // because the same object may serve as either.
    landsAt = isCluster ? 1 : 1 / 3.0f;
    myRender->sprite = isCluster ? clusterPicture : wholePicture;
    Launch({.point = point, .time = time, .onLand = std::move(onFlyFinish)});
}

void Pomegranate::MakeImpact(Vec2 place) {
    // The picture doubles as the mark of what is flying, so it must not be changed before the
    // landing. Pips make no impact here.
    if (myRender->sprite == wholePicture) ArcBullet::MakeImpact(place);
}

void ShelfDragonFireball::MakeImpact(Vec2 place) {
    if (auto* impact =
            PutEffect<ShelfDragonFireballBurst>(EffectIdConstants::ENEMY_17_DRAGON_SKILL_2_IMPACT, place))
        impact->InitImpact(shooter.Get(), damage);
}

void IdolDish::Describe(Type<IdolDish>& t) {
    t.Base<StraightBullet>();
    t.Field("_timeDelay", &IdolDish::_timeDelay);
}

void IdolDish::Init(float amount, BaseUnit* caster, BaseUnit* to, Vec2 end) {
    // The exchange leaves 0 behind, so a delay of 0.5 holds back this object's first fall and no
    // later one.
    Launch({.damage = amount, .shooter = caster, .point = end, .delay = std::exchange(_timeDelay, 0)});
    // Set after Launch, because a target given in the shot would be aimed at instead of the marked
    // place.
    target = to;  // it does not aim at him
    if (!to) ReturnBullet();
}

void IdolDish::UpdateManually() { target ? StraightBullet::UpdateManually() : ReturnBullet(); }

void IdolDish::ArriveAndHit() {
    // Asked before the base method runs, since that halts the dish and may close its area.
    // UpdateManually has already sent back a dish without a target.
    if (area->IsInside(target.Get())) HitUnit(target.Get());
    StraightBullet::ArriveAndHit();
}

void AuroraBall::Init(float amount, float timeFly, BaseUnit* owner, BaseUnit* to) {
    Launch({.damage = amount, .shooter = owner, .target = to});
    PutDown(to->Position());
    // The area opens shortly before the landing: with a flight of 1 second it opens at 0.9 and
    // Land follows at 1. The ball stays where its target stood at launch, so he can walk out from
    // under it.
    area->Begin(0.9f * timeFly, 0);
    TimerService::Instance().Invoke(this, &AuroraBall::Land, timeFly);
}

void AuroraBall::Land() {
    MakeImpact(Position());
    ReturnBullet();
}
