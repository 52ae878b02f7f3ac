// Items that change the shop's record, and what that record needs of rewards and services.
#include "cloud/game_remote_config.h"
#include "data/names/analytics_names.h"
#include "data/records/shop.h"
#include "player/base_user.h"
#include "rewards/grant.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"

static void GiveFreeChest(Grant& grant) {
    ShopData& shop = BaseUser::Instance().ShopData;
    shop.EndFreeChestWait();
    grant.Save(shop);
}
GRANT(GiveFreeChest, ItemType::RuneResetTimeFree);

static void GiveDaysOfOlderPlan(Grant& grant) {
    ShopData& shop = BaseUser::Instance().ShopData;
    // The quantity of this item is a number of days, not a count. It is reset to 1 once the days
    // are stored, and before logging: 12 sets 12 days left, and the item then stands for one plan.
    shop.SetOlderPlanDaysLeft(grant.item.quantity);
    grant.Save(shop);
    grant.item.quantity = 1;
    grant.LogToAnalytics(1);
}
GRANT(GiveDaysOfOlderPlan, ItemType::Invest);

static void GiveEndOfChampion(Grant& grant) {
    ShopData& shop = BaseUser::Instance().ShopData;
    // Here too the quantity is no amount: it carries the bundle's end, and is stored as it comes.
    shop.SetEndOfChampionBundle(grant.item.quantity);
    grant.Save(shop);
}
GRANT(GiveEndOfChampion, ItemType::TimeEndSaleBundleChampion);

// Its id is a place in the table of these towers.
static void GiveTower(Grant& grant) {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockPurpleTower>(grant.item.id);
    // An id without a row in the table gives nothing, and neither saves nor logs.
    if (!row) return;
    ShopData& shop = BaseUser::Instance().ShopData;
    shop.GivePurpleTower(row->GetUnlockTowerPurpleType());
    shop.QueueSave();
    grant.LogToAnalytics(0);
}
GRANT(GiveTower, ItemType::UnlockTowerPurple);

namespace {

// Holds no state of its own: each answer goes to the config, rewards or analytics at the moment of
// the call.
struct ShopAnswers final : ShopHooks {
    bool IsFlashSaleOn(int promotionId) const override {
        // Each promotion has its own flag, the common prefix followed by its number, so promotion
        // 3 reads the one ending in 3. Where no value is set, the sale is off.
        const std::string flag = GameRemoteConfig::shop_flash_sale + std::to_string(promotionId);
        return GameRemoteConfig::Instance().GetValue(flag, false);
    }
    void GiveSummonedRune(const RuneItem& rune) const override {
        RewardUtils::GiveGifts(rune, false, "rune_summon", std::to_string(rune.id));
    }
    void ReportPurchases(int count, float revenue) const override {
        GameAnalytics::LogProperty(AnalyticsConstants::iap_count, count);
        GameAnalytics::LogProperty(AnalyticsConstants::iap_revenue, revenue);
    }
} surroundings;

}  // namespace
