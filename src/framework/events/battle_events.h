// What happens in the game, told to whoever wants to know: quests, screens, skills, the sound. Observers
// subscribe to an event, the game raises it through the method beside it:
//
//     EventManager::NewTowerBuilt += {this, &BuildQuest::OnNewTowerBuilt};
//     EventManager::OnNewTowerBuilt(tower);
#pragma once
#include "engine/core/data.h"
#include "engine/core/math.h"
#include "engine/core/signal.h"

class BaseUnit;
class BaseEnemy;
class BaseTower;
class BaseSkill;
class Soldier;
struct RuneItem;
struct GiftItem;
enum class QUEST_TYPE : int;

struct EventManager {
    // ---- the battlefield; all of these forget their observers when a battle is torn down ----
    static inline Signal<> FinishReadingMapData;
    static void OnReadMapDataDone() { FinishReadingMapData(); }
    // A rally point was placed, or given up.
    static inline Signal<Vec2, bool> RallyDone;
    static void OnRallyDone(Vec2 position, bool isSuccess) { RallyDone(position, isSuccess); }
    // The target of a skill or an item was chosen, or given up.
    static inline Signal<Vec2, bool, BaseUnit*> TargetDone;
    static void OnTargetDone(Vec2 position, bool isSuccess, BaseUnit* target) {
        TargetDone(position, isSuccess, target);
    }
    static inline Signal<> UIStateChanged;
    static void OnUIStateChanged() { UIStateChanged(); }
    // Begins an enemy's life: its next death counts again.
    static inline Signal<BaseEnemy*> NewEnemySpawned;
    template <class Enemy>
    static void OnNewEnemySpawned(Enemy* enemy) {
        if (enemy) enemy->hasToldDeath = false;
        NewEnemySpawned(enemy);
    }
    static inline Signal<BaseEnemy*> EnemyPassGate;
    static void OnEnemyPassGate(BaseEnemy* enemy) { EnemyPassGate(enemy); }
    static inline Signal<BaseTower*> NewTowerBuilt;
    static void OnNewTowerBuilt(BaseTower* tower) { NewTowerBuilt(tower); }
    static inline Signal<BaseTower*, BaseTower*> UpgradeTower;
    static void OnUpgradeTower(BaseTower* currentTower, BaseTower* tower) {
        UpgradeTower(currentTower, tower);
    }
    static inline Signal<BaseTower*> TowerSold;
    static void OnTowerSold(BaseTower* tower) { TowerSold(tower); }
    static inline Signal<BaseTower*, BaseSkill*, int> UpgradeSkill;
    static void OnUpgradeSkill(BaseTower* tower, BaseSkill* skill, int level) {
        UpgradeSkill(tower, skill, level);
    }
    static inline Signal<> FinishLoadHeroData;
    static void OnFinishLoadHeroData() { FinishLoadHeroData(); }
    static inline Signal<BaseUnit*> NewHeroSpawned;
    static void OnNewHeroSpawned(BaseUnit* hero) { NewHeroSpawned(hero); }
    static inline Signal<BaseUnit*> HeroRevived;
    static void OnHeroRevived(BaseUnit* hero) { HeroRevived(hero); }
    static inline Signal<BaseUnit*> KillAnHero;
    static void OnKillAnHero(BaseUnit* hero) { KillAnHero(hero); }
    static inline Signal<BaseUnit*> SelectUnit;
    static void OnSelectUnit(BaseUnit* unit) { SelectUnit(unit); }
    static inline Signal<BaseUnit*> DeselectUnit;
    static void OnDeselectUnit(BaseUnit* unit) { DeselectUnit(unit); }
    static inline Signal<BaseUnit*> HeroSkill;
    static void OnHeroSkill(BaseUnit* unit) { HeroSkill(unit); }
    static inline Signal<int> NewWaveStarted;
    static void OnNewWaveStarted(int wave) { NewWaveStarted(wave); }

    // ---- battles, for observers that outlive them: they unsubscribe themselves ----
    static inline Signal<Vec2, bool> Rally2Done;
    static void OnRally2Done(Vec2 position, bool isSuccess) { Rally2Done(position, isSuccess); }
    // Reinhard cannot change his form for `time` seconds.
    static inline Signal<float> ReinhardStanceLocked{SignalOption::Unique};
    static void InvokeEventLockBtnSwitchStateReinhard(float time) { ReinhardStanceLocked(time); }
    // Once for each life of an enemy, with its killer.
    static inline Signal<BaseEnemy*, BaseUnit*> UnitKillAnEnemy;
    template <class Enemy>
    static void OnUnitKillAnEnemy(Enemy* enemy, BaseUnit* ally) {
        if (enemy && enemy->hasToldDeath) return;
        if (enemy) enemy->hasToldDeath = true;
        UnitKillAnEnemy(enemy, ally);
    }
    static inline Signal<BaseTower*> TowerObjectCreated;
    static void OnTowerObjectCreated(BaseTower* tower) { TowerObjectCreated(tower); }
    static inline Signal<Soldier*> SoldierObjectCreated;
    static void OnSoldierObjectCreated(Soldier* soldier) { SoldierObjectCreated(soldier); }
    static inline Signal<int> NextWaveCalled;  // by how many seconds; 0: not early
    static void OnNextWaveCalled(int early) { NextWaveCalled(early); }
    static inline Signal<> StartGame;
    static void OnStartGame() { StartGame(); }
    static inline Signal<bool> FinishGame;
    static void OnFinishGame(bool isVictory) { FinishGame(isVictory); }
    static inline Signal<bool> FinishGameTutorial;
    static void OnFinishGameTutorial(bool isVictory) { FinishGameTutorial(isVictory); }
    static bool CheckEventFinishGameTutorial() { return !FinishGameTutorial.IsEmpty(); }

