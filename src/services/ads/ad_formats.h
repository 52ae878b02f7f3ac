// What all parts of the ads library agree on: what an ad tells, and one interface for each of its formats.
#pragma once
#include "platform/ads.h"

ENUM(AdErrorCode, Unexpected, NoAdToShow, ServerResponseFailed, NoInternet, CannotShowWhileOtherShowing,
     CannotLoadWhileOtherShowing, ReachPlacementCapLimit, ReachAdUnitDailyCapLimit)
ENUM(AdPlatform, Unidentified, IronSource, Max, Admob)
ENUM(AppState, Background, Foreground)
ENUM(BannerPosition, Top, Bottom)
ENUM(BannerSize, Standard, Medium, Large, Smart)

// The place in the game where an ad shows.
struct AdPlacement {
    std::string Location;
};

struct AdError {
    AdPlacement Placement;
    AdErrorCode ErrorCode = AdErrorCode::Unexpected;
    std::string Message;
};

// What one ad has earned.
struct ImpressionData {
    ::AdPlatform AdPlatform = ::AdPlatform::Unidentified;
    std::string AdNetwork, AdUnit;
    ::AdFormat AdFormat = ::AdFormat::Unidentified;
    std::string AdPlacement, Currency;
    double Revenue = 0;

    // ---- nobody calls these at present ----
    std::string ToString() const;
};

struct RewardData {
    std::string RewardId;
    ::AdPlacement AdPlacement;
};

class IAdFormat : public Referable {
  public:
    Signal<const AdPlacement&> OnLoadSucceeded;
    Signal<const AdError&> OnLoadFailed;
    Signal<const ImpressionData&> OnImpressionSuccess;
    virtual void Load() = 0;
    // Banners and ads at the app's opening have a placement of their own.
    virtual void Show(const AdPlacement& placement) = 0;
};

class IBannerAdapter : public IAdFormat {
  public:
    static constexpr AdFormat kFormat = AdFormat::Banner;
    virtual void Hide() = 0;
    virtual void Destroy() = 0;
};

// An ad that covers the game, and is used up by that.
class IFullScreenAd : public IAdFormat {
  public:
    Signal<const AdPlacement&> OnShowSucceeded, OnClicked;
    Signal<const AdError&> OnShowFailed;
    Signal<> OnClosed;
    virtual bool IsReady() const = 0;
};

class IInterstitialAdapter : public IFullScreenAd {
  public:
    static constexpr AdFormat kFormat = AdFormat::Interstitial;
};

class IRewardVideoAdapter : public IFullScreenAd {
  public:
    static constexpr AdFormat kFormat = AdFormat::RewardedVideo;
    Signal<const AdPlacement&> OnRewarded;  // before or after it has closed
    Signal<const AdPlacement&>&OnVideoOpened = OnShowSucceeded, &OnVideoClicked = OnClicked;
    Signal<>& OnVideoClosed = OnClosed;
};

class IAppOpenAdapter : public IFullScreenAd {
  public:
    static constexpr AdFormat kFormat = AdFormat::AppOpen;
    Signal<AppState> OnAppStateChanged;
};

// Starts an ad network, and knows the formats that it serves: the null ones until it is given others.
class IAdAdapter : public Referable {
  public:
    IAdAdapter();
    virtual void Initialize(Callback<bool> onComplete) = 0;
    virtual void SetPause(bool /*pause*/) {}

    IBannerAdapter* Banner;
    IInterstitialAdapter* Interstitial;
    IRewardVideoAdapter* RewardVideo;
    IAppOpenAdapter* AppOpen;
    void SetBanner(IBannerAdapter& banner) { Banner = &banner; }
    void SetInterstitial(IInterstitialAdapter& interstitial) { Interstitial = &interstitial; }
    void SetRewardVideo(IRewardVideoAdapter& video) { RewardVideo = &video; }
    void SetAppOpen(IAppOpenAdapter& appOpen) { AppOpen = &appOpen; }
};
