/*
 * Checks that what a player gains in an event survives a save and reload, that a new season wipes
 * it, and that daily, weekly and monthly limits renew by the clock. The tests work on process-wide
 * singletons: the user holds the event records, the event service holds the schedule and the time
 * manager holds the clock. A test first applies a play setting and opens the map, then acts
 * through scripted steps or by calling the records directly. Restart then writes the data out and
 * reads it back, so later checks see what was really stored. Replacing the schedule is what starts
 * a new season.
 */
#include <nlohmann/json.hpp>

#include "cloud/cloud_steps.h"
#include "data/event_settings.h"
#include "events/event_service.h"
#include "events/festivals/event_quests.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "home/main_menu.h"
#include "home/title_test.h"
#include "rewards/sale_goods.h"

namespace {

struct EventRecords : TitleTest {
    // The setting goes in before the map opens, so the map already starts under it. A failed
    // ASSERT leaves this helper but not the calling test, which would run on.
    void Begin(const std::string& setting) {
        ASSERT_EQ(Play::Set(setting), "");
        OpenQuietMap();
        Do("set store confirm\nwait 1");
    }
    static BaseUser& User() { return BaseUser::Instance(); }
    // Saving must come before Forget, or the reload would bring back an older state. Tests take
    // their references after this call, or fetch the record anew, so that none has to outlive the
    // forgotten user.
    static void Restart() {
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
        User().LoadData();
        User().RefreshData();
    }
    // The config holds this one event, and setting it replaces the whole schedule, so other events
    // drop out of it. The id 9999 serves as one that differs from the running season's.
    static void NextSeason(EventType type) {
        EventOnlineConfig config;
        config.eventConfig[static_cast<int>(type)] = {.seasonId = 9999, .isLive = true, .startTime = -1};
        EventService::Instance().SetData(config);
    }
};

TEST_F(EventRecords, WhoComesAfterTheScheduleKeepsWhatHeBuysInItsSeason) {
    Begin("event 3002");
    auto christmas = []() -> HolidayRecord& { return User().EventData.christmasEventData; };
    // Moving the id back by one makes the copy taken below belong to the season before, with 50 of
    // its currency still in the purse.
    --christmas().seasonId;
    christmas().SetCurrency(50);
    const std::string lastYear = User().CopyForCloud();
    // Two ways to arrive when the schedule is already known: a cloud copy is restored over the
    // running game, or the data is wiped and loading starts afresh.
    const std::function<void()> arrivals[] = {[&] {
                                                  ASSERT_TRUE(BaseUser::ReplaceWithCopy(lastYear));
                                                  EventManager::OnPlayerRestored();
                                              },
                                              [] {
                                                  User().ClearStored();
                                                  BaseUser::ResetData();
                                                  ASSERT_TRUE(GameLoader::Instance().Init());
                                              }};
    for (const auto& arrive : arrivals) {
        arrive();
        // The 50 of the older season must be gone on arrival, before anything is bought.
        EXPECT_EQ(christmas().Currency(), 0);
        Do("buy christmaspass\nwait 1");
        Restart();
        // The schedule step runs again after the reload. The pass survives it if the record took
        // on the current season's id at arrival; with last year's id it would look like an old
        // season and be cleared.
        FeatureRow<CloudStep>::Run(CloudMoment::EventsScheduled);
        EXPECT_TRUE(christmas().IsBattlePassPremium);
    }
}

TEST_F(EventRecords, ASeasonKeepsWhatWasBoughtRenewsItsDayAndTheNextBeginsClean) {
    Begin("event 3002");
    // The grant of -3 uses up the day's three battles, so the later checks can tell a renewed day
    // from an unchanged one.
    Do("buy christmas1\nwait 1\nbuy christmas2\nwait 1\nbuy christmaspass\nwait 1\ngrant ChristmasEnergy 0 "
       "-3");
    Restart();
    ChristmasEventData& season = User().EventData.christmasEventData;
    EXPECT_EQ(season.Currency(), 410);
    EXPECT_TRUE(season.IsBattlePassPremium);
    EXPECT_FALSE(User().EventData.halloweenEventData.IsBattlePassPremium);
    const auto& shelves = season.Rules().tiers;
    EXPECT_TRUE(season.CanExchange());
    // Takes each row of the first shelf up to its total limit. From here on, whether an exchange
    // is possible depends on the other shelves and the purse.
    for (const ShopItemData& row : shelves.at(0).items)
        for (int i = 0; i < row.limitTotalNumber; ++i) season.ExchangesTaken.AddNumberPurchased(row.id);
    // One short of the price of the next shelf's first item, so nothing is within reach. Adding
    // one makes the purse equal to the price, and that is enough.
    season.SetCurrency(shelves.at(1).items.at(0).PriceInGame().quantity - 1);
    EXPECT_FALSE(season.CanExchange()) << "what he could pay for is taken";
    season.SetCurrency(season.Currency() + 1);
    EXPECT_TRUE(season.CanExchange());
    // A refresh on the same day must give nothing back: the energy stays spent and bundle 1 stays
    // counted.
    season.RefreshNewDay();
    EXPECT_FALSE(season.HasEnergyToPlay());
    EXPECT_EQ(season.BundlesBought.GetNumberPurchased(1), 1);

    // 25 hours lead into the next day from whatever hour it is. Energy is back at 3 and the count
    // of bundle 1 is dropped, while that of bundle 2 stays, since its limit does not renew with
    // the day.
    Do("later 25 h");
    season.RefreshNewDay();
    EXPECT_EQ(User().EnergyUserData.GetEnergy(EnergyType::CHRISTMAS), 3);
    EXPECT_EQ(ToJson(season.BundlesBought).dump(), R"({"bundle":{"2":1}})");

    // The record is cleared in place while the game runs, so the same reference shows the new
    // season without a restart.
    NextSeason(EventType::MerryChristmas);
    EXPECT_FALSE(season.CanExchange());
    EXPECT_FALSE(season.IsBattlePassPremium);
    EXPECT_TRUE(season.BundlesBought.Map.IsEmpty());
}

TEST_F(EventRecords, ASaleGivesTheChoicesThatWereSavedAndForgetsThemWithItsSeason) {
    Begin("event 3009");
    const auto& row = *BaseData::Instance().GetTableRow<TableKind::FlashSaleEventNewRune1>(2);
    const std::vector<SaleSlot> slots = SaleGoods::Slots(row);
    ASSERT_EQ(slots.size(), 5u);
    // Slots 2, 3 and 4 get the runes 10, 11 and 12, one kind for each, so a lost or mixed up
    // choice would show in the list below.
    for (int kind : {0, 1, 2})
        User().ShopData.SetItemSelected(slots[2u + kind].key, {10 + kind, 1, ItemType::Rune, 5});
    Restart();
    EXPECT_TRUE(SaleGoods::SetAsideChoices(row));
    Do("buy " + row.productID + "\nwait 1");
    Restart();
    std::vector<int> kinds;
    for (const RuneItem& rune : User().Accessories.Runes.GetAllRunes()) kinds.push_back(rune.id);
    // The order in which the runes were given does not matter here, so the ids are sorted before
    // they are compared.
    std::ranges::sort(kinds);
    EXPECT_EQ(kinds, (std::vector{10, 11, 12}));
    EventData& events = User().EventData;
    // Two sales both have a bundle 2. The purchase must count in the record of its own sale and
    // leave the other at 0.
    EXPECT_EQ(events.eventFlashSaleNewRune1Data.DataChildQuantityBundlePurchased.QuantityBundlePurchased(2),
              1);
    EXPECT_EQ(events.eventFlashSaleNewRuneData.DataChildQuantityBundlePurchased.QuantityBundlePurchased(2),
              0);

    NextSeason(EventType::EventNewRune1);
    EXPECT_FALSE(SaleGoods::ChoiceOf(slots[3].key));
    EXPECT_FALSE(SaleGoods::SetAsideChoices(row));
}

TEST_F(EventRecords, TheSummerCountsEachDeedOnceAndPutsWhatCanBeClaimedFirst) {
    Begin("event 3006");
    Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nwait 1");
    for (int i = 0; i < 10; ++i) EventManager::OnCampaignMapStarted();
    Restart();
    EventSummerData& summer = User().EventData.eventSummerData;
    EXPECT_EQ(summer.timesPlayCampaignMap, 10);
    // Ten starts fulfil the quest that asks for 5, and this marks it as claimed. Quest 0 then
    // sorts last, and quest 1, still to be claimed, comes first.
    summer.AddQuestClaimedPlayCampaignMap(5);
    const auto& table = BaseData::Instance().GetTableRows<TableKind::QuestEventSummer>();
    // Pointers are copied out so that sorting leaves the shared table in its own order.
    std::vector<const QuestEventSummerItemData*> rows(table.begin(), table.end());
    std::ranges::sort(rows, [](auto* a, auto* b) { return a->CompareTo(b) < 0; });
    EXPECT_EQ(rows.front()->id, 1);
    EXPECT_EQ(rows.back()->id, 0);
}

TEST_F(EventRecords, ANewcomerGainsOneDayAVisitUpToTheSeventh) {
    Begin("date 2027-03-03");
    EventRookieRushData& rookie = User().EventData.eventRookieRushData;
    // Eight visits, three days apart. Each gains a single day however long the gap was, the second
    // OpenDueDay of a visit adds nothing, and the eighth visit stays at 7.
    for (int day : {1, 2, 3, 4, 5, 6, 7, 7}) {
        rookie.StartRookieClock(10);
        rookie.OpenDueDay();
        rookie.OpenDueDay();
        EXPECT_EQ(rookie.dayCurrent, day);
        Do("later 3 d");
    }
    // 24 days have passed by now. The clock has run out, so calling StartRookieClock on later
    // visits did not start it again.
    EXPECT_LT(rookie.RookieSecondsLeft(), 0);
}

TEST_F(EventRecords, EachPeriodOfBundlesEndsByItself) {
    Begin("date 2027-01-27");  // a Wednesday
    PeriodBundles& bundles = User().LastingEvents.periodBundles;
    bundles.RenewPeriods();
    // Days to go forward, then the bundles still counted. Thursday 28 January drops 9, the daily
    // one. Sunday the 31st drops no more, so a week does not end on Saturday. Monday 1 February
    // starts both a week and a month, and nothing is left. Monday the 8th ends a week but not the
    // month, so 20 stays.
    const std::pair<int, std::vector<int>> cases[] = {
        {1, {10, 19, 20}}, {3, {10, 19, 20}}, {1, {}}, {7, {20}}};
    for (const auto& [days, kept] : cases) {
        for (int id : {9, 10, 19, 20}) bundles.AddNumberPurchased(id);
        Do("later " + std::to_string(days) + " d");
        bundles.RenewPeriods();
        std::vector<int> counted;
        for (int id : {9, 10, 19, 20})
            if (bundles.GetNumberPurchased(id) > 0) counted.push_back(id);
        EXPECT_EQ(counted, kept);
    }
}

// The next one is shorter.
TEST_F(EventRecords, TheLastDayOfAMonthComesBackWithWhatItHasToGive) {
    Begin("date 2027-01-31");
    TimeManager& clock = TimeManager::Instance();
    const DateTime january = clock.Now(), february = january + std::chrono::days(1);
    PeriodBundles& bundles = User().LastingEvents.periodBundles;
    constexpr int kMonthly = 20;
    // The clock goes from January to February, back, and forward again. The purchase made in
    // February must not count against January, yet it must still count when February returns.
    for (const auto& [time, taken] : {std::pair{january, 0}, {february, 0}, {january, 0}, {february, 1}}) {
        clock.IsSyncedTimeWithServer = false;
        clock.Setup(time, true);
        bundles.RenewPeriods();
        EXPECT_EQ(bundles.GetNumberPurchased(kMonthly), taken);
        // Bought after the check, so the first visit to February sees 0 and the second sees 1.
        if (time == february) bundles.AddNumberPurchased(kMonthly);
    }
}

// For one start the clock is a day ahead, and he does nothing.
TEST_F(EventRecords, WhatADayGivesIsUsedUpOnlyByItsUse) {
    Begin("date 2027-12-18");
    struct Start {
        // The day is an offset from today. Battles and visits are what the start should find,
        // fought and visited are what is then spent.
        int day, battles, fought, visits, visited;
        bool isBundleTaken, takesBundle;
    };
    const DateTime today = TimeManager::Instance().Now();
    // The device clock's error is global to the process. Each start adds its days to this saved
    // value, and the end of the test puts it back.
    const auto turned = DeviceClock::setWrongBy;
    HolidayRecord& season = User().EventData.christmasEventData;
    EnergyUserData& energy = User().EnergyUserData;
    int number = 0;
    // Day 0 begins with 3 battles and one is fought. The idle look at day 1 uses up nothing, so
    // back on day 0 there are 2, and day 1 still has its 3 when it comes again. Two are fought
    // there, which leaves the 1 found on the sixth start.
    for (const Start& start : {Start{0, 3, 1, 2, 0, false, false},
                               {1, 3, 0, 2, 0, false, false},
                               {0, 2, 2, 2, 2, false, true},
                               {1, 3, 2, 2, 2, false, true},
                               {0, 0, 0, 0, 0, true, false},
                               {1, 1, 1, 2, 2, true, false},  // no network tells that it has been there
                               {3, 3, 3, 2, 2, false, false},
                               {2, 3, 3, 0, 0, false, false},  // that day's visits have come too early
                               {3, 0, 0, 2, 0, false, false}}) {
        SCOPED_TRACE(number++);
        // The device clock and the game clock move by the same number of days, so that they agree
        // with each other.
        DeviceClock::setWrongBy = turned + std::chrono::days(start.day);
        TimeManager::Reset();
        TimeManager::Instance().Setup(today + std::chrono::days(start.day), true);
        // Both refreshes have to follow the change of clock and come before the energies are read,
        // as they bring the records to the new day.
        season.RefreshNewDay();
        User().Daily.DailyDungeon.RefreshData();
        EXPECT_EQ(energy.GetEnergy(EnergyType::CHRISTMAS), start.battles);
        EXPECT_EQ(energy.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ), start.visits);
        // The flag compares as a number: false stands for a count of 0 and true for exactly 1.
        EXPECT_EQ(season.BundlesBought.GetNumberPurchased(1), start.isBundleTaken);
        energy.AddEnergy(EnergyType::CHRISTMAS, -start.fought);
        energy.AddEnergy(EnergyType::DAILY_DUNGEON_TOPAZ, -start.visited);
        if (start.takesBundle) season.BundlesBought.AddNumberPurchased(1);
    }
    DeviceClock::setWrongBy = turned;
}

}  // namespace
