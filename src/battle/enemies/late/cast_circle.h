// A circle around an enemy that is open while it casts, and hands the first so many who are in it to a skill.
#pragma once
#include <limits>

#include "battle/units/base_unit.h"
#include "engine/physics/overlap.h"

class CastCircle final : public Component {
  public:
    static constexpr int kEverybody = std::numeric_limits<int>::max();

    // With each life of its enemy; shuts it.
    void Init(int maxUnit, float radius, Callback<BaseUnit*> action);
    void SetActiveCollider(bool isActive);
    void OpenFor(float seconds);
    bool IsOpen() const { return isOpen; }
    void OnWake() override;

  private:
    void Close() { SetActiveCollider(false); }
    void OnEnter(const Contact& contact);
    Ref<CircleArea> _collider;  // on its object, whose layer says whom it meets
    Ref<BaseUnit> owner;
    Callback<BaseUnit*> _actionAffectUnit;
    int _countUnit = 0, _maxUnit = 0;
    bool isOpen = false;
};
