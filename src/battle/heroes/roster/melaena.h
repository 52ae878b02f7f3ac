// Melaena, who loves to be looked at: she calls enemies to her and shrugs off what they do, and her frost
// marks them until they burst.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Melaena final : public BaseHero {
  public:
    static void Describe(Type<Melaena>& t) { t.Base<BaseHero>(); }
    // Lolly and shield have a sound each, which begins with the swing.
    void StartMeleeAttack() override;
    void PlayAttackSound() override {}
};

// The player's: a place that bursts, and hurts, stuns and marks everybody there.
class MelaenaSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<MelaenaSkill0>& t) { t.Base<BaseSkillHero>(); }
    MelaenaSkill0() : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    void PlayEffect(Vec2 position);

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    float _damageMagic = 0, _hpPercentConvertDamageMagic = 0, _durationStun = 0;
    float _stackMark = 0, _durationMark = 0, _damagePhysical = 0, _hpPercentConvertDamagePhysical = 0;
};

// She draws the enemies near her to herself, and feels the less the more they are.
class MelaenaSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<MelaenaSkill1>& t);
    static constexpr float TIME_PREPARE_TAUNT = 0.3f;  // they slide to her
    MelaenaSkill1()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE1_NAME,
                         .event = Anim::SKILL_PASSIVE1_NAME,
                         .sound = 1,
                         .beginsOnCooldown = true}) {}
    Ref<RangeCircle> rangeCircle;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    bool CountTargets();  // false when there are none
    void ReduceTakeDamage();
    void TauntAll();
    float _duration = 0, _reduceTakeDamagePercent = 0;
    int _numberTarget = 0;
};

// A cold wave around her, as strong as her armour, that slows.
class MelaenaSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<MelaenaSkill2>& t);
    MelaenaSkill2()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE2_NAME,
                         .event = Anim::SKILL_PASSIVE2_NAME,
                         .sound = 2,
                         .beginsOnCooldown = true}) {}
    Ref<RangeCircle> rangeCircle;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void DealDamage(BaseUnit* enemy);
    void SetSlow(BaseUnit* enemy);
    float _damageMagic = 0, _armorPercentConvertDamageMagic = 0, _slowPercent = 0, _timeSlow = 0;
};

// Every so many hits she shakes off her debuffs and heals, also while she is stunned or silenced.
class MelaenaSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<MelaenaSkill3>& t) { t.Base<BaseSkillHero>(); }
    bool DecidesToCast() override { return IsReady && _countStack >= _stack; }
    float GetHpHealing() const;

  private:
    void ReadLevel() override;
    void HandleOnTrigger(const Hit& hit);
    float _stack = 0, _hpRegen = 0, _armorPercent = 0;
    float _countStack = 0;
};
