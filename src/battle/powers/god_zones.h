// What the god powers do to the place where the player calls them: ice, lightning, dark strikes, and a ward
// for towers.
#pragma once
#include "battle/bullets/zones.h"

class BaseEnemy;

// Glacia: slows and hurts who stands in it, then freezes whoever is still there.
class FrostNova : public ZoneBullet {
  public:
    static void Describe(Type<FrostNova>& t);
    float slowTime = 3;
    float slowStunTime = 1;  // in the zone until the ice closes
    float slowPercent = 50;
    float frozenTime = 2;
    float damagePerSec = 0;
    float damageBonusStuningPercent = 0;
    bool muteSound = false;

    void Init(float slowTime, float slowStun, float slowPercent, float frozenTime, float damagePerSec,
              float damageBonusStuningPercent, bool muteSound);
    // With the numbers that it has.
    void Init();
    void PushBulletToPool() override;
    using BaseBullet::PushBulletToPool;

  protected:
    void OnMeet(BaseUnit* unit) override;
    void OnLeave(BaseUnit* unit) override;

  private:
    void Open();
    Routine IEFrozen(LifeRef<BaseUnit> victim, float time);
    std::vector<LifeRef<BaseUnit>> victims;
};

// A burst of lightning around the place.
class Jupiter : public BaseBullet {
  public:
    static void Describe(Type<Jupiter>& t) { t.Base<BaseBullet>(); }
    void Init(Vec2 position, int number, float damage, float damageBonusPerKill, DamageType damageType,
              float killPercent);

  private:
    Routine IESpawnLigtning(int number);
    void SpawnLighting();
    void HandleDealDamage(BaseUnit* target);
    float killPercent = 0;
    float damageBonusPerKill = 0;
    int numberKill = 0;
};

// Nyx: marks the healthiest in range, and strikes them a moment later.
class NixPowerBullet : public ZoneBullet {
  public:
    static void Describe(Type<NixPowerBullet>& t) { t.Base<ZoneBullet>(); }
    void Init(float range, float liveTime, float delayTime, float damage, float number,
              float doubleDamagePercent, float reduceDamagePercent, float reduceDamageTime);

  protected:
    void OnMeet(BaseUnit* unit) override { units.push_back(unit); }

  private:
    Routine IEApply();
    Routine IEDealDamage(LifeRef<BaseUnit> unit, float delayTime);
    std::vector<LifeRef<BaseUnit>> units;
    float number = 0, doubleDamagePercent = 0, reduceDamagePercent = 0, reduceDamageTime = 0;
};

// Sol: towers around it strike harder, faster and further.
class SolWard : public ZoneBullet {
  public:
    static void Describe(Type<SolWard>& t) { t.Base<ZoneBullet>(); }
    void Init(float range, float liveTime, float damagePercent, float attackSpeedPercent, float bonusRange);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    // Towers that are built later find it closed.
    void Close() { Object().layer = LayerConstants::DEFAULT; }
    float liveTime = 0, damagePercent = 0, attackSpeedPercent = 0, bonusRange = 0;
};
