/*
 * Plays through the shop's offers on a running game: it opens popups from the world map, buys,
 * claims and closes, and compares the player's data before and after. Most steps are script
 * commands passed to Do, mixed with direct calls on cards and player data where a test needs a
 * state that is slow to reach by tapping. The fixture starts each test on a quiet map with a store
 * that confirms purchases. Show opens a popup and waits for it, and CloseAll leads back to the map
 * before the next one.
 */
#include "framework/scene/scene_manager.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "quests/quest_manager.h"
#include "rewards/reward_utils.h"
#include "shop/offers/hero_offers.h"
#include "shop/offers/offer_sheet.h"
#include "shop/offers/period_bundle_card.h"
#include "shop/offers/sale_bundle_cards.h"
#include "shop/screen/shop_pages.h"
#include "shop/store/iap_manager.h"

namespace {

struct OffersTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        OpenQuietMap();
        Do("set store confirm\nwait 1\ngrant UnlockMapTo 30 3");
    }
    static BaseUser& User() { return BaseUser::Instance(); }
    static const ShopItemData* Product(const std::string& id) { return IAPManager::Instance().Products[id]; }
    // Waits until the scene is there and half a second more before fetching its root, so that
    // callers can look up objects and tap at once.
    SceneObject& Show(const std::string& scene, Data data = {}) {
        SSSceneManager::Instance().PopUp(scene, std::move(data));
        Do("until " + scene + "\nwait 0.5");
        return *SSSceneManager::Instance().GetRoot(scene);
    }
    // Goes back one popup at a time until the map is the current screen. The limit of four keeps a
    // popup that does not close from holding the test forever.
    void CloseAll() {
        for (int open = 0; open < 4 && SSSceneManager::Instance().GetCurrentScreen() != "WorldMap"; ++open)
            Do("back\nwait 0.6");
    }
    // On a popup that is there only to hold it.
    SceneObject& Place(const std::string& card) {
        SceneObject& holder = *Show("ShopPackageScene").FindByName("panel");
        return FindTemplate(card)->Instantiate(holder);
    }
};

TEST_F(OffersTest, WhatIsNotPaidChangesNothingAndNothingIsSoldTwice) {
    const double rubies = User().MoneyData.Ruby();
    Show("ShopPackageScene", Product("herobundle0"));
    // The settings add up: the store still fails when the network goes off in the last round. That
    // is why both are set back before the purchase that has to succeed.
    for (const std::string trouble : {"store cancel", "store fail", "network off"})
        Do("set " + trouble +
           "\nwait 0.5\ntap buy\nwait 3\nexpect not RewardGiftPopupScene\nexpect ShopPackageScene");
    EXPECT_EQ(User().MoneyData.Ruby(), rubies);

    Do("set network on\nset store confirm\nwait 1\ntap buy\nuntil RewardGiftPopupScene\nwait 0.5");
    CloseAll();
    // The popup is opened anew, so the dead button comes from the recorded purchase and not from
    // the state of the old popup.
    EXPECT_FALSE(Show("ShopPackageScene", Product("herobundle0")).Get<OfferSheet>()->buyBtn->isInteractable);
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 300);
}

TEST_F(OffersTest, WhoHasAllOfABundleIsNotOfferedItAnyMore) {
    const auto* bundle = BaseData::Instance().GetTableRow<TableKind::SHOP_SKIN_BUNDLE>(0);
    // The looks are given one by one, and the button is checked before each. Owning a part of the
    // bundle must leave it on sale; the button may go dead after the last look.
    for (const GiftItem& look : bundle->GiftsToShow()) {
        // Gifts that are no looks do not decide whether the bundle is complete, so they are not
        // given.
        if (!IsTypeHeroSkin(look.type)) continue;
        EXPECT_TRUE(Show("ShopSkin").Get<OfferSheet>()->buyBtn->isInteractable);
        CloseAll();
        RewardUtils::GiveGifts(look, true, "test");
    }
    EXPECT_FALSE(Show("ShopSkin").Get<OfferSheet>()->buyBtn->isInteractable);
    Do("expect ShopSkin/complete");
}

