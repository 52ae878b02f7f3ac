// What hammers make of each stage of each tower, and the master levels of all its stages together.
#include "data/data_storage.h"
#include "data/records/upgrades.h"

class EnhanceTowerDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        constexpr int kStages = 6;
        constexpr std::pair<TowerType, std::string_view> kTowers[] = {
            {TowerType::Archer, "enhance_tower/data_enhance_archer"},
            {TowerType::Barrack, "enhance_tower/data_enhance_barrack"},
            {TowerType::Mage, "enhance_tower/data_enhance_mage"},
            {TowerType::Golem, "enhance_tower/data_enhance_golem"},
            {TowerType::Dragon, "enhance_tower/data_enhance_dragon"},
        };
        for (const auto& [tower, folder] : kTowers) {
            for (int stage = 0; stage < kStages; ++stage)
                load.Into<EnhanceUnitData>(GetEnhanceType(tower, stage))
                    .GroupedBy(TableLoad::Numbered(folder, stage), "index");
            // This folder holds those of all towers.
            const std::string master =
                TableLoad::Numbered("enhance_tower/data_enhance_archer_master", static_cast<int>(tower));
            load.Into<EnhanceUnitMasterData>(GetEnhanceMasterType(tower)).GroupedBy(master, "index");
        }
    }
};
DATA_LOADER(EnhanceTowerDataLoader, LoadOrder::Own);
