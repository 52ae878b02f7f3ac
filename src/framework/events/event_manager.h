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
class TowerSkillTable;
class Soldier;
struct RuneItem;
struct GiftItem;
enum class QUEST_TYPE : int;

struct EventManager {
    // ---- the battlefield; all of these forget their observers when a battle is torn down ----
    static inline Signal<> MapRead;
    static void OnMapRead() { MapRead(); }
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
    static inline Signal<BaseEnemy*> EnemyGotThrough;
    static void OnEnemyGotThrough(BaseEnemy* enemy) { EnemyGotThrough(enemy); }
    static inline Signal<BaseTower*> NewTowerBuilt;
    static void OnNewTowerBuilt(BaseTower* tower) { NewTowerBuilt(tower); }
    static inline Signal<BaseTower*, BaseTower*> TowerUpgraded;
    static void OnTowerUpgraded(BaseTower* currentTower, BaseTower* tower) {
        TowerUpgraded(currentTower, tower);
    }
    static inline Signal<BaseTower*> TowerSold;
    static void OnTowerSold(BaseTower* tower) { TowerSold(tower); }
    static inline Signal<BaseTower*, TowerSkillTable*, int> TowerSkillUpgraded;
    static void OnTowerSkillUpgraded(BaseTower* tower, TowerSkillTable* skill, int level) {
        TowerSkillUpgraded(tower, skill, level);
    }
    static inline Signal<> HeroesLoaded;
    static void OnHeroesLoaded() { HeroesLoaded(); }
    static inline Signal<BaseUnit*> NewHeroSpawned;
    static void OnNewHeroSpawned(BaseUnit* hero) { NewHeroSpawned(hero); }
    static inline Signal<BaseUnit*> HeroRevived;
    static void OnHeroRevived(BaseUnit* hero) { HeroRevived(hero); }
    static inline Signal<BaseUnit*> HeroKilled;
    static void OnHeroKilled(BaseUnit* hero) { HeroKilled(hero); }
    static inline Signal<BaseUnit*> UnitSelected;
    static void OnUnitSelected(BaseUnit* unit) { UnitSelected(unit); }
    static inline Signal<BaseUnit*> UnitDeselected;
    static void OnUnitDeselected(BaseUnit* unit) { UnitDeselected(unit); }
    static inline Signal<BaseUnit*> HeroSkillCast;
    static void OnHeroSkillCast(BaseUnit* unit) { HeroSkillCast(unit); }
    static inline Signal<int> NewWaveStarted;
    static void OnNewWaveStarted(int wave) { NewWaveStarted(wave); }

    // ---- battles, for observers that outlive them: they unsubscribe themselves ----
    static inline Signal<Vec2, bool> Rally2Done;
    static void OnRally2Done(Vec2 position, bool isSuccess) { Rally2Done(position, isSuccess); }
    // Reinhard cannot change his form for `time` seconds.
    static inline Signal<float> ReinhardStanceLocked{SignalOption::Unique};
    static void OnReinhardStanceLocked(float time) { ReinhardStanceLocked(time); }
    static void ResetEventLockBtnSwitchStateReinhard() { ReinhardStanceLocked.Clear(); }
    // Once for each life of an enemy, with its killer.
    static inline Signal<BaseEnemy*, BaseUnit*> EnemyKilled;
    template <class Enemy>
    static void OnEnemyKilled(Enemy* enemy, BaseUnit* ally) {
        if (enemy && enemy->hasToldDeath) return;
        if (enemy) enemy->hasToldDeath = true;
        EnemyKilled(enemy, ally);
    }
    static inline Signal<BaseTower*> TowerObjectCreated;
    static void OnTowerObjectCreated(BaseTower* tower) { TowerObjectCreated(tower); }
    static inline Signal<Soldier*> SoldierObjectCreated;
    static void OnSoldierObjectCreated(Soldier* soldier) { SoldierObjectCreated(soldier); }
    static inline Signal<int> NextWaveCalled;  // by how many seconds; 0: not early
    static void OnNextWaveCalled(int early) { NextWaveCalled(early); }
    static inline Signal<> BattleStarted;
    static void OnBattleStarted() { BattleStarted(); }
    static inline Signal<bool> BattleFinished;
    static void OnBattleFinished(bool isVictory) { BattleFinished(isVictory); }
    static inline Signal<bool> TutorialBattleFinished;
    static void OnTutorialBattleFinished(bool isVictory) { TutorialBattleFinished(isVictory); }
    static bool CheckEventFinishGameTutorial() { return !TutorialBattleFinished.IsEmpty(); }

