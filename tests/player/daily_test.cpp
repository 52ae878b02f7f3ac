#include "framework/events/battle_events.h"
#include "framework/time/game_clock.h"
#include "player/new_player_test.h"

using namespace std::chrono_literals;

namespace {

struct DailyTest : Target, NewPlayerTest {
    int newDays = 0;
    void CountDay() { ++newDays; }
    void SetUp() override {
        NewPlayerTest::SetUp();
        EventManager::OnNewDay += {this, &DailyTest::CountDay};
    }
    static Daily& Day() { return BaseUser::Instance().Daily; }
    // A start of the game, so long after the next midnight.
    void StartAt(std::chrono::minutes time, bool isSynced = true) {
        AutoSaveData::Instance().Save();
        BaseUser::Forget();
        TimeManager::Reset();
        TimeManager::Instance().Setup(midnight + time, isSynced);
        BaseUser::Instance().LoadData();
        BaseUser::Instance().RefreshData();
    }
    const DateTime midnight = TimeManager::Instance().EndTimeOfDay() + 1ms;
};

TEST_F(DailyTest, ADayEndsOnceAtMidnightByTheServersClock) {
    StartAt(23h);
    EXPECT_EQ(newDays, 1);
    EnergyUserData* energy = &BaseUser::Instance().EnergyUserData;
    const int full = energy->GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ);
    EXPECT_GT(full, 0);
    energy->AddEnergy(EnergyType::DAILY_DUNGEON_TOPAZ, -full);
    Day().Rollup.received = true;
    Day().Facebook.invite = Day().DailyLucky.numberSpin = Day().BackupRestore.number_backup = 1;
    Day().Ads.SetNumberRewardVideo(3);
    BaseUser::Instance().InfoData.autoSkillData.limitWatchAds = 0;
    auto left = [] {
        return std::vector<int>{
            Day().Rollup.CheckCanReceiveRollup(),
            Day().Facebook.invite,
            Day().DailyLucky.numberSpin,
            Day().BackupRestore.number_backup,
            Day().Ads.numberRewardVideo,
            BaseUser::Instance().InfoData.autoSkillData.limitWatchAds,
            BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ)};
    };
    const std::vector<int> used = left();

    StartAt(23h + 59min);
    EXPECT_EQ(left(), used);
    DeviceClock::turned = 72h;
    StartAt(0h, false);
    DeviceClock::turned = {};
    EXPECT_EQ(left(), used);
    StartAt(24h + 1min);
    EXPECT_EQ(left(), (std::vector{1, 0, 0, 0, 3, 3, full}));
    StartAt(47h);
    EXPECT_EQ(newDays, 2);
}

TEST_F(DailyTest, AFirstStartWithAClockFarAheadDoesNotHoldTheDaysBack) {
    TimeManager::Reset();
    DeviceClock::turned = 1000h;
    Day().InitAll();
    Day().SaveData();
    DeviceClock::turned = {};
    StartAt(1h);
    EXPECT_EQ(newDays, 1);
}

TEST_F(DailyTest, WhatIsBoughtAgainWhileTheClockRunsAheadStaysNew) {
    auto member = []() -> MemebershipData& { return BaseUser::Instance().ShopData.MemebershipData; };
    auto buy = [member](int day) {
        member().currentDay = day;
        member().SetTimeEnd();
        member().AddStackSaveData();
    };
    StartAt(1h);
    buy(9);
    StartAt(24h * 40);
    EXPECT_FALSE(member().CheckMembershipOpen());
    StartAt(2h);
    EXPECT_EQ(member().currentDay, 9);
    StartAt(24h * 40);
    buy(1);
    StartAt(3h);
    EXPECT_EQ(member().currentDay, 1);
}

TEST_F(DailyTest, CyclesBeginAnewAndARestoreKeepsItsCount) {
    for (const auto& [before, after] : {std::pair{27, 27}, {28, 0}}) {
        Day().Rollup.day_rollup = before;
        Day().RefreshNewDay();
        EXPECT_EQ(Day().Rollup.day_rollup, after);
    }
    Day().TrialHero.day = 13;
    Day().TrialHero.SetIncrementDay();
    EXPECT_TRUE(Day().TrialHero.CheckDayCurrent(0));
    EXPECT_TRUE(Day().TrialHero.IsReceived());

    Day().BackupRestore.IncreaseRestoreNumber(2);
    Day().RefreshNewDay();
    EXPECT_EQ(Day().BackupRestore.number_restore, 3);
}

}  // namespace
