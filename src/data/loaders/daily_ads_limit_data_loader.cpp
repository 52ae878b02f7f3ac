// How many videos a day each place offers.
#include "data/data_storage.h"
#include "data/records/social.h"

class DailyAdsLimitDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::DAILY_ADS_LIMIT_DATA>().Rows("ads/daily_limit");
    }
};
DATA_LOADER(DailyAdsLimitDataLoader, LoadOrder::Own);
