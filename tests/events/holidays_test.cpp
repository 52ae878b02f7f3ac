/*
 * Checks the holiday seasons, mostly New Year: the level pass, exchanges, bundles, daily quests,
 * battles and the way back to a season after a victory. A test sets the event, opens the map and
 * puts the wanted screen on top, then acts by script or directly on the season's record. Pass
 * steps are opened by giving stars to campaign maps. Several tests move the clock or replace the
 * schedule between a purchase and its confirmation, because what was paid for must still arrive
 * then.
 */
#include <fmt/format.h>

#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "data/names/scene_names.h"
#include "data/records/shop.h"
#include "events/event_service.h"
#include "events/holidays/holiday_info.h"
#include "framework/time/time_manager.h"
#include "home/popup_director.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"
#include "shop/holdings.h"
#include "shop/screen/shop_item.h"

namespace {

struct Seasons : TitleTest {
    // The setting goes in first, so that the season is running by the time its screen opens.
    void Begin(const std::string& event, const std::string& scene) {
        ASSERT_EQ(Play::Set("event " + event), "");
        OpenQuietMap();
        Do("set store confirm\nwait 1\npopup " + scene + "\nuntil " + scene + "\nwait 0.6");
    }
    static NewYearEventData& NewYear() { return BaseUser::Instance().EventData.newYearEventData; }
};

TEST_F(Seasons, APremiumStepWaitsForItsChoiceAndThenGivesIt) {
    Begin("3004", "NewYearLevelPassScene");
    BaseUser& user = BaseUser::Instance();
    // Stars on maps 1 to 15 bring the pass as far as step_5, while step_6 stays shut.
    for (int map = 1; map <= 15; ++map) user.ProgressData.GetMap(map)->star = 3;
    // The drag brings step_5 into reach. Claiming it without a chosen item ends in a notice.
    Do("tap buy_pass\nuntil RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\n"
       "drag 1100 260 500 260\nwait 2\nexpect step_5/premium/claim\nexpect not step_6/premium/claim\n"
       "tap step_5/premium/claim\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\nwait 0.4");
    // The refused claim must not hand out the currency part of the reward on its own.
    EXPECT_EQ(NewYear().Currency(), 0);
    Do("tap step_5/pick\nuntil SelectItemPopupScene\nwait 0.6\ntap choices/choice\nwait 0.6");
    ASSERT_TRUE(user.ShopData.GetItemSelected("newyearpass_45"));
    // Counted just before the claim, so the difference is the one rune of this step.
    const int runes = user.Accessories.Runes.GetNumberRunes();
    Do("tap step_5/premium/claim\nuntil RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\n"
       "expect not step_5/premium/claim\nexpect not step_5/pick\nexpect step_5/free/claim");
    EXPECT_EQ(NewYear().Currency(), 50);
    EXPECT_EQ(user.Accessories.Runes.GetNumberRunes(), runes + 1);
}

TEST_F(Seasons, APassOpensWithTheNextRewardInSight) {
    Begin("3004", "NewYearLevelPassScene");
    for (int map = 1; map <= 25; ++map) BaseUser::Instance().ProgressData.GetMap(map)->star = 3;
    // The first six free steps are marked as taken, which makes step_6 the next one.
    for (int step = 0; step < 6; ++step) NewYear().FreeStepsTaken.AddNumberPurchased(step);
    // The screen was opened before the steps were marked. It is opened again because the position
    // is worked out on opening.
    Do("back\nwait 0.6\npopup NewYearLevelPassScene\nwait 0.6");
    // No drag comes before the tap, so step_6 must already be in sight. Buying the pass moves the
    // view back to step_0, where the unclaimed premium rewards begin.
    Do("tap step_6/free/claim\nwait 0.4\nexpect not step_6/free/claim\n"
       "tap buy_pass\nuntil RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\nexpect step_0/premium/claim");
}

TEST_F(Seasons, AnExchangeLooksAtThePurseAgainAfterTheAnswer) {
    Begin("3004", "NewYearExchangeArenaScene");
    // The purse holds enough when the question appears and one too few when it is answered. The
    // price is therefore checked again on yes, and the 49 stay untouched with no exchange counted.
    Do("grant NewYearCurrency 0 50\ntap exchange_0/buy\nuntil RequirePopupScene\nwait 0.5\n"
       "grant NewYearCurrency 0 -1\ntap yes\nuntil NotifyPopupScene 2");
    EXPECT_EQ(NewYear().Currency(), 49);
    EXPECT_EQ(NewYear().ExchangesTaken.GetNumberPurchased(0), 0);
}

TEST_F(Seasons, ABundleEndsAtItsLimitAndNeverWithoutOne) {
    Begin("3004", "NewYearBundleScene");
    ShopItemUI& card = *world.Find("NewYearBundleScene")->FindByName("bundle_0")->Get<ShopItemUI>();
    // Two clicks follow each other with no frame between them. The day's limit stops the second,
    // so 20 is paid once and not 40.
    card.OnClickBtnBuy();
    card.OnClickBtnBuy();
    EXPECT_EQ(NewYear().Currency(), 20);
    // A copy of the row is changed, so the shared table keeps its limit. The card is given its
    // address, and it lives until the last tap.
    ShopItemData endless = *card.GetData();
    // A daily limit of 0 means none at all, not sold out, so the same bundle can be claimed again
    // and brings another 20.
    endless.limitNumberInDay = 0;
    card.SetData(&endless);
    Do("wait 1\nexpect not bundle_0/sold_out\nexpect not bundle_0/limit\ntap "
       "bundle_0/claim");
    EXPECT_EQ(NewYear().Currency(), 40);
}

TEST_F(Seasons, ANewDayComesToTheirOpenScreens) {
    Begin("3004", "NewYearBundleScene");
    Do("back\nwait 0.5\ntap NewYearButton\nuntil EventNewYearScene\nwait 0.6");
    EXPECT_EQ(BaseUser::Instance().AnalyticData.GetNumberOpen("event_newyear_first_open"), 1);
    // Used before and after midnight on the same open screen. The second round can pass only if
    // the card has renewed itself.
    const std::string take = "tap bundle_0/claim\nwait 1\nexpect bundle_0/sold_out\n";
    Do("tap bundle\nwait 0.6\n" + take + "later 24 h\nwait 1\n" + take + "back\nwait 0.5");
    // Sets the daily quest to 50 so that there is progress for midnight to clear. The quest screen
    // is open when the day changes.
    QuestManager::Instance().ListOf(QuestType::NewYearDailyQuest).Find(3)->SetCurrentCount(50);
    Do("tap play\nwait 0.6\nexpect daily/quest_3/progress 50/200\nlater 24 h\nwait 1\n"
       "expect daily/quest_3/progress 0/200");
}

TEST_F(Seasons, WhatTheStoreConfirmsAfterTheEndIsNotLost) {
    Begin("3004", "NewYearBundleScene");
    // These stars open the first steps of the pass while the season still runs. A pass confirmed
    // later pays the steps already reached.
    for (int map = 1; map <= 3; ++map) BaseUser::Instance().ProgressData.GetMap(map)->star = 3;
    Do("later 15 d");
    Holdings expected;
    Do("buy newyear2\nwait 1\nbuy newyearpass\nwait 1");
    // The bundle with its envelopes, the pass, and its first two steps with theirs.
    expected.Add({{0, 550 + 350 + 200 + 60 + 2 * 50, ItemType::Ruby},
                  {0, 1, ItemType::RuneKey},
                  {0, 50 + 70, ItemType::Mileage}});
    EXPECT_EQ(Holdings(), expected);
    // The season's own currency is worthless after its end and is not credited. The late purchases
    // also leave no mark in the record, neither the pass nor the count of bundle 2.
    EXPECT_EQ(NewYear().Currency(), 0);
    EXPECT_FALSE(NewYear().IsBattlePassPremium);
    EXPECT_EQ(NewYear().BundlesBought.GetNumberPurchased(2), 0);
}

TEST_F(Seasons, WhatTheStoreConfirmsInTheNextSeasonBringsTheRunesThatHePicked) {
    Begin("3004", "NewYearBundleScene");
    BaseUser& user = BaseUser::Instance();
    for (int map = 1; map <= 15; ++map) user.ProgressData.GetMap(map)->star = 3;
    // Two different kinds, so a bundle that took the choice meant for the pass would be noticed.
    const GiftItem rune(3, 1, ItemType::Rune, 3), other(7, 1, ItemType::Rune, 3);
    user.ShopData.SetItemSelected("newyear3_2", rune);
    user.ShopData.SetItemSelected("newyearpass_45", other);
    // Both purchases are started and called off while the choices still exist, which ties the
    // choices to them.
    Do("set store cancel\ntap bundle_3/claim\nwait 1\nback\nwait 0.6\n"
       "popup NewYearLevelPassScene\nwait 0.6\ntap buy_pass\nwait 1\nback\nwait 0.6");
    const int64_t now = TimeManager::Instance().NowInSeconds();
    EventOnlineConfig next;
    next.eventConfig[static_cast<int>(EventType::NewYear)] = {
        .seasonId = 9999, .isLive = true, .startTime = now + 1000, .endTime = now + 2000};
    EventService::Instance().SetData(next);
    ASSERT_FALSE(user.ShopData.GetItemSelected("newyear3_2"));

    Do("set store confirm\nbuy newyear3\nwait 1\nbuy newyearpass\nwait 1");
    std::vector<int> kinds;
    for (const RuneItem& gained : user.Accessories.Runes.GetAllRunes()) kinds.push_back(gained.id);
    // The list is not sorted: the bundle is confirmed first and the pass second, and the runes
    // must come in that order.
    EXPECT_EQ(kinds, (std::vector{rune.id, other.id}));
}

TEST_F(Seasons, OnlyAVictoryCostsAndPaysAndOpensTheNextDifficulty) {
    Begin("3004", "NewYearQuestScene");
    const struct {
        DifficultyType difficulty;
        bool isVictory;
        int energy, currency, opened;
    } battles[] = {{DifficultyType::NORMAL, false, 3, 0, 0},
                   {DifficultyType::NORMAL, true, 2, 60, 1},
                   {DifficultyType::NIGHTMARE, true, 1, 135, 2},
                   {DifficultyType::NORMAL, true, 0, 195, 2}};
    BattleMode& mode = BattleMode::Of(GameMode::NEWYEAR);
    for (const auto& battle : battles) {
        ChosenBattle::Choose(GameMode::NEWYEAR, battle.difficulty, 0, 0);
        EXPECT_TRUE(mode.RequireReplay());
        EXPECT_TRUE(mode.Begin());
        BattleResult result;
        result.IsVictory = battle.isVictory;
        mode.Save(result);
        EXPECT_EQ(BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::NEWYEAR), battle.energy);
        EXPECT_EQ(NewYear().Currency(), battle.currency);
        EXPECT_EQ(NewYear().DifficultyTypeNext, battle.opened);
        // The last difficulty follows the latest battle, won or lost, unlike the opened one.
        EXPECT_EQ(HolidayInfo::Of(EventType::NewYear).LastDifficulty(), battle.difficulty);
    }
    EXPECT_FALSE(mode.RequireReplay());
    // With energy granted again, the end of the season is the one thing left that can forbid a
    // replay.
    Do("grant NewYearEnergy 0 1\nlater 15 d");
    EXPECT_FALSE(mode.RequireReplay()) << "its season is over";
    ChosenBattle::Reset();
}

