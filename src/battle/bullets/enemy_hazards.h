// Where enemies hurt the ground: the impacts of their shells, and the fire, lava and poison that they leave.
#pragma once
#include "battle/bullets/area_effect.h"
#include "data/records/skills.h"

// The bombardier's shot bursts.
class EffectImpactBomb final : public AreaEffect {
  public:
    EffectImpactBomb() { hitWay = HitWay::TakeDamage, damageType = DamageType::PHYSICAL; }
    void InitImpact(float amount, float lifeTime, BaseUnit* owner) { SetTime(lifeTime), Arm(amount, owner); }
};

// His shell bursts, and burns the strong more than the weak.
class BurningShellBurst final : public AreaEffect {
  public:
    void InitImpact(float damage, BaseUnit* shooter, float lifeTime, float ratioDamageBurn,
                    float burnDuration);

  private:
    void Wound(BaseUnit* unit) override;
    float duration = 0;
    float ratioDamagePerSecond = 0;  // of the victim's greatest health
};

// The nomad's pips, which hurt and slow whoever steps into them. Its caller has set its time and place.
class PomegranatePips final : public AreaEffect {
  public:
    PomegranatePips() { damageType = DamageType::PHYSICAL; }
    void InitImpactSkill0(BaseUnit* shooter, float slowPercent, float damage, float timeSlow);

  private:
    void Wound(BaseUnit* unit) override;
    float slowPercent = 0, timeSlow = 0;  // 30 for 30 %
};

// One patch of the dragon's breath.
class ShelfDragonBreathPatch final : public AreaEffect {
  public:
    void InitImpact(BaseUnit* shooter, float interval, float burnDamage, float burnTime);

  private:
    void Wound(BaseUnit* unit) override;
    float _interval = 0, _burnTime = 0;
};

// Her fireball bursts.
class ShelfDragonFireballBurst final : public AreaEffect {
  public:
    void InitImpact(BaseUnit* shooter, float damage);

  private:
    void Wound(BaseUnit* unit) override;
};

// A blast that takes a part of resistance, damage and armour for a time.
class OathGuardSlam final : public AreaEffect {
  public:
    OathGuardSlam() { attackType = AttackType::MELEE; }
    void InitEffect(Vec2 position, float damage, float time, float ratio, DamageType type, BaseUnit* attacker,
                    float liveTime);

  private:
    void Wound(BaseUnit* unit) override;
    float _ratio = 0, _timeSkill = 0;
};

// Lava that wells up after a warning, and hits whoever enters, each time.
class FeastHostLava final : public AreaEffect {
  public:
    // Its caller then starts it.
    void SetEffect(BaseUnit* enemy, float timeDelayActive, float timeLive, float damage, DamageType type);

  private:
    void Wound(BaseUnit* unit) override;
};

// The poison that the unbound Weaver spits. There is one pool: it moves with each cast, and dries up when she
// is gone.
class WeaverPoisonCloud final : public AreaEffect {
  public:
    static void Describe(Type<WeaverPoisonCloud>& t);
    WeaverPoisonCloud() { isSingleton = true; }
    Ref<SceneObject> _poison;
    void InitEffect(Vec2 position, BaseUnit* boss);
    void Step() override;

  private:
    void Wound(BaseUnit* unit) override;
    void ShowPoison() { _poison->SetActive(true); }
};

// What the Weaver's pool does to each in it.
struct WeaverVenom {
    float damage = 0, interval = 0;  // so much, every so many seconds
    float slowness = 0, time = 0;    // by that part, for as long as the pool lies
};

// The poison in one who stands in the Weaver's pool: it slows him once, and hurts until it is taken back.
class WeaverPoison final : public BaseEffect {
  public:
    void InitEffect(const Shooter& attacker, BaseUnit* unit, const WeaverVenom& venom);
    bool LiesOn(const BaseUnit* unit) const { return victim == unit; }
    void Step() override;

  private:
    void Tick();
    Shooter _attacker;
    LifeRef<BaseUnit> victim;
    float damagePoisonPerTime = 0;
};

// The Weaver's pool, which poisons each who is inside for as long as he stays.
class WeaverPool final : public AreaEffect {
  public:
    static void Describe(Type<WeaverPool>& t);
    int _idEffect = 0;  // of the poison in each
    // It lies where it has been put.
    void InitEffect(BaseUnit* attacker, const WeaverVenom& venom);
    void ReturnEffect() override;

  private:
    void Wound(BaseUnit* unit) override;
    void OnLeave(BaseUnit* unit) override;
    WeaverVenom _dataSkill;
    std::vector<LifeRef<WeaverPoison>> poisons;
};

// An impact that is an animation of its own.
class EffectImpactMagicBall final : public BaseEffect {
  public:
    using BaseEffect::Init;
    void Init() override;
};
