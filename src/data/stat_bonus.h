// Bonuses that are more than one number, and how two of them become one.
#pragma once
#include <algorithm>

#include "data/stat_type.h"

// Damage that grows with a stat, or the part of a stat that damage ignores.
struct BonusDamageItem {
    float percent = 0;
    float ratio = 0;
    StatType statType = StatType::NONE;

    // Nothing happens when the other one is about another stat.
    void AddStat(const BonusDamageItem& other, bool isSelectHighRatio) {
        if (other.statType != statType) return;
        percent += other.percent;
        ratio = isSelectHighRatio ? std::max(ratio, other.ratio) : ratio + other.ratio;
    }
};

// Something that holds for a while, such as less damage after a revival.
struct BonusAffectItem {
    float percent = 0;
    float time = 0;

    void AddStat(const BonusAffectItem& other, bool isSelectHighPercent, bool isSelectHighTime) {
        percent = isSelectHighPercent ? std::max(percent, other.percent) : percent + other.percent;
        time = isSelectHighTime ? std::max(time, other.time) : time + other.time;
    }
};

// One line of a list of stats: so much of it, as a number or as a part of what the hero has.
struct StatValueItem {
    float value = 0;
    float ratio = 0;  // a second number; each list says what it means
    bool isRatio = false;
    bool isApplyBase = false;  // the part is taken of the hero's own stats
    StatValueType type = StatValueType::ATTACK_DAMAGE;
    bool isNegative = false;  // the line is a loss

    void AddStatsValue(const StatValueItem& other) { value += other.value; }
    void Sub(const StatValueItem& other) {
        value -= other.value;
        if (value < 0) isNegative = true;
    }
    StatValueItem Minus() const { return {-value, 0, isRatio, isApplyBase, type, true}; }
};
