// Enemies that shoot, and those that fly.
#pragma once
#include "battle/enemies/base_enemy.h"
#include "battle/units/range_detectors.h"

// Shoots whoever comes into its range, and strikes whoever stands close.
class BaseRangedEnemy : public BaseEnemy, public HasRangeUnit {
  public:
    static void Describe(Type<BaseRangedEnemy>& t);

    EnemySounds AttackRangeSounds;
    Ref<SceneObject> firePoint;
    Ref<CircleArea> myRange;            // on a child named "range"
    LifeRef<BaseUnit> tempRangeTarget;  // whom its present shot is for
    bool disableAtkMelee = false;       // it always shoots, and nobody stops it

    using BaseEnemy::Init;
    void Init(const WayPoint* wp) override;
    void UpdateManually() override;
    void UpdateAttackState() override;
    void GetChallenged(BaseUnit* challenger) override;
    void OnCancelCombat() override;
    void Stun(float time) override;
    void RemoveStun() override;
    void HandleOnGetKilled(const Hit& hit) override;
    bool IsTarget(const BaseUnit* unit) const override;
    void RegisterAnimationEvents() override;

    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    void DetectNewEnemy(BaseUnit* unit);
    void FindEnemy() override;
    virtual bool CheckDistanceAttackMelee() const;
    bool CheckDistanceAttackRange() const;
    // The moment in which a shot leaves.
    virtual void AttackRange() {}
    virtual void UpdateDirectionRange();
    virtual Vec2 GetFirePoint() const { return Position(); }
    virtual void PlayAttackRangeSound();

    void EnableDetectRange();
    void DisableDetectRange();
    void EnableDetectMelee();
    void DisableDetectMelee() { disableAtkMelee = true; }

    void PrepareTaunt(BaseUnit* hero, float timeMove) override;
    void StartAutoAttack() override;
    void UpdateAutoAttackState() override;
    void UpdateAutoMoveState() override;

    void OnWake() override;
    void OnEnable() override;

  protected:
    void StartDetecting();
    Routine IEDetectRange();
    RoutineId detectRangeCoroutine = 0;
};

// Only shoots, also at whoever blocks it.
class BaseOnlyRangedEnemy : public BaseEnemy, public HasRangeUnit {
  public:
    static void Describe(Type<BaseOnlyRangedEnemy>& t);

    EnemySounds AttackRangeSounds;
    Ref<SceneObject> firePoint;
    Ref<CircleArea> myRange;
    LifeRef<BaseUnit> rangeTarget;  // chosen from its range
    BaseUnit* TempRangeTarget() const { return tempRangeTarget.Get(); }

    using BaseEnemy::Init;
    void Init(const WayPoint* wp) override;
    void UpdateManually() override;
    void GetChallenged(BaseUnit* challenger) override;
    void OnCancelCombat() override;
    void Stun(float time) override;
    void RemoveStun() override;
    void HandleOnGetKilled(const Hit& hit) override;
    bool IsTarget(const BaseUnit* unit) const override;
    void RegisterAnimationEvents() override;

    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    virtual void DetectNewEnemy(BaseUnit* unit);
    void FindEnemy() override;
    virtual void AttackRange() {}
    virtual void UpdateDirectionRange();
    virtual Vec2 GetFirePoint() const { return Position(); }
    void PlayAttackRangeSound();
    void EnableDetectRange();
    void DisableDetectRange();

    void OnWake() override;

  protected:
    Routine IEDetectRange();
    RoutineId detectRangeCoroutine = 0;
    LifeRef<BaseUnit> tempRangeTarget;
};

// Has a shadow on the ground while it lives.
class BaseFlyEnemy : public BaseEnemy {
  public:
    static void Describe(Type<BaseFlyEnemy>& t);
    Ref<SceneObject> bofyTf;
    Ref<SceneObject> shadowTf;

    using BaseEnemy::Init;
    void Init(const WayPoint* wp) override;
    void HandleOnGetKilled(const Hit& hit) override;
};
