// What changes the numbers of units instead of hurting them.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/bullets/zones.h"

class BaseEnemy;

// A short burst: everybody whom it touches strikes harder and faster for a time.
class BuffDamage final : public ZoneBullet {
  public:
    BuffDamage() { hits = ShotHits::AllOnTouch, liveTime = 0.5f; }
    // Both bonuses are parts.
    void Init(float radius, float damagePercent, float speedPercent, float time);

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    float damagePercent = 0, speedPercent = 0, buffTime = 0;
};

// Unseen, it takes armour and resistance from its target and from a list of enemies, and gives them back.
class ArmorBreakSpell final : public BaseBullet {
  public:
    void SetData(float armorReduce, float resistanceReduce, const std::vector<LifeRef<BaseEnemy>>& victims,
                 float time, float timeDelay);
    // Nothing for none and for the dead.
    static void Apply(float armorReduce, float resistanceReduce, BaseUnit* unit, bool isReduce);

  private:
    Routine IEInit(float timeDelay, float time);
    void ApplyToAll(bool isReduce);
    float armorReduce = 0, resistanceReduce = 0;
    std::vector<LifeRef<BaseEnemy>> victims;
};

// An orb of stolen life: it curves to a place, and there it heals its shooter by its damage.
class RangedLifeSteal final : public MovingBullet {
  public:
    static void Describe(Type<RangedLifeSteal>& t);
    RangedLifeSteal() { facesItsWay = false; }
    float curveMagnitude = 0.5f;  // how far it bows, as a part of its way
    // It bows to the left for a `side` of 1 and to the right for -1; only the left one bursts.
    void Init(float damage, int side, BaseUnit* shooter, Vec2 des);
    void SetVisible(bool isVisible);

  protected:
    void Aim(const Shot& shot) override;
    bool Advance(float seconds) override;
    void MakeImpact(Vec2) override { OnFinishMoving(); }

  private:
    void OnFinishMoving();
    int side = 0;
    Vec2 tempPoint, des;
    int numOfStep = 0, count = 0;
};
