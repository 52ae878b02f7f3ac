/*
 * Logs and raises events of the whole app, and sorts out observers when a battle ends: battlefield
 * signals lose all of theirs, while signals with longer-lived observers lose only the dead ones.
 */
#include "framework/events/battle_events.h"

void EventManager::LanguageChange() {
    Log::Info("[EventManager] Language changed.***************");
    OnLanguageChange();
}

void EventManager::RestoreData() {
    Log::Info("[EventManager] Restore data.***************");
    OnRestoreData();
}

void EventManager::NewDay() {
    Log::Info("[EventManager] Check new day success.***************");
    OnNewDay();
}

void EventManager::ResetDelegate() {
    // The fold calls Clear on one signal after the other, so signals with different argument types
    // can share one list.
    auto clear = [](auto&... events) { (events.Clear(), ...); };
    clear(FinishReadingMapData, RallyDone, TargetDone, UIStateChanged, NewEnemySpawned, EnemyPassGate,
          NewTowerBuilt, SellTower, UpgradeTower, UpgradeSkill, FinishLoadHeroData, NewHeroSpawned,
          HeroReveive, KillAnHero, SelectUnit, DeselectUnit, HeroSkill, NewWaveStarted);
    // Battle objects that died without unsubscribing must not pile up from battle to battle.
    auto tidy = [](auto&... events) { (events.RemoveLost(), ...); };
    tidy(Rally2Done, UnitKillAnEnemy, IsNextWaveCalledEarly, StartGame, FinishGame, UseItem);
}
