// The golem's tower: slow, heavy rocks that hurt everyone around the target. It does not look up to fliers.
#pragma once
#include "battle/towers/shooting_tower.h"

class GolemTower : public ShootingTower {
  public:
    static void Describe(Type<GolemTower>& t);
    float damageRange = 1;  // how far a rock reaches

    void InitData() override;
    void InitTower(TowerPointController* point) override;
    bool CanSee(const BaseUnit& enemy) const override { return !enemy.IsType(UnitType::FLY); }
    void Attack() override;
    void Flip(float positionX) override;
    float GetModifyDealDamage(const Hit& hit) override {
        return Penetrate(hit, armorPenetrate, resistancePenetrate);
    }
    void OnWake() override;

    // ---- now and then a meteor falls on the target too ----
    float meteor_rate_percent = 0;
    float meteor_damage = 0;
    float meteor_resistance_percent = 0;  // this part of the victim's resistance is added to the damage
    float meteor_range = 0;

  protected:
    void BeginAttack(BaseUnit* enemy) override;
    void InitPurple5(const UpgradeStarPurpleData& data, int level, int itemLevel) override;
    virtual void SpawnBullet(float damage);
    void RollMeteor();
    LifeRef<BaseUnit> tempTarget;  // at whom it is throwing

  private:
    void HandleAnimation(std::string_view name);
    void IESpawnMeteor();
    Vec2 posMeteor;
};
