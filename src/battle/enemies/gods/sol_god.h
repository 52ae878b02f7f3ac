// Sol, god of the sun: he calls down sunbeams, burns with his mirror, keeps a little sun for a page, and
// after each bar is too bright for arrows and swords.
#pragma once
#include "battle/bullets/thunder.h"
#include "battle/enemies/gods/base_god.h"
#include "data/names/animation_names.h"

class AffectStatEffect;
class SolGodSkill3;

class SolGod final : public BaseRangedGod {
  public:
    static void Describe(Type<SolGod>& t);
    Ref<SolGodSkill3> _skill3;
    void TakeDamage(const Hit& hit) override;
    void PrepareTaunt(BaseUnit* hero, float timeMove) override;
};

// Sunbeams fall one after the other, on a ring around the middle of the arena.
class SolGodSkill0 final : public GodSkill {
  public:
    static void Describe(Type<SolGodSkill0>& t);
    SolGodSkill0() : GodSkill(Anim::SKILL_NAME, 0) {}
    float _radiusRandomPoint = 0;
    int _idEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;

  private:
    Count beams{data.value1};
    Number damage = data.value, untilNext = data.stack, untilStrike = data.time, slowTime = data.time1;
    Share shotPart{data.ratio}, slowness{data.ratio1};
    void OnHit() override { Start(CallBeams()); }
    Routine CallBeams();
    Vec2 GetRandomPoint() const;
    SunbeamHits strike;
};

// His sphere. It circles him and never strikes.
class SolSphere final : public BaseEnemy {
  public:
    static void Describe(Type<SolSphere>& t);
    float _rotationRadius = 2.6f;  // sideways; half as much up and down

    // It comes out of him, and can be hurt once it has reached its orbit.
    void ComeOutOf(BaseEnemy* god);
    void UpdateManually() override;
    void Attack() override {}
    void TakeDamage(const Hit& hit) override;
    Vec2 GetFuturePosition(float time) const override;
    void AskForClips(ClipNeeds& needs) const override;

  private:
    Routine Appear();
    Vec2 GetPos(float angle) const;
    Ref<BaseEnemy> _god;
    float _angle = 0;
    bool isOrbiting = false;  // it is in its orbit
};

// What hangs on the life of the sphere.
struct SphereBonds {
    bool isNextSphereDue = false;  // the next one comes when this one has fallen
    std::vector<LifeRef<AffectStatEffect>> ListAffectSkill;
};

// While the sphere lives, his master strikes faster and his critical hits are harder; for whoever has come
// near him it is the other way round.
class SolGodSkill1 final : public GodSkill {
  public:
    static void Describe(Type<SolGodSkill1>& t);
    SolGodSkill1() : GodSkill(Anim::SKILL1_NAME, 1) {}
    Ref<RangeCircle> _collider;  // its object is on while the sphere lives, with the look of the circle
    int sweatEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    void OnWake() override;

  private:
    Share critDamage{data.ratio}, haste{data.ratio1};
    float Reach() const override { return data.range; }
    void OnHit() override;
    void SummonSphere();
    void SetStateCollider(bool isOn);
    void ClearListVictim() { _listVictims.clear(), SetStateCollider(false); }
    void Weaken(BaseUnit* unit);
    void ForgetVictim(const Hit& hit);
    void HandleSphereFallen(const Hit&);
    LifeRef<SolSphere> _solSphere;
    SphereBonds _dataSkill;
    std::vector<LifeRef<BaseUnit>> _listVictims;
};

// What his laser does to those whom it touches.
struct SolLaserHits {
    Ref<BaseEnemy> Enemy;
    float TimeStun = 0;
    float Damage = 0;
};

// The beam of his mirror. Its box lies on the ground, from him to where it ends.
class EffectLaserSolGod final : public Component {
  public:
    static void Describe(Type<EffectLaserSolGod>& t);
    Ref<BoxArea> area;
    Ref<SceneObject> look, mirror, _posEndLaser;
    float _distanceForceTarget = 4;  // who is nearer is pushed back
    SolLaserHits _dataSkill2;
    void Fire(Vec2 from, const BaseUnit& victim);
    void OnWake() override;

  private:
    void ExtinguishLaser();
    void OnEnter(const Contact& contact);
    void PushBack(BaseUnit& unit, float duration) const;
    Routine StunTarget(LifeRef<BaseUnit> unit);
};

// He gathers light in his mirror, and lets it loose on his target.
class SolGodSkill2 final : public GodSkill {
  public:
    static void Describe(Type<SolGodSkill2>& t);
    SolGodSkill2() : GodSkill(Anim::SKILL2_NAME, 2) {}
    Ref<EffectLaserSolGod> laser;
    int chargeEffect = 0, aimEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    float GetDurationSkill() const override { return GodSkill::GetDurationSkill() + TimeCharge(); }

  private:
    Number damage = data.value, untilShot = data.time, stunTime = data.time1;
    Share shotPart{data.ratio};
    float TimeCharge() const { return std::max(untilShot - 2, 0.0f); }
    BaseUnit* Aim() const;
    void Release();
    void OnHit() override;
};

// After each bar nothing physical hurts him for a while.
class SolGodSkill3 final : public GodPassiveSkill {
  public:
    static void Describe(Type<SolGodSkill3>& t);
    SolGodSkill3();
    Ref<SceneObject> _effectShield;
    bool ignoresPhysicalDamage = false;

  private:
    Number shieldTime = data.time;
    void OnBarEmptied() override;
    void EndPhysicalImmunity() { _effectShield->SetActive(ignoresPhysicalDamage = false); }
};
