// The trees of upgrades that last: of towers and heroes, of god powers, and the purple ones.
#include "data/data_storage.h"
#include "data/records/power_items.h"

class UpgradeDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        constexpr int kTrees = 5;  // four towers and the heroes: the dragon has none
        load.ReadRequired([&] {
            load.Into<TableKind::TowerUpgradeStar>().Rows("upgrade/tower_upgrade_star_require");
            // The same count is passed for the purple trees below, so both sets change together
            // when a tree is added.
            load.Into<TableKind::TowerUpgrade>().FirstRows("upgrade/tower_upgrade_stats", kTrees);
            load.Into<TableKind::PowerUpUpgradeStar>().Rows("upgrade/power_up_upgrade_star_require");
            // The five powers share one reader; kind and power must name the same god in each
            // call, as nothing compares them.
            ReadPowerUpUpgradeStats(load, TableKind::PowerUpJupiterUpgradeStat, PowerType::Jupiter);
            ReadPowerUpUpgradeStats(load, TableKind::PowerUpGlaciaUpgradeStat, PowerType::Glacia);
            ReadPowerUpUpgradeStats(load, TableKind::PowerUpSolUpgradeStat, PowerType::Sol);
            ReadPowerUpUpgradeStats(load, TableKind::PowerUpAsuraUpgradeStat, PowerType::Asura);
            ReadPowerUpUpgradeStats(load, TableKind::PowerUpNyxUpgradeStat, PowerType::Nyx);
            load.Into<TableKind::TowerUpgradePurpleStar>().Rows("upgrade/tower_upgrade_star_purple_require");
            load.Into<TableKind::UpgradeStarPurple>().FirstRows("upgrade/tower_upgrade_purple_stats", kTrees);
        });
    }

    static void ReadPowerUpUpgradeStats(TableLoad& load, TableKind kind, PowerType power) {
        // The kind is known only as an argument here, so the record type has to be spelled out.
        auto upgrades = load.Into<PowerUpUpgradeData>(kind);
        // The number in the path is the value of the enum, so a change in the order of PowerType
        // would make a power read the table of another.
        const std::string path =
            TableLoad::Numbered("upgrade/power_up_upgrade_stats", static_cast<int>(power));
        // ReadTable gets the power too, since the records are built for it.
        upgrades.Add(PowerUpUpgradeData::ReadTable(load.Read(path), power));
    }
};
DATA_LOADER(UpgradeDataLoader, LoadOrder::Own);
