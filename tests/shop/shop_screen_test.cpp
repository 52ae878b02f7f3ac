/*
 * Plays the shop's pages, the lucky wheel and the item slot with step scripts, and checks what the
 * player then sees and owns. The fixture opens the world map with a store that confirms purchases
 * and ads that are watched; a test then goes to a page, taps, and looks. Holdings is a snapshot of
 * what the player owns: taken before a step, corrected with Add by the expected gains and prices,
 * it is compared with a fresh one. Restart saves, forgets and reloads the player, so a check after
 * it speaks for the saved record and not for what was in memory.
 */
#include <fmt/format.h>

#include "data/records/shop.h"
#include "data/settings.h"
#include "engine/core/random.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "holdings.h"
#include "home/title_test.h"
#include "progression/runes/rune_drop_rate_scene.h"
#include "progression/runes/rune_utils.h"
#include "rewards/reward_utils.h"
#include "rewards/select_item.h"
#include "shop/extras/lucky_spin.h"
#include "shop/screen/auto_scroll_card.h"
#include "shop/screen/rune_summon.h"
#include "shop/screen/shop_cards.h"
#include "shop/views/item_layouts.h"

namespace {

struct ShopScreenTest : TitleTest {
    static BaseUser& User() { return BaseUser::Instance(); }
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        Do("set store confirm\nset ads watch\nwait 1");
    }
    ShopPage& OpenPage(int group, int page) {
        SceneUtils::GoToShop(group, page);
        Do("until ShopScene\nwait 0.5");
        return *world.Find("ShopScene")->GetInChildren<ShopPage>();
    }
    // Gives it a name of its own, by which steps find it.
    static std::string Named(SceneObject& object) {
        // The counter is static and runs on for the whole process, so two objects never get the
        // same name. The old name is gone afterwards; steps that look for it no longer find this
        // object.
        static int count = 0;
        return object.name = fmt::format("named_{}", ++count);
    }
    static void Restart() {
        // Saving has to come first, since Forget drops the player held in memory. A failed ASSERT
        // leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
        User().LoadData();
        User().RefreshData();
    }
    void CloseGifts() { Do("until RewardGiftPopupScene 10\nwait 0.5\nback\nwait 0.5"); }
};

TEST_F(ShopScreenTest, VideosForScrollsEndWithTheDayAndARentLeavesOnlyThePurchaseForGood) {
    // The names given here are used again after the restart and after the page has been opened
    // anew, so the test relies on the page keeping these card objects.
    const auto cards = OpenPage(5, 0).listItemUI;
    const std::string free = Named(cards[0]->Object()), rent = Named(cards[1]->Object()),
                      always = Named(cards[2]->Object());
    for (int video = 0; video < 3; ++video) {
        Do("later 1 m\nwait 3\ntap " + free + "/watch");
        CloseGifts();
    }
    // The three videos have used up the day's limit. That it still reads 0 after the reload shows
    // that the count is saved.
    Restart();
    OpenPage(5, 0);
    Do("expect limit 0 left today");
    // Calls the handler directly, past whatever the button would allow. Three videos have given 3
    // tickets, and a fourth must not add one.
    static_cast<AutoScrollUI&>(*cards[0]).WatchAdsClick();
    Do("wait 6");
    EXPECT_EQ(User().MoneyData.AutoTicket(), 3);
    // 25 hours lead into another day at whatever hour the test begins, so the limit is back at 3.
    Do("later 25 h\nwait 2");
    User().RefreshData();
    OpenPage(5, 0);
    // A running rent takes away the videos and its own buy button and shows the time left, but the
    // purchase for good can still be tapped.
    Do("expect limit 3 left today\ntap " + rent + "/buy");
    CloseGifts();
    Do("expect not watch\nexpect not " + rent + "/buy\nexpect " + rent + "/time\ntap " + always + "/buy");
    CloseGifts();
    Do("expect not scroll_page/buy\nexpect " + free + "/owned");
    EXPECT_TRUE(User().ProgressData.autoSkillData.isUnlocked);
}

