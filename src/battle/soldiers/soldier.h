// A troop of a tower: it blocks at the tower's flag with the tower's numbers and the skills that were bought
// there, and is replaced when it falls.
#pragma once
#include "battle/soldiers/blocker.h"
#include "battle/towers/tower_skill.h"

class BaseTower;
class TroopTower;

class Soldier : public Blocker, public IUpdateAttackAnimationSpeed, public IAutoAttack, public ILockable {
  public:
    static void Describe(Type<Soldier>& t);

    // ---- its life ----
    Ref<TroopTower> homeTower;  // the tower that fields it
    // Out of the pool; `variation` is its place in the formation.
    virtual void Init(TroopTower* troopTower, Vec2 firstPos, int variation);
    using BaseUnit::Init;
    virtual void CopyTowerData(const BaseTower* tower);
    void InitBaseTowerData(const BaseTowerData* data, int levelUpgrade, int levelUpgradeStarPurple);
    // Takes the place and the fight of the one that it replaces.
    void OnUpgradeFrom(Soldier* oldSoldier);
    // Its tower is sold or upgraded.
    virtual void OnSell();
    void OnDeath() override;
    // Its body leaves the field, and its tower learns of it.
    virtual void ReturnSoldier();
    virtual void ReturnToPool();

    // ---- skills: SoldierSkill i on its object is what entry i does, and follows its tower's skill i ----
    std::vector<SkillState> myOwnSkill;
    virtual void UpgradeSkill(int id, int level);
    Routine StartCooldown(int index);
    void AskForClips(ClipNeeds& needs) const override;
    Signal<std::string_view> animationStarted{SignalOption::Unique};
    void SetAnimation(std::string_view name, bool loop, std::string_view animEnd = {},
                      bool loopAnimEnd = false) override;

    // ---- fighting ----
    float armorPenetrate = 0;  // of the target's, for physical hits
    float resistancePenetrate = 0;
    void Attack() override;
    float GetModifyDealDamage(const Hit& hit) override;
    void UpdateAttackAnimationSpeed() override;

    void LockFor(float duration) override;
    void ExecuteLockingState() override;

    void PrepareHunting() override {}
    void StartHunting() override { isHunting = true; }
    void HuntAndStrike() override {}
    void SetHuntingRange(float) override {}

    std::string MyName() const override;  // its tower's, when it has one
    std::string GetUnitTagKey() const override;

  protected:
    virtual void UpdateHomeTower(BaseUnit*) {}
    virtual void PlayDieSound();
    float StrikeBackRange() const override;
    void SkillAttack() override;
    virtual bool CheckSkillCondition(int id) const;
    // One of the first two melee animations, by chance.
    static std::string_view RandomMeleeAnimation();

    std::vector<SoldierSkill*> skills;
    float _attackAnimationLength = 0;

  private:
    void SetSkillData();
    void SellSkills();
    void StealLife(const Hit& hit);
    void EndLocking();
};
using SkilledSoldier = Soldier;
