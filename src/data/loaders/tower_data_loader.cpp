// The five towers: a row for each of the levels 0 to 3, then one for each branch.
#include "data/data_storage.h"
#include "data/records/units.h"

// One reader serves all five tables; a call differs only in the tower and the path.
class TowerDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.ReadRequired([&] {
            ReadTowerData(load, TowerType::Archer, "tower/archer_tower");
            ReadTowerData(load, TowerType::Barrack, "tower/barrack_tower");
            ReadTowerData(load, TowerType::Mage, "tower/mage_tower");
            ReadTowerData(load, TowerType::Golem, "tower/golem_tower");
            ReadTowerData(load, TowerType::Dragon, "tower/dragon_tower");
        });
    }

    static void ReadTowerData(TableLoad& load, TowerType tower, std::string_view path) {
        load.Into<BaseTowerData>(GetTowerDataType(tower))
            .Rows(path)
            .ForEachRecord([&](BaseTowerData& stage, int row) {
                // The tower passed in decides the id, not the row.
                stage.id = static_cast<int>(tower);
                // Rows 0 to 5 give levels 0, 1, 2, 3, 3, 3. Rows 4 and 5 become branches 1 and 2
                // by row - 3, so rows must not be reordered.
                stage.level = std::min(row, 3);
                if (row == 4 || row == 5) stage.branch = row - 3;
            });
    }
};
DATA_LOADER(TowerDataLoader, LoadOrder::Own);
