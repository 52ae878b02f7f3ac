/*
 * Checks what midnights, wrong clocks and starts without a network do to all that is counted in
 * time: gifts, quests, energy, dungeon visits, memberships, rents and offers. A test plays through
 * a row of game starts, each of which saves, forgets and loads the user again at a time counted
 * from the fixture's midnight. DeviceClock::setWrongBy turns the device's clock,
 * DeviceClock::skipped lets time run on, and NetworkDate::told is the date that the network gives.
 * These three are global, so a test that sets them has to put them back before it ends.
 */
#include <nlohmann/json.hpp>

#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/resource_amounts.h"
#include "platform/network_date.h"
#include "player/energy_wait.h"
#include "player/new_player_test.h"
#include "player/own_offers.h"

using namespace std::chrono_literals;

namespace {

// Keeps one midnight as the zero of all times in a test and counts the DayBegan events in newDays,
// from which the tests see whether a start was taken for a new day.
struct DailyTest : Referable, NewPlayerTest {
    int newDays = 0;
    void CountDay() { ++newDays; }
    void SetUp() override {
        NewPlayerTest::SetUp();
        // Subscribes after the base has set up its player, so days that begin during that are not
        // counted.
        EventManager::DayBegan += {this, &DailyTest::CountDay};
    }
    static Daily& Day() { return BaseUser::Instance().Daily; }
    // A start of the game, so long after the next midnight.
    void StartAt(std::chrono::minutes time, bool isSynced = true) {
        // The order matters: what the test has changed must be saved before the user is forgotten,
        // and the new time must be set before the data are loaded and refreshed, because the
        // refresh decides by it what a new day gives back.
        AutoSaveData::Instance().Save();
        BaseUser::Forget();
        TimeManager::Reset();
        TimeManager::Instance().Setup(midnight + time, isSynced);
        BaseUser::Instance().LoadData();
        BaseUser::Instance().RefreshData();
    }
    // Uses all the energy and all the visits to the dungeon that are there then, by a clock that shows this.
    std::pair<int, int> UseAllAt(int64_t minutes, bool isTold) {
        const std::chrono::minutes time(minutes);
        DeviceClock::setWrongBy = {};
        // Chosen so that the device's clock shows midnight plus the given minutes, however long
        // the test has been running.
        DeviceClock::setWrongBy = midnight + time - DeviceClock::MachineTime();
        // With a network, the date told is the one that the device shows, so both agree; without
        // one, the function is empty.
        NetworkDate::told = isTold ? DeviceClock::Now : std::function<DateTime()>();
        StartAt(time, isTold);
        EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
        energy.GiveRegainedEnergy();
        // Campaign energy comes first and dungeon visits second. Both are noted before they are
        // taken away, so the next call finds just what has come in between.
        std::pair found(energy.GetEnergy(EnergyType::CAMPAIGN),
                        energy.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ));
        energy.AddEnergy(EnergyType::CAMPAIGN, -found.first);
        energy.AddEnergy(EnergyType::DAILY_DUNGEON_TOPAZ, -found.second);
        energy.QueueSave();
        return found;
    }
    // Set once, when the fixture is built: the end of the current day plus a millisecond. Later
    // starts change the time but not this value.
    const DateTime midnight = TimeManager::Instance().EndTimeOfDay() + 1ms;
};

TEST_F(DailyTest, ADayEndsOnceAtMidnightByTheServersClock) {
    StartAt(23h);
    EXPECT_EQ(newDays, 1);
    EnergyUserData* energy = &BaseUser::Instance().EnergyUserData;
    const int full = energy->GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ);
    EXPECT_GT(full, 0);
    energy->AddEnergy(EnergyType::DAILY_DUNGEON_TOPAZ, -full);
    Day().GiftCalendar.received = true;
    Day().Facebook.invite = Day().DailyLucky.numberSpin = Day().BackupRestore.number_backup = 1;
    Day().Ads.SpendRewardVideos(3);
    BaseUser::Instance().ProgressData.autoSkillData.videosLeft = 0;
    auto left = [] {
        // A mixture: the invite, the spin and the backup are counts that rise to 1 with use, while
        // the others fall to 0. The dungeon must stay last, since withCave replaces the last
        // value.
        return std::vector<int>{
            Day().GiftCalendar.CanTakeGiftToday(),
            Day().Facebook.invite,
            Day().DailyLucky.numberSpin,
            Day().BackupRestore.number_backup,
            Day().Ads.rewardVideosLeft,
            BaseUser::Instance().ProgressData.autoSkillData.videosLeft,
            BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ)};
    };
    const std::vector<int> used = left();

    // One minute before midnight is still the same day, so nothing has come back.
    StartAt(23h + 59min);
    EXPECT_EQ(left(), used);
    // Without a synced time, a clock three days ahead opens the dungeon but gives nothing else
    // back and begins no day: newDays is still 2 at the end, one for the first start and one for
    // the midnight at 24h.
    DeviceClock::setWrongBy = 72h;
    StartAt(0h, false);
    DeviceClock::setWrongBy = {};
    std::vector<int> withCave = used;
    withCave.back() = full;  // it needs no network
    EXPECT_EQ(left(), withCave);
    StartAt(24h + 1min);
    EXPECT_EQ(left(), (std::vector{1, 0, 0, 0, 3, 3, full}));
    // An hour before the next midnight, the day that began at 24h is still running, so no third
    // one is counted.
    StartAt(47h);
    EXPECT_EQ(newDays, 2);
}

