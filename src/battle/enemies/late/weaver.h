// The Weaver, the boss of the Glass Waste: a spider whose bite kills, and who gets up once more when she
// falls.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/late/cast_circle.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/animation_names.h"

class Particles;

class Weaver final : public BaseRangedEnemy {
  public:
    static void Describe(Type<Weaver>& t);
    int _idBullet = 0, _idEffectBulletImpact = 0;
    float _speedBullet = 6, _radiusImpactBulletRange = 1;
    Vec2 blockerPlace;  // where her blocker stands when she faces right
    int _idMiniBoss = 381;
    int unravelEffect = 0;

    void SetDirection(Vec2 value) override;
    Vec2 GetCombatPoint(const BaseUnit*) const override { return PointBesideBody(blockerPlace); }
    bool IsInStrikingRange() const override;
    void Attack() override;
    void AttackRange() override;
    void HandleOnGetKilled(const Hit& hit) override;
    void OnEnable() override;

  private:
    void RaiseSecondForm();
    bool hasRisen = false;
};

// She dresses some of the enemies around her in her own wool, which makes them stronger for good.
class WeaverSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<WeaverSkill0>& t);
    Ref<CastCircle> _rangeSkill;
    float radius = 2;
    int giftEffect = 0;
    WeaverSkill0()
        : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    void OnHit() override {}  // her circle is open from the start
    void BuffEnemy(BaseUnit* unit);

  private:
    Count guests{data.value};
    Share growth{data.ratio};
    std::vector<int> _arrayIdEnemyBuff;
    int _countEnemyBuff = 0;
};

// A web for any hero or soldier, wherever he is.
class WeaverSkill1 final : public AnimatedSkill {
  public:
    static void Describe(Type<WeaverSkill1>& t);
    int _idBullet = 0;
    float _speedBullet = 5;
    Vec2 _posBullet;  // when she faces right
    WeaverSkill1()
        : AnimatedSkill({.animation = Anim::SKILL2_NAME,
                         .sound = 1,
                         .soundsAtHit = true,
                         .first = FirstCast::AT_ONCE}) {}
    void OnHit() override;

  private:
    Number webTime = data.time;
};

// Pools of poison under several of them.
class WeaverSkill2 final : public AnimatedSkill {
  public:
    static void Describe(Type<WeaverSkill2>& t);
    int _idEffectPoison = 342;
    WeaverSkill2()
        : AnimatedSkill({.animation = Anim::SKILL3_NAME,
                         .sound = 2,
                         .soundsAtHit = true,
                         .first = FirstCast::AT_ONCE}) {}
    void OnHit() override;

  private:
    Count pools{data.maxValue};
    Number damage = data.value, interval = data.timePerTime, poolTime = data.time;
    Share slowness{data.ratio};
};

struct WeaverShields {
    bool isPhysicalShield = true;  // else the one against magic is up
};

// Her second form strikes with one needle and the other, and one kind of damage does not reach her at all.
class UnboundWeaver final : public BaseEnemy {
  public:
    static void Describe(Type<UnboundWeaver>& t);
    Vec2 blockerPlace;  // where her blocker stands when she faces right
    Ref<Particles> _cacheEffectAttackMelee;
    WeaverShields weaverShields;

    void HandleOnTakeDamage(const Hit& hit) override;
    void TakeDamage(const Hit& hit) override;
    Vec2 GetCombatPoint(const BaseUnit*) const override { return PointBesideBody(blockerPlace); }
    std::string_view ChooseClip(AnimationType type) override;
    void PlayAttackSound() override;
    void RegisterAnimationEvents() override;
    void OnEnable() override;

  private:
    bool IsShieldedAgainst(DamageType type) const;
    void PlayEffectAttackMelee();
    bool _isFirstMeleeType = false;
};

// A leap that strikes everybody who has been near her meanwhile, and the healthy harder.
class UnboundWeaverSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<UnboundWeaverSkill0>& t);
    Ref<CastCircle> _collider;
    float _radius = 1.8f;
    Ref<SceneObject> _effect1, _effect2, _effect3;  // one after the other
    UnboundWeaverSkill0()
        : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    void OnHit() override;

  private:
    Number damage = data.value;
    Share healthPart{data.ratio};
    void Collect(BaseUnit* unit) { _listUnit.push_back(unit); }
    Routine ShowStages();
    void Hide();
    std::vector<LifeRef<BaseUnit>> _listUnit;
    RoutineId showing = 0;
};

// A cloud of poison from her spool.
class UnboundWeaverSkill1 final : public AnimatedSkill {
  public:
    static void Describe(Type<UnboundWeaverSkill1>& t);
    int _idEffectPoison = 0;
    Vec2 _posPoison;     // when she faces right
    int signEffect = 0;  // there, while she winds up
    UnboundWeaverSkill1() : AnimatedSkill({.animation = Anim::SKILL2_NAME, .sound = 1}) {}
    void PlaySkill() override;
    void OnHit() override;
};

// Her two shields take turns for as long as she lives, the one against weapons first.
class UnboundWeaverSkill2 final : public PassiveSkill {
  public:
    static void Describe(Type<UnboundWeaverSkill2>& t);
    Ref<SceneObject> _effectPhysicalShield, _effectMagicShield;
    void ReadRow(const SkillData& dataSkill) override;
    void OnWake() override;

  private:
    Number shieldTime = data.time;
    void RaiseShield(bool isPhysical);
    void ChangeShield();
    void HandleOnGetKilled(const Hit& hit);
};
