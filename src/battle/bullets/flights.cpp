/*
 * Carries a bullet from launch to landing, in an arc, in a straight line or after a target.
 * MovingBullet holds the common course: Launch resets the state and lets the subclass aim, each
 * update waits out the delay and calls Advance, and a touch or the arrival ends the flight with
 * the impact, the hits, the callbacks and the return. Subclasses supply the path, and the flags
 * flying, canCollide and hasArrived tell which stage has been reached.
 */
#include "battle/bullets/flights.h"

#include "battle/bullets/timed_area.h"
#include "engine/scene/world.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(ArcBullet);
REGISTER_COMPONENT(StraightBullet);
REGISTER_COMPONENT(HomingBullet);

// Counted from the x axis, from -180 to 180: straight up, (0, 1), gives 90.
float DegreesOf(Vec2 way) { return std::atan2(way.y, way.x) * 57.29578f; }

Vec2 Turned(Vec2 way, float degrees) {
    // Turns anticlockwise for positive degrees: (1, 0) turned by 90 becomes (0, 1), but for
    // rounding.
    const float sine = std::sin(degrees / 57.29578f), cosine = std::cos(degrees / 57.29578f);
    return {way.x * cosine - way.y * sine, way.x * sine + way.y * cosine};
}

void Flight::Begin(Vec2 from, Vec2 to, float flyTime, float gravityScale) {
    // Even a flight of 0 seconds gets one step, so the arc never has to work with an empty time.
    time = std::max(flyTime, static_cast<float>(World::kStep));
    passed = 0;
    arc.Init(gravityScale, from, to, time);
}

void MovingBullet::Describe(Type<MovingBullet>& t) {
    t.Base<BaseBullet>();
    t.Field("myRender", &MovingBullet::myRender);
    t.Field("myTrail", &MovingBullet::myTrail);
    t.Field("trailMarkMagic", &MovingBullet::trailMarkMagic);
    t.Field("body", &MovingBullet::body);
    t.Field("facesItsWay", &MovingBullet::facesItsWay);
    t.Field("aimsAtBody", &MovingBullet::aimsAtBody);
    t.Field("reach", &MovingBullet::reach);
    t.Field("areaTime", &MovingBullet::areaTime);
    t.Field("meetsTargetsSide", &MovingBullet::meetsTargetsSide);
    t.Field("restTime", &MovingBullet::restTime);
}

void MovingBullet::Launch(const Shot& shot) {
    BaseBullet::Launch(shot);
    onFinish = shot.onFinish;
    onLand = shot.onLand;
    timeDelay = shot.delay;
    stay = shot.stay.value_or(restTime);
    flying = true;
    // Must be cleared before Aim, which for a straight bullet already allows collisions; clearing
    // it afterwards would undo that.
    canCollide = hasArrived = false;
    // Chosen before the area can open, so it does not first gather units of the wrong side.
    if (meetsTargetsSide && target)
        area->meets = IsEnemy(shot.target) ? LayerConstants::ENEMY_ONLY : LayerConstants::ALLY_ONLY;
    if (body) body->SetActive(true);
    // The base launch comes first, so the trail starts afresh from the new place and not from
    // where the last flight ended.
    if (myTrail) myTrail->Clear();
    SetFacingRight(shot.isFacingRight);
    Aim(shot);
}

void MovingBullet::SetFacingRight(bool isFacingRight) {
    if (myRender) myRender->pose.scale.y = isFacingRight ? -1.0f : 1.0f;
}

void MovingBullet::PoolReset() {
    BaseBullet::PoolReset();
    onFinish = {};
    onLand = {};
}

void MovingBullet::OnDisable() {
    flying = false;
    UpdateManager::Instance().Unregister(this);
}

Vec2 MovingBullet::AimPoint(const Shot& shot, float seconds) const {
    // A target takes precedence over a point. The seconds say how far ahead his movement is
    // reckoned.
    if (!shot.target) return shot.point;
    if (aimsAtBody) return shot.target->GetEffectPointFuturePosition(seconds);
    return shot.target->GetFuturePosition(seconds);
}