// A clock that is turned to and fro comes by the same midnight again and again.
TEST_F(DailyTest, ADayThatComesAgainStandsAsItWasLeft) {
    auto battlesThatCount = [] {
        ChosenBattle::Choose(GameMode::COLOSSEUM, DifficultyType::NORMAL, 0, 0);
        int count = 0;
        // Plays twice as many free tries as count in a day, so that both the limit and its being
        // used up already show in the result.
        for (int lost = 0; lost < 2 * BattleMode::kFreeTriesThatCount; ++lost) {
            BattleMode::Current().CountFreeTry();
            count += BattleMode::Current().Counts();
        }
        return count;
    };
    // The days visited are 1, 2, 1, 2 and 3. Only the first visit to each finds quest 1 open and
    // free tries that count; a return finds them as they were left.
    for (const auto& [time, isNew] :
         {std::pair{23h, true}, {25h, true}, {23h, false}, {25h, false}, {49h, true}}) {
        SCOPED_TRACE(time.count());
        StartAt(time);
        auto& quests = BaseUser::Instance().EventData.newYearEventData.DailyQuestData;
        quests.PrepareQuests();
        EXPECT_EQ(quests.QuestMap[1].IsReceived(), !isNew);
        quests.QuestMap[1].SetReceived(1);
        quests.QueueSave();
        EXPECT_EQ(battlesThatCount(), isNew ? BattleMode::kFreeTriesThatCount : 0);
    }
    // The chosen battle is shared, and would reach into later tests.
    ChosenBattle::Reset();
}

TEST_F(DailyTest, AFirstStartWithAClockFarAheadDoesNotHoldTheDaysBack) {
    TimeManager::Reset();
    // The first data are created and saved with a clock about 41 days ahead. When the clock is
    // right again, the first start must count as a new day, without waiting for the clock to reach
    // that date.
    DeviceClock::setWrongBy = 1000h;
    Day().InitAll();
    Day().SaveData();
    DeviceClock::setWrongBy = {};
    StartAt(1h);
    EXPECT_EQ(newDays, 1);
}

TEST_F(DailyTest, WhatIsBoughtAgainWhileTheClockRunsAheadStaysNew) {
    auto member = []() -> MembershipData& { return BaseUser::Instance().ShopData.MembershipData; };
    auto buy = [member](int day) {
        member().currentDay = day;
        member().SetTimeEnd();
        member().QueueSave();
    };
    StartAt(1h);
    buy(9);
    // A clock 40 days ahead ends the membership for as long as it shows that time. Back at 2h, the
    // 9 is there again.
    StartAt(24h * 40);
    EXPECT_FALSE(member().CheckMembershipOpen());
    StartAt(2h);
    EXPECT_EQ(member().currentDay, 9);
    StartAt(24h * 40);
    // This purchase is made while the clock is ahead. On the return to 3h its 1 must stay, and the
    // 9 of the earlier membership must not come back.
    buy(1);
    StartAt(3h);
    EXPECT_EQ(member().currentDay, 1);
}

TEST_F(DailyTest, ADateThatIsWrongForAStartTakesNoDayOfAMembership) {
    auto start = [this](int day) {
        // Copies the day, because the function is called after this lambda has returned. It also
        // holds the fixture, so it has to be cleared before the test ends.
        NetworkDate::told = [this, day] { return midnight + 24h * day; };
        StartAt(24h * day + 1h);
    };
    start(1);
    BaseUser::Instance().ShopData.MembershipData.AddPaid();
    BaseUser::Instance().ShopData.QueueSave();
    // The membership is bought on day 1, so day 5 is its fifth. A date before the purchase, or one
    // long after its end, must not shift this count once the right date is back.
    for (const int wrong : {-40, 100, -3}) {
        start(wrong);
        start(5);
        EXPECT_EQ(BaseUser::Instance().ShopData.MembershipData.currentDay, 5) << wrong;
    }
    NetworkDate::told = {};
}

