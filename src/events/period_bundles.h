// The bundles of the day, the week and the month.
#pragma once
#include "player/events/event_record.h"

// Of the two variants in the settings, the one that the remote settings choose.
const std::vector<ShopItemData>& GetBundles(BundlePeriod period);

// ---- nobody calls these at present ----
inline const std::vector<ShopItemData>& GetBundleDaily() { return GetBundles(BundlePeriod::Daily); }
inline const std::vector<ShopItemData>& GetBundleWeekly() { return GetBundles(BundlePeriod::Weekly); }
inline const std::vector<ShopItemData>& GetBundleMonthly() { return GetBundles(BundlePeriod::Monthly); }
