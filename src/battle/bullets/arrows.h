// Arrows, bolts and spears: they fly in an arc to where their target will be, can meet it in the second half
// of their way, and otherwise stick in the ground for a while.
#pragma once
#include "battle/bullets/flights.h"

// When an arrow shows its effect: in the ground, on a hit.
ENUM(ArrowEffectType, NONE, ON_STOP, ON_IMPACT, BOTH)

class Arrow : public ArcBullet {
  public:
    static void Describe(Type<Arrow>& t);
    Arrow() { hits = ShotHits::TargetOnTouch, opensAt = 0.5f, leadsAllies = false; }
    const Sprite* flyingPicture = nullptr;
    const Sprite* stuckPicture = nullptr;
    ArrowEffectType myEffectType = ArrowEffectType::NONE;

    void Launch(const Shot& shot) override;
    // `onFlyFinish` is told the target on a hit and none on a miss; then it stays in the ground for
    // `restTime` seconds.
    void Init(float damage, float timeFly, BaseUnit* shooter, BaseUnit* target,
              Callback<BaseUnit*> onFlyFinish, float restTime);
    // The same with a damage type of its own.
    void Init(float damage, DamageType type, float timeFly, BaseUnit* shooter, BaseUnit* target,
              Callback<BaseUnit*> onFlyFinish, float restTime);
    // For show: it flies to a point and meets nobody.
    void Init(float timeFly, Vec2 position) { Launch({.point = position, .time = timeFly}); }
    void InitPosition(Vec2 position) { Object().SetWorldPosition(position); }

  protected:
    void ArriveAndHit() override;
    void MakeImpact(Vec2 place) override;
    // The sound of a hit.
    virtual void Impact();

  private:
    void Show(const Sprite* picture, SortingLayer layer);
    bool isStuck = false;
};

// One that missed is gone at once.
class LongbowArrow final : public Arrow {
  public:
    void Launch(const Shot& shot) override { Arrow::Launch(shot), stay = 0; }
};

// One that missed fades away.
class FadingArrow final : public Arrow {
  public:
    static constexpr float FADE_OUT_TIME = 0.4f;
    void ReturnBullet() override;
    using BaseBullet::ReturnBullet;
    void PoolReset() override;

  private:
    void EndFade() { BaseBullet::ReturnBullet(); }
};

// An arrow that does all of its work itself: its shooter hears only of a miss.
class SpecialArrow : public Arrow {
  protected:
    void Impact() override { onFinish = {}; }
};

// Kills whoever is no boss.
class DeadlyArrow final : public SpecialArrow {
  public:
    DeadlyArrow() { SetHit(hits, HitWay::Attack, DamageType::PHYSICAL, AttackType::RANGED); }

  protected:
    void Wound(BaseUnit* unit) override;
};

// No armour helps against it.
class IgnoreArmorArrow final : public SpecialArrow {
  public:
    IgnoreArmorArrow() { SetHit(hits, HitWay::Attack, DamageType::DIRECT, AttackType::AOE); }
};

class SleepArrow final : public SpecialArrow {
  public:
    static void Describe(Type<SleepArrow>& t);
    SleepArrow() { SetHit(hits, HitWay::Attack, DamageType::PHYSICAL, AttackType::RANGED); }
    float sleepTime = 2;

  protected:
    void Wound(BaseUnit* unit) override;
};

// ---- nobody uses these names at present ----
// Those of enemies and heroes differ in their templates.
using BulletEnemy11 = Arrow;
using BulletEnemy13 = Arrow;
using BulletEnemy15 = Arrow;
using BulletEnemy23 = Arrow;
using Spear = Arrow;
