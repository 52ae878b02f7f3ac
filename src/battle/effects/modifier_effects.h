// What changes the numbers of a unit for a time: the damage that it takes, its resistance, its strength.
#pragma once
#include "battle/effects/stat_change.h"

// The damage that a unit takes, of one kind or of all; several add up.
class TakenDamageEffect : public DynamicEffect {
  public:
    static void Describe(Type<TakenDamageEffect>& t);
    float percent = 0;  // 0.2 is a fifth
    bool isOfAllKinds = false;
    DamageType damageType = DamageType::PHYSICAL;
    void SetTakenDamage(float part, float time, BaseUnit* unit, DamageType type);
    virtual void SetTakenDamage(float part, float time, BaseUnit* unit);

  protected:
    void Change(float part) {
        target->AddTakenDamage(part, BaseUnit::GetDamageChangeType(damageType, isOfAllKinds));
    }
};
class IncreaseTakeDamageEffect final : public TakenDamageEffect {
  protected:
    void Begin() override { Change(percent); }
    void End() override { Change(-percent); }
};
class ReduceTakeDamageEffect : public TakenDamageEffect {
  public:
    using TakenDamageEffect::SetTakenDamage;
    void SetTakenDamage(float part, float time, BaseUnit* unit) override {
        TakenDamageEffect::SetTakenDamage(std::min(part, 1.0f), time, unit);
    }

  protected:
    void Begin() override { Change(-percent); }
    void End() override { Change(percent); }
};

class ReduceResistanceEffect final : public StatChangingEffect {
  public:
    void SetResistanceChange(float reduceRes, float time, BaseUnit* unit);

  protected:
    void Begin() override { change.Add(*target, StatType::RESISTANCE, -_reduceResistance); }

  private:
    float _reduceResistance = 0;
};

// Strikes with less force.
class WeakenEffect final : public StatChangingEffect {
  public:
    using DynamicEffect::Init;
    void Init(BaseUnit* unit, float amount, float time);
    bool KeepsTimeOnBosses() const override { return true; }  // its time is no shorter on a boss

  protected:
    void Begin() override { change.AddDamage(*target, DamagesOf(*target, -weakenAmount)); }

  private:
    float weakenAmount = 0;
};
