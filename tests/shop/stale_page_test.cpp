// A page that was opened before a late payment arrived.
#include "framework/scene/scene_manager.h"
#include "home/title_test.h"
#include "platform/local/cloud_world.h"
#include "rewards/reward_utils.h"
#include "shop/store/shop_service.h"

namespace {

struct StalePageTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        OpenQuietMap();
        Do("wait 1\ngrant UnlockMapTo 40 3");
    }
    static BaseUser& User() { return BaseUser::Instance(); }
    // Counts the payments in the store's own state, with 0 when there is none yet. Comparing it
    // before and after a Buy tells whether the player was charged again, whatever the game shows.
    static int CountPayments() { return CloudWorld::Instance().DeviceState().value("purchases", 0); }
    // Counts visible labels of the current screen whose text is exactly this price. Other offers
    // may cost the same, so the tests compare counts before and after and do not expect 0.
    static int CountPrices(const std::string& price) {
        int count = 0;
        SSSceneManager& scenes = SSSceneManager::Instance();
        scenes.GetRoot(scenes.GetCurrentScreen())->ForEach<Label>([&](const Label& label) {
            count += label.Object().IsActive() && label.Text() == price;
        });
        return count;
    }
    void GoHome() {
        // The limit of six keeps a scene that the back key does not leave from holding the test
        // forever.
        for (int open = 0; open < 6 && SSSceneManager::Instance().GetCurrentScreen() != "WorldMap"; ++open)
            Do("back\nwait 1");
    }
};

TEST_F(StalePageTest, LooksAgainAndSellsNothingTwice) {
    const std::string plans = "tap PlansButton\nuntil PlansScene\nwait 1";
    const std::string events = "tap EventsButton\nuntil EventScene\nwait 1";
    const std::string shop = "tap BtnMenuShop\nuntil ShopScene\nwait 1\n";
    // Each product comes with the steps from the map to a page that shows its price. Tabs and
    // places that the steps do not name are tapped by their coordinates.
    const std::pair<std::string, std::string> pages[] = {
        {"plansmall", plans},
        {"plangrowth", plans + "\ntap 960 110\nwait 0.5"},
        {"membership0", events},
        {"battlepass", events + "\ntap 540 110\nwait 0.5"},
        {"autoforever", shop + "tap auto_tab\nwait 0.5"},
        {"tower0", shop + "tap towers_tab\nwait 0.5"},
        {"tower5", shop + "tap towers_tab\nwait 0.5\ntap dragon_tab\nwait 0.5\ntap 320 480\nwait 1"},
        {"herobundle0", shop + "tap special_tab\nwait 1"},
        {"starterpack0", "popup ShopStarterPack\nwait 1"},
    };
    for (const auto& [product, wayToPage] : pages) {
        SCOPED_TRACE(product);
        ASSERT_TRUE(IAPManager::Instance().Products.Contains(product));
        const ShopItemData& row = *IAPManager::Instance().Products[product];
        Do("set store late");
        ShopService::Buy(row, {});
        // After 31 seconds the game no longer waits for the late store, and the player can move on
        // with his payment still under way.
        Do("wait 31");
        GoHome();
        Do(wayToPage);
        const std::string price = IAPManager::Instance().GetPrice(row);
        // Counted while the payment is under way. The page stays open during the delivery, so the
        // lower count afterwards shows that it refreshes itself.
        const int shown = CountPrices(price);
        EXPECT_GT(shown, 0) << price;
        Do("deliver\nwait 0.5");
        EXPECT_LT(CountPrices(price), shown) << price;

        const int paid = CountPayments();
        // The store would now take the money at once, so it is the shop that has to refuse the
        // second purchase and say so.
        Do("set store confirm");
        ShopService::Buy(row, {});
        Do("until NotifyPopupScene 1\nuntil not NotifyPopupScene");
        EXPECT_EQ(CountPayments(), paid);
        GoHome();
        Do("wait 2");  // he is told on the map
        // Leaves whatever has come up during the two seconds, so that the next product starts from
        // the map.
        GoHome();
    }
}

TEST_F(StalePageTest, AnOfferThatArrivesWhileHeIsOnTheMapIsGoneFromThere) {
    Do("tap PlansButton\nuntil PlansScene\nwait 1\nback\nwait 1\nset store late\nexpect StarterPackButton");
    // Buys at the store itself, past ShopService, so no page of the shop is waiting when the
    // payment arrives.
    Store::Instance().Buy("starterpack0");
    Do("wait 1\ndeliver\nwait 0.1\nexpect not StarterPackButton");
}

TEST_F(StalePageTest, WhatWasPaidBeforeThisStartOfTheGameIsOnItsWay) {
    Do("set store late");
    // A purchase that did not pass through ShopService stands for one from an earlier start. The
    // count below is taken after it, so it must not grow when the same plan is asked for again.
    Store::Instance().Buy("plangrowth");
    Do("wait 1\nset store confirm");
    const int paid = CountPayments();
    ShopService::Buy(*IAPManager::Instance().Products["plangrowth"], {});
    Do("until NotifyRequirePopupScene 2");
    EXPECT_EQ(CountPayments(), paid);
}