// The days of the calendar are counted on, whichever day a clock comes back to.
TEST_F(DailyTest, TheLastGiftOfTheCalendarComesOnce) {
    Day().GiftCalendar.giftsTaken = 27;
    Day().QueueSave();
    // Three starts without taking a gift leave the count at 27, whichever way the days go.
    for (const int day : {1, 2, 1}) StartAt(24h * day + 1h);
    EXPECT_EQ(Day().GiftCalendar.giftsTaken, 27);
    Day().GiftCalendar.giftsTaken = 28;
    Day().GiftCalendar.received = true;
    Day().QueueSave();
    // This day has been visited in the loop above, yet the full calendar begins anew on it: 28
    // gifts go back to 0, and there is one to take.
    StartAt(49h);
    EXPECT_EQ(Day().GiftCalendar.giftsTaken, 0);
    EXPECT_FALSE(Day().GiftCalendar.received);
}

// Who begins without a network has played on some day all the same: what he has used up there stays so when
// the date is told. An earlier day or week is over.
TEST_F(DailyTest, TheFirstDayThatIsToldIsNewOnlyToWhoHasBegunBefore) {
    struct Case {
        const char* name;
        std::chrono::hours told;         // he has begun on a Tuesday at one
        std::chrono::hours wrong, then;  // the device's clock, at first and when the date is told
        bool isNewDay, isNewWeek;
    };
    constexpr auto kYear = 24h * 365;
    // Times are counted from the midnight of that Tuesday: 25h is Wednesday at one, 24h * 5 + 23h
    // is Sunday night, and 24h * 6 + 1h is Monday, where the week changes as well.
    for (const Case& each : {Case{"in his second hour", 2h, 0h, 0h, false, false},
                             {"at night", 23h, 0h, 0h, false, false},
                             {"on the next day", 25h, 0h, 0h, true, false},
                             {"on Sunday", 24h * 5 + 23h, 0h, 0h, true, false},
                             {"on Monday", 24h * 6 + 1h, 0h, 0h, true, true},
                             {"a year behind", 2h, -kYear, -kYear, false, false},
                             {"a year behind, on Monday", 24h * 6 + 1h, -kYear, -kYear, true, true},
                             {"a year ahead", 2h, kYear, kYear, false, false},
                             {"a year ahead at first", 2h, kYear, 0h, false, false}}) {
        SCOPED_TRACE(each.name);
        auto start = [&](std::chrono::hours time, std::chrono::hours wrong, bool isTold) {
            DeviceClock::setWrongBy = {};
            // The device shows the right time plus its error, while StartAt gets the right time
            // alone.
            DeviceClock::setWrongBy = midnight + time + wrong - DeviceClock::MachineTime();
            StartAt(time, isTold);
            BaseUser::Instance().DailyQuestUserData.PrepareQuests();
            BaseUser::Instance().WeeklyQuestUserData.PrepareQuests();
        };
        // Each case needs a player who has never started before; what the last case has stored
        // would make him an old one.
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
        newDays = 0;
        start(1h, each.wrong, false);
        BaseUser& user = BaseUser::Instance();
        Day().Facebook.share = Day().DailyLucky.numberSpin = Day().BackupRestore.number_backup = 1;
        Day().GiftCalendar.received = true;
        Day().Ads.SpendRewardVideos(3);
        user.ProgressData.autoSkillData.videosLeft = 0;
        user.ColosseumUserData.AddWatchedVideo();
        user.DailyQuestUserData.QuestMap[1].SetReceived(1);
        user.WeeklyQuestUserData.QuestMap[1].SetReceived(1);
        Day().QueueSave();
        start(each.told, each.then, true);
        start(each.told, each.then, true);  // once is enough
        const BaseUser& now = BaseUser::Instance();
        // Each entry is 1 if the thing is still used up. All must agree: all 1 on the same day,
        // all 0 on a new one.
        const std::vector<int> used{Day().Facebook.share,
                                    Day().DailyLucky.numberSpin,
                                    Day().BackupRestore.number_backup,
                                    !Day().GiftCalendar.CanTakeGiftToday(),
                                    Day().Ads.rewardVideosLeft == 0,
                                    now.ProgressData.autoSkillData.videosLeft == 0,
                                    now.ColosseumUserData.NumCountWatchVideo(),
                                    now.DailyQuestUserData.QuestMap.Find(1)->IsReceived()};
        EXPECT_EQ(used, std::vector<int>(used.size(), !each.isNewDay));
        EXPECT_EQ(now.WeeklyQuestUserData.QuestMap.Find(1)->IsReceived(), !each.isNewWeek);
        // The start without a date raises no event, and the second told start raises none either,
        // so the count is 1 on a new day and 0 otherwise.
        EXPECT_EQ(newDays, each.isNewDay) << "the videos begin anew with it";
        EXPECT_TRUE(Day().CanReceiveOlderPlan());
    }
    DeviceClock::setWrongBy = {};
}

