// Shots that follow their target and cannot miss it: the balls of mages and their like. A target that
// returned to its pool is gone for them, whoever it has become since.
//
//     auto* ball = BulletSpawner::Instance()->GetBullet<MagicBall>(id);
//     ball->Object().SetWorldPosition(shootPoint);
//     ball->Init(damage, this, target, {}, 0);
#pragma once
#include "battle/bullets/base_bullet.h"
#include "engine/audio/audio.h"
#include "engine/draw/effects.h"

class HomingBullet : public BaseBullet, public IUpdatable {
  public:
    static void Describe(Type<HomingBullet>& t);
    float speed = 8;         // units a second
    bool isRotation = true;  // it faces its way
    Ref<Trail> myTrail;
    int impactEffect = 0;        // the number of an effect where it hits; 0 for none
    std::vector<Sound> audios;   // one of them there
    Callback<Vec2> onFlyFinish;  // once, with the place where it ended

    void UpdateManually() override;
    void PoolReset() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override { UpdateManager::Instance().Unregister(this); }

  protected:
    virtual void PlayImpactAnimation();
    // The hit itself.
    virtual void HitTarget() {}
    void Launch(float damage, BaseUnit* caster, BaseUnit* target, Callback<Vec2> onFlyFinish,
                float timeDelay);
    void Finish();

    float timeDelay = 0;  // it waits so long before it starts
    bool hasReachDestination = false;
};

// Magic from a tower, an enemy or a god; it can hit critically.
class MagicBall : public HomingBullet {
  public:
    static void Describe(Type<MagicBall>& t) { t.Base<HomingBullet>(); }
    virtual void Init(float damage, BaseUnit* caster, BaseUnit* target, Callback<Vec2> onFlyFinish,
                      float timeDelay);

  protected:
    void HitTarget() override;
};
// They differ in their templates.
using MagicBossOrc = MagicBall;
using PlainMagicBall = MagicBall;
using MysticBall = MagicBall;
using DruidBall = MagicBall;
using DarkBishopBall = MagicBall;
using BulletEnemy16 = MagicBall;
using Enemy27Bullet = MagicBall;

// The ranged attack of heroes; always a magic hit, whatever damage type is given.
class BallBullet : public HomingBullet {
  public:
    static void Describe(Type<BallBullet>& t) { t.Base<HomingBullet>(); }
    void Init(float damage, float speed, DamageType damageType, Vec2 position, BaseUnit* caster,
              BaseUnit* target, Callback<Vec2> onFlyFinish);

  protected:
    void HitTarget() override;
};

// Hurts nobody: it only tells when it has arrived.
class FlyToTargetBullet : public HomingBullet {
  public:
    static void Describe(Type<FlyToTargetBullet>& t) { t.Base<HomingBullet>(); }
    void Init(float speed, Vec2 position, BaseUnit* target, Callback<Vec2> onFlyFinish);
};
