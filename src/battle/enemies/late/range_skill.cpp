/*
 * Runs a given action on living units that enter a circle while it is open, up to a set number.
 * OnWake finds the collider, so Init must come after it, and closing the circle sets the count
 * back to zero.
 */
#include "battle/enemies/late/range_skill.h"

#include "battle/units/range_detectors.h"
#include "battle/units/unit_parts.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(RangeSkill);

void RangeSkill::OnWake() {
    owner = Object().GetInParents<BaseUnit>();
    _collider = Get<CircleArea>();
    _collider->entered += {this, &RangeSkill::OnEnter};
    Shut();
}

void RangeSkill::Init(int maxUnit, float radius, Callback<BaseUnit*> action) {
    _maxUnit = maxUnit;
    _collider->radius = radius;
    _actionAffectUnit = std::move(action);
    Shut();
}

void RangeSkill::SetActiveCollider(bool isActive) {
    isOpen = isActive;
    _collider->SetEnabled(isActive);
    if (!isActive) _countUnit = 0;
}

void RangeSkill::OpenFor(float seconds) {
    SetActiveCollider(true);
    TimerService::Instance().Invoke(this, &RangeSkill::Shut, seconds);
}

// With _maxUnit at 3, three entries reach the action and the fourth shuts the circle.
void RangeSkill::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!isOpen || !unit || unit->IsDead()) return;
    if (_countUnit >= _maxUnit || owner->IsDead()) return Shut();
    ++_countUnit;
    _actionAffectUnit(unit);
}
