// What keeps a unit alive: shields, immortality, healing.
#pragma once
#include "battle/effects/dynamic_effect.h"
#include "battle/effects/impact_effects.h"

class ShieldProgressController;

// Takes damage in place of its unit (BaseUnit::AbsorbByShield). A unit has one shield value: the last shield
// sets it, the first that ends clears it.
class ShieldEffect : public DynamicEffect {
  public:
    static void Describe(Type<ShieldEffect>& t);
    Ref<SceneObject> goEffect;  // how it looks

    void SetShield(float shieldPoint, float duration, BaseUnit* unit);
    // More points for a shield that is there already; its end stays.
    void AddToShield(float shieldPoint, float duration);
    virtual void EnableEffectVfx(bool enable);
    void PoolReset() override;
    void UpdateManually() override;
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }

  protected:
    void Begin() override;
    void End() override;

  private:
    float _shieldPoint = 0;
    Ref<ShieldProgressController> bar;  // of a hero

  public:
    // ---- nobody calls these at present ----
    void SetShieldData(float ratio, float duration, BaseUnit* unit);  // a part of the highest health
};

class ImmortalEffect : public DynamicEffect {
  public:
    static void Describe(Type<ImmortalEffect>& t) { t.Base<DynamicEffect>(); }
    bool KeepsTimeOnBosses() const override { return true; }
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead && liveTime > 0; }

  protected:
    void Begin() override { target->SetImmortal(true); }
    void End() override { target->SetImmortal(false); }
};

// Heals at once and then every second.
class HealingEffect : public DynamicEffect {
  public:
    static void Describe(Type<HealingEffect>& t) { t.Base<DynamicEffect>(); }
    float healPerSec = 0;
    void SetHealingData(BaseUnit* unit, float healthPerSecond, float time, Component* ward);
    void SetHealingData(BaseUnit* unit, float health, float time);  // so much in all
    void PoolReset() override;
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override;

  private:
    void Heal();
    Ref<Component> myWard;  // whose healing it is
};

// Where somebody comes back to life.
class HeroRebornEffect : public ImpactEffect {
  public:
    static void Describe(Type<HeroRebornEffect>& t) { t.Base<ImpactEffect>(); }
    float timeDelay = 0;
    void SetData(float time) { timeDelay = time; }
};
