// The towers that shoot: archers, mages and golems. Such a tower sees who comes into its range, keeps the
// first one as its target until that one leaves or falls, and strikes whenever it is ready again. A branch is
// the same class with two `mySkills` and a TowerSkill for each.
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/towers/base_tower.h"

class ARangedAttackAnimator;
class ASkillAnimator;
class RangeDetectEnemy;
class ShootingTower;

// The motions of whoever shoots for a tower: a member of its crew, or the golem. Skill 0 is cast with
// "skill_1" and skill 1 with "skill_2"; the events of these names are the moments in which they act.
class ShooterMotions {
  public:
    // Finds the shooter's animators; `onShot` is called in the moment of each ordinary shot.
    void Connect(BaseUnit& unit, ShootingTower& tower, const Action& onShot);
    void Aim(const BaseUnit& enemy) const;
    // Quickened so that it takes at most so many seconds.
    void Attack(float seconds) const;
    float AttackDuration() const;
    void Cast(int skill) const;
    float CastDuration(int skill) const;

  private:
    Ref<BaseUnit> shooter;
    Ref<ARangedAttackAnimator> attack;
    std::array<Ref<ASkillAnimator>, 2> skills;
};

class ShootingTower : public BaseTower,
                      public ISeesEnemies,
                      public IUpdatable,
                      public ILockable,
                      public IUpdateStatChange {
  public:
    enum class AI_STATE { NONE, ATTACK, SKILL, LOCKING };
    static void Describe(Type<ShootingTower>& t);

    AI_STATE AIState = AI_STATE::NONE;
    Ref<RangeDetectEnemy> myRangeDetectEnemy;  // its circle is the attack range
    bool readyToAttack = false;

    void InitTower(TowerPointController* point) override;
    void SellTower() override;

    // ---- targets ----
    void OnDetectEnemyInRange(BaseUnit* enemy) override;
    void OnEnemyGetOutRange(BaseUnit* enemy) override;
    // Who has been in range longest.
    BaseUnit* FindTarget() const;
    virtual bool CanSee(const BaseUnit& /*enemy*/) const { return true; }

    // ---- attacks ----
    void UpdateManually() override;
    bool IsAbleToAttack() const { return readyToAttack && target && !target->IsDead(); }
    virtual void BeginShot();
    void StartAttackCountDown(float time);
    void EndAttackWait() { readyToAttack = true; }
    // Where its next shot leaves.
    virtual Vec2 ShootPoint() const { return EffectPoint(); }

    // ---- skills: component i on its object is what entry i of mySkills does ----
    void UpgradeTowerSkill(int index) override;
    TowerSkill* GetTowerSkill(int index) const;
    // Casts it now, ready or not.
    void StartSkill(int index);
    void OnSkill0Callback() { OnSkillCallback(0); }
    void OnSkill1Callback() { OnSkillCallback(1); }

    void SetAttackRange(float range) override;
    void SetRangeBonus(float ratioScale) override;
    void ApplyRangeBonus(float range) override;
    // Its circle follows its range; all other numbers the crew reads from the tower.
    void UpdateStatChange(StatType type, std::span<const float> args) override;

    // Blind for so many seconds; of two locks the later end counts.
    void LockFor(float duration) override;
    void ExecuteLockingState() override {}
    void Stun(float time) override { LockFor(time); }

    void RegisterAnimationEvents() override {}  // it strikes no blows
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // Casts the first skill that is ready, or else attacks.
    virtual void CastOrAttack();
    virtual void BeginAttack() = 0;
    virtual void BeginAttackSkill(int index) { Motions().Cast(index); }
    virtual const ShooterMotions& Motions() const = 0;  // of whoever shoots next
    virtual float AttackDelay() const { return attackTime; }
    virtual void OnNobodyLeft() { PlayIdleAnim(); }

  private:
    void InitSkill();
    // The first that is ready of those that are cast in this way, or -1.
    int ChooseReadySkill(TowerSkill::Turn turn) const;
    void StartSkilledAttackCountDown(int index);
    void BeginCast(int index);
    void OnSkillCallback(int index);
    void SetRange(float range);
    void EndLock();

    std::vector<TowerSkill*> skills;
    double lockEnd = 0;  // in game time
};

// Who stands on a tower and shoots for it, with the tower's damage.
class TowerCrew : public BaseUnit {
  public:
    static void Describe(Type<TowerCrew>& t);
    Ref<ShootingTower> myTower;
    ShooterMotions motions;

    void Init() override;
    void AimAtEnemy(BaseUnit* enemy);
    void TurnTowards(float positionX) override;
    float RollDamage() const override { return myTower->RollRangedDamage(); }
    float RollMeleeDamage() const override { return myTower->RollMeleeDamage(); }
    float RollRangedDamage() const override { return myTower->RollRangedDamage(); }
    float GetModifyDealDamage(const Hit& hit) override;
    void RegisterAnimationEvents() override;
    void OnWake() override;

  private:
    void CopyTowerStats();
    void HandleAnimation();
};
