// What towers bring down on their enemies besides plain arrows and magic.
#pragma once
#include "battle/bullets/arrows.h"
#include "battle/bullets/zones.h"

class Mage;
class ShootingTower;

// A rock that bursts on its target.
class RockGolem final : public ZoneBullet {
  public:
    RockGolem() { SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::MAGIC, AttackType::AOE); }
    void Init(float damage, float region, BaseUnit* shooter, BaseUnit* target);

  protected:
    void MakeImpact(Vec2 place) override;
};

// It falls straight onto a point and hurts whoever is there when it has landed.
class Meteor final : public StraightBullet {
  public:
    Meteor();
    // `direction` leads from the point to where it comes from.
    void Init(Vec2 des, Vec2 direction, float damage, float damageBonusResistancePercent, float radius,
              int layer);

  protected:
    void Wound(BaseUnit* unit) override;
    void MakeImpact(Vec2 place) override;

  private:
    float damageBonusResistancePercent = 0;
};

// The celestial guardian's star. It hurts nobody itself: where it comes down it sets off an explosion.
class CelestialGuardianStar final : public ArcBullet {
  public:
    CelestialGuardianStar() { aimsAtBody = false; }
    // `percentConvert` is the part of a victim's resistance that comes on top of the damage;
    // `onFirstKill` is told of the first kill.
    void Init(float damage, float percentConvert, float timeFly, ShootingTower* shooter, BaseUnit* target,
              Action onFirstKill);

  protected:
    void MakeImpact(Vec2 place) override;

  private:
    float ratioConvert = 0;
    Action onFirstKill;
};

// The mystic's heavy ball: it bursts just above the ground, on all whom it has touched on its way down.
class MysticSkill0Ball final : public ArcBullet {
  public:
    MysticSkill0Ball();
    void Init(float damage, float timeFly, Mage* owner, BaseUnit* target);
};

// The arcane druid's blast. It only tells who is in it; the skill does the rest.
class ArcaneDruidSkill0Bullet final : public ZoneBullet {
  public:
    using Report = Callback<const std::vector<LifeRef<BaseUnit>>&>;
    void Init(Vec2 destination, Report onExplodingCallback);

  private:
    void Explode();
    Report _onExplodingCallback;
};

// The wardens' volley: a bolt that splits on its way. Thorns grow where it lands.
class BlackwoodWardensBulletSkill0 final : public Arrow {
  public:
    // The thorns take `hpConvertPer` of the health that their victims have lost, besides the damage.
    void InitBulletSkill(float durationImpact, float damage, float hpConvertPer, float rootingDuration,
                         float timeFly, BaseUnit* shooter, BaseUnit* target);

  private:
    void Split();
    void HandleImpact(Vec2 place);
    float _timeFly = 0, _hpConvert = 0, _rootingDuration = 0, _durationImpact = 0;
};
