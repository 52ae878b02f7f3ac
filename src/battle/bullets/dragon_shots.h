// What dragons spit. It flies to a place, not after a target, and hurts whoever is there.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/bullets/zones.h"

class DragonShot : public StraightBullet {
  public:
    DragonShot() { restTime = 0.35f; }

  protected:
    // Of the dragons' two sounds.
    static void PlayImpactSound(size_t index);
};

// The ordinary shot of every dragon, each in its own look.
class BulletNormalDragonTower final : public DragonShot {
  public:
    static void Describe(Type<BulletNormalDragonTower>& t);
    BulletNormalDragonTower();
    // Both for the young dragons 0 to 2 together, then for each of the grown ones.
    std::vector<Ref<SceneObject>> vfxBullets;
    std::vector<int> impactEffects;  // the numbers of effects
    // It aims at where its target will be after `timeFly`.
    void Init(int dragonId, float damage, float timeFly, BaseUnit* shooter, BaseUnit* target);

  protected:
    void MakeImpact(Vec2 place) override;
};

// The fire dragon's ball: it marks everybody before it hurts them, and enough marks set them on fire.
class MarkingFireball final : public DragonShot {
  public:
    MarkingFireball() { SetHit(ShotHits::AllAtEnd, HitWay::Attack, DamageType::MAGIC, AttackType::OTHER); }
    // The mark lasts `timeEffect`; the fire takes `hpConvertAtk` of the highest health each `intervalBurn`.
    void Init(float damage, float timeFly, BaseUnit* shooter, Vec2 target, float timeEffect,
              float durationBurn, float hpConvertAtk, float intervalBurn, int maxStack);

  protected:
    void Wound(BaseUnit* unit) override;
    void MakeImpact(Vec2 place) override;

  private:
    float _timeEffect = 0, _durationBurn = 0, _hpConvertAtk = 0, _intervalBurn = 0;
    int _maxStack = 0;
};

// A stream of fire that burns the walkers at its end until it is stopped.
class DragonFire final : public ZoneBullet {
  public:
    static void Describe(Type<DragonFire>& t);
    DragonFire();
    Ref<SceneObject> fireStreamTransform;  // two units long, from the end towards the mouth
    // `damage` for each second.
    void Init(float damage, Vec2 start, Vec2 des);
    void Stop();
};
