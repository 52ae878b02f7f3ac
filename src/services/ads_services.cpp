/*
 * Ties the reward video adapter to AdsManager. Initialize starts the networks and subscribes to
 * the adapter; ShowAds opens a show, and End closes it with one result, however many events
 * arrive. The counter shows and the flag isShowing tell a late event of an old show from the
 * present one.
 */
#include "services/ads_services.h"

#include "data/settings.h"
#include "services/ri_roroviraz.h"

// Some networks tell of the reward only after the video has closed.
static constexpr float kRewardGrace = 1;

void MaxMeditationAds::Initialize() {
    _adServices.Start(Settings<AdServiceSettings>());
    IRewardVideoAdapter* video = _adServices.RewardVideo;
    // Without an adapter nothing is subscribed, CanShowAds says no and ShowAds fails at once.
    if (!video) return;
    video->OnRewarded += {this, &MaxMeditationAds::HandleOnRewarded};
    video->OnShowFailed += {this, &MaxMeditationAds::HandleOnShowFailed};
    video->OnImpressionSuccess += {this, &MaxMeditationAds::HandleOnImpressionSuccess};
    video->OnVideoClosed += {this, &MaxMeditationAds::HandleOnClosed};
}

void MaxMeditationAds::RemoveEvents() {
    IRewardVideoAdapter* video = _adServices.RewardVideo;
    if (!video) return;
    video->OnRewarded -= {this, &MaxMeditationAds::HandleOnRewarded};
    video->OnShowFailed -= {this, &MaxMeditationAds::HandleOnShowFailed};
    video->OnImpressionSuccess -= {this, &MaxMeditationAds::HandleOnImpressionSuccess};
    video->OnVideoClosed -= {this, &MaxMeditationAds::HandleOnClosed};
}

bool MaxMeditationAds::CanShowAds(AdsPlacementType) const {
    return _adServices.RewardVideo && _adServices.RewardVideo->IsReady();
}

void MaxMeditationAds::ShowAds(AdsPlacementType placementType) {
    ++shows;
    // Set before anything can end the show: End reports nothing while this is false, and an
    // adapter may answer inside Show.
    isShowing = true;
    if (!_adServices.RewardVideo) return End(ShowAdsResult::FAILED);
    _adServices.RewardVideo->Show({ToText(placementType)});
}

void MaxMeditationAds::HandleOnClosed() {
    // If the show has already ended, there is nothing left to wait for.
    if (isShowing) AdsManager::Instance().Start(IEWaitForReward(shows));
}

Routine MaxMeditationAds::IEWaitForReward(int show) {
    co_await RealSeconds(kRewardGrace);
    // If show 1 closes and show 2 starts within the second, shows is 2 and this wait does nothing,
    // so it cannot skip the new video.
    if (show == shows) End(ShowAdsResult::SKIPPED);
}

void MaxMeditationAds::End(ShowAdsResult result) {
    // Clearing the flag first means a second event for the same show is ignored.
    if (std::exchange(isShowing, false)) AdsManager::Instance().AdCallbackHandle(result);
}

void MaxMeditationAds::HandleOnImpressionSuccess(const ImpressionData& impressionData) {
    RIRoroviraz::LogEvent("ad_impression_new", {{"ad_platform", static_cast<int>(impressionData.AdPlatform)},
                                                {"ad_source", impressionData.AdNetwork},
                                                {"ad_unit_name", impressionData.AdUnit},
                                                {"ad_format", static_cast<int>(impressionData.AdFormat)},
                                                {"currency", "USD"},
                                                {"value", impressionData.Revenue}});
}
