// The ways from the map of the world into the seasons and Black Friday: their buttons, and the screens that
// open by themselves.
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "engine/storage/preferences.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "events/season/season_info.h"
#include "framework/time/game_clock.h"
#include "home/world_map.h"
#include "player/base_user.h"

static void OpenSeasonScreen(WorldMapScene& map, std::string_view scene, bool isPopup = false) {
    map.Open({.scene = scene, .isPopup = isPopup, .onClosed = &WorldMapScene::UpdateBadge});
}

static WorldMapOffer SeasonButton(EventType type, WorldMapOffer button, std::string_view scene,
                                  bool isPopup = false) {
    button.state = [type] {
        const SeasonInfo& season = SeasonInfo::Of(type);
        const SeasonEventData& record = season.Record();
        return EventButtonState(type, season.CanPlayOrClaim() || record.CanReceiveBundle() ||
                                          record.CanReceiveLevelPass() || record.CanExchange());
    };
    button.tap = [=](WorldMapScene& map) { OpenSeasonScreen(map, scene, isPopup); };
    return button;
}

static const HomeRow<WorldMapOffer> halloweenBundleBtn(SeasonButton(EventType::VirenHalloween,
                                                                    {.order = 5,
                                                                     .button = "HalloweenButton",
                                                                     .icon = "Events/sign_halloween",
                                                                     .text = "event/halloween_title"},
                                                                    SceneNameConstants::EVENT_VIRENT_POPUP));
static const HomeRow<WorldMapOffer> christmasBtn(SeasonButton(
    EventType::MerryChristmas,
    {.order = 8, .button = "ChristmasButton", .icon = "UI/snow_globe", .text = "event/christmas_title"},
    SceneNameConstants::EVENT_CHRISTMAS_POPUP));
static const HomeRow<WorldMapOffer> christmasBundleBtn(
    SeasonButton(EventType::MerryChristmas,
                 {.order = 8, .button = "ChristmasBundleButton", .icon = "UI/gift", .text = "event/bundles"},
                 SceneNameConstants::CHRISTMAS_BUNDLE_SCENE, true));
static const HomeRow<WorldMapOffer> newYearBundleBtn(
    SeasonButton(EventType::NewYear,
                 {.order = 9, .button = "NewYearButton", .icon = "UI/lantern", .text = "event/newyear_title"},
                 SceneNameConstants::EVENT_NEWYEAR_POPUP));
static const HomeRow<WorldMapOffer> blackFridayBundleBtn{{
    .order = 6,
    .button = "BlackFridayButton",
    .icon = "Events/black_friday_sign",
    .text = "event/black_friday_title",
    .state = [] { return EventButtonState(EventType::BlackFriday, false); },
    .tap = [](WorldMapScene& map) { OpenSeasonScreen(map, SceneNameConstants::BlackFridayScene); },
}};

// An event's screen opens by itself at most once a day, and not after the player has been there.
struct DailyInvitation {
    EventType event;
    std::string_view key, scene;

    static float Today() { return static_cast<float>(TimeManager::Instance().EndTimeOfDaySeconds()); }
    bool IsLeftToday() const {
        return EventService::Instance().CheckEventOnlineOpen(event, false) &&
               Preferences::Instance().GetFloat(key) != Today();
    }
    bool IsDue() const {
        return IsLeftToday() && BaseUser::Instance().AnalyticData.CanFirstOpen(std::string(key));
    }
    void Open(WorldMapScene& map) const {
        Preferences::Instance().SetFloat(key, Today());
        BaseUser::Instance().AnalyticData.AddNumberOpen(std::string(key));
        OpenSeasonScreen(map, scene);
    }
    bool CanPlayOn(bool hasJustWon) const {
        return hasJustWon && SeasonInfo::Of(event).Record().CanReveiveMap();
    }
};
static constexpr DailyInvitation kToHalloween{EventType::VirenHalloween,
                                              PlayerPrefsConstants::event_halloween_first_open,
                                              SceneNameConstants::EVENT_VIRENT_POPUP};
static constexpr DailyInvitation kToChristmas{EventType::MerryChristmas,
                                              PlayerPrefsConstants::event_christmas_first_open,
                                              SceneNameConstants::EVENT_CHRISTMAS_POPUP};
static constexpr DailyInvitation kToBlackFriday{EventType::BlackFriday,
                                                PlayerPrefsConstants::event_black_friday_first_open,
                                                SceneNameConstants::BlackFridayScene};

// Who comes home from its battle with energy to spare is led back there.
static bool GoesOnWithHalloween() {
    return kToHalloween.IsLeftToday() && kToHalloween.CanPlayOn(WorldMapScene::CanShowHalloweenMap);
}
static const HomeRow<WorldMapPopup> kHalloweenPopup{{
    .order = 16,
    .isDue = [](WorldMapScene&) { return GoesOnWithHalloween() || kToHalloween.IsDue(); },
    .open =
        [](WorldMapScene& map) {
            if (GoesOnWithHalloween()) return OpenSeasonScreen(map, kToHalloween.scene);
            kToHalloween.Open(map);
        },
    .always = [](WorldMapScene&) { WorldMapScene::CanShowHalloweenMap = false; },
    .dated = Dated::Event,
}};
static const HomeRow<WorldMapPopup> kChristmasPopup{{
    .order = 17,
    .isDue =
        [](WorldMapScene&) {
            return kToChristmas.IsDue() && !kToChristmas.CanPlayOn(WorldMapScene::CanShowChristmasMap);
        },
    .open = [](WorldMapScene& map) { kToChristmas.Open(map); },
    .dated = Dated::Event,
}};
static const HomeRow<WorldMapPopup> kBlackFridayPopup{{
    .order = 18,
    .isDue = [](WorldMapScene&) { return kToBlackFriday.IsDue(); },
    .open = [](WorldMapScene& map) { kToBlackFriday.Open(map); },
    .dated = Dated::Event,
}};
