#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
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

// Without a network, a clock that is turned on gives energy as if the time had passed. He uses all that he
// finds.
TEST_F(DailyTest, EachHourGivesItsEnergyOnceHoweverTheClockIsTurned) {
    struct Start {
        double hour;  // that the clock shows
        bool isKnown;
        int energy;
    };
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
        {{1, false, 30}, {-2, false, 0}, {1, false, 0}, {-2, false, 0}, {1, false, 0}, {3, false, 24}},
        // The phone's clock is behind, and he plays on.
        {{1, true, 30}, {-2, false, 0}, {0, false, 24}, {3, true, 0}, {4, true, 12}},
        {{20, true, 30}, {12, false, 0}, {13, false, 12}, {19, false, 30}, {33, true, 30}},
        // It was wrong for one start, and he had been away for hours.
        {{1, true, 30}, {7, false, 30}, {13, false, 30}, {31, false, 30}, {25, false, 30}, {31, false, 30}},
        {{1, true, 30}, {7, false, 30}, {13, false, 30}, {91, false, 30}, {25, true, 30}, {31, true, 30}},
        // The server's own clock was.
        {{1, true, 30}, {7, true, 30}, {85, true, 30}, {13, true, 30}, {15, true, 24}, {21, true, 30}},
    };
    for (const std::vector<Start>& life : lives) {
        SCOPED_TRACE(&life - lives);
        BaseUser::ResetData();
        int number = 0;
        for (const Start& start : life) {
            SCOPED_TRACE(number++);
            const auto time = std::chrono::minutes(std::lround(start.hour * 60));
            if (!start.isKnown) DeviceClock::turned = midnight + time - DeviceClock::Unturned();
            StartAt(time, start.isKnown);
            EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
            energy.GiveRegainedEnergy();
            DeviceClock::turned = {};
            const int found = energy.GetEnergy(EnergyType::CAMPAIGN);
            EXPECT_NEAR(found, start.energy, 1);
            energy.AddEnergy(EnergyType::CAMPAIGN, -found);
            energy.QueueSave();
        }
    }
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
        for (double& each : days) each = std::round(each / TimeManager::kDay);
        return days;
    };
    StartAt(1h);
    BaseUser::Instance().EventData.eventRookieRushData.StartRookieClock(10);
    BaseUser::Instance().EventData.eventRookieRushData.OpenSaleFor(TimeManager::kDay);
    BaseUser::Instance().ShopData.timeEndStarterPack = now() + 3 * TimeManager::kDay;
    BaseUser::Instance().ShopData.timeEndExpertPack = now() - TimeManager::kDay;  // it is over
    BaseUser::Instance().ShopData.QueueSave();
    StartAt(2h);
    StartAt(3h, false);
    StartAt(std::chrono::days(12));
    EXPECT_EQ(left(), (std::vector<double>{10, 1, 3, -13}));
    StartAt(std::chrono::days(14));
    EXPECT_EQ(left(), (std::vector<double>{8, -1, 1, -15})) << "he could have come";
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
