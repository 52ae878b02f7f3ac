// What only some units can: towers that pass a change of their stats on to their crew, units that a lock
// keeps from fighting, ranges that change.
#pragma once
#include <span>

#include "data/stat_type.h"

class IUpdateStatChange {
  public:
    // args[0] is the amount; for DAMAGE args[1] to args[4] are those of the lowest and highest melee damage
    // and of the lowest and highest ranged damage.
    virtual void UpdateStatChange(StatType type, std::span<const float> args) = 0;
};

class ILockable {
  public:
    // Sees nobody for so many seconds.
    virtual void SetLockingState(float duration) = 0;
    virtual void ExecuteLockingState() = 0;
};

class IUpdateRangedAttack {
  public:
    virtual void UpdateRanged(float attackRange) = 0;
};

class IScaleRangedAttack {
  public:
    virtual float RatioScaleRanged() const = 0;
    virtual void SetRatioScale(float ratioScale) = 0;  // 2 triples all ranges
    virtual void UpdateRangedScale(float attackRange) = 0;
};
