// The mage's tower: strong magic that follows its target.
#pragma once
#include "battle/towers/shooting_tower.h"

class Mage;

class MageTower : public ShootingTower {
  public:
    static void Describe(Type<MageTower>& t);
    Ref<Mage> myMage;
    Vec2 ShootPoint() const;

    void InitData() override;
    void InitTower(TowerPointController* point) override;
    void HandleOnDealDamage(const Hit& hit) override;

    // ---- a further hit on whoever is weak, stronger each time ----
    float health_percent = 0;  // below this part of the health
    float magic_damage = 0, magic_damage_point = 0;
    float rate_percent = 0;
    int magic_point_number = 0;  // how many there were

  protected:
    void BeginAttack(BaseUnit* enemy) override;
    void InitPurple5(const UpgradeStarPurpleData& data, int level, int itemLevel) override;
};

class Mage : public TowerCrew {
  public:
    static void Describe(Type<Mage>& t);
    Ref<BaseBullet> myMagicBall;  // the template of its shots

    void BeginAttack(BaseUnit* enemy, float seconds) override;
    void Attack() override;
};
