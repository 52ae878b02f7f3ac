// Who starts without a network, with a slow cloud or a wrong clock has a moment later the same game as who
// started well: the same buttons and marks on the map, the same screens behind them, the same record.
//
// A new screen that counts by the server's time or needs the schedule gets a line in kScreens: the way to it
// from the map. Buttons and records need nothing, since all of them are compared.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "cloud/player_cloud.h"
#include "data/names/scene_names.h"
#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "events/rookie/rookie_days.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/world_map.h"
#include "modes/tournament/tournament_cloud.h"
#include "platform/device_clock.h"
#include "platform/local/cloud_world.h"
#include "platform/network_date.h"
#include "player/base_user.h"

using namespace std::chrono_literals;

namespace late_start {

// The text of a way is also the first part of the paths under which Standing() notes its screen,
// so the daily and the weekly quests of one scene are kept apart.
constexpr const char* kScreens[] = {
    "tap QuestButton",
    "tap QuestButton\ntap weekly_tab",
    "tap EventsButton",
    "tap DungeonButton",
    "tap BtnTournament",
    "tap BtnColosseum",
    "tap TrialButton",
    "tap BtnMenuShop",
    "tap MoreButton\ntap MineButton",
    "tap MoreButton\ntap GiftButton",
    "tap MoreButton\ntap VideosButton",
};

// `before` is run before the title is loaded, `later` once the map is shown and the medal is
// claimed. Empty strings change nothing.
struct Case {
    const char *name, *before, *later;
};
// The last row with the right clock is played just like the start it is compared with, which shows
// that two equal games really come out equal.
constexpr Case kNetworks[] = {
    {"a network after 30 s", "set network off", "wait 30\nset network on\nwait 3"},
    {"a network after an hour", "set network off", "later 1 h\nwait 3\nset network on\nwait 3"},
    {"a slow cloud", "set cloud slow", "wait 45\nset cloud ok"},
    {"a network from the start", "", ""},
};
constexpr Case kClocks[] = {
    {"the right clock", "", ""},
    {"a clock 40 days behind", "set clock -40d", ""},
    {"a clock 400 days ahead", "set clock +400d", "set clock 0d"},
};

// What can be seen, or what is saved: each by its path.
using Values = std::map<std::string, Json>;

// Notes single values by their path: {"a": [1, {"b": 2}]} under "r" gives r/a/0 = 1 and r/a/1/b =
// 2. An empty object or list leaves no entry. The check inside the loop is needed, since items()
// of a single value yields that value itself and the recursion would not end.
void Flatten(const Json& value, const std::string& path, Values& values) {
    if (!value.is_structured()) values[path] = value;
    for (const auto& [key, part] : value.items())
        if (value.is_structured()) Flatten(part, path + "/" + key, values);
}

// Dates of one day are as good as the same.
bool IsAlike(const Json& a, const Json& b) {
    // Two numbers above 1e9 are taken for dates in seconds and may be a little less than two hours
    // apart: 1'750'000'000 and 1'750'003'600 are alike, 500 and 501 are not. Anything else must be
    // equal.
    constexpr double kDate = 1e9, kNear = 2 * 3600;
    if (!a.is_number() || !b.is_number()) return a == b;
    const double x = a.get<double>(), y = b.get<double>();
    return x == y || (x > kDate && y > kDate && std::abs(x - y) < kNear);
}

// Empty when both are alike. The first loop finds what is missing or different, the second what is
// there besides: {a: 1, b: 2} against {a: 1, c: 3} gives "b is missing" and "c is too much".
std::string Differences(const Values& expected, const Values& found) {
    std::string lines;
    for (const auto& [path, value] : expected)
        if (const auto it = found.find(path); it == found.end())
            lines += path + " is missing\n";
        else if (!IsAlike(value, it->second))
            lines += path + " is " + it->second.dump() + ", not " + value.dump() + "\n";
    for (const auto& [path, value] : found)
        if (!expected.contains(path)) lines += path + " is too much\n";
    return lines;
}

// One start after another with the same record.
class Game {
  public:
    // Replaces all preferences, so an empty record makes a new player. Two games must not live at
    // the same time: the end of one would delete the record of the other. Nothing runs before
    // Start().
    explicit Game(const RecordTexts& record) {
        Preferences::Instance().DeleteAll();
        Preferences::Instance().SetInt("show_community", 1);
        for (const auto& [key, text] : record) Preferences::Instance().SetText(key, text);
    }
    // The clock, the run and the told date are shared by the whole process, and the next test
    // would inherit them.
    ~Game() {
        Stop();
        Preferences::Instance().DeleteAll();
        DeviceClock::UseMachineClocks();
        DeviceClock::run.clear();
        NetworkDate::told = nullptr;
    }

