// Gale, the dwarf: he leaps into a crowd and stuns it, strikes some dead with one blow, and makes the
// barracks near him better.
#pragma once
#include "battle/effects/while_inside.h"
#include "battle/heroes/base_hero.h"

class Gale final : public BaseHero {
  public:
    static void Describe(Type<Gale>& t) { t.Base<BaseHero>(); }
    std::string_view GetAnimationName(AnimationType type) override;
};

// The player's: he leaps to a chosen place, and his landing stuns and hurts everybody around.
class GaleSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill0>& t);
    Sound audioClip;
    int impactEffect = 0;  // the number of an effect where he lands
    void SetData(int level) override;
    using BaseSkillHero::PlaySkill;
    void PlaySkill(Vec2 position, const std::vector<BaseUnit*>& targets) override;
    void HandleTriggerEvent(std::string_view name) override;
    void ActionEndSkill() override;
    SkillButtonData GetSkillButtonData() override { return OneCharge(); }

  private:
    void DealDamage(BaseUnit* unit);
    float damage = 0, healthPercent = 0, stunTime = 0, region = 0;
};

// Some blows kill at once, or take a part of a boss's health. The more health he has, the more often.
class GaleSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill1>& t) { t.Base<BaseSkillHero>(); }
    void SetData(int level) override;
    bool CheckCondition() override;

  private:
    void HandleOnDealDamage(const Hit& hit);
    float _triggerPercent = 0, _hpConvert = 0, _numberPercentConvert = 0, _hpBossPercent = 0;
    float _totalTriggerBonus = 0;
};

// Troops near him strike harder and faster, their barracks train sooner, and each barrack gives him health.
class GaleSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill2>& t);
    Ref<RangeUnit> rangeSkill;  // meets troops and towers
    void SetData(int level) override;

  private:
    void Buff(BaseUnit* unit);
    void CountBarracks();
    float _hpBonusPercent = 0, _attackBonus = 0, _apsdBonusPercent = 0, _respawnBonus = 0;
    float _hpBaseCache = 0;
    float healthGiven = 0;
    WhileInside _listBuffs;
};

// His blows gather strength for a stomp that hurts, slows and silences.
class GaleSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<GaleSkill3>& t) { t.Base<BaseSkillHero>(); }
    void SetData(int level) override;
    using BaseSkillHero::PlaySkill;
    void PlaySkill() override;
    void HandleTriggerEvent(std::string_view name) override;
    bool IsMaxStack() const { return _stackCurrent >= _stack; }

  private:
    void SetStackCurrent(float value);
    void HandleOnDealDamage(const Hit& hit);
    void Stomp(BaseUnit* unit);
    float _stack = 0, _healthPercent = 0, _slowPercent = 0, _timeExpire = 0;
    float _stackCurrent = 0;
};
