// Jupiter, god of thunder: his lightning needs no time to fly, and he marks the places where more will fall.
#pragma once
#include "battle/enemies/gods/base_god.h"
#include "data/names/animation_names.h"

class JupiterGod final : public BaseRangedGod {
  public:
    JupiterGod() { arrivesAfter = 0.18f, shakesFor = 1.2f; }
    void AttackRange() override;
};

// Lightning on places that were marked before.
class LightningSkill : public GodSkill {
  protected:
    explicit LightningSkill(std::string_view animation) : GodSkill(animation, 0) {}
    void SpawnWarning(Vec2 place);
    void SpawnLightningAt(Vec2 place);
    virtual void HandleDealDamage(BaseUnit* unit);
    std::vector<Vec2> listDetectPos;  // of this cast

  private:
    Number damage = data.value;
    Share shotPart{data.ratio};
};

// A storm: bolt after bolt, on one or two of his guests and anywhere around him.
class JupiterGodSkill0 final : public LightningSkill {
  public:
    static void Describe(Type<JupiterGodSkill0>& t);
    JupiterGodSkill0() : LightningSkill(Anim::SKILL_NAME) {}
    Ref<RangeCircle> rangeCircle;
    void PlaySkill() override;

  private:
    Number bolts = data.maxValue;
    void ChoosePlaces();
    void OnHit() override { Start(SpawnOneByOne(listDetectPos, true)); }
    Routine SpawnOneByOne(std::vector<Vec2> places, bool strikes);
};

// All the copper plates of his arena are struck at once, and who stands on one is stunned.
class JupiterGodSkill1 final : public LightningSkill {
  public:
    static void Describe(Type<JupiterGodSkill1>& t);
    JupiterGodSkill1() : LightningSkill(Anim::SKILL1_NAME) {}
    int rodEffect = 0;
    void PlaySkill() override;

  private:
    Number stunTime = data.time;
    void OnHit() override { SpawnLightning(); }
    void SpawnLightning();
    void HandleDealDamage(BaseUnit* unit) override;
};

// He charges himself: faster bolts for a while, and some leap on.
class JupiterGodSkill2 final : public GodSkill {
  public:
    JupiterGodSkill2()
        : GodSkill({.animation = Anim::SKILL2_NAME,
                    .hitAfter = 0,
                    .sound = 0,
                    .first = FirstCast::AFTER_START_BATTLE}) {}

  private:
    Number chargeTime = data.time, leaps = data.stack, leapRange = data.range;
    Share haste{data.ratio}, leapChance{data.ratio1}, leapDamage{data.ratio2};
    void OnHit() override { AddBuff(); }
    void AddBuff();
};

// Any of his bolts may stun.
class JupiterGodSkill3 final : public GodPassiveSkill {
  public:
    JupiterGodSkill3();

  private:
    Share stunChance{data.ratio};
    Number stunTime = data.time;
    void HandleDealDamage(BaseUnit* victim) override;
};
