/*
 * Plays the hero room through scripted taps and checks what the player then sees, hears and pays.
 * The fixture walks from the world map into the hero scene, so a test starts inside it, and those
 * about the map's door go back first. Direct calls on the user record, the data tables and the
 * scene components set up a case or read its result. Tables, screen size and the sound event
 * outlive a single script, so the tests that change them put them back at their end.
 */
#include "data/home_settings.h"
#include "data/names/loc_keys.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/splash_art.h"
#include "home/title_test.h"
#include "progression/heroes/hero_scene.h"
#include "progression/heroes/level_up_scene.h"

namespace {

struct HeroRoomTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        Do("tap BtnMenuHero\nuntil HeroScene\nwait 0.5");
    }
};

// Of the five taps on hero cards the third falls on the hero already chosen and adds no line, so
// four are expected. Hero 2 says hero_high and later hero_ready_high, hero 0 says hero_ready and
// later hero_greet. The ignored tap must also leave skill_2 chosen.
TEST_F(HeroRoomTest, AHeroSaysHisLinesInTurnAndIgnoresASecondTouch) {
    std::string said;
    const Callback<std::string_view> hear{nullptr, "hear", [&](std::string_view sound) {
                                              if (sound.starts_with("hero_")) (said += sound) += ' ';
                                          }};
    Audio::asked += hear;
    Do("tap HeroItem2\ntap HeroItem0\ntap skill_2\ntap HeroItem0\nexpect skill_2/chosen\ntap HeroItem2\ntap "
       "HeroItem0");
    // The callback writes into a local string, so it has to go before the test returns.
    Audio::asked -= hear;
    EXPECT_EQ(said, "hero_high hero_ready hero_ready_high hero_greet ");
}

TEST_F(HeroRoomTest, TheRowOfHeroesShowsTheChosenOneWhole) {
    const auto& row = *world.FindComponent<HeroList>();
    // A card is cut when it straddles the left or right edge of the window, both measured in the
    // scroll rect's own coordinates. In a window from 0 to 500 a card from -20 to 80 is cut, while
    // one from -120 to -20 lies wholly outside and is not.
    const auto isCut = [&row](const Ref<HeroItemUI>& card) {
        const Rect box = ScrollExtensions::TransformBoundsTo(card->Object(), row.scrollRect->Object());
        const Rect window = row.scrollRect->Object().LocalRect();
        return (box.x < window.x && box.Right() > window.x) ||
               (box.x < window.Right() && box.Right() > window.Right());
    };
    for (const Vec2 size : {Vec2{1280, 720}, {1600, 720}, {1700, 720}}) {
        SCOPED_TRACE(size.x);
        Screen::SetSize(size);
        // The drag of 50 to the left pushes the first card partly out, so that the tap on it has
        // something to mend.
        Do("wait 0.1\ntap HeroScene/previous\nwait 1\ndrag 700 650 650 650\nwait 1");
        EXPECT_TRUE(isCut(row.items[0]));
        Do("tap HeroItem0\nwait 1");
        EXPECT_FALSE(isCut(row.items[0]));
        Do("tap HeroScene/next\nwait 1");
        EXPECT_EQ(std::ranges::count_if(row.items, isCut), 0);
    }
    Screen::SetSize({1280, 720});
}

TEST_F(HeroRoomTest, HisOwnTabAndTheArrowLeadBackFromEveryPage) {
    Do("expect hero_tab/on");
    // Five pages with two ways back make ten round trips. The names are std::string because
    // joining two plain literals with + would not compile.
    for (const std::string page : {"info_tab", "promotion_tab", "runes_tab", "skills_tab", "skins_tab"})
        for (const std::string wayBack : {"tap hero_tab", "back"})
            Do("tap " + page + "\nexpect not hero_tab/on\nexpect not LevelUpButton\n" + wayBack +
               "\nexpect hero_tab/on\nexpect LevelUpButton");
}

TEST_F(HeroRoomTest, ItsDoorHasADotWhileSomebodyHasASkillToLearn) {
    Do("back\nuntil WorldMap\nexpect not BtnMenuHero/dot\ntap BtnMenuHero\nuntil HeroScene\nwait 0.5\n"
       "tap LevelUpButton\ntap RequirePopupScene/yes\nback\nuntil WorldMap\nexpect BtnMenuHero/dot");
}

TEST_F(HeroRoomTest, WhoCanLearnStandsInSight) {
    // The hero and his levels are granted outside the room, so they are in place when it opens.
    // The last tap is the check itself: no drag comes before it, so the card must already be
    // within reach.
    Do("back\nuntil WorldMap\ngrant Hero 12 1\ngrant UpLevelHero 12 2\n"
       "tap BtnMenuHero\nuntil HeroScene\nwait 1\ntap HeroItem12");
}

TEST_F(HeroRoomTest, WhomHeCanPayCallsHimUntilHeHasLookedIn) {
    BaseUser& user = BaseUser::Instance();
    user.ProgressData.GetMap(5)->star = 1;
    // 699 rubies are too few for hero 3 and 1000 are enough, so the two amounts enclose his price.
    user.MoneyData.SetRuby(699);
    Do("back\nuntil WorldMap\nexpect not BtnMenuHero/dot\ntap BtnMenuHero\nuntil HeroScene\nwait 0.5\n"
       "expect not HeroItem3/badge");
    user.MoneyData.SetRuby(1000);  // Gale costs less, but his map is not won
    Do("back\nuntil WorldMap\nexpect BtnMenuHero/dot\ntap BtnMenuHero\nuntil HeroScene\nwait 0.5\n"
       "expect HeroItem3/badge\nexpect not HeroItem4/badge\nback\nuntil WorldMap\nexpect not "
       "BtnMenuHero/dot");
}

