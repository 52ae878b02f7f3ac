// What flies from Reinhard's bow and from his dragon's mouth, and what the dragon's bolt leaves behind.
#pragma once
#include "battle/bullets/area_effect.h"
#include "battle/bullets/arrows.h"
#include "battle/effects/dynamic_effect.h"

// How the arrows of the player's skill fly.
struct ReinhardArrowFlight {
    float _speedArrow = 11;
    float _rangeActiveArrow = 6;
    // Whether he shoots at somebody so far away: a little less than they fly.
    bool Reaches(Vec2 way) const { return way.SqrLength() < _rangeActiveArrow * _rangeActiveArrow * 0.86f; }
};

// What they do.
struct ReinhardArrowHits {
    float Damage = 0;
    float RatioArmorTarget = 0;
    float RatioHpTarget = 0;  // of the greatest health; only the strong arrow
};

// It flies straight to the end of its reach, through everybody.
class ReinhardPiercingArrow final : public StraightBullet {
  public:
    static void Describe(Type<ReinhardPiercingArrow>& t);
    ReinhardPiercingArrow() {
        SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::PHYSICAL, AttackType::MELEE);
    }
    bool _isPowerUp = false;
    int _idEffectImpact = 0;
    Sound _soundImpact;
    ReinhardArrowFlight _dataArrow;
    ReinhardArrowHits _dataSkill;
    // While the heroes cast by themselves it is aimed at `unit`, if there is one.
    void Init(BaseUnit* attacker, Vec2 posSkill, Vec2 posArrow, int idSkin, BaseUnit* unit);

  private:
    void Wound(BaseUnit* unit) override;
    void CreateEffectImpact(const BaseUnit& unit);
    int _idSkin = 0;
};

// What the dragon's bolt does.
struct ReinhardDragonBoltHits {
    float DamageMagic = 0;
    float RatioArmor = 0;  // of Reinhard's
    float RatioHp = 0;     // of the health that a marked enemy has left
    float TimeSignEffect = 0;
};

// Whomever it touches on its way, it bursts where its target stands.
class BulletReinhardRiderPassive2 final : public Arrow {
  public:
    static void Describe(Type<BulletReinhardRiderPassive2>& t);
    int _idImpact = 0;
    float ownDamage = 0;  // to its target, beside the burst
    void Init(const ReinhardDragonBoltHits& data, Shot shot, int idSkin);

  private:
    void OnMeet(BaseUnit* unit) override;
    void Impact() override;
    ReinhardDragonBoltHits _data;
    int _idSkin = 0;
};

// The burst: it hurts and marks.
class EffectImpactReinhardRiderPassive2 final : public AreaEffect {
  public:
    static void Describe(Type<EffectImpactReinhardRiderPassive2>& t);
    int _idSignEffect = 0;
    using AreaEffect::Init;
    void Init(const ReinhardDragonBoltHits& data, DamageType type, BaseUnit* attacker, int idSkin);

  private:
    void Wound(BaseUnit* unit) override;
    void InitSignEffect(BaseUnit* unit);
    ReinhardDragonBoltHits _dataReinhardSkillPassive2;
    int _idSkin = 0;
};

// The mark: each attack of Reinhard's on its bearer is followed by a second hit.
class EffectSignReinhardRiderPassive2 final : public DynamicEffect {
  public:
    static void Describe(Type<EffectSignReinhardRiderPassive2>& t);
    std::vector<const Sprite*> _spritesIcon;  // by GetIndexEffect
    using DynamicEffect::Init;
    void Init(const ReinhardDragonBoltHits& data, BaseUnit* attacker, int idSkin);

  private:
    void Begin() override;
    void End() override;
    void HitAgain(const Hit& hit);
    float ratioHp = 0;
    Ref<BaseUnit> _attacker;
};

// Which of two looks goes with a skin of his: both of the order share the golden one.
inline int GetIndexEffect(int idSkin) { return idSkin == 1 || idSkin == 2 ? 1 : 0; }

// ---- nobody uses these names at present ----
// That of his usual attack differs only in its templates, one for each look.
using ArrowReinhard = Arrow;
