/*
 * Builds the ads from the settings and sets them loading. For each unit that is named, Start makes
 * the network's format, wraps it in a decorator that loads again by itself, and hands that
 * decorator to both the service and the adapter. These decorators share one retry strategy, whose
 * first request is made once the adapter has answered. The strategy must exist before the
 * decorators, and they must be listening before Initialize is called.
 */
#include "services/ads/ad_service.h"

#include "services/ads/ad_decorators.h"
#include "services/ads/mediation.h"
#include "services/ads/null_ads.h"

void AdServiceSettings::Describe(Type<AdServiceSettings>& t) {
    using S = AdServiceSettings;
    t.Field("androidIronSourceAppId", &S::androidIronSourceAppId);
    t.Field("androidMaxApplovinAppKey", &S::androidMaxApplovinAppKey);
    t.Field("androidMaxApplovinBannerUnitId", &S::androidMaxApplovinBannerUnitId);
    t.Field("androidMaxApplovinInterstitialUnitId", &S::androidMaxApplovinInterstitialUnitId);
    t.Field("androidMaxApplovinRewardedVideoUnitId", &S::androidMaxApplovinRewardedVideoUnitId);
    t.Field("iOSIronSourceAppId", &S::iOSIronSourceAppId);
    t.Field("iOSMaxApplovinAppKey", &S::iOSMaxApplovinAppKey);
    t.Field("iOSMaxApplovinBannerUnitId", &S::iOSMaxApplovinBannerUnitId);
    t.Field("iOSMaxApplovinInterstitialUnitId", &S::iOSMaxApplovinInterstitialUnitId);
    t.Field("iOSMaxApplovinRewardedVideoUnitId", &S::iOSMaxApplovinRewardedVideoUnitId);
    t.Field("androidAdmobAppOpenUnitId", &S::androidAdmobAppOpenUnitId);
    t.Field("iOSAdmobAppOpenUnitId", &S::iOSAdmobAppOpenUnitId);
    t.Field("bannerSize", &S::bannerSize);
    t.Field("bannerPosition", &S::bannerPosition);
    t.Field("baseRetryDelay", &S::baseRetryDelay);
    t.Field("maxRetryAttemptRequest", &S::maxRetryAttemptRequest);
    t.Field("placements", &S::placements);
}

template <class T, class... Args>
T& AdService::Keep(Args&&... args) {
    // The cast is exact, as a T has just been made. The reference stays good while the vector
    // grows, because only the pointers are moved.
    return static_cast<T&>(*formats.emplace_back(std::make_unique<T>(std::forward<Args>(args)...)));
}

void AdService::Start(const AdServiceSettings& settings) {
    _adAdapter = std::make_unique<MaxApplovinAdapter>(settings.androidMaxApplovinAppKey);
    // With the default 2 seconds and 3 attempts the waits are 2, 4, 8 and then 8 each time until a
    // load succeeds. The request after the start counts as the first.
    strategy =
        std::make_unique<ExponentialCooldown>(settings.maxRetryAttemptRequest, settings.baseRetryDelay);
    // Without a unit the service's pointer stays null, while the adapter keeps its null format.
    if (const std::string& unit = settings.androidMaxApplovinBannerUnitId; !unit.empty()) {
        Banner = &Keep<AutoRequestBanner>(
            *strategy, Keep<MaxApplovinBanner>(unit, settings.bannerSize, settings.bannerPosition));
        _adAdapter->SetBanner(*Banner);
    }
    if (const std::string& unit = settings.androidMaxApplovinInterstitialUnitId; !unit.empty()) {
        Interstitial = &Keep<AutoRequestInterstitial>(*strategy, Keep<MaxApplovinInterstitial>(unit));
        _adAdapter->SetInterstitial(*Interstitial);
    }
    if (const std::string& unit = settings.androidMaxApplovinRewardedVideoUnitId; !unit.empty()) {
        RewardVideo = &Keep<AutoRequestRewardVideo>(*strategy, Keep<MaxApplovinRewardVideo>(unit));
        _adAdapter->SetRewardVideo(*RewardVideo);
    }
    // No network stands behind it. Its loads always succeed, and would begin the others' waits anew.
    AppOpen = &Keep<AppOpenDecorator>(NullAppOpenAdapter::Instance());
    _adAdapter->SetAppOpen(*AppOpen);
    _adAdapter->Initialize({this, &AdService::OnInitialized});
}

void AdService::OnInitialized(bool isDone) {
    if (isDone) strategy->Request();
    // Says that the adapter has answered, not that an ad is ready.
    Initialized = true;
}

void AdService::SetPause(bool pause) {
    if (_adAdapter) _adAdapter->SetPause(pause);
}