// In flight mode the phone's clock says what he likes.
TEST_F(DailyTest, WithoutADateARentLastsForTheTimeThatHasSurelyPassed) {
    struct Start {
        int counted, hour;  // since the phone was switched on, and what its clock shows
        bool isTold;
        int left;
    };
    // A rent lasts 24 hours from hour 1. While no date is told, just the counted hours are taken
    // off: after 10 of them 14 are left, whether the clock shows 11 or 400. In the fourth life it
    // is bought without a date: 14 counted hours leave 10, the first date told, hour 30, changes
    // nothing, and from then on the date counts, so hour 36 leaves 4. In the second life nothing
    // was counted, but the date told at hour 73 ends the rent, and a clock set back to 5 does not
    // revive it.
    const struct {
        bool isBoughtWithDate;
        std::vector<Start> starts;
    } lives[] = {
        {true, {{10, 11, false, 14}, {10, 400, false, 14}, {12, -71, false, 12}, {12, 13, true, 12}}},
        {true, {{0, 72, false, 24}, {0, 73, true, 0}, {0, 5, false, 0}}},
        {true, {{24, 2, false, 0}, {25, 1, false, 0}}},
        {false, {{10, -71, false, 14}, {14, 800, false, 10}, {14, 30, true, 10}, {14, 36, true, 4}}},
        {false, {{25, 2, false, 0}, {25, 5, true, 0}}},
    };
    for (const auto& [isBoughtWithDate, starts] : lives) {
        SCOPED_TRACE(testing::PrintToString(starts.front().hour));
        auto start = [this](int hour, bool isTold) {
            const std::chrono::hours time(hour);
            // The skipped time is taken off too, so the clock shows exactly this hour however much
            // has been counted.
            DeviceClock::setWrongBy = midnight + time - DeviceClock::MachineTime() - DeviceClock::skipped;
            NetworkDate::told = isTold ? DeviceClock::Now : std::function<DateTime()>();
            StartAt(time, isTold);
        };
        auto skills = []() -> AutoSkillData& { return BaseUser::Instance().ProgressData.autoSkillData; };
        auto hoursLeft = [&skills] {
            // Rounded to whole hours, as a little real time passes between the start and the
            // question.
            return static_cast<int>(std::lround(static_cast<double>(skills().TimeRemainAuto()) / 3600));
        };
        start(1, isBoughtWithDate);
        // Removes the rent that an earlier life may have left, so that exactly one day is added.
        skills().endTime = 0;
        skills().AddRent(TimeManager::kDay);
        BaseUser::Instance().ProgressData.QueueSave();
        EXPECT_EQ(hoursLeft(), 24);
        for (const auto& [counted, hour, isTold, left] : starts) {
            SCOPED_TRACE(hour);
            DeviceClock::skipped = std::chrono::hours(counted);
            start(hour, isTold);
            EXPECT_EQ(std::max(hoursLeft(), 0), left);
        }
        DeviceClock::skipped = DeviceClock::setWrongBy = {};
        NetworkDate::told = {};
    }
}

