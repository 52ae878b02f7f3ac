// The troops that the skills of towers call to their help.
#include "data/data_storage.h"
#include "data/records/units.h"

class SupportDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::SupportArcher>()
            .Rows("support/support_archer")
            .ForEachRecord([](BaseUnitData& archer, int) { archer.id = 0; });
        load.Into<TableKind::SupportBarrack>().Rows("support/support_barrack");
    }
};
DATA_LOADER(SupportDataLoader, LoadOrder::Own);
