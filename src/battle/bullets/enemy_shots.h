// Shots of enemies that leap from one to the next, and things that they throw or let grow.
#pragma once
#include "battle/bullets/arrows.h"
#include "battle/bullets/homing.h"
#include "battle/bullets/zones.h"

struct SkillData;

// The sentinel's shot. Now and then it goes on from its target to those around it.
class BulletEnemy22 : public HomingBullet {
  public:
    static void Describe(Type<BulletEnemy22>& t);
    Ref<SceneObject> vfxSkill;  // shown while it leaps

    // `skill`: ratio, the chance to leap, and ratio1, the part of the damage, in per cent; stack, the most
    // leaps; range.
    void Init(float damage, BaseUnit* caster, BaseUnit* target, const SkillData* skill, float timeDelay = 0);
    void UpdateManually() override;

  protected:
    void PlayImpactAnimation() override;

  private:
    void HitNow(BaseUnit* unit, float amount);
    void GoOn();
    BaseUnit* Choose();
    bool activeSkill = false;
    float damageRatio = 0;
    float rangeDetect = 0;
    int maxNumberTarget = 0;
    int stackDealDamage = 0;
    std::vector<LifeRef<BaseUnit>> listCache;  // whom it has struck
    LifeRef<BaseUnit> allyTarget;              // to whom it leaps
    Vec2 leapStart;
    float leapTime = 0;
};

// The wizard's beam: it strikes at once and links on to those around its target, stronger each time.
class BulletSkillWizard : public BaseBullet {
  public:
    static void Describe(Type<BulletSkillWizard>& t);
    Ref<Beam> beam;

    // Begins where it was placed. `data`: range and stack, how far and how often it links on, and ratio in
    // per cent.
    void SetData(float damage, BaseUnit* caster, BaseUnit* target, const SkillData* data);

  private:
    void Link();
    float range = 0;
    float ratio = 0;
    int stack = 0;
};

// Whom it hurts is up to whoever waits for its landing.
class EggSpiderBullet : public BaseBullet, public IUpdatable {
  public:
    static void Describe(Type<EggSpiderBullet>& t) { t.Base<BaseBullet>(); }
    void Init(float timeFly, Vec2 start, Vec2 end, Action onComplete);
    void UpdateManually() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override { UpdateManager::Instance().Unregister(this); }

  private:
    Flight flight;
    Action onComplete;
};

// Collects who is inside, and hands them over when it bursts.
class HarpyStone : public ZoneBullet {
  public:
    static void Describe(Type<HarpyStone>& t);
    int myEffect = 0;  // the number of the effect of its burst
    using Burst = Callback<const std::vector<LifeRef<BaseUnit>>&, Vec2>;

    void Init(float damage, float damageRange, DamageType type, Burst onFlyFinish);
    void ChangeLayer();
    void StopMotion();

  protected:
    void OnMeet(BaseUnit* unit) override { list.push_back(unit); }
    void OnLeave(BaseUnit* unit) override;

  private:
    std::vector<LifeRef<BaseUnit>> list;
    Burst onFlyFinish;
};

// Only to be looked at.
class TentacleBossEloraBullet : public BaseBullet {
  public:
    static void Describe(Type<TentacleBossEloraBullet>& t);
    Ref<SpriteRenderer> sprite;
    void Init(float time, Vec2 position);
};
