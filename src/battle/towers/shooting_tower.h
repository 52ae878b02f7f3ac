// The towers that shoot: archers, mages and golems. Such a tower sees who comes into its range, keeps the
// first one as its target until that one leaves or falls, and strikes whenever it is ready again.
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/towers/base_tower.h"
#include "battle/units/range_detectors.h"

struct UpgradeStarPurpleData;

class ShootingTower : public BaseTower, public HasRangeUnit, public IUpdatable, public ILockable {
  public:
    enum class AI_STATE { NONE, ATTACK, SKILL, LOCKING };
    static void Describe(Type<ShootingTower>& t);

    AI_STATE AIState = AI_STATE::NONE;
    Ref<RangeDetectEnemy> myRangeDetectEnemy;  // its circle is the attack range
    bool readyToAttack = false;

    void InitData() override;
    void InitTower(TowerPointController* point) override;
    void OnInactive() override;

    void OnDetectEnemyInRange(BaseUnit* enemy) override;
    void OnEnemyGetOutRange(BaseUnit* enemy) override;
    // Who has been in range longest.
    BaseUnit* FindTarget() const;
    virtual bool CanSee(const BaseUnit& /*enemy*/) const { return true; }

    void UpdateManually() override;
    void StartAttackCountDown(float time);
    void ReadyToAttack() { readyToAttack = true; }

    void UpdateRanged(float range) override;
    void SetRatioScale(float ratioScale) override;
    void UpdateRangedScale(float range) override;

    // Blind for so many seconds; of two locks the later end counts.
    void SetLockingState(float duration) override;
    void ExecuteLockingState() override {}
    void Stun(float time) override { SetLockingState(time); }

    // ---- what the upgrades for purple stars give ----
    float armorPenetrate = 0;  // parts of the target's armour and resistance that do not count
    float resistancePenetrate = 0;
    float increase_damage_per_active = 0;  // for each tower of this kind that stands
    float damage_increase_current = 0;

    void OnEnable() override;
    void OnDisable() override;

  protected:
    // Ready, and with a living target: strikes, or casts a skill instead.
    virtual void DoAttackState(BaseUnit* enemy);
    virtual void BeginAttack(BaseUnit* enemy) = 0;
    virtual float AttackDelay() const { return attackSpeed; }
    // The last upgrade is another one for each kind.
    virtual void InitPurple5(const UpgradeStarPurpleData& /*data*/, int /*level*/, int /*itemLevel*/) {}

  private:
    void SetRange(float range);
    void EndLock();
    void InitPurple();
    static void ShareDamageBonus(int type);
    double lockEnd = 0;  // in game time
};

// Who stands on a tower and shoots for it, with the tower's damage.
class TowerCrew : public BaseUnit {
  public:
    static void Describe(Type<TowerCrew>& t);
    Ref<ShootingTower> myTower;
    Vec2 firePoint;  // where shots leave, from the feet, looking to the right

    virtual void Init() override;
    virtual void BeginAttack(BaseUnit* enemy, float seconds);
    Vec2 ShootPoint() const { return Object().Transform().Apply(firePoint); }
    void Flip(float positionX) override;
    float GetRandomDamage() const override { return myTower->GetRandomRangedDamage(); }
    float GetRandomMeleeDamage() const override { return myTower->GetRandomMeleeDamage(); }
    float GetRandomRangedDamage() const override { return myTower->GetRandomRangedDamage(); }
    float GetModifyDealDamage(const Hit& hit) override;
    void OnWake() override;

  protected:
    void HandleAnimation(std::string_view name);
};

// Turns to the enemy and plays one attack of at most so many seconds; its event is the moment of the shot.
void AnimateAttack(BaseUnit& unit, const BaseUnit& enemy, std::string_view animation, float seconds);
// The hit as if a part of the target's defence were not there.
float Penetrate(const Hit& hit, float armorPart, float resistancePart);
