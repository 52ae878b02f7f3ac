/*
 * Opens and shuts by moving its object between layers: on DEFAULT it counts as shut, on `meets` as
 * open. Begin() sets a timer for Open(), which sets those for the pulses and for Close(). The
 * shape on the same object reports contacts, and these fill and thin out `inside` and are passed
 * on as signals.
 */
#include "battle/bullets/timed_area.h"

#include "battle/units/range_detectors.h"
#include "engine/scene/world.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(TimedArea);

void TimedArea::Describe(Type<TimedArea>& t) {
    t.Base<Component>();
    t.Field("meets", &TimedArea::meets);
    t.Field("opensAfter", &TimedArea::opensAfter);
    t.Field("openFor", &TimedArea::openFor);
    t.Field("pulse", &TimedArea::pulse);
    t.Field("ignoreFly", &TimedArea::ignoreFly);
    t.Field("keepsLeavers", &TimedArea::keepsLeavers);
}

void TimedArea::OnWake() {
    Area* shape = Get<Area>();
    if (!shape) return Log::Error("[Area] " + PlaceOf(this) + " has neither a CircleArea nor a BoxArea");
    shape->entered += {this, &TimedArea::OnEnter};
    shape->exited += {this, &TimedArea::OnExit};
    inside.reserve(64);  // a crowd, so that the list does not grow in the middle of a battle
}

void TimedArea::OnDisable() {
    Object().layer = LayerConstants::DEFAULT;
    inside.clear();
}

void TimedArea::SetRadius(float radius) {
    if (auto* circle = Get<CircleArea>()) circle->radius = radius;
}

void TimedArea::Begin(float after, float seconds) {
    // Closing first also cancels the pulses and the end of the opening that still runs; they would
    // otherwise cut into the new one.
    if (IsOpen()) Close();
    duration = seconds;
    TimerService::Instance().Invoke(this, &TimedArea::Open, after);
}

void TimedArea::Open() {
    Object().layer = meets;
    // The first pulse comes one interval after the opening, not with it: at 0.5, then at 1.0 and
    // so on.
    if (pulse > 0) TimerService::Instance().InvokeRepeating(this, &TimedArea::Pulse, pulse, pulse);
    // Wherever in a step it opens, a round of reports lies within two steps.
    constexpr float kShortest = 2 * static_cast<float>(World::kStep);
    if (duration > 0) TimerService::Instance().Invoke(this, &TimedArea::Close, std::max(duration, kShortest));
    // Sent last, so that a listener who calls Close() finds the timers set and cancels them.
    opened();
}

// `inside` is left as it is, and ArcaneDruidSkill0Bullet::Explode reads it right after this call.
// An opening that is still to come is cancelled as well.
void TimedArea::Close() {
    Object().layer = LayerConstants::DEFAULT;
    TimerService::Instance().CancelInvoke(this);
}

void TimedArea::Pulse() {
    if (IsOpen()) ForEachLiving([this](BaseUnit* unit) { pulsed(unit); });
}

bool TimedArea::IsInside(const BaseUnit* unit) const {
    return std::find(inside.begin(), inside.end(), unit) != inside.end();
}

BaseUnit* TimedArea::UnitSeen(const Contact& contact) const {
    BaseUnit* unit = UnitOf(contact);
    return unit && !(ignoreFly && unit->IsType(UnitType::FLY)) ? unit : nullptr;
}

void TimedArea::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitSeen(contact);
    if (!unit) return;
    inside.push_back(unit);
    entered(unit);
}

void TimedArea::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitSeen(contact);
    if (!unit) return;
    // Takes out every entry of the unit, and with it those whose unit no longer exists.
    if (!keepsLeavers) std::erase_if(inside, [&](const auto& known) { return !known || known == unit; });
    left(unit);
}
