// Where trackers would hear which advert brought a player to the game. None is connected: the game tells
// these hooks what has happened, and it goes no further.
#pragma once
#include "engine/scene/singleton.h"

class AppsFlyerAnalytics final : public SingletonMonoDontDestroy<AppsFlyerAnalytics> {
  public:
    static void Describe(Type<AppsFlyerAnalytics>& t);
    std::string devKey;
    std::string androidAppId, premiumAndroidAppId, iosAppId, iosPremiumAppId;

    static void Init() {}
    static void FirstOpen() {}
    static void AdComplete(std::string_view /*playerId*/, std::string_view /*adType*/,
                           std::string_view /*adLocation*/) {}
    static void CompleteTut(std::string_view /*playerId*/) {}
    static void CompleteStage(std::string_view /*playerId*/, int /*stage*/) {}

    // ---- nobody calls these at present ----
    // That of this platform and edition.
    const std::string& AppId() const;
    // What a tracker would answer.
    static void onConversionDataSuccess(std::string_view) {}
    static void onConversionDataFail(std::string_view) {}
    static void onAppOpenAttribution(std::string_view) {}
    static void onAppOpenAttributionFailure(std::string_view) {}
};

// The tokens by which the second tracker knows the game's events.
struct AdjustKey {
    static constexpr std::string_view Name = "attribution";
    std::string AdJustFirstOpen, AdjustNRU, AdJustPurchase, AdJustPurchasePackage, AdJustShowPackage;
    std::string AdJustWinLevel, AdJustLoseLevel;
    static void Describe(Type<AdjustKey>& t);
};

struct AdjustUtils {
    static void TrackingEvent(std::string_view /*token*/) {}
    static void TrackingPurchaseEvent(std::string_view /*transactionId*/, std::string_view /*productId*/,
                                      std::string_view /*title*/, double /*revenue*/,
                                      std::string_view /*currency*/, int /*level*/) {}
    static void TrackingWinLoseEvent(int /*level*/, std::string_view /*difficulty*/, bool /*isWin*/) {}
};
