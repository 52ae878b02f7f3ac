/*
 * Writes the earnings of one ad as a line of text, and starts a new adapter on the shared null
 * formats, so its four pointers can be used before any is replaced.
 */
#include "services/ads/ad_formats.h"

#include "framework/scene/global_function.h"
#include "services/ads/null_ads.h"

std::string ImpressionData::ToString() const {
    return GlobalFunction::Format(
        "Impression Data: {0} {1} {2} {3} {4} {5} {6}",
        {ToText(AdPlatform), AdNetwork, AdUnit, ToText(AdFormat), AdPlacement, Revenue, Currency});
}

IAdAdapter::IAdAdapter()
    : Banner(&NullBannerAdapter::Instance()),
      Interstitial(&NullInterstitialAdapter::Instance()),
      RewardVideo(&NullRewardVideoAdapter::Instance()),
      AppOpen(&NullAppOpenAdapter::Instance()) {}
