// Shots of enemies that leap from one to the next, and things that they throw or let grow.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/bullets/zones.h"
#include "battle/effects/leaping_hits.h"

// The sentinel's shot. Now and then it goes on from its target to those around it.
class SentinelShot final : public HomingBullet {
  public:
    static void Describe(Type<SentinelShot>& t);
    SentinelShot();
    Ref<SceneObject> vfxSkill;  // shown when it is going to leap

    void Init(float damage, BaseUnit* caster, BaseUnit* target, const LeapingHits& hits, float timeDelay = 0);
    void UpdateManually() override;
    void PoolReset() override;

  protected:
    void ArriveAndHit() override;
    void LoseTarget() override;

  private:
    void HitNow(BaseUnit* unit, float amount);
    void LeapToNext();
    BaseUnit* Choose();
    LeapingHits leaping;
    bool activeSkill = false;
    bool isLeaping = false;
    int leapsDone = 0;
    std::vector<LifeRef<BaseUnit>> listCache;  // whom it has chosen
    LifeRef<BaseUnit> leapTarget;              // to whom it leaps
    Vec2 leapStart;
    float leapTime = 0;
};

// The wizard's beam: it strikes at once and links on to those around its target, stronger each time.
class BulletSkillWizard final : public BaseBullet {
  public:
    static void Describe(Type<BulletSkillWizard>& t);
    BulletSkillWizard() { SetHit(ShotHits::Target, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED); }
    Ref<Beam> beam;

    void Launch(const Shot& shot) override;
    // Only a wizard's beam links on.
    void SetData(float damage, BaseUnit* caster, BaseUnit* target, const LeapingHits& hits);

  private:
    void Link();
    LeapingHits links;
};

// Whom it hurts is up to whoever waits for its landing.
class EggSpiderBullet final : public ArcBullet {
  public:
    EggSpiderBullet() { facesItsWay = false; }
    void Init(float timeFly, Vec2 start, Vec2 end, Action onComplete);

  private:
    void Complete(Vec2) { std::exchange(onComplete, {})(); }
    Action onComplete;
};

// Collects who is inside, and hands them over when it bursts.
class HarpyStone final : public ZoneBullet {
  public:
    static void Describe(Type<HarpyStone>& t);
    int myEffect = 0;  // the number of the effect of its burst
    using Burst = Callback<const std::vector<LifeRef<BaseUnit>>&, Vec2>;

    void Init(float damage, float damageRange, DamageType type, Burst onFlyFinish);
    void ArriveAndHit();

  private:
    Burst onFlyFinish;

  public:
    // ---- nobody calls these at present ----
    void BurstOnAllies();
};

// Only to be looked at.
class TentacleBossEloraBullet final : public ZoneBullet {
  public:
    static void Describe(Type<TentacleBossEloraBullet>& t);
    Ref<SpriteRenderer> sprite;
    void Init(float time, Vec2 position);
};
