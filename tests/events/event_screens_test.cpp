/*
 * Drives the event screens as a player would and checks what they show and pay: the pass and its
 * steps, daily offers, tabs, season buttons and item slots. Progress is made by raising battle
 * events or by setting the record's fields, then the screen is opened and tapped through scripted
 * steps. Rewards are compared as holdings before and after. The chosen battle mode is shared by
 * the whole process, so it is set back after each test.
 */
#include "battle/flow/chosen_battle.h"
#include "events/event_service.h"
#include "events/sales/reward_slots.h"
#include "framework/events/event_manager.h"
#include "home/title_test.h"
#include "rewards/reward_picker.h"
#include "rewards/sale_goods.h"
#include "shop/holdings.h"

namespace {

struct EventScreens : TitleTest {
    void Begin() {
        OpenQuietMap();
        Do("set store confirm\nwait 1");
    }
    void TearDown() override {
        ChosenBattle::selectedMode = GameMode::CAMPAIGN;
        TitleTest::TearDown();
    }
    // Plays the opening of a battle through events alone, without a battle scene. The subscribers
    // are cleared at the end, so those of one fight do not hear the waves of the next.
    static void Fight(GameMode mode, int wave) {
        ChosenBattle::selectedMode = mode;
        EventManager::OnBattleStarted();
        EventManager::OnNewWaveStarted(wave);
        EventManager::NewWaveStarted.Clear();  // as each battle's end does
    }
    void Take(const std::string& button) {
        Do("tap " + button);
        Receive();
    }
};

TEST_F(EventScreens, ThePassFollowsTournamentsAndPaysEachStepOnceInItsOrder) {
    Begin();
    // The campaign's wave 20 must not count. Of the tournaments' 3, 7 and 4 the highest stays, so
    // a later, weaker run does not lower it.
    Fight(GameMode::CAMPAIGN, 20);
    Fight(GameMode::TOURNAMENT, 3);
    Fight(GameMode::TOURNAMENT, 7);
    Fight(GameMode::TOURNAMENT, 4);
    EXPECT_EQ(BaseUser::Instance().LastingEvents.battlePassEventData.wave, 7);
    // Taken before any claim. The expected rewards are added to it at the end and compared with
    // fresh holdings.
    Holdings expected;
    // Tapping step_1 while step_0 is unclaimed brings a notice instead of a reward, which is how
    // the order is enforced.
    Do("tap EventsButton\nuntil EventScene\nwait 0.6\nexpect pass_tab/dot\ntap pass_tab\nwait 0.5\n"
       "expect not step_3/free/claim\nexpect not step_0/premium/claim\n"
       "tap step_1/free/claim\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\nwait 0.4");
    for (const char* button : {"step_0/free/claim", "step_1/free/claim"}) Take(button);
    // The premium side opens with the purchase. Its first step is then paid, and the second is
    // left claimable.
    for (const char* button : {"buy_pass", "step_0/premium/claim"}) Take(button);
    Do("expect not step_0/free/claim\nexpect not step_0/premium/claim\nexpect step_1/premium/claim");
    expected.Add({{0, 380, ItemType::Ruby}, {0, 300, ItemType::Topaz}, {0, 100, ItemType::Mileage}});
    EXPECT_EQ(Holdings(), expected);
}

TEST_F(EventScreens, ThePassOpensWithTheNextRewardInSight) {
    Begin();
    Fight(GameMode::TOURNAMENT, 30);
    BattlePassEventData& pass = BaseUser::Instance().LastingEvents.battlePassEventData;
    const struct {
        int waveFree, isPremium;
        const char* next;
    } cases[] = {
        {12, 0, "step_6/free/claim"}, {28, 0, "step_14/free/claim"}, {12, 1, "step_0/premium/claim"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.next);
        // The fields are set while the screen is closed, because the position is chosen as the
        // page opens. Take would miss the button if it lay out of sight.
        pass.waveFree = c.waveFree;
        pass.isPremium = c.isPremium;
        Do("tap EventsButton\nuntil EventScene\nwait 0.6\ntap pass_tab\nwait 0.5");
        Take(c.next);
        Do("back\nuntil not EventScene\nwait 0.6");
    }
}

TEST_F(EventScreens, WhatIsFreeIsBackAtMidnightOnTheOpenPage) {
    Begin();
    // The day changes twice while a page stays open, and it must renew without being reopened.
    // Adverts are off when the bundles tab opens and come on later, so the claim also shows that
    // the page notices a video arriving.
    Do("tap EventsButton\nuntil EventScene\nwait 0.6\ntap join\n"
       "until RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\nexpect join/label Claimed\n"
       "later 24 h\nwait 2\nexpect join/label Claim\nset ads none\ntap bundles_tab\nwait 0.5\n"
       "set ads watch\nwait 20");  // a video that comes while the page is open
    Take("daily_0/claim");
    Do("expect daily_0/sold_out\nlater 24 h\nwait 2\nexpect not daily_0/sold_out");
}

TEST_F(EventScreens, OnlyOpenEventsHaveATab) {
    Begin();
    // The membership is there under the fetched schedule, so its absence below comes from the new
    // one.
    Do("tap EventsButton\nuntil EventScene\nwait 0.6\nexpect membership\nback\nwait 0.6");
    EventOnlineConfig config;
    // The schedule now holds this single event, which closes the others at once.
    config.eventConfig[2] = {.isLive = true, .startTime = -1};
    EventService::Instance().SetData(config);
    Do("tap EventsButton\nuntil EventScene\nwait 0.6\nexpect pass\nexpect not membership\n"
       "expect not membership_tab\nexpect not bundles_tab");
}

TEST_F(EventScreens, ASeasonHasItsButtonUntilItsEndAndNoBattleWithoutEnergy) {
    // Both answers are joined, so a complaint from either setting fails the test with its text.
    ASSERT_EQ(Play::Set("date 2027-03-03") + Play::Set("event 3000"), "");
    Begin();
    Do("expect HalloweenButton/dot\nexpect not ChristmasButton");
    Do("tap HalloweenButton\nuntil EventVirenScene\nwait 0.6\nexpect play/label Battle 3 left today");
    Do("tap play\nuntil SelectHeroScene\nwait 0.5");
    Do("back\nwait 0.5");
    // Backing out of the hero choice leaves the mode selected.
    EXPECT_EQ(ChosenBattle::selectedMode, GameMode::HALLOWEEN);
    // With the three battles gone, play answers with a notice. After 15 days the season is over
    // and its button has left the map.
    Do("grant HalloweenEnergy 0 -3\ntap play\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\n"
       "later 15 d\nwait 1\nback\nwait 1\nexpect not HalloweenButton");
}

TEST_F(EventScreens, WhatIsPickedInASlotIsWhatThePurchaseGives) {
    Begin();
    Do("tap EventsButton\nuntil EventScene\nwait 0.6");
    const auto& row = *BaseData::Instance().GetTableRow<TableKind::FlashSaleEventSummer>(5);
    const SaleSlot offered = SaleGoods::Slots(row).back();
    SceneObject& holder = *world.Find("EventScene")->FindByName("panel");
    auto& slot = *FindTemplate("UI/ItemView/ItemViewSelect")->Instantiate(holder).Get<ItemViewSelect>();
    slot.SetData(offered.item, offered.key);
    EXPECT_FALSE(slot.isSelected);
    Do("tap pick\nuntil SelectItemPopupScene\nwait 0.4");
    // The fourth choice gets a name of its own so that the script can tap it. Picking one other
    // than the first shows that the tap is what decides.
    world.Find("SelectItemPopupScene")->FindByName("choices")->Child(3).name = "wanted";
    Do("tap wanted\nwait 0.6");
    ASSERT_TRUE(slot.isSelected);
    const int hero = slot.baseItem.id;
    // Asks for the choices of another slot of the same product. A hero picked in one slot must not
    // be offered in the next.
    const auto others = RewardPicker::HeroesToPick(SpecialItemType::SelectedHero, row.productID + "_7");
    EXPECT_EQ(std::ranges::count(others, hero, &GiftItem::id), 0);

    Do("buy " + row.productID + "\nwait 1");
    EXPECT_EQ(BaseUser::Instance().ProgressData.GetLevelHero(hero), 20);
    // Setting the same item and key again makes the slot look up its choice afresh.
    slot.SetData(offered.item, offered.key);
    EXPECT_FALSE(slot.isSelected) << "he has that hero now";
}

}  // namespace
