/*
 * Turns the numbers of skills and units into strings for the screens, keeping no state between
 * calls. Words such as fast or long come from limits tested one after another and are looked up
 * through LocalizeUtils, while numbers are laid out by Wording. The two skill methods prepare one
 * number for each level and share JoinLevels, which adds the rich-text tags.
 */
#include "data/text/description_utils.h"

#include <algorithm>

#include "data/names/constants.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/strings.h"

std::string DescriptionUtils::GetMoveText(float value) {
    return LocalizeUtils::GetText(value >= Constants::MOVE_SPEED_FAST     ? LocalizeKey::GAMEPLAY_FAST
                                  : value >= Constants::MOVE_SPEED_MEDIUM ? LocalizeKey::GAMEPLAY_MEDIUM
                                                                          : LocalizeKey::GAMEPLAY_SLOW);
}
// A longer time between attacks means a slower unit, so the largest values are slow here, the
// other way round from GetMoveText. A value equal to a limit gets the slower word.
std::string DescriptionUtils::GetAttackSpeedText(float value) {
    return LocalizeUtils::GetText(value >= Constants::ATK_SPEED_MEDIUM ? LocalizeKey::GAMEPLAY_SLOW
                                  : value >= Constants::ATK_SPEED_FAST ? LocalizeKey::GAMEPLAY_MEDIUM
                                                                       : LocalizeKey::GAMEPLAY_FAST);
}
std::string DescriptionUtils::GetRangeText(float value) {
    return LocalizeUtils::GetText(value >= Constants::RANGE_LONG     ? LocalizeKey::GAMEPLAY_LONG
                                  : value >= Constants::RANGE_MEDIUM ? LocalizeKey::GAMEPLAY_MEDIUM
                                  : value >= Constants::RANGE_SHORT  ? LocalizeKey::GAMEPLAY_SHORT
                                                                     : LocalizeKey::GAMEPLAY_MELEE);
}

// The larger number picks the format for both: 95.4 and 120.2 give "95 - 120", though the first
// alone would keep its decimal.
std::string DescriptionUtils::GetDamageText(float least, float most) {
    return *Wording::Fill(most < 100 ? "{0:0.#} - {1:0.#}" : "{0:0} - {1:0}", {least, most});
}

// The value that counts is red, and larger than the others: not everybody sees red.
static std::string JoinLevels(int level, const std::vector<float>& values) {
    std::vector<std::string> parts;
    for (float value : values) {
        parts.push_back(Wording::Number(value));
        // The size is read after the push, so it is this value's level counted from 1. Level 2 of
        // 10/20/30 marks 20; a level outside the list marks nothing.
        if (static_cast<int>(parts.size()) == level)
            parts.back() = "<size=116%><b><color=red>" + parts.back() + "</color></b></size>";
    }
    return parts.empty() ? "" : "<size=86%>" + Join(parts, "/") + "</size>";
}

std::string DescriptionUtils::GetSkillValueDesc(int level, const std::vector<float>& values, bool isPercent) {
    std::vector<float> shown = values;
    if (isPercent)
        for (float& value : shown) value *= 100;
    // At most the first three values decide whether the levels are alike; min keeps the end inside
    // a shorter list.
    const auto compared = shown.begin() + static_cast<std::ptrdiff_t>(std::min<size_t>(shown.size(), 3));
    const bool isAlike =
        std::all_of(shown.begin(), compared, [&](float value) { return value == shown.front(); });
    return isAlike && !shown.empty() ? Wording::Number(shown.front()) : JoinLevels(level, shown);
}

std::string DescriptionUtils::GetSkillDPSDesc(int level, const std::vector<float>& time,
                                              const std::vector<float>& valuePerTime,
                                              const std::vector<float>& timePerTime) {
    std::vector<float> totals;
    // 20 damage each 0.5 seconds for 6 seconds makes 240. A level without an interval adds 0
    // instead of being left out, so that later levels keep their places for the mark.
    for (size_t i = 0; i < std::min({time.size(), valuePerTime.size(), timePerTime.size()}); ++i)
        totals.push_back(timePerTime[i] > 0 ? valuePerTime[i] * time[i] / timePerTime[i] : 0);
    return JoinLevels(level, totals);
}

std::string DescriptionUtils::OrdinalEnding(float value) {
    // Two digits are kept so that 11 to 13 are caught before the last digit counts: 112 gives
    // "th", 121 gives "st".
    const int last = static_cast<int>(value) % 100;
    if (last >= 11 && last <= 13) return "th";
    return last % 10 == 1 ? "st" : last % 10 == 2 ? "nd" : last % 10 == 3 ? "rd" : "th";
}

std::string DescriptionUtils::GetRarityText(size_t rarity) {
    // The colours that the frames have, darker; white could not be read on the card.
    static constexpr std::pair<std::string_view, std::string_view> kRarities[] = {
        {"{0}", LocalizeKey::default_skin},
        {"<color='#108C00'>{0}</color>", LocalizeKey::rare_skin},
        {"<color='#8200DB'>{0}</color>", LocalizeKey::epic_skin},
        {"<color='#CF6A32'>{0}</color>", LocalizeKey::legend_skin},
        {"<color='#AA0000'>{0}</color>", LocalizeKey::special_skin}};
    // The rarity is a place in the list, so callers must pass 0 to 4 and the rows must stay in
    // that order.
    const auto& [colored, key] = kRarities[rarity];
    return *Wording::Fill(colored, {LocalizeUtils::GetText(key)});
}

// Parts are shown as percents, so 0.25 becomes "+25%". For respawn time and cooldown a positive
// value is a reduction, hence the minus sign.
std::string DescriptionUtils::GetBonusText(StatType stat, float value) {
    switch (stat) {
        case StatType::MOVE_SPEED:
        case StatType::ATTACK_SPEED:
        case StatType::CRIT_RATE:
        case StatType::CRIT_DAMAGE:
        case StatType::LIFE_STEAL:
        case StatType::ATTACK_RANGE:
            return *Wording::Fill("+{0}%", {value * 100});
        case StatType::TIME_RESPAWN:
            return *Wording::Fill("-{0}", {value});
        case StatType::SKILL_COOLDOWN:
            return *Wording::Fill("-{0}%", {value * 100});
        default:
            return *Wording::Fill("+{0}", {value});
    }
}
