// Which screen and which record each event has, and what the records ask of the events in turn.
#include "data/names/scene_names.h"
#include "events/event_end.h"
#include "events/event_service.h"
#include "events/period_bundles.h"
#include "player/base_user.h"
#include "services/ads_manager.h"

namespace {

namespace Scenes = SceneNameConstants;

// Both member pointers are template arguments, so each record gets a plain function without
// parameters that a row can store. The player is looked up at each call and not when the static
// table is built, which happens before there is a player to read.
template <auto Owner, auto Record>
BaseEventItemData& RecordOf() {
    return BaseUser::Instance().*Owner.*Record;
}
// These events share one screen, so the scene is fixed. The false makes OpenEvent add it as a
// screen and not as a popup.
template <auto Record>
EventRow Lasting(EventType type) {
    return {type, Scenes::EventScene, false, RecordOf<&BaseUser::LastingEvents, Record>};
}
// Like Lasting, but with a scene of its own and a record in EventData.
template <auto Record>
EventRow Season(EventType type, std::string_view scene) {
    return {type, scene, false, RecordOf<&BaseUser::EventData, Record>};
}
// The true makes OpenEvent show the scene as a popup over what is there.
template <auto Record>
EventRow Sale(EventType type, std::string_view scene) {
    return {type, scene, true, RecordOf<&BaseUser::EventData, Record>};
}

using KnownEvent = FeatureRow<EventRow>;
// OpenEvent finds its scene here and the schedule finds its record, so an event without a row gets
// neither. Membership names no record: FindRecord answers null for it and the schedule passes it
// by.
const KnownEvent kEvents[] = {
    KnownEvent({EventType::Membership, Scenes::EventScene}),
    KnownEvent(Lasting<&LastingEvents::battlePassEventData>(EventType::BattlePass)),
    KnownEvent(Lasting<&LastingEvents::periodBundles>(EventType::LimitedBundle)),
    KnownEvent(
        Season<&EventData::halloweenEventData>(EventType::VirenHalloween, Scenes::EVENT_HALLOWEEN_POPUP)),
    KnownEvent(Season<&EventData::blackFridayEventData>(EventType::BlackFriday, Scenes::BlackFridayScene)),
    KnownEvent(
        Season<&EventData::christmasEventData>(EventType::MerryChristmas, Scenes::EVENT_CHRISTMAS_POPUP)),
    KnownEvent(Season<&EventData::newYearEventData>(EventType::NewYear, Scenes::EVENT_NEWYEAR_POPUP)),
    KnownEvent(Sale<&EventData::eventColosseumData>(EventType::EventColosseum, Scenes::EVENT_COLOSSEUM)),
    KnownEvent(Sale<&EventData::eventSummerData>(EventType::EventSummer, Scenes::EVENT_SUMMER)),
    KnownEvent(Sale<&EventData::eventFlashSaleNewRuneData>(EventType::EventNewRune, Scenes::EVENT_NEW_RUNE)),
    KnownEvent(Sale<&EventData::eventRookieRushData>(EventType::EventRookieRush, Scenes::EVENT_ROOKIE_RUSH)),
    KnownEvent(
        Sale<&EventData::eventFlashSaleNewRune1Data>(EventType::EventNewRune1, Scenes::EVENT_NEW_RUNE_1)),
    KnownEvent(Sale<&EventData::eventTrialOfGodData>(EventType::EventToG, Scenes::EVENT_TRIAL_OF_GOD)),
    KnownEvent(Sale<&EventData::reinhardSkinFlashSaleData>(EventType::EventReinhardSkin,
                                                           Scenes::EVENT_REINHARD_SKIN)),
};

// Lets the records ask about the schedule, the videos and the bundles through an interface,
// without knowing the services behind it.
struct EventAnswers final : EventHooks {
    // Null when the schedule has no entry for the type, so the caller has to check.
    const ScheduledEvent* Entry(EventType type) const override {
        return EventService::Instance().GetEventData(type);
    }
    bool CanShowVideo(AdsPlacementType placement) const override {
        return AdsManager::Instance().CanOfferVideo(placement);
    }
    const std::vector<ShopItemData>& Bundles(BundlePeriod period) const override {
        return GetBundles(period);
    }
    // The way back from a record to the payments: the rows of EventEnd for this type decide what
    // is given.
    void GiveUnclaimed(EventType type) const override { EventEnd::GiveUnclaimed(type); }
} aroundEvents;

}  // namespace