TEST_F(HeroRoomTest, ALevelIsTestedAndPaidInTheCurrencyOfItsRow) {
    auto* row = BaseData::Instance().GetTableRow<TableKind::ShopExpHero>(2);
    // The table hands out const rows, so the cast is what lets the test swap the currency in the
    // shared row itself. The game then reads topaz for level 2 without any other change.
    ItemType& currency = const_cast<std::remove_cvref_t<decltype(*row)>*>(row)->itemBuyType;
    const ItemType usual = std::exchange(currency, ItemType::Topaz);
    Money& money = BaseUser::Instance().MoneyData;
    const double rubies = money.Ruby();
    Do("grant Topaz 0 " + std::to_string(-static_cast<int>(money.Topaz())));
    Do("tap LevelUpButton\nuntil RequirePopupScene\nwait 0.5\nexpect RequirePopupScene/text " +
       LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_CRYSTAL) +
       "\nback\nwait 1\nexpect hero_level Level 1/20");
    int told = 0;
    auto listen = [&told](Referable*, const Data& hero) { told = hero.Get<HeroItem>().level; };
    EventDispatcher::Instance().RegisterListener(EventID::HeroLevelUp, {nullptr, "test", listen});
    Do("grant Topaz 0 1000\ntap LevelUpButton\ntap RequirePopupScene/yes\nexpect hero_level Level 2/20");
    EXPECT_EQ(money.Topaz(), 1000 - row->price);
    EXPECT_EQ(money.Ruby(), rubies);
    EXPECT_EQ(told, 2);
    // The row is shared, so the old currency must return. An ASSERT added above would leave the
    // function early and skip this.
    currency = usual;
}

TEST_F(HeroRoomTest, WhoCannotPayForAHeroIsToldWhatHeLacks) {
    world.FindComponent<HeroScene>()->Select(3);
    world.FindComponent<HeroScene>()->OnBtnUnlockHero();
    Do("until RequirePopupScene/yes\nwait 0.5\nexpect RequirePopupScene/text " +
       LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_GEM) +
       "\ntap RequirePopupScene/yes\nuntil ShopScene");
}

TEST_F(HeroRoomTest, AHeroWhoCameInTheShopIsNoLongerForSaleOnTheWayBack) {
    Do("tap HeroItem3\nexpect trial\nexpect HeroScene/unlock");
    SceneUtils::GoToShop(0, 1);
    // The hero is granted while the shop is open, so the room must ask again who is owned when it
    // comes back.
    Do("until ShopScene\nwait 0.5\ngrant Hero 3 1\nback\nuntil HeroScene\nwait 0.5\n"
       "expect not trial\nexpect not HeroScene/unlock\nexpect LevelUpButton");
}

TEST_F(HeroRoomTest, TryingAHeroCostsNothingAndCanBeLeft) {
    // The record is held by reference and the amounts are copied, so the checks below compare the
    // state after the trial with that before it.
    const BaseUser& user = BaseUser::Instance();
    const double rubies = user.MoneyData.Ruby();
    const int energy = user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN);
    Do("tap HeroItem3\ntap trial\nuntil StartWave0 20\nwait 4\nback\ntap PausePopupScene/quit");
    Do("tap RequirePopupScene/yes\nuntil WorldMap 20");
    EXPECT_EQ(user.MoneyData.Ruby(), rubies);
    EXPECT_EQ(user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN), energy);
    EXPECT_FALSE(user.ProgressData.HasHero(3));
}

TEST_F(HeroRoomTest, EverySkinHasAFigureThatCanStandAndStrike) {
    auto& view = *world.FindComponent<UISplashArtHero>();
    for (const HeroSkinData* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>()) {
        SCOPED_TRACE(skin->id);
        view.SetData(skin->heroId, skin->skinId);
        ASSERT_TRUE(view.skeletonGraphic->IsActive());
        const ContentSkinHeroItem& tried = *Settings<HomeSettings>().GetSkin(skin->heroId);
        // Settings are kept per hero, and the skin's id picks the palette. With at(), a skin row
        // without a palette throws instead of reading past the end.
        EXPECT_EQ(view.skeletonGraphic->Skin(), tried.palettes.at(static_cast<size_t>(skin->skinId)));
        for (const std::string& clip : {tried.IdleName, tried._attackName, tried._attackName1})
            EXPECT_GT(view.skeletonGraphic->Duration(clip), 0) << clip;
    }
    Do("wait 0.1");  // and no error
}

TEST_F(HeroRoomTest, TheHighestLevelShowsHeroesOrRunesAndThenGoesOn) {
    int goneOn = 0;
    const Action goOn{nullptr, "go on", [&] { ++goneOn; }};
    // One scene serves both kinds of data and must show only the list that fits. Each ok has to
    // call goOn once, which makes two.
    SSSceneManager::Instance().PopUp("HeroLevelUpScene", HeroLevelUpData{{0, 2}, goOn});
    Do("until HeroLevelUpScene/heroes\nexpect not HeroLevelUpScene/runes\nwait 0.5\ntap HeroLevelUpScene/ok");
    SSSceneManager::Instance().PopUp("HeroLevelUpScene", RuneLevelUpData{{RuneItem(3, 1, 4, 20)}, goOn});
    Do("until HeroLevelUpScene/runes\nexpect not HeroLevelUpScene/heroes\nwait 0.5\ntap HeroLevelUpScene/ok");
    EXPECT_EQ(goneOn, 2);
}

}  // namespace
