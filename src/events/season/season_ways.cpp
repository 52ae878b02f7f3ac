// The ways from the map of the world into the seasons and Black Friday: their buttons, and the screens that
// open by themselves.
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "events/season/season_info.h"
#include "home/invitations.h"
#include "home/world_map.h"
#include "player/event_data.h"

static void OpenSeasonScreen(WorldMapScene& map, std::string_view scene, bool isPopup = false) {
    // UpdateBadge goes along as the closing callback, so the map can bring its badges up to date
    // with what the player did in the screen. Both the buttons and the popups come through here,
    // which keeps that step in one place.
    map.Open({.scene = scene, .isPopup = isPopup, .onClosed = &WorldMapScene::UpdateBadge});
}

// Opens all of the season, or only its bundles.
static WorldMapOffer SeasonButton(EventType type, WorldMapOffer button, std::string_view scene,
                                  bool isForBundles = false) {
    // Only the name is captured from the button. Using button itself in the lambda would copy the
    // whole offer into its own state. The scene is captured as a view, so its text must live as
    // long as the row.
    button.state = [=, name = button.button] {
        const SeasonInfo& season = SeasonInfo::Of(type);
        const SeasonEventRecord& record = season.Record();
        if (isForBundles)
            return EventButtonState(type, Invitations::InvitesAway(name, record.CanReceiveBundle()));
        // A season without a questScene is played from its own screen. There CanPlayOrClaim counts
        // only as an invitation; with a questScene it makes isWaiting true.
        const bool isToPlay = season.questScene.empty();
        const bool isWaiting = record.CanReceiveLevelPass() || (!isToPlay && season.CanPlayOrClaim());
        const bool isInvited = season.CanPlayOrClaim() || record.CanReceiveBundle() || record.CanExchange();
        // If isWaiting is true, || skips the call to Invitations::Invites. Otherwise the answer
        // for this button's name decides, even when isInvited is true.
        return EventButtonState(type, isWaiting || Invitations::Invites(name, isInvited));
    };
    // isForBundles doubles as isPopup: the bundle scene opens as a popup, while the season scenes
    // do not, although their constants end in _POPUP.
    button.tap = [=](WorldMapScene& map) { OpenSeasonScreen(map, scene, isForBundles); };
    return button;
}

static const FeatureRow<WorldMapOffer> kHalloweenOffer(
    SeasonButton(EventType::VirenHalloween,
                 {.order = 5,
                  .button = "HalloweenButton",
                  .icon = "Events/sign_halloween",
                  .text = LocalizeKey::halloween_title},
                 SceneNameConstants::EVENT_HALLOWEEN_POPUP));
static const FeatureRow<WorldMapOffer> kChristmasOffer(SeasonButton(
    EventType::MerryChristmas,
    {.order = 8, .button = "ChristmasButton", .icon = "UI/snow_globe", .text = LocalizeKey::christmas_title},
    SceneNameConstants::EVENT_CHRISTMAS_POPUP));
// Has the same event and the same order, 8, as kChristmasOffer, but its own button name, under
// which Invitations is asked.
static const FeatureRow<WorldMapOffer> kChristmasBundleOffer(
    SeasonButton(EventType::MerryChristmas,
                 {.order = 8, .button = "ChristmasBundleButton", .icon = "UI/gift", .text = "event/bundles"},
                 SceneNameConstants::CHRISTMAS_BUNDLE_SCENE, true));
static const FeatureRow<WorldMapOffer> kNewYearOffer(SeasonButton(
    EventType::NewYear,
    {.order = 9, .button = "NewYearButton", .icon = "UI/lantern", .text = LocalizeKey::newyear_title},
    SceneNameConstants::EVENT_NEWYEAR_POPUP));
// Built without SeasonButton, so it reads no SeasonInfo and always hands false to
// EventButtonState.
static const FeatureRow<WorldMapOffer> kBlackFridayOffer{{
    .order = 6,
    .button = "BlackFridayButton",
    .icon = "Events/black_friday_sign",
    .text = "event/black_friday_title",
    .state = [] { return EventButtonState(EventType::BlackFriday, false); },
    .tap = [](WorldMapScene& map) { OpenSeasonScreen(map, SceneNameConstants::BlackFridayScene); },
}};

static WorldMapPopup SeasonCall(int order, EventType event, std::string_view scene,
                                PopupKind kind = PopupKind::Event) {
    // Sets neither isDue nor always, which keep their defaults; BackTo below fills in both.
    return {.order = order, .kind = kind, .name = scene, .event = event, .open = [scene](WorldMapScene& map) {
                OpenSeasonScreen(map, scene);
            }};
}
// Must stay above kBackToHalloween, which copies from this row while it is being built. Statics of
// one source file are built from top to bottom, and the same holds for the Christmas and New Year
// rows.
static const FeatureRow<WorldMapPopup> kHalloweenPopup{
    SeasonCall(16, EventType::VirenHalloween, SceneNameConstants::EVENT_HALLOWEEN_POPUP)};
static const FeatureRow<WorldMapPopup> kChristmasPopup{
    SeasonCall(17, EventType::MerryChristmas, SceneNameConstants::EVENT_CHRISTMAS_POPUP)};
static const FeatureRow<WorldMapPopup> kNewYearPopup{
    SeasonCall(18, EventType::NewYear, SceneNameConstants::EVENT_NEWYEAR_POPUP)};
static const FeatureRow<WorldMapPopup> kBlackFridayPopup{
    SeasonCall(4, EventType::BlackFriday, SceneNameConstants::BlackFridayScene, PopupKind::Offer)};

// Who has won its battle and has energy for another is led back there.
static WorldMapPopup BackTo(const FeatureRow<WorldMapPopup>& call, bool& hasWon) {
    // Copied out so that the lambdas hold the event itself and no reference to the other row.
    const EventType season = call.row.event;
    // The order -9 lies below all other popup orders here, which run from 4 to 18. hasWon is
    // captured by reference, so isDue sees the flag as it is when asked, and the flag must outlive
    // the row. `always` clears it, so it has to run after isDue has read it.
    return {
        .order = -9,
        .kind = PopupKind::WayOn,
        .event = season,
        .isDue = [&hasWon, season](
                     WorldMapScene&) { return hasWon && SeasonInfo::Of(season).Record().HasEnergyToPlay(); },
        .open = call.row.open,
        .always = [&hasWon](WorldMapScene&) { hasWon = false; }};
}
static const FeatureRow<WorldMapPopup> kBackToHalloween{
    BackTo(kHalloweenPopup, WorldMapScene::hasWonHalloween)};
static const FeatureRow<WorldMapPopup> kBackToChristmas{
    BackTo(kChristmasPopup, WorldMapScene::hasWonChristmas)};
static const FeatureRow<WorldMapPopup> kBackToNewYear{BackTo(kNewYearPopup, WorldMapScene::hasWonNewYear)};
