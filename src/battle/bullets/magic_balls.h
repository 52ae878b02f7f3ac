// The balls of mages and their like, which follow their target and cannot miss it.
#pragma once
#include "battle/bullets/flights.h"

// Magic from a tower, an enemy or a god; it can hit critically.
class MagicBall : public HomingBullet {
  public:
    MagicBall() { SetHit(hits, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED); }
    void Init(float damage, BaseUnit* caster, BaseUnit* target, Callback<Vec2> onFlyFinish, float timeDelay);
};

// The ranged attack of heroes; always a magic hit, whatever damage type is given.
class BallBullet : public MagicBall {
  public:
    void Init(float damage, float speed, DamageType damageType, Vec2 position, BaseUnit* caster,
              BaseUnit* target, Callback<Vec2> onFlyFinish);
};

// Hurts nobody: it only tells whom it has reached, or none when that one is gone.
class FlyToTargetBullet final : public HomingBullet {
  public:
    void Init(float speed, Vec2 position, BaseUnit* target, Callback<BaseUnit*> onFlyFinish);

  protected:
    void Wound(BaseUnit*) override {}
};

// ---- nobody uses these names at present ----
// They differ in their templates.
using MagicBossOrc = MagicBall;
using PlainMagicBall = MagicBall;
using MysticBall = MagicBall;
using DruidBall = MagicBall;
using DarkBishopBall = MagicBall;
using BulletEnemy16 = MagicBall;
using Enemy27Bullet = MagicBall;
