// When a live event runs, and what the player's record of every event has in common: the season that it
// belongs to, its time and its quests.
//
//     struct SummerData final : SubRecord<SummerData, BaseEventItemData> {
//         static void Describe(Type<SummerData>& t);  // begins with t.Base<BaseEventItemData>()
//         void ResetEvent(const EventOnlineData& online) override;  // calls the base's
//     };
#pragma once
#include "player/quest_item.h"
#include "player/record.h"

// One event of the schedule. Times are the server's, in seconds since 1970.
struct EventOnlineData {
    int eventType = 0;
    int seasionId = 0;
    bool isLive = false;
    int64_t startTime = 0;  // below 0: it has no window, and is open while it is live
    int64_t endTime = 0;
    static void Describe(Type<EventOnlineData>& t);

    bool IsOpenEvent() const { return CheckOpenTime(); }
    bool CheckOpenTime() const;
    // Below 0 once it is over.
    int64_t TimeRemain() const;
};

// Nothing here has the record saved: it is written with the next change of the player.
class BaseEventItemData : public IChildrenData, public QuestProgress {
  public:
    BaseEventItemData() = default;
    BaseEventItemData(int eventType, bool isOpen) : eventType(eventType), isOpenEvent(isOpen) {}
    static void Describe(Type<BaseEventItemData>& t);

    int eventType = 0;
    int seasonId = 0;
    bool isOpenEvent = false;  // when the schedule last came
    int64_t TimeStart = 0, TimeEnd = 0;
    bool FirstOpened = false;  // it has opened by itself in this run

    void InitData() override;
    // Forgets the player's progress and begins the season of that entry.
    virtual void ResetEvent(const EventOnlineData& online);
    // Follows the schedule; none: the event is not in it.
    virtual void SetData(const EventOnlineData* online);

    int64_t TimeRemain() const;
    void SetIsOpen(bool value) { isOpenEvent = value; }
    void SetTimeStartEvent(int64_t time) { TimeStart = time; }
    void SetTimeEndEvent(int64_t time) { TimeEnd = time; }
    void SetEventType(int type) { eventType = type; }

  private:
    void Follow(const EventOnlineData& online);
};
