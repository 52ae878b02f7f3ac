// A circle around a unit that gives everybody inside an effect for as long as they stay. Of several auras of
// one kind the strongest acts on a unit; when it goes, the next one takes over.
#pragma once
#include <vector>

#include "battle/effects/affect_stat_effect.h"

class BaseAura;
class BaseTower;
class RangeCircle;

class BaseAuraInstance : public DynamicEffect {
  public:
    static void Describe(Type<BaseAuraInstance>& t) { t.Base<DynamicEffect>(); }
    Ref<BaseAura> myAura;
    using DynamicEffect::Init;
    void Init(BaseUnit* unit, BaseAura* aura, int auraPriority);
};

class BaseAura : public Component {
  public:
    static void Describe(Type<BaseAura>& t);
    int id = 0;             // the number of its template and its pool
    int priority = 0;       // the higher, the stronger
    int myLayer = 0;        // decides whom it meets
    int givenEffectId = 0;  // the effect that it gives
    Ref<RangeCircle> range;
    LifeRef<BaseUnit> auraOwner;

    virtual void PoolReset() {}
    virtual void Init(BaseUnit* owner, float radius, int auraPriority);
    virtual void ApplyAura(BaseUnit* unit);
    void EndAura();
    bool Contains(const BaseUnit* unit) const;
    void OnWake() override;

  private:
    void GiveStrongest(BaseUnit* unit);
    void Push();
};

class AuraSpawner : public Component {
  public:
    static constexpr int MAX_NUMBER_AURA = 30;
    static AuraSpawner* Instance() { return instance.Get(); }
    // None, with a line in the log, when there is no such template.
    BaseAura* TakeAura(int id);
    void ReturnAura(BaseAura* aura);
    // Whose effect of that number a unit gets: the strongest, of equals the older one. None outside of all.
    BaseAura* Strongest(const BaseUnit* unit, int givenEffectId) const;
    void OnWake() override;

  private:
    static inline Ref<AuraSpawner> instance;
    std::vector<std::vector<Ref<BaseAura>>> poolAura;
    std::vector<Ref<BaseAura>> active;  // in the order in which they came
};

// Makes the towers around a celestial guardian stronger and faster.
class CelestialGuardianAura final : public BaseAura {
  public:
    using BaseAura::Init;
    void Init(BaseUnit* owner, float radius, int auraPriority, float newAtkBonus, float newAttackSpeedBonus);
    void ApplyAura(BaseUnit* unit) override;

  private:
    float atkBonus = 0, atkSpdBonus = 0;
};

class CelestialGuardianAuraInstance final : public BaseAuraInstance {
  public:
    float atkBonus = 0, atkSpdBonus = 0;

  protected:
    void Begin() override;
    void End() override;

  private:
    void Buff();
    void EndBuff();
    void HandleNewTowerBuilt(BaseTower* built);
    LifeRef<AffectStatEffect> _listEffect[2];
};
