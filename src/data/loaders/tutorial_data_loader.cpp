// The steps of the tutorial.
#include "data/data_storage.h"
#include "data/records/tutorial.h"

class TutorialDataLoader final : public DataLoader {
    // Without them no lesson would count as done, however far the player has come.
    void LoadData(TableLoad& load) override {
        load.ReadRequired([&] { load.Into<TableKind::TUTORIAL_CONFIG>().Rows("tutorial/tutorial_config"); });
    }
};
DATA_LOADER(TutorialDataLoader, LoadOrder::Own);