// Without a network, a clock that is turned on gives energy as if the time had passed. He uses all that he
// finds.
TEST_F(DailyTest, EachHourGivesItsEnergyOnceHoweverTheClockIsTurned) {
    struct Start {
        double hour;  // that the clock shows
        bool isKnown;
        int energy;
        bool isUsed = true;
        double wrong = 0;  // by how much it is ahead
        int phone = 0;     // whose game is older, until it has been there
    };
    // One energy comes every five minutes, 12 in an hour, up to 30. In the first life he uses 30
    // at hour 5 and 30 at hour 9 by a clock that nobody confirms. These 60 are worth five hours,
    // counted from hour 1, so with the right date there is nothing at 5, about an hour's worth at
    // 7 and 24 at 9.
    const std::vector<Start> lives[] = {
        // Ahead: it has come too early, and is waited for.
        {{1, true, 30},
         {5, false, 30},
         {1, true, 0},
         {9, false, 30},
         {5, true, 0},
         {7, true, 11},
         {9, true, 24}},
        // Behind, and right again: these hours have been there.
        {{1, true, 30}, {-2, false, 0}, {1, true, 0}, {-2, false, 0}, {1, true, 0}, {3, true, 24}},
        {{1, true, 30}, {-2, true, 0}, {1, true, 0}, {-2, true, 0}, {1, true, 0}, {3, true, 24}},
        // Without any network, whoever sets it ahead gets his energy.
        {{1, false, 30}, {-2, false, 0}, {1, false, 30}, {-2, false, 0}, {1, false, 30}, {3, false, 24}},
        // The phone's clock is behind, and he plays on.
        {{1, true, 30}, {-2, false, 0}, {0, false, 24}, {3, true, 0}, {4, true, 12}},
        {{20, true, 30}, {12, false, 0}, {13, false, 12}, {19, false, 30}, {33, true, 30}},
        // It was wrong for one start, and he had been away for hours.
        {{1, true, 30}, {7, false, 30}, {13, false, 30}, {31, false, 30}, {25, false, 30}, {31, false, 30}},
        {{1, true, 30}, {7, false, 30}, {13, false, 30}, {91, false, 30}, {25, true, 30}, {31, true, 30}},
        // It is put right by a minute after hours in which there was no room.
        {{1, false, 30, false}, {3, false, 30}, {2.98, false, 0}, {4, false, 12}},
        // Set on again and again: what he has then is paid by what a player gets who comes each day.
        {{1, true, 30},
         {3.5, false, 30},
         {6, false, 30},
         {8.5, false, 30},
         {1, true, 0},
         {25, true, 0},
         {49, true, 0},
         {73, true, 0},
         {97, true, 30}},
        // A wrong time zone, from the first start on.
        {{10, false, 30}, {15, false, 30}, {20, false, 30}, {21, true, 12, true, 10}, {22, false, 12}},
        // He has flown to another zone, and sets his clock on.
        {{1, true, 30}, {9, false, 30}, {12, true, 30, true, 3}, {15, true, 30, true, 3}},
        // He goes on with a second phone, which fills up its old game first.
        {{1, true, 30}, {2, true, 12, true, 0, 1}, {5, true, 30, true, 0, 0}, {6, true, 12, true, 0, 1}},
        {{1, true, 30}, {12, true, 12, true, 10, 1}, {13, false, 12, true, 10, 1}, {4, true, 12}},
        // That one is behind.
        {{1, true, 30},
         {4, false, 30},
         {7, false, 30},
         {7, true, 30, true, -3, 1},
         {9, false, 24, true, -3, 1}},
        // A day ahead, from the first start on.
        {{25, false, 30},
         {30, false, 30},
         {35, false, 30},
         {40, false, 30},
         {45, false, 30},
         {50, false, 30},
         {55, true, 30, true, 24},
         {60, false, 30}},
        // What has come too early on one is waited for on both.
        {{1, true, 30},
         {3.5, false, 30},
         {6, false, 30},
         {1.1, true, 0},
         {1.2, true, 0, true, 0, 1},
         {5, true, 0, true, 0, 0},
         {9, true, 2, true, 0, 1},
         {24, true, 30, true, 0, 0}},
        // The server's own clock was.
        {{1, true, 30}, {7, true, 30}, {85, true, 30}, {13, true, 30}, {15, true, 24}, {21, true, 30}},
        {{1, true, 30}, {725, true, 30}, {25, true, 30}, {700, true, 30}, {749, true, 30}},
    };
    for (const std::vector<Start>& life : lives) {
        SCOPED_TRACE(&life - lives);
        BaseUser::ResetData();
        // Empties what both phones have stored, so that no life begins with a game from the one
        // before.
        for (const char* phone : {"0", "1"}) BaseUser::EmptyDrawer(phone);
        int number = 0, phone = 0;
        std::chrono::minutes ahead[2]{};  // what the phones know of it
        for (const Start& start : life) {
            SCOPED_TRACE(number++);
            std::string copy;
            if (start.phone != phone) {
                // On a change of phone, the current game is copied as the cloud would get it and
                // put away, and the other phone's older game is loaded. The copy replaces that one
                // only after the start.
                copy = BaseUser::Instance().CopyForCloud();
                BaseUser::Instance().StoreInDrawer(std::to_string(phone));
                BaseUser::LoadFromDrawer(std::to_string(phone = start.phone));
            }
            const auto time = std::chrono::minutes(std::lround(start.hour * 60));
            DeviceClock::setWrongBy = midnight + time - DeviceClock::MachineTime();
            const std::chrono::minutes wrong(std::lround(start.wrong * 60));
            // The phone begins with what it has learned at earlier starts. What the network tells
            // it now is noted below, for its next start.
            DeviceClock::ahead = ahead[phone];
            if (start.isKnown) {
                NetworkDate::told = [date = midnight + time - wrong] { return date; };
                ahead[phone] = wrong;
            }
            // The start gets the time without the phone's known error, while the device's clock
            // goes on showing the wrong one.
            StartAt(time - wrong, start.isKnown);
            // Before the copy arrives, the older game fills up by itself. That energy must not be
            // added to what the copy brings.
            BaseUser::Instance().EnergyUserData.GiveRegainedEnergy();
            if (!copy.empty()) {
                ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy));
            }
            // Fetched only now, after the copy may have replaced the user's data.
            EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
            energy.GiveRegainedEnergy();
            DeviceClock::setWrongBy = DeviceClock::ahead = {};
            NetworkDate::told = nullptr;
            const int found = energy.GetEnergy(EnergyType::CAMPAIGN);
            // One more or less is allowed, since the lives give hours in decimals and the energy
            // comes in steps of five minutes.
            EXPECT_NEAR(found, start.energy, 1);
            if (start.isUsed) energy.AddEnergy(EnergyType::CAMPAIGN, -found);
            energy.QueueSave();
        }
    }
}

