/*
 * Checks how the event service decides from a schedule and the clock whether an event is open, and
 * what a new schedule does to stored progress. A helper builds a schedule with one event, its
 * times relative to now, and passes it through the real parser into the service. Setting it
 * replaces the former schedule and reaches the records registered for its events, which then keep
 * or reset their progress. Other tests cover opening an event over a popup and reading a schedule
 * with broken entries.
 */
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "events/event_service.h"
#include "framework/time/time_manager.h"
#include "home/frame_clock_test.h"

namespace {

// A minimal progress record with one field beyond the base. Its reset calls the base first and
// then clears its own points, so a test can see whether both parts were reset.
struct PassRecord final : SubRecord<PassRecord, BaseEventItemData> {
    int points = 0;
    static void Describe(Type<PassRecord>& t) {
        t.Base<BaseEventItemData>();
        t.Field("points", &PassRecord::points).Json("10");
    }
    void ResetEvent(const ScheduledEvent& online) override {
        BaseEventItemData::ResetEvent(online);
        points = 0;
    }
};

struct EventSchedule : FrameClockTest {
    EventService& events = EventService::Instance();
    void SetUp() override {
        FrameClockTest::SetUp();
        Open("WorldMap");
    }
    static int64_t Now() { return TimeManager::Instance().NowInSeconds(); }
    // Its times count from now.
    void Schedule(int season, bool isLive, int64_t start, int64_t end) {
        // Doubled braces are fmt's way to write a single one. The event is known by its key 3001
        // and not by the eventType inside the entry, as the saved record checked further down
        // shows.
        events.SetData(*EventOnlineConfig::Parse(fmt::format(
            R"({{"eventConfig":{{"3001":{{"eventType":5,"seasionId":{},"isLive":{},"startTime":{},"endTime":{}}}}}}})",
            season, isLive, Now() + start, Now() + end)));
    }
    bool IsOpen() const { return events.IsEventOpen(EventType::BlackFriday, false); }
};

}  // namespace

TEST_F(EventSchedule, AnEventIsOpenStrictlyWithinItsWindowByTheServersClock) {
    EXPECT_TRUE(events.IsEventOpen(EventType::DailyDungeon, false)) << "the fetched schedule";
    // Both bounds are excluded: a window that starts or ends at this very second is closed. One
    // that ends before it starts is closed too, and so is an event that is not live, even within
    // its times.
    const std::tuple<bool, int, int, bool> cases[] = {{true, -1, 1, true},
                                                      {true, 0, 9, false},
                                                      {true, -9, 0, false},
                                                      {true, 9, -9, false},
                                                      {false, -9, 9, false}};
    for (const auto& [isLive, start, end, isOpen] : cases) {
        Schedule(1, isLive, start, end);
        EXPECT_EQ(IsOpen(), isOpen) << start << " " << end;
    }
    EXPECT_EQ(events.GetEventData(EventType::DailyDungeon), nullptr) << "schedules are not merged";

    Schedule(1, true, -9, 9);
    // Without a synced clock even the running event counts as closed.
    TimeManager::Instance().IsSyncedTimeWithServer = false;
    EXPECT_FALSE(IsOpen());
    // A start of -1 needs no clock, so this entry is open while the clock is still unsynced.
    EXPECT_TRUE((ScheduledEvent{.isLive = true, .startTime = -1}.IsOpen()));
    // The daily dungeon is no longer in the schedule. With true as the second argument it stays
    // closed while there is a network and opens when there is none.
    EXPECT_FALSE(events.IsEventOpen(EventType::DailyDungeon, true));
    Do("set network off\nwait 3");
    EXPECT_TRUE(events.IsEventOpen(EventType::DailyDungeon, true));
}

TEST_F(EventSchedule, ProgressLastsUntilTheEndOrTheNextSeason) {
    PassRecord pass;
    // The schedule reaches the local record through this registered row. The record is declared
    // first, so it is destroyed after the row that refers to it.
    const FeatureRow<EventRow> row{
        {.type = EventType::BlackFriday, .record = [&]() -> BaseEventItemData& { return pass; }}};
    // Progress is kept when the same season is merely switched off. It is cleared when the end has
    // passed, here by one second, or when the season id changes from 1 to 2.
    const std::tuple<int, bool, int, bool> cases[] = {
        {1, true, 3600, true}, {1, false, 3600, true}, {1, true, -1, false}, {2, true, 3600, false}};
    for (const auto& [season, isLive, end, isKept] : cases) {
        Schedule(1, true, -9999, 9999);
        pass.points = 7;
        pass.AddMissingQuests(2);
        Schedule(season, isLive, -9999, end);
        EXPECT_EQ(pass.points, isKept ? 7 : 0) << season << " " << end;
        EXPECT_EQ(pass.QuestMap.IsEmpty(), !isKept);
        // Times count from now, so the remaining time equals the given end, and it is negative
        // once the event is over.
        EXPECT_EQ(pass.TimeRemain(), end);
    }
    // The last case left season 2 with no quests. Adding one gives the saved copy something to
    // bring back besides its ids.
    pass.AddMissingQuests(1);
    PassRecord loaded;
    ASSERT_TRUE(FromJson(loaded, ToJson(pass)));
    EXPECT_EQ(std::tuple(loaded.eventType, loaded.seasonId, loaded.QuestMap.Count()),
              std::tuple(3001, 2, 1u));
}

TEST_F(EventSchedule, TheWayToAnEventClosesWhatIsOnTopFirst) {
    // Both ways close the mine popup. NONE then shows nothing more, while the tournament ends in a
    // notice.
    for (const auto& [type, after] : {std::pair(EventType::NONE, "expect not NotifyPopupScene"),
                                      std::pair(EventType::Tournament, "expect NotifyPopupScene")}) {
        Do("wait 1\npopup CrystalMinePopup\nwait 0.5");
        events.OpenEvent(type);
        Do(std::string("wait 1\nexpect not CrystalMinePopup\n") + after);
    }
}

TEST_F(EventSchedule, ABrokenEntryLeavesTheOthers) {
    int errors = 0;
    // The listener refers to a local counter, so the former one must be back before the test ends.
    const auto before = std::exchange(
        Log::listener, [&](Log::Level level, std::string_view) { errors += level == Log::Level::Error; });
    // The array given for isLive is the one error that gets logged. The null entry is passed over
    // without one, and the sound entry after them still opens.
    events.SetData(*EventOnlineConfig::Parse(
        R"({"eventConfig":{"1":{"isLive":[]},"2":null,"3001":{"isLive":true,"startTime":-1}}})"));
    Log::listener = before;
    EXPECT_EQ(errors, 1);
    EXPECT_TRUE(IsOpen());
    EXPECT_EQ(events.GetEventData(EventType::Membership), nullptr);
}
