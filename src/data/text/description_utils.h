// How screens put the numbers of skills and units into words.
#pragma once
#include <string>
#include <vector>

#include "data/stat_type.h"

struct DescriptionUtils {
    static std::string GetMoveText(float value);
    // `value` is the time between two attacks.
    static std::string GetAttackSpeedText(float value);
    static std::string GetRangeText(float value);
    // "17.3 - 21.8"
    static std::string GetDamageText(float least, float most);
    // "10/20/30" with the present level marked, or one number when all levels are alike. `level` counts
    // from 1.
    static std::string GetSkillValueDesc(int level, const std::vector<float>& values, bool isPercent);
    // The same for the damage that a skill deals in all, blow by blow.
    static std::string GetSkillDPSDesc(int level, const std::vector<float>& time,
                                       const std::vector<float>& valuePerTime,
                                       const std::vector<float>& timePerTime);
    // "Epic", in its colour.
    static std::string GetRarityText(size_t rarity);
    // What a look adds to a number of its hero.
    static std::string GetBonusText(StatType stat, float value);

    // ---- nobody calls these at present ----
    // "st", "nd", "rd" or "th".
    static std::string OrdinalEnding(float value);
};
