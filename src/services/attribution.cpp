/*
 * Binds the trackers' keys and tokens to the names under which they are described, and picks the
 * app id for the running platform and edition. Nothing here sends anything.
 */
#include "services/attribution.h"

#include "framework/device/device.h"
#include "framework/device/social_links.h"

REGISTER_COMPONENT(AppsFlyerAnalytics);

void AppsFlyerAnalytics::Describe(Type<AppsFlyerAnalytics>& t) {
    t.Base<Component>();
    t.Field("devKey", &AppsFlyerAnalytics::devKey);
    t.Field("androidAppId", &AppsFlyerAnalytics::androidAppId);
    t.Field("premiumAndroidAppId", &AppsFlyerAnalytics::premiumAndroidAppId);
    t.Field("iosAppId", &AppsFlyerAnalytics::iosAppId);
    t.Field("iosPremiumAppId", &AppsFlyerAnalytics::iosPremiumAppId);
}

const std::string& AppsFlyerAnalytics::AppId() const {
    if (DeviceUtils::IsIOS()) return SocialUtils::IsPremium() ? iosPremiumAppId : iosAppId;
    // The fallback is androidAppId: a platform that is neither iOS nor Android gets it even in the
    // premium edition. The reference points into this component and lives no longer than it.
    return DeviceUtils::IsAndroid() && SocialUtils::IsPremium() ? premiumAndroidAppId : androidAppId;
}

void AdjustKey::Describe(Type<AdjustKey>& t) {
    t.Field("AdJustFirstOpen", &AdjustKey::AdJustFirstOpen);
    t.Field("AdjustNRU", &AdjustKey::AdjustNRU);
    t.Field("AdJustPurchase", &AdjustKey::AdJustPurchase);
    t.Field("AdJustPurchasePackage", &AdjustKey::AdJustPurchasePackage);
    t.Field("AdJustShowPackage", &AdjustKey::AdJustShowPackage);
    t.Field("AdJustWinLevel", &AdjustKey::AdJustWinLevel);
    t.Field("AdJustLoseLevel", &AdjustKey::AdJustLoseLevel);
}