    // ---- what the player uses, buys, spends and reaches ----
    static inline Signal<int, int> UseItem;
    static void OnUseItem(int id, int quantity) {
        UseItem(id, quantity);
        InvokeEventUsePowerUp();
    }
    static inline Signal<int, int> BuyHero;
    static void OnBuyHero(int id, int quantity) { BuyHero(id, quantity); }
    static inline Signal<int, int> BuyItem;
    static void OnBuyItem(int id, int quantity) { BuyItem(id, quantity); }
    static inline Signal<int, int> CompleteMap;
    static void OnCompleteMap(int idMap, int star) { CompleteMap(idMap, star); }
    static inline Signal<int> OnSpentGold;
    static inline Signal<int> OnSpentGem;
    static void InvokeSpentGem(int value) { OnSpentGem(value); }
    static inline Signal<int> OnSpentCrystal;
    static void InvokeSpentCrystal(int value) { OnSpentCrystal(value); }
    static inline Signal<int> OnSpentMileage;
    static void InvokeSpentMileage(int value) { OnSpentMileage(value); }
    static inline Signal<int, int, RuneItem*> OnRuneEquip;
    static void RuneEquip(int heroId, int slotIndex, RuneItem* rune) { OnRuneEquip(heroId, slotIndex, rune); }
    static inline Signal<int> EventInvestClaim;
    static void InvestClaim(int id) { EventInvestClaim(id); }
    static inline Signal<const std::vector<GiftItem>&> OnChestDropTrialOfGod;
    static void OnChestDrop(const std::vector<GiftItem>& listChest) { OnChestDropTrialOfGod(listChest); }

    // ---- what he does: an observer is subscribed at most once, so nothing is counted twice ----
    static inline Signal<> VideoFinished{SignalOption::Unique};
    static void InvokeEventFinishAd() { VideoFinished(); }
    // With the day of the rookie rush that the video was watched for.
    static inline Signal<int> RookieVideoFinished{SignalOption::Unique};
    static void InvokeEventFinishAdParam(int value) { RookieVideoFinished(value); }
    static inline Signal<> CampaignMapStarted{SignalOption::Unique};
    static void InvokeEventStartCampaignMap() { CampaignMapStarted(); }
    // Once for each chosen hero.
    static inline Signal<int, QUEST_TYPE> HeroEnteredBattle{SignalOption::Unique};
    static void InvokeEventPlayGame(int idHero, QUEST_TYPE type) { HeroEnteredBattle(idHero, type); }
    static inline Signal<int> ColosseumStagePassed{SignalOption::Unique};
    static void InvokeEventPassStageColosseum(int value) { ColosseumStagePassed(value); }
    // Each time a stage is set, also one that was reached before; raised directly, and open to doubles.
    static inline Signal<int> ClearStageColosseum;
    static inline Signal<> RuneChestOpened{SignalOption::Unique};
    static void InvokeEventOpenRuneChest() { RuneChestOpened(); }
    static inline Signal<> DailyDungeonPlayed{SignalOption::Unique};
    static void InvokeEventPlayDailyDungeon() { DailyDungeonPlayed(); }
    static inline Signal<> PowerCalled{SignalOption::Unique};
    static void InvokeEventUsePowerUp() { PowerCalled(); }
    static inline Signal<> TournamentPlayed{SignalOption::Unique};
    static void InvokeEventPlayTournament() { TournamentPlayed(); }
    static inline Signal<int> TowerUsedInCampaign{SignalOption::Unique};
    static void InvokeEventUseTowerToCampaign(int idTower) { TowerUsedInCampaign(idTower); }
    static inline Signal<> ColosseumPlayed{SignalOption::Unique};
    static void InvokeEventPlayColosseum() { ColosseumPlayed(); }
    // From his button; HeroSkill comes with every cast.
    static inline Signal<int> HeroSkillUsed{SignalOption::Unique};
    static void InvokeEventUseHeroSkill(int heroId) { HeroSkillUsed(heroId); }
    static inline Signal<> RuneEnhanceTried{SignalOption::Unique};
    static void InvokeEventEnhanceAnyRune() { RuneEnhanceTried(); }

    // ---- what several kinds of observers hear under names of their own: told once, here ----
    static void HeroUnlocked(const Data& hero, int id, int quantity);
    // A try to enhance a rune, which is told as it is afterwards.
    static void RuneEnhanced(const Data& rune, bool isSuccess);
    // The runes of one purchase; of many at once, the one on top is a gift and no chest of its own.
    static void RunesSummoned(const Data& runes, int quantity);

    // ---- the app ----
    static inline Signal<> OnLanguageChange;
    static void LanguageChange();
    static inline Signal<> OnRestoreData;
    static void RestoreData();
    static inline Signal<> OnNewDay;
    static void NewDay();
    static inline Signal<> OnUserInfoChange;

    // Called when a battle is torn down.
    static void ResetDelegate();

    // ---- nobody calls these at present ----
    static void ResetEventLockBtnSwitchStateReinhard() { ReinhardStanceLocked.Clear(); }
    static void InvokeSpentGold(int value) { OnSpentGold(value); }
};

// ---- nobody uses these names at present ----
// The player's deeds are asked for by this name, too.
using EventGame = EventManager;