TEST_F(StalePageTest, APlanThatArrivesWhileItRunsAddsItsDays) {
    const double rubies = User().MoneyData.Ruby();
    PlanRecord& plan = User().ShopData.SmallPlan;
    // The plan is in its twelfth day with three days claimed. The second payment must lengthen it
    // and leave the current day alone.
    plan.currentDay = 12;
    plan.listDayClaimed = {1, 2, 3};
    Do("set store confirm");
    Store::Instance().Buy("fridayplansmall");
    Do("until RewardGiftPopupScene 5\nwait 0.5\nexpect RewardGiftPopupScene/hint Your payment went through: "
       "Small pack");
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 300);
    EXPECT_EQ(plan.currentDay, 12);
    // Claims the remaining days of both terms, then moves from day 12 to day 2 * kDays. The plan
    // is still open on that last day and closes with the next one.
    for (int day = 4; day <= 2 * PlanRecord::kDays; ++day) plan.AddDayClaim(day);
    for (int day = 12; day < 2 * PlanRecord::kDays; ++day) plan.RefreshNewDay();
    EXPECT_TRUE(plan.IsOpen());
    plan.RefreshNewDay();
    EXPECT_FALSE(plan.IsOpen());
}

TEST_F(StalePageTest, WhatIsPaidLateIsWhatHeHadChosen) {
    const ShopItemData& row = *IAPManager::Instance().Products["flashsale2"];
    const GiftItem paid(static_cast<int>(HeroType::Reinhard), 1, ItemType::Hero);
    const GiftItem later(static_cast<int>(HeroType::Viren), 1, ItemType::Hero);
    // The order matters: one hero is chosen, the purchase is made, the choice is changed, and then
    // the payment arrives. The gift follows the choice at the time of purchase, and the newer
    // choice stays stored.
    User().ShopData.SetItemSelected("flashsale2_1", paid);
    Do("set store late");
    ShopService::Buy(row, {});
    Do("wait 31\nback\nwait 1");
    User().ShopData.SetItemSelected("flashsale2_1", later);
    Do("deliver\nwait 1");
    EXPECT_TRUE(User().ProgressData.HasHero(paid.id));
    EXPECT_FALSE(User().ProgressData.HasHero(later.id));
    EXPECT_EQ(User().ShopData.GetItemSelected("flashsale2_1")->id, later.id);
}

// He has played a little on another device before it is paid, and this one goes on with that game.
TEST_F(StalePageTest, WhatIsPaidLateIsWhatHeHadChosenHereThoughAnotherCopyHasCome) {
    const GiftItem here(static_cast<int>(HeroType::Reinhard), 1, ItemType::Hero);
    const GiftItem there(static_cast<int>(HeroType::Viren), 1, ItemType::Hero);
    // The copy carries an order's choice of its own under the same product. It is taken before the
    // purchase here, so once it replaces the record, the choice made on this device has to come
    // from somewhere outside that record.
    User().ShopData.SetItemSelected("ordered:flashsale2_1", there);
    const std::string copy = User().CopyForCloud();
    User().ShopData.SetItemSelected("flashsale2_1", here);
    Do("set store late");
    ShopService::Buy(*IAPManager::Instance().Products["flashsale2"], {});
    Do("wait 31\nback\nwait 1");
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy));
    Do("deliver\nwait 1");
    EXPECT_TRUE(User().ProgressData.HasHero(here.id));
    EXPECT_FALSE(User().ProgressData.HasHero(there.id));
}

TEST_F(StalePageTest, ADayOfSkillsThatHeHasForGoodIsWorthRubies) {
    Do("set store late");
    const double rubies = User().MoneyData.Ruby();
    Store::Instance().Buy("autoday");
    // The skills become his for good between payment and delivery, so a day of them has no use and
    // 100 rubies come in its place.
    User().ProgressData.autoSkillData.isUnlocked = true;
    Do("wait 1\ndeliver\nuntil RewardGiftPopupScene 5");
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 100);
}

TEST_F(StalePageTest, AHeroWhoIsPaidForIsNotSoldForRubiesMeanwhile) {
    Do("grant UnlockMapTo 40 3\ngrant Ruby 0 5000\nset store late\ntap BtnMenuHero\nuntil HeroScene\nwait "
       "1\ntap HeroItem4\nwait 0.5\ntap PurchaseButton\nwait 32\nback\nwait 1");
    // He has rubies granted above, so it is the payment under way that must stop UnlockButton from
    // selling him the hero a second time.
    const double rubies = User().MoneyData.Ruby();
    Do("tap UnlockButton\nuntil NotifyRequirePopupScene\nwait 0.5\nback\nwait 0.5\ndeliver\nwait 1");
    EXPECT_TRUE(User().ProgressData.HasHero(4));
    EXPECT_EQ(User().MoneyData.Ruby(), rubies);
}

TEST_F(StalePageTest, ALateLookIsToldOnTheMapAndIsWorthRubiesByThen) {
    Do("set store late\ntap BtnMenuHero\nuntil HeroScene\nwait 1");
    const double rubies = User().MoneyData.Ruby();
    // The cast gives null if the product's row is of another type, and the lines below use it
    // unchecked.
    const auto* look = dynamic_cast<const UnlockHeroSkinItemData*>(IAPManager::Instance().Products["skin0"]);
    ShopService::BuyAndAnswer(*look,
                              {SSSceneManager::Instance().GetController("HeroScene"), "test", [](bool) {}});
    Do("wait 31\nback\nwait 1");
    // He gets the same look by another way before the delivery, which is then worth 500 rubies.
    // HeroScene stays undisturbed, and the popup comes once he is back on the map.
    RewardUtils::GiveGifts(BaseItem(0, 1, look->itemSkinType), true, "test");
    Do("deliver\nwait 1\nexpect HeroScene");
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 500);
    Do("back\nuntil RewardGiftPopupScene 5");
}

}  // namespace
