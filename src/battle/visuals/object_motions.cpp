/*
 * Small components that move, turn, fade, switch or animate the object they sit on. Some advance
 * in Frame or Step; others wait for an Init or a named action, or start when their object is
 * switched on, and hand the work to a tween, a routine or the timer service. They share no state
 * with each other: a last position or an angle on a circle belongs to the one component that keeps
 * it. Where such state must start afresh, OnEnable sets it, so switching the object off and on
 * begins the movement anew.
 */
#include "battle/visuals/object_motions.h"

#include <cmath>

#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "engine/scene/world.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(AutoRotate);
REGISTER_COMPONENT(BoomerangAnimation);
REGISTER_COMPONENT(FadeAnimation);
REGISTER_COMPONENT(TurnsWithMovement);
REGISTER_COMPONENT(ParticlesAnimation);
REGISTER_COMPONENT(MoveCircle);
REGISTER_COMPONENT(EndsWithParticles);
REGISTER_COMPONENT(BattleEffect);
REGISTER_COMPONENT(IgniteEnvironment);

void AutoRotate::Describe(Type<AutoRotate>& t) {
    t.Base<Component>();
    t.Field("_speed", &AutoRotate::_speed);
}
void AutoRotate::Frame() {
    Object().SetRotation(Object().Rotation() + _speed * World::Instance().DeltaTime());
}

void BoomerangAnimation::Describe(Type<BoomerangAnimation>& t) {
    t.Base<Component>();
    t.Field("_movementType", &BoomerangAnimation::_movementType);
}
void BoomerangAnimation::Init(Vec2 targetPosition, const SceneObject* returnPoint, float flyTime) {
    returnTo = returnPoint;
    // Each way takes half of the whole flight: a flyTime of 1.2 gives 0.6 seconds out and 0.6
    // back.
    halfTime = flyTime / 2;
    // A tween still running on the object would pull it against the new flight.
    Tween::Stop(Object());
    Tween::MoveWorld(Object(), targetPosition, halfTime)
        .SetEase(_movementType)
        .OnEnd({this, &BoomerangAnimation::FlyBack});
}
void BoomerangAnimation::FlyBack() {
    // The thrower's place is read once, at the turn, so the way back does not follow one who walks
    // on. If he is gone by then, no second tween starts and the object stays at the target.
    if (returnTo) Tween::MoveWorld(Object(), returnTo->WorldPosition(), halfTime).SetEase(_movementType);
}

void FadeAnimation::Describe(Type<FadeAnimation>& t) {
    t.Base<Component>();
    t.Field("_duration", &FadeAnimation::_duration);
    t.Action("DoFade", &FadeAnimation::DoFade);
}
void FadeAnimation::Init(float duration) {
    _duration = duration;
    if (auto* picture = Get<SpriteRenderer>()) picture->color = {};
}
void FadeAnimation::DoFade() {
    Ref<SpriteRenderer> picture = Get<SpriteRenderer>();
    if (!picture) return Log::Error("[Fade] " + PlaceOf(this) + " has no picture");
    // Starts from the present alpha: a picture at 0.5 takes the full duration for the half that is
    // left.
    Tween::Value(Object(), picture->color.a, 0, _duration,
                 [picture](float alpha) { picture->color.a = alpha; });
}

void TurnsWithMovement::Step() {
    const Vec2 way = Object().WorldPosition() - lastPosition;
    lastPosition = Object().WorldPosition();
    // The angle counts from the x axis while the picture points up, hence the 90: a flight to the
    // right gives 0 - 90 = -90, one straight up gives 0. Without a movement the last rotation
    // stays, as atan2(0, 0) would turn it to the right.
    if (way.SqrLength() > 0) Object().SetRotation(std::atan2(way.y, way.x) / kDegToRad - 90);
}

void ParticlesAnimation::Describe(Type<ParticlesAnimation>& t) {
    t.Base<Component>();
    t.Field("_particles", &ParticlesAnimation::_particles);
}
void ParticlesAnimation::SetPercent(float percent) {
    // The cast rounds down, and the added 0.01 keeps a product just below a whole number from
    // losing one: 0.3 of 10 objects gives 3.1, so 3 are shown. A negative percent ends at 0, since
    // a negative float must not be cast to an unsigned type; above 1, all are shown.
    const auto shown =
        static_cast<size_t>(std::max((percent + 0.01f) * static_cast<float>(_particles.size()), 0.0f));
    for (size_t i = 0; i < _particles.size(); ++i) _particles[i]->SetActive(i < shown);
}

