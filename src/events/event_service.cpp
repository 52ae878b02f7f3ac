/*
 * Keeps the schedule of events that comes with the remote settings and answers from it which
 * events are open. Each new schedule is handed to the players' records, and again whenever the
 * player is restored or the clock is synced. IsEventOpen asks the schedule, while IsEventOff asks
 * the dates kept in the record. The rest leads the player to an event by closing the current
 * screen and opening the scene from the event's row.
 */
#include "events/event_service.h"

#include <nlohmann/json.hpp>

#include "cloud/cloud_steps.h"
#include "cloud/game_remote_config.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/world_map.h"

static void ReadEventSchedule() {
    const std::string text = GameRemoteConfig::Instance().Document(GameRemoteConfig::event_config);
    std::optional<EventOnlineConfig> config = EventOnlineConfig::Parse(text);
    // A document that cannot be read leaves the earlier schedule in force.
    if (!config) return;
    EventService::Instance().SetData(std::move(*config));
    // Posted after the new data is set, so that the badges are counted from it.
    PostEvent(&EventService::Instance(), EventID::ReloadBadgeWorldMap);
}
static const FeatureRow<CloudStep> kScheduleStep{
    {.moment = CloudMoment::EventsScheduled, .run = ReadEventSchedule}};
// The schedule can be there before the player's data is read, and then the records need it once
// more.
static const FeatureRow<StartStep> kTellRecordsOnceRead{
    {.moment = StartMoment::DataRead, .order = -1, .run = [] {
         EventService::Instance().PassScheduleToRecords();
     }}};

EventService::EventService() {
    // A restored player has records that have not yet been told of the schedule.
    EventManager::PlayerRestored += {this, &EventService::PassScheduleToRecords};
    TimeManager::synced +=
        {this, &EventService::PassScheduleToRecords};  // nothing is open while nobody knows the day
}
EventService::~EventService() {
    EventManager::PlayerRestored -= {this, &EventService::PassScheduleToRecords};
}

std::optional<EventOnlineConfig> EventOnlineConfig::Parse(const std::string& text) {
    const Json document = JsonTree::TryParse(text);
    // Nothing is returned only when the document is no object. An object without eventConfig is a
    // valid schedule with no events, and it replaces the old one.
    if (!document.is_object()) {
        Log::Error("[RemoteConfig] the document event_config cannot be read");
        return std::nullopt;
    }
    EventOnlineConfig config;
    if (!document.contains("eventConfig")) return config;
    // Each entry stands alone: a bad one is logged and left out while the others are kept. The key
    // must be a number, so "12" is stored under 12 and "abc" is reported. A null is skipped
    // without a word.
    JsonTree::ForEachMember(document["eventConfig"], [&](const std::string& key, const Json& value) {
        if (value.is_null()) return;
        int type = 0;
        ScheduledEvent entry;
        if (ParseNumber(key, type) && FromJson(entry, value))
            config.eventConfig[type] = entry;
        else
            Log::Error("[Event] the schedule's entry " + key + " cannot be read");
    });
    return config;
}

void EventService::SetData(EventOnlineConfig dataConfig) {
    // The type is known only from the key, so it is copied into the entry before the records see
    // it.
    for (auto& [type, entry] : dataConfig.eventConfig) entry.eventType = type;
    _eventOnlineConfig = std::move(dataConfig);
    PassScheduleToRecords();
}

void EventService::PassScheduleToRecords() {
    for (const auto& [type, entry] : _eventOnlineConfig.eventConfig) {
        // The try is inside the loop, so a record that throws does not keep the following ones
        // from their entry. They are given addresses inside _eventOnlineConfig, which is why
        // SetData passes the schedule on again after replacing it.
        try {
            if (BaseEventItemData* record = FindRecord(static_cast<EventType>(type))) record->SetData(&entry);
        } catch (const std::exception& e) {
            Log::Warning(e.what());
        }
    }
}

const ScheduledEvent* EventService::GetEventData(EventType eventType) const {
    return _eventOnlineConfig.eventConfig.Find(static_cast<int>(eventType));
}

bool EventService::IsEventOpen(EventType eventType, bool canOpenNotInternet) const {
    // Callers that pass true get a yes without a connection, whatever the schedule says. Otherwise
    // an event without an entry is closed.
    if (canOpenNotInternet && !GlobalFunction::IsConnected()) return true;
    const ScheduledEvent* entry = GetEventData(eventType);
    return entry && entry->IsOpen();
}

