// What the shooters of the Copper Sands can do.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "data/names/animation_names.h"

// The bombardier's burning shell.
class BombardierSkill0 final : public AnimatedSkill {
  public:
    static void Describe(Type<BombardierSkill0>& t);
    BombardierSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}
    int myBulletSkill = 0;

  private:
    Number damage = data.value, burnTime = data.time;
    Share burnPart{data.ratio};
    void OnHit() override;
};

// The nomad's shot bursts into five, and where the last one lands the road is sticky.
class SlingNomadSkill0 final : public AnimatedSkill {
  public:
    SlingNomadSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}

  private:
    Number damage = data.value, slowPercent = data.ratio, slowTime = data.time;
    void OnHit() override;
    void OnFlyFinish(Vec2 point);
    void ApplySlow(Vec2);
    LifeRef<BaseUnit> aimedAt;  // by the pips
};
