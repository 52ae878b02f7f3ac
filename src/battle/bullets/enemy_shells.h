// What enemies lob or let fall. Most of it hurts nobody by itself, and leaves that to its impact.
#pragma once
#include "battle/bullets/flights.h"

// The bombardier's shot. It bursts on its target, and on nobody else.
class BombardierShot : public ArcBullet {
  public:
    BombardierShot() { hits = ShotHits::TargetOnTouch, lead = 0; }
    void Init(float amount, BaseUnit* from, BaseUnit* to, float time) {
        Launch({.damage = amount, .shooter = from, .target = to, .time = time});
    }

  protected:
    void Wound(BaseUnit* unit) override;
    void MakeImpact(Vec2) override {}
};

// His burning shell.
class BurningShell final : public BombardierShot {
  public:
    BurningShell() { aimsAtBody = false; }
    void Init(float damage, float ratioDamageBurn, float burnDuration, BaseUnit* shooter, BaseUnit* target,
              float timeFly);

  private:
    void Wound(BaseUnit* unit) override;
    float ratioDamagePerSecond = 0, duration = 0;
};

// The nomad's pomegranate, which bursts after a third of its way, or one of its pips.
class Pomegranate final : public ArcBullet {
  public:
    static void Describe(Type<Pomegranate>& t);
    const Sprite* wholePicture = nullptr;
    const Sprite* clusterPicture = nullptr;
    void Init(float timeFly, Vec2 point, Callback<Vec2> onFlyFinish, bool isCluster);

  private:
    void MakeImpact(Vec2 place) override;
};

// The dragon's fireball: straight to a place, where it bursts.
class ShelfDragonFireball final : public StraightBullet {
  public:
    ShelfDragonFireball() { facesItsWay = false, restTime = 0.35f; }
    void Init(float amount, float /*timeFly*/, BaseUnit* from, Vec2 point) {
        Launch({.damage = amount, .shooter = from, .point = point});
    }

  private:
    void MakeImpact(Vec2 place) override;
};

// Falls on a place that the idol has marked, and hurts its target if that one still stands there.
class IdolDish final : public StraightBullet {
  public:
    static void Describe(Type<IdolDish>& t);
    IdolDish() { SetHit(hits, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED); }
    float _timeDelay = 0;  // before its very first fall
    void SetPosition(Vec2 position) { Object().SetWorldPosition(position); }
    void Init(float damage, BaseUnit* caster, BaseUnit* target, Vec2 end);
    void UpdateManually() override;

  private:
    void ArriveAndHit() override;
};

// The aurora mage's ball of light. It comes down by its animation, and hurts all who are under it at the end.
class AuroraBall final : public BaseBullet {
  public:
    AuroraBall() { SetHit(ShotHits::AllOnTouch, HitWay::GetAttacked, DamageType::MAGIC, AttackType::AOE); }
    void Init(float damage, float timeFly, BaseUnit* owner, BaseUnit* target);

  private:
    void Land();
};
