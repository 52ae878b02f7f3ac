/*
 * Checks seasonal event scenes where a reward, a purchase or a way back depends on a condition
 * that may change. The shared fixture starts an event, opens the map and brings up one scene, and
 * each test then changes stars, currency or energy around the taps.
 */
#include "home/title_test.h"
#include "home/world_map.h"
#include "player/base_user.h"

namespace {

struct Seasons : TitleTest {
    void Begin(const std::string& event, const std::string& scene) {
        ASSERT_EQ(Play::Set("event " + event), "");
        // Keeps the map from opening event popups, so that only the named scene comes up. The flag
        // is static and outlives the test, which is why TearDown resets it.
        WorldMapScene::isDisableAutoOpenEventPopup = true;
        Open("WorldMap");
        Do("set store confirm\nwait 1\npopup " + scene + "\nuntil " + scene + "\nwait 0.6");
    }
    void TearDown() override {
        WorldMapScene::isDisableAutoOpenEventPopup = false;
        TitleTest::TearDown();
    }
    static NewYearEventData& NewYear() { return BaseUser::Instance().EventData.newYearEventData; }
};

TEST_F(Seasons, APremiumStepWaitsForItsChoiceAndThenGivesIt) {
    Begin("3004", "NewYearLevelPassScene");
    BaseUser& user = BaseUser::Instance();
    // Three stars on 15 maps make 45, enough for step_5 but not step_6. The choice is saved under
    // the same number, newyearpass_45.
    for (int map = 1; map <= 15; ++map) user.InfoData.GetMap(map)->star = 3;
    Do("tap buy_pass\nuntil RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\n"
       "drag 1100 260 500 260\nwait 2\nexpect step_5/premium/claim\nexpect not step_6/premium/claim\n"
       "tap step_5/premium/claim\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\nwait 0.4");
    // The claim before a choice must give nothing, not even the currency that comes with the rune.
    EXPECT_EQ(NewYear().Currency(), 0);
    Do("tap step_5/pick\nuntil SelectItemPopupScene\nwait 0.6\ntap choices/choice\nwait 0.6");
    ASSERT_TRUE(user.ShopData.GetItemSelected("newyearpass_45"));
    const int runes = user.Accessories.Runes.GetNumberRunes();
    Do("tap step_5/premium/claim\nuntil RewardGiftPopupScene 5\nwait 0.5\nback\nwait 0.5\n"
       "expect not step_5/premium/claim\nexpect not step_5/pick\nexpect step_5/free/claim");
    EXPECT_EQ(NewYear().Currency(), 50);
    EXPECT_EQ(user.Accessories.Runes.GetNumberRunes(), runes + 1);
}

TEST_F(Seasons, AnExchangeLooksAtThePurseAgainAfterTheAnswer) {
    Begin("3004", "NewYearExchangeArenaScene");
    // One coin is taken away while the question is open, so the answer yes meets 49 instead of 50
    // and must buy nothing.
    Do("grant NewYearCurrency 0 50\ntap exchange_0/buy\nuntil RequirePopupScene\nwait 0.5\n"
       "grant NewYearCurrency 0 -1\ntap yes\nuntil NotifyPopupScene 2");
    EXPECT_EQ(NewYear().Currency(), 49);
    EXPECT_EQ(NewYear().MapExchangeData.GetNumberPuchased(0), 0);
}

TEST_F(Seasons, AVictoryLeadsBackToHalloweenOnlyWhileThereIsEnergy) {
    ASSERT_EQ(Play::Set("event 3000"), "");
    WorldMapScene::isDisableAutoOpenEventPopup = true;
    Open("WorldMap");
    Do("wait 1");
    WorldMapScene::isDisableAutoOpenEventPopup = false;
    BaseUser::Instance().AnalyticData.AddNumberOpen("event_halloween_first_open");
    const std::string comeHome = "tap EventsButton\nuntil EventScene\nwait 0.6\nback\nwait 2\n";
    WorldMapScene::CanShowHalloweenMap = true;
    Do(comeHome + "expect EventVirentScene\nback\nwait 2\nexpect not EventVirentScene\ngrant HalloweenEnergy 0 -3");
    // Set again before the second return, so that only the missing energy can keep the event scene
    // away.
    WorldMapScene::CanShowHalloweenMap = true;
    Do(comeHome + "expect not EventVirentScene");
}

}  // namespace
