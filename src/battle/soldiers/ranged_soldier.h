// Troops that shoot until somebody comes close enough to fight, and troops with skills of their own.
#pragma once
#include "battle/soldiers/soldier.h"

class RangedSoldier : public Soldier {
  public:
    static void Describe(Type<RangedSoldier>& t);

    Ref<SceneObject> shootPoint;   // none: the middle of the body
    int bullet = 0;                // the number of its arrow
    Ref<RangeUnit> _detectRanged;  // the wide circle, on a child named "detect_range"
    LifeRef<BaseUnit> rangeTarget;

    void SetData(const BaseUnitData* data) override;
    void Init(BaseTower* office, Vec2 firstPos, int variation) override;
    void RegisterAnimationEvents() override;
    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    void ActiveDetectRange(bool active) override;
    void SetActiveDetectRange(bool active) override;

    virtual void DetectNewRangedAttackEnemy(BaseEnemy* enemy);
    virtual bool CheckDetectNewRangedEnemy();
    virtual bool CheckDetectNewMeleEnemy();
    virtual void StartAttackMelee();
    virtual void StartAttackRange();
    virtual Vec2 GetCombatPoint() const;
    virtual void PlayAttackRangeSound();
    // The moment in which a shot leaves.
    virtual void RangedAttack();
    bool IsCloseToMeleeAttack() const { return IsWithinStep(combatPoint); }
    void FindEnemy();

    void OnWake() override;

  protected:
    void ExecuteNoneState() override;
    void ExecuteAttackState() override;
    void NormalAttack() override;
    void SortTarget() override;

    std::vector<LifeRef<BaseUnit>> enemyInSightRangeDetect;  // nearest first
    float _detectRangedCache = 0;

  private:
    void OnDetectEnemyInRangedAttack(BaseUnit* unit);
    void OnDetectEnemyOutRangedAttack(BaseUnit* unit);
    void DetectMeleeAttackEnemy(BaseEnemy* enemy);
    void DetectNearestRanged();
};

// Carries a SoldierSkill component for each skill that its tower sells.
class SkilledSoldier : public Soldier {
  public:
    static void Describe(Type<SkilledSoldier>& t);

    // In the order of their components: number i is what entry i of myOwnSkill does.
    const std::vector<Ref<SoldierSkill>>& skills();
    void Init(BaseTower* office, Vec2 firstPos, int variation) override;
    void UpgradeSkill(int id, int level) override;
    void OnSell() override;

  protected:
    virtual void SetSkillData();
    virtual void UpgradeSkill(int index);
    virtual void SellSkills();

  private:
    std::vector<Ref<SoldierSkill>> _skills;
};
