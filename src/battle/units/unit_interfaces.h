// What only some units can: towers that pass a change of their stats on to their crew, units that a lock
// keeps from fighting, ranges that change, enemies that a hero taunts. Others find out with a dynamic_cast.
#pragma once
#include <span>
#include <string_view>

#include "data/stat_type.h"
#include "engine/core/enum_names.h"
#include "engine/core/math.h"

class BaseUnit;

class IUpdateStatChange {
  public:
    // args[0] is the amount; for DAMAGE args[1] to args[4] are those of the lowest and highest melee damage
    // and of the lowest and highest ranged damage.
    virtual void UpdateStatChange(StatType type, std::span<const float> args) = 0;
};

class ILockable {
  public:
    // Sees nobody for so many seconds.
    virtual void LockFor(float duration) = 0;

    // ---- nobody calls these at present ----
    virtual void ExecuteLockingState() = 0;
};

// Has a circle that tells of enemies who come and go (RangeDetectEnemy).
class ISeesEnemies {
  public:
    virtual void OnDetectEnemyInRange(BaseUnit* unit) = 0;
    virtual void OnEnemyGetOutRange(BaseUnit* unit) = 0;
};

class ISetsAttackRange {
  public:
    // ---- nobody calls these at present ----
    virtual void SetAttackRange(float attackRange) = 0;
};

class IScalesAttackRange {
  public:
    virtual void SetRangeBonus(float ratioScale) = 0;  // 2 triples all ranges
    virtual void ApplyRangeBonus(float attackRange) = 0;

    // ---- nobody calls these at present ----
    virtual float RatioScaleRanged() const = 0;
};

// Drawn to a hero, whom it then has to fight.
class ITauntable {
  public:
    virtual void PrepareTaunt(BaseUnit* hero, float timeMove) = 0;  // pulled to the hero's side
    virtual void Taunt(BaseUnit* hero) = 0;
    virtual void RemoveTaunt(BaseUnit* hero) = 0;
};

// Hunts whoever comes near instead of keeping to a lane or a flag.
class IAutoAttack {
  public:
    virtual void PrepareHunting() = 0;
    virtual void StartHunting() = 0;
    virtual void HuntAndStrike() = 0;
    virtual void SetHuntingRange(float range) = 0;
};

// A tower with troops that the player sends to a place.
class HasUnitTower {
  public:
    virtual void HandleOnRallyDone(Vec2 point, bool isSuccess) = 0;
    virtual void HandleOnRallyCancel() = 0;
};

// What a unit does, as its class asks for the animation of it.
ENUM(AnimationType, IDLE, MELEE_ATTACK, RANGE_ATTACK, MOVE, DIE, SKILL0, SKILL1, SKILL2, SKILL3)
// The names that most figures use; empty for any other number.
std::string_view CommonAnimationName(AnimationType type);
