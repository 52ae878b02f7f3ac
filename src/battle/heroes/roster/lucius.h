// Lucius, the all-round fighter: he blocks, strikes from the sky at a chosen place, sends shockwaves, and
// makes everybody around him stronger after enough victories.
#pragma once
#include "battle/effects/while_inside.h"
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Lucius final : public BaseHero {
  public:
    static void Describe(Type<Lucius>& t) { t.Base<BaseHero>(); }

  private:
    void PrepareShot(Shot& shot) override;
};

// The player's: a spear falls from the sky and strikes the weak twice as hard.
class LuciusSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill0>& t);
    LuciusSkill0()
        : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL1_NAME, .sound = 0}) {}
    Ref<SceneObject> strike;          // the falling spear
    std::vector<int> explodeEffects;  // by skin
    int GetExplodeEffectId() const { return myHero->BySkin(explodeEffects); }

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void OnBroken() override { strike->SetActive(false); }
    void ShowExplosion();
    void HandleInRangeCollider(BaseUnit* unit);
    float attackDamage = 0, bonusAttackPercent = 0, region = 0;
    float slowShare = 0, slowTime = 0, hpDoubleDamagePercent = 0;
};

// Sometimes a blow becomes a shockwave, as strong as the blow before it and more.
class LuciusSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill1>& t) { t.Base<BaseSkillHero>(); }
    LuciusSkill1()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE1_NAME, .event = Anim::SKILL2_NAME, .sound = 1}) {}
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void HandleOnDealDamage(const Hit& hit);
    float ratio = 0, damage = 0, bonusAttackPercent = 0, region = 0;
    float lastBlow = 0;  // what his last blow has done
};

// Healthy he strikes faster, wounded he heals with his blows.
class LuciusSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill2>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void GiveBonusSoon();
    bool IsHealthy() const { return myHero->HealthPercent() >= hpPercent; }
    void HandleOnHeroBeginAttack();
    void HandleOnDealDamage(const Hit& hit);
    void GiveBonus();
    float GetAspdBonus() const;
    float GetLifeStealBonus() const;
    float hpPercent = 0, attackSpeedPercent = 0, attackPerAttackSpeed = 0;
    float lifeStealPercent = 0, hpPerLifeStealPercent = 0;
    bool isBonusAttackSpeed = false;
};

// Counts the enemies that fall near him; enough of them give courage to everybody until he falls himself.
class LuciusSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<LuciusSkill3>& t);
    static constexpr float kAuraRadius = 10;  // around the middle of the map
    Ref<RangeCircle> rangeCircle;

  private:
    void ReadLevel() override;
    void SetStackCurrent(float value);
    void HandleHeroDie(const Hit& hit);
    void HandleEnemyOutRange(BaseUnit* unit);
    void OpenCourage();
    void HandleInRangeCollider(BaseUnit* unit);
    float stack = 0, attackIncrease = 0, resistanceIncrease = 0, armorIncrease = 0;
    float stackCurrent = 0;
    bool _isBuff = false;
    WhileInside courage;

  public:
    // ---- nobody calls these at present ----
    float StackCurrent() const { return stackCurrent; }
};
