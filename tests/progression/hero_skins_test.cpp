/*
 * Checks how a hero's looks are shown, bought, worn and counted into his strength. The fixture
 * opens the skins page, scripts tap its buttons, and the helpers read the accessories and the
 * purse of the shared user record to confirm what a tap did. The tests cover payment in topaz,
 * through the store and by way of an event, for owned and for locked heroes. A table row changed
 * for a test is set back at its end, and the last test formats bonuses without opening a scene.
 */
#include "progression/heroes/hero_skins.h"

#include "data/records/shop.h"
#include "engine/animation/puppet.h"
#include "events/event_service.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "progression/heroes/hero_scene.h"
#include "rewards/reward_utils.h"

namespace {

struct HeroSkinsTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        Do("tap BtnMenuHero\nuntil HeroScene\nwait 0.5\ntap skins_tab");
    }
    static Accessory& Looks() { return BaseUser::Instance().Accessories; }
    static Money& Purse() { return BaseUser::Instance().MoneyData; }
    // Looked up anew at each call, and the scene must be open, since the result is dereferenced
    // unchecked.
    ContentSkinHero& Page() { return *world.FindComponent<ContentSkinHero>(); }
};

TEST_F(HeroSkinsTest, ALookIsTriedBoughtOnceWornAndTakenOffAgain) {
    const auto& hero = *BaseData::Instance().GetTableRow<TableKind::Hero>(0);
    const float health = hero.Total().health;
    // The look costs 2500, as the later fall from 5100 to 2600 shows, so he is one topaz short
    // here.
    Purse().SetTopaz(2499);
    Do("expect not skin_bonus\nexpect not BuySkinButton\ntap SkinItem1\nexpect bonus_value +28.4\n"
       "tap BuySkinButton\nuntil RequirePopupScene\nwait 0.3\nback\nwait 0.5");
    EXPECT_FALSE(Looks().HasSkin(0, 1));

    // Asked twice, he pays once.
    Purse().SetTopaz(5100);
    // The button is called directly, so the second touch comes even if a question already covers
    // it. 5100 would pay for two looks, which is why a double charge would show.
    for (int touch = 0; touch < 2; ++touch) Page().buttonBuyTopaz->OnClickBtn();
    Do("wait 0.5");
    // There may be no second question to answer. RunText returns its failure as text, and here
    // that text is dropped.
    for (int question = 0; question < 2; ++question) play.RunText("answer", "tap yes\nwait 1.5");
    EXPECT_EQ(Purse().Topaz(), 2600);
    EXPECT_FLOAT_EQ(hero.Total().health, health + 28.4f);
    Do("expect SkinItem1/worn\nexpect not WearButton\nexpect not BuySkinButton\n"
       "expect not PurchaseSkinButton\ntap SkinItem0\ntap WearButton\nexpect SkinItem0/worn");
    // He still owns the other look, so the bonus of 28.4 follows what is worn and not what is
    // owned.
    EXPECT_EQ(hero.Total().health, health);
}

TEST_F(HeroSkinsTest, ThePageKnowsWhatWasBoughtInTheShopMeanwhile) {
    Do("tap SkinItem1\ntap BuySkinButton\ntap yes\nuntil ShopScene\nwait 0.5");
    // The gifts of every bundle are given while the shop covers the page, so the page has to read
    // ownership afresh on its return.
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        RewardUtils::GiveGifts(row->RollGifts(), true, "test");
    Do("back\nuntil skins_page\nwait 0.5\nexpect WearButton\nexpect not BuySkinButton");
}

TEST_F(HeroSkinsTest, ALockedHeroWearsWhatTopazBuysAndWaitsWithWhatTheStoreSells) {
    // Hero 4 is not owned. A cancelled purchase must change nothing. A confirmed one gives him
    // skin 1 but leaves him in skin 0, while skin 2, bought with topaz, is put on at once.
    HeroScene::Instance->Select(4);
    Do("set store cancel\nwait 0.1\ntap SkinItem1\ntap PurchaseSkinButton\ntap yes\nwait 3\nexpect "
       "PurchaseSkinButton");
    EXPECT_FALSE(Looks().HasSkin(4, 1));
    Do("set store confirm\ntap PurchaseSkinButton\ntap yes\nwait 3\nexpect skin_waits\nexpect not "
       "BuySkinButton\n"
       "expect not PurchaseSkinButton\nexpect not WearButton");
    EXPECT_TRUE(Looks().HasSkin(4, 1));
    EXPECT_EQ(Looks().GetSkinIdCurrent(4), 0);
    Do("grant Topaz 0 2500\ntap SkinItem2\ntap BuySkinButton\ntap yes");
    EXPECT_EQ(Looks().GetSkinIdCurrent(4), 2);
}

