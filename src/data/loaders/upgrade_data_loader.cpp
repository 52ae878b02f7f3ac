// The trees of upgrades that last: of towers and heroes, of god powers, and the purple ones.
#include "data/data_storage.h"
#include "data/records/power_items.h"

class UpgradeDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        constexpr int kTrees = 5;  // four towers and the heroes: the dragon has none
        load.Core([&] {
            load.Into<LocalDataType::TowerUpgradeStar>().Rows("upgrade/tower_upgrade_star_require");
            load.Into<LocalDataType::TowerUpgrade>().FirstRows("upgrade/tower_upgrade_stats", kTrees);
            load.Into<LocalDataType::PowerUpUpgradeStar>().Rows("upgrade/power_up_upgrade_star_require");
            ReadPowerUpUpgradeStats(load, LocalDataType::PowerUpJupiterUpgradeStat, PowerType::Jupiter);
            ReadPowerUpUpgradeStats(load, LocalDataType::PowerUpGlaciaUpgradeStat, PowerType::Glacia);
            ReadPowerUpUpgradeStats(load, LocalDataType::PowerUpSolUpgradeStat, PowerType::Sol);
            ReadPowerUpUpgradeStats(load, LocalDataType::PowerUpAsuraUpgradeStat, PowerType::Asura);
            ReadPowerUpUpgradeStats(load, LocalDataType::PowerUpNyxUpgradeStat, PowerType::Nyx);
            load.Into<LocalDataType::TowerUpgradePurpleStar>().Rows(
                "upgrade/tower_upgrade_star_purple_require");
            load.Into<LocalDataType::UpgradeStarPurple>().FirstRows("upgrade/tower_upgrade_purple_stats",
                                                                    kTrees);
        });
    }

    static void ReadPowerUpUpgradeStats(TableLoad& load, LocalDataType kind, PowerType power) {
        auto upgrades = load.Into<PowerUpUpgradeData>(kind);
        const std::string path =
            TableLoad::Numbered("upgrade/power_up_upgrade_stats", static_cast<int>(power));
        upgrades.Add(PowerUpUpgradeData::ReadTable(load.Read(path), power));
    }
};
DATA_LOADER(UpgradeDataLoader, LoadOrder::Own);
