// The Wolf of the High Table, the last boss: each of his bites fells whoever stops him.
#pragma once
#include "battle/enemies/bosses/high_table_boss_skill.h"
#include "data/names/animation_names.h"

class Wolf final : public BaseEnemy {
  public:
    static void Describe(Type<Wolf>& t);
    Vec2 blockerPlace;  // where his blockers stand when he faces right

    void Attack() override;
    void RegisterAnimationEvents() override;
    void SetDirection(Vec2 value) override;
    void StopFor(BaseUnit* blocker) override;
    Vec2 GetCombatPoint(const BaseUnit*) const override;
    void PlayAttackSound() override;
    void AskForClips(ClipNeeds& needs) const override;

  private:
    Routine SendBlockerAwayLater(LifeRef<BaseUnit> blocker);
};

// He pounces: everybody who came near while he crouched is hit and stunned.
class WolfSkill0 final : public HighTableBossSkill {
  public:
    WolfSkill0() : HighTableBossSkill(0, {.animation = Anim::SKILL1_NAME, .sound = 0}, "shake") {}
    void PlaySkill() override;

  private:
    Number damage = data.value, stunTime = data.time;
    float Reach() const override { return data.range; }
    void Catch(BaseUnit* unit);
    void OnHit() override;
    std::vector<LifeRef<BaseUnit>> _listTargetAffected;
};

// Every few bites are a meal, which heals him.
class WolfSkill1 final : public PassiveSkill {
  public:
    static void Describe(Type<WolfSkill1>& t);
    int mealEffect = 0;
    void ReadRow(const SkillData& dataSkill) override;

  private:
    Count bitesToMeal{data.value};
    Share healing{data.ratio};
    void CountBite();
    int _countTriggerSkill = 0;  // through all his lives
};

// He howls lightning down on whom he fights, and it leaps to those around him.
class WolfSkill2 final : public HighTableBossSkill {
  public:
    static void Describe(Type<WolfSkill2>& t);
    WolfSkill2() : HighTableBossSkill(2, {.animation = Anim::SKILL3_NAME, .sound = 1}, "shake_1") {}
    int _idEffect = 0;     // the lightning that leaps
    int _effectSkill = 0;  // what is seen at his feet
    Vec2 candlePoint;      // the candle on his back, where the bolt begins, when he faces right

  private:
    Number damage = data.value, leapRange = data.range;
    Share leapDamage{data.ratio};
    Count leaps{data.maxValue};
    void OnHit() override;
};

// Nothing stuns him, and Glacia's frost does not slow him.
class WolfSkill3 final : public PassiveSkill {
  public:
    void ReadRow(const SkillData& dataSkill) override;
};
