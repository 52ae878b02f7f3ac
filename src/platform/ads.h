// Advertisements, mostly videos that the player watches for a reward.
#pragma once
#include "engine/core/math.h"
#include "platform/service.h"

ENUM(AdFormat, Unidentified, Banner, Interstitial, RewardedVideo, AppOpen)

struct AdNetwork : Service<AdNetwork> {
    struct Event {
        // The reward may come before or after the end.
        enum Kind { Loaded, LoadFailed, Shown, ShowFailed, Clicked, Hidden, Rewarded, Paid };
        Kind kind = Loaded;
        AdFormat format = AdFormat::RewardedVideo;
        std::string unit = {};
        int error = 0;                             // of what failed
        std::string network = {}, placement = {};  // of what was paid, with
        double revenue = 0;                        // US dollars
    };
    static constexpr int kNoNetwork = -1009, kNoFill = 204, kNotReady = -24;
    static constexpr int kTopCenter = 1, kBottomCenter = 7;  // where a banner stands
    static std::unique_ptr<AdNetwork> Local();

    virtual void Start(const std::string& key, Callback<bool> answer) = 0;
    virtual void Load(AdFormat format, const std::string& unit) = 0;
    virtual bool IsReady(AdFormat format, const std::string& unit) = 0;
    virtual void Show(AdFormat format, const std::string& unit, const std::string& placement) = 0;
    virtual void Hide(AdFormat format, const std::string& unit) = 0;
    Signal<const Event&> happened{SignalOption::Isolated};

    // Wishes that a network need not follow.
    virtual void SetUpBanner(const std::string& /*unit*/, int /*position*/, Color /*background*/,
                             const std::string& /*placement*/) {}
    virtual void DestroyBanner(const std::string& unit) { Hide(AdFormat::Banner, unit); }
    virtual void SetUserId(const std::string&) {}
    virtual void SetVerbose(bool) {}
    virtual void SetTestDevices(const std::vector<std::string>& /*advertisingIds*/) {}
};
