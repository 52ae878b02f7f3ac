// Troops that shoot until somebody comes close enough to fight.
#pragma once
#include "battle/soldiers/soldier.h"

class RangeCircle;

class RangedSoldier : public Soldier {
  public:
    static void Describe(Type<RangedSoldier>& t);

    Ref<SceneObject> shootPoint;     // none: the middle of the body
    Ref<RangeCircle> _detectRanged;  // the wide circle, on a child named "detect_range"
    LifeRef<BaseUnit> rangeTarget;

    void LoadStats(const BaseUnitData* data) override;
    void Init(TroopTower* troopTower, Vec2 firstPos, int variation) override;
    void RegisterAnimationEvents() override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    void WatchForEnemies(bool active) override;
    void SwitchSightCircle(bool active) override;
    // The radius of the wide circle.
    void SetShootingRange(float radius);
    Vec2 ShootPoint() const { return shootPoint ? shootPoint->WorldPosition() : EffectPoint(); }

    virtual void AimAtIfFree(BaseEnemy* enemy);
    virtual bool SeekEnemyToShoot();
    virtual bool SeekEnemyToBlock();
    virtual void StartAttackMelee();
    virtual void StartAttackRange();
    virtual Vec2 GetCombatPoint() const;
    virtual void PlayAttackRangeSound() {}
    // The moment in which a shot leaves; each kind adds its own.
    virtual void RangedAttack();
    bool IsCloseToMeleeAttack() const { return IsWithinStep(combatPoint); }
    void ChooseNextTarget();

    void OnWake() override;

  protected:
    void ExecuteNoneState() override;
    void ExecuteAttackState() override;
    void NormalAttack() override;
    // Once; the next attack waits for its end.
    void PlayAttack(std::string_view animation);

    std::vector<LifeRef<BaseUnit>> enemiesInShootingRange;
    float _detectRangedCache = 0;

  private:
    void OnDetectEnemyInRangedAttack(BaseUnit* unit);
    void OnDetectEnemyOutRangedAttack(BaseUnit* unit);
    void GoToBlock(BaseEnemy* enemy);
    void ShootNearest();
};