TEST_F(OffersTest, APlanPaysEachOfItsDaysOnceAndThenEnds) {
    const double rubies = User().MoneyData.Ruby();
    auto& list = *Show("PlansScene", 1).FindByName("big_rows")->Get<RecycledList>();
    Do("tap buy");
    Receive();
    // More day changes than the 30 days that are claimed below, so that all of them are due at
    // once.
    for (int day = 0; day < 33; ++day) User().ShopData.BigPlan.RefreshNewDay();
    Do("tap small_tab\ntap big_tab");
    for (int i = 0; i < 30; ++i) {
        // The first ten days are claimed backwards, 9 down to 0, and the rest forwards from 10 to
        // 29. While days 9 to 1 are claimed, day 0 is still open and its row must stay in sight.
        // From day 0 on no earlier day is left, and the claimed row must lose its button.
        const int day = i < 10 ? 9 - i : i;
        // The list shows a cell just for rows in view, so the day has to be scrolled to, and given
        // a moment, before its cell is asked for.
        list.JumpTo(day);
        Do("wait 0.1");
        list.VisibleCell(day)->FindByName("claim")->Get<Button>()->OnClick();
        Receive();
        if (day < 10 && day > 0)
            EXPECT_TRUE(list.VisibleCell(0)) << "what he has left out waits in sight";
        else
            EXPECT_FALSE(list.VisibleCell(day)->FindByName("claim")->IsActive());
    }
    // The purchase and the thirty claims bring 4600 rubies together; a day that was paid twice or
    // left out would change the sum.
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 1000 + 3600);
    CloseAll();
    // More than a day passes, and leaving the map and coming back lets the game notice it. The
    // finished plan must then be for sale again.
    Do("later 25 h\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nwait 1");
    Show("PlansScene", 1);
    Do("expect buy");
}

TEST_F(OffersTest, TheGrowthPlanPaysForMapsThatWereWonBefore) {
    const double rubies = User().MoneyData.Ruby();
    Show("PlansScene", 2);
    Do("tap buy");
    Receive();
    // The dot must show right after the purchase, because the fixture has already opened maps up
    // to 30 and their rewards are due at once.
    Do("expect growth_tab/dot\ntap 1020 175");
    Receive();
    Do("expect claimed");
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 50);
    CloseAll();
    constexpr int kNext = 25;
    // Maps 0 to 24 are marked as paid, so the list must open with row 25 in view without any
    // scrolling here.
    for (int map = 0; map < kNext; ++map) User().ShopData.GrowthData.SetQuestReceived(map);
    EXPECT_TRUE(Show("PlansScene", 2).FindByName("growth_rows")->Get<RecycledList>()->VisibleCell(kNext));
}

TEST_F(OffersTest, ADragonComesForItsQuestsOrFromTheStore) {
    // All quests of bundle 5 are brought to their goals while those of bundle 6 are left alone.
    // The first dragon can then be unlocked for its quests, and the second has to be bought.
    for (BaseQuest* quest : QuestManager::Instance().Dragons().GetListQuestByBundleId(5))
        quest->SetCurrentCount(quest->Goal());
    Do("tap BtnMenuShop\nuntil ShopScene\nwait 0.5\ntap towers_tab\nexpect dragon_tab/dot\ntap "
       "dragon_tab\nwait 0.2");
    const std::pair<std::string, std::string> ways[] = {{"320 480", "unlock"}, {"584 480", "buy"}};
    for (const auto& [card, button] : ways) {
        Do("tap " + card + "\nuntil UnlockDragonTowerScene\nwait 0.5");
        Do("tap UnlockDragonTowerScene/" + button + "\nuntil RewardGiftPopupScene\nwait 0.5\nback\nwait 0.5");
    }
    Do("expect state Owned\nexpect not dragon_tab/dot");
    EXPECT_TRUE(User().ShopData.CheckUnlockTowerDragon(5));
    EXPECT_TRUE(User().ShopData.CheckUnlockTowerDragon(6));
    // Two dragons came but just one through the store, so the unlocking must not count as a
    // purchase.
    EXPECT_EQ(User().ShopData.NumberBuyIAP, 1);
    EXPECT_EQ(QuestManager::Instance().Dragons().GetListQuestByBundleId(6).front()->currentCount(), 1)
        << "the baby is the first quest of the fire dragon";
}

TEST_F(OffersTest, AHeroWhoHasComeBringsTheOfferOfHisLookForThreeDays) {
    // The map has to open the offer by itself here. The flag is static and would keep its value
    // beyond this test, so it is set back below.
    WorldMapScene::holdsPopupsBack = false;
    // Leaves the map and returns to it, which gives the map a chance to show the offer. The line
    // breaks at both ends let it stand between other commands.
    const std::string visit = "\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nwait 0.3\n";
    Do("grant Hero 7 1" + visit + "until EventSkinOffer\nwait 0.5\nexpect tab_2\nexpect not tab_0");
    Do("set network off\nwait 0.5\ntap buy\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\nset "
       "network on");
    WorldMapScene::holdsPopupsBack = true;
    CloseAll();
    // 73 hours are one more than the three days of the offer. Granting the same hero again must
    // not bring it back.
    Do("expect SkinOfferButton\nlater 73 h\ngrant Hero 7 1" + visit + "expect not SkinOfferButton");
}