    // ---- what the player uses, buys, spends and reaches ----
    static inline Signal<int, int> PowerUsed;
    static void OnPowerUsed(int id, int quantity) {
        PowerUsed(id, quantity);
        OnPowerCalled();
    }
    static inline Signal<int, int> HeroReceived;
    static void OnHeroReceived(int id, int quantity) { HeroReceived(id, quantity); }
    static inline Signal<int, int> PowerReceived;
    static void OnPowerReceived(int id, int quantity) { PowerReceived(id, quantity); }
    static inline Signal<int, int> MapWon;
    static void OnMapWon(int idMap, int star) { MapWon(idMap, star); }
    static inline Signal<int> GoldSpent;
    static inline Signal<int> RubySpent;
    static void OnRubySpent(int value) { RubySpent(value); }
    static inline Signal<int> TopazSpent;
    static void OnTopazSpent(int value) { TopazSpent(value); }
    static inline Signal<int> MileageSpent;
    static void OnMileageSpent(int value) { MileageSpent(value); }
    static inline Signal<int, int, RuneItem*> RuneEquipped;
    static void OnRuneEquipped(int heroId, int slotIndex, RuneItem* rune) {
        RuneEquipped(heroId, slotIndex, rune);
    }
    static inline Signal<int> PlanDayClaimed;
    static void OnPlanDayClaimed(int id) { PlanDayClaimed(id); }
    static inline Signal<const std::vector<GiftItem>&> ChestsDropped;
    static void OnChestsDropped(const std::vector<GiftItem>& listChest) { ChestsDropped(listChest); }

    // ---- what he does: an observer is subscribed at most once, so nothing is counted twice ----
    static inline Signal<> VideoFinished{SignalOption::Unique};
    static void OnVideoFinished() { VideoFinished(); }
    // With the day of the rookie rush that the video was watched for.
    static inline Signal<int> RookieVideoFinished{SignalOption::Unique};
    static void OnRookieVideoFinished(int value) { RookieVideoFinished(value); }
    static inline Signal<> CampaignMapStarted{SignalOption::Unique};
    static void OnCampaignMapStarted() { CampaignMapStarted(); }
    // Once for each chosen hero.
    static inline Signal<int, QUEST_TYPE> HeroEnteredBattle{SignalOption::Unique};
    static void OnHeroEnteredBattle(int idHero, QUEST_TYPE type) { HeroEnteredBattle(idHero, type); }
    static inline Signal<int> ColosseumStagePassed{SignalOption::Unique};
    static void OnColosseumStagePassed(int value) { ColosseumStagePassed(value); }
    // Each time a stage is set, also one that was reached before; raised directly, and open to doubles.
    static inline Signal<int> ColosseumStageReached;
    static inline Signal<> RuneChestOpened{SignalOption::Unique};
    static void OnRuneChestOpened() { RuneChestOpened(); }
    static inline Signal<> DailyDungeonPlayed{SignalOption::Unique};
    static void OnDailyDungeonPlayed() { DailyDungeonPlayed(); }
    static inline Signal<> PowerCalled{SignalOption::Unique};
    static void OnPowerCalled() { PowerCalled(); }
    static inline Signal<> TournamentPlayed{SignalOption::Unique};
    static void OnTournamentPlayed() { TournamentPlayed(); }
    static inline Signal<int> TowerUsedInCampaign{SignalOption::Unique};
    static void OnTowerUsedInCampaign(int idTower) { TowerUsedInCampaign(idTower); }
    static inline Signal<> ColosseumPlayed{SignalOption::Unique};
    static void OnColosseumPlayed() { ColosseumPlayed(); }
    // From his button; HeroSkillCast comes with every cast.
    static inline Signal<int> HeroSkillUsed{SignalOption::Unique};
    static void OnHeroSkillUsed(int heroId) { HeroSkillUsed(heroId); }
    static inline Signal<> RuneEnhanceTried{SignalOption::Unique};
    static void OnRuneEnhanceTried() { RuneEnhanceTried(); }

    // ---- what several kinds of observers hear under names of their own: told once, here ----
    static void HeroUnlocked(const Data& hero, int id, int quantity);
    // A try to enhance a rune, which is told as it is afterwards.
    static void RuneEnhanced(const Data& rune, bool isSuccess);
    // The runes of one purchase; of many at once, the one on top is a gift and no chest of its own.
    static void RunesSummoned(const Data& runes, int quantity);

    // ---- the app ----
    static inline Signal<> LanguageChanged;
    static void OnLanguageChanged();
    static inline Signal<> PlayerRestored;
    static void OnPlayerRestored();
    static inline Signal<> DayBegan;
    static void OnDayBegan();
    static inline Signal<> UserInfoChanged;

    // Called when a battle is torn down.
    static void DropListeners();

    // ---- nobody calls these at present ----
    static void InvokeSpentGold(int value) { GoldSpent(value); }
};

// ---- nobody uses these names at present ----
// The player's deeds are asked for by this name, too.
using EventGame = EventManager;
