// What single towers and runes lay on the units around them.
#pragma once
#include "battle/bullets/shooter.h"
#include "battle/effects/affect_stat_effect.h"
#include "battle/effects/impact_effects.h"
#include "battle/effects/modifier_effects.h"

class RangeCircle;

// Takes less damage near a terrestrial guardian.
class TerrestrialGuardianSkill0Buff final : public ReduceTakeDamageEffect {
  public:
    LifeRef<BaseUnit> tower;  // whose it is
    using ReduceTakeDamageEffect::SetTakenDamage;
    void SetTakenDamage(float part, float time, BaseUnit* unit, BaseUnit* owner);
};

// Roots that hold and squeeze.
class TerrestrialGuardianSkill1Root final : public DynamicEffect {
  public:
    static void Describe(Type<TerrestrialGuardianSkill1Root>& t);
    std::vector<Sound> soundSkill;
    void InitRootEffect(float damage, float armorPercent, float duration, BaseUnit* unit, BaseUnit* owner);
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }

  protected:
    void Begin() override;
    void End() override { target->RemoveRoot(); }

  private:
    void DealDamage();
    void Wither();
    float _damage = 0;
    float _armorPercent = 0;
    Shooter _shooter;
};

// What the rune of the sun gives to the towers around its bearer.
class RuneSolAuraEffect final : public AffectStatEffect {
  public:
    Ref<Component> myAura;
    void SetAuraData(float value, BaseUnit* shooter, BaseUnit* targetAura, Component* originAura);
};

class GolemIncreaseStackAttackSpeedEffect final : public DynamicEffect {
  public:
    int Stack() const { return stack; }

  protected:
    void Begin() override;

  private:
    int stack = 0;
    float attackSpeedPercent = 0;

  public:
    // ---- nobody calls these at present ----
    void SetGolemIncreaseStackAttackSpeed(int newStack, float percent, float time, Vec2 position,
                                          BaseUnit* unit, float size, bool isMirrored);
};

// Thorns that hurt and hold whoever comes into them, the more the weaker it is.
class ImpactSkill0BlackwoodWardens final : public ImpactEffect {
  public:
    static void Describe(Type<ImpactSkill0BlackwoodWardens>& t);
    Ref<RangeCircle> rangeCircle;
    void SetDataImpact(float lifeTime, BaseUnit* owner, float damage, float rootingTime, float hpConvertPer);
    void OnWake() override;

  private:
    void OnUnitInRange(BaseUnit* unit);
    LifeRef<BaseUnit> _owner;
    float _damage = 0, _rootingTime = 0, _hpConvertPer = 0;
};

// Ground that an earth dragon has poisoned. It tells his skill who comes and who goes; at its end all go.
class EffectPoisonEarthDragon final : public BaseEffect {
  public:
    static void Describe(Type<EffectPoisonEarthDragon>& t);
    Ref<RangeCircle> rangeCircle;
    void InitEffect(Callback<BaseUnit*> unitInRange, Callback<BaseUnit*> unitOutRange, float duration);
    void ReturnEffect() override;

  private:
    void FadeOut();
};
