#include "battle/battlefield.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "framework/events/event_manager.h"
#include "quests/test_quests.h"

// Until the first wave a sale gives everything back, so it also takes back what quests and rules count.
TEST(BuiltAndSold, OnlyWhatThePlayerPaysForCounts) {
    Battlefield field;
    TestQuests probes;
    probes.Add("BUILD TOWER");
    probes.Add("BUILD MAGE_TOWER", {0});
    EventManager::OnBattleStarted();
    field.Sell(field.Build(TowerType::Mage, 0));
    field.Build(TowerType::Mage, 0);
    GamePlay::BattleState::Instance().Begin();
    field.Sell(field.Build(TowerType::Archer, 0));
    EXPECT_EQ(BattleTally::Instance().GetBattleUse().mage, 1);
    EXPECT_EQ(BattleTally::Instance().GetBattleUse().archer, 1);
    EventManager::OnBattleFinished(false);
    EXPECT_EQ(probes["BUILD TOWER"], 2);
    EXPECT_EQ(probes["BUILD MAGE_TOWER"], 1);
}

// The first map's challenge allows eight barracks, and gives two that were raised once.
TEST(BuiltAndSold, WhatAMapGivesCountsForNothing) {
    Battlefield field({}, 1);
    EXPECT_EQ(TowerSpawner::Instance()->CountStanding(static_cast<int>(TowerType::Barrack)), 2);
    BattleTally& counts = BattleTally::Instance();
    EXPECT_EQ(counts.GetBattleUse().barrack, 0);
    EXPECT_EQ(counts.CountStanding(TowerType::Barrack), 2);
    const auto standing = TowerSpawner::Instance()->TowersStanding();
    Battlefield::Sell(*standing.front());
    EXPECT_EQ(counts.CountStanding(TowerType::Barrack), 1);
}
