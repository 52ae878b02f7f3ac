// What the people of Saltwind Shore and their king can do.
#pragma once
#include "battle/effects/leaping_hits.h"
#include "battle/enemies/sweep_skill.h"
#include "data/names/animation_names.h"

// Some of the sentinel's shots leap on.
class EnemySentinelSkill0 final : public PassiveSkill {
  public:
    void ReadRow(const SkillData& dataSkill) override { BaseSkillEnemy::ReadRow(dataSkill), SetReady(false); }
    LeapingHits Shots() const { return {chance, leapDamage, leaps, leapRange}; }

  private:
    Share chance{data.ratio}, leapDamage{data.ratio1};
    Number leaps = data.stack, leapRange = data.range;
};

// The petrel marks the ground under its target. A moment later whoever stands there burns and is slowed.
class StormPetrelSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<StormPetrelSkill0>& t);
    StormPetrelSkill0() : AnimatedSkill({.animation = Anim::SKILL_NAME, .sound = 0}) {}
    float radius = 0;
    int markEffect = 0, fireEffect = 0;
    void PlaySkill() override;

  private:
    Number damage = data.value, interval = data.timePerTime, burnTime = data.time;
    Number slowPercent = data.ratio, slowTime = data.time1;
    void OnHit() override;
    void BurnPlace();
    Vec2 markPlace;  // the middle of the mark
};

// A blow of the reef breaker may be followed by a much harder one.
class ReefBreakerSkill0 final : public AnimatedSkill {
  public:
    ReefBreakerSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;

  private:
    Share chance{data.ratio}, strength{data.ratio1};
    void HandleOnAttack(const Hit& hit);
    void OnHit() override;
    float _damage = 0;  // of that blow
};

// The anchor comes down, and stuns all that it hits or none.
class AnchorGiantSkill0 final : public SweepSkill {
  public:
    AnchorGiantSkill0()
        : SweepSkill({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0, .soundsAtHit = true}) {}

  private:
    Number damage = data.value, stunTime = data.time;
    Share stunChance{data.ratio};
    void OnHit() override;
    void Wound(BaseUnit* unit) override;
    bool stuns = false;
};

// The Wreck King capsizes; no armour helps.
class WreckKingSkill0 final : public SweepSkill {
  public:
    WreckKingSkill0() : SweepSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}

  private:
    Number twiceDamage = data.value;
    void Wound(BaseUnit* unit) override { Attack(unit, twiceDamage * 0.5f, DamageType::DIRECT); }
};

// His bell stuns and hurts.
class WreckKingSkill1 final : public SweepSkill {
  public:
    WreckKingSkill1() : SweepSkill({.animation = Anim::SKILL2_NAME, .sound = 1}) {}

  private:
    Number damage = data.value, stunTime = data.time;
    void Wound(BaseUnit* unit) override;
};
