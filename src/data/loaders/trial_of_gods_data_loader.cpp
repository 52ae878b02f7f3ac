// The tables of the trial of gods.
#include "data/data_storage.h"
#include "data/records/gift_tables.h"
#include "data/records/gods.h"
#include "data/records/trial_of_gods.h"

class TrialOfGodsDataLoader final : public DataLoader {
    using Table = TableKind;

    void LoadData(TableLoad& load) override {
        load.Into<Table::TrialOfGodsConfig>().OneRecord("trial_of_gods/trial_of_gods_config");
        load.Into<Table::TrialOfGodsRewardConfig>().Rows("trial_of_gods/reward_config");
        // The second argument names the column by which rows belong together, so one record can
        // span several rows. The two tables below do the same by rank and by index.
        load.Into<Table::TrialOfGodsChestReward>().GroupedBy("trial_of_gods/chest_reward_config",
                                                             "type_chest");
        load.Into<Table::TrialOfGodsRankingGift>().GroupedBy("trial_of_gods/leaderboard_gift", "rank");
        load.Into<Table::TrialOfGodExchange>().GroupedBy("trial_of_gods/exchange_reward", "index");
        ReadToGBundle(load);
    }

    static void ReadToGBundle(TableLoad& load) {
        using enum ItemType;
        // Bundles have no type column named here: their types come from the list below by
        // position, so its order has to agree with the order in the table.
        load.Into<Table::TrialOfGodBundle>()
            .GroupedByPosition("trial_of_gods/bundle")
            .TypesByPosition({ToGBundle1, ToGBundle2, ToGBundle3, ToGBundle4}, 1);
    }
};
DATA_LOADER(TrialOfGodsDataLoader, LoadOrder::Own);
