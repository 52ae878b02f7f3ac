// What a battle counts: towers, heroes, power items, lives lost, damage. Challenges judge by it, some
// upgrades grow with it, and the results show it.
#pragma once
#include <algorithm>
#include <map>
#include <vector>

#include "data/game_mode.h"
#include "data/records/maps.h"
#include "engine/scene/world.h"
#include "services/stage_fighters.h"

class BaseEnemy;
class TowerSkillTable;
class BaseTower;
class BaseUnit;
struct Hit;
enum class TowerType : int;

class BattleTally final : public Referable, public StageFighters {
  public:
    static BattleTally& Instance() { return World::Instance().Service<BattleTally>(); }
    // Upgrades count as built, and what they replace as sold.
    int archersBuilt = 0, barracksBuilt = 0, magesBuilt = 0, golemsBuilt = 0, dragonsBuilt = 0;
    int archersSold = 0, barracksSold = 0, magesSold = 0, golemsSold = 0, dragonsSold = 0;
    int PowerUp = 0;                // powers used
    int heroesStanding = 0;         // heroes on the field
    int enemiesThrough = 0;         // enemies that got through
    std::map<int, int> livesTaken;  // by each kind of them, no more than there were
    int Victory = 0;
    int godBarsEmptied = 0;  // how often the god's bar was refilled
    float TotalDealDamageGod = 0;
    float GodBarsHealth = 0;       // of the bars that were met
    bool isGodSeasonOver = false;  // the fight with the god: he hears of its end when its season is over
    std::vector<std::pair<int, float>> listHeroDealDamage;  // by hero, in the order of their first blow

    // Before a battle.
    void Init(GameMode gameMode);

    BattleUse GetBattleUse() const;
    int CountStanding(TowerType type) const;
    // What has stayed in the purse for this wave and the one before it.
    int IdleGold() const { return std::min(leastGold, leastGoldBefore); }
    int CountStandingHeroes() const { return heroesStanding; }
    struct MVP {
        int heroId = 0;
        float damage = 0;
        float share = 0;  // of `total`
        float total = 0;  // 0 when no hero has done anything
    };
    MVP GetHeroMVP() const;

    void HandleHeroDealDamage(const Hit& hit);

  private:
    void HandleStartGame();
    void HandleNewTowerBuilt(BaseTower* tower);
    void HandleUpgradeTower(BaseTower* current, BaseTower* next);
    void HandleSellTower(BaseTower* tower);
    void HandleUpgradeSkill(BaseTower* tower, TowerSkillTable* skill, int level);
    void HandleEnemyPassGate(BaseEnemy* enemy);
    void HandlePowerUsed(int, int) { ++PowerUp; }
    void HandleFinishGame(bool isVictory) { Victory = isVictory; }
    void HandleNewHeroSpawned(BaseUnit* unit);
    void HandleHeroRevive(BaseUnit* unit);
    void HandleHeroSkill(BaseUnit* unit);
    void HandleHeroFallen(BaseUnit* unit);
    void HandleNewWaveStarted(int wave);
    void HandleGoldChange();
    HeroAnalytics* FindHero(const BaseUnit* unit);
    void AddHero(const BaseUnit* unit);
    void CountRemovedTower(const BaseTower* tower);
    std::vector<TowerAnalytics>::iterator FindTower(const BaseTower* tower);

    GameMode _gameMode = GameMode::CAMPAIGN;
    int leastGold = 0, leastGoldBefore = 0;  // in the purse, during a wave

  public:
    // ---- nobody calls these at present ----
    int GetTowerBuild(TowerType type) const;
};
