// Arrely, the smallest hero and the best armed: her daggers come singly, in fans and in volleys, tick in
// whoever they hit, and the blow that should end her misses.
#pragma once
#include "battle/effects/signature/hero_effects.h"
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Arrely final : public BaseHero {
  public:
    static void Describe(Type<Arrely>& t) { t.Base<BaseHero>(); }
    Vec2 targetPointActive;  // the middle of her next fan
    void SetThrowingFans(bool isActive) { throwsFans = isActive; }
    void SetActiveImmortal(bool isActive) { _isImmortal = isActive; }
    // One of several daggers, turned by so many degrees from the way to `aim`.
    Shot DaggerTowards(Vec2 aim, float degrees, float damage);

    void TakeDamage(const Hit& hit) override;
    void HeroAttack() override;
    void StartRangeAttack() override;
    void PlayAttackSound() override;
    std::string_view ChooseClip(AnimationType type) override;

  private:
    bool RefuseDeath(const Hit& hit) override;
    bool throwsFans = false, _isImmortal = false;
};

// What her skills have in common.
class ArrelySkill : public BaseSkillHero {
  protected:
    explicit ArrelySkill(HeroCast cast = {}) : BaseSkillHero(cast) {}
    Arrely& Owner() const { return static_cast<Arrely&>(*myHero); }
};

// The player's: for a while each attack is a fan of daggers. Throwing makes it last, kills bring it back.
class ArrelySkill0 final : public ArrelySkill {
  public:
    static void Describe(Type<ArrelySkill0>& t);
    std::vector<float> throwAngles;  // of each dagger, in degrees from the middle
    void HandleTriggerEvent(std::string_view name) override;
    void AskForClips(ClipNeeds& needs) const override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    Routine EndAuraWhenOver();
    void HandleOnDealDamage(const Hit& hit);
    float _durationEffect = 0, _hpPercentConvertDamagePhysical = 0;
    float _timeIncrease = 0, _timeReduce = 0, _maximumIncrease = 0;
    float _timeCountAura = 0;  // what her throws have added
    float _totalDurationEffect = 0;
    LifeRef<ArrelySkillAuraEffect> _effectAura;
    RoutineId aura = 0;
};

// A last blow does not count: for a while nothing hurts her, and she throws harder and faster.
class ArrelySkill1 final : public ArrelySkill {
  public:
    static void Describe(Type<ArrelySkill1>& t) { t.Base<BaseSkillHero>(); }
    ArrelySkill1() : ArrelySkill({.sound = 1}) {}

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void EndImmortal() { Owner().SetActiveImmortal(false); }
    float _durationEffect = 0, _atkPercentBuff = 0, _aspdPercentBuff = 0;
};

// A somersault, and a volley of daggers that slow.
class ArrelySkill2 final : public ArrelySkill {
  public:
    static void Describe(Type<ArrelySkill2>& t);
    ArrelySkill2()
        : ArrelySkill({.animation = Anim::SKILL_PASSIVE2_NAME,
                       .event = Anim::SKILL_PASSIVE2_NAME,
                       .sound = 2,
                       .startsCooldown = false,
                       .beginsOnCooldown = true}) {}
    std::vector<float> throwAngles;  // of each dagger, in degrees from the middle

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    float _damage = 0, _atkPercentConvert = 0, _moveSpeedReduce = 0, _timeSlow = 0;
};

// Her hits are counted on their victim, and go off together.
class ArrelySkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<ArrelySkill3>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleOnDealDamage(const Hit& hit);
    float _duration = 0, _atkPercentConvert = 0, _timeIgnore = 0;
};
