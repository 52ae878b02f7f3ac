// The tables of the colosseum. The enemies of its stages come with the maps.
#include "data/data_storage.h"
#include "data/records/colosseum.h"

class ColosseumDataLoader final : public DataLoader {
    using Table = TableKind;

    // Each statement's builder is a temporary that registers its kind at the semicolon, so a fault
    // in one table empties that kind and leaves the others as they are.
    void LoadData(TableLoad& load) override {
        load.Into<Table::ColosseumGift>().GroupedBy("colosseum/gift", "stage_id");
        load.Into<Table::ColosseumRankingGift>().GroupedBy("colosseum/leaderboard_gift", "rank");
        load.Into<Table::ColosseumPassReward>().GroupedBy("colosseum/pass_rewards", "stage_id");
        load.Into<Table::ColosseumPass1Reward>().GroupedBy("colosseum/pass_1_rewards", "stage_id");
        load.Into<Table::ColosseumExchange>().GroupedBy("colosseum/exchange", "index");
        // Rows are read over one another into a single record, so a later row wins where both fill
        // a field.
        load.Into<Table::ColosseumConfig>().OneRecord("colosseum/config");
        LoadDataFlashSale(load);
    }

    static void LoadDataFlashSale(TableLoad& load) {
        // The range is compared by number, 195 to 202, and only the first match in each bundle
        // goes; a bundle without one keeps all its items.
        load.Into<Table::FlashSaleModeColosseum>()
            .GroupedBy("colosseum/flash_sale", "index")
            .DropFirstItem(ItemType::FlashSaleColosseumModeBundle1, ItemType::FlashSaleColosseumModeBundle8);
    }
};
DATA_LOADER(ColosseumDataLoader, LoadOrder::Own);