TEST_F(ShopScreenTest, SummonedRunesArriveOnceHoweverThePlayerLeavesTheChest) {
    User().EventData.NoteRated();  // or a lucky rune of six stars brings the question for a rating
    const std::string turn = "until touch_hint 5\ntap veil\nuntil claim_runes 5\nwait 0.1\n";
    // The ways to leave: the claim button, a touch on the veil, the back key before the chest is
    // opened, a touch on the shop behind it, and a second chest in place of the first. The last
    // one is held to the same sum, 10 keys for 11 runes and not for 22.
    const std::string ways[] = {turn + "tap claim_runes", turn + "tap veil", "until touch_hint 5\nback",
                                "until touch_hint 5\ntap ShopScene/gem",
                                turn + "tap retry_runes\nuntil chest_shut 10\n" + turn + "tap claim_runes"};
    for (const std::string& way : ways) {
        SCOPED_TRACE(way);
        // The runes of the round before are cleared. Five rounds of 11 would make 55, and a bag
        // with 50 already refuses the summons, as AFullBagTakesNoPrice shows.
        Do("grant RuneClearAll 0 1\ngrant RuneKey 0 10");
        OpenPage(2, 0);
        Holdings expected;
        expected.Add({GiftItem(0, -10, ItemType::RuneKey), GiftItem(0, 11, ItemType::Rune)});
        Do("tap summon_many/buy");
        // The runes lie in waitingRunes from the moment of payment, before the chest is opened.
        // This is what lets them arrive if the player never claims them.
        EXPECT_EQ(User().ShopData.waitingRunes.at(0).star, 2);
        Do(way + "\nwait 1\nexpect not veil");
        EXPECT_EQ(Holdings(), expected);
        // The second comparison catches waiting runes that are handed out again at the next start.
        Restart();
        EXPECT_EQ(Holdings(), expected);
    }

    OpenPage(2, 0);
    Do("tap summon_one/buy");
    // Nobody claims this rune, so the restart has to deliver it: 11 from the last round and 1 from
    // here make 12. The second restart would bring a 13th if the first had left the rune waiting.
    Restart();
    Restart();
    EXPECT_EQ(Holdings().Of(ItemType::Rune), 12) << "the game has stopped over the chest";
    EXPECT_FALSE(User().ShopData.CheckCanFreeOpenRune());
}

TEST_F(ShopScreenTest, AFullBagTakesNoPrice) {
    Do("grant Ruby 0 600\ngrant Rune 0 50");
    OpenPage(2, 0);
    // Taken after the grants, so that it holds the rubies and the 50 runes. Equality then means
    // that neither a price was taken nor a rune added.
    const Holdings before;
    Do("tap summon_many/buy\nwait 1\nexpect not veil");
    EXPECT_EQ(Holdings(), before);
}

TEST_F(ShopScreenTest, RunesComeAsOftenAsTheChancesSay) {
    OpenPage(2, 0);
    Do("tap chances\nuntil RuneDropInfoScene");
    const auto& chances = *world.FindComponent<RuneDropRateScene>();
    constexpr int kDraws = 40000;
    std::map<int, float> stars, kinds;
    for (const RuneItem& rune : RuneUtils::SummonRune(kDraws)) {
        // Each draw adds 100 / 40000 = 0.0025, so the maps hold percentages that compare directly
        // with the labels.
        stars[rune.star] += 100.0f / kDraws;
        kinds[rune.id] += 100.0f / kDraws;
    }
    // Reads the number from the first digit of the label on and allows five standard deviations of
    // the draw. For a shown 10 that is 5 * sqrt(10 * 90 / 40000) = 0.75 to either side. A chance
    // shown as 0 leaves no room: one such draw fails.
    auto expectNear = [](float drawn, const std::string& text) {
        const float shown = std::stof(text.substr(text.find_first_of("0123456789")));
        EXPECT_NEAR(drawn, shown, 5 * std::sqrt(shown * (100 - shown) / kDraws)) << text;
    };
    for (int star = 1; star <= 5; ++star) expectNear(stars[star], chances.lbStars.at(star - 1)->Text());
    // The ten kinds share one label, so each has to come about equally often. A kind that was
    // never drawn reads as 0 from the map.
    for (int kind = 0; kind < 10; ++kind) expectNear(kinds[kind], chances.lbType->Text());
}

