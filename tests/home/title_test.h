// A new player's game from its very start, played by steps.
#pragma once
#include <gtest/gtest.h>

#include "data/build_settings.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"

struct TitleTest : testing::Test {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};

    void SetUp() override {
        Preferences::Instance().DeleteAll();
        Preferences::Instance().SetInt("show_community", 1);  // else it opens by itself over the map
        Play::Set("calendar seen");                           // and so does the daily gift
        Play::Set("account Adeline");                         // who has no name is asked for one
        BaseUser::Forget();
    }
    void TearDown() override {
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
        BuildSettings::Reset();
    }
    void Open(const std::string& whatFollows) {
        LoadScene("Boot", world.Root());
        ASSERT_EQ(play.RunText("title", "until touch_to_play\ntap touch_to_play\nuntil " + whatFollows), "");
    }
    // Over which nothing opens by itself.
    void OpenQuietMap() {
        Play::Set("offers held");
        Open("WorldMap");
    }
    void Do(const std::string& steps) { ASSERT_EQ(play.RunText("steps", steps), ""); }
    // What he has just taken: money flies to its counter, other gifts have a window.
    void Receive() {
        Do("wait 1\nuntil not LocalAd 15\nwait 0.8");
        if (SSSceneManager::Instance().IsSceneActive("RewardGiftPopupScene")) Do("back\nwait 1");
    }
};
