/*
 * Drives the title screen by script, from Boot to the touch that leads on, and checks which popup
 * or path meets the player. Each test starts from empty preferences and a forgotten user. Play
 * steps the world frame by frame as a script asks, and the tests take an empty string from RunText
 * as success.
 */
#include "home/main_menu.h"

#include <gtest/gtest.h>

#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"

namespace {

struct MainMenuTest : testing::Test {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};

    void SetUp() override {
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
        TutorialData::isSwitchedOff = false;
        LoadScene("Boot", world.Root());
        EXPECT_EQ(play.RunText("opening", "until MainMenu"), "");
    }
    void TearDown() override {
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
        BuildSettings::Reset();
    }
    MainMenuScene& Menu() { return *world.FindComponent<MainMenuScene>(); }
};

TEST_F(MainMenuTest, ATouchLeadsOnOnlyWhereThePlayerMayPlay) {
    Menu().PlayGame();  // nothing is read yet
    EXPECT_EQ(play.RunText("too early", "wait 0.3\nexpect NotifyPopupScene\nuntil touch_to_play"), "");

    // Both values are written after loading has finished, so it is the tap that has to meet them.
    Preferences::Instance().SetInt(PlayerPrefsConstants::VERIFY_CLIENT_CODE, 2);
    Preferences::Instance().SetInt(PlayerPrefsConstants::VERIFY_CLIENT_VERSION, 100);
    EXPECT_EQ(play.RunText("old version", "tap touch_to_play\nexpect RequirePopupScene"), "");
}

TEST_F(MainMenuTest, ARegionWithoutTheGameIsToldAtATouch) {
    EXPECT_EQ(play.RunText("loading", "until touch_to_play"), "");
    BaseUser::Instance().UserInfoData.SetInChina(true);
    EXPECT_EQ(play.RunText("touch", "tap touch_to_play\nexpect NotifyRequirePopupScene"), "");
}

TEST_F(MainMenuTest, WhoTurnedBackBeforeTheFirstBattleIsLedIntoIt) {
    EXPECT_EQ(play.RunText("loading", "until touch_to_play"), "");
    EXPECT_FALSE(Menu().leadsToBattle);
    // Sends the player through the title again within one run. Menu() searches the world at each
    // call, so no reference is kept across the Reset. The flag goes false, true, false: the second
    // visit leads to battle and the third no longer does.
    SSSceneManager::Instance().Reset();
    EXPECT_EQ(play.RunText("again", "wait 0.3"), "");
    EXPECT_TRUE(Menu().leadsToBattle);
    SSSceneManager::Instance().Reset();
    EXPECT_EQ(play.RunText("a third time", "wait 0.3"), "");
    EXPECT_FALSE(Menu().leadsToBattle);
}

}  // namespace
