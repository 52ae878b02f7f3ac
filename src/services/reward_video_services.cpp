/*
 * Plays rewarded videos through the ads library and turns its events into one result for
 * AdsManager. ShowAds opens a show, and the reward, a failure or a closing without reward leads to
 * End, which reports the first of these and ignores the rest. Two fields are shared by all steps:
 * isShowing tells whether a result is still owed, and shows numbers the shows so that a late wait
 * cannot end a newer one.
 */
#include "services/reward_video_services.h"

#include "data/settings.h"
#include "services/game_analytics.h"

// Some networks tell of the reward only after the video has closed.
static constexpr float kRewardGrace = 1;

void MaxMediationAds::Initialize() {
    _adServices.Start(Settings<AdServiceSettings>());
    IRewardVideoAdapter* video = _adServices.RewardVideo;
    if (!video) return;
    video->OnRewarded += {this, &MaxMediationAds::HandleOnRewarded};
    video->OnShowFailed += {this, &MaxMediationAds::HandleOnShowFailed};
    video->OnImpressionSuccess += {this, &MaxMediationAds::HandleOnImpressionSuccess};
    video->OnVideoClosed += {this, &MaxMediationAds::HandleOnClosed};
}

// Has to name the same four pairs of event and handler as Initialize; a handler added there needs
// its removal here.
void MaxMediationAds::RemoveEvents() {
    IRewardVideoAdapter* video = _adServices.RewardVideo;
    if (!video) return;
    video->OnRewarded -= {this, &MaxMediationAds::HandleOnRewarded};
    video->OnShowFailed -= {this, &MaxMediationAds::HandleOnShowFailed};
    video->OnImpressionSuccess -= {this, &MaxMediationAds::HandleOnImpressionSuccess};
    video->OnVideoClosed -= {this, &MaxMediationAds::HandleOnClosed};
}

bool MaxMediationAds::CanShowAds(AdsPlacementType) const {
    return _adServices.RewardVideo && _adServices.RewardVideo->IsReady();
}

void MaxMediationAds::ShowAds(AdsPlacementType placementType) {
    ++shows;
    // Set before anything can fail, since End reports nothing while this is false.
    isShowing = true;
    if (!_adServices.RewardVideo) return End(ShowAdsResult::FAILED);
    _adServices.RewardVideo->Show({ToText(placementType)});
}

void MaxMediationAds::HandleOnClosed() {
    // If the reward came before the closing, End has already cleared isShowing and no wait is
    // started.
    if (isShowing) AdsManager::Instance().Start(WaitForReward(shows));
}

Routine MaxMediationAds::WaitForReward(int show) {
    co_await RealSeconds(kRewardGrace);
    // If video 3 closes and video 4 starts within the second, 3 no longer equals 4 and the new
    // show is left alone. A reward during the wait has cleared isShowing, so this End does
    // nothing.
    if (show == shows) End(ShowAdsResult::SKIPPED);
}

void MaxMediationAds::End(ShowAdsResult result) {
    if (std::exchange(isShowing, false)) AdsManager::Instance().EndAdRequest(result);
}

void MaxMediationAds::HandleOnImpressionSuccess(const ImpressionData& impressionData) {
    // Platform and format are sent as enum numbers, so renumbering those enums changes what the
    // event means. The result of the show is not touched here.
    GameAnalytics::LogEvent("ad_impression_new",
                            {{"ad_platform", static_cast<int>(impressionData.AdPlatform)},
                             {"ad_source", impressionData.AdNetwork},
                             {"ad_unit_name", impressionData.AdUnit},
                             {"ad_format", static_cast<int>(impressionData.AdFormat)},
                             {"currency", "USD"},
                             {"value", impressionData.Revenue}});
}
