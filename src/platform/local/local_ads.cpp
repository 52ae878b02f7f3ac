// Adverts that advertise nothing: a card that lasts five seconds and can be closed early.
//
//     set ads ask|watch|skip|none     ask: the card shows; none: the network has no advert to give
#include <set>

#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "platform/ads.h"
#include "platform/local/cloud_world.h"
#include "platform/local/local_sheet.h"

namespace {

// Held by the World as a service, so the switch can be set by a play and read at each call through
// State().
struct AdsSwitch : Referable {
    enum { Ask, Watch, Skip, None };
    int state = Ask;
};

// Load puts the format and unit into loaded, and Show takes them out again, so one load is good
// for one advert, save for a banner. While isShowing is set, each further Show is refused. Events
// of a full advert come as Shown, Paid, perhaps Rewarded, then Hidden.
class LocalAds final : public AdNetwork {
  public:
    // As on a phone it starts without network too; only loading needs that.
    void Start(const std::string&, Callback<bool> answer) override { Answers::Add(answer, true); }

    void Load(AdFormat format, const std::string& unit) override {
        auto tell = [=, this](bool isReached) {
            // Lack of network is reported before lack of an advert, so with the switch at none and
            // no network the error is kNoNetwork.
            const int error = !isReached ? kNoNetwork : State() == AdsSwitch::None ? kNoFill : 0;
            if (!error) loaded.insert({format, unit});
            happened({.kind = error ? Event::LoadFailed : Event::Loaded,
                      .format = format,
                      .unit = unit,
                      .error = error});
        };
        CloudWorld::Instance().Reach({this, "load", tell});
    }

    bool IsReady(AdFormat format, const std::string& unit) override {
        // The switch is read anew, so setting none also withholds what was loaded before.
        return State() != AdsSwitch::None && loaded.contains({format, unit});
    }

    void Show(AdFormat format, const std::string& unit, const std::string& placement) override {
        const Event ad{.format = format, .unit = unit, .network = "local", .placement = placement};
        if (isShowing || !IsReady(format, unit)) return Tell(ad, Event::ShowFailed, kNotReady);
        Tell(ad, Event::Shown);
        // A banner stays in loaded and leaves isShowing alone, so it can be shown again without a
        // load; Hide reports its end.
        if (format == AdFormat::Banner) return;  // it would cover the game for nothing
        loaded.erase({format, unit});
        isShowing = true;
        // The advert is captured by value, since the sheet may answer long after Show has
        // returned. With skip the events are Shown, Paid, Hidden: the reward alone depends on
        // watching.
        auto end = [this, ad](bool isWatched) {
            isShowing = false;
            Tell(ad, Event::Paid);
            if (isWatched && ad.format == AdFormat::RewardedVideo) Tell(ad, Event::Rewarded);
            Tell(ad, Event::Hidden);
        };
        // With watch or skip no sheet is laid and the advert ends within this call. None cannot
        // get here, because IsReady has refused it.
        if (State() != AdsSwitch::Ask) return end(State() == AdsSwitch::Watch);
        LocalSheet::Show(LoadScene("LocalAd", World::Instance().Root()), "local/ad_title", "local/ad_text",
                         {this, "end", end});
    }

    void Hide(AdFormat format, const std::string& unit) override {
        if (format == AdFormat::Banner) Tell({.format = format, .unit = unit}, Event::Hidden);
    }

  private:
    static int State() { return World::Instance().Service<AdsSwitch>().state; }
    // The event is taken by value, so that each call fills in its own kind and error and leaves
    // the caller's advert as it was.
    void Tell(Event event, Event::Kind kind, int error = 0) {
        event.kind = kind;
        event.error = error;
        Answers::Add(Callback<>(this, "tell", [this, event] { happened(event); }));
    }

    std::set<std::pair<AdFormat, std::string>> loaded;
    bool isShowing = false;
};

}  // namespace

std::unique_ptr<AdNetwork> AdNetwork::Local() { return std::make_unique<LocalAds>(); }

PLAY_SWITCH(ads) {
    std::string reason;
    // The words stand in the order of the enum, since the choice becomes the state; a new one must
    // go to the same place in both.
    World::Instance().Service<AdsSwitch>().state =
        ChooseWord(words[0], {"ask", "watch", "skip", "none"}, reason);
    return reason;
}
