// The way into the ads library: it makes a format for each unit that the settings name, and keeps them
// loaded.
#pragma once
#include "services/ads/ad_formats.h"
#include "services/ads/cooldowns.h"

// Only the key and the units for Android are read, on every platform.
struct AdServiceSettings {
    static constexpr std::string_view Name = "AdServiceSettings";
    std::string androidIronSourceAppId, androidMaxApplovinAppKey, androidMaxApplovinBannerUnitId;
    std::string androidMaxApplovinInterstitialUnitId, androidMaxApplovinRewardedVideoUnitId;
    std::string iOSIronSourceAppId, iOSMaxApplovinAppKey, iOSMaxApplovinBannerUnitId;
    std::string iOSMaxApplovinInterstitialUnitId, iOSMaxApplovinRewardedVideoUnitId;
    std::string androidAdmobAppOpenUnitId, iOSAdmobAppOpenUnitId;
    BannerSize bannerSize = BannerSize::Standard;
    BannerPosition bannerPosition = BannerPosition::Bottom;
    int baseRetryDelay = 2;  // seconds; with each try that fails it is waited as many times longer
    int maxRetryAttemptRequest = 3;
    std::vector<std::string> placements;
    static void Describe(Type<AdServiceSettings>& t);
};

class AdService final : public Referable {
  public:
    static constexpr int Priority = 0;
    // Each is none before the start, and for a format without a unit.
    IBannerAdapter* Banner = nullptr;
    IInterstitialAdapter* Interstitial = nullptr;
    IRewardVideoAdapter* RewardVideo = nullptr;
    IAppOpenAdapter* AppOpen = nullptr;
    bool Initialized = false;

    // Once. It does not wait for the network.
    void Start(const AdServiceSettings& settings);
    void SetPause(bool pause);

  private:
    template <class T, class... Args>
    T& Keep(Args&&... args);
    void OnInitialized(bool isDone);
    std::unique_ptr<IAdAdapter> _adAdapter;
    std::unique_ptr<IRequestStrategy> strategy;  // one for all formats
    std::vector<std::unique_ptr<IAdFormat>> formats;
};

// ---- nobody uses these names at present ----
using IAdService = AdService;
