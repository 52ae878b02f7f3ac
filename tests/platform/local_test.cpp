// What only the local services have: one file for several games, the calendar, the file of analytics.
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/child_process.h"
#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/storage/preferences.h"
#include "framework/scene/global_function.h"
#include "platform/account.h"
#include "platform/analytics.h"
#include "platform/local/cloud_world.h"
#include "platform/local/local_config.h"

namespace {

using namespace std::chrono_literals;

// Opens worlds on a cloud file in a folder of its own and checks what outlasts a world, a restart,
// a wrong clock, a broken file or a killed process. A new World on the same file stands for the
// next start of the game, so the order of the worlds within a test matters. The clock tests put
// their own functions into the global hooks of DeviceClock and NetworkDate and take them out at
// the end. Where the file answers in its own time, RunUntil runs frames until a condition holds.
struct LocalTest : Referable, testing::Test {
    // The process id keeps test runs side by side out of each other's files. file is built from
    // folder, so folder must be declared first.
    const std::string folder = testing::TempDir() + "local" + std::to_string(getpid());
    const std::string file = folder + "/cloud.db";
    void SetUp() override { std::filesystem::create_directories(folder); }
    void TearDown() override {
        App::dataFolder.clear();
        std::filesystem::remove_all(folder);
    }
    template <class Condition>
    static bool RunUntil(Condition holds) {
        // The limit is 30 seconds of real time, not of frames, because the answers wait for work
        // outside the frame. The condition is asked once more at the end, so one that comes true
        // in the last frame counts.
        const auto end = std::chrono::steady_clock::now() + 30s;
        while (!holds() && std::chrono::steady_clock::now() < end)
            World::Instance().RunFrame(World::kStep), usleep(50);
        return holds();
    }
};

TEST_F(LocalTest, TheClockMovesForEveryGameOnTheFileAndForGood) {
    {
        // This world closes before the next one opens, so the 26 hours can only come from the
        // file.
        World world;
        CloudWorld::Instance().Open(file, true);
        CloudWorld::Instance().SkipTime(26h);
    }
    World world;
    CloudWorld::Instance().Open(file, true);
    EXPECT_EQ(DeviceClock::skipped, 26h);
    // Written past the running world, as another game would do it. The value is in milliseconds:
    // 1000 becomes one second, and it replaces the 26 hours.
    CloudFile(file).Write("server/clock", 1000);
    EXPECT_TRUE(RunUntil([] { return DeviceClock::skipped == 1s; }));
}

// A browser's steady clock rests with the phone, and the page goes on where it was.
TEST_F(LocalTest, TheNightPassesForAGameThatStaysOpenInASleepingPhone) {
    static DateTime date;
    date = DeviceClock::kRehearsalStart;
    DeviceClock::utcNow = [] { return date; };
    // The steady clock stands still at 5, so whatever Elapsed gains below must come from the date,
    // which moves while the game is in the background.
    DeviceClock::elapsed = [] { return 5.0; };
    {
        World world;
        CloudWorld::Instance().Open(file, false);
        const double before = DeviceClock::Elapsed();
        for (const auto& slept : {8h, 1h}) {
            App::SetInBackground(true);
            date += slept;
            App::SetInBackground(false);
        }
        // 8 and 1 hours asleep make 9 * 3600 = 32400 seconds, with nothing lost between the two
        // sleeps.
        EXPECT_EQ(DeviceClock::Elapsed() - before, 9 * 3600);
        EXPECT_EQ(CloudWorld::Now(), date);
        EXPECT_EQ(DeviceClock::Now(), date);
        NetworkDate::told = [] { return date; };
        // Twenty nights of 12 hours are ten days without a restart. The world must keep step with
        // the date after each one, not just at the end.
        for (int night = 0; night < 20; ++night) {
            App::SetInBackground(true);
            date += 12h;
            App::SetInBackground(false);
            world.RunFrame(11);
            EXPECT_EQ(CloudWorld::Now(), date) << night;
        }
    }
    // The hooks are global and would reach the tests that follow, so they are cleared once the
    // world has gone.
    NetworkDate::told = nullptr;
    DeviceClock::utcNow = nullptr;
    DeviceClock::elapsed = nullptr;
}

TEST_F(LocalTest, AClockThatIsFarOffCountsOnlyWhenItLastsOvernight) {
    // Both numbers are days after kBegin, and each start goes on from what the file kept of the
    // earlier ones. From 5 the machine leaps to 405 and the world stays at 5; it leaps to 300 and
    // counts only at 301, since 300.4 is too soon. 1000.4 is too soon as well, but 1000.6 is
    // enough. The 99.4 days from there to 1100 count at once. Going back from 6 to 4 is not
    // followed, going back from 1100 to 1050 and 1001 is.
    struct {
        double machine, world;  // days
    } const starts[] = {{0, 0},
                        {5, 5},
                        {405, 5},
                        {5.1, 5.1},  // the year was mistyped
                        {-9000, 5.1},
                        {-8999.9, 5.1},
                        {6, 6},  // an empty battery
                        {4, 6},
                        {4.2, 6},
                        {7, 7},  // it was turned back for a moment
                        {300, 7},
                        {300.4, 7},
                        {301, 301},
                        {302, 302},  // he has been away
                        {3000, 302},
                        {1000, 302},
                        {1000.4, 302},
                        {1000.6, 1000.6},
                        // Months ahead, and still ahead; then right again.
                        {1100, 1100},
                        {1050, 1050},
                        {1001, 1001}};
    constexpr auto kBegin = DeviceClock::kRehearsalStart;
    // Days become whole milliseconds, rounded because a fraction such as 5.1 has no exact double:
    // it gives 440640000.
    auto span = [](double days) { return std::chrono::milliseconds(std::llround(days * 86400e3)); };
    for (const auto& start : starts) {
        SCOPED_TRACE(start.machine);
        DateTime machine = kBegin + span(start.machine);
        DeviceClock::utcNow = [&] { return machine; };
        World world;
        CloudWorld::Instance().Open(file, false);
        EXPECT_LT(std::chrono::abs(CloudWorld::Now() - kBegin - span(start.world)), 1min);
        // The machine leaps 375 days while the game runs, and the world must not follow. The leap
        // ends with this round, as the next start sets its own machine time.
        machine += 9000h;  // the machine has asked somebody for the time
        world.RunFrame(World::kStep);
        EXPECT_LT(std::chrono::abs(CloudWorld::Now() - kBegin - span(start.world)), 1min);
    }
    // The hook refers to a variable of the loop that is gone by now.
    DeviceClock::utcNow = nullptr;
}

TEST_F(LocalTest, AClockThatIsWrongIsStillSoWithoutANetwork) {
    static constexpr DateTime kRight = DeviceClock::kRehearsalStart;
    // Here something has to be remembered from one world to the next, so the device gets a folder
    // to keep it in.
    App::dataFolder = folder;
    // The order matters: each error is first seen with the network's date and then without it.
    // With a clock 10 hours ahead, the second start must take off the 10 hours that the first one
    // found, and -50 hours must then replace them.
    for (const auto& [wrong, isTold] : {std::pair{10h, true}, {10h, false}, {-50h, true}, {-50h, false}}) {
        DeviceClock::utcNow = [date = kRight + wrong] { return date; };
        if (isTold) NetworkDate::told = [] { return kRight; };
        World world;
        CloudWorld::Instance().Open(file, false);
        EXPECT_LT(std::chrono::abs(CloudWorld::Now() - kRight), 1min) << wrong.count();
        NetworkDate::told = nullptr;
    }
    DeviceClock::utcNow = nullptr;
}

// On a page the date comes some seconds after the start. Then a day without it is as good as any.
TEST_F(LocalTest, ARightClockIsSureThoughTheDateComesLate) {
    static DateTime date;
    date = DeviceClock::kRehearsalStart;
    DeviceClock::utcNow = [] { return date; };
    int changes = 0;
    // Going into the background and back is what a player would notice, so the count covers all
    // ten days.
    App::backgroundChanged += {this, "back", [&](bool) { ++changes; }};
    for (int day = 0; day < 10; ++day, date += 24h) {
        World world;
        CloudWorld::Instance().Open(file, false);
        // Asked before the first frame, when no date has been told yet on any of the days.
        EXPECT_TRUE(CloudWorld::Instance().HasNetwork()) << day;
        world.RunFrame(World::kStep);
        // On days 0 to 6 the date arrives between the two frames and agrees with the machine. Days
        // 7, 8 and 9 go without it and must be believed on the strength of the earlier ones.
        if (day < 7) NetworkDate::told = DeviceClock::utcNow;
        world.RunFrame(World::kStep);
        NetworkDate::told = nullptr;
    }
    EXPECT_EQ(changes, 0) << "nobody sees the clock being confirmed";
    DeviceClock::utcNow = nullptr;
}

// The cave is open without a network, and asks whether the date can be believed.
TEST_F(LocalTest, WhileAWorldElsewhereIsNotReachedTheDateBringsThreeDays) {
    DateTime machine = DeviceClock::kRehearsalStart;
    DeviceClock::utcNow = [&] { return machine; };
    for (int day = 0; day < 5; ++day, machine += 24h) {
        World world;
        // Port 1 is there to be unreachable, so no world answers on any of the five days.
        CloudWorld::Instance().Open("postgresql://ada@127.0.0.1:1/nowhere", false);
        // Day 3 is 72 hours after the first start and still believed; day 4, at 96 hours, is
        // doubted, and the hint on how to connect changes with it.
        EXPECT_EQ(NetworkDate::isDoubted, day > 3) << day;
        EXPECT_EQ(GlobalFunction::HowToConnect() == "default/needs_date_hint", day > 3);
    }
    DeviceClock::utcNow = nullptr;
}

TEST_F(LocalTest, AClockThatWasNeverSetTellsNoTimeUntilItIsRight) {
    // One hour after the start of 1970, as on a machine whose clock was not set.
    DateTime machine{1h};
    DeviceClock::utcNow = [&] { return machine; };
    {
        World world;
        CloudWorld::Instance().Open(file, true);
        std::optional<bool> hasTime;
        auto ask = [&] {
            // Cleared first, so that RunUntil waits for the new reply and does not stop at the old
            // one.
            hasTime.reset();
            CloudFunctions::Instance().Call("commons-currtimesv", {},
                                            {this, "", [&](auto& reply) { hasTime = reply.isDone; }});
            EXPECT_TRUE(RunUntil([&] { return hasTime.has_value(); }));
        };
        ask();
        EXPECT_FALSE(*hasTime);
        // The clock is put right under a running world, which must pick it up without a restart.
        machine = DeviceClock::kRehearsalStart;
        ask();
        EXPECT_TRUE(*hasTime);
        EXPECT_LT(std::chrono::abs(CloudWorld::Now() - machine), 1min);
    }
    DeviceClock::utcNow = nullptr;
}

TEST_F(LocalTest, NoFrameWaitsWhileAnotherGameHoldsTheFile) {
    World world;
    CloudWorld::Instance().Open(file, true);
    std::optional<bool> isTaken;
    // The transaction ends when this function returns, and that is after the hundred frames. A
    // frame that waited for the file would therefore wait for ever.
    CloudFile(file).Transaction([&] {
        CloudDatabase::Instance().Update({{"users-log/a", 1}}, {this, "", [&](bool is) { isTaken = is; }});
        for (int i = 0; i < 100; ++i) world.RunFrame(World::kStep), usleep(500);
        // This asks whether there is any answer yet: an optional that holds false would fail here
        // too.
        EXPECT_FALSE(isTaken);
    });
    EXPECT_TRUE(RunUntil([&] { return isTaken == true; }));
}

TEST_F(LocalTest, AFileThatIsNoCloudStaysAsItIsAndStopsOnlyTheDatabase) {
    // Two kinds of foreign file: plain text, and a sound SQLite database with somebody else's
    // table, which opens without an error and has to be told apart by its content.
    std::ofstream(folder + "/text") << std::string(200, 'x');
    sqlite3* other = nullptr;
    sqlite3_open(file.c_str(), &other);
    sqlite3_exec(other, "CREATE TABLE recipes (name)", nullptr, nullptr, nullptr);
    sqlite3_close(other);
    auto bytesOf = [](const std::string& name) {
        std::ifstream stream(name);
        return std::string(std::istreambuf_iterator<char>(stream), {});
    };
    for (const std::string& name : {file, folder + "/text"}) {
        const std::string before = bytesOf(name);
        World world;
        CloudWorld::Instance().Open(name, true);
        std::optional<bool> isTaken, hasTime;
        CloudDatabase::Instance().Update({{"users-log/a", 1}}, {this, "", [&](bool is) { isTaken = is; }});
        CloudFunctions::Instance().Call("commons-currtimesv", {},
                                        {this, "", [&](auto& reply) { hasTime = reply.isDone; }});
        ASSERT_TRUE(RunUntil([&] { return hasTime.has_value(); }));
        // The database must have answered, and with a refusal; an optional still empty is not
        // equal to false. The function beside it goes on working.
        EXPECT_EQ(isTaken, false) << name;
        EXPECT_EQ(hasTime, true) << name;
        EXPECT_EQ(bytesOf(name), before);
    }
}

TEST_F(LocalTest, ThePlayersOwnWorldBeginsAnewWhenItsFileHasBroken) {
    App::dataFolder = folder;
    // Each call is a start of its own: it opens the player's file, writes one entry and closes
    // again. An earlier call's repair is thus seen by the next one.
    auto isWritten = [this](int number) {
        World world;
        CloudWorld::Instance().Open(CloudWorld::OwnFile(), true);
        std::optional<bool> isTaken;
        CloudDatabase::Instance().Update({{"users-log/" + std::to_string(number), 1}},
                                         {this, "", [&](bool is) { isTaken = is; }});
        EXPECT_TRUE(RunUntil([&] { return isTaken.has_value(); }));
        return isTaken;
    };
    std::ofstream(file) << std::string(200, 'x');
    EXPECT_EQ(isWritten(0), true);
    // The broken file is moved aside under a number and not deleted, and the new one takes its
    // place within the same start.
    EXPECT_TRUE(std::filesystem::exists(file + ".broken1"));

    // A page in the middle: only who needs it notices.
    for (int i = 100; i < 999; ++i) CloudFile(file).Write("users-log/" + std::to_string(i), 1);
    std::fstream bytes(file, std::ios::in | std::ios::out);
    const std::string all(std::istreambuf_iterator<char>(bytes), {});
    // Dividing and multiplying by 4096 goes back to the start of the page that holds the entry: an
    // offset of 10000 gives 8192. So exactly one page is overwritten.
    bytes.seekp(static_cast<std::streamoff>(all.find("users-log\t555") / 4096 * 4096));
    // The stream stays open while the next worlds read the file, so the bytes have to be flushed.
    bytes << std::string(4096, 'x') << std::flush;
    EXPECT_EQ(isWritten(1), true);
    // 5555 sorts right after 555 and so belongs on the damaged page, while 1 did not need it. This
    // start fails to write but finds the damage, and the next one begins with a new file.
    EXPECT_EQ(isWritten(5555), false);
    EXPECT_EQ(isWritten(5555), true);
}

TEST_F(LocalTest, WhatTheDeviceCannotReadIsPutAside) {
    App::dataFolder = folder;
    for (const char* text :
         {R"({"pending": {"t)", "[1]", R"({"account": {"name": 5}})", R"({"purchases": "x"})"}) {
        std::ofstream(folder + "/services.json") << text;
        World world;
        EXPECT_FALSE(Account::Instance().Current()) << text;
        // remove gives true only if the file was there, and it frees the name, so that each text
        // is put aside as number 1.
        EXPECT_TRUE(std::filesystem::remove(folder + "/services.json.broken1")) << text;
    }
    // A later version has a further service.
    std::ofstream(folder + "/services.json")
        << R"({"account": {"name": "Ada", "id": "u1"}, "friends": {"count": 2}, "purchases": 1})";
    World world;
    // Saving must carry along the members this game does not know, or an older game would wipe out
    // what a newer one had stored.
    EXPECT_TRUE(CloudWorld::Instance().SaveDeviceState());
    EXPECT_EQ(Json::parse(std::ifstream(folder + "/services.json"))["friends"]["count"], 2);
}

// A suite of its own lets a test filter pick this long run or leave it out.
struct LongLocalTest : LocalTest {};

TEST_F(LongLocalTest, EightGamesWriteToOneFileWhileSomeAreKilled) {
    constexpr int kGames = 8, kKilled = 3, kUpdates = 1000;
    // It lies in memory that the forked games share, so the atomics count across processes. The
    // mapping starts as zeros: all counts begin at 0, and last keeps a closing zero because at
    // most 99 characters are copied into it.
    struct Shared {
        std::atomic<int> accepted[kGames], finished;
        std::atomic<bool> isNamed;
        char last[100];  // where the last game writes what all hear
    };
    auto& shared = *static_cast<Shared*>(
        mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    auto play = [&](int game) {
        World world;
        CloudWorld::Instance().Open(file, true);
        Account::Instance().SignIn({}, "local:" + std::to_string(game), {});
        if (!RunUntil([] { return Account::Instance().Current().has_value(); })) return false;
        const std::string own = "users/" + Account::Instance().Current()->id;
        // The last game is not among those killed, so the path that all listen to keeps being
        // written to the end. isNamed is set after the copy, so whoever sees it finds the whole
        // name.
        if (game == kGames - 1) {
            (own + "/last").copy(shared.last, sizeof shared.last - 1);
            shared.isNamed = true;
        }
        if (!RunUntil([&] { return shared.isNamed.load(); })) return false;
        const std::string common = shared.last;
        Json heard;
        CloudDatabase::Instance().Listen({common},
                                         {this, "", [&](auto, const Json& value) { heard = value; }});
        for (int i = 1; i <= kUpdates; ++i) {
            const std::string key = std::to_string(i);
            // Four paths in one update: a and b get the same key, so an update written by halves
            // would show as a difference between them.
            const Json changes{
                {own + "/a/" + key, i}, {own + "/b/" + key, i}, {own + "/game", game}, {own + "/last", i}};
            // A crowded file may turn one away.
            while (shared.accepted[game] < i) {
                bool isAnswered = false;
                // A refusal adds 0, so the loop sends the same i again until it is taken.
                CloudDatabase::Instance().Update(changes, {this, "", [&](bool isTaken) {
                                                               shared.accepted[game] += isTaken;
                                                               isAnswered = true;
                                                           }});
                if (!RunUntil([&] { return isAnswered; })) return false;
            }
        }
        ++shared.finished;
        // Waits for as many games as are left alive, five, before it reads the last value; until
        // then the value could still change under the comparison.
        if (!RunUntil([&] { return shared.finished >= kGames - kKilled; })) return false;
        const Json last = CloudFile(file).Read({common});
        return RunUntil([&] { return heard == last; });
    };
    pid_t games[kGames];
    // The child leaves through _exit, with 0 for success. Returning from here instead would run
    // TearDown in the child and delete the folder under the others.
    for (int game = 0; game < kGames; ++game)
        if ((games[game] = ForkWhenOthersRest()) == 0) _exit(!play(game));
    // Goes round the first three games until all are killed, each at its own point: after at least
    // 100, 200 and 300 accepted updates. A pid of 0 marks one that is already gone.
    for (int game = 0, killed = 0; killed < kKilled; game = (game + 1) % kKilled, usleep(100)) {
        if (!games[game]) continue;
        // WNOHANG gives 0 while the child still runs, so a game that ended by itself is noticed
        // here.
        ASSERT_EQ(waitpid(games[game], nullptr, WNOHANG), 0) << "game " << game << " gave up";
        if (shared.accepted[game] < 100 * (game + 1)) continue;
        kill(games[game], SIGKILL);
        waitpid(std::exchange(games[game], 0), nullptr, 0);
        ++killed;
    }
    for (int game = kKilled, status = 0; game < kGames; ++game) {
        waitpid(games[game], &status, 0);
        EXPECT_EQ(status, 0) << "game " << game;
    }
    const Json users = CloudFile(file).Read({"users"});
    ASSERT_EQ(users.size(), size_t{kGames});
    // Users come in no particular order of games, so the entry game leads to the right count. With
    // 140 accepted, 140 or 141 keys pass.
    for (const Json& user : users) {
        const int accepted = shared.accepted[user["game"].get<int>()];
        EXPECT_EQ(user["a"], user["b"]);
        // A game may be killed between the write and its answer.
        EXPECT_NEAR(static_cast<double>(user["a"].size()), accepted + 0.5, 0.5);
    }
    munmap(&shared, sizeof(Shared));
}

TEST(LocalCalendarTest, EveryEventHasItsRunningOrItsNextWindow) {
    const Json calendar = Json::parse(R"([{"event": 1, "yearly": "12-29", "days": 14},
                                          {"event": 2, "since": "2024-01-08", "every": 35, "days": 7}])");
    // The yearly event runs 14 days from 29 December, so 11 January is its last day and on the
    // 12th the next one is given. The season is the year of its start. The other returns every 35
    // days, 8 January, 12 February, 18 March, counted from 1. A window that would begin before
    // 1970 starts at 1970-01-01 but keeps season 1969.
    const struct {
        const char *today, *event, *start;
        int season;
    } cases[] = {
        {"2026-01-11", "1", "2025-12-29", 2025}, {"2026-01-12", "1", "2026-12-29", 2026},
        {"2023-05-01", "2", "2024-01-08", 1},    {"2024-01-14", "2", "2024-01-08", 1},
        {"2024-01-15", "2", "2024-02-12", 2},    {"2024-02-19", "2", "2024-03-18", 3},
        {"1970-01-01", "1", "1970-01-01", 1969},
    };
    for (const auto& c : cases) {
        // 23 hours into the day, so that the last day of a window is shown to count until late.
        const Json window =
            LocalCalendar::Schedule(calendar, *ReadDay(c.today) + 23h)["eventConfig"][c.event];
        EXPECT_EQ(window["startTime"], ReadDay(c.start)->time_since_epoch() / 1s) << c.today;
        EXPECT_EQ(window["seasionId"], c.season) << c.today;
    }
    World world;
    // Both calls give an empty text on success, so the joined text is empty only if neither
    // failed.
    ASSERT_EQ(Play::Set("date 2027-03-03") + Play::Set("event 3000"), "");
    const Json opened = Json::parse(LocalRemoteValue("event_config"))["eventConfig"]["3000"];
    EXPECT_LT(opened["startTime"], CloudWorld::Now().time_since_epoch() / 1s);
    EXPECT_GT(opened["endTime"], (CloudWorld::Now() + 13 * 24h).time_since_epoch() / 1s);
}

TEST_F(LocalTest, TheFileOfAnalyticsKeepsItsNewestWholeLines) {
    App::dataFolder = folder;
    World world;
    // 1500 events of over 1000 characters are more than the 1048576 bytes allowed below, so old
    // ones have to go. The line break in the text must not break a line of the file: the loop
    // wants the event's name on every line.
    for (int64_t i = 0; i < 1500; ++i)
        Analytics::Instance().Event("tap", {{"text", std::string(1000, 'a') + "\n"}, {"n", i}});
    EXPECT_LE(std::filesystem::file_size(folder + "/analytics.txt"), 1u << 20);
    std::ifstream lines(folder + "/analytics.txt");
    // last is kept apart because the getline that ends the loop leaves line empty.
    std::string line, last;
    while (std::getline(lines, line)) ASSERT_NE((last = line).find(" event tap text="), line.npos);
    EXPECT_TRUE(last.ends_with(" n=1499"));
}

}  // namespace