TEST_F(OffersTest, AMembershipLastsFromItsPurchaseToItsLastDay) {
    const auto& row = *BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BUNDLE>(0);
    IAPManager::Instance().Buy(row.productID, {});
    Do("wait 1");
    // The division rounds down: with a little under 720 hours left it gives 719. After 718 hours
    // the membership still runs, and 3 hours later, at 721, it is over.
    const int64_t hours = User().ShopData.MembershipData.GetTimeRemain() / 3600;
    ASSERT_GT(hours, 48);
    // Begins with the unit, so that a number of hours can be put straight before it.
    const std::string visit = " h\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nwait 1";
    Do("later " + std::to_string(hours - 1) + visit);
    EXPECT_TRUE(PlayerView::Current().HasMembership());
    Do("later 3" + visit);
    EXPECT_FALSE(PlayerView::Current().HasMembership());
}

TEST_F(OffersTest, TheSpecialBundleGivesThePickedHeroes) {
    User().ShopData.AddNumberBuyIAP(1, 1);
    User().ShopData.AddItemPurchase("ruby0");
    Show("ShopPackageScene", Product("bundle13"));
    Do("tap buy\nuntil ShopSaleBundleSpecialScene\nwait 0.5");
    const std::string buy = "tap ShopSaleBundleSpecialScene/buy\n", first = "tap 646 437\n",
                      second = "tap 817 437\n", third = "tap 986 437\n";
    // One picked hero is not enough: the tap on buy must end in a notice and leave the popup open
    // with the pick kept.
    Do(first + buy + "until NotifyPopupScene\nuntil not NotifyPopupScene\nwait 0.5");
    // The third finds no place; then the first makes room for him.
    Do(second + third + first + third + buy + "until RewardGiftPopupScene");
    // The taps lead from the first alone to first and second. The third is refused, the first is
    // taken out, and the third then fits. Heroes 4 and 5 must come, and hero 3 must not.
    const ProgressRecord& info = User().ProgressData;
    EXPECT_FALSE(info.HasHero(3));
    EXPECT_TRUE(info.HasHero(4));
    EXPECT_TRUE(info.HasHero(5));
}

TEST_F(OffersTest, AnOfferSaysWhatItIsWorthAsItsCardDoes) {
    for (const auto& [product, worth] : {std::pair{"dailya1", "160%"}, {"bundle12", "156%"}}) {
        Show("ShopPackageScene", Product(product));
        Do(std::string("expect ShopPackageScene/percent ") + worth);
        CloseAll();
    }
}

TEST_F(OffersTest, AFreeBundleIsHadOnlyAsOftenAsItsLimitSays) {
    // Stands in for the player's own purchase counts, so the card starts from zero. It ignores the
    // id, as one row is tested here. The card keeps a pointer to it, so it has to live as long as
    // the card is used.
    struct : BundleCounts {
        int count = 0;
        int GetNumberPurchased(int) const override { return count; }
        void AddNumberPurchased(int) override { ++count; }
    } counts;
    ShopItemData row;
    row.limitTotalNumber = 2;
    row.gifts = {{0, 15, ItemType::Ruby}};
    auto& card = *Place("Offers/BundleWeekCard").Get<PeriodBundleCard>();
    card.counts = &counts;
    card.SetData(&row);
    const double rubies = User().MoneyData.Ruby();
    // A skipped ad gives nothing and uses up nothing. The next two bring 15 rubies each and reach
    // the limit of 2, so the last one must change nothing: 30 in all.
    for (const std::string ads : {"skip", "watch", "watch", "watch"}) {
        Do("set ads " + ads);
        card.OnClickBtnBuy();
        Do("wait 8");
    }
    card.ReloadData();
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 30);
    EXPECT_EQ(card.lbLimit->Text(), "0 left");
    EXPECT_TRUE(card.soldOut->IsSelfActive());
}

