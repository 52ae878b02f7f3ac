// The server's jobs, on the cloud's file alone.
#include "platform/local/server/season_clock.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <set>

#include "engine/child_process.h"
#include "platform/local/server/contest.h"
#include "platform/visitor.h"

namespace {

constexpr int kUnbeaten = 50'000'000;

struct SeasonClockTest : testing::Test {
    CloudFile file{""};
    Visitor ada{file, "ada"}, bob{file, "bob"};
};

TEST_F(SeasonClockTest, SessionsAddUpAndMoveTiers) {
    ASSERT_TRUE(ada.Score(kUnbeaten - 5));
    ASSERT_TRUE(ada.Score(kUnbeaten));
    ASSERT_TRUE(bob.Score(1));
    file.Write("users/bob/rank", 3);
    const std::string group = ada.Group();
    ada.now.hour = SeasonTime::kLiveHours;
    EXPECT_EQ(ada.Read("users/ada/rank"), 1);
    EXPECT_EQ(ada.Read("users/bob/rank"), 2);
    EXPECT_EQ(ada.Read("users/ada/last-session"), (Json{{"id", "s81"}, {"place", 1}, {"rise", 1}}));
    EXPECT_EQ(ada.Read("users/bob/last-session/rise"), -1);
    EXPECT_EQ(ada.Read("session-grands/curr-gs/live-session"), false);
    EXPECT_EQ(ada.Read("session-grands/curr-gs/time-wait"), "06/09/2025 00:00:00");
    EXPECT_EQ(ada.Read("top-master-prev/place01/uid"), "ada");
    EXPECT_FALSE(bob.Score(9, group)) << "his clock is behind, the session is over all the same";
    EXPECT_TRUE(bob.Write("group-result/" + group + "/bob/username", "Robert"));

    ada.now = {82, 0};
    EXPECT_FALSE(ada.Score(kUnbeaten + 1, group));
    ASSERT_TRUE(ada.Score(7));
    EXPECT_EQ(ada.Read("session-result/s82/ada/elo"), 7);
    EXPECT_EQ(ada.Read("grand-result/g21/ada/elo"), kUnbeaten + 7);
    ada.now = {85, 0};
    ASSERT_TRUE(ada.Score(20));
    EXPECT_EQ(ada.Read("session-grands/curr-gs/sessionCount"), 1);
    EXPECT_EQ(ada.Read("grand-result/g22/ada/elo"), 20);
    EXPECT_EQ(ada.Read("all-grand-result/ada/elo"), kUnbeaten + 27);
    EXPECT_EQ(ada.Read("grand-result/g21/ada/index"), 1);
    const Json last = ada.Read("grand-result/g21/bob");
    EXPECT_EQ(last["index"], last["total"]);
    EXPECT_TRUE(ada.Read("group-result/" + group).is_null());
}

TEST_F(SeasonClockTest, JobsDoneOneByOneLeaveTheSameWorldEvenWhenTheyAreBrokenOff) {
    const SeasonTime later{84, 20};
    auto play = [](Visitor& player) {
        EXPECT_TRUE(player.Score(kUnbeaten));
        EXPECT_TRUE(player.Clear(30, 500, 81));
        EXPECT_TRUE(player.Strike(1e6, 81));
    };
    play(ada);
    for (const std::set<int>& ends : {std::set<int>{}, {2, 9, 20, 21, 40}}) {
        CloudFile parts{""};
        Visitor alone{parts, "ada"};
        play(alone);
        for (const Contest* contest : Contest::All()) {
            const std::string path = contest->trees[0];
            int done = 0;
            for (SeasonClock::Jobs jobs; !(jobs = SeasonClock::Due(parts, path, later.Time())).empty();)
                for (const SeasonClock::Job& job : jobs) {
                    parts.Transaction(job);
                    if (ends.contains(++done)) break;
                }
            EXPECT_GT(done, 40) << "a frame has time for one of them";
            SeasonClock::RunDueJobs(file, path, later.Time());
            for (const std::string& tree : contest->trees)
                EXPECT_EQ(parts.Read({tree}), file.Read({tree})) << tree;
        }
        for (const char* tree : {"users", "server"}) EXPECT_EQ(parts.Read({tree}), file.Read({tree})) << tree;
    }
}

TEST_F(SeasonClockTest, AFullGroupIsFollowedByAnother) {
    std::map<std::string, int> sizes;
    for (int i = 0; i < 60; ++i) {
        Visitor player{file, "p" + std::to_string(i)};
        ++sizes[player.Group()];
        ASSERT_TRUE(player.Score(kUnbeaten + i));
    }
    EXPECT_EQ(sizes.size(), 2u);
    ada.now = {82, 0};
    EXPECT_EQ(ada.Read("users/p59/rank"), 1);
}

TEST_F(SeasonClockTest, AGroupThatHasEmptiedCostsNobodyHisRise) {
    std::map<std::string, std::string> groups;
    for (int i = 0; i < 101; ++i) {
        Visitor player{file, "p" + std::to_string(i)};
        groups[player.uid] = player.Group();
        ASSERT_TRUE(player.Score(kUnbeaten + i));
    }
    ASSERT_EQ(groups["p100"], "s81-0-3");
    for (const auto& [uid, group] : groups)
        if (group == "s81-0-2") {
            EXPECT_TRUE(ada.Write("group-result/" + group + "/" + uid, {}));
        }
    EXPECT_TRUE(bob.Score(7, "s81-0-2")) << "he has been sent there";
    for (const char* closed : {"s81-0-4", "s81-0-99999999999", "s81-6-1", "s81-0-02", "s81-"})
        EXPECT_FALSE(ada.Score(9, closed)) << closed;
    ada.now = {82, 0};
    EXPECT_EQ(ada.Read("users/p100/rank"), 1);
    ada.now = {83, 0};
    EXPECT_TRUE(ada.Read("group-result/s81-0-3").is_null());
}

TEST_F(SeasonClockTest, NobodyGivesHimselfAPrize) {
    const Json claim = {{"uid", "ada"}, {"season-id", 81}, {"rank", 1}, {"claimed", false}};
    EXPECT_TRUE(ada.Write(ada.TrialEntry(81), claim));
    for (int week = 81; week < 83; ++week) {
        EXPECT_TRUE(ada.Write("colosseum-ranking/ada", claim));
        for (const std::string& entry : {ada.TrialEntry(81), std::string("colosseum-ranking/ada")}) {
            EXPECT_EQ(ada.Read(entry + "/rank"), 0);
            EXPECT_EQ(ada.Read(entry + "/claimed"), true);
        }
        ada.now = {week + 1, 0};
    }
}

TEST_F(SeasonClockTest, ASeasonsEndRanksItsEntriesAndNoLateResultUndoesThat) {
    Visitor idle{file, "idle"};
    ASSERT_TRUE(ada.Clear(80, 20, 81));
    ASSERT_TRUE(bob.Clear(80, 10, 81));
    ASSERT_TRUE(ada.Strike(kUnbeaten, 81));
    ASSERT_TRUE(bob.Strike(kUnbeaten - 10.5, 81));
    ASSERT_TRUE(idle.Strike(0, 81));
    EXPECT_FALSE(ada.Write("colosseum-ranking/ada/uid", "bob"));
    EXPECT_FALSE(ada.Clear(80, 1, 82));
    for (SeasonTime late : {SeasonTime{81, SeasonTime::kLiveHours}, SeasonTime{82, 0}}) {
        ada.now = idle.now = late;
        EXPECT_FALSE(ada.Clear(80, 1, 81));
        EXPECT_FALSE(ada.Strike(kUnbeaten + 1, 81));
        EXPECT_FALSE(idle.Strike(5, 81));
    }
    EXPECT_EQ(ada.Read("colosseum-ranking/ada/rank"), 2);
    EXPECT_EQ(ada.Read("colosseum-ranking-prev/place01/uid"), "bob");
    EXPECT_EQ(ada.Read("trial-of-god-ranking-prev").size(), 10u);
    EXPECT_EQ(ada.Read(ada.TrialEntry(81) + "/claimed"), false);
    EXPECT_EQ(ada.Read(bob.TrialEntry(81) + "/rank"), 2);
    EXPECT_EQ(ada.Read(idle.TrialEntry(81) + "/claimed"), true);
    EXPECT_TRUE(ada.Clear(0, 0, 82));
    EXPECT_TRUE(ada.Write(ada.TrialEntry(81) + "/claimed", true));

    bob.now = {700, 5};
    EXPECT_EQ(bob.Read("curr-session-colosseum/seasonid"), 700);
    EXPECT_EQ(bob.Read("colosseum-ranking-prev/place01/season-id"), 699);
    EXPECT_EQ(bob.Read("colosseum-ranking/bob/rank"), 1) << "his reward waits for him";
    EXPECT_EQ(bob.Read("colosseum-ranking/ada/claimed"), true);
    EXPECT_EQ(bob.Read("trial-of-god-ranking").size(), 2u);
}

TEST_F(SeasonClockTest, ASeasonThatAWrongClockHasBegunIsTakenBack) {
    ASSERT_TRUE(ada.Score(7));
    ASSERT_TRUE(ada.Clear(5, 20, 81));
    ASSERT_TRUE(ada.Strike(9, 81));
    const char* const kHolidays[] = {"curr-session-colosseum/seasonid", "curr-session-trial-of-god/seasonid"};
    bob.now = {140, 100};
    for (const char* season : kHolidays) EXPECT_EQ(bob.Read(season), 140);
    EXPECT_EQ(bob.Read("session-grands/curr-gs/sessionid"), "s140");
    ada.now.hour += 2;
    for (const char* season : kHolidays) EXPECT_EQ(ada.Read(season), 81);
    EXPECT_EQ(ada.Read("session-grands/curr-gs/sessionid"), "s81");
    EXPECT_TRUE(ada.Score(8));
    EXPECT_TRUE(ada.Clear(6, 20, 81));
    EXPECT_TRUE(ada.Strike(10, 81));
    for (const Json& entry : ada.Read("colosseum-ranking")) EXPECT_LE(entry["season-id"], 81);
}

TEST_F(SeasonClockTest, AnEntryThatNoListWouldShowTakesNobodysPlace) {
    ASSERT_TRUE(ada.Strike(kUnbeaten, 81));
    ASSERT_TRUE(ada.Clear(80, 20, 81));
    const std::pair<const char*, Json> faults[] = {
        {"highest_damage", 1e300}, {"highest_damage", "9e9"},    {"season-id", 80}, {"rank", "first"},
        {"stamina", 1e10},         {"rank-prev", 5'000'000'000}, {"claimed", 1}};
    for (const auto& [key, value] : faults) {
        Json entry = {{"uid", "bob"},
                      {"season-id", 81},
                      {"highest_damage", 2e9},
                      {"stage-clear", 80},
                      {"total-time-clear", 1}};
        entry[key] = value;
        EXPECT_FALSE(bob.Write(bob.TrialEntry(81), entry)) << key;
        EXPECT_FALSE(bob.Write("colosseum-ranking/bob", entry)) << key;
    }
    ada.now = {82, 0};
    EXPECT_EQ(ada.Read(ada.TrialEntry(81) + "/rank"), 1);
    EXPECT_EQ(ada.Read("colosseum-ranking/ada/rank"), 1);
}

// A game may tell of a fight when its season is over, as one of the season that it has entered meanwhile.
TEST_F(SeasonClockTest, NobodyHasAResultInASeasonInWhichHeHasNotFought) {
    const std::string trial = bob.TrialEntry(81), group = "group-result/" + bob.Group() + "/bob";
    const Json struck = {{"uid", "bob"}, {"season-id", 81}, {"highest_damage", 5000}},
               scored = {{"uid", "bob"}, {"wave", 3}, {"elo", 700}};
    struct Result {
        std::string path;
        Json entry, more;
        bool isTaken;
    };
    for (const Result& result : {Result{trial, struck, {{"stamina", 3}}, false},
                                 {trial, struck, {{"stamina", 3}, {"attacks", 1}}, true},
                                 {trial, struck, {{"stamina", 2}}, true},
                                 {group, scored, {{"session", "s80"}}, false},
                                 {group, scored, {{"session", "s81"}}, true}}) {
        Json entry = result.entry;
        entry.update(result.more);
        EXPECT_EQ(bob.Write(result.path, entry), result.isTaken) << entry;
        bob.file.Write(result.path, {});
    }
}

TEST_F(SeasonClockTest, RivalsGrowAndAreTheSameHoweverOftenSomebodyLooks) {
    CloudFile other("");
    Visitor seldom{other, "seldom", {81, 160}};
    for (const auto& [list, score] : {std::pair{"session-result/s81", "elo"},
                                      {"colosseum-ranking", "standing"},
                                      {"trial-of-god-ranking/81", "highest_damage"}}) {
        ada.now = {81, 0};
        const Json first = ada.Read(list);
        EXPECT_GT(first.size(), 50u);
        for (ada.now.hour = 20; ada.now.hour < 160; ada.now.hour += 35) ada.Read(list);
        const Json last = ada.Read(list);
        EXPECT_TRUE(last == seldom.Read(list)) << list;
        size_t grown = 0;
        for (const auto& rival : first.items()) grown += last[rival.key()][score] > rival.value()[score];
        EXPECT_GT(grown, first.size() * 9 / 10) << list;
        std::set<std::string> names;
        for (const Json& rival : last) EXPECT_TRUE(names.insert(rival["username"]).second);
    }
}

TEST_F(SeasonClockTest, AGrandSeasonCountsTheWeeksInWhichNobodyCame) {
    auto grandAfter = [](std::initializer_list<int> seasons) {
        CloudFile other("");
        Visitor visitor{other, "visitor"};
        for (const int season : seasons) visitor.now = {season, 1}, visitor.Read("grand-result/g21");
        return visitor.Read("grand-result/g21");
    };
    const Json weekly = grandAfter({81, 82, 83, 84, 85});
    EXPECT_GT(weekly.size(), 50u);
    EXPECT_TRUE(grandAfter({81, 85}) == weekly);
}

// Each week all eight race to end the old season. A job done twice would move a tier twice, add a score twice
// or take a claim's mark away again; one left out would leave a place unwritten.
TEST(LongSeasonClockTest, AYearPassesWithEightPlayersAtOnce) {
    constexpr int kPlayers = 8, kFirst = 81, kWeeks = 52;
    const std::string name = testing::TempDir() + "year" + std::to_string(getpid()) + ".db";
    auto& arrived = *static_cast<std::atomic<int>*>(
        mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    auto play = [&](int number) {
        CloudFile file(name, std::chrono::minutes(5));  // that of a game may end on a busy machine
        Visitor me{file, "p" + std::to_string(number)};
        int meetings = 0, tier = 0, sum = 0;
        auto meet = [&] {
            ++arrived, ++meetings;
            for (int waited = 0; arrived < meetings * kPlayers && waited < 300'000; ++waited) usleep(1000);
        };
        for (int season = kFirst; season < kFirst + kWeeks && !testing::Test::HasFailure(); ++season) {
            me.now = {season, 3 * number};
            // He wins his group three times and is its last twice.
            const bool wins = (season + number) % 5 < 3;
            const int score = wins ? 1'000'000 + number : 1;
            sum += score;
            EXPECT_TRUE(me.Score(score));
            EXPECT_TRUE(me.Clear(80, 1 + number, season));
            EXPECT_TRUE(me.Strike(kUnbeaten - 10 * number, season));
            meet();
            me.now = number % 2 ? SeasonTime{season, SeasonTime::kLiveHours} : SeasonTime{season + 1, 0};
            tier = std::clamp(tier + (wins ? 1 : -1), 0, 7);
            EXPECT_EQ(me.Read("users/" + me.uid + "/rank"), tier);
            for (const std::string& entry : {"colosseum-ranking/" + me.uid, me.TrialEntry(season)}) {
                EXPECT_EQ(me.Read(entry + "/rank"), number + 1);
                EXPECT_EQ(me.Read(entry + "/claimed"), false);
            }
            EXPECT_TRUE(me.Clear(0, 0, season + 1));
            EXPECT_TRUE(me.Write(me.TrialEntry(season) + "/claimed", true));
            meet();
            EXPECT_EQ(me.Read(me.TrialEntry(season) + "/claimed"), true);
            EXPECT_EQ(me.Read("users/" + me.uid + "/rank"), tier);
            EXPECT_EQ(me.Read("all-grand-result/" + me.uid + "/elo"), sum);
        }
        arrived += testing::Test::HasFailure() ? 1'000'000 : 0;
        return !testing::Test::HasFailure();
    };
    pid_t games[kPlayers];
    for (int number = 0; number < kPlayers; ++number)
        if ((games[number] = ForkWhenOthersRest()) == 0) _exit(!play(number));
    for (int number = 0, status = 0; number < kPlayers; ++number) {
        waitpid(games[number], &status, 0);
        EXPECT_EQ(status, 0) << "player " << number;
    }

    // The rivals' sums are those of a world in which one player came each week.
    CloudFile shared(name), alone("");
    for (int season = kFirst; season <= kFirst + kWeeks; ++season)
        SeasonClock::RunDueJobs(alone, "all-grand-result", SeasonTime{season, 0}.Time());
    const Json sums = alone.Read({"all-grand-result"});
    for (const auto& rival : sums.items())
        EXPECT_EQ(shared.Read({"all-grand-result/" + rival.key()}), rival.value());
    munmap(&arrived, sizeof(int));
    for (const char* end : {"", "-wal", "-shm"}) std::filesystem::remove(name + end);
}

// The game that finds the job due is ended in the middle of it; the next one does all of it.
TEST(LongSeasonClockTest, ASeasonEndsAmongAHundredThousand) {
    constexpr int kPlayers = 100'000;
    const std::string name = testing::TempDir() + "crowd" + std::to_string(getpid()) + ".db";
    const std::string lists[] = {"trial-of-god-ranking/81", "colosseum-ranking"};
    {
        CloudFile file(name);
        for (const std::string& list : lists) Visitor{file, "first"}.Read(list);
        Visitor{file, "first"}.Read("grand-result/g21");
        file.Transaction([&] {
            for (int i = 0; i < kPlayers; ++i) {
                // Places have nothing to do with the order of the ids.
                const int64_t behind = i * int64_t{7919} % kPlayers;
                const Json entry = {{"username", "Somebody"},
                                    {"season-id", 81},
                                    {"claimed", true},
                                    {"rank", 0},
                                    {"highest_damage", kUnbeaten - behind},
                                    {"standing", 819'000'000'000 - behind}};
                for (const std::string& list : lists) file.Write(fmt::format("{}/p{:06}", list, i), entry);
                for (const std::string& table :
                     {fmt::format("group-result/s81-0-{}", 1 + i / 50), std::string("session-result/s81"),
                      std::string("grand-result/g21"), std::string("users")})
                    file.Write(fmt::format("{}/p{:06}/elo", table, i), kUnbeaten - behind);
            }
        });
    }
    const pid_t ended = ForkWhenOthersRest();
    if (ended == 0) {
        CloudFile file(name);
        Visitor{file, "ended", {82, 0}}.Read(lists[0] + "/p000000");
        _exit(0);
    }
    usleep(300'000);
    kill(ended, SIGKILL);
    waitpid(ended, nullptr, 0);

    CloudFile file(name);
    for (const auto& [list, place] :
         {std::pair{lists[0], "rank"}, {lists[1], "rank"}, {"grand-result/g21", "index"}}) {
        const std::clock_t start = std::clock();
        EXPECT_EQ((Visitor{file, "next", {82, 0}}.Read(list + "/p000001/" + place)), 7920);
        std::printf("%s: ended in %.1f s\n", list.c_str(),
                    static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
        EXPECT_GE(file.KeysByNumber(list, place, 1).size(), size_t{kPlayers});
    }
    EXPECT_EQ(file.Read({"trial-of-god-ranking-prev/place01/highest_damage"}), kUnbeaten);
    EXPECT_TRUE((Visitor{file, "later", {83, 0}}.Read(lists[0]).is_null()));
    for (const char* end : {"", "-wal", "-shm"}) std::filesystem::remove(name + end);
}

}  // namespace
