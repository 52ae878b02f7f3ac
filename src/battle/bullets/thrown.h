// Balls and rocks that are thrown at a unit or a place and act where they come down.
#pragma once
#include "battle/bullets/flights.h"
#include "data/names/pool_ids.h"
#include "engine/core/data.h"

// It hits its target when its time is over, wherever that one has gone.
class FireBall final : public ArcBullet {
  public:
    FireBall();
    void Init(float damage, float timeFly, BaseUnit* shooter, BaseUnit* target, bool showTrailMarkMagic);
};

// What comes down with a crash and a word.
class HeavyBall : public ArcBullet {
  public:
    HeavyBall() { aimsAtBody = false, opensAt = 1; }

  protected:
    void MakeImpact(Vec2 place) override;
};

// It hurts, slows and burns everybody whom its blast touches at the very end of its flight.
class BigFireBall final : public HeavyBall {
  public:
    static void Describe(Type<BigFireBall>& t);
    BigFireBall();
    int mySlowEffect = EffectIdConstants::SLOW;
    int myBurnEffect = EffectIdConstants::POISON;
    // `slowAmount` in per cent; `burnDamage` in per cent of the highest health, each second.
    void Init(float damage, float damageRange, float duration, float slowAmount, float burnDamage,
              float timeFly, BaseUnit* shooter, Vec2 destination);

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    float duration = 0, slowAmount = 0, burnDamage = 0;
};

// Its target takes all of the damage, those around him most of it. Small ones that die of it burst.
class RockThrow : public HeavyBall {
  public:
    RockThrow();
    virtual void Init(float damage, float damageRange, float timeFly, BaseUnit* shooter, BaseUnit* target);

  protected:
    void Wound(BaseUnit* unit) override;
    float DamageFor(const BaseUnit* unit) const { return target == unit ? damage : damage * 0.6f; }
    static void Burst(BaseUnit* unit);
};

// It poisons whoever survives it; all who do not burst, but for bosses.
class PoisonRockThrow final : public RockThrow {
  public:
    static void Describe(Type<PoisonRockThrow>& t);
    PoisonRockThrow() { hitWay = HitWay::GetAttacked, restTime = 0.3f; }
    int myPoisonEffect = EffectIdConstants::POISON;
    float poisonTime = 3;
    float poisonDamage = 5;  // each second

  protected:
    void Wound(BaseUnit* unit) override;
};

// Where it lands it opens a blast. Its shooter is whoever was set before the launch.
class BigMagicBall final : public ArcBullet {
  public:
    static void Describe(Type<BigMagicBall>& t);
    BigMagicBall() { landsEarly = 0.05f, restTime = 0.4f; }
    int damageCircleBullet = BulletIdConstants::DAMAGE_CIRCLE;
    Callback<int> onReturn;  // once, at its return: how many have survived their hit
    void Init(float timeFly, Vec2 startPos, Vec2 endPos, float damage, float region, DamageType damageType);
    void ReturnBullet() override;
    using BaseBullet::ReturnBullet;

  protected:
    void MakeImpact(Vec2 place) override;

  private:
    void Count(BaseUnit* unit) { survivorCount += !unit->IsDead(); }
    float region = 0;
    int survivorCount = 0;
};

// It hurts nobody: when it has landed it hands a value back to whoever threw it.
class CarrierBall : public ArcBullet {
  public:
    static constexpr float MIN_DELAY_PUSH_BULLET = 0.03f;
    void PoolReset() override;

  protected:
    void Throw(Shot shot, Data dataCallback, Callback<const Data&> onFlyFinish);
    void Wound(BaseUnit*) override {}

  private:
    void Deliver(Vec2);
    Data dataCallback;
    Callback<const Data&> onFlyFinish;
};

// In the last fifth of its flight it stops at the first unit that it touches.
class ParabolaBallBullet final : public CarrierBall {
  public:
    ParabolaBallBullet() { hits = ShotHits::FirstOnTouch, opensAt = 0.8f; }
    // `layerChange` says whom it can touch; `liveTime` counts from the throw.
    void Init(float timeFly, float liveTime, Vec2 startPos, Vec2 endPos, Data dataCallback,
              Callback<const Data&> onFlyFinish, int layerChange);
    void Mirror(bool isFlipX, bool isFlipY);

    // ---- nobody calls these at present ----
    void SetSprite(const Sprite* sprite);
};

// It hovers for a second before it is lobbed, or until Fly().
class GrandoDruidBallBullet final : public CarrierBall {
  public:
    GrandoDruidBallBullet() { landsEarly = restTime = MIN_DELAY_PUSH_BULLET; }
    void Init(float flyTime, Vec2 startPos, Vec2 endPos, Data dataCallback,
              Callback<const Data&> onFlyFinish);
    void Fly() { timeDelay = 0; }
};
