// When a live event runs, and what the player's record of every event has in common: the season that it
// belongs to, its time and its quests.
//
//     struct SummerData final : SubRecord<SummerData, BaseEventItemData> {
//         static void Describe(Type<SummerData>& t);  // begins with t.Base<BaseEventItemData>()
//         void ResetEvent(const ScheduledEvent& online) override;  // calls the base's
//     };
#pragma once
#include "data/ads_placement.h"
#include "data/event_type.h"
#include "data/table_kind.h"
#include "player/quest_item.h"
#include "player/saved_record.h"

// One event of the schedule. Times are the server's, in seconds since 1970.
struct ScheduledEvent {
    int eventType = 0;
    int seasonId = 0;
    bool isLive = false;
    int64_t startTime = 0;  // below 0: it has no window, and is open while it is live
    int64_t endTime = 0;
    static void Describe(Type<ScheduledEvent>& t);

    bool IsOpen() const;
    // Below 0 once it is over.
    int64_t TimeRemain() const;
};

struct ShopItemData;
enum class BundlePeriod { Daily, Weekly, Monthly };

// What the records need of the floors above them. The events answer.
struct EventHooks {
    // None when the schedule does not name it.
    virtual const ScheduledEvent* Entry(EventType type) const = 0;
    virtual bool CanShowVideo(AdsPlacementType placement) const = 0;
    virtual const std::vector<ShopItemData>& Bundles(BundlePeriod period) const = 0;
    // Gives the player what he has reached in that event and not taken, before its record forgets it.
    virtual void GiveUnclaimed(EventType type) const = 0;
    bool IsOpen(EventType type) const { return Entry(type) && Entry(type)->IsOpen(); }
    static const EventHooks& Current() { return *current; }

  protected:
    EventHooks() { current = this; }
    ~EventHooks() = default;

  private:
    static inline const EventHooks* current = nullptr;
};

// An event that is over and has paid what the player had left in it, until he has been told.
struct EndedEvent {
    std::string name;  // the key of its text
    std::vector<GiftItem> gifts;
    BaseItem changed;  // its currency, for which rubies came
    static void Describe(Type<EndedEvent>& t);
};

// How often each bundle, exchange or step was had. Whoever counts has the record saved.
struct BundlesBought {
    OrderedMap<int, int> Map;
    static void Describe(Type<BundlesBought>& t);

    int GetNumberPurchased(int key) const { return Map.Contains(key) ? *Map.Find(key) : 0; }
    void AddNumberPurchased(int key) { ++Map[key]; }
    void ResetBundle(int key) { Map.Remove(key); }
    void ResetAll() { Map.Clear(); }
};

// The same for the bundles of a flash sale, by their places in its table.
struct SaleCounts {
    OrderedMap<int, int> dataQuantityBundlesPurchased;

    // An unknown bundle gets an entry.
    int QuantityBundlePurchased(int indexBundle) { return dataQuantityBundlesPurchased[indexBundle]; }
    void CountBundlePurchased(int indexBundle) { ++dataQuantityBundlesPurchased[indexBundle]; }
};

// Nothing here has the record saved: it is written with the next change of the player.
class BaseEventItemData : public RecordPart, public QuestProgress {
  public:
    static void Describe(Type<BaseEventItemData>& t);

    int eventType = 0;
    int seasonId = 0;
    bool isOpenEvent = false;  // when the schedule last came
    int64_t TimeStart = 0, TimeEnd = 0;

    void InitData() override;
    // Forgets the player's progress and begins the season of that entry.
    virtual void ResetEvent(const ScheduledEvent& online);
    // Follows the schedule; none: the event is not in it.
    virtual void SetData(const ScheduledEvent* online);
    // By the server's clock.
    virtual bool IsOver() const;
    // Looks at the clock: he is here while it is on, or it is over and pays what he has left in it. Once a
    // season, and only to who has been here.
    void CheckEnd(EventType type, bool isOpen);

    int64_t TimeRemain() const;
    void SetIsOpen(bool value) { isOpenEvent = value; }
    // What the player has chosen for the offers of that table is not to come back in the next season.
    static void ForgetChoices(TableKind table);

  private:
    void Follow(const ScheduledEvent& online);
    void BeginSeason(const ScheduledEvent& online, bool isPast);
    void GiveUnclaimed(EventType type);
    bool isUnsettled = false;  // he has been here, and it has not paid
    bool hasEnded = false;     // and forgotten what he did in it

  public:
    // ---- nobody calls these at present ----
    void SetTimeStartEvent(int64_t time) { TimeStart = time; }
    void SetTimeEndEvent(int64_t time) { TimeEnd = time; }
    void SetEventType(int type) { eventType = type; }
};