    std::string cloud;             // its file; without one, each start has a world of its own
    std::chrono::hours machine{};  // by which the machine's own clock is ahead as the game starts
    bool isKept = false;           // that clock, by the network
    // What the boot depends on stands before LoadScene: the clock, the told date, the cloud's file
    // and the switches. A game that is still running is dropped first, so one Game can go through
    // many starts.
    void Start(const std::string& switches = "") {
        Stop();
        DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart + machine);
        // Each start sets this anew from isKept. A test that lets the date come late therefore
        // sets NetworkDate::told itself after Start(), and the next start takes that back.
        NetworkDate::told = isKept ? DeviceClock::utcNow : nullptr;
        world.emplace();
        if (!cloud.empty()) CloudWorld::Instance().Open(cloud, false);
        play.emplace([this](int steps) { world->RunFrame(World::kStep, steps); });
        Do("set calendar seen\nset offers held\nset luck 7\n" + switches);
        LoadScene("Boot", world->Root());
        Do("until touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");
    }
    // The next visit of somebody to whom the network had told the date, and does not yet.
    void StartBeforeItsDate(std::chrono::hours time, const std::string& switches = "") {
        // Two starts: one with the date and the `machine` of before, which is saved, and then one
        // with the machine's clock at `time` and no date told. For a new Game, 72h is thus a visit
        // three days after the first.
        isKept = true;
        Start();
        Saved();
        isKept = false;
        machine = time;
        Start(switches);
    }
    // Throws where an ASSERT would only leave this function, so a step that fails ends the whole
    // test, also from within the helpers that return values.
    void Do(const std::string& steps) {
        const std::string reason = play->RunText("steps", steps);
        if (!reason.empty()) throw std::runtime_error(reason);
    }
    // Forgets the user and the time too, so the next Start() has to build them from what is saved.
    // It saves nothing itself: whoever needs the latest changes calls Saved() before.
    void Stop() {
        play.reset();
        world.reset();
        BaseUser::Forget();
        TimeManager::Reset();
    }
    RecordTexts Saved() {
        AutoSaveData::Instance().Save();
        return BaseUser::Instance().Texts();
    }
    // The map, what is behind its doors, and the record.
    Values Standing() {
        // Has to begin on the map and ends there. It is no mere look: it opens the screens of
        // kScreens one by one and saves, so whatever a visit changes is in the record afterwards.
        Values standing;
        SSSceneManager& scenes = SSSceneManager::Instance();
        for (const char* way : kScreens) {
            Do(std::string(way) + "\nwait 1");
            Look(*scenes.GetRoot(scenes.GetCurrentScreen()), way, standing);
            while (scenes.GetCurrentScreen() != SceneNameConstants::WORLD_MAP) Do("back\nwait 1");
        }
        Look(*scenes.GetRoot(SceneNameConstants::WORLD_MAP), "map", standing);
        for (const auto& [key, text] : Saved())
            if (key != "analytics_data" && key != "lineage")  // which draws its names by lot
                Flatten(JsonTree::Parse(text), std::string(key), standing);
        // By which clocks he has been here, and what has come since.
        for (const char* clocks : {"energy_user_data/02", "energy_user_data/campaign", "daily_data/02/visits",
                                   "game_event_data/12/13"})
            std::erase_if(standing, [clocks](const auto& value) { return value.first.starts_with(clocks); });
        return standing;
    }

  private:
    // Notes which objects can be seen, not what they say. A hidden object takes its whole branch
    // with it, and siblings of one name share one entry.
    static void Look(SceneObject& object, const std::string& path, Values& shown) {
        for (int i = 0; i < object.ChildCount(); ++i) {
            SceneObject& child = object.Child(i);
            if (!child.IsActive()) continue;
            const std::string name = path + "/" + child.name;
            shown[name] = true;
            Look(child, name, shown);
        }
    }
    std::optional<World> world;
    std::optional<Play> play;
};

// Now he is in the middle of everything.
void LiveLong(Game& game) {
    game.Do("grant UnlockMapTo 20 3\ngrant Ruby 0 500");
    BaseUser& user = BaseUser::Instance();
    user.Daily.GiftCalendar.received = true;
    user.Daily.GiftCalendar.giftsTaken = 5;
    // A later test looks for this 1 in the weekly quests: it must stay while the week goes on and
    // be 0 when the next one has begun.
    user.DailyQuestUserData.QuestMap[2].Count = user.WeeklyQuestUserData.QuestMap[2].Count = 1;
    user.EventData.eventRookieRushData.NoteOfferTaken(0);
    RookieMission{1, 0}.ClaimGifts();  // else it would be paid when his first days are over
    user.ShopData.SmallPlan.currentDay = 5;
    user.ShopData.MembershipData.currentDay = 3;
    user.ShopData.MembershipData.SetTimeEnd();
    user.CrystalMine.Upgrade(*user.CrystalMine.NextLevel());
}
RecordTexts LongRecord() {
    Game game({});
    game.Start();
    LiveLong(game);
    // The texts are returned as a copy, made before the Game at the end of this function deletes
    // the preferences.
    return game.Saved();
}

// What he earns before the schedule has come is his.
void ClaimMedal() { BaseUser::Instance().EventData.eventRookieRushData.ClaimMilestone(0); }

// Each record is first played well, for two starts. Then come its twelve pairs of network and
// clock, four by three, and both of their starts must stand as those did.
TEST(LateStart, IsSoonAsGoodAsAnyOther) {
    for (const bool isNew : {true, false}) {
        const RecordTexts record = isNew ? RecordTexts() : LongRecord();
        Values first, next;
        {
            // In a scope of its own, since the next Game may begin only when this one has cleaned
            // up after itself.
            Game game(record);
            game.Start();
            ClaimMedal();
            first = game.Standing();
            game.Start();
            next = game.Standing();
        }
        for (const Case& network : kNetworks)
            for (const Case& clock : kClocks) {
                SCOPED_TRACE(std::string(isNew ? "a first start, " : "a long record, ") + network.name +
                             ", " + clock.name);
                Game game(record);
                game.Start(std::string(network.before) + "\n" + clock.before);
                ClaimMedal();
                game.Do(std::string(network.later) + "\n" + clock.later);
                EXPECT_EQ(Differences(first, game.Standing()), "");
                game.Start();
                EXPECT_EQ(Differences(next, game.Standing()), "") << "with the next start";
            }
    }
}

