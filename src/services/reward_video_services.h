// Where the ads manager gets its videos.
#pragma once
#include "services/ads/ad_service.h"
#include "services/ads_manager.h"

// The rewarded video of the ads library, for every placement. Each show has exactly one outcome.
class MaxMediationAds final : public IAdsService {
  public:
    void Initialize() override;
    void RequestAds() override {}  // the library loads by itself
    AdsType GetAdsType() const override { return AdsType::MAX; }
    bool CanShowAds(AdsPlacementType) const override;
    void ShowAds(AdsPlacementType placementType) override;

  private:
    void HandleOnRewarded(const AdPlacement&) { End(ShowAdsResult::FINISHED); }
    void HandleOnShowFailed(const AdError&) { End(ShowAdsResult::FAILED); }
    void HandleOnClosed();
    void HandleOnImpressionSuccess(const ImpressionData& impressionData);
    Routine WaitForReward(int show);
    void End(ShowAdsResult result);

    AdService _adServices;
    int shows = 0;
    bool isShowing = false;

  public:
    // ---- nobody calls these at present ----
    void RemoveEvents();
};

// Keeps the place of a second network. It has nothing to show.
class IronSourceService final : public IAdsService {
  public:
    void Initialize() override {}
    void RequestAds() override {}
    AdsType GetAdsType() const override { return AdsType::IRON_SOURCE; }
    bool CanShowAds(AdsPlacementType) const override { return false; }
    void ShowAds(AdsPlacementType) override { AdsManager::Instance().EndAdRequest(ShowAdsResult::FAILED); }
};
