/*
 * Checks how the game keeps time: timers that call a method after a delay, the loop that updates
 * its members round by round, the clock that follows the server, and the countdown on a label.
 * Bells write letters into one shared string, which shows who was called, how often and in what
 * order. Timers and countdowns advance with the steps of a World, 60 to a second, while the clock
 * tests put their own functions in place of the device's clock. Those functions are global, so
 * they are taken out again at the end.
 */
#include <gtest/gtest.h>

#include "data/build_settings.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/second_ticker.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "framework/time/update_manager.h"

namespace {

// Ring writes a small letter and Ring2 a capital one, so that two timers of one owner can be told
// apart.
struct Bell : Referable, IUpdatable {
    std::string* rung = nullptr;
    char name = 'a';
    Bell* other = nullptr;
    void Ring() { *rung += name; }
    void Ring2() { *rung += static_cast<char>(name - 'a' + 'A'); }
    void Fail() { throw std::runtime_error("cracked"); }
    void CancelOther() { TimerService::Instance().CancelInvoke(other); }
    void UpdateManually() override {
        Ring();
        if (other) UpdateManager::Instance().Register(other), UpdateManager::Instance().Unregister(this);
    }
};

// The members are built in this order: the world exists before the timer service is asked for, and
// the bells end before the string they write to.
struct Timers : testing::Test {
    World world;
    std::string rung;
    Bell a, b;
    TimerService& timers = TimerService::Instance();
    void SetUp() override {
        b.name = 'b';
        a.rung = b.rung = &rung;
    }
    // What rings in the next steps.
    std::string Run(int steps) {
        rung.clear();
        for (int i = 0; i < steps; ++i) world.RunFrame(World::kStep, 1);
        return rung;
    }
};

TEST_F(Timers, FireInTheStepInWhichTheirTimeIsReached) {
    // Without a delay the ring comes within the call itself, before a step has run.
    timers.Invoke(&a, &Bell::Ring, 0);
    EXPECT_EQ(rung, "a");
    timers.Invoke(&a, &Bell::Ring, 0.5f);
    EXPECT_EQ(Run(29), "");
    EXPECT_EQ(Run(1), "a");
    // A repeating timer without a delay waits for the next step. One ring per 0.1 s, or 6 steps,
    // then makes ten in 60 steps.
    timers.InvokeRepeating(&a, &Bell::Ring, 0, 0.1f);
    EXPECT_EQ(Run(1), "a");
    EXPECT_EQ(Run(60), "aaaaaaaaaa");
}

TEST_F(Timers, ANewRequestReplacesOrCancelsTheOld) {
    timers.InvokeRepeating(&a, &Bell::Ring, 0.1f, 0.1f);
    timers.Invoke(&a, &Bell::Ring, 0.5f);
    EXPECT_EQ(Run(120), "a");
    timers.Invoke(&a, &Bell::Ring, 0.1f);
    timers.CancelInvoke(&a);
    timers.Invoke(&a, &Bell::Ring2, 0.1f);
    EXPECT_EQ(Run(60), "A");
    timers.Invoke(&a, &Bell::Ring, 0.1f);
    timers.Invoke(&a, &Bell::Ring2, 0.1f);
    timers.CancelInvoke(&a, &Bell::Ring);
    EXPECT_EQ(Run(60), "A");
}

// Within one owner the newest request runs first: Ring2 writes A, CancelOther drops the timers of
// b, Fail throws, and Ring still writes a. Bell b rings both its timers in this step all the same,
// but its repeating one does not come back, or more capitals would follow.
TEST_F(Timers, AStepRunsOwnersInTheirOrderAndIsNotStoppedByFailuresOrCancels) {
    a.other = &b;
    timers.Invoke(&a, &Bell::Ring, 0.1f);
    timers.Invoke(&b, &Bell::Ring, 0.1f);
    timers.Invoke(&a, &Bell::Fail, 0.1f);
    timers.Invoke(&a, &Bell::CancelOther, 0.1f);
    timers.Invoke(&a, &Bell::Ring2, 0.1f);
    timers.InvokeRepeating(&b, &Bell::Ring2, 0.1f, 0.1f);
    EXPECT_EQ(Run(60), "AaBb");
}

TEST_F(Timers, EndWithTheLifeTheyWereMadeFor) {
    {
        Bell gone;
        gone.rung = &rung;
        timers.Invoke(&gone, &Bell::Ring, 0.1f);
        timers.InvokeRepeating(&a, &Bell::Ring, 0.1f, 0.1f);
        EXPECT_EQ(Run(1), "");
    }
    // Ends the life of a while the object itself still exists; its repeating timer has to stop all
    // the same.
    a.EndLife();
    EXPECT_EQ(Run(60), "");
}

TEST_F(Timers, TheUpdateLoopChangesBetweenItsRounds) {
    auto& loop = UpdateManager::Instance();
    auto round = [&] { return rung.clear(), loop.Update(), rung; };
    a.other = &b;
    loop.Register(&a);
    loop.Register(&a);
    EXPECT_EQ(round(), "a");  // b joins for the next round, a leaves
    EXPECT_EQ(round(), "b");
    a.other = nullptr;
    loop.Register(&a);
    EXPECT_EQ(round(), "ab");  // a has its old place again
    loop.Register(&b);
    loop.OnDestroy();
    EXPECT_EQ(round(), "");

    struct : Referable, IUpdatable {
        void UpdateManually() override { UpdateManager::Instance().OnDestroy(); }
    } end;
    loop.Register(&a);
    loop.Register(&end);
    loop.Register(&b);
    EXPECT_EQ(round(), "a");  // the battle is over, for whoever comes later in the round too
}

// Its list forgets who is gone when it has to grow.
TEST_F(Timers, TheUpdateLoopGrowsWithoutWakingOrLosingAnybody) {
    // A loop of its own. The bells are held by pointers, so their addresses stay the same when the
    // vector grows.
    UpdateManager loop;
    std::vector<std::unique_ptr<Bell>> bells;
    std::string expected;
    auto join = [&](char name) {
        Bell& bell = *bells.emplace_back(std::make_unique<Bell>());
        bell.rung = &rung, bell.name = name;
        loop.Register(&bell);
        return &bell;
    };
    for (int i = 0; i < 200; ++i) join('x');
    for (int i = 0; i < 200; ++i) {
        const char name = static_cast<char>('a' + i % 20);
        Bell* bell = join(name);
        if (i % 3 == 0)
            loop.Unregister(bell);
        else
            expected += name;
    }
    loop.Update();
    // Destroys the 200 x bells without unregistering them. The 2000 that join next make the list
    // grow, and the 133 lettered bells that stayed must keep their order ahead of them.
    bells.erase(bells.begin(), bells.begin() + 200);
    for (int i = 0; i < 2000; ++i) join('z'), expected += 'z';
    rung.clear();
    loop.Update();
    EXPECT_EQ(rung, expected);
}

// The clock functions below capture nothing, so what they read has to be static. It keeps its
// value from one test to the next.
struct Clock : testing::Test {
    static inline int64_t device = 0;
    static inline double counted = 0;
    TimeManager clock;
    void SetUp() override {
        DeviceClock::utcNow = [] { return TimeManager::ToDateTimeFromSeconds(device); };
        DeviceClock::elapsed = [] { return counted; };
        DeviceClock::utcOffset = [] { return 7200; };
        BuildSettings::Instance().secondsPerDay = 86400;
    }
    void TearDown() override {
        DeviceClock::utcNow = nullptr;
        DeviceClock::elapsed = nullptr;
        DeviceClock::utcOffset = nullptr;
        BuildSettings::Reset();
    }
    static int64_t At(std::string_view date) {
        return TimeManager::ToSeconds(TimeManager().ToDateTimeFromLongString(date));
    }
};

TEST_F(Clock, FollowsTheServerFromItsFirstAnswerOn) {
    device = At("20240229100000");
    // The server is 90 s ahead, which makes it 10:01:30. The second answer, time zero, changes
    // nothing. From then on the elapsed counter leads: 30 s more give 10:02:00, though the
    // device's clock has jumped by 5000.
    clock.Setup(TimeManager::ToDateTimeFromSeconds(device + 90), true);
    EXPECT_EQ(clock.deltaMillisecondsWithServer, 90000);
    clock.Setup(TimeManager::ToDateTimeFromSeconds(0), true);
    counted += 30;
    device += 5000;  // the player turns the device's clock
    EXPECT_EQ(clock.NowInSeconds(), At("20240229100200"));
}

TEST_F(Clock, DaysAndWeeksEndByTheLengthOfTheGamesDay) {
    // At 10:00 on a Thursday 14 h are left: 50399 s for today, and 3 days and 14 h for the week,
    // which ends as Monday begins. In a day of 600 s the same hour lies 250 s after its start, so
    // 350 are left: 349 for today, 3 * 600 + 350 = 2150 for the week.
    struct Case {
        const char* now;
        int64_t dayLength, leftOfDay, leftOfWeek;
    } cases[] = {{"20240229100000", 86400, 50399, 3 * 86400 + 14 * 3600},
                 {"20240229100000", 600, 349, 2150},
                 {"20240229235952", 86400, 6, 3 * 86400 + 8},
                 {"20240304003000", 86400, 84599, 7 * 86400 - 1800},  // a Monday
                 {"20240303120000", 86400, 43199, 12 * 3600}};        // a Sunday
    for (auto& c : cases) {
        device = At(c.now);
        BuildSettings::Instance().secondsPerDay = c.dayLength;
        EXPECT_EQ(clock.SecondsLeftToday(), c.leftOfDay) << c.now;
        EXPECT_EQ(clock.GetEndTimeOfWeekSeconds() - device, c.leftOfWeek) << c.now;
    }
    // With the offset of two hours it is 01:00 on Sunday the 3rd. The local week is expected to
    // end at 22:00 UTC on the 9th, which is midnight there as Sunday the 10th begins.
    device = At("20240302230000");  // already Sunday where the player lives
    BuildSettings::Instance().secondsPerDay = 86400;
    EXPECT_EQ(clock.GetEndTimeOfWeekSecondsLocal(), At("20240309220000"));
}

TEST_F(Clock, WritesDatesAndDurations) {
    EXPECT_EQ(TimeManager::FormatSecondsToHHMMSS(90061), "25:01:01");
    EXPECT_EQ(TimeManager::FormatByAutoDetect(90061).text, "1d 01:01:01");
    LocalizeUtils::SetLanguage(LanguageType::fr);
    EXPECT_EQ(TimeManager::FormatByAutoDetect(90061).text, "1j 01:01:01");
    LocalizeUtils::SetLanguage(LanguageType::en);
    EXPECT_TRUE(TimeManager::FormatByAutoDetect(10800).isSoon);
    EXPECT_EQ(TimeManager::TimeTaken(808), "13:28");
    EXPECT_EQ(TimeManager::TimeTaken(3723), "1:02:03");
    EXPECT_EQ(TimeManager::FormatSecondsToDDHHMMSS(90061, "d", "h", "m", "s"), "1d 1h 1m 1s");
    EXPECT_FALSE(TimeManager::FormatByAutoDetect(10801).isSoon);
    EXPECT_EQ(TimeManager::FormatSecondsToYYYYMMDD(At("20240229235959")), "2024-02-29");
    EXPECT_EQ(TimeManager::DigitsOfTime(TimeManager::ToDateTimeFromSeconds(At("20240229235959"))),
              20240229235959);
    device = 7;
    EXPECT_EQ(At("20230229000000"), 7) << "no such day: the present time";
}

TEST_F(Clock, ASecondIsToldAtTheFirstFrameAfterIt) {
    World world;
    struct Counter : Referable {
        int seconds = 0;
        void Count(Referable*, const Data&) { ++seconds; }
    } counter;
    EventDispatcher::Instance().RegisterListener(EventID::NextOnlineSecond, {&counter, &Counter::Count});
    static int64_t now;  // ms
    now = 0;
    DeviceClock::utcNow = [] { return TimeManager::ToDateTimeFromMilliseconds(now); };
    world.Create("timer").Add<SecondTicker>();
    std::string told;
    // Every frame passes the same short step, so the seconds come from the device's clock alone.
    // The jump from 2200 to 9000 ms skips several of them, yet is told once.
    for (int64_t frame : {600, 1200, 1900, 2200, 9000}) {
        now = frame;
        world.RunFrame(World::kStep, 0);
        told += std::to_string(counter.seconds);
    }
    EXPECT_EQ(told, "01123");
}

struct Countdown : Timers {
    SceneObject& object = world.Create("offer");
    Label& label = object.Add<Label>();
    TimeRemainUI& time = object.Add<TimeRemainUI>();
    void SetUp() override {
        Timers::SetUp();
        time.SetLabel(&label);
    }
    // What it shows after each second from the next step on.
    std::vector<std::string> Shown(int seconds) {
        std::vector<std::string> shown;
        // One step brings the text up to date. 60 more follow each look, even the last, so rung
        // ends with the rings of the second after it.
        Run(1);
        for (int i = 0; i < seconds; ++i, Run(60)) shown.push_back(label.Text());
        return shown;
    }
    using Texts = std::vector<std::string>;
};

TEST_F(Countdown, EndsASecondAfterItHasShownZero) {
    time.SetTimeRemain(1, TimeRemainFormatType::HHMMSS, {&a, &Bell::Ring});
    EXPECT_EQ(Shown(2), (Texts{"00:00:01", "00:00:00"}));
    EXPECT_EQ(rung, "a");
    EXPECT_EQ(Run(300), "");
    time.SetTimeRemain(1, "{0} left", "Gone", TimeRemainFormatType::HHMMSS, "", {&a, &Bell::Ring});
    EXPECT_EQ(Shown(2), (Texts{"00:00:01 left", "Gone"}));
    EXPECT_EQ(Run(300), "");
}

TEST_F(Countdown, WritesTheTimeAsItsPlaceWantsIt) {
    // The red depends on the colour of the letters. 10801 s are just over three hours and stay
    // plain; a second later, at 10800, the time turns red.
    for (const auto& [letters, red] : {std::pair{0x5A3526, "#E91B24"}, {0xFFE48A, "#FF8E7E"}}) {
        label.color = Color::FromHex(static_cast<uint32_t>(letters));
        time.SetTimeRemain(10801);
        EXPECT_EQ(Shown(2), (Texts{"03:00:01", "<color='" + std::string(red) + "'>03:00:00</color>"}));
    }
    time.SetTimeRemain(90061, "Ends in {0}", "", TimeRemainFormatType::HHMMSS);
    EXPECT_EQ(Shown(1), Texts{"Ends in 1d 01:01:01"});
    time.SetTimeRemain(60, "<color={1}>{0}</color>", "", TimeRemainFormatType::HHMMSS);
    EXPECT_EQ(Shown(1), Texts{"00:01:00"}) << "a colour is asked for, but none is given";
    time.EndsIn(90061);
    EXPECT_EQ(Shown(1), Texts{"<sprite=UI/cooldown> Ends in 1d 01:01:01"});
    time.ComesIn("event/refresh_in", 60);
    EXPECT_EQ(Shown(1), Texts{"<sprite=UI/dawn> New in 00:01:00"}) << "what comes is no reason to hurry";
    time.hasWords = false;
    time.EndsIn(90061);
    EXPECT_EQ(Shown(1), Texts{"<sprite=UI/cooldown> 1d 01:01:01"});
    time.SetTimeRemainInDay(60, "New day: ");
    EXPECT_EQ(Shown(1), Texts{"New day: 00:01:00"});
}

TEST_F(Countdown, OnlyABattleWaitsForAPlayerWhoIsAway) {
    static int64_t now;
    DeviceClock::utcNow = [] { return TimeManager::ToDateTimeFromSeconds(now); };
    for (const bool isOfBattle : {false, true}) {
        time.isOfBattle = isOfBattle;
        // 7205 s are two hours and five seconds. After the first jump of the clock the ordinary
        // countdown shows 5 s, while that of a battle goes by the steps run and shows 2:00:03. The
        // second jump ends the ordinary one, which rings; the battle still has its two hours.
        time.SetTimeRemain(7205, TimeRemainFormatType::HHMMSS, {&a, &Bell::Ring});
        EXPECT_EQ(Shown(1), Texts{isOfBattle ? "2:00:05" : "02:00:05"});
        now += 7200;
        EXPECT_EQ(Shown(2).back(), isOfBattle ? "2:00:03" : "00:00:05");
        now += 7200;
        EXPECT_EQ(Run(60), isOfBattle ? "" : "a");
    }
    // The Timers fixture puts nothing back, so the clock function has to go here.
    DeviceClock::utcNow = nullptr;
}

}  // namespace