// The server may be the machine itself, and to turn its clock for tomorrow's gift is the oldest trick of all.
TEST(LateStart, OneStartInTheWrongYearStopsNothing) {
    const RecordTexts record = LongRecord();
    auto standingAfter = [&record](const std::vector<std::string>& days) {
        Game game(record);
        for (const std::string& day : days) game.Start("set date " + day);
        // Each day is a start of its own on the same record, and just the last one is looked at.
        // The wrong start below is 399 days ahead of the right one that follows it.
        Values standing = game.Standing();
        // These have really come to an end: the day of a plan, a week's quests, last New Year.
        for (const char* path : {"shop_data/12/0", "quest_weekly/00/2/c", "game_event_data/8/09/10"})
            standing.erase(path);
        return standing;
    };
    const Values expected = standingAfter({"2025-06-03"});
    EXPECT_EQ(Differences(expected, standingAfter({"2026-07-07", "2025-06-03"})), "");
}

// Somebody who is signed in, in the middle of his week: what he has done has neither been paid nor ended yet.
struct AWeek : testing::Test {
    static inline const std::string folder = testing::TempDir() + "week" + std::to_string(getpid());
    using Starts = std::vector<std::string>;
    // Keyed by the starts that led there. A life takes long to play, and several begin in the same
    // way; the copies stay until the suite is over.
    static inline std::map<Starts, std::string> lived;  // the folders as they were then
    void SetUp() override {
        App::dataFolder = folder;
        BeginAnew();
    }
    void TearDown() override {
        Preferences::Close();
        App::dataFolder.clear();
        std::filesystem::remove_all(folder);
    }
    static void TearDownTestSuite() {
        for (const auto& [starts, kept] : lived) std::filesystem::remove_all(kept);
        lived.clear();
    }
    static void BeginAnew() {
        Preferences::Close();
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
    }

    static void BecomeMember(Game& game) {
        game.cloud = folder + "/cloud.db";
        game.isKept = true;
        game.Start("set store confirm");
        game.Do("buy membership0\nwait 1");
    }
    // Gives him something in several modes that a false end of the week could pay out or wipe: a
    // name, candies, bundles, a trial's score and a tournament's result. He must be on the map,
    // and both callers have LiveLong() done before.
    static void SpendGold(Game& game) {
        game.Do(
            "set account Ada\ntap player\ntap sign_in\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil "
            "save\ntap rename\ntap name_field\n"
            "type lind Stone\ntap TournamentSetNameScene/ok\nuntil not TournamentSetNameScene\nback\nwait 1");
        for (const char* lobby : {"BtnTournament", "BtnColosseum", "TrialButton"})
            game.Do("tap " + std::string(lobby) +
                    "\nuntil HallOfFamePopup\nwait 1\nback\nwait 1\nback\nwait 1");
        game.Do("cleared 1 3 668\ngrant HalloweenCandy 0 35");
        PeriodBundles& bundles = BaseUser::Instance().LastingEvents.periodBundles;
        bundles.RenewPeriods();
        for (int ofWeek = 10, ofMonth = 20; int bundle : {ofWeek, ofMonth})
            bundles.AddNumberPurchased(bundle);
        TrialOfGodsUserData& trial = BaseUser::Instance().TrialOfGodsUserData;
        trial.AddNumberFight();
        // OutlastsAStartInAnotherYear looks for this 5003 and for the 700'001 below in the cloud's
        // lists, so the numbers must change together with it.
        trial.SaveBestScore(5003);
        trial.QueueSave();
        const UserRecord& entry = PlayerCloud::Instance().userRecord;
        TournamentModel result;
        result.uid = entry.userId, result.username = "Ada", result.group = entry.currGroup;
        result.session = PlayerCloud::Instance().currDataSession.sessionId;
        result.wave = 9, result.elo = 700'001;
        TournamentCloud::SaveResult(result);
    }
    static void Copy(const std::string& from, const std::string& to) {
        Preferences::Close();
        std::filesystem::remove_all(to);
        std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
    }
    // A start whose switches begin with "set machine" gets no date from the network, even "set
    // machine 0d"; any other gets one. Standing() is called for what it does, visiting the screens
    // and saving, and its result is dropped.
    static void Look(Game& game, const std::string& switches) {
        game.isKept = !switches.starts_with("set machine");
        game.Start(switches);
        game.Standing();
    }
    // What several lives begin with is lived once.
    static void Live(Game& game, const Starts& starts) {
        // Leaves the folder as it is after these starts. For {a, b} it first lives {a}, which
        // first lives {}, the beginning itself. Each of them is kept, so {a, c} afterwards needs
        // just the one start c.
        if (const auto known = lived.find(starts); known != lived.end()) return Copy(known->second, folder);
        if (starts.empty()) {
            game.Start("set date 2025-10-22");
            LiveLong(game);
            SpendGold(game);
            game.Saved();
        } else {
            Live(game, {starts.begin(), starts.end() - 1});
            Look(game, starts.back());
        }
        game.Stop();
        // The game has stopped, so its files are at rest. The right side of the assignment is
        // evaluated first, and lived.size() does not count the new entry yet: the first folder
        // ends in _0, the next in _1.
        Copy(folder, lived[starts] = fmt::format("{}_{}", folder, lived.size()));
    }
    // `starts` must not be empty. The last start is played afresh, while the ones before it may
    // come from a kept folder. The lists of the cloud are added to what stands on the device, so
    // results told to others are compared as well.
    static Values StandingAfter(const Starts& starts) {
        BeginAnew();
        // Made before Live() copies a folder in: its constructor deletes the preferences and would
        // delete the copied ones.
        Game game({});
        game.cloud = folder + "/cloud.db";
        Live(game, {starts.begin(), starts.end() - 1});
        Look(game, starts.back());
        Values standing = game.Standing();
        for (const char* list :
             {"group-result", "session-result", "colosseum-ranking", "trial-of-god-ranking", "users"})
            Flatten(CloudFile(game.cloud).Read({list}), list, standing);
        return standing;
    }
};

