// Arrows, bolts and spears: they fly in an arc to where their target will be, can meet it in the second half
// of their way, and otherwise stick in the ground for a while.
//
//     auto* arrow = BulletSpawner::Instance()->GetBullet<Arrow>(id);
//     arrow->Object().SetWorldPosition(firePoint);
//     arrow->Init(damage, 0.4f, this, target, {}, 2);
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/map/geometry.h"
#include "engine/audio/audio.h"
#include "engine/draw/effects.h"

class BaseEffect;

// The way of something thrown: it is where it should be at every moment, however long a step is.
class Flight {
  public:
    void Begin(Vec2 from, Vec2 to, float time, float gravityScale);
    void Advance(float seconds) { passed += seconds; }
    bool IsOver() const { return passed >= time - 1e-4f; }
    float Passed() const { return passed; }
    float Time() const { return time; }
    Vec2 Position() const;
    float Angle() const;  // in degrees, along its way

  private:
    Parabola arc;
    float time = 0;
    float passed = 0;
};

// When an arrow shows its effect: in the ground, on a hit.
ENUM(ArrowEffectType, NONE, ON_STOP, ON_IMPACT, BOTH)

class Arrow : public BaseBullet, public IUpdatable {
  public:
    using EFFECT_TYPE = ArrowEffectType;
    static void Describe(Type<Arrow>& t);

    Ref<SpriteRenderer> myRender;
    Ref<Trail> myTrail;
    const Sprite* flyingPicture = nullptr;
    const Sprite* stuckPicture = nullptr;
    int impactEffect = 0;  // the number of an effect, 0 for none; and when it shows
    EFFECT_TYPE myEffectType = EFFECT_TYPE::NONE;
    float gravityScale = 1;
    float reach = 0.35f;              // how near it must come to the middle of its target's body
    std::vector<Sound> audios;        // one of them at its impact
    Callback<BaseUnit*> onFlyFinish;  // once: with the target on a hit, with none when it missed

    // It stays in the ground for `timeDelayPush` seconds.
    virtual void Init(float damage, float timeFly, BaseUnit* shooter, BaseUnit* target,
                      Callback<BaseUnit*> onFlyFinish, float timeDelayPush);
    // The same with a damage type of its own.
    void Init(float damage, DamageType type, float timeFly, BaseUnit* shooter, BaseUnit* target,
              Callback<BaseUnit*> onFlyFinish, float timeDelayPush);
    // For show: it flies to a point and meets nobody.
    void Init(float timeFly, Vec2 position);
    void InitPostion(Vec2 position) { Object().SetWorldPosition(position); }
    void SetFlip(bool isFlip);

    void UpdateManually() override;
    void PoolReset() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override { UpdateManager::Instance().Unregister(this); }

  protected:
    // What it does to its living target when it has met it.
    virtual void Wound(BaseUnit* unit) { Strike(unit, damage, damageType, AttackType::RANGED); }
    virtual void Impact();
    virtual void StopMotion();
    void Launch(Vec2 to, float timeFly);
    void ShowImpactEffect(Vec2 position);
    void Finish(BaseUnit* unit);

    bool flying = false;
    Flight flight;
    float timeDelayPush = 0;

  private:
    void HitTarget(BaseUnit* unit);
    // Whether its way from `from` to where it is now touched the target.
    bool HasMet(const BaseUnit& unit, Vec2 from) const;
};
// Those of enemies and heroes differ in their templates.
using BulletEnemy11 = Arrow;
using BulletEnemy13 = Arrow;
using BulletEnemy15 = Arrow;
using BulletEnemy19 = Arrow;
using BulletEnemy23 = Arrow;
using Spear = Arrow;

// One that missed fades away.
class Gad : public Arrow {
  public:
    static constexpr float FADE_OUT_TIME = 0.4f;
    static void Describe(Type<Gad>& t) { t.Base<Arrow>(); }
    void PushBulletToPool() override;
    using BaseBullet::PushBulletToPool;
    void PoolReset() override;

  private:
    void EndFade() { BaseBullet::PushBulletToPool(); }
};

// Kills whoever is no boss.
class DeadArrow : public Gad {
  public:
    static void Describe(Type<DeadArrow>& t) { t.Base<Gad>(); }

  protected:
    void Wound(BaseUnit* unit) override;
};

// No armour helps against it.
class IgnoreAmorArrow : public Gad {
  public:
    static void Describe(Type<IgnoreAmorArrow>& t) { t.Base<Gad>(); }

  protected:
    void Wound(BaseUnit* unit) override { Strike(unit, damage, DamageType::DIRECT, AttackType::AOE); }
};

class SleepArrow : public Gad {
  public:
    static void Describe(Type<SleepArrow>& t);
    float sleepTime = 2;

  protected:
    void Wound(BaseUnit* unit) override;
};
