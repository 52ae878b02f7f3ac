// What heroes and their runes send that ends in a strike on a place.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/bullets/zones.h"

// The rune of Nyx lets out what it has gathered, on everybody who is there a moment later.
class BulletRuneOfNyx final : public ZoneBullet {
  public:
    BulletRuneOfNyx() { SetHit(ShotHits::AllAtEnd, HitWay::Attack, DamageType::DIRECT, AttackType::AOE); }
    // Where it has been put.
    void InitBulletRuneOfNyx(float damage, BaseUnit* shooter);
};

// It bursts just before it lands, on everybody of its target's side.
class ExplodeArrow final : public ArcBullet {
  public:
    ExplodeArrow();
    void Init(float damage, float aoe, float timeFly, BaseUnit* shooter, BaseUnit* target,
              Callback<BaseUnit*> OnDealDamage);
};

// A blast that hurts and slows at the moment that its animation gives.
class FederycSkill0Bullet final : public ZoneBullet {
  public:
    static void Describe(Type<FederycSkill0Bullet>& t);
    static constexpr float BASE_REGION = 2.8f;
    FederycSkill0Bullet() { liveTime = 2; }
    Ref<SceneObject> _dealDamagePoint;
    // `slowShare` is a part; `onDeathUnit` is told of each kill.
    void Init(float damage, float region, DamageType damageType, float slowShare, float timeSlow,
              Vec2 position, BaseUnit* shooter, Action onDeathUnit);
    void StrikeNow();

  private:
    void HandleHit(BaseUnit* unit);
    float _slowShare = 0, _slowTime = 0, _region = 0;
    Action _onDeathUnit;
};

// A spear that explodes at a place. If its target is there he is hit, and the thrower steals life.
class FederycSpearSkillBullet final : public MovingBullet {
  public:
    FederycSpearSkillBullet() { areaTime = AreaTime::Landed, restTime = 0.1f; }
    // The speed gives the time of the flight; `onFlyFinish` is only told of a hit.
    void Init(float damage, DamageType damageType, Vec2 destination, float flyTime, float speed,
              BaseUnit* caster, BaseUnit* target, Action onFlyFinish);

  protected:
    void Aim(const Shot& shot) override;
    bool Advance(float seconds) override;
    void OnMeet(BaseUnit* unit) override;

  private:
    Vec2 start, _destination;
    float time = 0, passed = 0;
    Action _onFlyFinish;
};
