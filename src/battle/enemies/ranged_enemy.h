// Enemies that shoot, and those that fly.
#pragma once
#include "battle/enemies/base_enemy.h"

class CircleArea;

// Shoots whoever comes into its range, and strikes whoever stands close. What it shoots is a matter of its
// template: an arrow or a ball of magic by its number, from its fire point or from a place beside it.
class BaseRangedEnemy : public BaseEnemy, public ISeesEnemies {
  public:
    static void Describe(Type<BaseRangedEnemy>& t);

    EnemySounds AttackRangeSounds;
    int bullet = 0, skillBullet = 0;
    Ref<SceneObject> firePoint;
    Vec2 fireOffset{-0.2f, 0.334f};  // without a fire point; mirrored when it faces right
    float flightTime = 0.3f;         // of arrows
    bool shootsMeleeType = false;    // its shots have the damage type of its blows

    Ref<CircleArea> myRange;       // on a child named "range"
    LifeRef<BaseUnit> shotTarget;  // whom its present shot is for
    bool onlyShoots = false;       // it always shoots, and nobody stops it

    using BaseEnemy::Init;
    void Init(const Lane* lane) override;
    void UpdateManually() override;
    void UpdateAttackState() override;
    void StopFor(BaseUnit* blocker) override;
    void OnCancelCombat() override;
    void Stun(float time) override;
    void RemoveStun() override;
    void HandleOnGetKilled(const Hit& hit) override;
    void RegisterAnimationEvents() override;
    void AskForClips(ClipNeeds& needs) const override;

    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    void FightIfFree(BaseUnit* unit);
    void ChooseNextTarget() override;
    virtual bool IsInStrikingRange() const;
    bool IsInShootingRange() const;
    // The moment in which a shot leaves.
    virtual void AttackRange();
    void Shoot(float damage) { Launch(bullet, damage); }
    void SkillAttack(float damage) { Launch(skillBullet, damage); }
    void FaceShotTarget();
    Vec2 GetFirePoint() const;
    virtual void PlayAttackRangeSound();

    void EnableDetectRange();
    // A pause of its range is over; what else keeps it off switches it on at its own end.
    void DetectIfFree() {
        if (!isStunned && !isBeingBlocked) EnableDetectRange();
    }
    void DisableDetectRange();

    void PrepareTaunt(BaseUnit* hero, float timeMove) override;
    void StartHunting() override;
    void HuntAndStrike() override;
    void HuntAndWalk() override;

    void OnWake() override;
    void OnEnable() override;

  protected:
    void ReplaceLostTarget();

  private:
    void Launch(int bulletId, float damage);
    void StartDetecting();
    void FlyOnAfterLongAttack();
    float patience = 0;        // seconds that it still fights where nobody reaches it
    float healthInFight = -1;  // when somebody last did
    Routine DetectOnceInSight();
    bool hasComeIn = false;
    RoutineId detectRangeCoroutine = 0;

  public:
    // ---- nobody calls these at present ----
    void EnableDetectMelee() { onlyShoots &= IsDead(); }
};

// Only shoots, also at whoever blocks it. Whom it shoots from afar is not its `target`: it is still to be
// blocked.
class BaseOnlyRangedEnemy : public BaseRangedEnemy {
  public:
    bool IsInStrikingRange() const override { return false; }
    bool Fights(const BaseUnit* unit) const override {
        return target == unit || (unit && rangeTarget == unit);
    }
    void StopFor(BaseUnit* blocker) override;
    void OnCancelCombat() override;
    LifeRef<BaseUnit> rangeTarget;

  protected:
    LifeRef<BaseUnit>& AttackTarget() override { return target ? target : rangeTarget; }
};

// Has a shadow on the ground while it lives.
class BaseFlyEnemy : public BaseEnemy {
  public:
    static void Describe(Type<BaseFlyEnemy>& t);
    Ref<SceneObject> bodyTf;
    Ref<SceneObject> shadowTf;

    using BaseEnemy::Init;
    void Init(const Lane* lane) override;
    void HandleOnGetKilled(const Hit& hit) override;
};
