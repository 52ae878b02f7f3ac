// Asura, god of war: he walks up to his guests, slams the ground, and is crosser with every bar that he
// loses.
#pragma once
#include "battle/enemies/gods/base_god.h"
#include "data/names/animation_names.h"

class AsuraGod final : public BaseGod {
  public:
    AsuraGod() { arrivesAfter = 0.22f, shakesFor = 0.7f; }
};

// A slam that hurts the more, the better its victim is guarded against magic.
class AsuraGodSkill0 final : public GodSkill {
  public:
    AsuraGodSkill0() : GodSkill(Anim::SKILL1_NAME, 0) {}

  private:
    Number damage = data.value;
    Share resistancePart{data.ratio};
    float Reach() const override { return data.region; }
    void OnHit() override;
    void DealDamage(BaseUnit* unit);
};

// A leap that stuns everybody around.
class AsuraGodSkill1 final : public GodSkill {
  public:
    AsuraGodSkill1() : GodSkill(Anim::SKILL2_NAME, 0) {}

  private:
    Number damage = data.value, stunTime = data.time;
    Share blowPart{data.ratio};
    float Reach() const override { return data.region; }
    void OnHit() override;
    void DealDamage(BaseUnit* unit);
};

// His war cry: harder blows for a while, and more critical ones.
class AsuraGodSkill2 final : public GodSkill {
  public:
    AsuraGodSkill2()
        : GodSkill({.animation = Anim::SKILL3_NAME,
                    .hitAfter = 0,
                    .sound = 0,
                    .first = FirstCast::AFTER_START_BATTLE}) {}

  private:
    Share strength{data.ratio}, critChance{data.ratio1};
    Number furyTime = data.time;
    void OnHit() override { AddBuff(); }
    void AddBuff();
};

// His rage grows with each bar.
class AsuraGodSkill3 final : public GodPassiveSkill {
  public:
    AsuraGodSkill3();

  private:
    Share growth{data.ratio};
    void OnBarEmptied() override;
};
