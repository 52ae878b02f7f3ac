// Shots that follow their target over the ground and do something of their own when they reach it. One whose
// target dies on the way is gone.
#pragma once
#include "battle/bullets/magic_balls.h"
#include "data/names/pool_ids.h"

class BaseBulletRange : public HomingBullet {
  public:
    BaseBulletRange() { losesDead = true, facesItsWay = false; }

  protected:
    // It has reached its living target.
    virtual void ActionImpact() = 0;
    void Wound(BaseUnit*) override { ActionImpact(); }
};

// The Weaver's venom: it splashes, and hurts everybody in the splash.
class WeaverSpit final : public BaseBulletRange {
  public:
    static void Describe(Type<WeaverSpit>& t);
    int _idEffectImpact = 0;
    float _radius = 0;
    void Init(float damageBullet, float speed, BaseUnit* caster, BaseUnit* targetTakeDamage,
              int idEffectImpact, float radius);

  protected:
    void ActionImpact() override;
};

// The Weaver's web: it opens over its target for a moment, and wraps up everybody who gets into it.
class WeaverWeb final : public BaseBulletRange {
  public:
    static void Describe(Type<WeaverWeb>& t);
    WeaverWeb() { areaTime = AreaTime::Landed; }
    Sound _soundImpact;
    float _radius = 1;
    float _timeCollider = 0.3f;  // it stays open so long
    void Init(float speed, float timeEffect, BaseUnit* attacker, BaseUnit* pTarget);
    void UpdateManually() override;

  protected:
    void ActionImpact() override {}
    void OnMeet(BaseUnit* unit) override;

  private:
    float _timeEffect = 0;
};

// Zivado's shot; how it and its impact look depends on what she wears.
class BulletAttackRangeZivado final : public BaseBulletRange {
  public:
    static void Describe(Type<BulletAttackRangeZivado>& t);
    BulletAttackRangeZivado() { hitWay = HitWay::GetAttacked; }
    int _idEffect = EffectIdConstants::ZIVADO_IMPACT;
    std::string _pathParticleEffectImpact;
    // After the hit, for those of her skills that add to it.
    Callback<const Hit&> onHit;
    void Init(float damageBullet, float speed, DamageType pDamageType, BaseUnit* caster,
              BaseUnit* targetTakeDamage, int idSkinZivado);
    void PoolReset() override;

  protected:
    void ActionImpact() override;

  private:
    int _idSkinHero = 0;
};

// The bolt of a totem of Nyx, which may curse whom it hits.
class BulletTotemNyxGod final : public MagicBall {
  protected:
    void Wound(BaseUnit* unit) override;
};

// ---- nobody uses these names at present ----
// The shots of these gods are magic balls; their impacts stand in their templates.
using BulletGlaciaGod = MagicBall;
using BulletRangeSolGod = MagicBall;
