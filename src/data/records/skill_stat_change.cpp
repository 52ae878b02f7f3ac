/*
 * Works out how much a skill adds to a hero's stats under a StatChangeRule. Both entry points take
 * the amount from GetChange and remember it, so that a later call can take it back.
 */
#include "data/records/skill_stat_change.h"

#include <cmath>

float SkillStatChange::GetChange(const UnitStats& total, int level) const {
    if (level < 1) return 0;
    const float bonus = table.GetParam(rule.bonus, level - 1, rule.isPercent);
    if (!rule.source) return bonus;
    const float measure = table.GetParam(rule.measure, level - 1);
    if (measure <= 0) return 0;
    const float times = total.*rule.source / measure;
    // 250 damage at a measure of 100 and a bonus of 2 gives 4 when whole, 5 otherwise.
    return (rule.isWhole ? std::trunc(times) : times) * bonus;
}

void SkillStatChange::Add(UnitStats& stats, float value) const {
    for (float UnitStats::*target : rule.targets) stats.*target += value;
}

void SkillStatChange::CalculateLayer(const UnitStats& total, UnitStats& skillStats, int level) {
    if (level < 1) return;
    // A layer that is kept still holds the earlier amount.
    if (rule.keepsLayer) Add(skillStats, -changeInit);
    change = changeInit = GetChange(total, level);
    Add(skillStats, change);
}

void SkillStatChange::Calculate(UnitStats& unit, int level) {
    if (level < 1) return;
    // The stat that it depends on is never one that it changes.
    const float next = GetChange(unit, level);
    Add(unit, -change);
    Add(unit, change = next);
}
