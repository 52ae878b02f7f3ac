// The gifts of the calendar and those for videos.
#include "data/data_storage.h"
#include "data/names/columns.h"
#include "data/records/gift_tables.h"

class DailyGiftDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::DailyGift>().Rows("daily_gift/daily_gift");

        // A gift stands at the place of its kind of video; kinds without one are left blank.
        auto videos = load.Into<TableKind::AdsRewardVideo>();
        CSVReader::ReadByPosition<RewardVideoData>(
            load.Read("daily_gift/reward_video"), Column::id,
            [&](const CsvRow&, int) -> RewardVideoData& { return videos.Add(RewardVideoData()); });
    }
};
DATA_LOADER(DailyGiftDataLoader, LoadOrder::Own);
