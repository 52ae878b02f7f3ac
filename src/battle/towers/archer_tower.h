// The archers' tower: quick arrows, each from the next of its archers.
#pragma once
#include "battle/towers/shooting_tower.h"

class Archer;

class ArcherTower : public ShootingTower {
  public:
    static void Describe(Type<ArcherTower>& t);
    std::vector<Ref<Archer>> myArchers;
    int currentArcher = 0;  // who shoots next
    Archer* CurrentArcher() const;
    Vec2 ShootPoint() const override;
    // The time between two attacks: no archer begins one before his last has ended.
    float AttackInterval(float animAttackDuration) const { return std::max(animAttackDuration, attackTime); }

    void InitTower(TowerPointController* point) override;
    void HandleOnKill(const Hit& hit) override;

    // A kill makes it shoot faster for a time.
    float attackSpeedIncreaseTime = 0;
    float attackSpeedIncreasePercent = 0;

  protected:
    void BeginAttack() override;
    void BeginAttackSkill(int index) override;
    const ShooterMotions& Motions() const override;
    void OnNobodyLeft() override {}  // an arrow that is drawn is shot
    float AttackDelay() const override;
    void ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int level, int itemLevel) override;

  private:
    Archer& NextArcher();

  public:
    // ---- nobody calls these at present ----
    void LoadStats(const BaseUnitData* data) override;
};

class Archer : public TowerCrew {
  public:
    static constexpr float FLY_TIME = 0.4f;  // of an arrow
    static void Describe(Type<Archer>& t);
    Ref<BaseBullet> myArrow;  // the template of its arrows
    Vec2 firePoint;           // where they leave, from the feet, looking to the right

    void BeginAttack(BaseUnit* enemy);
    void BeginAttackSkill(BaseUnit* enemy, int index);
    virtual void StartAttackRange() { motions.Attack(0); }
    virtual void StartAttackSkill(int index) { motions.Cast(index); }
    void PlayCastSound() const;
    Vec2 ShootPoint() const { return Object().Transform().Apply(firePoint); }
    // An arrow, or the skill shot that waits on the tower.
    void Attack() override;
    virtual void Shoot(int arrowId, BaseUnit* enemy, float damage, float flyTime,
                       Callback<BaseUnit*> onFlyFinish, float delayPushTime);
    float GetAttackDuration() const { return motions.AttackDuration(); }
};

// ---- nobody uses these names at present ----
using SilvanHunterTower = ArcherTower;
using BlackwoodWardensTower = ArcherTower;
using SilvanHunter = Archer;
using RoyalSentinel = Archer;
using BlackwoodWardens = Archer;
