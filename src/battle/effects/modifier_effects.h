// What changes the numbers of a unit for a time: the damage that it takes, its resistance, its strength.
#pragma once
#include "battle/effects/dynamic_effect.h"

// The damage that a unit takes, of one kind or of all; several add up.
class TakenDamageEffect : public DynamicEffect {
  public:
    static void Describe(Type<TakenDamageEffect>& t);
    float percent = 0;  // 0.2 is a fifth
    bool isApplyAll = false;
    DamageType damageType = DamageType::PHYSICS;
    void SetAttackDamageChange(float part, float time, BaseUnit* unit, DamageType type);
    virtual void SetAttackDamageChange(float part, float time, BaseUnit* unit);

  protected:
    void Change(float part) {
        target->AddChangeTakeDamageAttack(part, BaseUnit::GetDamageChangeType(damageType, isApplyAll));
    }
};
class IncreaseTakeDamageEffect final : public TakenDamageEffect {
  protected:
    void Begin() override { Change(percent); }
    void End() override { Change(-percent); }
};
class ReduceTakeDamageEffect : public TakenDamageEffect {
  public:
    using TakenDamageEffect::SetAttackDamageChange;
    void SetAttackDamageChange(float part, float time, BaseUnit* unit) override {
        TakenDamageEffect::SetAttackDamageChange(std::min(part, 1.0f), time, unit);
    }

  protected:
    void Begin() override { Change(-percent); }
    void End() override { Change(percent); }
};

class ReduceResistanceEffect final : public DynamicEffect {
  public:
    void SetResistanceChange(float reduceRes, float time, BaseUnit* unit);

  protected:
    void Begin() override { target->resistance -= _reduceResistance; }
    void End() override { target->resistance += _reduceResistance; }

  private:
    float _reduceResistance = 0;
};

// Strikes with less force.
class WeakenEffect final : public DynamicEffect {
  public:
    using DynamicEffect::Init;
    void Init(BaseUnit* unit, float amount, float time);
    bool IsEffectBuff() const override { return true; }

  protected:
    void Begin() override;
    void End() override;

  private:
    float weakenAmount = 0;
    float reduced[4]{};  // lowest and highest melee damage, lowest and highest ranged damage
};
