// A player who begins anew with the game's own tables, and is forgotten afterwards.
#pragma once
#include <gtest/gtest.h>

#include "data/data_storage.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

struct NewPlayerTest : testing::Test {
    World world;
    void SetUp() override {
        static const bool isLoaded = DataStorage::Instance().LoadData();
        ASSERT_TRUE(isLoaded);
        Preferences::Close();
        BaseUser::Forget();
        BaseUser::Instance().LoadData();
    }
    void TearDown() override {
        BaseUser::Forget();
        Preferences::Close();
    }
};
