// The five god powers, a table for each.
#include "data/data_storage.h"
#include "data/records/power_items.h"

class PowerUpDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.ReadRequired([&] {
            // Reads one file for each number below PowerType::None, so a power's number is its
            // position; a single fault empties the whole kind.
            load.Into<TableKind::Item>().FirstRows("power_up/power_up_item",
                                                   static_cast<int>(PowerType::None));
        });
    }
};
DATA_LOADER(PowerUpDataLoader, LoadOrder::Own);
