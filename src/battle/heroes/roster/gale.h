// Gale, the dwarf: he leaps into a crowd and stuns it, strikes some dead with one blow, and makes the
// barracks near him better.
#pragma once
#include "battle/effects/while_inside.h"
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

// He runs at the place of his leap, and takes off so that he lands on it.
class Gale final : public BaseHero {
  public:
    static void Describe(Type<Gale>& t) { t.Base<BaseHero>(); }
    void Init() override;
    void UpdateManually() override;
    void OrderSkill(Vec2 position, BaseUnit* unit) override;
    void CancelSkill() override;
    void HandleOnMoveComplete(Vec2 position) override;

  private:
    bool IsRunningUp() const { return skillModule->isSkillWaiting && !isSkillHeld && !isLeaping; }
    void Leap();
    void Hurry();
    void Recover();
    bool isLeaping = false;
};

// The player's: he leaps to a chosen place, and his landing stuns and hurts everybody around.
class GaleSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill0>& t);
    GaleSkill0()
        : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL1_NAME, .sound = 0}) {}
    int impactEffect = 0;  // the number of an effect where he lands
    Sound audioImpactClip;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void DealDamage(BaseUnit* unit);
    float damage = 0, healthPercent = 0, stunTime = 0, region = 0;
};

// Some blows kill at once, or take a part of a boss's health. The more health he has, the more often.
class GaleSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill1>& t) { t.Base<BaseSkillHero>(); }
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    void HandleOnAttack(const Hit& hit);  // of each attack, whether it hurts or not
    float _triggerPercent = 0, _hpConvert = 0, _numberPercentConvert = 0, _hpBossPercent = 0;
    float _totalTriggerBonus = 0;
};

// Troops near him strike harder and faster, their barracks train sooner, and each barrack gives him health.
class GaleSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill2>& t);
    Ref<RangeCircle> rangeSkill;  // meets troops and towers; off until the skill is learned

  private:
    void ReadLevel() override;
    void Buff(BaseUnit* unit);
    void ApplyHealthOfBarracks();
    float _hpBonusPercent = 0, _attackBonus = 0, _aspdBonusPercent = 0, _trainingBonus = 0;
    float _hpBaseCache = 0;
    float healthGiven = 0;
    WhileInside _listBuffs;
};

// His blows gather strength for a stomp that hurts, slows and silences.
class GaleSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill3>& t) { t.Base<BaseSkillHero>(); }
    GaleSkill3()
        : BaseSkillHero(
              {.animation = Anim::SKILL_PASSIVE3_NAME, .event = Anim::SKILL_PASSIVE3_NAME, .sound = 3}) {}
    bool IsMaxStack() const { return _stackCurrent >= _stack; }

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void SetStackCurrent(float value);
    void HandleOnDealDamage(const Hit& hit);
    void Stomp(BaseUnit* unit);
    float _stack = 0, _healthPercent = 0, _slowPercent = 0, _timeExpire = 0;
    float _stackCurrent = 0;
};
