#include <gtest/gtest.h>

#include "battle/flow/game_controller.h"
#include "battle/towers/base_tower.h"
#include "data/base_data.h"
#include "data/data_storage.h"
#include "data/records/power_items.h"
#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

namespace {

struct UpgradesTest : testing::Test {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};

    void SetUp() override {
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
    }
    void TearDown() override {
        App::player.clear();
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
    }
    // What an archer tower can do in the battle that runs.
    static float SecondsBetweenShots() {
        return TowerSpawner::Instance()->GetTower(static_cast<int>(TowerType::Archer), 0, 0)->maxAttackSpeed;
    }
};

TEST_F(UpgradesTest, WhoWinsAndBuysAnUpgradeHasStrongerTowersInTheNextBattle) {
    App::player = "sensible";
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    ASSERT_EQ(play.RunText("first", R"(until touch_to_play
tap touch_to_play
until WorldMap
tap Stage1
until StartButton
tap StartButton
until StartWave0 30
)"),
              "");
    const float before = SecondsBetweenShots();
    ASSERT_EQ(play.RunText("between", R"(until RewardPopupScene 600
wait 3
tap RewardPopupScene/HomeButton
until WorldMap 30
tap BtnMenuUpgrade
until UpgradeScene
wait 1
expect stars_owned (you have 3)
tap BuyUpgradeButton
expect ArcherUpgrades/node_0/number I
back
until CommunityScene
wait 0.5
back
tap Stage1
until StartButton
tap StartButton
until StartWave0 30
)"),
              "");
    EXPECT_NEAR(SecondsBetweenShots(), before / 1.05f, 1e-4f);
}

TEST_F(UpgradesTest, AGodsPowerKeepsItsUpgradeThroughNewTablesAndFollowsARestore) {
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    ASSERT_EQ(play.RunText("title", "until touch_to_play\ntap touch_to_play\nuntil WorldMap"), "");
    auto damage = [] { return BaseData::Instance().GetLocalData<LocalDataType::Item>(0)->damage; };
    const float plain = damage();
    const std::string without = BaseUser::Instance().GetDataCloud();
    Upgrade& jupiter = BaseUser::Instance().InfoData.PowerUpUpgrades.at(0);
    jupiter.level = 1;
    jupiter.SetItemLevel(0, 2);
    const float upgraded = plain + GetPowerUpUpgradeData(0, 0)->values.at(1);
    ASSERT_GT(upgraded, plain);

    ASSERT_TRUE(BaseUser::SetDataFromCloud(BaseUser::Instance().GetDataCloud()));
    EXPECT_FLOAT_EQ(damage(), upgraded);
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    EXPECT_FLOAT_EQ(damage(), upgraded);
    ASSERT_TRUE(BaseUser::SetDataFromCloud(without));
    EXPECT_FLOAT_EQ(damage(), plain);
}

}  // namespace