TEST(Wheel, APrizeIsDrawnByItsWeight) {
    const float weights[] = {1, 1, 2};
    // The weights add up to 4, and a prize owns its upper border: 0.25 * 4 = 1 still falls to
    // prize 0, while 0.26 * 4 = 1.04 falls to prize 1. A part of 1 must give the last prize and
    // not run past the end.
    const std::pair<float, int> cases[] = {{0, 0}, {0.25f, 0}, {0.26f, 1}, {0.5f, 1}, {0.51f, 2}, {1, 2}};
    for (const auto& [part, prize] : cases) EXPECT_EQ(SpinScene::PrizeAt(weights, part), prize) << part;
}

TEST_F(ShopScreenTest, TheWheelStopsOnWhatItHasGiven) {
    User().ProgressData.autoSkillData.isUnlocked = true;
    for (int spin = 0; spin < 8; ++spin) {
        if (spin > 0) Do("later 1 d\ngrant ResetNewDay 0 1");
        SSSceneManager::Instance().AddScreen("SpinScene");
        Do("until SpinScene\nwait 2");
        SpinScene& scene = *world.FindComponent<SpinScene>();
        EXPECT_EQ(scene.listRewards[3]->GetData().Get<BaseItem>().type, ItemType::Ruby)
            << "in place of a scroll";
        Holdings expected;
        Do("tap spin\nuntil RewardGiftPopupScene 15\nwait 7");
        // Ten prizes take 36 degrees each, so a wheel at rest shows a whole number here, give or
        // take 0.02 * 36 = 0.72 degrees.
        const float place = scene.wheel->Rotation() / 36;
        EXPECT_NEAR(place, std::round(place), 0.02f);
        // The remainder of a negative number is negative in C++, so 10 is added before the second
        // one: -13 gives -3, then 7, and 23 gives 3.
        const auto view = static_cast<size_t>((std::lround(place) % 10 + 10) % 10);
        // What is expected comes from the place where the wheel stands and not from the draw, so a
        // wheel that stops beside the prize it has given fails below.
        expected.Add({scene.listRewards[view]->GetData().Get<GiftItem>()});
        CloseGifts();
        // A second spin on the same day, asked for past the button, must neither start the wheel
        // nor change the holdings.
        scene.SpinClick();
        Do("wait 6\nexpect not glow\nback\nwait 0.5");
        Restart();
        EXPECT_EQ(Holdings(), expected);
        EXPECT_EQ(SpinScene::RemainingSpins(), 0);
    }
}

TEST_F(ShopScreenTest, TheWheelCountsNoSpinsOfADayThatNobodyKnows) {
    User().Daily.DailyLucky.numberSpin = 1;
    // Both are set before the scene opens, so that it finds no trustworthy day and must not show
    // the one spin noted above as a count. The scene stays open while the network returns and the
    // day changes.
    TimeManager::Instance().IsSyncedTimeWithServer = false;
    Play::Set("network off");
    SSSceneManager::Instance().AddScreen("SpinScene");
    Do("until SpinScene\nwait 1\nexpect spins_left This needs a network");
    Play::Set("network on");
    TimeManager::Instance().IsSyncedTimeWithServer = true;
    Do("later 1 d\nwait 0.5\nexpect spins_left 1");
}

