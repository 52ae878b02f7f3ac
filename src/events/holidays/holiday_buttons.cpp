// The ways from the map of the world into the seasons and Black Friday: their buttons, and the screens that
// open by themselves.
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "events/holidays/holiday_info.h"
#include "home/daily_badges.h"
#include "home/world_map.h"
#include "player/event_data.h"

// The signs are refreshed when the screen closes, since what was claimed or played there can
// change their dots.
static void OpenHolidayScreen(WorldMapScene& map, std::string_view scene, bool isPopup = false) {
    map.Open({.scene = scene, .isPopup = isPopup, .onClosed = &WorldMapScene::RefreshSigns});
}

// Opens all of the season, or only its bundles.
static WorldMapOffer HolidayButton(EventType type, WorldMapOffer button, std::string_view scene,
                                   bool isForBundles = false) {
    // The callback outlives this function, so everything is captured by value. The name is taken
    // out on its own because `button` is still being built and is gone by the time the map asks
    // for the state.
    button.state = [=, name = button.button] {
        // Looked up at each call and not when the button is made, which happens at program start.
        const HolidayInfo& season = HolidayInfo::Of(type);
        const HolidayRecord& record = season.Record();
        // The button for bundles alone leaves out pass, play and exchange: its dot depends only on
        // a bundle that can be received.
        if (isForBundles)
            return EventButtonState(type, DailyBadges::ShowsAfterFirstDay(name, record.CanReceiveBundle()));
        // A season without a quest screen is one to play, and there a chance to play is only an
        // invitation, not something waiting.
        const bool isToPlay = season.questScene.empty();
        const bool isWaiting = record.CanReceiveLevelPass() || (!isToPlay && season.CanPlayOrClaim());
        const bool isInvited = season.CanPlayOrClaim() || record.CanReceiveBundle() || record.CanExchange();
        // What is waiting shows the dot without asking DailyBadges; an invitation has to pass
        // ShowsToday. Say that only CanPlayOrClaim holds: with a quest screen `isWaiting` is true
        // and the dot shows, without one it is left to ShowsToday.
        return EventButtonState(type, isWaiting || DailyBadges::ShowsToday(name, isInvited));
    };
    // `scene` is a view that does not own its text, so callers must pass a constant that lives as
    // long as the program. Bundles open as a popup, the whole season does not.
    button.tap = [=](WorldMapScene& map) { OpenHolidayScreen(map, scene, isForBundles); };
    return button;
}

static const FeatureRow<WorldMapOffer> kHalloweenOffer(
    HolidayButton(EventType::VirenHalloween,
                  {.order = 5,
                   .button = "HalloweenButton",
                   .icon = "Events/sign_halloween",
                   .text = LocalizeKey::halloween_title},
                  SceneNameConstants::EVENT_HALLOWEEN_POPUP));
static const FeatureRow<WorldMapOffer> kChristmasOffer(HolidayButton(
    EventType::MerryChristmas,
    {.order = 8, .button = "ChristmasButton", .icon = "UI/snow_globe", .text = LocalizeKey::christmas_title},
    SceneNameConstants::EVENT_CHRISTMAS_POPUP));
// Belongs to the same event as the button above and shares its order; the `true` at the end makes
// it go by bundles alone.
static const FeatureRow<WorldMapOffer> kChristmasBundleOffer(
    HolidayButton(EventType::MerryChristmas,
                  {.order = 8, .button = "ChristmasBundleButton", .icon = "UI/gift", .text = "event/bundles"},
                  SceneNameConstants::CHRISTMAS_BUNDLE_SCENE, true));
static const FeatureRow<WorldMapOffer> kNewYearOffer(HolidayButton(
    EventType::NewYear,
    {.order = 9, .button = "NewYearButton", .icon = "UI/lantern", .text = LocalizeKey::newyear_title},
    SceneNameConstants::EVENT_NEWYEAR_POPUP));
// Does not go through HolidayButton: no season's record is asked, and the dot is fixed at false.
static const FeatureRow<WorldMapOffer> kBlackFridayOffer{{
    .order = 6,
    .button = "BlackFridayButton",
    .icon = "Events/black_friday_sign",
    .text = "event/black_friday_title",
    .state = [] { return EventButtonState(EventType::BlackFriday, false); },
    .tap = [](WorldMapScene& map) { OpenHolidayScreen(map, SceneNameConstants::BlackFridayScene); },
}};

// Sets no `isDue`, so beyond its event the popup brings no condition of its own. The view `scene`
// is captured as it is and needs a text that lasts.
static WorldMapPopup HolidayPopup(int order, EventType event, std::string_view scene,
                                  PopupKind kind = PopupKind::Event) {
    return {.order = order, .kind = kind, .name = scene, .event = event, .open = [scene](WorldMapScene& map) {
                OpenHolidayScreen(map, scene);
            }};
}
static const FeatureRow<WorldMapPopup> kHalloweenPopup{
    HolidayPopup(16, EventType::VirenHalloween, SceneNameConstants::EVENT_HALLOWEEN_POPUP)};
static const FeatureRow<WorldMapPopup> kChristmasPopup{
    HolidayPopup(17, EventType::MerryChristmas, SceneNameConstants::EVENT_CHRISTMAS_POPUP)};
static const FeatureRow<WorldMapPopup> kNewYearPopup{
    HolidayPopup(18, EventType::NewYear, SceneNameConstants::EVENT_NEWYEAR_POPUP)};
// The only one here of kind Offer; the seasons keep the default, Event.
static const FeatureRow<WorldMapPopup> kBlackFridayPopup{
    HolidayPopup(4, EventType::BlackFriday, SceneNameConstants::BlackFridayScene, PopupKind::Offer)};

// Who has won its battle and has energy for another is led back there.
static WorldMapPopup BackTo(const FeatureRow<WorldMapPopup>& call, bool& hasWon) {
    // Reads a row that must already be built. Statics in one source file are built from top to
    // bottom, so each BackTo row has to stay below the popup it copies from.
    const EventType season = call.row.event;
    // `hasWon` is captured by reference, because the win comes long after this row is made; it
    // must therefore be a static flag and never a local one. `always` sets it back to false, so
    // that one win does not lead the player back again and again.
    return {
        .order = -9,
        .kind = PopupKind::WayOn,
        .event = season,
        .isDue = [&hasWon, season](
                     WorldMapScene&) { return hasWon && HolidayInfo::Of(season).Record().HasEnergyToPlay(); },
        .open = call.row.open,
        .always = [&hasWon](WorldMapScene&) { hasWon = false; }};
}
// Takes the event and the way to open it from the popup above, so both lead to the same screen.
static const FeatureRow<WorldMapPopup> kBackToHalloween{
    BackTo(kHalloweenPopup, WorldMapScene::hasWonHalloween)};
static const FeatureRow<WorldMapPopup> kBackToChristmas{
    BackTo(kChristmasPopup, WorldMapScene::hasWonChristmas)};
static const FeatureRow<WorldMapPopup> kBackToNewYear{BackTo(kNewYearPopup, WorldMapScene::hasWonNewYear)};
