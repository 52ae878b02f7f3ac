// Formats with no network behind them. Each answers at once, within the call.
#pragma once
#include "services/ads/ad_formats.h"

// It has the operations of all formats; those that `Format` declares take their place there.
template <class Format>
class NullAd final : public Format {
  public:
    static NullAd& Instance() {
        static NullAd shared;
        return shared;
    }

    void Load() {
        if constexpr (Format::kFormat == AdFormat::AppOpen) this->OnLoadSucceeded({});
    }
    // A video pays at once.
    void Show([[maybe_unused]] const AdPlacement& placement) {
        if constexpr (Format::kFormat == AdFormat::RewardedVideo)
            this->OnRewarded(placement);
        else if constexpr (Format::kFormat != AdFormat::Banner)
            this->OnClosed();
    }
    bool IsReady() const { return false; }
    void Hide() {}
    void Destroy() {}
};
using NullBannerAdapter = NullAd<IBannerAdapter>;
using NullInterstitialAdapter = NullAd<IInterstitialAdapter>;
using NullRewardVideoAdapter = NullAd<IRewardVideoAdapter>;
using NullAppOpenAdapter = NullAd<IAppOpenAdapter>;

class NullAdAdapter final : public IAdAdapter {
  public:
    void Initialize(Callback<bool> onComplete) override { onComplete(true); }
};
