// The tables of live events.
#include "data/data_storage.h"
#include "data/records/gift_tables.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"

class EventDataLoader final : public DataLoader {
    // Nothing here is wrapped in ReadRequired, so a fault empties the kind it belongs to but does
    // not keep anybody from playing.
    void LoadData(TableLoad& load) override {
        load.Into<LocalDataType::MEMEBERSHIP_BENEFIT>().Rows("event/memebership_benefit_data");
        // In this table item_id is the place of a bundle among the records, so its rows cannot be
        // renumbered freely.
        load.Into<LocalDataType::MEMEBERSHIP_BUNDLE>()
            .GroupedByPosition("event/membership_bundle")
            .OfType(ItemType::MemberShip);
        load.Into<LocalDataType::GIFT_RANDOM>()
            .GroupedBy("event/gifts_random", "item_id")
            .Each([](RandomItemLocalData& box, int) { box.CalculateRatePercent(); });
    }
};
DATA_LOADER(EventDataLoader, LoadOrder::Own);
