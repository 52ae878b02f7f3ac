/*
 * Answers for one upgrade tree whether some purchase is affordable, by picking the tree's record,
 * table and star balance and then searching the rows for the first item that stars and rubies can
 * both pay for.
 */
#include "player/due_upgrades.h"

#include "data/base_data.h"
#include "player/base_user.h"

bool CanUpgrade(StarType tree) {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    const Money& money = BaseUser::Instance().MoneyData;
    const auto& costs = Settings<UpgradeSettings>();
    const auto [upgrades, table, stars] =
        tree == StarType::NORMAL ? std::tuple(&info.TowerUpgrades, TableKind::TowerUpgradeStar, money.Star())
        : tree == StarType::HARD
            ? std::tuple(&info.PowerUpUpgrades, TableKind::PowerUpUpgradeStar, money.NightmareStar())
            : std::tuple(&info.TowerUpgradesPurple, TableKind::TowerUpgradePurpleStar, money.HellStar());
    // The shorter of the table and the saved list, so that a row new to the table does not index
    // past the list.
    const int rows = std::min(BaseData::Instance().CountTableRows(table), static_cast<int>(upgrades->size()));
    for (int row = 0; row < rows; ++row) {
        const Upgrade& upgrade = (*upgrades)[static_cast<size_t>(row)];
        // Those that are open, and the next one.
        for (int item = 0; item <= upgrade.level && item < ConfigStatics::UPGRADE_MAX_NUMBER; ++item) {
            // The star price goes by the level reached, the ruby price by the one being bought: at
            // level 2 these are 2 and 3.
            const int level = upgrade.GetItemLevel(item);
            if (level < ConfigStatics::UPGRADE_MAX_LEVEL && stars >= costs.GetStar(tree, item, level) &&
                money.Ruby() >= costs.GetCost(tree, level + 1))
                return true;
        }
    }
    return false;
}
