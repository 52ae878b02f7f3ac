// The battles in which a hero can be tried.
#include "data/data_storage.h"
#include "data/records/heroes.h"

class TrialHeroDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::TrialHero>().Rows("trial_hero/trial_hero");
    }
};
DATA_LOADER(TrialHeroDataLoader, LoadOrder::Own);
