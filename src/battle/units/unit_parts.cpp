/*
 * Passes the contacts of a circle on to a host that looks for friends, shows a share of charges as
 * the fill of an image, and mirrors what is fastened to a unit when that turns. The three share no
 * state. AllyRange acts on signals once OnWake has connected them, StackBar when it is enabled or
 * called, and TurnsWithUnit by comparing the unit's facing in Frame with the one it remembers.
 */
#include "battle/units/unit_parts.h"

#include "battle/units/range_detectors.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(AllyRange);
REGISTER_COMPONENT(StackBar);
REGISTER_COMPONENT(TurnsWithUnit);

void AllyRange::Describe(Type<AllyRange>& t) {
    t.Base<Component>();
    t.Field("myHost", &AllyRange::myHost);
    t.Field("myCircle", &AllyRange::myCircle);
}

void AllyRange::OnWake() {
    if (!myHost) myHost = Object().GetInParents<BaseUnit>();
    if (!myCircle) myCircle = Get<CircleArea>();
    if (!dynamic_cast<HasAllyRangeUnit*>(myHost.Get()))
        return Log::Error("[Range] " + PlaceOf(this) + " belongs to no unit that looks for friends");
    if (!myCircle) return Log::Error("[Range] " + PlaceOf(this) + " has no CircleArea");
    myCircle->entered += {this, &AllyRange::OnEnter};
    myCircle->exited += {this, &AllyRange::OnExit};
}

void AllyRange::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    auto* host = dynamic_cast<HasAllyRangeUnit*>(myHost.Get());
    // Neither side nor life is tested here: whatever unit UnitOf finds reaches the host.
    if (host && unit) host->OnDetectAllyInRange(unit);
}

void AllyRange::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    auto* host = dynamic_cast<HasAllyRangeUnit*>(myHost.Get());
    if (host && unit) host->OnAllyGetOutRange(unit);
}

void StackBar::Describe(Type<StackBar>& t) {
    t.Base<Component>();
    t.Field("_stackBarImage", &StackBar::_stackBarImage);
    t.Field("_normalColor", &StackBar::_normalColor);
    t.Field("_fillTime", &StackBar::_fillTime);
}

void StackBar::SetStack(float stack) {
    _stack = std::max(stack, 0.0f);
    if (!_stackBarImage) return;
    // A tween still running from SetFillAmount would overwrite the fill that is set next.
    Tween::Stop(Object());
    _stackBarImage->fill = Share();
    _stackBarImage->color = _normalColor;
}

void StackBar::IncrementStack(float offset) {
    if (!canStack) return;
    _stack += offset;
    SetFillAmount(Share());
}

void StackBar::SetFillAmount(float fillAmount) {
    if (!_stackBarImage) return;
    Tween::Stop(Object());
    // Starts from the fill now shown, so a change that interrupts another goes on without a jump.
    Tween::Value(Object(), _stackBarImage->fill, fillAmount, _fillTime,
                 [bar = _stackBarImage](float part) { bar->fill = part; });
}

void TurnsWithUnit::Describe(Type<TurnsWithUnit>& t) {
    t.Base<Component>();
    t.Field("objectFollow", &TurnsWithUnit::objectFollow);
    t.Field("listTransformFollows", &TurnsWithUnit::listTransformFollows);
    t.Field("listSpriteFollows", &TurnsWithUnit::listSpriteFollows);
}

void TurnsWithUnit::OnStart() {
    if (!objectFollow) objectFollow = Object().GetInParents<BaseUnit>();
    // What is fastened counts as placed for this first facing, so nothing is mirrored until the
    // unit turns.
    if (objectFollow) isFlipX = objectFollow->IsFacingRight();
}

void TurnsWithUnit::Frame() {
    if (!objectFollow || objectFollow->IsFacingRight() == isFlipX) return;
    isFlipX = !isFlipX;
    // Objects only change the sign of x, so 0.3 becomes -0.3 and the next turn brings it back.
    // Pictures get the flag itself and are flipped while the unit faces right.
    for (const auto& object : listTransformFollows)
        if (object) object->SetPosition({-object->Position().x, object->Position().y});
    for (const auto& picture : listSpriteFollows)
        if (picture) picture->flipX = isFlipX;
}