bool EventService::IsEventOff(EventType eventType) {
    // The type must have a record, because the result is used unchecked. Membership, for one, has
    // none.
    const BaseEventItemData& record = *FindRecord(eventType);
    const int64_t now = TimeManager::Instance().SeasonNowInSeconds();
    // The start belongs to the event and the end does not. With a start of 100 and an end of 200,
    // 99 and 200 are off while 100 and 199 are not. A start of 0 means no known period, and such
    // an event is never reported as off.
    return record.TimeStart > 0 && (now < record.TimeStart || now >= record.TimeEnd);
}

bool EventService::RequireEventOn(EventType eventType) {
    if (!IsEventOff(eventType)) return true;
    Popups::ShowNotifyPopup(LocalizeUtils::GetText("event/is_over"));
    return false;
}

static const EventRow* FindRow(EventType eventType) {
    const auto rows = FeatureRow<EventRow>::Where(&EventRow::type, eventType);
    // If several rows name the same type, the last one counts.
    return rows.empty() ? nullptr : rows.back();
}

void EventService::OpenEvent(EventType eventType) {
    // Runs as the callback of Close below, after this function may have returned, so the type is
    // captured by value. A type without a row only closes the screen.
    auto open = [eventType] {
        if (eventType == EventType::Tournament || eventType == EventType::DailyDungeon)
            Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::COMING_SOON));
        else if (const EventRow* event = FindRow(eventType))
            event->isPopup ? SSSceneManager::Instance().PopUp(event->scene)
                           : SSSceneManager::Instance().AddScreen(event->scene);
    };
    SSSceneManager::Instance().Close(false, {this, "open", open});
}

static Routine WaitOpenEventPopup(EventType type) {
    // Keeps the map from opening its own popups while the screen closes and for a second after the
    // event was opened. The flag is cleared only at the end, so whoever stops this routine has to
    // start it again, as GoToEvent does.
    WorldMapScene::holdsPopupsBack = true;
    co_await Seconds(0.25f);
    EventService::Instance().OpenEvent(type);
    co_await Seconds(1);
    WorldMapScene::holdsPopupsBack = false;
}

void EventService::GoToEvent(EventType eventType) {
    // Its days wait for a network, and its button on the map is gone until then.
    if (eventType == EventType::EventRookieRush && !GlobalFunction::RequireConnection()) return;
    World::Instance().routines.StopTag("go_to_event");  // a second touch must not close the map as well
    World::Instance().Start(WaitOpenEventPopup(eventType), "go_to_event");  // it outlasts the hero room
}

BaseEventItemData* EventService::FindRecord(EventType eventType) {
    // A type without a name is only logged, and the search goes on.
    if (NamesOf(eventType).Name(static_cast<int>(eventType)).empty())
        Log::Error("Not implement: " + ToText(eventType));
    const EventRow* event = FindRow(eventType);
    return event && event->record ? &event->record() : nullptr;
}

void EventDataParse::Describe(Type<EventDataParse>& t) {
    t.Field("id", &EventDataParse::id);
    t.Field("event_type", &EventDataParse::event_type);
    t.Field("event_name", &EventDataParse::event_name);
    t.Field("event_data", &EventDataParse::event_data);
    t.Field("event_start", &EventDataParse::event_start);
    t.Field("event_end", &EventDataParse::event_end);
}

// The text is built from the fields named in Describe, so one missing there would be missing here.
std::string EventDataParse::ToString() const { return JsonTree::Print(ToJson(*this)); }

void IEventController::Describe(Type<IEventController>& t) {
    t.Base<Component>();
    t.Field("index", &IEventController::index);
    t.Action("OnTabBarChanged", &IEventController::OnTabBarChanged);
    t.Action("OnClickInfoBtn", &IEventController::OnClickInfoBtn);
}

void IEventController::OnTabBarChanged(int selected) {
    // The selected number is compared with the controller's own, so with index 1 only a change to
    // tab 1 loads its data.
    if (selected == index) LoadData();
}

void IEventController::OnClickInfoBtn() {
    Popups::ShowPageOfText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE), GetDescriptionInfo());
}