// The last start is with a network and the right date.
TEST_F(DailyTest, WhatHasComeTooEarlyComesWhenTheGameSaysSo) {
    // All in minutes, except kFull, which is an amount of energy.
    constexpr int kInterval = 5, kFull = 30, kDay = 24 * 60, kBegin = 60;
    for (const int early : {0, 10, kFull - 1, kFull, 2 * kFull}) {
        SCOPED_TRACE(early);
        BaseUser::ResetData();
        UseAllAt(kBegin, true);
        for (int come = 0, part; come < early; come += part) {
            // No more than 30 fit in at once, so 60 are taken in two visits: at minute 60 + 150
            // and at minute 60 + 300.
            part = std::min(early - come, kFull);
            EXPECT_EQ(UseAllAt(kBegin + (come + part) * kInterval, false).first, part);
        }
        UseAllAt(kBegin, true);
        const int64_t wait = (ResourceAmounts::Read().secondsToEnergy + 59) / 60;
        // What came early must be waited for once more, and then comes one interval for the next:
        // 10 early make 55 minutes, none make 5. From a full 30 on, the display gives 0.
        EXPECT_EQ(wait, early < kFull ? (early + 1) * kInterval : 0) << "else it depends on when he comes";
        if (wait == 0) continue;
        // The promise is held to the minute: nothing a minute before its end, one energy a minute
        // after.
        EXPECT_EQ(UseAllAt(kBegin + wait - 1, true).first, 0);
        EXPECT_EQ(UseAllAt(kBegin + wait + 1, true).first, 1);
    }
    for (const int early : {0, 1, 3}) {
        SCOPED_TRACE(early);
        BaseUser::ResetData();
        UseAllAt(kBegin, true);
        for (int day = 1; day <= early; ++day) EXPECT_EQ(UseAllAt(kBegin + day * kDay, false).second, 2);
        UseAllAt(kBegin, true);
        const int64_t wait = (EnergyWait::SecondsToDungeonEnergy() + 59) / 60;
        // Each day taken early puts the dungeon off by a midnight. With one day early, at one
        // o'clock, the wait is 2 * 1440 - 60 = 2820 minutes.
        EXPECT_EQ(wait, (early + 1) * kDay - kBegin);
        EXPECT_EQ(UseAllAt(kBegin + wait - 1, true).second, 0);
        EXPECT_EQ(UseAllAt(kBegin + wait, true).second, 2);
    }
    DeviceClock::setWrongBy = {};
    NetworkDate::told = nullptr;
}

// His clock is right, and he comes three times a day.
TEST_F(DailyTest, EachMidnightOpensTheDungeonAsItSaidWithANetworkOrWithout) {
    constexpr int kDay = 24 * 60, kDays = 15, kVisits = 2;
    for (const int onlineEach : {1, 2, 3, 7})
        for (const int onlineAt : {7, 13, 20, 0}) {  // 0 for all day
            BaseUser::ResetData();
            int all = 0;
            for (int day = 0; day < kDays; ++day)
                for (const int hour : {7, 13, 20}) {
                    SCOPED_TRACE(fmt::format("online each {} days at {}: day {}, {}:00", onlineEach, onlineAt,
                                             day, hour));
                    // The first day always has a network. After that, he has one on each
                    // onlineEach-th day, at one of his three hours or all day.
                    const bool isOnline =
                        day == 0 || (day % onlineEach == 0 && (onlineAt == 0 || onlineAt == hour));
                    const int found = UseAllAt(day * kDay + hour * 60, isOnline).second;
                    all += found;
                    if (hour == 7) {
                        EXPECT_EQ(found, kVisits);
                    }
                    // The announced wait must always end at the next midnight: at seven it is 1440
                    // - 420 = 1020 minutes, with a network or without.
                    EXPECT_EQ((EnergyWait::SecondsToDungeonEnergy() + 59) / 60, kDay - hour * 60);
                }
            // The mornings alone give 15 * 2 = 30 visits. The limit of 32 leaves room for one
            // extra pair in all the afternoons and evenings together.
            EXPECT_LE(all, (kDays + 1) * kVisits);
        }
    DeviceClock::setWrongBy = {};
    NetworkDate::told = nullptr;
}

