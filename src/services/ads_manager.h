// The one way to a video that the player watches for a reward. It keeps the daily limits, covers the screen
// meanwhile and tells the player what went wrong; whoever asked only hears whether to pay.
//
//     AdsManager::Instance().ShowRewardAds(AdsPlacementType::LuckySpin, {this, &Wheel::OnVideo});
#pragma once
#include "data/ads_placement.h"
#include "engine/scene/singleton.h"
#include "platform/device_clock.h"

class AdsData;
class BaseButtonUI;

ENUM(ShowAdsResult, FAILED, SKIPPED, FINISHED, MAX_ADS_PER_DAY, NO_INTERNET_CONNECT)
ENUM(AdsType, IRON_SOURCE, MAX)

// Where videos come from.
class IAdsService : public Referable {
  public:
    virtual void Initialize() = 0;
    virtual void RequestAds() = 0;
    virtual bool CanShowAds(AdsPlacementType type) const = 0;
    // Ends with one call of AdsManager::EndAdRequest.
    virtual void ShowAds(AdsPlacementType type) = 0;

    // ---- nobody calls these at present ----
    virtual AdsType GetAdsType() const = 0;
};

struct AdsConfig {
    std::vector<AdsType> config{AdsType::MAX};  // a service for each, asked in this order
};

class AdsManager final : public SingletonMonoDontDestroy<AdsManager> {
  public:
    // Seconds between one video and the next: whoever offers one asks RequireRest() first.
    static constexpr double VIEW_ADS_INTERVAL = 1;
    static void Describe(Type<AdsManager>& t) { t.Base<Component>(); }
    static AdsData& Data();
    void OnStart() override { Init(); }
    bool IsInitialize() const { return isInit; }

    // The player may still watch a video there today, and one is ready or he needs none.
    bool CanOfferVideo(AdsPlacementType placement) const;
    // For the button of one that begins at a touch; empty while it can.
    std::string WhyNoVideo(AdsPlacementType placement) const;
    // Members are paid at once, without a video. A second request takes the place of the first.
    void ShowRewardAds(AdsPlacementType placement, Callback<bool> done, int id = 0);
    // The end of the request that is under way.
    void EndAdRequest(ShowAdsResult result);
    // Seconds since the last video.
    double SecondsSinceVideo() const;
    // The last one is not only just over; else the player is told that there is none.
    bool RequireRest() const;

    // The world map asks for ads once after each title.
    bool hasAskedForAds = false;
    void SetHasAskedForAds(bool value) { hasAskedForAds = value; }
    void RequestAds();
    IAdsService* GetAdsService(int index) const;

    // For services that tell when an ad is gone.
    Action callbackRewardVideoClose, callbackInterClose;

  private:
    void Init();
    void ShowOrRefuse(AdsPlacementType placement);
    IAdsService* FindReady(AdsPlacementType placement) const;
    void CountAdsInDay(AdsPlacementType placement);
    void SaveCountRewardVideoAds(int increment);

    AdsConfig adsConfig;
    std::vector<std::shared_ptr<IAdsService>> adsService;
    bool isInit = false;
    DateTime lastViewVideo;
    Callback<bool> callback;
    AdsPlacementType _adsPlacement = AdsPlacementType::CampaignEndGame;
    int adsId = 0;

  public:
    // ---- nobody calls these at present ----
    void OnCloseAds();
    void AdInterCallbackClosed() { callbackInterClose(); }
};

// ---- nobody uses these names at present ----
using AdsButtonUI = BaseButtonUI;
