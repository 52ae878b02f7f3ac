#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "framework/events/event_manager.h"
#include "framework/time/game_clock.h"
#include "player/new_player_test.h"

using namespace std::chrono_literals;

namespace {

struct DailyTest : Referable, NewPlayerTest {
    int newDays = 0;
    void CountDay() { ++newDays; }
    void SetUp() override {
        NewPlayerTest::SetUp();
        EventManager::DayBegan += {this, &DailyTest::CountDay};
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
    Day().GiftCalendar.received = true;
    Day().Facebook.invite = Day().DailyLucky.numberSpin = Day().BackupRestore.number_backup = 1;
    Day().Ads.SpendRewardVideos(3);
    BaseUser::Instance().ProgressData.autoSkillData.videosLeft = 0;
    auto left = [] {
        return std::vector<int>{
            Day().GiftCalendar.CanTakeGiftToday(),
            Day().Facebook.invite,
            Day().DailyLucky.numberSpin,
            Day().BackupRestore.number_backup,
            Day().Ads.numberRewardVideo,
            BaseUser::Instance().ProgressData.autoSkillData.videosLeft,
            BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ)};
    };
    const std::vector<int> used = left();

    StartAt(23h + 59min);
    EXPECT_EQ(left(), used);
    DeviceClock::turned = 72h;
    StartAt(0h, false);
    DeviceClock::turned = {};
    std::vector<int> withCave = used;
    withCave.back() = full;  // it needs no network
    EXPECT_EQ(left(), withCave);
    StartAt(24h + 1min);
    EXPECT_EQ(left(), (std::vector{1, 0, 0, 0, 3, 3, full}));
    StartAt(47h);
    EXPECT_EQ(newDays, 2);
}

// A clock that is turned to and fro comes by the same midnight again and again.
TEST_F(DailyTest, ADayThatComesAgainStandsAsItWasLeft) {
    auto battlesThatCount = [] {
        ChosenBattle::Choose(GameMode::COLOSSEUM, DifficultyType::NORMAL, 0, 0);
        int count = 0;
        for (int lost = 0; lost < 2 * BattleMode::kFreeTriesThatCount; ++lost) {
            BattleMode::Current().CountFreeTry();
            count += BattleMode::Current().Counts();
        }
        return count;
    };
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
    ChosenBattle::Reset();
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
    auto member = []() -> MembershipData& { return BaseUser::Instance().ShopData.MembershipData; };
    auto buy = [member](int day) {
        member().currentDay = day;
        member().SetTimeEnd();
        member().QueueSave();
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

// Without a network, a clock that is turned on gives energy as if the time had passed.
TEST_F(DailyTest, EnergyThatCameTooEarlyIsWaitedForOnceTheTimeIsKnown) {
    auto energy = [] { return BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::CAMPAIGN); };
    auto after = [&](std::chrono::minutes time, bool isSynced = true) {
        if (!isSynced) DeviceClock::turned = midnight + time - DeviceClock::Unturned();
        StartAt(time, isSynced);
        BaseUser::Instance().EnergyUserData.GiveRegainedEnergy();
        DeviceClock::turned = {};
        const int found = energy();
        BaseUser::Instance().EnergyUserData.AddEnergy(EnergyType::CAMPAIGN, -found);
        BaseUser::Instance().EnergyUserData.QueueSave();
        return found;
    };
    EXPECT_EQ(after(1h), 30);
    EXPECT_EQ(after(5h, false), 30);
    EXPECT_EQ(after(1h + 1min), 0);
    EXPECT_EQ(after(9h, false), 30);
    EXPECT_EQ(after(5h), 0) << "sixty points take five hours";
    EXPECT_NEAR(after(7h), 12, 1);
    EXPECT_NEAR(after(8h, false), 12, 1);
    EXPECT_NEAR(after(9h), 12, 1) << "the time had really passed";
}

TEST_F(DailyTest, DaysWithoutTheServerAreNoneOfTheFirstDays) {
    auto days = [] {
        return static_cast<double>(BaseUser::Instance().EventData.eventRookieRushData.RookieSecondsLeft()) /
               TimeManager::kDay;
    };
    StartAt(1h);
    BaseUser::Instance().EventData.eventRookieRushData.StartRookieClock(10);
    StartAt(2h);
    StartAt(3h, false);
    StartAt(std::chrono::days(12));
    EXPECT_NEAR(days(), 10, 0.1);
    StartAt(std::chrono::days(15));
    EXPECT_NEAR(days(), 7, 0.1) << "he could have come";
}

TEST_F(DailyTest, AnOlderGameBringsNoSpinBack) {
    constexpr AdsPlacementType kWheel = AdsPlacementType::LuckySpin;
    auto left = [] { return BaseUser::Instance().AdsData.AdsLeft(kWheel); };
    StartAt(1h);
    const std::string before = BaseUser::Instance().CopyForCloud();
    const int all = left();
    BaseUser::Instance().AdsData.CountAdsInDay(kWheel);
    BaseUser::Instance().AdsData.QueueSave();
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(before));
    EXPECT_EQ(left(), all - 1);
    StartAt(25h);
    BaseUser::Instance().AdsData.RefreshData();  // the adverts' own answer to a new day
    BaseUser::Instance().AdsData.RecallToday();
    EXPECT_EQ(left(), all);
}

TEST_F(DailyTest, CyclesBeginAnewAndARestoreKeepsItsCount) {
    for (const auto& [before, after] : {std::pair{27, 27}, {28, 0}}) {
        Day().GiftCalendar.giftsTaken = before;
        Day().RefreshNewDay();
        EXPECT_EQ(Day().GiftCalendar.giftsTaken, after);
    }
    Day().TrialHero.day = 13;
    Day().TrialHero.CountTrialPlayed();
    EXPECT_TRUE(Day().TrialHero.CheckDayCurrent(0));
    EXPECT_TRUE(Day().TrialHero.IsReceived());

    Day().BackupRestore.IncreaseRestoreNumber(2);
    Day().RefreshNewDay();
    EXPECT_EQ(Day().BackupRestore.number_restore, 3);
}

}  // namespace
