// What the skills of single bosses and gods lay on themselves and their followers.
#pragma once
#include "battle/effects/dynamic_effect.h"
#include "battle/effects/leaping_hits.h"
#include "data/records/skills.h"

class RangeCircle;

// A link from an enemy to a hero, through which it drinks his health.
class PaleCountLifeSteal final : public DynamicEffect {
  public:
    static void Describe(Type<PaleCountLifeSteal>& t);
    Ref<SceneObject> skeletonEffect;        // the link, drawn between these two:
    Ref<SceneObject> posTarget, posHandle;  // at the enemy, at the hero

    // `posBlood` is the place on the enemy where the link begins.
    void SetHealingData(BaseUnit* owner, BaseUnit* hero, float healthPerSeconds, float time, float interval,
                        SceneObject* posBlood);
    BaseUnit* GetHeroUnit() const { return _hero.Get(); }
    // The link breaks now, and ends a moment later.
    void ForceExpire();
    void UpdateManually() override;
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override;
    void End() override { Unlink(); }

  private:
    void Drain();
    void Stretch();
    void Unlink();
    float _healPerSec = 0, _interval = 1;
    bool isLinked = false;
    LifeRef<BaseUnit> _hero;
    Ref<SceneObject> _posBlood;
};

// A shield that is gone as soon as it is used up.
class PaleCountShield final : public DynamicEffect {
  public:
    void SetShield(float shieldPoint, float duration, BaseUnit* unit);
    void PoolReset() override;
    void UpdateManually() override;
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }

  protected:
    void Begin() override;
    void End() override { target->SetShieldLeft(0); }

  private:
    float _shieldPoint = 0;
};

// A circle of magic that moves with its caster and tells him who enters.
class PaleCountWine final : public DynamicEffect {
  public:
    static void Describe(Type<PaleCountWine>& t);
    Ref<RangeCircle> rangeCircle;
    void InitMagicArea(BaseUnit* owner, float duration, Callback<BaseUnit*> cbInRange);

  protected:
    void Begin() override { effectOffset = {}; }
};

// The god Asura's fury: parts more of his damage and of his chance of a critical hit.
class AsuraGodFury final : public DynamicEffect {
  public:
    void InitDataAura(BaseUnit* owner, float duration, float atkBonus, float critChanceBonus);

  protected:
    void Begin() override;

  private:
    float _atkBonus = 0, _critChanceBonus = 0;
};

// Jupiter strikes faster, and some of his hits leap on as lightning.
class JupiterGodSkill2Aura final : public DynamicEffect {
  public:
    void InitDataAura(BaseUnit* owner, float duration, float haste, const LeapingHits& hits);

  protected:
    void Begin() override;
    void End() override;

  private:
    void HandleOnDealDamage(const Hit& hit);
    float _haste = 0;
    LeapingHits leaping;
};

// One bolt of that lightning. The first one looks who stands around the unit that was hit, and sends the
// others from each of them to the next.
class JupiterGodChainLightning final : public BaseEffect {
  public:
    static void Describe(Type<JupiterGodChainLightning>& t);
    Ref<RangeCircle> rangeDetectAlly;
    Ref<SceneObject> skeletonEffect;  // the bolt, drawn from here to
    Ref<SceneObject> posTarget;       // its far end

    // Without `leaping` it goes no further.
    void SetData(float damage, BaseUnit* caster, BaseUnit* unit, bool isOriginal, const LeapingHits* leaping);
    // From where it has been put to that unit, which it hurts.
    void StrikeFrom(float damage, BaseUnit* caster, BaseUnit* unit);
    // The hit that goes on is that of a bolt. It starts no further chain, or one hit could feed itself.
    static bool IsStriking() { return isStriking; }
    void PoolReset() override { skeletonEffect->SetActive(false); }

  private:
    void Link();
    void Reach(const BaseUnit& unit);
    static inline bool isStriking = false;
    float _damage = 0;
    float linkShare = 0, maxLinks = 0;
    bool _isOriginal = false;
    LifeRef<BaseUnit> _shooter, _target;
    std::vector<LifeRef<BaseUnit>> around;
};
