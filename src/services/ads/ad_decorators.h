// Ads around other ads: one that only passes everything on, and one that keeps its format loaded.
#pragma once
#include "services/ads/ad_formats.h"
#include "services/ads/cooldowns.h"

// It has the operations of all formats; those that `Format` declares take their place there.
template <class Format>
class AdDecorator : public Format {
  public:
    Format* Adapter;  // where calls go; events keep coming from the first one

    // The handlers are virtual, so an override in a derived class is called although the
    // subscription is made here. A banner is heard for 3 events, an interstitial for 7, the other
    // two formats for 8.
    explicit AdDecorator(Format& adapter) : Adapter(&adapter) {
        using D = AdDecorator;
        adapter.OnLoadFailed += {this, &D::LoadFailedHandler};
        adapter.OnLoadSucceeded += {this, &D::LoadSucceededHandler};
        adapter.OnImpressionSuccess += {this, &D::ImpressionSuccessHandler};
        // Only the full-screen formats declare these signals, so for a banner the lines must not
        // be compiled at all.
        if constexpr (kIsFullScreen) {
            adapter.OnShowFailed += {this, &D::ShowFailedHandler};
            adapter.OnShowSucceeded += {this, &D::ShowSucceededHandler};
            adapter.OnClicked += {this, &D::ClickHandler};
            adapter.OnClosed += {this, &D::ClosedHandler};
        }
        if constexpr (kIsVideo) adapter.OnRewarded += {this, &D::RewardHandler};
        if constexpr (kIsAppOpen) adapter.OnAppStateChanged += {this, &D::AppStateChangedHandler};
    }

    // None of these is marked override, since a format may lack the operation. Hide on an
    // interstitial, for example, is then a plain template member, compiled only when somebody uses
    // it.
    void Load() { Adapter->Load(); }
    void Show(const AdPlacement& placement) { Adapter->Show(placement); }
    bool IsReady() const { return Adapter->IsReady(); }
    void Hide() { Adapter->Hide(); }
    void Destroy() { Adapter->Destroy(); }

  protected:
    // Each raises the event of its name again.
    virtual void LoadFailedHandler(const AdError& error) { this->OnLoadFailed(error); }
    virtual void LoadSucceededHandler(const AdPlacement& placement) { this->OnLoadSucceeded(placement); }
    virtual void ImpressionSuccessHandler(const ImpressionData& data) { this->OnImpressionSuccess(data); }
    // The virtual handlers exist for every format, even where nothing subscribes them, so the
    // check is needed again inside the body.
    virtual void ShowFailedHandler([[maybe_unused]] const AdError& error) {
        if constexpr (kIsFullScreen) this->OnShowFailed(error);
    }
    virtual void ShowSucceededHandler([[maybe_unused]] const AdPlacement& placement) {
        if constexpr (kIsFullScreen) this->OnShowSucceeded(placement);
    }
    virtual void ClickHandler([[maybe_unused]] const AdPlacement& placement) {
        if constexpr (kIsFullScreen) this->OnClicked(placement);
    }
    virtual void ClosedHandler() {
        if constexpr (kIsFullScreen) this->OnClosed();
    }
    virtual void RewardHandler([[maybe_unused]] const AdPlacement& placement) {
        if constexpr (kIsVideo) this->OnRewarded(placement);
    }
    virtual void AppStateChangedHandler([[maybe_unused]] AppState state) {
        if constexpr (kIsAppOpen) this->OnAppStateChanged(state);
    }

  private:
    static constexpr bool kIsFullScreen = Format::kFormat != AdFormat::Banner;
    static constexpr bool kIsVideo = Format::kFormat == AdFormat::RewardedVideo;
    static constexpr bool kIsAppOpen = Format::kFormat == AdFormat::AppOpen;
};

// Loads when the strategy says so, and at once when its ad is used up.
template <class Format>
class AutoRequest final : public AdDecorator<Format> {
  public:
    IRequestStrategy* RequestStrategy;

    // The constructor asks for no load: the first one comes when somebody calls Request on the
    // strategy and its wait ends.
    AutoRequest(IRequestStrategy& strategy, Format& adapter) : Base(adapter), RequestStrategy(&strategy) {
        strategy.OnRequest += {this, &AutoRequest::RequestHandler};
    }

  private:
    using Base = AdDecorator<Format>;
    // All that share a strategy load again when its wait ends, whichever of them had failed.
    void RequestHandler() { this->Load(); }
    void LoadSucceededHandler(const AdPlacement& placement) override {
        Base::LoadSucceededHandler(placement);
        // With an ExponentialCooldown this sets the next wait back to the shortest for everyone on
        // the strategy.
        RequestStrategy->MarkSuccess();
    }
    void LoadFailedHandler(const AdError& error) override {
        Base::LoadFailedHandler(error);
        // A wait that already runs swallows this, so two formats that fail together lengthen the
        // next wait only once.
        RequestStrategy->Request();
    }
    void ShowFailedHandler(const AdError& error) override {
        Base::ShowFailedHandler(error);
        // There is no wait here; if this load fails as well, LoadFailedHandler begins one.
        this->Load();
    }
    void ClosedHandler() override {
        Base::ClosedHandler();
        // Listeners hear of the closing before the next ad is asked for. A banner never gets here,
        // as it has no such event.
        this->Load();
    }
};
using AutoRequestBanner = AutoRequest<IBannerAdapter>;
using AutoRequestInterstitial = AutoRequest<IInterstitialAdapter>;
using AutoRequestRewardVideo = AutoRequest<IRewardVideoAdapter>;
using AppOpenDecorator = AdDecorator<IAppOpenAdapter>;

// ---- nobody uses these names at present ----
using AutoRequestAppOpen = AutoRequest<IAppOpenAdapter>;
using BannerDecorator = AdDecorator<IBannerAdapter>;
using InterstitialDecorator = AdDecorator<IInterstitialAdapter>;
using RewardVideoDecorator = AdDecorator<IRewardVideoAdapter>;
