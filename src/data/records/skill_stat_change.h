// Skills whose bonus depends on another stat of the hero: so much attack speed for every 100 damage. None of
// the present skills uses one.
#pragma once
#include <tuple>

#include "data/names/columns.h"
#include "data/records/units.h"

// What grows, by which columns of the skill's table, and with what.
struct StatChangeRule {
    std::string_view bonus;
    bool isPercent = false;
    std::string_view measure = {};            // the bonus counts once for each so many of
    float UnitStats::*source = nullptr;       // this stat; always once without one
    bool isWhole = false;                     // only full measures count
    std::vector<float UnitStats::*> targets;  // all grow alike
    bool keepsLayer = false;  // its layer is not made anew: the change takes the place of the one before
};
inline const StatChangeRule AttackSpeedChangeBaseOnRangedDamage{
    "attack_speed_bonus_percent_from_attack_ranger",
    false,
    "number_attack_for_bonus_attack_speed",
    &UnitStats::maxRangedDamage,
    true,
    {&UnitStats::attackTime}};
inline const StatChangeRule AttackSpeedChangeBaseOnSkillLevel{.bonus = Column::ATTACK_SPEED,
                                                              .targets = {&UnitStats::attackTime}};
inline const StatChangeRule CritChanceChangeBaseOnTotalMaxRangerAttack{
    "crit_chance_bonus_from_atk", true,  "number_atk_for_bonus_crit_chance",
    &UnitStats::maxRangedDamage,  false, {&UnitStats::critChance}};
inline const StatChangeRule CriticalChangeBaseOnSkillLevel{.bonus = "crit_chance",
                                                           .targets = {&UnitStats::critChance}};
inline const StatChangeRule DamageChangeBaseOnTotalResistance{
    "atk_bonus_from_magic_res",
    false,
    "number_magic_res_for_bonus_atk",
    &UnitStats::resistance,
    false,
    {&UnitStats::minDamage, &UnitStats::maxDamage, &UnitStats::minRangedDamage, &UnitStats::maxRangedDamage},
    true};

class SkillStatChange {
  public:
    SkillStatChange(const StatChangeRule& rule, const UnitSkillData& table) : rule(rule), table(table) {}

    // `level` counts from 1; nothing below it.
    float GetChange(const UnitStats& total, int level) const;
    // Adds the change to a layer of the hero's stats; in a battle it starts from there.
    void CalculateLayer(const UnitStats& total, UnitStats& skillStats, int level);
    // Puts the change in the place of the one before, so that calling it again adds nothing.
    void Calculate(UnitStats& unit, int level);
    // The same for a hero in battle.
    template <class Unit>
    void Calculate(Unit& unit, int level) {
        auto changed = [](auto& of) {
            return std::tie(of.attackTime, of.critChance, of.minDamage, of.maxDamage, of.minRangedDamage,
                            of.maxRangedDamage);
        };
        UnitStats stats;
        changed(stats) = changed(unit);
        stats.resistance = unit.resistance;
        Calculate(stats, level);
        changed(unit) = changed(stats);
    }

  private:
    void Add(UnitStats& stats, float value) const;

    const StatChangeRule& rule;
    const UnitSkillData& table;
    float change = 0;
    float changeInit = 0;

  public:
    // ---- nobody calls these at present ----
    void ResetChange() { change = changeInit; }
};
