// The schedule of the live events: which of them is open now, and the way to its screen. It comes once a run
// with the remote settings; until then every event is closed.
#pragma once
#include <functional>

#include "data/event_type.h"
#include "framework/rows/feature_row.h"
#include "player/events/event_record.h"

struct EventOnlineConfig {
    OrderedMap<int, ScheduledEvent> eventConfig;
    // From the document "event_config". An entry that cannot be read is logged and left out.
    static std::optional<EventOnlineConfig> Parse(const std::string& text);
};

// An event with a screen: a FeatureRow beside the event.
struct EventRow {
    EventType type = EventType::NONE;
    std::string_view scene{};
    bool isPopup = false;  // a panel: in the map's place it would stand before nothing
    std::function<BaseEventItemData&()> record{};  // none: the event asks the schedule itself
    int order = 0;
};

class EventService final : public Referable {
  public:
    EventService();
    ~EventService() override;
    static EventService& Instance() { return World::Instance().Service<EventService>(); }

    // Takes the place of the last schedule, and hands each entry to the player's record.
    void SetData(EventOnlineConfig dataConfig);
    // The same for a player who comes after the schedule, by a sign-out or a restore. Left in no season or in
    // an old one, he would lose with the next start whatever he earns and buys until then.
    void PassScheduleToRecords();
    // None when the schedule does not name it.
    const ScheduledEvent* GetEventData(EventType eventType) const;
    bool IsEventOpen(EventType eventType, bool canOpenNotInternet) const;
    // By the times in the player's record, which also knows them before the schedule has come. What he
    // gathers in the event then is gone with the next start, or belongs to a season that has not begun.
    static bool IsEventOff(EventType eventType);
    // For a screen that has outlasted its event: false, and he is told.
    static bool RequireEventOn(EventType eventType);
    // Closes what is on top, and then shows the event, whether it is open or not.
    void OpenEvent(EventType eventType);
    // The same from the hero room. The way leads over the map, which opens nothing of its own meanwhile.
    static void GoToEvent(EventType eventType);

    template <class T = BaseEventItemData>
    T* GetEventUserData(EventType eventType) const {
        return dynamic_cast<T*>(FindRecord(eventType));
    }

    bool IsNotifyOpenEventScene = false;
    void SetNotifyOpenEventScene(bool value) { IsNotifyOpenEventScene = value; }

  private:
    static BaseEventItemData* FindRecord(EventType eventType);
    EventOnlineConfig _eventOnlineConfig;
};

// An event as a list of announcements would describe it.
struct EventDataParse {
    std::string id;
    int event_type = 0;
    std::string event_name, event_data;
    int64_t event_start = 0, event_end = 0;
    static void Describe(Type<EventDataParse>& t);

    // ---- nobody calls these at present ----
    std::string ToString() const;
};

// An event's page behind a tab.
class IEventController : public Component {
  public:
    int index = 0;
    static void Describe(Type<IEventController>& t);

    virtual void LoadData() = 0;
    virtual std::string GetDescriptionInfo() const = 0;
    void OnTabBarChanged(int selected);
    void OnClickInfoBtn();
};
