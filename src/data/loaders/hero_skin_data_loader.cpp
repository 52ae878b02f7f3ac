// The looks of heroes: what each gives, and what it costs.
#include "data/data_storage.h"
#include "data/names/columns.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"

class HeroSkinDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::HERO_SKIN>().Rows("hero_skin/hero_skin_data");
        load.Into<TableKind::UNLOCK_HERO_SKIN>()
            .GroupedBy("hero_skin/hero_skin_unlock", Column::ITEM_ID)
            .OfType(ItemType::ShopSkinBundle);
    }
};
DATA_LOADER(HeroSkinDataLoader, LoadOrder::Own);
