/*
 * Fills settings objects from their JSON files and answers lookups in them. ReadSettings works on
 * any described type through its TypeInfo, and the Describe methods bind the keys to the members.
 * The lookups tolerate indexes outside their lists: some take the nearest entry, others fall back
 * to 0 or an empty gift.
 */
#include "data/settings.h"

#include <nlohmann/json.hpp>

#include "engine/core/content.h"
#include "engine/core/log.h"

// `settings` must point to an object of exactly the type that `type` describes, as the void
// pointer hides a mismatch. Without a file the object keeps its defaults.
void ReadSettings(std::string_view name, const TypeInfo& type, void* settings) {
    const std::string file = "settings/" + std::string(name) + ".json";
    auto text = Content::Read(file);
    if (!text) return Log::Error(file + " is missing");
    if (!type.FromJson(settings, JsonTree::TryParse(*text)))
        Log::Error(file + " is no JSON, or has a value of the wrong kind");
}

// The entry at `index`, or the nearest one; 0 of an empty list.
static int Nearest(const std::vector<int>& list, int index) {
    // An empty list must leave here, as clamp would otherwise get an upper bound of -1, below its
    // lower one. With {10, 20, 30}, index 5 gives 30 and -2 gives 10.
    if (list.empty()) return 0;
    return list[static_cast<size_t>(std::clamp(index, 0, static_cast<int>(list.size()) - 1))];
}

int UpgradeSettings::GetCost(StarType starType, int level) const {
    switch (starType) {
        case StarType::NORMAL:
            return Nearest(towersCost, level);
        case StarType::HARD:
            return Nearest(powersCost, level);
        case StarType::CHALLENGE:
            return Nearest(purpleCost, level);
    }
    return 0;
}
// The two indexes are treated differently: a `level` without a row asks for no stars, while an
// `itemLevel` beyond its row takes the last entry.
int UpgradeSettings::GetStar(StarType starType, int level, int itemLevel) const {
    const auto* rows = starType == StarType::NORMAL      ? &towerConditions
                       : starType == StarType::HARD      ? &powerConditions
                       : starType == StarType::CHALLENGE ? &purpleConditions
                                                         : nullptr;
    if (!rows || level < 0 || level >= static_cast<int>(rows->size())) return 0;
    return Nearest((*rows)[static_cast<size_t>(level)].Conditions, itemLevel);
}
void UpgradeSettings::Describe(Type<UpgradeSettings>& t) {
    t.Field("towersCost", &UpgradeSettings::towersCost);
    t.Field("powersCost", &UpgradeSettings::powersCost);
    t.Field("purpleCost", &UpgradeSettings::purpleCost);
    t.Field("towerConditions", &UpgradeSettings::towerConditions);
    t.Field("powerConditions", &UpgradeSettings::powerConditions);
    t.Field("purpleConditions", &UpgradeSettings::purpleConditions);
}

// A negative index means the last entry, not the first as in Nearest: with {2, 3, 5}, -1 gives 5
// and 1 gives 3. For an empty list `last` is -1, which Nearest answers with 0.
int BattleSettings::GetNumberMultiplierReward(int index) const {
    const int last = static_cast<int>(numberMultiplierReward.size()) - 1;
    return Nearest(numberMultiplierReward, index < 0 ? last : index);
}
GiftItem BattleSettings::GetDailyDungeonTopazReward(DifficultyType difficulty) const {
    const auto index = static_cast<size_t>(difficulty);
    // A difficulty without an entry gives a default GiftItem rather than the nearest reward.
    return index < dailyDungeonTopazRewards.size() ? dailyDungeonTopazRewards[index] : GiftItem();
}
void BattleSettings::Describe(Type<BattleSettings>& t) {
    t.Field("numberMultiplierReward", &BattleSettings::numberMultiplierReward);
    t.Field("dailyDungeonTopazRewards", &BattleSettings::dailyDungeonTopazRewards);
}

void SpinSettings::Describe(Type<SpinSettings>& t) {
    t.Field("limitWatchAds", &SpinSettings::limitWatchAds);
    t.Field("gifts", &SpinSettings::gifts);
    t.Field("dropRate", &SpinSettings::dropRate);
}

void AutoSkillSettings::Describe(Type<AutoSkillSettings>& t) {
    t.Field("limitWatchAds", &AutoSkillSettings::limitWatchAds);
    t.Field("scrollPerWatchAds", &AutoSkillSettings::scrollPerWatchAds);
    t.Field("timeRentAutoSkill", &AutoSkillSettings::timeRentAutoSkill);
}