void MovingBullet::Face(Vec2 way) {
    // A way of no length has no direction; it would come out as 0 degrees and jerk the bullet
    // round, so the old rotation stays.
    if (facesItsWay && way != Vec2{}) Object().SetRotation(DegreesOf(way));
}

void MovingBullet::ShowMarkTrail(bool isShown) {
    if (!trailMarkMagic) return;
    trailMarkMagic->Clear();
    trailMarkMagic->SetEnabled(isShown);
}

void MovingBullet::AllowCollide() {
    canCollide = true;
    if (area && areaTime != AreaTime::Landed) area->Begin();
}

void MovingBullet::UpdateManually() {
    if (!flying) return;
    // This is the waiting step after arrival with an open area: the bullet moves no further and
    // now lands.
    if (hasArrived) return ArriveAndHit();
    const float seconds = TimeManager::GetDeltaTime();
    timeDelay -= seconds;
    // The step that uses up the delay already moves the bullet: with a delay of 0.25 and steps of
    // 0.1, it sets off in the third.
    if (timeDelay > 0) return;

    const Vec2 from = Position();
    hasArrived = Advance(seconds);
    // Touch is tested before arrival is dealt with, so a target reached in the very last step is
    // still hit by touch.
    if (hits == ShotHits::TargetOnTouch && canCollide) {
        BaseUnit* unit = target.Get();
        if (unit && !unit->IsDead() && HasTouched(*unit, from)) return StopAt(unit);
    }
    // An open area waits one step: only then does it know who is at the end of the way.
    if (hasArrived && !(area && area->IsOpen())) ArriveAndHit();
}

// The whole way since the last step counts, so that no shot jumps over its target.
bool MovingBullet::HasTouched(const BaseUnit& unit, Vec2 from) const {
    // Who cannot be seen cannot be hit.
    const int layer = unit.Object().layer;
    if (layer == LayerConstants::DEFAULT || layer == LayerConstants::IGNORE_RAYCAST) return false;
    const Vec2 middle = unit.EffectPoint();
    const Vec2 way = Position() - from;
    const float length = way.SqrLength();
    // Finds the point of the way nearest to the unit. From (0, 0) to (4, 0) with the unit at (1,
    // 1), the part is 4 / 16 = 0.25, the point (1, 0) and the squared distance 1, so a reach of 1
    // just touches. Without movement the part is 0, which avoids dividing by zero.
    const float part = length > 0 ? std::clamp(Dot(middle - from, way) / length, 0.0f, 1.0f) : 0;
    return (from + way * part - middle).SqrLength() <= reach * reach;
}

void MovingBullet::OnMeet(BaseUnit* unit) {
    if (hits != ShotHits::FirstOnTouch) return BaseBullet::OnMeet(unit);
    // The first hit halts the bullet, so another unit met in the same step finds it no longer
    // flying and goes unhurt.
    if (!flying || unit->IsDead()) return;
    HitUnit(unit);
    ArriveAndHit();
}

void MovingBullet::StopAt(BaseUnit* unit) {
    // The hit may be the end of the unit. His place is read beforehand, and the callback gets the
    // victim through this reference instead of a pointer that may be stale.
    const LifeRef<BaseUnit> victim = unit;
    const Vec2 place = unit->EffectPoint();
    Halt();
    HitUnit(unit);
    MakeImpact(place);
    Finish(victim.Get());
    // A bullet stopped by touch leaves at once and does not lie there for its stay.
    BaseBullet::ReturnBullet();
}

// The order matters: the bullet is halted before any hit, so meetings during it find no flight,
// and the callbacks run before the return, while the bullet still has its place.
void MovingBullet::ArriveAndHit() {
    Halt();
    MakeImpact(Position());
    const bool hitsTarget = hits == ShotHits::Target && target;
    if (hitsTarget) HitUnit(target.Get());
    if (hits == ShotHits::AllAtEnd) HitAllInside();
    Finish(hitsTarget ? target.Get() : nullptr);
    ReturnBullet(stay);
}

void MovingBullet::Halt() {
    flying = false;
    PutDown(Position());
    if (body) body->SetActive(false);
    // An area meant for the flight closes now and one meant for the landing opens now; with
    // AreaTime::Both it is left open through the landing.
    if (area && areaTime == AreaTime::InFlight) area->Close();
    if (area && areaTime == AreaTime::Landed) area->Begin();
}

