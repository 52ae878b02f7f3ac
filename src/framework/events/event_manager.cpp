/*
 * Turns one deed of the player into the several events its observers wait for: a post through
 * EventDispatcher first, then the matching signal of EventManager. It also raises app events and
 * drops observers after a battle.
 */
#include "framework/events/event_manager.h"

#include "framework/events/event_dispatcher.h"

// These methods are static and have no object to name as sender, and PostEvent refuses null, so
// the dispatcher stands in as its own sender.
static void Post(EventID event, const Data& told) { PostEvent(&EventDispatcher::Instance(), event, told); }

void EventManager::HeroUnlocked(const Data& hero, int id, int quantity) {
    Post(EventID::HeroUnlock, hero);
    OnHeroReceived(id, quantity);
}

void EventManager::RuneEnhanced(const Data& rune, bool isSuccess) {
    Post(EventID::RuneEnhance, rune);
    // A failed try skips only this post; the other two events come either way.
    if (isSuccess) Post(EventID::RuneEnhanceSuccess, rune);
    OnRuneEnhanceTried();
}

void EventManager::RunesSummoned(const Data& runes, int quantity) {
    const bool isMany = quantity > 1;
    Post(EventID::SummonRune, runes);
    if (isMany) Post(EventID::OpenGoldenRune, runes);
    // A quantity of 11 raises the signal 10 times, 2 raises it once, and 1 or less also once.
    for (int chests = isMany ? quantity - 1 : 1; chests > 0; --chests) OnRuneChestOpened();
}

void EventManager::OnLanguageChanged() {
    Log::Info("[EventManager] Language changed.***************");
    LanguageChanged();
}

void EventManager::OnPlayerRestored() {
    Log::Info("[EventManager] Restore data.***************");
    PlayerRestored();
}

void EventManager::OnDayBegan() {
    Log::Info("[EventManager] Check new day success.***************");
    DayBegan();
}

void EventManager::DropListeners() {
    auto clear = [](auto&... events) { (events.Clear(), ...); };
    clear(MapRead, RallyDone, TargetDone, UIStateChanged, NewEnemySpawned, EnemyGotThrough, NewTowerBuilt,
          TowerSold, TowerUpgraded, TowerSkillUpgraded, HeroesLoaded, NewHeroSpawned, HeroRevived, HeroKilled,
          UnitSelected, UnitDeselected, HeroSkillCast, NewWaveStarted);
    // Battle objects that died without unsubscribing must not pile up from battle to battle.
    auto tidy = [](auto&... events) { (events.RemoveLost(), ...); };
    tidy(Rally2Done, EnemyKilled, NextWaveCalled, BattleStarted, BattleFinished, PowerUsed);
}