TEST_F(DailyTest, WhatVersion1HasGivenTooEarlyIsWaitedFor) {
    const int64_t begin = TimeManager::ToSeconds(midnight);
    // The stored time of the next energy is 4:05. At five without a network, 12 have come, from
    // 4:05 to 5:00, and the next is 300 seconds away. At one with the right date nothing has come,
    // and the wait is 95 minutes, less than the three hours until 4:05.
    for (const auto& [hour, isTold, come, wait] : {std::tuple{5, false, 12, 300}, {1, true, 0, 5700}}) {
        DeviceClock::setWrongBy = midnight + std::chrono::hours(hour) - DeviceClock::MachineTime();
        NetworkDate::told = isTold ? DeviceClock::Now : std::function<DateTime()>();
        StartAt(std::chrono::hours(hour), isTold);
        // After four hours by a clock that ran ahead.
        EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
        energy.InitAll();
        const int64_t next = begin + 4 * 3600 + 300;
        energy.InsertJson({{"00", {{"0", 0}}}, {"01", {{"0", next}}}, {"02", 30}, {"03", begin}});
        energy.GiveRegainedEnergy();
        EXPECT_EQ(energy.GetEnergy(EnergyType::CAMPAIGN), come);
        EXPECT_NEAR(energy.SecondsToNextEnergy(EnergyType::CAMPAIGN), wait, 2);
    }
    DeviceClock::setWrongBy = {};
    NetworkDate::told = nullptr;
}

TEST_F(DailyTest, WhatNeedsANetworkDoesNotRunOutWhileHeComesWithoutOne) {
    auto now = [] { return TimeManager::Instance().NowInSeconds(); };
    auto left = [now] {
        const ShopData& shop = BaseUser::Instance().ShopData;
        const EventRookieRushData& firstDays = BaseUser::Instance().EventData.eventRookieRushData;
        std::vector<double> days{static_cast<double>(firstDays.RookieSecondsLeft()),
                                 static_cast<double>(firstDays.SaleSecondsLeft()),
                                 static_cast<double>(shop.timeEndStarterPack - now()),
                                 static_cast<double>(shop.timeEndExpertPack - now())};
        // Rounded to whole days, because the starts differ by an hour or two; below zero means how
        // long a thing has been over.
        for (double& each : days) each = std::round(each / TimeManager::kDay);
        return days;
    };
    StartAt(1h);
    BaseUser::Instance().EventData.eventRookieRushData.StartRookieClock(10);
    BaseUser::Instance().EventData.eventRookieRushData.OpenSaleFor(TimeManager::kDay);
    BaseUser::Instance().ShopData.timeEndStarterPack = now() + 3 * TimeManager::kDay;
    BaseUser::Instance().ShopData.timeEndExpertPack = now() - TimeManager::kDay;  // it is over
    BaseUser::Instance().ShopData.QueueSave();
    const std::string onOtherDevice = BaseUser::Instance().CopyForCloud();
    StartAt(2h);
    StartAt(3h, false);
    // Twelve days go by, but he has been there without a network meanwhile, so just one is taken
    // off what was running: 10 becomes 9, 1 becomes 0 and 3 becomes 2. The expert pack was over
    // already and loses all twelve, from -1 to -13.
    StartAt(std::chrono::days(12));
    EXPECT_EQ(left(), (std::vector<double>{9, 0, 2, -13})) << "as if it were the next day";
    BaseUser::Instance().UserInfoData.token_id = "ann";
    // The copy was made before any of this and still has the full times. It must not give back the
    // day that has been taken off.
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(onOtherDevice));
    EXPECT_EQ(left(), (std::vector<double>{9, 0, 2, -13})) << "which knows nothing of it";
    StartAt(std::chrono::days(13), false);
    StartAt(std::chrono::days(13));
    StartAt(std::chrono::days(13) + 1h, false);
    // With a date on days 12, 13 and 14 there is no gap, so both days count in full, and the
    // starts without a network between them change nothing.
    StartAt(std::chrono::days(14));
    EXPECT_EQ(left(), (std::vector<double>{7, -2, 0, -15})) << "he has come each day";
    // Of the next two days, the first days and the starter pack lose one at first, from 7 to 6 and
    // from 0 to -1. When more network days are heard of, the second goes as well, to 5 and -2. The
    // sale and the expert pack, long over, lose both at once.
    BaseUser::Instance().EventData.eventRookieRushData.HearNetworkDays(3);
    StartAt(std::chrono::days(16));
    EXPECT_EQ(left(), (std::vector<double>{6, -4, -1, -17})) << "he may have come with another device";
    BaseUser::Instance().EventData.eventRookieRushData.HearNetworkDays(5);
    EXPECT_EQ(left(), (std::vector<double>{5, -4, -2, -17})) << "which had a network";
    BaseUser::Instance().UserInfoData.token_id = "";
    BaseUser::Instance().UserInfoData.QueueSave();
    StartAt(std::chrono::days(18));
    EXPECT_EQ(left(), (std::vector<double>{3, -6, -4, -19})) << "he could have come";
}