void MovingBullet::Finish(BaseUnit* hit) {
    // Each callback is taken out before it is called, so it runs at most once for a launch, even
    // if it leads back here.
    std::exchange(onFinish, {})(hit);
    std::exchange(onLand, {})(Position());
}

// ---- in an arc ----

void ArcBullet::Describe(Type<ArcBullet>& t) {
    t.Base<MovingBullet>();
    t.Field("timeFly", &ArcBullet::timeFly);
    t.Field("gravityScale", &ArcBullet::gravityScale);
    t.Field("lead", &ArcBullet::lead);
    t.Field("leadsAllies", &ArcBullet::leadsAllies);
    t.Field("opensAt", &ArcBullet::opensAt);
    t.Field("opensEarly", &ArcBullet::opensEarly);
    t.Field("landsAt", &ArcBullet::landsAt);
    t.Field("landsEarly", &ArcBullet::landsEarly);
}

void ArcBullet::Aim(const Shot& shot) {
    const float time = shot.time.value_or(timeFly);
    const bool isLed = leadsAllies || IsEnemy(shot.target);
    // Aims ahead of an enemy by a part of the flight: 1.2 seconds with a lead of 0.5 looks 0.6
    // seconds ahead. Other targets are aimed at without lead unless leadsAllies is set.
    flight.Begin(Position(), AimPoint(shot, isLed ? time * lead : 0), time, gravityScale);
    Face(flight.Direction());
}

bool ArcBullet::Advance(float seconds) {
    flight.Advance(seconds);
    Object().SetWorldPosition(flight.Position());
    Face(flight.Direction());
    // Until this point of the arc the bullet touches nobody, however close it passes.
    if (!CanCollide() && flight.HasReached(opensAt, opensEarly)) AllowCollide();
    return flight.HasReached(landsAt, landsEarly);
}

// ---- straight ----

void StraightBullet::Describe(Type<StraightBullet>& t) {
    t.Base<MovingBullet>();
    t.Field("speed", &StraightBullet::speed);
}

void StraightBullet::Aim(const Shot& shot) {
    flySpeed = shot.speed.value_or(speed);
    destination = AimPoint(shot, shot.time.value_or(0));
    // A range keeps the direction and replaces the distance: from (0, 0) towards (3, 4) with a
    // range of 10, the end is (6, 8).
    if (shot.range) destination = Position() + (destination - Position()).Normalized() * *shot.range;
    Face(destination - Position());
    AllowCollide();
}

bool StraightBullet::Advance(float seconds) {
    const Vec2 way = destination - Position();
    const float step = flySpeed * seconds;
    // What is left is no longer than one step, so the bullet is set on its end and cannot
    // overshoot: at speed 10 and 0.1 seconds, anything within 1 arrives.
    const bool arrives = way.SqrLength() <= step * step;
    Face(way);
    Object().SetWorldPosition(arrives ? destination : Position() + way.Normalized() * step);
    return arrives;
}

// ---- after its target ----

void HomingBullet::Describe(Type<HomingBullet>& t) {
    t.Base<StraightBullet>();
    t.Field("losesDead", &HomingBullet::losesDead);
    t.Field("fliesOn", &HomingBullet::fliesOn);
}

void HomingBullet::Launch(const Shot& shot) {
    StraightBullet::Launch(shot);
    // Checked after the base launch, so the state and callbacks that LoseTarget uses are already
    // those of this shot.
    if (!target && !fliesOn) LoseTarget();
}

void HomingBullet::UpdateManually() {
    if (!flying) return;
    // A dead unit may still be there to point at; bullets with losesDead let go of him here,
    // before his place is read again.
    if (losesDead && target && target->IsDead()) target = nullptr;
    // Renewed at every step. Once the target is gone, a bullet that flies on keeps the last value
    // as its goal.
    if (target)
        destination = aimsAtBody ? target->EffectPoint() : target->Position();
    else if (!fliesOn)
        return LoseTarget();
    StraightBullet::UpdateManually();
}

void HomingBullet::LoseTarget() {
    flying = false;
    // Whoever waits for the end is still told, with nobody hit. There is no impact.
    Finish(nullptr);
    ReturnBullet();
}