TEST_F(AWeek, OutlastsAStartInAnotherYear) {
    const Values expected = StandingAfter({"", ""});
    // Makes sure that the results are in the cloud at all; two lives that had both lost them would
    // be alike too.
    for (const auto& [list, result] :
         {std::pair{"group-result", 700'001}, {"colosseum-ranking", 2004}, {"trial-of-god-ranking", 5003}})
        EXPECT_TRUE(std::any_of(expected.begin(), expected.end(),
                                [list = list, result = result](const auto& value) {
                                    return value.first.starts_with(list) && value.second == result;
                                }))
            << list;
    for (const char* machine : {"set machine +400d", "set machine +3650d", "set machine -3000d"}) {
        SCOPED_TRACE(machine);
        EXPECT_EQ(Differences(expected, StandingAfter({machine, ""})), "");
    }
}

// Nobody can tell such a start from a long absence, until the next one.
TEST_F(AWeek, GoesOnAfterAStartSomeTimeAhead) {
    auto of = [](Values standing, const std::vector<std::string>& parts) {
        std::erase_if(standing, [&parts](const auto& value) {
            // The rivals of the same week have played on, and rest until it is time.
            return value.first.find("/rival") != std::string::npos ||
                   std::none_of(parts.begin(), parts.end(),
                                [&](const std::string& part) { return value.first.starts_with(part); });
        });
        return standing;
    };
    // What has ended early has paid him what he had reached, and that is his.
    const std::vector<std::string> kStands = {
        "group-result",  "session-result",          "colosseum-ranking", "trial-of-god-ranking",
        "trial_of_gods", "game_event_offline_data", "daily_data",        "quest_",
        "shop_data",     "game_event_data/5/0",     "colosseum/1",       "colosseum/2",
        "colosseum/3"};
    const Values expected = of(StandingAfter({"", ""}), kStands);
    const std::string kNextDay = "set date 2025-10-23", kNextSeason = "set date 2025-11-04";
    // Four starts: two in the week, one on the day after and one in November, when its results are
    // due. Just the money is compared, where something paid twice would show.
    const Values end = of(StandingAfter({"", "", kNextDay, kNextSeason}), {"money/"});
    for (const Starts& wrong :
         {Starts{"+3d"}, {"+8d"}, {"+100d"}, {"+10d", "+5d"}, {"+7d", "+14d", "+21d", "+28d"}}) {
        SCOPED_TRACE(testing::PrintToString(wrong));
        Starts starts;
        for (const std::string& distance : wrong) starts.push_back("set machine " + distance);
        starts.push_back("");
        EXPECT_EQ(Differences(expected, of(StandingAfter(starts), kStands)), "");
        // After a single wrong start the right clock alone must do, too: "set machine 0d" is a
        // start without a date.
        if (wrong.size() == 1) {
            EXPECT_EQ(Differences(expected, of(StandingAfter({starts[0], "set machine 0d"}), kStands)), "")
                << "nobody vouches for the right date either";
        }
        starts.insert(starts.end(), {kNextDay, kNextSeason});
        EXPECT_EQ(Differences(end, of(StandingAfter(starts), {"money/"})), "") << "each thing is paid once";
    }
}

// His first start may have been one of those, and he has bought something there.
TEST_F(AWeek, WhatWasBoughtByAWrongClockLastsAsLong) {
    auto standingAfter = [](bool isNew, int boughtOn) {
        BeginAnew();
        Game game({});
        game.cloud = folder + "/cloud.db";
        auto start = [&game](std::chrono::hours time) {
            game.machine = time;
            game.Start("set store confirm");
        };
        game.isKept = true;
        // Four visits with the date told give the long record; a first start skips them and meets
        // the wrong clock at once.
        if (!isNew)
            for (const int day : {-9, -8, -1, 0}) start(std::chrono::days(day));
        game.isKept = false;
        start(std::chrono::days(boughtOn));
        game.Do("buy membership0\nwait 1\nbuy plansmall\nwait 1\nbuy autoday\nwait 1");
        game.Saved();
        // First the right clock without a date, then 13 hours later with one. The skills were
        // bought for a day, so anything from 0 to 24 hours may be left, which is the range of 12 ±
        // 12 below.
        start(0h);
        game.isKept = true;  // weeks and events have waited for that
        start(13h);
        const BaseUser& user = BaseUser::Instance();
        constexpr double kDay = TimeManager::kDay;
        EXPECT_NEAR(user.ShopData.MembershipData.GetTimeRemain(), 29 * kDay, kDay / 2);
        EXPECT_TRUE(user.ShopData.SmallPlan.IsOpen());
        EXPECT_NEAR(user.ProgressData.autoSkillData.TimeRemainAuto(), kDay / 2, kDay / 2);
        Values standing = game.Standing();
        // The store's receipts, his first day and last New Year have their real dates.
        std::erase_if(standing, [](const auto& value) {
            return value.first.starts_with("shop_data/41") || value.first.starts_with("shop_data/42") ||
                   value.first == "daily_data/01" || value.first == "game_event_data/8/09/10";
        });
        return standing;
    };
    for (const bool isNew : {true, false}) {
        Values expected;
        for (const int days : {-40, -400, -3, 40}) {
            SCOPED_TRACE(fmt::format("{}, {} days off", isNew ? "a first start" : "a long record", days));
            const Values standing = standingAfter(isNew, days);
            // The first row, -40, becomes the measure for -400. For -3 and 40 the checks within
            // standingAfter are the ones that count.
            if (expected.empty()) expected = standing;
            if (days < -3) {
                EXPECT_EQ(Differences(expected, standing), "");
            }
        }
    }
}

// A clock that comes back from far ahead is doubted for a night. The days go on all the same, also past the
// date that the wrong one had shown.
TEST_F(AWeek, AMembershipHasItsThirtyDaysWhateverTheFirstClockSaid) {
    for (const int first : {100, 10, 0}) {
        SCOPED_TRACE("the first start " + std::to_string(first) + " days ahead");
        BeginAnew();
        Game game({});
        game.cloud = folder + "/cloud.db";
        auto start = [&](int day) {
            game.machine = std::chrono::days(day) + (day == 0 ? 0h : 2h);  // always a little more than a day
            // With 10, the days 0 to 9 are told by the network and the days 10 and 11 are not,
            // which is where the wrong first clock had stood. With 0, all are told; with 100, all
            // but the first start.
            game.isKept = day < first || first == 0;
            game.Start("set store confirm");
        };
        start(first);
        game.Do("buy membership0\nwait 1");
        game.Saved();
        // A first start on day 0 was that day's visit already, so the loop goes on with day 1.
        for (int day = first > 0 ? 0 : 1; day < 12; ++day) {
            start(day);
            const MembershipData& membership = BaseUser::Instance().ShopData.MembershipData;
            EXPECT_NEAR(static_cast<double>(membership.GetTimeRemain()) / TimeManager::kDay, 29.5 - day, 0.5)
                << "on day " << day;
            EXPECT_EQ(membership.currentDay, 1 + day) << "each day has its gift";
            game.Saved();
        }
    }
}

// A day further each time looks like somebody who comes by every day, until the right time has lasted a
// night.
TEST_F(AWeek, ComesBackAfterManySmallSteps) {
    const std::string kNight = "set machine +13h";
    auto results = [](const std::vector<std::string>& starts) {
        Values standing = StandingAfter(starts);
        std::erase_if(standing, [](const auto& value) {
            const std::string& path = value.first;
            return path.find("/rival") != std::string::npos || path.starts_with("colosseum/4") ||
                   !(path.starts_with("colosseum") || path.starts_with("trial"));
        });
        return standing;
    };
    std::vector<std::string> starts;
    for (int days = 1; days <= 5; ++days) starts.push_back(fmt::format("set machine +{}d", days));
    // `kNight` is a start without a date, like the five before; the empty one between them is told
    // it. The five steps ahead are thus followed by the same two starts as in the measure.
    starts.insert(starts.end(), {"", kNight});
    EXPECT_EQ(Differences(results({"", kNight}), results(starts)), "");
}

// Nobody can tell such an absence from a clock that is turned, until there is a network.
TEST_F(AWeek, AMonthWithoutANetworkBringsTheNextWeekAndMonthAsSoonAsThereIsOne) {
    Game game({});
    game.cloud = folder + "/cloud.db";
    game.isKept = true;
    game.Start("set date 2025-10-22");
    LiveLong(game);
    SpendGold(game);
    game.Saved();
    constexpr int kWeekly = 10, kMonthly = 20;
    // The weekly quest's count, then the bundles bought this week and this month. LiveLong() and
    // SpendGold() have made each of them 1.
    auto isAsLeft = [] {
        const BaseUser& user = BaseUser::Instance();
        const PeriodBundles& bundles = user.LastingEvents.periodBundles;
        return std::tuple(user.WeeklyQuestUserData.QuestMap.Find(2)->Count,
                          bundles.GetNumberPurchased(kWeekly), bundles.GetNumberPurchased(kMonthly));
    };
    game.isKept = false;
    // 31 days pass with no date, and all three stay at 1, though a week and a month are over. Once
    // the date is told in the same run, they go to 0.
    game.machine = std::chrono::days(31);
    game.Start();
    game.Do("tap EventsButton\nuntil EventScene\nwait 1\nback\nwait 1");
    EXPECT_EQ(isAsLeft(), std::tuple(1, 1, 1));
    NetworkDate::told = DeviceClock::utcNow;
    game.Do("wait 12\ntap EventsButton\nuntil EventScene\nwait 1");
    EXPECT_FALSE(BaseUser::Instance().ShopData.MembershipData.CheckMembershipOpen()) << "its month is over";
    EXPECT_EQ(isAsLeft(), std::tuple(0, 0, 0));
}

// On a page that is opened before the phone has found its network.
TEST_F(AWeek, TheNextDayIsANewOneThoughTheNetworkCameLate) {
    for (const auto& [away, wrong] : {std::pair{72h, 0h}, {24h, 3h}, {24h, 20h}, {24h, 24h}, {24h, 744h}}) {
        SCOPED_TRACE(fmt::format("away for {} h, the clock {} h ahead", away.count(), wrong.count()));
        BeginAnew();
        Game game({});
        game.cloud = folder + "/cloud.db";
        game.isKept = true;
        game.machine = 12h;  // 22:00
        game.Start("set store confirm");
        game.Do("grant UnlockMapTo 20 3\nbuy membership0\nwait 1");
        game.Saved();
        game.isKept = false;
        // `away` has really passed, `wrong` is what the clock adds. With 24 h and 3 h it goes from
        // 12 h to 39 h, while the date told is 36 h. The last start below is at 39 + 24 - 3 = 60
        // h, a day later by the right clock.
        game.machine += away + wrong;
        game.Start("set network off");
        NetworkDate::told = [wrong = wrong] { return DeviceClock::utcNow() - wrong; };
        game.Do("set network on\nwait 1");
        const TimeManager& clock = TimeManager::Instance();
        EXPECT_LT(std::chrono::abs(clock.SeasonNow() - NetworkDate::told()), 1min);
        auto isMemberOnDay = [](int day) {
            const MembershipData& membership = BaseUser::Instance().ShopData.MembershipData;
            EXPECT_TRUE(membership.CheckCanClaim());
            EXPECT_EQ(membership.GetTimeRemain() / TimeManager::kDay, 30 - day);
        };
        const int day = 1 + static_cast<int>(away / 24h);
        isMemberOnDay(day);
        auto videos = []() -> AdsData& { return BaseUser::Instance().AdsData; };
        EXPECT_EQ(videos().AdsLeft(AdsPlacementType::LuckySpin), 1);
        // The video of this day is used up, so the one that is left after the next start can only
        // be the next day's.
        videos().CountAdsInDay(AdsPlacementType::LuckySpin);
        videos().QueueSave();
        game.Saved();
        game.isKept = true;
        game.machine += 24h - wrong;
        game.Start();
        EXPECT_EQ(videos().AdsLeft(AdsPlacementType::LuckySpin), 1);
        isMemberOnDay(day + 1);
    }
}

// His own world has begun the next day with him, and the network tells another one a moment later.
TEST_F(AWeek, TheQuestsOfADayStayWhenItGetsItsDate) {
    Game game({});
    game.cloud = folder + "/cloud.db";
    game.StartBeforeItsDate(72h);
    DailyQuestUserData& quests = BaseUser::Instance().DailyQuestUserData;
    quests.QuestMap[2].SetReceived(1);
    NetworkDate::told = DeviceClock::utcNow;
    // The date arrives after he has taken the gift. If the day began a second time with it, the
    // mark would be gone and the quest could pay again.
    game.Do("wait 1");
    EXPECT_TRUE(quests.QuestMap[2].IsReceived()) << "it pays once";
    EXPECT_NEAR(quests.GetTimeRemainReset(), TimeManager::Instance().SecondsLeftToday(), 60);
}

// What is paid lasts through several wrong clocks in a row, which nobody puts right.
TEST_F(AWeek, AMembershipIsThereAfterTwoWrongClocks) {
    struct Case {
        int first, second;  // days by which the clock is ahead
        bool isBoughtBefore, isDateLate;
    };
    for (const auto& [first, second, isBoughtBefore, isDateLate] : {Case{3, -31, true, false},
                                                                    {31, -31, true, true},
                                                                    {15, -15, true, false},
                                                                    {3, -31, false, true},
                                                                    {31, -31, false, false}}) {
        SCOPED_TRACE(fmt::format("{} and {} days, {}{}", first, second, isBoughtBefore, isDateLate));
        BeginAnew();
        Game game({});
        game.cloud = folder + "/cloud.db";
        // `wrong` shifts the machine by whole days and takes the date away. With 3 and -31, the
        // clock shows the days 0, 4, -29 and 3 at the four starts. With isDateLate, the fourth is
        // told its date only after it has begun.
        auto start = [&](int day, int wrong, const std::string& steps) {
            game.machine = std::chrono::days(day + wrong) + std::chrono::hours(2);
            game.isKept = wrong == 0 && !(isDateLate && day == 3);
            game.Start("set store confirm");
            game.Do(steps);
            game.Saved();
        };
        const std::string buy = "buy membership0\nwait 1";
        start(0, 0, isBoughtBefore ? buy : "");
        start(1, first, isBoughtBefore ? "" : buy);
        start(2, second, "");
        start(3, 0, "");
        NetworkDate::told = DeviceClock::utcNow;
        game.Do("wait 12");
        const MembershipData& membership = BaseUser::Instance().ShopData.MembershipData;
        EXPECT_TRUE(membership.CheckMembershipOpen());
        // Bought on day 0 or 1, so on day 3 more than 26 of its 30 days must be left.
        EXPECT_GT(membership.GetTimeRemain(), 26 * TimeManager::kDay);
    }
}

TEST_F(AWeek, WhatIsBoughtBeforeTheDateComesLastsAsLong) {
    for (const std::string& before : {"", "closed", "updated"}) {
        SCOPED_TRACE(before);
        BeginAnew();
        Game game({});
        game.cloud = folder + "/cloud.db";
        // This clock is 31 days behind the date that is told below, so by their old dates the
        // membership and the skills would be over the moment it arrives. "closed" and "updated"
        // have another start in between.
        game.machine = -31 * 24h;
        game.Start("set store confirm");
        game.Do("buy membership0\nbuy autoday\nwait 1");
        const int64_t bought = BaseUser::Instance().ProgressData.autoSkillData.TimeRemainAuto();
        EXPECT_GT(bought, 0);
        game.Saved();
        if (before == "updated") {  // the version before had one note of both
            const std::string id = BaseUser::Instance().Lineage.Game();
            Preferences::Instance().Delete("past.rent." + id);
            Preferences::Instance().SetText("past.paid." + id,
                                            R"({"rent": 86400, "rent end": 0, "member": 1})");
        }
        if (!before.empty()) game.Start();
        NetworkDate::told = [] { return DeviceClock::utcNow() + 31 * 24h; };
        game.Do("wait 12");
        const BaseUser& user = BaseUser::Instance();
        EXPECT_TRUE(user.ShopData.MembershipData.CheckMembershipOpen());
        EXPECT_GT(user.ShopData.MembershipData.GetTimeRemain(), 28 * TimeManager::kDay);
        EXPECT_NEAR(user.ProgressData.autoSkillData.TimeRemainAuto(), bought, 60);
    }
}

TEST_F(AWeek, ASecondDayOfSkillsAddsToTheFirstThoughTheClockIsAhead) {
    Game game({});
    game.cloud = folder + "/cloud.db";
    game.machine = 0h;
    game.Start("set store confirm");
    NetworkDate::told = DeviceClock::utcNow;
    game.Do("wait 12\nbuy autoday\nwait 1");
    game.Saved();
    // Twelve hours have really passed, and the clock is 48 hours ahead. Of the first 24 hours 12
    // are left, and the second purchase adds 24: 36 in all.
    game.machine = 12h + 48h;
    game.Start("set store confirm");
    Store::Instance().Buy("autoday");  // a slow payment
    game.Do("wait 1");
    NetworkDate::told = [] { return DeviceClock::utcNow() - 48h; };
    game.Do("wait 12");
    EXPECT_NEAR(BaseUser::Instance().ProgressData.autoSkillData.TimeRemainAuto(), 36 * 3600, 60);
}

TEST_F(AWeek, WhatIsBoughtBeforeTheDateComesGoesOnWhereHeIs) {
    Game game({});
    game.cloud = folder + "/cloud.db";
    game.StartBeforeItsDate(0h, "set store confirm");
    game.Do("grant UnlockMapTo 20 3\ntap BtnMenuShop\nuntil ShopScene");
    game.Do("buy membership0\nbuy autoday\nwait 1");
    const BaseUser& user = BaseUser::Instance();
    const int64_t bought = user.ProgressData.autoSkillData.TimeRemainAuto();
    // The date comes out a day later than the clock while the shop is open. The bought time moves
    // with it, and the first day of the membership stays the first.
    NetworkDate::told = [] { return DeviceClock::utcNow() + 24h; };
    game.Do("wait 12");
    EXPECT_NEAR(user.ProgressData.autoSkillData.TimeRemainAuto(), bought, 60);
    game.Do("back\nwait 2");
    EXPECT_EQ(user.ShopData.MembershipData.currentDay, 1);
}

TEST_F(AWeek, ABattleGoesOnWhenItsDayGetsItsDate) {
    Game game({});
    game.cloud = folder + "/cloud.db";
    game.isKept = true;
    game.Start();
    game.Do("grant UnlockMapTo 2 3\nwait 1");
    game.Saved();
    game.isKept = false;
    game.machine = 72h;
    game.Start();
    game.Do("tap Stage2\nuntil SelectHeroScene/title\ntap StartButton\nuntil StartWave0 30\nwait 4");
    // The date comes in the middle of the battle. The last check makes sure that the game has
    // really taken it over, or there would have been nothing to disturb the battle.
    NetworkDate::told = DeviceClock::utcNow;
    game.Do("wait 12\nexpect not PausePopupScene");
    EXPECT_LT(std::chrono::abs(TimeManager::Instance().SeasonNow() - NetworkDate::told()), 1min);
}

TEST_F(AWeek, NobodyPaysTwiceForWhatOnlySeemsToBeOver) {
    for (const bool isDateTold : {false, true}) {
        SCOPED_TRACE(isDateTold);
        BeginAnew();
        Game game({});
        game.cloud = folder + "/cloud.db";
        game.StartBeforeItsDate(-48h, "set store confirm");
        game.Do("buy autoday\nwait 1");
        const int64_t day = BaseUser::Instance().ProgressData.autoSkillData.TimeRemainAuto();
        game.Saved();
        // The skills were bought with the clock two days behind. Now it shows three days later,
        // and their day seems to be over. The second try must bring a notice instead of another
        // purchase, so in the end one day is left, neither two nor none.
        game.machine = 24h;
        game.Start("set store confirm");
        if (isDateTold) NetworkDate::told = DeviceClock::utcNow;
        game.Do("wait 12\nbuy autoday\nuntil NotifyPopupScene 1\nuntil not NotifyPopupScene");
        game.Saved();
        game.isKept = true;
        game.Start();
        EXPECT_NEAR(BaseUser::Instance().ProgressData.autoSkillData.TimeRemainAuto(), day, 60);
    }
}

// A window's program goes by the machine's date, which somebody may have set far ahead.
TEST_F(AWeek, ADateSetByHandEndsNothingThatIsPaidForAndSellsNoneTwice) {
    Game game({});
    game.cloud = folder + "/cloud.db";
    // Saves first, so a game must be running already: hence the plain Start() below.
    auto start = [&game](const char* run, std::chrono::hours machine, bool isKept) {
        game.Saved();
        DeviceClock::run = run;
        game.machine = machine;
        game.isKept = isKept;
        game.Start("set store confirm");
    };
    auto hasBoth = [] {
        const BaseUser& user = BaseUser::Instance();
        return user.ShopData.MembershipData.CheckMembershipOpen() &&
               user.ProgressData.autoSkillData.IsAvailable();
    };
    const std::string buy = "buy membership0\nbuy autoday\nwait 1";
    game.Start();
    start("first", 0h, true);
    game.Do(buy);
    start("second", 40 * 24h, false);
    EXPECT_TRUE(hasBoth());
    game.Do(buy);
    start("third", 1h, true);
    EXPECT_TRUE(hasBoth());
    // Bought at 0 h and looked at an hour later: 24 - 1. The try on the wrong date has added
    // nothing, or it would be 47.
    EXPECT_NEAR(BaseUser::Instance().ProgressData.autoSkillData.TimeRemainAuto(), 23 * 3600, 60);
}

// On a machine whose clock starts some days behind each time, until the network puts it right. What he has
// not taken waits for him, also when it is over.
TEST_F(AWeek, AMembershipHasThirtyGiftsHoweverSeldomHeComes) {
    for (const int behind : {0, 1, 5, 20}) {
        SCOPED_TRACE(fmt::format("{} days behind", behind));
        BeginAnew();
        Game game({});
        BecomeMember(game);
        game.isKept = false;
        MembershipData* membership = nullptr;
        auto visit = [&](int day, bool isOffline) {
            game.Saved();
            game.machine = std::chrono::days(day - behind) + 2h;
            game.Start(isOffline ? "set network off" : "set store confirm");
            // Set after Start(), which has just reset it. The date lies `behind` days beyond the
            // clock: on day 9 with 5 behind, the clock starts on day 4 and the network tells day
            // 9.
            if (!isOffline)
                NetworkDate::told = [behind] { return DeviceClock::utcNow() + std::chrono::days(behind); };
            game.Do("wait 12");
            membership = &BaseUser::Instance().ShopData.MembershipData;
        };
        // The gift of the day he bought it. With those of the visits, 1 + 1 + 1 + 7 + 20 + 0 make
        // the 30 of the check below.
        int gifts = 1;
        for (const auto& [day, due] : {std::pair{1, 1}, {2, 1}, {9, 7}, {29, 20}, {40, 0}}) {
            visit(day, false);
            EXPECT_EQ(membership->GiftsDue(), due) << "on day " << day;
            // Before he takes the 20, he comes once more without a network on day 33, when the
            // thirty days are over. They must still be there.
            if (day == 29) visit(33, true);
            gifts += membership->GiftsDue();
            membership->NoteGiftsTaken(membership->GiftsDue());
        }
        EXPECT_EQ(gifts, 30);
        EXPECT_FALSE(membership->CheckMembershipOpen());
        game.Do("buy membership0\nwait 1");
        EXPECT_EQ(membership->currentDay, 1) << "he can renew it";
        EXPECT_GT(membership->GetTimeRemain(), 29 * TimeManager::kDay);
    }
}

// He has come once without a network, and since then nobody tells the date.
TEST_F(AWeek, AMembersDayHasOneGiftHoweverOftenHeStarts) {
    Game game({});
    BecomeMember(game);
    for (const auto& [hour, day] :
         {std::pair{24, 2}, {72, 0}, {144, 4}, {145, 4}, {168, 5}, {169, 5}, {192, 9}}) {
        game.Saved();
        // Without a date, a day on which he comes counts for one, however long the gap: 144 h is
        // day 4, not 7, and 145 h is still day 4. At 192 h the date is told again, and the day is
        // 192 / 24 + 1 = 9.
        game.isKept = hour == 24 || hour == 192;
        game.machine = std::chrono::hours(hour);
        game.Start(day == 0 ? "set network off" : "");
        game.Do("wait 12");
        if (day > 0) EXPECT_EQ(BaseUser::Instance().ShopData.MembershipData.currentDay, day) << hour;
    }
}

// A page may stay open for days.
TEST_F(AWeek, AMembersDaysGoOnAfterADayWithoutANetwork) {
    Game game({});
    BecomeMember(game);
    game.Saved();
    game.Start();
    MembershipData& membership = BaseUser::Instance().ShopData.MembershipData;
    // Day 5 passes in the steps at the end of day 4, while the network is off, so the list goes on
    // with 6. Nothing is started anew in this loop, which is why one reference to the membership
    // serves all its days.
    for (const int day : {2, 3, 4, 6, 7}) {
        game.Do("later 24 h\ntap EventsButton\nuntil EventScene\nwait 1\nback\nwait 1");
        EXPECT_EQ(membership.currentDay, day);
        EXPECT_TRUE(membership.CheckCanClaim()) << "on day " << day;
        membership.AddDayClaim(membership.currentDay);
        if (day == 4) game.Do("set network off\nwait 40\nlater 24 h\nset network on\nwait 40");
    }
}

// Who is quicker than a slow cloud.
TEST(LateStart, AScreenThatWaitsGoesOnByItself) {
    for (const char* steps :
         {"tap EventsButton\nexpect EventScene/waiting\nexpect not membership_tab\nuntil membership_tab 30\n"
          "expect not EventScene/waiting\nexpect member_card",
          "tap QuestButton\nexpect daily_offline\nuntil daily/quest_0 30\nexpect daily_tab/time",
          "tap MoreButton\ntap GiftButton\nexpect GiftCalendarScene/offline\nexpect not day_1\nuntil "
          "day_1/today "
          "30"}) {
        // Each row first expects the sign of waiting, then the real content within 30 s and
        // without another tap; a screen that had to be opened again would fail.
        Game game({});
        game.Start("set cloud slow");
        game.Do(steps);
    }
}

}  // namespace late_start
