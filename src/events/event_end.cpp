/*
 * Pays out what a player left unclaimed in events that are over, and tells him of it on the world
 * map, one window at a time. GiveUnclaimed runs the payments of a type and ShowOnMap queues each
 * result in EventData.endedEvents, which is saved with the player. CheckEventEnds has the records
 * look for ends and asks the map for its next popup if anything waits. ShowEndedEvents then
 * empties the queue from the front.
 */
#include "events/event_end.h"

#include "cloud/player_cloud.h"
#include "data/names/scene_names.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/timer_service.h"
#include "home/popup_director.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/gift_popup.h"
#include "rewards/reward_utils.h"

void EventEnd::GiveUnclaimed(EventType type) {
    // Held until the function returns, so that it covers all the payments of the loop.
    const Lineage::UncountedChanges byItself;
    // A type may have several rows, and each result is queued on its own.
    for (const EventEnd* end : FeatureRow<EventEnd>::Where(&EventEnd::type, type)) ShowOnMap(end->pay());
}

void EventEnd::ShowOnMap(EndedEvent end) {
    // An end that paid nothing gets no window.
    if (end.gifts.empty()) return;
    EventData& events = BaseUser::Instance().EventData;
    // Several lists of quests end with the same midnight: one window tells of them.
    const auto waiting = std::ranges::find(events.endedEvents, EventEnd::kQuests, &EndedEvent::name);
    // The waiting gifts join the new ones and the old entry goes, so at most one entry of quests
    // is left. With two gifts waiting and one new, a single entry is made from all three. The
    // iterator must be used before push_back, which may invalidate it.
    if (end.name == EventEnd::kQuests && waiting != events.endedEvents.end()) {
        AppendGifts(end.gifts, waiting->gifts);
        events.endedEvents.erase(waiting);
    }
    end.gifts = RewardUtils::CompactGift(end.gifts);
    events.endedEvents.push_back(std::move(end));
    events.QueueSave();
}

// One may have begun or ended while the game ran. What he has open of it pays until he closes it.
static void CheckEventEnds(WorldMapScene& map) {
    // The cloud's answer can arrive when another screen is in front.
    if (SSSceneManager::Instance().GetCurrentScreen() != SceneNameConstants::WORLD_MAP) return;
    const EventService& events = EventService::Instance();
    // Passing false keeps a lost connection from counting as an open event. A type with a row here
    // needs a record, since CheckEnd is called on it at once.
    for (const EventEnd* end : FeatureRow<EventEnd>::All())
        events.GetEventUserData(end->type)->CheckEnd(end->type, events.IsEventOpen(end->type, false));
    if (!BaseUser::Instance().EventData.endedEvents.empty())
        TimerService::Instance().Invoke(&map, &WorldMapScene::OpenNextPopup, 1);
}
static const FeatureRow<WorldMapStep> kSettleEvents{
    {.moment = VisitMoment::EnergyReloaded, .order = -1, .run = CheckEventEnds}};
// First Days wait for what his account tells of his other devices.
static const FeatureRow<WorldMapStep> kSettleFirstDays{
    {.moment = VisitMoment::Created, .run = [](WorldMapScene& map) {
         PlayerCloud::userRead += {&map, "ends", [&map](bool) { CheckEventEnds(map); }};
     }}};

static std::string SourceText(const EndedEvent& end) {
    // A quantity below 1 means that nothing was exchanged, so the text names no currency.
    if (end.changed.quantity < 1) return LocalizeUtils::GetText("event/left_gifts");
    return LocalizeUtils::GetFormattedText("event/left_currency",
                                           {LocalizeUtils::GetItemName(end.changed), end.changed.quantity});
}

static std::string TitleOf(const EndedEvent& end) {
    const std::string name = LocalizeUtils::GetText(end.name);
    return end.name == EventEnd::kQuests ? name : LocalizeUtils::GetFormattedText("event/over_title", {name});
}

// One after the other, and then what else is due.
static void ShowEndedEvents(WorldMapScene& map) {
    EventData& events = BaseUser::Instance().EventData;
    if (events.endedEvents.empty()) return map.OpenNextPopup();
    // Taken out and saved before the window opens, so the same notice does not return after a
    // restart. The gifts were already paid. With two entries waiting, the first two calls show a
    // window each and the third hands over to the map's next popup.
    const EndedEvent end = std::move(events.endedEvents.front());
    events.endedEvents.erase(events.endedEvents.begin());
    events.QueueSave();
    Popups::ShowGiftPopup(RewardGiftPopupData{end.gifts, SourceText(end), TitleOf(end)}, {},
                          {&map, "next end", [&map] { ShowEndedEvents(map); }});
}
static const FeatureRow<WorldMapPopup> kPaidEnds{{
    .order = -10,
    .kind = PopupKind::Notice,
    .name = PopupDirector::kEndedEvents,
    .isDue = [](WorldMapScene&) { return !BaseUser::Instance().EventData.endedEvents.empty(); },
    .open = ShowEndedEvents,
}};