TEST_F(Seasons, WithoutVirenEachVictoryOpensMoreOfHisPass) {
    HalloweenEventData& record = BaseUser::Instance().EventData.halloweenEventData;
    record.DifficultyTypeNext = 1;  // as an older game has kept it, after a victory on Normal
    // The opening state is worth 2 points, and the victories below have to raise it to 8.
    int points = record.PassPoints();
    EXPECT_EQ(points, 2);
    for (DifficultyType next : {DifficultyType::NIGHTMARE, DifficultyType::NIGHTMARE, DifficultyType::HELL,
                                DifficultyType::HELL, DifficultyType::HELL}) {
        record.CountVictory(next);
        // The exchange hands back the former points and stores the new ones, so each victory is
        // compared with the one before. Repeated wins on the same difficulty must raise them too.
        EXPECT_GT(record.PassPoints(), std::exchange(points, record.PassPoints()));
    }
    EXPECT_EQ(points, 8);
}

TEST_F(Seasons, AVictoryLeadsBackToItsSeasonOnlyWhileThereIsEnergy) {
    // Leaving the map for another screen and returning gives it the occasion to bring up a popup.
    const std::string comeHome = "tap EventsButton\nuntil EventScene\nwait 0.6\nback\nwait 2\n";
    const struct {
        EventType season;
        // A reference to the map's static flag, so setting it in the loop changes the flag that
        // the map reads.
        bool& hasWon;
        std::string_view energy, scene;
    } cases[] = {{EventType::VirenHalloween, WorldMapScene::hasWonHalloween, "HalloweenEnergy",
                  SceneNameConstants::EVENT_HALLOWEEN_POPUP},
                 {EventType::MerryChristmas, WorldMapScene::hasWonChristmas, "ChristmasEnergy",
                  SceneNameConstants::EVENT_CHRISTMAS_POPUP}};
    Open("WorldMap");
    Do("wait 1");
    PopupDirector::Note(SceneNameConstants::GIFT_CALENDAR);  // it has come today
    WorldMapScene::holdsPopupsBack = false;
    Do("set calendar due");
    for (const auto& [season, hasWon, energy, scene] : cases) {
        // Notes the season's popup as already shown, so that its return below is due to the
        // victory and not to its usual daily turn.
        PopupDirector::Note(scene);
        EventOnlineConfig config;
        config.eventConfig[static_cast<int>(season)] = {.isLive = true, .startTime = -1};
        EventService::Instance().SetData(config);
        hasWon = true;
        // The first return brings the season up and uses the victory. The second does not, though
        // energy is left. The grant then takes the energy away for the next check.
        Do(fmt::format("{0}expect {1}\nback\nwait 2\nexpect not {1}\ngrant {2} 0 -3", comeHome, scene,
                       energy));
        // A new victory with no battle left must not lead back.
        hasWon = true;
        Do(fmt::format("{0}expect not {1}", comeHome, scene));
    }
}

}  // namespace
