// What the enemies of the last lands shoot.
#pragma once
#include "battle/bullets/arrows.h"
#include "battle/bullets/range_bullets.h"

// Magic that follows its target, and never hits critically.
class HushWitchShot final : public BaseBulletRange {
  public:
    HushWitchShot() { SetHit(hits, HitWay::GetAttacked, DamageType::MAGIC, AttackType::RANGED); }
    void Init(float damageBullet, float pace, BaseUnit* caster, BaseUnit* targetTakeDamage) {
        Launch({.damage = damageBullet, .shooter = caster, .target = targetTakeDamage, .speed = pace});
    }

  protected:
    void ActionImpact() override { Strike(target.Get(), damage); }
};

// The wasp's sting. It bursts at its target, and only the burst hurts.
class WaspSting final : public BaseBulletRange {
  public:
    WaspSting() { SetHit(hits, hitWay, DamageType::MAGIC, AttackType::RANGED); }
    void Init(float speed, float radius, float damageImpact, BaseUnit* attacker, BaseUnit* targetImpact);

  protected:
    void ActionImpact() override;

  private:
    float _radius = 0;
};

// One that missed lies on the ground only for a moment.
class ThornArrow final : public Arrow {
  public:
    void Launch(const Shot& shot) override { Arrow::Launch(shot), stay = 0.2f; }
};

// Whom it hits bleeds and is weaker, as its shooter's skill says.
class BleedingArrow final : public Arrow {
  public:
    BleedingArrow() { SetHit(hits, HitWay::Attack, DamageType::DIRECT, AttackType::RANGED); }
    void Launch(const Shot& shot) override;

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    float ratioCritical = 0, durationBleed = 0, damagePerSecond = 0, bleedWeakness = 0;
};
