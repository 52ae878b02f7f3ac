/*
 * Translates between the mediation network and the library's own types, and starts the network and
 * its banner. The converters turn error codes and paid events into what the formats pass on, and a
 * banner position into the network's own. A banner's load sets the banner up before it asks for an
 * ad.
 */
#include "services/ads/mediation.h"

AdError MaxApplovinExtensions::ToErrorCode(int errorCode, const AdPlacement& placement) {
    static constexpr struct {
        int code;
        AdErrorCode meaning;
        const char* message;
    } kKnown[] = {
        {AdNetwork::kNoFill, AdErrorCode::NoAdToShow, "No ads are currently eligible for your device."},
        {-5001, AdErrorCode::Unexpected, "An internal state error occurred in the mediation SDK."},
        {AdNetwork::kNoNetwork, AdErrorCode::NoInternet,
         "Indicates that the device is not connected to the internet (e.g. airplane mode)."},
        {-1001, AdErrorCode::ServerResponseFailed,
         "The ad request timed out (usually due to poor connectivity)."},
        {-1000, AdErrorCode::Unexpected, "The ad request failed due to a generic network error."},
    };
    // Code -1001, for example, gives ServerResponseFailed with its text about the timeout; a code
    // outside the table falls through to Unexpected.
    for (const auto& known : kKnown)
        if (known.code == errorCode) return {placement, known.meaning, known.message};
    return {placement, AdErrorCode::Unexpected, "Unknown reason."};
}

ImpressionData MaxApplovinExtensions::ToImpressionData(const AdNetwork::Event& adInfo, AdFormat adFormat) {
    // Any other format is told as a rewarded video, so an app-open ad must be kept away by the
    // caller, as HandleEvent does.
    if (adFormat != AdFormat::Banner && adFormat != AdFormat::Interstitial)
        adFormat = AdFormat::RewardedVideo;
    return {AdPlatform::Max, adInfo.network, adInfo.unit, adFormat, adInfo.placement, "USD", adInfo.revenue};
}

int MaxApplovinExtensions::ToMaxApplovinBannerPosition(BannerPosition position) {
    return position == BannerPosition::Top ? AdNetwork::kTopCenter : AdNetwork::kBottomCenter;
}

void MaxApplovinAdapter::Initialize(Callback<bool> onComplete) {
    AdNetwork::Instance().Start(sdkKey, {this, "started", [onComplete](bool) { onComplete(true); }});
}

void MaxApplovinBanner::Load() {
    // This sets up the whole banner, so a load that follows Destroy has one to fill again.
    SetBackgroundColor({1, 1, 1, 1});
    MediatedAd::Load();
}

void MaxApplovinBanner::SetBackgroundColor(Color color) {
    AdNetwork::Instance().SetUpBanner(UnitId, MaxApplovinExtensions::ToMaxApplovinBannerPosition(AdPosition),
                                      color, AdPlacement.Location);
}
