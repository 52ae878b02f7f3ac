// The tables of live events.
#include "data/data_storage.h"
#include "data/records/heroes.h"

class EventDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<LocalDataType::MEMEBERSHIP_BENEFIT>().Rows("event/memebership_benefit_data");
    }
};
DATA_LOADER(EventDataLoader, LoadOrder::Own);
