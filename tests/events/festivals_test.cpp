/*
 * Plays through the summer, colosseum and trial events: quests are fulfilled, claimed and counted,
 * bundles are picked and bought, and the next season has to begin clean. Progress is mostly made
 * by raising game events or writing user data directly, so the map's dots are recounted by hand
 * before they are checked. Holdings taken before the claims serve as the base for the expected
 * rewards. Purchases that the store confirms late must still bring what was chosen, without
 * touching the new season's limits.
 */
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "data/names/scene_names.h"
#include "data/records/gods.h"
#include "events/event_service.h"
#include "events/festivals/quest_sale.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "modes/trial_of_gods/trial_season.h"
#include "rewards/sale_goods.h"
#include "shop/holdings.h"

namespace {

struct Festivals : TitleTest {
    static BaseUser& User() { return BaseUser::Instance(); }
    void Begin(EventType event) {
        ASSERT_EQ(Play::Set("event " + std::to_string(static_cast<int>(event))), "");
        OpenQuietMap();
        Do("set store confirm\nwait 1");
    }
    void TearDown() override {
        ChosenBattle::selectedMode = GameMode::CAMPAIGN;
        TitleTest::TearDown();
    }
    void Take(const std::string& button) {
        Do("tap " + button);
        Receive();
    }
    void Pick(const std::string& bundle) {
        Do("tap " + bundle + "/pick\nuntil SelectItemPopupScene\nwait 0.5\ntap choices/choice\nwait 0.6");
    }
    // Progress made behind the map's back does not show by itself. This asks for a recount and
    // gives it a moment to finish.
    void CountDots() {
        PostEvent(&User(), EventID::ReloadBadgeWorldMap);
        Do("wait 0.2");
    }
    void OpenTrial() {
        // One star on the map named by the trial's config is enough to unlock it.
        User().ProgressData.GetMap(TrialSeason::Config()->mapUnlock)->star = 1;
        CountDots();
    }
    // As a new start finds it.
    void NextSeason(EventType type) {
        EventOnlineConfig config;
        config.eventConfig[static_cast<int>(type)] = {.seasonId = 9999, .isLive = true, .startTime = -1};
        EventService::Instance().SetData(config);
        CountDots();
    }
    // Sums the pieces over the heroes 0 to 14, so a reward can be checked by amount where the hero
    // it falls to is not.
    static int Pieces() {
        int pieces = 0;
        for (int hero = 0; hero < 15; ++hero) pieces += User().ColosseumUserData.GetQuantityPiecesHero(hero);
        return pieces;
    }
};

TEST_F(Festivals, TheSummerPaysEachQuestOnceAndTheNextOneBeginsClean) {
    Begin(EventType::EventSummer);
    Do("expect not SummerButton/dot\ntap SummerButton\nwait 0.6\nexpect quest_0/progress 0/5\nexpect not "
       "quest_tab/dot\n"
       "back\nwait 0.6");
    // Far more starts than the first quest needs. Its progress must stop at 5/5, and the three
    // after it become claimable as well.
    for (int i = 0; i < 40; ++i) EventManager::OnCampaignMapStarted();
    CountDots();
    Holdings expected;
    Do("expect SummerButton/dot\ntap SummerButton\nwait 0.6\nexpect quest_tab/dot\n"
       "expect quest_0/progress 5/5");
    for (const char* quest : {"quest_0", "quest_1", "quest_2", "quest_3"})
        Take(quest + std::string("/claim"));
    expected.Add({{0, 140, ItemType::Ruby}, {0, 1, ItemType::RuneKey}, {0, 1, ItemType::Rune}});
    EXPECT_EQ(Holdings(), expected);
    Do("expect not quest_tab/dot\nexpect quest_3/progress Done\nexpect not quest_3/claim\n"
       "tap sale_tab");
    Take("bundle_0/buy");
    Pick("bundle_2");
    // One purchase brings the limit from 5 to 4, and the picked item turns the button into a
    // change. Both have to be undone by the next season.
    Do("expect bundle_0/limit 4 left\nexpect bundle_2/change\nback\nwait 0.6");

    NextSeason(EventType::EventSummer);
    Do("tap SummerButton\nwait 0.6\ntap sale_tab\nexpect bundle_0/limit 5 left\nexpect not "
       "bundle_2/change\n"
       "tap quest_tab\nexpect quest_0/progress 0/5");
}

TEST_F(Festivals, TheSwimsuitsAreOnlyForWhoHasNoneOfThem) {
    Begin(EventType::EventSummer);
    // The heroes are given first, since the looks bought below belong to them.
    for (HeroType hero : {HeroType::Zannia, HeroType::Arrely})
        Do("grant Hero " + std::to_string(static_cast<int>(hero)) + " 1");
    Do("tap SummerButton\nwait 0.6\ntap skin_tab\nexpect saving -33%");
    Take("buy_looks");
    for (auto [hero, skin] : {std::pair(HeroType::Zannia, 3), {HeroType::Arrely, 1}, {HeroType::Arrely, 2}})
        EXPECT_TRUE(User().Accessories.HasSkin(hero, skin));
}

TEST_F(Festivals, OneSwimsuitClosesThePack) {
    Begin(EventType::EventSummer);
    // Owning a single one of the suits is enough to lock the whole pack.
    Do("grant ArrelySkinSwimSuit2 2 1\ntap SummerButton\nwait 0.6\ntap skin_tab");
    EXPECT_FALSE(world.Find("buy_looks")->Get<Button>()->isInteractable);
}

TEST_F(Festivals, TheColosseumCountsStagesAndHeroesAndAsksForEachRuneAnew) {
    Begin(EventType::EventColosseum);
    ColosseumUserData& arena = User().ColosseumUserData;
    // Hero 2 stands in the first slot for five counted battles, which completes quest_7. Its 8
    // pieces go to that same hero.
    arena.HeroesBySlot[0] = 2;
    for (int i = 0; i < 5; ++i) arena.CountHeroesOfBattle();
    // Stage 4 is past the 3 that quest_0 asks for but short of the 6 of quest_1.
    arena.ReachStage(4);
    Do("tap ColosseumEventButton\nwait 0.6\nexpect quest_tab/dot\n"
       "expect quest_1/progress 4/6");
    Take("quest_7/claim");
    EXPECT_EQ(arena.GetQuantityPiecesHero(2), 8);
    Take("quest_0/claim");
    // The 8 pieces for hero 2 and 4 more from this quest. The bundle below adds 25, which makes
    // 37.
    EXPECT_EQ(Pieces(), 12);
    Do("expect not quest_tab/dot\ntap sale_tab");
    Pick("bundle_1");
    Take("bundle_1/buy");
    EXPECT_EQ(Pieces(), 37);
    // One more could be bought, but the first purchase has used up the choice. The second tap
    // therefore brings a notice until something is picked again.
    Do("expect bundle_1/limit 1 left\ntap bundle_1/buy\nuntil NotifyPopupScene 2\n"
       "until not NotifyPopupScene\nwait 0.4\nback\nwait 0.6\nexpect not ColosseumEventButton/dot");

    NextSeason(EventType::EventColosseum);
    // The arena's old season lasts until he visits it.
    Do("tap ColosseumEventButton\nwait 0.6\ntap sale_tab\nexpect bundle_1/limit 2 left\nexpect not "
       "bundle_1/change\n"
       "expect not quest_tab/dot\ntap quest_tab\nexpect quest_0/progress 0/3");
    // The use of hero 2 starts again from 0 and is unclaimed, although the arena itself has not
    // been visited.
    EXPECT_EQ(User().EventData.eventColosseumData.DataUseHero(2), std::pair(0, false));
}

TEST_F(Festivals, WhatTheStoreConfirmsAfterTheEndBringsHisChoiceAndLeavesTheNextLimitAlone) {
    Begin(EventType::EventColosseum);
    Do("tap ColosseumEventButton\nwait 0.6\ntap sale_tab");
    Pick("bundle_2");
    const GiftItem picked = User().ShopData.GetItemSelected("arenasale3_2").value();
    // The purchase is started and called off while the season runs. The choice made for it has to
    // outlast the season, because the store may still confirm later.
    Do("set store cancel\ntap bundle_2/buy\nwait 1\nback\nwait 0.6");
    const int64_t now = TimeManager::Instance().NowInSeconds();
    EventOnlineConfig next;
    // The next season is announced but starts 1000 seconds from now, so at this moment neither
    // season is running.
    next.eventConfig[static_cast<int>(EventType::EventColosseum)] = {
        .seasonId = 9999, .isLive = true, .startTime = now + 1000, .endTime = now + 2000};
    EventService::Instance().SetData(next);
    // The open choice is gone with its season, so what the goods contain below cannot come from
    // here.
    ASSERT_FALSE(User().ShopData.GetItemSelected("arenasale3_2"));

    // Chance would not hit it every time.
    for (int draw = 0; draw < 20; ++draw) {
        const std::vector<GiftItem> goods = RollColosseumGoods(2);
        EXPECT_EQ(std::ranges::find(goods, ItemType::Rune, &GiftItem::type)->id, picked.id);
    }
    Do("set store confirm\nbuy arenasale3\nwait 1");
    EXPECT_EQ(Holdings().Of(ItemType::Rune), 3);
    // The late purchase must not use up the limit of the coming season.
    EXPECT_EQ(User().EventData.eventColosseumData.QuantityBundlePurchased(2), 0);
}

TEST_F(Festivals, TheLastStagePaysOneEarlyButWithoutADot) {
    Begin(EventType::EventColosseum);
    // Built by hand rather than read from the table, so the stage it asks for is known to be 80.
    QuestEventColosseumItemData last;
    last.typeQuest = QUEST_TYPE::PASS_STAGE;
    last.stage = 80;
    for (int stage : {78, 79, 80}) {
        User().ColosseumUserData.ReachStage(stage);
        // At 78 it is neither complete nor claimable, at 79 it is complete but not yet claimable,
        // and at 80 it is both.
        EXPECT_EQ(last.State() == QuestState::Complete, stage >= 79);
        EXPECT_EQ(last.IsClaimable(), stage == 80);
    }
}

TEST_F(Festivals, TheGodsCallOnlyWhoMayVisitThem) {
    Begin(EventType::EventToG);
    const auto rows = FeatureRow<WorldMapPopup>::Where(
        &WorldMapPopup::name, std::string_view(SceneNameConstants::EVENT_TRIAL_OF_GOD));
    // Asks the popup's own condition on the open map, apart from the button. Both must change
    // together when the trial is unlocked.
    auto calls = [&] { return rows.front()->isDue(*world.FindComponent<WorldMapScene>()); };
    EXPECT_FALSE(calls());
    Do("expect not TrialEventButton");
    OpenTrial();
    EXPECT_TRUE(calls());
    Do("expect TrialEventButton");
}

TEST_F(Festivals, TheGodsCountFightsAndChestsAndARowStaysWhereItWasClaimed) {
    Begin(EventType::EventToG);
    OpenTrial();
    // The mode has to be chosen before the events are raised, since they carry no mode themselves.
    ChosenBattle::Choose(GameMode::TRIALOFGODS, DifficultyType::NORMAL, 2, 0);
    BattleTally::Instance().heroes.clear();  // of whatever battle was fought before
    EventManager::OnBattleStarted();
    // Four chests are more than quest_3 asks for, so it shows 3/3.
    EventManager::OnChestsDropped({{0, 4, ItemType::BronzeChest}});
    EventManager::OnBattleFinished(true);
    Holdings expected;
    Do("tap TrialEventButton\nwait 0.6\nexpect quest_tab/dot\nexpect quest_3/progress 3/3");
    Take("quest_0/claim");
    // The claimed row keeps its place, so quest_3 is still found under the same name afterwards.
    Do("expect quest_0/progress Done\nexpect quest_tab/dot");
    Take("quest_3/claim");
    expected.Add({{0, 20, ItemType::Ruby}, {0, 2, ItemType::BronzeHammer}});
    EXPECT_EQ(Holdings(), expected);
    Do("expect not quest_tab/dot\ntap sale_tab");
    // Three purchases use up the limit, and the next season has to show 3 again.
    for (int i = 0; i < 3; ++i) Take("bundle_0/buy");
    Do("expect bundle_0/limit 0 left\nback\nwait 0.6\nexpect not TrialEventButton/dot");

    NextSeason(EventType::EventToG);
    Do("tap TrialEventButton\nwait 0.6\ntap sale_tab\nexpect bundle_0/limit 3 left\ntap quest_tab\n"
       "expect quest_0/progress 0/1");
}

}  // namespace
