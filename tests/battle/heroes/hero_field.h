// Heroes in a real battle, each with just the skills that a test is about.
#pragma once
#include "battle/battlefield.h"
#include "battle/heroes/base_hero.h"

class HeroField : public Battlefield {
  public:
    // So far from `spot`, with his buttons and without critical hits. Levels count from 1; 0 is not learned.
    BaseHero& Call(HeroType type, std::array<int, 4> levels = {}, Vec2 offset = {}, int skin = 0);
    // One that stands so far from `spot` and hurts nobody.
    BaseEnemy& Foe(Vec2 offset);
    // A place on the road, so far along it from `spot`.
    Vec2 Road(float ahead);
    static void Hurt(BaseUnit& unit, float damage);
    // The hits of that kind on somebody, in their order.
    std::vector<Blow> BlowsOn(const BaseUnit& unit, AttackType type) const;
};

// A hero at `spot` who has learned one skill.
struct Learned {
    HeroField& field;
    BaseHero& hero;
    BaseSkillHero& skill;
    float Number(std::string_view column) const { return skill.skillData->GetParam(column, skill.Level); }
    float Share(std::string_view column) const { return Number(column) / 100; }
};

struct HeroSkillCase {
    int skill;  // 0 is the player's
    std::function<void(const Learned&)> check;
    // Phrases of what the player is told, with the table's {columns} in place of the numbers.
    std::vector<std::string> told;
};
void ExpectTold(const BaseHero& hero, int skill, int level, const std::vector<std::string>& phrases);
// Checks each case at the first and at the last level, in a battle of its own.
void CheckHeroSkills(HeroType type, const std::vector<HeroSkillCase>& cases);

// It has just lost that part of its speed, for so long. The time passes.
void ExpectSlowed(HeroField& field, const BaseUnit& unit, float part, float time);
// How often that holds, of many tries.
float ChanceOf(const std::function<bool()>& holds);
