/*
 * Picks a period's list of bundles from the settings; one remote flag switches all three periods
 * together, and the caller gets a reference into the settings, not a copy.
 */
#include "events/period_bundles.h"

#include "cloud/game_remote_config.h"
#include "data/event_settings.h"
#include "engine/core/log.h"

const std::vector<ShopItemData>& GetBundles(BundlePeriod period) {
    const auto& s = Settings<EventSettings>();
    const bool isB = GameRemoteConfig::Instance().GetValue(GameRemoteConfig::EventBundle, false);
    Log::Info(std::string("[A/B Test] eventEnable ") + (isB ? "True" : "False"));
    if (period == BundlePeriod::Daily) return isB ? s.bundleDailyABTest : s.bundleDaily;
    if (period == BundlePeriod::Weekly) return isB ? s.bundleWeeklyABTest : s.bundleWeekly;
    return isB ? s.bundleMonthlyABTest : s.bundleMonthly;
}
