// Shots that follow their target over the ground and do something of their own when they reach it. One whose
// target dies on the way is gone.
#pragma once
#include "battle/bullets/homing.h"

class CircleArea;
struct Contact;

class BaseBulletRange : public HomingBullet {
  public:
    static void Describe(Type<BaseBulletRange>& t) { t.Base<HomingBullet>(); }
    void UpdateManually() override;

  protected:
    virtual void ActionImpact() = 0;
    void PlayImpactAnimation() override { ActionImpact(); }
    void Launch(float damage, float speed, BaseUnit* caster, BaseUnit* target);
};

// The spider's venom: it splashes, and hurts everybody in the splash.
class BulletRangeEnemy38Spider final : public BaseBulletRange {
  public:
    static void Describe(Type<BulletRangeEnemy38Spider>& t) { t.Base<BaseBulletRange>(); }
    void Init(float damageBullet, float speed, BaseUnit* caster, BaseUnit* targetTakeDamage,
              int idEffectImpact, float radius);

  protected:
    void ActionImpact() override;

  private:
    int _idEffectImpact = 0;
    float _radius = 0;
};

// The spider's web: it opens over its target, and wraps up everybody who gets into it.
class BulletEnemy38SpiderSkill1 final : public BaseBulletRange {
  public:
    static void Describe(Type<BulletEnemy38SpiderSkill1>& t);
    Sound _soundImpact;
    Ref<CircleArea> _collider;
    float _radius = 1;
    float _timeCollider = 0.3f;  // it stays open so long
    void Init(float speed, float timeEffect, BaseUnit* attacker, BaseUnit* pTarget);
    void UpdateManually() override;
    void OnWake() override;

  protected:
    void ActionImpact() override;

  private:
    void OnEnter(const Contact& contact);
    float _timeEffect = 0;
};

// Zivado's shot; how it and its impact look depends on what she wears.
class BulletAttackRangeZivado final : public BaseBulletRange {
  public:
    static void Describe(Type<BulletAttackRangeZivado>& t);
    int _idEffect = 353;
    std::vector<Ref<SceneObject>> looks;  // one for each skin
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

// The shots of these gods are magic balls; their impacts stand in their templates.
using BulletGlaciaGod = MagicBall;
using BulletRangeSolGod = MagicBall;

// The bolt of a totem of Nyx, which may curse whom it hits.
class BulletTotemNyxGod final : public MagicBall {
  public:
    static void Describe(Type<BulletTotemNyxGod>& t) { t.Base<MagicBall>(); }

  protected:
    void PlayImpactAnimation() override;
};
