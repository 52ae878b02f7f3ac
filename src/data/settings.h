// Settings that are more than tables: content/settings/NAME.json, read when they are first asked for.
//
//     Settings<BattleSettings>().GetNumberMultiplierReward(0)
#pragma once
#include "data/game_mode.h"
#include "data/item.h"

// What is wrong with the file is written to the log; the rest of it counts all the same.
void ReadSettings(std::string_view name, const TypeInfo& type, void* settings);

template <Described T>
const T& Settings() {
    static const T settings = [] {
        T read;
        ReadSettings(T::Name, TypeOf<T>(), &read);
        return read;
    }();
    return settings;
}

// The trees of upgrades: those of towers and heroes, of god powers, and the purple ones.
ENUM(StarType, NORMAL, HARD, CHALLENGE)

// What an upgrade costs, and the stars that it needs.
struct UpgradeSettings {
    static constexpr std::string_view Name = "upgrade";
    struct ListListCondition {
        std::vector<int> Conditions;
        static void Describe(Type<ListListCondition>& t) {
            t.Field("Conditions", &ListListCondition::Conditions);
        }
    };
    std::vector<int> towersCost, powersCost, purpleCost;
    std::vector<ListListCondition> towerConditions, powerConditions, purpleConditions;

    // A level beyond the list costs as much as its last one.
    int GetCost(StarType starType, int level) const;
    // How many stars it asks for.
    int GetStar(StarType starType, int level, int itemLevel) const;
    static void Describe(Type<UpgradeSettings>& t);
};

struct BattleSettings {
    static constexpr std::string_view Name = "game_play";
    std::vector<int> numberMultiplierReward;  // for a video after a battle, by the number watched before
    std::vector<GiftItem> dailyDungeonTopazRewards;

    int GetNumberMultiplierReward(int index) const;
    GiftItem GetDailyDungeonTopazReward(DifficultyType difficulty) const;
    static void Describe(Type<BattleSettings>& t);
};

// The wheel of fortune.
struct SpinSettings {
    static constexpr std::string_view Name = "ad_gift_config";
    int limitWatchAds = 0;  // spins a day
    std::vector<GiftItem> gifts;
    std::vector<float> dropRate;  // how likely each gift is
    static void Describe(Type<SpinSettings>& t);
};

// Skills that cast themselves, for rent.
struct AutoSkillSettings {
    static constexpr std::string_view Name = "auto_skill_config";
    int limitWatchAds = 0;
    int scrollPerWatchAds = 0;
    int64_t timeRentAutoSkill = 0;  // seconds
    static void Describe(Type<AutoSkillSettings>& t);
};
