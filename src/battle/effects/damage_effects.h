// What hurts a unit again and again: fire, wounds, poison; and what gives every attack a second blow.
#pragma once
#include "battle/effects/dynamic_effect.h"

// Hurts at once and then in a rhythm, in the name of whoever caused it.
class DamageOverTimeEffect : public DynamicEffect {
  public:
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }
    void PoolReset() override;
    LifeRef<BaseUnit> shooter;

  protected:
    void StartTicks(float damage, float interval, DamageType damageType);
    // The cause strikes and may strike critically; without a cause the unit is simply hit.
    virtual void Tick();
    Hit TickHit() const {
        return {tickDamage, tickType, AttackType::DAMAGE_OVER_TIME, shooter.Get(), target.Get()};
    }

  private:
    float tickDamage = 0;
    DamageType tickType = DamageType::DIRECT;
};

class BurningEffect : public DamageOverTimeEffect {
  public:
    static void Describe(Type<BurningEffect>& t) { t.Base<DynamicEffect>(); }
    BurningEffect() { myType = EFFECT_TYPE::BURN; }
    void SetData(float time, Vec2 position, BaseUnit* attacker, BaseUnit* unit, float size,
                 float damagePerTick, float newInterval, DamageType newDamageType);

  protected:
    void Begin() override;

  private:
    float damageBurn = 0;
    float interval = 1;
    DamageType _damageType = DamageType::DIRECT;
};

// A wound, which also weakens the unit's own attacks.
class BleedEffect : public DamageOverTimeEffect {
  public:
    static void Describe(Type<BleedEffect>& t) { t.Base<DynamicEffect>(); }
    BleedEffect() { myType = EFFECT_TYPE::BLEED; }
    void SetData(float time, Vec2 position, BaseUnit* attacker, BaseUnit* unit, float size,
                 float damagePerSec, float reduceAttackPercent);

  protected:
    void Begin() override;

  private:
    float damageBleed = 0;
    float _reduceAttackPercent = 0;
};

class PoisonEffect : public DamageOverTimeEffect {
  public:
    static void Describe(Type<PoisonEffect>& t) { t.Base<DynamicEffect>(); }
    PoisonEffect() { myType = EFFECT_TYPE::POISON; }
    float damagePerSec = 0;
    float reduceMoveSpeedPercent = 0;
    float reduceAttackSpeedPercent = 0;
    DamageType damageType = DamageType::DIRECT;

    void SetPoisonData(float time, Vec2 position, BaseUnit* unit, float size, float damage,
                       float reduceMoveSpeed, float reduceAttackSpeed, DamageType type);
    void PoolReset() override;

  protected:
    void Begin() override;
    void End() override;
    void Tick() override;

  private:
    LifeRef<DynamicEffect> slower, slowerAttacks;

  public:
    // ---- nobody calls these at present ----
    void SetPoisonData(float time, Vec2 position, BaseUnit* unit, float size, float damage,
                       BaseUnit* attacker, float reduceMoveSpeed, float reduceAttackSpeed);
};

// Sets on fire whoever hits its bearer.
class FireArmorEffect : public DynamicEffect {
  public:
    static void Describe(Type<FireArmorEffect>& t);
    Ref<SceneObject> _aura;  // the flames around the bearer
    void SetFireArmorData(float hpRatioConvert, float timeBurn, float time, BaseUnit* unit);

  protected:
    void Begin() override;
    void End() override;

  private:
    void HandleOnTakeDamage(const Hit& hit);
    float _hpPercentConvert = 0;
    float _timeBurn = 0;
};

// A second blow with every attack of its bearer.
class AbstractDamageBonusEachAttacksEffect : public DynamicEffect {
  public:
    static void Describe(Type<AbstractDamageBonusEachAttacksEffect>& t);
    bool _isMultiple = false;  // several of them lie side by side
    bool KeepsTimeOnBosses() const override { return true; }
    void HandleOnNewEffectAdded(DynamicEffect* effect) override;
    virtual void DealDamage(const Hit& hit) = 0;

  protected:
    void Begin() override;
    void End() override;
    static void Strike(const Hit& hit, float damage, DamageType type);

  private:
    void HandleOnAttack(const Hit& hit);
};
class DamageBonusEachAttacksEffect final : public AbstractDamageBonusEachAttacksEffect {
  public:
    void SetBonusDamage(float bonusDamage, DamageType type) {
        _bonusDamage = bonusDamage, _damageType = type;
    }
    void DealDamage(const Hit& hit) override { Strike(hit, _bonusDamage, _damageType); }

  private:
    float _bonusDamage = 0;
    DamageType _damageType = DamageType::DIRECT;
};
class DamageBonusPerMaxHpEachAttacksEffect final : public AbstractDamageBonusEachAttacksEffect {
  public:
    // A part of the victim's highest health.
    void SetBonusDamage(float part, DamageType type) {
        _damageBonusBaseOnTargetHp = part, _damageType = type;
    }
    void DealDamage(const Hit& hit) override {
        Strike(hit, _damageBonusBaseOnTargetHp * hit.target->maxHealth, _damageType);
    }

  private:
    float _damageBonusBaseOnTargetHp = 0;
    DamageType _damageType = DamageType::DIRECT;
};
