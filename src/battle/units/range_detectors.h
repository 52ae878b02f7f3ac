// Circles that belong to a unit and tell it who comes into its range and who leaves.
#pragma once
#include "battle/units/base_unit.h"
#include "engine/canvas/canvas.h"
#include "engine/physics/overlap.h"

// The unit of an area that was met: the one on its object or, for a body, the one it belongs to. None for
// others.
BaseUnit* UnitOf(const Contact& contact);

// Tells its host of living units that come and of all that leave.
class RangeDetectEnemy : public Component {
  public:
    static void Describe(Type<RangeDetectEnemy>& t);
    Ref<BaseUnit> myHost;  // none: the unit on its object or above
    Ref<CircleArea> myCircle;
    void ChangeLayer(int layer) { Object().layer = layer; }
    void OnWake() override;

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
};

// Keeps the list of units inside, in the order in which they came. Switched off, it forgets them silently.
class RangeCircle : public Component {
  public:
    static void Describe(Type<RangeCircle>& t);
    Ref<CircleArea> myCircle;
    std::vector<LifeRef<BaseUnit>> listUnitDetect;
    Signal<BaseUnit*> UnitInRange;
    Signal<BaseUnit*> UnitOutRange;
    void SetRange(float radius);
    float GetRange() const { return myCircle->radius; }
    // The one that came first of those who live, or none.
    BaseUnit* First() const;
    void OnWake() override;
    void OnDisable() override;

  protected:
    virtual bool Sees(const BaseUnit& /*unit*/) const { return true; }

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);

  public:
    // ---- nobody calls these at present ----
    // The circle alone: the list stays until those in it are reported as gone.
    void SetColliderActive(bool isActive) { myCircle->SetEnabled(isActive); }
};

// Of somebody who fights hand to hand: nobody who flies is in reach.
class MeleeRangeCircle final : public RangeCircle {
  protected:
    bool Sees(const BaseUnit& unit) const override { return !unit.IsType(UnitType::FLY); }
};

// The body of a unit that can be touched and hit, on an object of its own.
class UnitBody : public Component {
  public:
    static void Describe(Type<UnitBody>& t);
    Ref<BaseUnit> myUnit;
};

// The small bar above a unit, hidden at full health; a boss's bar only at 0.
class HealthBarModule : public Component {
  public:
    static void Describe(Type<HealthBarModule>& t);
    Ref<SceneObject> healthBarFrame;
    Ref<SceneObject> healthBar;  // its x scale is the share of health
    Ref<Label> hpText;           // of a boss
    void SetReference();
    void Show();
    void Hide();
    void ShowWounds(float hp, float maxHp);
    void ShowHealth(float hp, float maxHp);
    void ShowRefill(float timeRegen, float maxHp);  // the revival of a boss
    void OnWake() override { SetReference(); }

  private:
    void ShowShare(float part, float maxHp);
};

// ---- nobody uses these names at present ----
using DetectRange = RangeCircle;
