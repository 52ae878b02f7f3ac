// Raises or lowers one stat of a unit for a time, and gives back exactly what it took.
//
//     auto* haste = EffectSpawner::Instance()->GetEffect<AffectStatEffect>(
//         EffectIdConstants::AFFECT_STAT_NONE_EFFECT);
//     haste->SetAffectData(0.2f, true, this, tower, EFFECT_TYPE::ATTACK_SPEED, StatType::ATTACK_SPEED, true,
//     5); haste->Init();
#pragma once
#include "battle/effects/dynamic_effect.h"
#include "data/stat_type.h"

class AffectStatEffect : public DynamicEffect {
  public:
    static void Describe(Type<AffectStatEffect>& t) { t.Base<DynamicEffect>(); }

    float value = 0;  // a part of the present stat when `isPercent`
    LifeRef<BaseUnit> shooter;
    StatType statType = StatType::NONE;
    bool isIncrease = false;
    bool isPercent = false;
    float time = 0;  // 0 or less: until it is removed
    float AffectValue() const { return affectValue; }

    void SetAffectData(float value, bool isPercent, BaseUnit* shooter, BaseUnit* target,
                       EFFECT_TYPE effectType, StatType statType, bool isIncrease, float time);
    // Takes one for a change without a look from the pool, and starts it. None when the unit refuses it.
    static AffectStatEffect* Start(float value, bool isPercent, BaseUnit* shooter, BaseUnit* target,
                                   EFFECT_TYPE effectType, StatType statType, bool isIncrease, float time);
    void PoolReset() override;
    bool CheckCanAddAffect(const BaseUnit* unit) const override;
    bool IsEffectBuff() const override { return isIncrease; }
    // The whole time on every unit.
    void ApplyLiveTime(float time) override;

  protected:
    void Begin() override;
    void End() override;

  private:
    float* Stat() const;
    void ChangeDamage(float change);
    void RestoreDamage();
    void Tell(float sign) const;

    float affectValue = 0;    // what it really changed
    float damageValues[4]{};  // lowest and highest melee damage, lowest and highest ranged damage
};