TEST_F(OffersTest, ADealAsksOnlyForTheConditionsThatItShows) {
    using Kind = SaleBundleConditionType;
    auto& card = *Place("Offers/SaleBundleDealCard").Get<SaleBundleDealUI>();
    // A copy, because the conditions are rewritten for each case and the product's own row must
    // stay as it is. The cast throws if the product is no sale bundle.
    SaleBundleItemData row = dynamic_cast<const SaleBundleItemData&>(*Product("bundle7"));
    // The fixture has opened maps up to 30, so a condition on map 20 is met and one on map 35 is
    // not.
    const std::tuple<Kind, int, bool> cases[] = {{Kind::HeroOwner, 9, true},
                                                 {Kind::None, 0, false},
                                                 {Kind::PassMap, 35, false},
                                                 {Kind::PassMap, 20, true}};
    for (const auto& [kind, value, canBuy] : cases) {
        // Leaves exactly one fresh condition, so nothing of the case before has a say.
        row.conditions.assign(1, {});
        row.conditions[0].conditionType = kind;
        row.conditions[0].ConditionValue = value;
        card.SetData(&row);
        EXPECT_EQ(card.buttonUI->Get<Button>()->isInteractable, canBuy) << ToText(kind) << value;
    }
}

TEST_F(OffersTest, AnAncientHeroIsPaidWithRubiesAndLeavesThePage) {
    SaleBundleItemData row;
    row.itemBuyQuantity = 300;
    row.itemList.emplace_back();
    // The cast assigns the BaseItem part alone and leaves the other members of the list entry at
    // their defaults.
    static_cast<BaseItem&>(row.itemList[0]) = {7, 1, ItemType::Hero};
    auto& page = *Place("Offers/AncientPage").Get<ShopPage>();
    page.Object().SetActive(true);
    page.SetData({&row});
    // The price is granted before the balance is noted, so the purchase can be paid whatever the
    // player starts with.
    Do("grant Ruby 0 300\nwait 0.2");
    const double rubies = User().MoneyData.Ruby();
    Do("tap spent\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil RewardGiftPopupScene");
    EXPECT_EQ(User().MoneyData.Ruby(), rubies - 300);
    EXPECT_TRUE(User().ProgressData.HasHero(7));
    EXPECT_FALSE(page.listItemUI.at(0)->Object().IsSelfActive());
}

// Whatever is bought for $99.99 is seen whole before.
TEST_F(OffersTest, AllGiftsOfThePackOfHeroesAreSeenWhole) {
    const ScrollView& window = *Show("ShopAllHero").Get<OfferSheet>()->scrollView;
    int whole = 0;
    for (int i = 0; i < window.content->ChildCount(); ++i) {
        const SceneObject& gift = window.content->Child(i);
        // The lower edge of the gift, measured from the window: the distance between the two
        // positions less half the gift's height. A gift 100 below the window's position and 60
        // high has its foot at -130, which is seen whole if the window reaches down to -150 but
        // not if it ends at -120.
        const float foot = gift.WorldPosition().y - window.Object().WorldPosition().y - gift.Size().y / 2;
        whole += gift.IsSelfActive() && foot >= window.Object().LocalRect().y;
    }
    // Hidden gifts are not counted, so 13 gifts must be both active and above the window's lower
    // edge before anyone scrolls.
    EXPECT_EQ(whole, 13);
}

TEST_F(OffersTest, ThePopupsThatTheMapDoesNotLeadToShowTheirRows) {
    Show("ShopSaleBundleScene", dynamic_cast<const SaleBundleItemData*>(Product("bundle12")));
    Do("expect rubies + 500 Rubies\ntap buy\nuntil RewardGiftPopupScene\nwait 0.5");
    EXPECT_TRUE(User().ProgressData.HasHero(13));
    CloseAll();

    const std::string text = Show("NotifyUnlockTowerPurpleScene", 0).FindByName("text")->Get<Label>()->Text();
    EXPECT_NE(text.find("Bitter Sap"), std::string::npos);
    // A brace left in the text would mean that a placeholder was not filled in.
    EXPECT_EQ(text.find('{'), std::string::npos);
    CloseAll();

    // With 26 days left the next one must be day 5, which fits a plan of 30 days: 4 are gone.
    User().ShopData.SetOlderPlanDaysLeft(26);
    SSSceneManager::Instance().PopUp("BuyOlderPlanScene");
    Do("wait 1\nexpect error not in the store");
    Do("expect rubies/number 900\ntap all\nuntil OlderPlanScene\nwait 0.5\nexpect next/day Day 5");
    CloseAll();

    // The popup's second button sets this through a reference, so the variable has to outlive the
    // popup.
    bool isWanted = false;
    const auto* hero = dynamic_cast<const ShopUnlockHeroItemData*>(Product("hero3"));
    Show("BuyHeroPopupScene",
         BuyHeroPopupData{hero, {nullptr, "pay", [&] { isWanted = true; }}, {}, "Lydia?"});
    Do("expect price/number 700\nexpect buy/label $5.99\ntap pay\nuntil not BuyHeroPopupScene");
    EXPECT_TRUE(isWanted);
}

}  // namespace
