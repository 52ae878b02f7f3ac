// The rewards for visiting the game's pages.
#include "data/data_storage.h"
#include "data/records/social.h"

class SocialDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override { load.Into<LocalDataType::Facebook>().Rows("social/facebook"); }
};
DATA_LOADER(SocialDataLoader, LoadOrder::Own);
