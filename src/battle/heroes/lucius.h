// Lucius, the all-round fighter: he blocks, strikes from the sky at a chosen place, sends shockwaves, and
// makes everybody around him stronger after enough victories.
#pragma once
#include "battle/effects/while_inside.h"
#include "battle/heroes/base_hero.h"

class Lucius final : public BaseHero {
  public:
    static void Describe(Type<Lucius>& t) { t.Base<BaseHero>(); }
    static constexpr float RANGED_BULLET_FLY_DURATION = 0.5f;
    Vec2 FirePoint() const { return Position() + Vec2{IsFlip() ? 0.12f : -0.12f, 0.5f}; }
    int GetSpearId() const;
    void HeroAttack() override;
    void AttackRange() override;
    std::string_view GetAnimationName(AnimationType type) override;

  private:
    LifeRef<BaseUnit> _targetRange;  // of the throw that has begun
};

// The player's: a spear falls from the sky and strikes the weak twice as hard.
class LuciusSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill0>& t);
    Ref<SceneObject> strike;  // the falling spear
    Sound audioClip;
    void SetData(int level) override;
    using BaseSkillHero::PlaySkill;
    void PlaySkill(Vec2 position, const std::vector<BaseUnit*>& targets) override;
    void HandleTriggerEvent(std::string_view name) override;
    SkillButtonData GetSkillButtonData() override { return OneCharge(); }
    int GetExplodeEffectId() const;

  private:
    void ShowExplosion();
    void HandleInRangeCollider(BaseUnit* unit);
    Vec2 damagePosition;
    float attackDamage = 0, bonusAttackPercent = 0, region = 0;
    float slowPercent = 0, slowTime = 0, hpDoubleDamagePercent = 0;
};

// Sometimes a blow becomes a shockwave, as strong as the blow before it and more.
class LuciusSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill1>& t) { t.Base<BaseSkillHero>(); }
    void SetData(int level) override;
    bool CheckCondition() override;
    using BaseSkillHero::PlaySkill;
    void PlaySkill() override;
    void HandleTriggerEvent(std::string_view name) override;

  private:
    void HandleOnDealDamage(const Hit& hit);
    float ratio = 0, damage = 0, bonusAttackPercent = 0, region = 0;
    float damageAttackNormal = 0;  // what his last blow has done
    Vec2 position;
};

// Healthy he strikes faster, wounded he heals with his blows.
class LuciusSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill2>& t) { t.Base<BaseSkillHero>(); }
    void SetData(int level) override;

  private:
    void HandleOnHeroInit();
    bool IsHealthy() const { return myHero->HealthPercent() >= hpPercent; }
    void HandleOnHeroBeginAttack();
    void CalculateBonus();
    float GetAspdBonus() const;
    float GetLifestealBonus() const;
    float hpPercent = 0, attackSpeedPercent = 0, attackPerAttackSpeed = 0;
    float lifestealPercent = 0, hpPerLifestealPercent = 0;
    bool isBonusAttackSpeed = false;
};

// Counts the enemies that fall near him; enough of them give courage to everybody until he falls himself.
class LuciusSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill3>& t);
    static constexpr float kAuraRadius = 10;  // around the middle of the map
    Ref<RangeUnit> rangeUnit;
    void SetData(int level) override;
    float StackCurrent() const { return stackCurrent; }

  private:
    void SetStackCurrent(float value);
    void HandleHeroDie(const Hit& hit);
    void HandleEnemyOutRange(BaseUnit* unit);
    void CalculateStats();
    void HandleInRangeCollider(BaseUnit* unit);
    float stack = 0, attackIncrease = 0, resistanceIncrease = 0, armorIncrease = 0, stackRange = 0;
    float stackCurrent = 0;
    bool _isBuff = false;
    WhileInside courage;
};
