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
    Vec2 ShootPoint() const;

    void InitTower(TowerPointController* point) override;
    void HandleOnKill(const Hit& hit) override;

    // A kill makes it shoot faster for a time.
    float increase_attack_speed_time = 0;
    float increase_attack_speed_percent = 0;

  protected:
    void BeginAttack(BaseUnit* enemy) override;
    float AttackDelay() const override;
    void InitPurple5(const UpgradeStarPurpleData& data, int level, int itemLevel) override;
};

class Archer : public TowerCrew {
  public:
    static constexpr float FLY_TIME = 0.4f;  // of an arrow
    static void Describe(Type<Archer>& t);
    Ref<BaseBullet> myArrow;  // the template of its arrows

    void BeginAttack(BaseUnit* enemy, float seconds) override;
    // An arrow, or the skill shot that waits on the tower.
    void Attack() override;
    virtual void Shoot(int arrowId, BaseUnit* enemy, float damage, float flyTime,
                       Callback<BaseUnit*> onFlyFinish, float delayPushTime);
    float GetAttackDuration() const;
};
