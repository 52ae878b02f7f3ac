// The golem's tower: slow, heavy rocks that hurt everyone around the target. It does not look up to fliers.
#pragma once
#include "battle/towers/shooting_tower.h"

ENUM(GolemVoice, PLAIN, ABYSSAL, CELESTIAL)

class GolemTower : public ShootingTower {
  public:
    static void Describe(Type<GolemTower>& t);
    float damageRange = 1;  // how far a rock reaches
    Vec2 firePoint;         // where what he lobs leaves, from the foot of the tower
    GolemVoice castSound = GolemVoice::PLAIN;
    int impactEffect = 0;        // what a guardian brings down in the place of a rock
    bool strikesAtOnce = false;  // when the throw begins, for an impact that takes its own time

    void InitData() override;
    void InitTower(TowerPointController* point) override;
    bool CanSee(const BaseUnit& enemy) const override { return !enemy.IsType(UnitType::FLY); }
    Vec2 ShootPoint() const override { return Position() + firePoint; }
    void Attack() override;
    void TurnTowards(float positionX) override;
    float GetModifyDealDamage(const Hit& hit) override {
        return Penetrate(hit, armorPenetrate, resistancePenetrate);
    }
    void RegisterAnimationEvents() override;

    // ---- now and then a meteor falls on the target too ----
    float meteorRatePercent = 0;
    float meteorDamage = 0;
    float meteorResistancePercent = 0;  // this part of the victim's resistance is added to the damage
    float meteorRange = 0;

  protected:
    void BeginAttack() override;
    const ShooterMotions& Motions() const override { return motions; }
    void ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int level, int itemLevel) override;
    virtual void SpawnBullet(float damage);
    void RollMeteor();
    LifeRef<BaseUnit> shotTarget;  // at whom it is throwing

  private:
    void HandleAnimation();
    void SpawnMeteor();
    ShooterMotions motions;
    Vec2 posMeteor;

  public:
    // ---- nobody calls these at present ----
    void LoadStats(const BaseUnitData* data) override;
};

// ---- nobody uses these names at present ----
using AbyssalGuardianTower = GolemTower;
using CelestialGuardianTower = GolemTower;
using TerrestrialGuardianTower = GolemTower;
