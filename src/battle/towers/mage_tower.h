// The mage's tower: strong magic that follows its target.
#pragma once
#include "battle/towers/shooting_tower.h"

class Mage;

class MageTower : public ShootingTower {
  public:
    static void Describe(Type<MageTower>& t);
    Ref<Mage> myMage;
    Vec2 ShootPoint() const override;

    void InitData() override;
    void InitTower(TowerPointController* point) override;
    void HandleOnDealDamage(const Hit& hit) override;

    // ---- a further hit on whoever is weak, stronger each time ----
    float healthPercent = 0;  // below this part of the health
    float magicDamage = 0, magicDamagePerPoint = 0;
    float ratePercent = 0;
    int magicPoints = 0;  // how many there were

  protected:
    void BeginAttack() override;
    const ShooterMotions& Motions() const override;
    void ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int level, int itemLevel) override;

  public:
    // ---- nobody calls these at present ----
    void LoadStats(const BaseUnitData* data) override;
};

class Mage : public TowerCrew {
  public:
    static void Describe(Type<Mage>& t);
    Ref<BaseBullet> myMagicBall;  // the template of its shots
    // Where they leave, from his place and looking to the right: when he casts aside, and when upwards.
    Vec2 firePointAside, firePointUpwards;

    virtual Vec2 ShootPoint() const {
        return Object().Transform().Apply(facesUp ? firePointUpwards : firePointAside);
    }
    void Attack() override;
};
using Mystic = Mage;

// ---- nobody uses these names at present ----
using ArcaneDruidTower = MageTower;
using DarkBishopTower = MageTower;
using MysticTower = MageTower;
using DarkBishop = Mage;
