// A troop of a tower: it waits at its flag, walks up to enemies that come near, blocks them or joins the
// fight of others, heals while it rests, and is replaced by its tower when it falls.
#pragma once
#include "battle/soldiers/rally_modules.h"
#include "battle/towers/skill_base.h"
#include "battle/units/base_unit.h"
#include "battle/units/range_detectors.h"
#include "battle/units/unit_interfaces.h"

class BaseEnemy;
class BaseTower;

class Soldier : public BaseUnit,
                public HasRangeUnit,
                public IUpdatable,
                public IUpdateAttackAnimationSpeed,
                public IAutoAttack,
                public ILockable {
  public:
    enum class AI_STATE { NONE, RALLY, ATTACK, DIE, LOCKING };

    static void Describe(Type<Soldier>& t);

    // ---- its life ----
    Ref<BaseTower> myOffice;  // the tower that fields it
    SoldierRallyModule soldierRallyModule;
    // Out of the pool; `variation` is its place in the formation.
    virtual void Init(BaseTower* office, Vec2 firstPos, int variation);
    using BaseUnit::Init;
    virtual void CopyTowerData(const BaseTower* tower);
    void InitBaseTowerData(const BaseTowerData* data, int levelUpgrade, int levelUpgradeStarPurple);
    // Takes the place and the fight of the one that it replaces.
    void OnUpgradeFrom(Soldier* oldSoldier);
    virtual void OnSell();
    virtual void OnDeath();
    virtual void SetDeathState();
    virtual void PushSoldier();

    // ---- where it stands ----
    Callback<Vec2> OnPositionChanged, OnMoveDone;
    Action OnEventDisable;  // once
    AI_STATE myState() const { return tempAIState; }
    void SetMyState(AI_STATE state);
    Vec2 Direction() const { return _direction; }
    void SetDirection(Vec2 value);
    virtual void SetNewRallyPoint(Vec2 point, bool isRallyFromTower);
    void ReturnToRallyPoint();
    virtual void MoveTo(Vec2 destination);
    bool IsMoving() const;
    bool IsClosedToAttack() const;

    // ---- fighting ----
    Ref<RangeDetectEnemy> myDetectRangeDetectEnemy;
    std::vector<Skills> myOwnSkill;
    float armorPenetrate = 0;  // of the target's, for physical hits
    float resistancePenetrade = 0;
    bool IsSecondary() const { return secondaryTarget; }
    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    virtual void DetectNewEnemy(BaseEnemy* enemy);
    void ChallengeEnemy(BaseEnemy* enemy);       // becomes its blocker
    virtual void EngageEnemy(BaseEnemy* enemy);  // joins a fight from behind
    void OnCancelCombat() override;
    void Attack() override;
    void TakeDamage(const Hit& hit) override;
    float GetModifyDealDamage(const Hit& hit) override;
    void HandleOnGetKilled(const Hit& hit) override;
    virtual void UpgradeSkill(int id, int level);
    Routine StartCooldown(int index);
    virtual void ActiveDetectRange(bool active);
    virtual void SetActiveDetectRange(bool active);
    // The radius of its circle: the template's times this.
    virtual void ScaleDetectRange(float ratio);
    virtual void SetDetectRange(float radius);
    virtual void ShowHealthBar();

    void Stun(float time) override;
    void RemoveStun() override;
    void OnStunned() override;
    void OnStunExpired() override;
    void SetLockingState(float duration) override;
    void ExecuteLockingState() override;

    void InitAutoAttack() override {}
    void StartAutoAttack() override { CanAutoAttack = true; }
    void UpdateAutoAttackState() override {}
    void SetRangeAutoAttack(float) override {}

    std::string MyName() const override;  // its tower's, when it has one
    std::string GetUnitTagKey() const override;
    bool CheckCanTakeDamage() const override { return !isDead; }
    void SetUnitDetectAttack(bool value) override;
    AttackType PreferAttackType() const override { return AttackType::MELEE; }
    void UpdateAttackAnimationSpeed() override;
    virtual std::string_view GetAnimationName(AnimationType type) { return CommonAnimationName(type); }

    void UpdateManually() override;
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    virtual void UpdateOffice(BaseUnit*) {}
    virtual void ExecuteNoneState();
    virtual void ExecuteRallyState();
    virtual void ExecuteAttackState();
    virtual void MoveToRallyPoint() { MoveTo(soldierRallyModule.rallyPoint); }
    virtual void MoveToCombat() { MoveTo(combatPoint); }
    virtual void PrepareClosedAttack();
    virtual void NormalAttack();
    virtual void SkillAttack();
    virtual bool CheckSkillCondition(int id) const;
    virtual void TurnAround();
    virtual void SortTarget();
    void CheckDetectNewEnemy();
    void ReadyToAttack() { readyToAttack = true; }
    void HoldAttack(float time);
    void Face(Vec2 point) { SetDirection((point - Position()).Normalized()); }
    bool IsWithinStep(Vec2 point) const;
    static void SortByDistance(std::vector<LifeRef<BaseUnit>>& units, Vec2 from);
    // The living enemy that it fights.
    BaseEnemy* TargetEnemy() const;
    void WalkToCombat(BaseEnemy* enemy, Vec2 point, bool isSecondary);

    AI_STATE tempAIState = AI_STATE::NONE;
    bool secondaryTarget = false;    // joins in; the enemy has another blocker
    bool closeToAttack = false;      // stands where it fights
    bool flowToAttack = false;       // stands where a taunt has drawn its target
    bool updateCombatPoint = false;  // on its way there
    bool readyToAttack = false;
    bool canRegen = false;
    float detectRangeCache = 0;
    AttackType _attackType = AttackType::MELEE;
    Vec2 combatPoint;
    Vec2 _direction;
    float _attackAnimationLength = 0;
    Ref<HealthBarModule> healthBarModule;

  private:
    void InitNoneState();
    void Regenation();
    void ScheduleTurn();
    void HandleUpdateLifeSteal(const Hit& hit);
    void StrikeBack(const Hit& hit);
    void EndLocking();
    float templateRange = 0;
};
