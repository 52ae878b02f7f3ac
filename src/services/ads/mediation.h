// The formats on top of the platform's ad network: each serves one unit, and tells what the network tells.
#pragma once
#include "services/ads/ad_formats.h"

struct MaxApplovinExtensions {
    static AdError ToErrorCode(int errorCode, const AdPlacement& placement);
    static ImpressionData ToImpressionData(const AdNetwork::Event& adInfo, AdFormat adFormat);
    static int ToMaxApplovinBannerPosition(BannerPosition position);
};

class MaxApplovinAdapter final : public IAdAdapter {
  public:
    // Starts nothing; the key is kept for Initialize.
    explicit MaxApplovinAdapter(std::string sdkKey) : sdkKey(std::move(sdkKey)) {}
    // Answers true whatever the network says: a load that fails is tried again anyway.
    void Initialize(Callback<bool> onComplete) override;
    void SetUserId(const std::string& userId) { AdNetwork::Instance().SetUserId(userId); }

  private:
    std::string sdkKey;

  public:
    // ---- nobody calls these at present ----
    void SetVerboseLogging(bool enabled) { AdNetwork::Instance().SetVerbose(enabled); }
    void SetTestDeviceIds(const std::vector<std::string>& ids) { AdNetwork::Instance().SetTestDevices(ids); }
};

// It hears every event of its format, so there is one for each format at most.
template <class Format>
class MediatedAd : public Format {
  public:
    std::string UnitId;
    ::AdPlacement AdPlacement;  // of the latest show

    explicit MediatedAd(std::string unitId) : UnitId(std::move(unitId)) {
        // Banners and app-open ads take the name of their format as their place, and keep it
        // whatever Show is given.
        if (kHasOwnPlacement) AdPlacement.Location = ToText(kFormat);
        // The network object is shared, so events of all formats arrive here and HandleEvent must
        // sort them.
        AdNetwork::Instance().happened += {this, &MediatedAd::HandleEvent};
    }

    void Load() { AdNetwork::Instance().Load(kFormat, UnitId); }
    bool IsReady() const { return AdNetwork::Instance().IsReady(kFormat, UnitId); }
    // The place is noted before the network is called, so that events raised during the call
    // already carry it. An interstitial shown at a place named shop reports shop in its later
    // events, the next load included, until another show.
    void Show(const ::AdPlacement& placement) {
        if (!kHasOwnPlacement) AdPlacement = placement;
        AdNetwork::Instance().Show(kFormat, UnitId, kHasOwnPlacement ? "" : placement.Location);
    }

  private:
    static constexpr AdFormat kFormat = Format::kFormat;
    static constexpr bool kHasOwnPlacement = kFormat == AdFormat::Banner || kFormat == AdFormat::AppOpen;

    void HandleEvent(const AdNetwork::Event& event) {
        using Event = AdNetwork::Event;
        using Convert = MaxApplovinExtensions;
        // Only the format is compared, not the unit.
        if (event.format != kFormat) return;
        if (event.kind == Event::Loaded) this->OnLoadSucceeded(AdPlacement);
        if (event.kind == Event::LoadFailed)
            this->OnLoadFailed(Convert::ToErrorCode(event.error, AdPlacement));
        // ToImpressionData would tell an app-open ad as a rewarded video, so its earnings are not
        // passed on.
        if (event.kind == Event::Paid && kFormat != AdFormat::AppOpen)
            this->OnImpressionSuccess(Convert::ToImpressionData(event, kFormat));
        // IBannerAdapter has no such signals, so this must be dropped at compile time; a plain if
        // would not build.
        if constexpr (kFormat != AdFormat::Banner) {
            if (event.kind == Event::Shown) this->OnShowSucceeded(AdPlacement);
            if (event.kind == Event::ShowFailed)
                this->OnShowFailed(Convert::ToErrorCode(event.error, AdPlacement));
            if (event.kind == Event::Clicked) this->OnClicked(AdPlacement);
            // AutoRequest asks for the next ad from inside this signal.
            if (event.kind == Event::Hidden) this->OnClosed();
        }
        // This may come after Hidden. The placement is still the right one then, as only the next
        // Show changes it.
        if constexpr (kFormat == AdFormat::RewardedVideo)
            if (event.kind == Event::Rewarded) this->OnRewarded(AdPlacement);
    }
};
using MaxApplovinInterstitial = MediatedAd<IInterstitialAdapter>;
using MaxApplovinRewardVideo = MediatedAd<IRewardVideoAdapter>;

class MaxApplovinBanner final : public MediatedAd<IBannerAdapter> {
  public:
    BannerSize AdSize;  // the network chooses its own
    // Read each time the banner is set up, so a change counts from the next Load or
    // SetBackgroundColor.
    BannerPosition AdPosition;

    MaxApplovinBanner(std::string unitId, BannerSize bannerSize, BannerPosition bannerPosition)
        : MediatedAd(std::move(unitId)), AdSize(bannerSize), AdPosition(bannerPosition) {}
    void Load() override;
    void Hide() override { AdNetwork::Instance().Hide(AdFormat::Banner, UnitId); }
    void Destroy() override { AdNetwork::Instance().DestroyBanner(UnitId); }
    // Sets up the banner with its position and placement too, not only the color.
    void SetBackgroundColor(Color color);
};

// ---- nobody uses these names at present ----
using MaxApplovinAppOpen = MediatedAd<IAppOpenAdapter>;