TEST_F(ShopScreenTest, AChoiceIsAskedForKeptAndCanBeChanged) {
    SceneObject& slot = FindTemplate("ItemSlot")->Instantiate(*world.Find("WorldMap")->FindByName("front"));
    // An id of -1 stands for no choice that still holds.
    auto chosen = [] { return User().ShopData.GetItemSelected("offer_0").value_or(GiftItem(-1, 0, {})); };
    auto ask = [&](SpecialItemType kind) {
        slot.Get<ItemViewUI>()->SetData(GiftItem(static_cast<int>(kind), 1, ItemType::CustomItem), {}, true,
                                        true, "offer_0");
        Do("wait 0.5\ntap choose\nuntil SelectItemPopupScene\nwait 0.5");
    };
    auto pick = [&](int place) {
        // Child 0 of the choices is passed over, so pick(3) taps child 4.
        Do("tap " + Named(world.Find("choices")->Child(place + 1)) + "\nwait 0.5");
    };

    ask(SpecialItemType::SelectedRune5StarLevel10);
    Do("tap about\nuntil ItemInfoScene\nwait 0.5\nexpect ItemInfoScene/title Nyx's rune\nexpect "
       "ItemInfoScene/text\nback\nwait 0.5");
    pick(3);
    EXPECT_EQ(std::tuple(chosen().id, chosen().type, chosen().star, chosen().level),
              std::tuple(3, ItemType::Rune, 4, 10));
    Do("expect change");
    ask(SpecialItemType::SelectedRune5StarLevel10);
    Do("back\nwait 0.5\nexpect change");
    EXPECT_EQ(chosen().id, 3) << "closing keeps the earlier choice";

    ask(SpecialItemType::SelectedSkin);
    Do("expect SelectItemPopupScene/title Choose a skin\nback\nwait 0.5");
    ask(SpecialItemType::SelectedHero);
    pick(0);
    ASSERT_EQ(chosen().type, ItemType::Hero);
    // Once he owns the chosen hero, the stored choice must no longer be returned, and the slot
    // must ask afresh instead of offering a change.
    RewardUtils::GiveGifts(chosen(), true, "test");
    ask(SpecialItemType::SelectedHero);
    Do("back\nwait 0.5\nexpect not change");
    EXPECT_EQ(chosen().id, -1) << "he has that hero by now";
}

TEST_F(ShopScreenTest, AnOfferInASlotShowsItsPriceOrWhenItIsFree) {
    SceneObject& object = FindTemplate("ItemSlot")->Instantiate(*world.Find("WorldMap")->FindByName("front"));
    object.SetSize({190, 270});
    const SaleBundleItemData& sold = *BaseData::Instance().GetTableRow<TableKind::ShopSaleBundle>(0);
    // Both rows are copies of the sold one: without a product id and with quantity 0 the offer is
    // free, and with quantity 40 it is traded for something he owns.
    SaleBundleItemData free = sold;
    free.productID.clear();
    free.itemBuyQuantity = 0;
    SaleBundleItemData traded = free;
    traded.itemBuyQuantity = 40;
    const struct {
        const SaleBundleItemData* row;
        int64_t wait;
        bool isReceived, takesTouches;
        std::string shown;
    } cases[] = {{&sold, 0, false, true, "buy/label $2.99"},
                 {&traded, 0, false, true, "spent/number 40"},
                 {&free, 90, false, false, "wait"},
                 {&free, 0, true, false, "free/words Free"},
                 {&free, 0, false, true, "free/words Claim"}};
    for (const auto& one : cases) {
        ItemViewShopItemData offer;
        offer.shopItemData = one.row;
        offer.timeRemainReceiveFree = one.wait;
        offer.CanBuy = true;
        offer.IsReceived = one.isReceived;
        int touches = 0;
        object.Get<ItemViewUI>()->ShowAs(offer, ItemViewType::SHOP_ITEM,
                                         {nullptr, "test", [&touches](const Data&) { ++touches; }});
        Do("wait 0.5\nexpect ItemView_3/" + one.shown + "\ntap 640 450");
        // The bool converts to 0 or 1, so an offer that takes touches has to report exactly one.
        EXPECT_EQ(touches, one.takesTouches) << one.shown;
    }
}

}  // namespace