void MoveCircle::Describe(Type<MoveCircle>& t) {
    t.Base<Component>();
    t.Field("speed", &MoveCircle::speed);
    t.Field("width", &MoveCircle::width);
    t.Field("height", &MoveCircle::height);
    t.Field("moveCircleType", &MoveCircle::moveCircleType);
    t.Field("timeCounterInit", &MoveCircle::timeCounterInit);
    t.Field("isReverseMove", &MoveCircle::isReverseMove);
}
void MoveCircle::OnEnable() {
    Object().SetPosition({});
    timeCounter = timeCounterInit;
}
void MoveCircle::Frame() {
    const float turn = World::Instance().DeltaTime() * speed;
    Vec2 place;
    if (moveCircleType == MoveCircleType::RotationZ) {
        timeCounter += turn;
        // An ellipse around the parent, with timeCounter as the angle in radians: width 2 and
        // height 1 give (2, 0) at angle 0 and (0, 1) a quarter turn later.
        place = {width * std::cos(timeCounter), height * std::sin(timeCounter)};
    } else {
        timeCounter += isReverseMove ? -turn : turn;
        place = {Object().Position().x, width * std::cos(timeCounter)};
    }
    Object().SetPosition(place);
    // A greater depth lies further back, so the object passes behind in the upper half of its way
    // and in front in the lower: y = 1 gives 0.1, y = -1 gives -0.1.
    Object().SetDepth(place.y / 10);
}

void EndsWithParticles::Describe(Type<EndsWithParticles>& t) {
    t.Base<Component>();
    t.Field("OnlyDeactivate", &EndsWithParticles::OnlyDeactivate);
}
Routine EndsWithParticles::EndAfterParticles() {
    const auto* particles = Get<Particles>();
    // Waits before it asks, so particles that have not begun yet are not taken for finished.
    // Particles that end after 1.2 seconds are noticed at 1.5; an object without any goes after
    // the first half second.
    do {
        co_await Seconds(0.5f);
    } while (particles && particles->IsAlive());
    if (OnlyDeactivate)
        Object().SetActive(false);
    else
        Object().Destroy();
}

void BattleEffect::Describe(Type<BattleEffect>& t) {
    t.Base<Component>();
    t.Field("anchor", &BattleEffect::anchor);
    t.Action("Play", &BattleEffect::Play);
}
void BattleEffect::Play() {
    // Off and on again runs OnDisable and OnEnable of what is on the object, which restarts a look
    // that is still showing.
    Object().SetActive(false);
    Object().SetActive(true);
}

void IgniteEnvironment::Describe(Type<IgniteEnvironment>& t) {
    t.Base<Component>();
    t.Field("animator", &IgniteEnvironment::animator);
    t.Field("timeRandomMin", &IgniteEnvironment::timeRandomMin);
    t.Field("timeRandomMax", &IgniteEnvironment::timeRandomMax);
    t.Action("Setup", &IgniteEnvironment::Setup);
}
void IgniteEnvironment::Setup() {
    animator = Get<SpriteAnimator>();
    // The two ranges meet at 5, so the minimum can't exceed the maximum, whatever the dice give.
    timeRandomMin = static_cast<float>(RandomUtils::Range(0, 5, otherDice));
    timeRandomMax = static_cast<float>(RandomUtils::Range(5, 10, otherDice));
}
void IgniteEnvironment::OnEnable() {
    if (!animator) animator = Get<SpriteAnimator>();
    // With both times left at 0 no timer is started, and the flame stays without flares. Equal
    // times above 0 pass and give a steady rhythm.
    if (timeRandomMax <= 0 || timeRandomMin > timeRandomMax)
        return Log::Error("[Environment] setup fail: " + PlaceOf(this) +
                          " needs timeRandomMin and a larger timeRandomMax");
    Wait();
}
// Flare and Wait call each other without end, so the pending call has to be cancelled here, or the
// chain would go on for a flame that is switched off.
void IgniteEnvironment::OnDisable() { TimerService::Instance().CancelInvoke(this); }
void IgniteEnvironment::Wait() {
    const float delay = RandomUtils::RangeFloat(timeRandomMin, timeRandomMax, otherDice);
    // A drawn delay of 0.02 becomes 0.1, which keeps flares from following each other in nearly
    // every frame when the minimum is 0.
    TimerService::Instance().Invoke(this, &IgniteEnvironment::Flare, std::max(delay, 0.1f));
}
void IgniteEnvironment::Flare() {
    if (animator) animator->SetTrigger(Anim::IDLE);
    Wait();
}
