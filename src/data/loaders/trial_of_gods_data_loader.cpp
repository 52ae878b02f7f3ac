// The tables of the trial of gods.
#include "data/data_storage.h"
#include "data/records/gods.h"

class TrialOfGodsDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<LocalDataType::TrialOfGodsConfig>().Whole("trial_of_gods/trial_of_gods_config");
    }
};
DATA_LOADER(TrialOfGodsDataLoader, LoadOrder::Own);