TEST_F(DailyTest, ALookThatCameWithoutANetworkIsOfferedWhenThereIsOne) {
    constexpr int kHero = 6;
    constexpr int64_t kMinute = 60;
    auto offers = []() -> auto& { return BaseUser::Instance().ShopData.EventHeroSkinOfferData; };
    StartAt(1h, false);
    offers().NoteOfferEnd(kHero, TimeManager::Instance().NowInSeconds() + OwnOffers::kSecondsOfSkinOffer);
    offers().QueueSave();
    StartAt(std::chrono::days(7));
    // The offer was noted without a network, so its time begins with the first start that has one:
    // after a week it is still whole, and a day later one day is gone.
    EXPECT_NEAR(offers().GetTimeRemain(kHero), OwnOffers::kSecondsOfSkinOffer, kMinute);
    StartAt(std::chrono::days(8));
    EXPECT_NEAR(offers().GetTimeRemain(kHero), OwnOffers::kSecondsOfSkinOffer - TimeManager::kDay, kMinute);
}

TEST_F(DailyTest, FirstDaysEndAlsoForWhoHasANetworkOnEachSecondDay) {
    // The upper limit ends the loop if the first days should never run out; the check below then
    // fails.
    constexpr int kLength = 10, kTooLong = 4 * kLength;
    int day = 0;
    for (bool isOver = false; !isOver && day < kTooLong; ++day) {
        const std::chrono::hours time = std::chrono::days(day) + 1h;
        DeviceClock::setWrongBy = midnight + time - DeviceClock::MachineTime();
        StartAt(time, day % 2 == 0);
        EventRookieRushData& firstDays = BaseUser::Instance().EventData.eventRookieRushData;
        if (day == 0) firstDays.StartRookieClock(kLength);
        isOver = firstDays.IsOver();
    }
    // Two days with one network start cost one of the ten, so they are over on day 20. The loop
    // still adds one before it stops, which makes 21.
    EXPECT_EQ(day, 2 * kLength + 1) << "each day without a network comes later";
    DeviceClock::setWrongBy = {};
}

TEST_F(DailyTest, AnOlderGameBringsNoSpinBack) {
    constexpr AdsPlacementType kWheel = AdsPlacementType::LuckySpin;
    auto left = [] { return BaseUser::Instance().AdsData.AdsLeft(kWheel); };
    StartAt(1h);
    const std::string before = BaseUser::Instance().CopyForCloud();
    const int all = left();
    BaseUser::Instance().AdsData.CountAdsInDay(kWheel);
    BaseUser::Instance().AdsData.QueueSave();
    // The copy is older than the spin and knows nothing of it, yet the spin must stay used.
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(before));
    EXPECT_EQ(left(), all - 1);
    // A day passes without a new start, and one more is counted. It must not be charged to the day
    // that begins with the start at 25h, which has all of them.
    DeviceClock::skipped += 24h;  // in a battle
    BaseUser::Instance().AdsData.CountAdsInDay(kWheel);
    DeviceClock::skipped = {};
    StartAt(25h);
    EXPECT_EQ(left(), all);
}

TEST_F(DailyTest, CyclesBeginAnewAndARestoreKeepsItsCount) {
    // The calendar has 28 gifts: after 27 a new day leaves the count as it is, after 28 it begins
    // at 0.
    for (const auto& [before, after] : {std::pair{27, 27}, {28, 0}}) {
        Day().GiftCalendar.giftsTaken = before;
        Day().RefreshNewDay();
        EXPECT_EQ(Day().GiftCalendar.giftsTaken, after);
    }
    // Day 13 is the last of its cycle, so playing the trial leads to day 0 and marks it as
    // received.
    Day().TrialHero.day = 13;
    Day().TrialHero.CountTrialPlayed();
    EXPECT_TRUE(Day().TrialHero.CheckDayCurrent(0));
    EXPECT_TRUE(Day().TrialHero.IsReceived());

    // Given 2, it stores 3, and a new day does not set that back.
    Day().BackupRestore.IncreaseRestoreNumber(2);
    Day().RefreshNewDay();
    EXPECT_EQ(Day().BackupRestore.number_restore, 3);
}

}  // namespace
