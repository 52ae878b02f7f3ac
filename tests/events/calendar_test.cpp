// The calendar as a player meets it who starts the game anew each day. It reads the calendar and the map's
// table of offers, and so knows no event by its name.
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "engine/core/content.h"
#include "events/event_service.h"
#include "events/sales/reward_slots.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "platform/local/local_config.h"

namespace {

using Day = std::chrono::sys_days;

// Month and day are padded to two digits, so that the texts sort as the days do; IsEventOn
// compares them as strings.
std::string TextOfDay(Day day) {
    const std::chrono::year_month_day date(day);
    return fmt::format("{}-{:02}-{:02}", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

Json CalendarEntries() { return Json::parse(Content::Read("settings/remote.json").value())["calendar"]; }

// By looking back for its first day, not as the calendar reckons.
bool IsEventOn(const Json& entry, Day today) {
    // A window of 3 days is open today if it began today, yesterday or the day before, so those
    // three are tried as its first day.
    for (int back = 0; back < entry["days"].get<int>(); ++back) {
        Day first = today - std::chrono::days(back);
        if (entry.contains("yearly")) {
            if (TextOfDay(first).ends_with(entry["yearly"].get<std::string>())) return true;
            continue;
        }
        // Goes back by whole periods until it meets the first start or passes it. With 14 days
        // since 2027-02-01, the day 2027-03-01 goes over 02-15 to 02-01 and matches, while
        // 2027-03-02 ends on 01-19 and does not. A day before the first start is left as it is and
        // fails. The period must be above 0, or the loop would not end.
        while (TextOfDay(first) > entry["since"].get<std::string>())
            first -= std::chrono::days(entry["every"].get<int>());
        if (TextOfDay(first) == entry["since"]) return true;
    }
    return false;
}

// One run of the game, up to the map.
struct DayOfPlay {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};
    int visits = 0;
    int endsTold = 0;  // what somebody still had from quests or an event; another window may follow
    const FeatureRow<WorldMapStep> visit{
        {.moment = VisitMoment::Enabling, .run = [this](WorldMapScene&) { ++visits; }}};

    // Saving and then forgetting the user is what links the days: the next run has to load him
    // from disk, as a new start of the game does.
    ~DayOfPlay() {
        EXPECT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
    }
    // RunText answers an empty text when all went well. A failed ASSERT leaves only this method,
    // so the caller goes on.
    void Do(const std::string& steps) { ASSERT_EQ(play.RunText("day", steps), ""); }
    void Begin(Day today, const std::string& afterTitle = "") {
        TimeManager::Reset();
        ASSERT_EQ(Play::Set("date " + TextOfDay(today)), "");
        LoadScene("Boot", world.Root());
        Do("until touch_to_play\ntap touch_to_play\nuntil WorldMap\n" + afterTitle);
    }
    WorldMapScene& Map() { return *world.Find("WorldMap")->Get<WorldMapScene>(); }
    static bool IsOnMap() { return SSSceneManager::Instance().GetCurrentScreen() == "WorldMap"; }

    // Closes whatever shows, and answers how many that were.
    int BackToMap() {
        int closed = 0;
        // Each back that was needed counts as one popup. The limit of 20 keeps a popup that
        // returns again and again from holding the test forever.
        for (Do("wait 0.9"); !IsOnMap() && closed < 20; ++closed) {
            endsTold +=
                SSSceneManager::Instance().GetCurrentScreen() == SceneNameConstants::REWARD_GIFT_POPUP;
            Do("back\nwait 0.9");
        }
        return closed;
    }
    // He comes by again and again, until the map has nothing more to say.
    void VisitUntilQuiet() {
        for (int counted = 0, rounds = 0;; ++rounds) {
            const int popups = BackToMap();
            // A visit may open one popup at most, not counting the ends told. Both counters are
            // read and moved on here: with visits at 5 and counted at 3, up to 2 popups pass and
            // counted becomes 5.
            ASSERT_LE(popups - std::exchange(endsTold, 0), visits - std::exchange(counted, visits));
            ASSERT_LT(rounds, 20);
            if (popups == 0) return;
            Do("tap EventsButton\nuntil EventScene\nwait 0.3\nback");
        }
    }

    // Only two opposite corners are transformed, which gives the true box as long as the object is
    // not turned.
    static Rect PlaceOf(const SceneObject& object) {
        const Rect own = object.LocalRect();
        const Vec2 low = object.Transform().Apply({own.x, own.y}),
                   high = object.Transform().Apply({own.Right(), own.Top()});
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    static bool Overlap(const Rect& one, const Rect& other) {
        const Rect both = one.Intersect(other);
        return both.w > 0.5f && both.h > 0.5f;
    }
    static bool IsWithin(const Rect& inner, const Rect& outer) {
        return inner.Intersect(outer).w > inner.w - 0.5f && inner.Intersect(outer).h > inner.h - 0.5f;
    }

    // Answers the offers that show.
    std::set<std::string> CheckLayout() {
        ScrollView& column = *Map().offers->scroll;
        std::set<std::string> shown;
        std::vector<Rect> taken;
        column.content->ForEach<BundleButtonUi>([&](BundleButtonUi& button) {
            shown.insert(button.Object().name);
            const Rect face = PlaceOf(button.Object()),
                       board = PlaceOf(*button.Object().FindByName(
                           button.timeRemainUI->Object().IsSelfActive() ? "time" : "board"));
            // Reaches from the bottom of the board, or of the timer where that shows, up to the
            // top of the face. With a board at y 10 and a face that ends at 100, the height is 90.
            const Rect whole{board.x, board.y, board.w, face.Top() - board.y};
            for (const Rect& other : taken) EXPECT_FALSE(Overlap(whole, other)) << button.Object().name;
            EXPECT_TRUE(IsWithin(whole, PlaceOf(*column.content))) << button.Object().name;
            EXPECT_TRUE(column.IsEnabled() || IsWithin(whole, PlaceOf(column.Object())))
                << button.Object().name;
            taken.push_back(whole);
        });
        const Rect offers = PlaceOf(column.Object());
        EXPECT_FALSE(Overlap(offers, PlaceOf(*Map().modes)));

        ScrollView& land = *Map().scroll;
        const Rect glass = PlaceOf(land.Object());
        for (const Ref<ButtonMapUI>& stage : Map().listBtnMap) {
            // Each stage is scrolled towards the middle before it is checked: centred at x 500
            // while the glass is centred at 300, it moves the offset by 200.
            land.SetOffset(land.Offset() + Vec2{PlaceOf(stage->Object()).Center().x - glass.Center().x, 0});
            EXPECT_FALSE(Overlap(PlaceOf(stage->Object()), offers)) << stage->Object().name;
            EXPECT_TRUE(IsWithin(PlaceOf(stage->Object()), glass)) << stage->Object().name;
        }
        return shown;
    }

    void LookBehind(const std::string& button) {
        ScrollView& column = *Map().offers->scroll;
        // Brings the button into view before the tap: at y -450 the offset becomes 450 - 100 =
        // 350.
        column.SetOffset({0, -column.content->FindByName(button)->Position().y - 100});
        Do("tap " + button + "\nwait 0.5");
        EXPECT_FALSE(IsOnMap()) << button;
        BackToMap();
    }
};

void PassDays(Day first, int count) {
    Preferences::Instance().DeleteAll();
    const Json calendar = CalendarEntries();
    std::map<int, std::vector<int>> daysOfEvent;
    std::map<std::string, std::vector<int>> daysOfButton;
    // As if the day before the first had an event, so that a gap at the start counts too: with no
    // event at all, day 6 fails, since 6 + 1 is not below 7.
    int lastWithEvent = -1;
    size_t most = 0;
    // Each day builds on the save of the one before, so the first failure ends the run.
    for (int day = 0; day < count && !testing::Test::HasFailure(); ++day) {
        const Day today = first + std::chrono::days(day);
        SCOPED_TRACE(TextOfDay(today));
        DayOfPlay run;
        // One sale is only for those who have its hero.
        run.Begin(today, day == 0 ? "grant Hero 14 1" : "");
        if (day == 0) {
            for (int map = 0; map < 16; ++map) BaseUser::Instance().ProgressData.GetMap(map)->star = 1;
            run.Map().RefreshSigns();
        }
        run.VisitUntilQuiet();
        for (const Json& entry : calendar) {
            if (!entry.contains("days")) continue;
            const bool isOn = entry.value("live", true) && IsEventOn(entry, today);
            const int event = entry["event"];
            EXPECT_EQ(EventService::Instance().IsEventOpen(EventType(event), false), isOn) << event;
            if (isOn) daysOfEvent[event].push_back(lastWithEvent = day);
        }
        EXPECT_LT(day - lastWithEvent, 7) << "a week without an event";
        const std::set<std::string> shown = run.CheckLayout();
        most = std::max(most, shown.size());
        for (const std::string& button : shown) {
            std::vector<int>& days = daysOfButton[button];
            // Looks behind a button only on the first day of a stretch: seen on days 3 and 4, it
            // is passed over on day 5 and opened again on day 9.
            if (days.empty() || days.back() < day - 1) run.LookBehind(button);
            days.push_back(day);
        }
    }
    // A button belongs to an event if both have exactly the same list of days: an event on days 0
    // and 1 needs a button seen on those two and on no other.
    for (const auto& [event, days] : daysOfEvent)
        EXPECT_TRUE(std::ranges::any_of(daysOfButton,
                                        [&days = days](const auto& button) { return button.second == days; }))
            << "no button comes and goes with event " << event;
    fmt::print("{} events, {} buttons, at most {} at once\n", daysOfEvent.size(), daysOfButton.size(), most);
    Preferences::Instance().DeleteAll();
    BuildSettings::Reset();
}

using namespace std::chrono_literals;

TEST(EventCalendar, OneWeeksEventGivesWayToTheNext) { PassDays(2027y / 2 / 7, 2); }
// 366 days from March 1, 2027 end on February 29, 2028, so the leap day is among them.
TEST(LongEventCalendar, AYearPassesWithANewStartEachDay) { PassDays(2027y / 3 / 1, 366); }

TEST(EventCalendar, ASaleThatWasBoughtEmptyBeginsItsNextSeasonClean) {
    Preferences::Instance().DeleteAll();
    int runes = 0;
    for (const Day today : {Day(2027y / 2 / 16), Day(2027y / 3 / 23)}) {
        DayOfPlay run;
        run.Begin(today, "set store confirm");
        run.BackToMap();
        // Both seasons must open with one purchase left and no slot chosen, although the first was
        // saved sold out.
        run.Do(
            "tap RuneSale1Button\nuntil EventSaleNewRune1\nwait 0.5\ntap tab_2\n"
            "expect pack_2/limit 1 left\nexpect not pack_2/change");
        std::vector<SceneObject*> slots;
        run.world.Find("EventSaleNewRune1")
            ->FindByName("pack_2")
            ->ForEach<ChoiceSlotView>([&](ChoiceSlotView& slot) { slots.push_back(&slot.Object()); });
        EXPECT_EQ(slots.size(), 3);
        for (SceneObject* slot : slots) {
            // The script finds its target by name, so the slot in hand gets a name of its own and
            // gives it up before the next slot takes it.
            slot->name = "wanted_slot";
            run.Do("tap wanted_slot/pick\nuntil SelectItemPopupScene\nwait 0.4");
            slot->name = "chosen_slot";
            run.world.Find("SelectItemPopupScene")->FindByName("choices")->Child(2).name = "second";
            run.Do("tap second\nwait 0.6");
        }
        run.Do(
            "tap pack_2/buy\nuntil RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\n"
            "expect pack_2/limit 0 left\nexpect not pack_2/pick");
        // runes lives outside the loop: 3 are expected after the first season and 6 after the
        // second, so those bought earlier must have been kept.
        EXPECT_EQ(std::ranges::count(BaseUser::Instance().Accessories.Runes.GetAllRunes(),
                                     static_cast<int>(RuneType::Nyx), &RuneItem::id),
                  runes += 3);
    }
    Preferences::Instance().DeleteAll();
}

using BrokenCalendar = TitleTest;

TEST_F(BrokenCalendar, AnEntryCostsOnlyItsOwnEvent) {
    Open("WorldMap");
    auto schedule = [](const Json& calendar) {
        return LocalCalendar::Schedule(calendar, Day(2027y / 12 / 20));
    };
    const Json whole = CalendarEntries();
    for (size_t broken = 0; broken < whole.size(); ++broken) {
        const std::string event = whole[broken]["event"].dump();
        Json calendar = whole, document = schedule(whole);
        calendar[broken]["days"] = "a few";
        document["eventConfig"][event]["startTime"] = Json::array();
        int errors = 0;
        // Set after the whole schedule is built but before the broken one, which the loop head
        // builds. It holds errors by reference, so the old listener has to be back before the
        // round ends.
        const auto listener = std::exchange(
            Log::listener, [&](Log::Level level, std::string_view) { errors += level == Log::Level::Error; });
        // At home in the calendar, and on its way in the fetched document.
        for (const Json& sent : {schedule(calendar), document}) {
            EventService::Instance().SetData(EventOnlineConfig::Parse(sent.dump()).value());
            for (const Json& entry : whole)
                EXPECT_EQ(EventService::Instance().GetEventData(entry["event"]) != nullptr,
                          entry != whole[broken])
                    << event << " is broken: " << entry;
            world.Find("WorldMap")->Get<WorldMapScene>()->RefreshSigns();
        }
        Log::listener = listener;
        // One error from each source: the entry broken in the calendar and the one broken in the
        // document.
        EXPECT_EQ(errors, 2) << event;
    }
}

}  // namespace
