// Quests count what the player really does, in the running game.
#include "engine/core/app.h"
#include "home/title_test.h"
#include "quests/probes.h"

namespace {

struct QuestDeedsTest : TitleTest {
    Probes probes;
    void TearDown() override {
        App::player.clear();
        TitleTest::TearDown();
    }
};

TEST_F(QuestDeedsTest, WhatHeBuysAtHome) {
    Open("WorldMap");
    for (const char* name :
         {"UPGRADE STAR_SILVER", "UPGRADE STAR_GOLD", "SPENT GEM", "BUY HERO", "COUNT HERO"})
        probes.Add(name);
    probes.Add("COUNT ANY_HERO_LEVEL", {1});
    Do("tap UpgradeButton\nuntil UpgradeScene\nwait 1\ntap BuyUpgradeButton\n"
       "tap powers_tab\ntap NyxUpgrades/node_0\ntap BuyUpgradeButton\nback\nuntil WorldMap");
    EXPECT_EQ(probes["UPGRADE STAR_SILVER"], 1);
    EXPECT_EQ(probes["UPGRADE STAR_GOLD"], 1);
    EXPECT_EQ(probes["SPENT GEM"], 70);

    Do("grant Ruby 0 500\ntap HeroRoomButton\nuntil HeroScene\nwait 1\ntap LevelUpButton\n"
       "tap RequirePopupScene/yes\ngrant Hero 4 1");
    EXPECT_EQ(probes["COUNT ANY_HERO_LEVEL"], 1);
    EXPECT_EQ(probes["BUY HERO"], 1);
    EXPECT_EQ(probes["COUNT HERO"], BaseUser::Instance().InfoData.GetNumberUnlockedHero());
}

TEST_F(QuestDeedsTest, WhatHeDoesInABattleAndInTheNext) {
    ASSERT_EQ(Play::Set("tutorial off"), "");
    Open("WorldMap");
    BaseUser& user = BaseUser::Instance();
    for (int map : {0, 1, 2}) user.InfoData.GetMap(map)->star = 3;
    const std::vector<std::string> rising = {
        "KILL ENEMY", "BUILD TOWER", "BUILD MAGE_TOWER", "CAST HERO",
        "USE ITEM",   "PLAY PLAY",   "PLAY_VICTORY MAP", "COMPLETE MAP_CAMPAIGN_ANY"};
    for (const std::string& name : rising) probes.Add(name);
    probes.Add("SELL TOWER", {}, 100);
    probes.Add("SELL TOWER never", {}, 99);
    probes.Add("KILL ENEMY absent", {39});
    probes.Add("COUNT STARS");
    for (int family = 0; family < 4; ++family)
        probes.Add("KILL_BY TOWER " + std::to_string(family), {family});
    ASSERT_FALSE(user.GuideData.CheckUnlockEnemy(3));
    App::player = "sensible";
    Do("tap UpgradeButton\nuntil UpgradeScene\nwait 0.5\nback\nuntil WorldMap\nwait 0.1\n"
       "tap Stage3\nuntil SelectHeroScene/title\ntap StartButton");

    for (int battle = 1; battle <= 2; ++battle) {
        SCOPED_TRACE(battle);
        std::map<std::string, int> before;
        for (const auto& [name, quest] : probes.quests) before[name] = quest->currentCount();
        Do("until GoldLabel 30\nwait 170\ngold 2500\nwait 25\n"
           "tap BagButton\ntap ItemButton1\ntap 320 200\nwait 1\n"
           "tap TowerPoint4\ntap TowerButton5\ntap TowerButton5");
        EXPECT_EQ(probes["KILL ENEMY"], before["KILL ENEMY"]) << "kills wait for the end";
        Do("until RewardPopupScene 900\nwait 3");
        for (const std::string& name : rising) EXPECT_GT(probes[name], before[name]) << name;
        for (const char* family : {"KILL_BY TOWER 0", "KILL_BY TOWER 1", "KILL_BY TOWER 2"})
            EXPECT_GT(probes[family], before[family]) << family;
        EXPECT_EQ(probes["SELL TOWER"], 1);
        EXPECT_EQ(probes["SELL TOWER never"] + probes["KILL ENEMY absent"], 0);
        EXPECT_EQ(probes["COUNT STARS"], user.MoneyData.Star());
        if (battle == 1) Do("tap ReplayButton\nuntil not RewardPopupScene");
    }
    EXPECT_GT(probes["KILL_BY TOWER 3"], 0);
    EXPECT_TRUE(user.GuideData.CheckUnlockEnemy(3));
    EXPECT_TRUE(user.GuideData.CheckUnlockTower(2, 1));
}

}  // namespace
