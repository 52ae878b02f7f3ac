/*
 * Passes living units that enter a circle to a callback, until the limit from Init is used up, the
 * time of OpenFor is over or the owner is found dead. Closing sets the count back to zero, so a
 * new opening has the full limit.
 */
#include "battle/enemies/late/cast_circle.h"

#include "battle/units/range_detectors.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(CastCircle);

void CastCircle::OnWake() {
    owner = Object().GetInParents<BaseUnit>();
    _collider = Get<CircleArea>();
    _collider->entered += {this, &CastCircle::OnEnter};
    Close();
}

void CastCircle::Init(int maxUnit, float radius, Callback<BaseUnit*> action) {
    _maxUnit = maxUnit;
    _collider->radius = radius;
    _actionAffectUnit = std::move(action);
    Close();
}

void CastCircle::SetActiveCollider(bool isActive) {
    isOpen = isActive;
    _collider->SetEnabled(isActive);
    if (!isActive) _countUnit = 0;
}

void CastCircle::OpenFor(float seconds) {
    SetActiveCollider(true);
    TimerService::Instance().Invoke(this, &CastCircle::Close, seconds);
}

void CastCircle::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!isOpen || !unit || unit->IsDead()) return;
    // With a limit of 2, the third unit shuts the circle and is not passed on.
    if (_countUnit >= _maxUnit || owner->IsDead()) return Close();
    ++_countUnit;
    _actionAffectUnit(unit);
}