TEST_F(HeroSkinsTest, WhatTheStoreSellsIsWornAndItsOfferStaysShut) {
    Do("grant Hero 6 1\nset store confirm");
    HeroScene::Instance->Select(6);
    Do("wait 0.1\ntap SkinItem1\ntap PurchaseSkinButton\nwait 3\ntap SkinItem2\ntap PurchaseSkinButton\nwait "
       "3");
    EXPECT_EQ(Looks().GetSkinIdCurrent(6), 2);
    Do("back\nwait 0.5\nback\nwait 1\nexpect not SkinOfferButton");
}

TEST_F(HeroSkinsTest, EveryLookShowsItsAttackAndIsWhatItsPriceBuys) {
    for (const auto* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>()) {
        SCOPED_TRACE(skin->id);
        HeroScene::Instance->Select(skin->heroId);
        // The row is handed straight to the page, so no card has to be scrolled into sight.
        Page().HandleOnClick(*skin);
        Do("wait 1.05");
        EXPECT_NE(Page().skeletonGraphic->Current(), "idle");
        // Skin 0 is not bought, so only its attack is checked.
        if (skin->skinId == 0) continue;
        Do("grant Topaz 0 2500\ntap BuySkinButton\ntap yes");
        EXPECT_EQ(Looks().GetSkinIdCurrent(skin->heroId), skin->skinId);
    }
}

TEST_F(HeroSkinsTest, ItsRowDecidesHowALookIsHad) {
    const struct {
        int topaz;
        bool isLock;
        int event;
        const char* shows;
    } cases[] = {
        {0, false, 0, "expect PurchaseSkinButton\nexpect not BuySkinButton\nexpect not SkinEventButton"},
        {9, true, 0, "expect not PurchaseSkinButton\nexpect not BuySkinButton\nexpect not SkinEventButton"},
        {9, false, 1000, "expect not BuySkinButton\ntap SkinEventButton\nexpect NotifyPopupScene"}};
    // With an empty schedule event 1000 is not open, and in the third case its button can only
    // bring up a notice.
    EventService::Instance().SetData({});
    // Without a topaz price the store button shows, a locked row shows no button even at a price
    // of 9, and an event takes the place of the topaz button. The event case must stay last,
    // because the steps after the loop tap the button it leaves on the page.
    for (int state = 1; const auto& row : cases) {
        BaseData::Instance().ChangeTableRow<TableKind::UNLOCK_HERO_SKIN>(0, state++, [&](auto& bundle) {
            bundle.topazPrice = row.topaz, bundle.isLock = row.isLock;
            bundle.exclusiveEventType = {row.event};
        });
        Do(std::string("tap SkinItem1\n") + row.shows);
    }

    // While its event is open the button leads out of the room, and the map holds its popups back meanwhile.
    EventOnlineConfig schedule;
    schedule.eventConfig[1000] = {.eventType = 1000, .isLive = true, .startTime = -1};
    EventService::Instance().SetData(schedule);
    Do("until not NotifyPopupScene\nwait 0.5\ntap SkinEventButton");
    EXPECT_TRUE(WorldMapScene::holdsPopupsBack);
    Do("wait 1.5\nexpect not HeroScene");
    EXPECT_FALSE(WorldMapScene::holdsPopupsBack);
    // The cases used states 1 to 3; this goes back to state 0 with an edit that changes nothing.
    BaseData::Instance().ChangeTableRow<TableKind::UNLOCK_HERO_SKIN>(0, 0, [](auto&) {});
}

TEST(SkinBonuses, AreWrittenAsWhatTheyAre) {
    HeroSkinData skin{.armor = 1.8f, .attackHaste = 0.1f, .respawnTime = -2, .skillCooldown = 0.044f};
    std::string words;
    for (const auto& stat : ContentSkinHero::GetBonusStats(skin))
        words += StatsUIView::GetStatsFormat(stat) + " ";
    // A haste of 0.1 is written as +10% and a cooldown of 0.044 as -4.4%, while armor and respawn
    // time stay plain numbers. The cooldown comes before the respawn time, and fields left unset
    // add nothing.
    EXPECT_EQ(words, "+1.8 +10% -4.4% -2 ");
}

}  // namespace
