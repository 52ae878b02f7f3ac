// What a start with a wrong clock leaves of the seasons.
#include "platform/local/world_time.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <sstream>

#include "framework/time/time_manager.h"
#include "platform/visitor.h"

using namespace std::chrono_literals;

namespace {

// Day 0 is a Monday. The network vouches for the right date, and for no wrong one.
struct Start {
    double day;
    bool isWrong = false;
};

struct AdasWorld {
    CloudFile file{""};
    Visitor ada{file, "ada"};

    void Begin(Start start) {
        const auto sinceMonday = std::chrono::milliseconds(std::llround(start.day * 86400e3));
        DateTime now =
            WorldTime::TimeAtStart(file, DeviceClock::kRehearsalStart + sinceMonday, {}, !start.isWrong);
        now -= WorldTime::UnconfirmedTime(file);
        SeasonClock::RunAllDueJobs(file, now);
        ada.now = SeasonTime::At(now);
    }
    void Play(int result) {
        if (!ada.now.IsLive()) return;
        const int season = ada.now.season;
        EXPECT_TRUE(ada.Score(result) && ada.Strike(result, season) && ada.Clear(result, 70, season));
    }
    Json Hers() {
        Json hers = {{"season", ada.now.season}, {"tier", file.Read({"users/ada/rank"})}};
        hers["colosseum"] = file.Read({"colosseum-ranking/ada"});
        for (const char* tree : {"group-result", "session-result", "grand-result", "trial-of-god-ranking"}) {
            const Json lists = file.Read({tree});
            for (const auto& [list, entries] : lists.items())
                if (entries.contains("ada")) hers[tree][list] = entries["ada"];
        }
        return hers;
    }
};

// She plays whenever she starts the game.
Json SeasonAfter(const std::vector<Start>& starts) {
    AdasWorld world;
    for (const Start& start : starts) {
        world.Begin(start);
        world.Play(world.ada.now.season);
    }
    return world.Hers();
}

TEST(WorldTimeTest, OneWrongClockCostsNothingWhateverItSays) {
    using Starts = std::vector<Start>;
    for (const Starts& before : {Starts{{0}}, Starts{{0}, {0.3}, {8}}})
        for (const double later : {0.01, 7.5}) {
            Starts right = before;
            right.push_back({before.back().day + later});
            const Json expected = SeasonAfter(right);
            for (const double wrong : {3.0, 6.5, 10.0, 100.0, 4000.0, -3.0, -8.0, -9000.0}) {
                Starts starts = right;
                starts.insert(starts.end() - 1, {before.back().day + wrong, true});
                EXPECT_EQ(SeasonAfter(starts), expected) << wrong << " days off, then " << later;
            }
        }
}

TEST(WorldTimeTest, EveryWeekCountsThoughTheClockWasWeeksBehind) {
    EXPECT_EQ(SeasonAfter({{0}, {8}, {15}, {22}, {8.5, true}, {52}}),
              SeasonAfter({{0}, {8}, {15}, {22}, {52}}));
}

// The clock itself goes from one wrong time to the next. What she wins meanwhile counts in the season that
// goes on.
TEST(WorldTimeTest, TheRunningSeasonOutlastsSeveralWrongStarts) {
    const struct {
        std::vector<Start> starts;
        double last;  // of her results: she has one for each whole day
    } lives[] = {{{{0}, {10, true}, {8, true}, {0.01}}, 8},
                 {{{0}, {7, true}, {14, true}, {21, true}, {28, true}, {0.01}}, 28},
                 {{{0}, {8}, {3, true}, {9.5, true}, {8.3}}, 3},
                 {{{0}, {8}, {0.01, true}, {0.02, true}, {8.1}, {8.6}}, 8}};
    for (const auto& life : lives) {
        AdasWorld world;
        for (const Start& start : life.starts) {
            world.Begin(start);
            if (start.day == std::floor(start.day)) world.Play(static_cast<int>(start.day) + 1);
        }
        EXPECT_EQ(
            world.Hers()["trial-of-god-ranking"][std::to_string(world.ada.now.season)]["highest_damage"],
            life.last + 1)
            << life.last;
    }
}

// A week, a season or an event comes when its days have passed or were given: one for each leap. It is right
// whenever the date is, whatever that has said in between.
TEST(WorldTimeTest, ALeapThatNobodyVouchesForIsOneDayOfAWeek) {
    struct Look {
        Start start;
        double season;  // the day by which they go
    };
    const std::vector<Look> lives[] = {
        {{{0}, 0},
         {{31, true}, 1},
         {{31.5, true}, 1.5},
         {{62, true}, 2},
         {{1.5}, 1.5},
         {{-40, true}, 1.5},
         {{2.1, true}, 2.1},
         {{300, true}, 2.1},
         {{45}, 45}},
        {{{0, true}, 0}, {{0.5, true}, 0.5}, {{0.1, true}, 0.1}, {{0.6, true}, 0.6}, {{0.2, true}, 0.2}},
        {{{0, true}, 0}, {{5, true}, 1}, {{0.1, true}, 0.1}, {{0.9, true}, 0.9}}};
    auto span = [](double days) { return std::chrono::milliseconds(std::llround(days * 86400e3)); };
    for (const std::vector<Look>& life : lives) {
        CloudFile file("");
        for (const auto& [start, season] : life) {
            SCOPED_TRACE(start.day);
            const DateTime now = WorldTime::TimeAtStart(file, DeviceClock::kRehearsalStart + span(start.day),
                                                        {}, !start.isWrong);
            EXPECT_NEAR((now - WorldTime::UnconfirmedTime(file) - DeviceClock::kRehearsalStart) / 24.0h,
                        season, 0.01);
        }
    }
}

// Only as the machine begins to run, and once after that, the date may say how long it was off.
TEST(WorldTimeTest, ADateThatIsTurnedWhileTheMachineRunsBringsNothing) {
    const struct {
        const char* run;
        double steady, machine, world;  // days
    } starts[] = {{"a", 5, 0, 0},        {"a", 5.1, 3.1, 3.1}, {"a", 5.2, 4.2, 3.2}, {"a", 5.3, 90, 3.3},
                  {"a", 5.4, 0.4, 0.4},  {"a", 5.5, 3.5, 0.5}, {"a", 6.1, 1.1, 1.1}, {"b", 0, 9, 9},
                  {"b", 0.1, 10.1, 9.1}, {"b", 0.2, 8.5, 9.2}, {"b", 0.3, 9.9, 9.3}, {"b", 1.3, 8, 8},
                  {"b", 1.4, 10.4, 8.1}, {"b", 1.5, 6, 8.2},   {"", 0, 12, 12},      {"", 0, 13, 13}};
    CloudFile file("");
    auto span = [](double days) { return std::chrono::milliseconds(std::llround(days * 86400e3)); };
    for (const auto& start : starts) {
        SCOPED_TRACE(start.run + std::to_string(start.steady));
        const DateTime now = WorldTime::TimeAtStart(file, DeviceClock::kRehearsalStart + span(start.machine),
                                                    {start.run, span(start.steady)});
        EXPECT_NEAR((now - DeviceClock::kRehearsalStart) / 1.0h, start.world * 24, 1);
    }
}

// Each word is the day that a start says: "!" where the network vouches for it, "." where the machine has run
// since the last one, "-" where the world has no time to give.
TEST(WorldTimeTest, TimeIsGivenOnceHoweverOftenTheMachineBeginsToRun) {
    const char* const lives[] = {"0 1 2 3 4- 5- 0.1!",        // tomorrow, and the day after; then the truth
                                 "0 0.5 0 0.5 0 0.5 0 0.5-",  // always the same day
                                 "0 100 99 98 97-",  // from far away back through days that nobody has seen
                                 "0! 1 0! 2 0! 3 0! 4- 2! 3 4! 5 6-",  // between the truth and a better time
                                 "0! 40 1! 41 2! 42 3! 43 4! 44 5!",   // each day the truth, and one far away
                                 "0! 1! 2! 3! 4! 5! 6!",               // off each night
                                 "0 1 2 3 4- 4! 5 6 7 8- 8! 9",        // where the network seldom comes
                                 "0 9. 10. 11. 12. 13. 60. 160 161 162"};  // never off, until he was away
    for (const std::string life : lives) {
        CloudFile file("");
        int run = 0;
        double before = 0, steady = 0;
        std::istringstream starts(life);
        for (std::string start; starts >> start;) {
            const double day = std::stod(start);
            const bool isSameRun = start.back() == '.';
            steady = isSameRun ? steady + day - std::exchange(before, day) : 0;
            before = day;
            run += !isSameRun;
            auto span = [](double days) { return std::chrono::milliseconds(std::llround(days * 86400e3)); };
            WorldTime::TimeAtStart(file, DeviceClock::kRehearsalStart + span(day),
                                   {std::to_string(run), span(steady)}, start.back() == '!');
            EXPECT_EQ(WorldTime::HasTime(file), start.back() != '-') << life << ": " << start;
        }
    }
}

// The machine has run on, so it is known which day has come.
TEST(WorldTimeTest, AClockThatIsSomeHoursWrongSkipsNoDay) {
    for (const std::chrono::hours wrong : {-10h, -1h, 0h, 10h, 19h}) {
        CloudFile file("");
        const DateTime morning = DeviceClock::kRehearsalStart;
        WorldTime::TimeAtStart(file, morning, {"a", 0ms}, true);
        const DateTime now = WorldTime::TimeAtStart(file, morning + 24h + wrong, {"a", 24h});
        EXPECT_EQ(TimeManager::ToDays(now - WorldTime::UnconfirmedTime(file)),
                  TimeManager::ToDays(morning) + 1)
            << wrong.count();
    }
}

TEST(WorldTimeTest, ADayOnWhichTheGameWasOpenHasPassed) {
    CloudFile file("");
    for (int day = 0; day < 14; ++day) {
        const DateTime morning = DeviceClock::kRehearsalStart + std::chrono::days(day);
        WorldTime::TimeAtStart(file, morning, {"run of day " + std::to_string(day), 1min});
        EXPECT_TRUE(WorldTime::HasTime(file)) << day;
        WorldTime::NoteTime(file, morning + 23h);
    }
}

}  // namespace
