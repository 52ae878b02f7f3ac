// The tournament's settings, which come from afar, and the tables of its bonus on one stat.
#pragma once
#include <optional>

#include "data/base_data.h"
#include "data/item.h"
#include "data/stat_bonus.h"

// A section that the document lacks is none.
struct TournamentConfig {
    struct Reward {
        int id = 0, type = 0, quantity = 0;
        static void Describe(Type<Reward>& t);
    };
    using Rewards = OrderedMap<int, std::vector<Reward>>;  // by rank
    struct Season {
        Rewards rewards;
        static void Describe(Type<Season>& t);
    };
    struct Player {
        int required_map = 0, max_item_usage = 0, map_to_play = 0;
        static void Describe(Type<Player>& t);
    };
    struct Energy {
        int max = 0, usage_per_play = 0, price = 0;
        static void Describe(Type<Energy>& t);
    };
    struct Score {
        int score_per_second_call_wave_early = 0;
        OrderedMap<int, int> enemy_score;  // for each kill, by the enemy's id
        static void Describe(Type<Score>& t);
    };
    struct GrandReward {
        std::vector<int> rate;
        Rewards rewards;
        static void Describe(Type<GrandReward>& t);
    };

    int version = 0;
    std::vector<int> valid_version;  // of the game
    std::optional<Season> season;
    std::optional<Player> player;
    std::optional<Energy> energy;
    std::optional<Score> score;
    std::optional<GrandReward> grand_reward;
    static void Describe(Type<TournamentConfig>& t);

    // Its text, kept on the device.
    void SaveData() const;
    static std::string GetData();
    // The first map when the one named is not in the game.
    int GetMapId() const;
};

// One level of the bonus on a stat.
struct StatBonusRow {
    int id = 0, quantity = 0;
    StatType statType = StatType::NONE;
    int isPercent = 0, isApplyBase = 0;
    float value = 0;  // as the table has it

    bool IsRatio() const { return isPercent > 0; }
    bool IsApplyBase() const { return isApplyBase > 0; }
    float Value() const { return IsRatio() ? value / 100 : value; }
    StatValueItem GetValue() const;
    static void Describe(Type<StatBonusRow>& t);
};

struct TournamentStatLocalDataService {
    // Nothing at level 0.
    static StatValueItem GetStatValue(StatType statType, int level);
    // None beyond the highest level.
    static std::optional<BaseItem> GetUpgradeStatCost(int levelStatNext);

    // ---- nobody calls these at present ----
    // What it costs to draw other heroes, and another stat.
    static BaseItem GetRollHeroPair();
    static BaseItem GetRollStatPair();
};
TABLE_RECORD(TOURNAMENT_ROLL_HERO_COST, BaseItemData);
TABLE_RECORD(TOURNAMENT_ROLL_STAT_COST, BaseItemData);
TABLE_RECORD(TOURNAMENT_UPGRADE_STAT_COST, BaseItemData);
