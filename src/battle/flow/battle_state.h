// The state of the battle that runs: gold, lives, waves, and what the map's table says. It is made anew for
// each battle.
#pragma once
#include <map>
#include <vector>

#include "data/map_table.h"
#include "engine/core/signal.h"
#include "engine/scene/singleton.h"

class BaseTower;

// Who comes in one wave, in the order of the table.
struct EnemyWave {
    std::vector<EnemySpawnInfo> listEnemies;

    // ---- nobody calls these at present ----
    std::vector<EnemySpawnInfo> GetEnemySpawns(int gate) const;
    const std::vector<EnemySpawnInfo>& GetAllEnemiesOfWave() const { return listEnemies; }
};

namespace GamePlay {

class BattleState : public Singleton<BattleState> {
  public:
    BattleState();
    ~BattleState() override;

    // ---- from the map's table ----
    std::vector<TowerInfo> forbiddenTowers;  // towers that cannot be built here
    int livesFor2Stars = 0;                  // the lives that must be left for two and for three stars
    int livesFor3Stars = 0;
    std::vector<EnemyWave> enemyWaves;
    std::map<int, int> enemyCounts;  // how often each enemy comes, by its id
    std::vector<ColosseumMapData> colosseumMapData;
    int limitWaveDisplay = 0;  // the screen shows no higher wave
    int StartLives = 0;
    int StartGold = 0;
    int TotalWave = 0;
    int TimeShowButtonNextWave = 0;  // nobody reads it
    int TimeAutoNextWave = 0;        // seconds until the next wave comes by itself
    int MinBonusGem = 0;
    int MaxBonusGem = 0;

    // ---- the wave that CreateWaveStatistic looked at last ----
    std::vector<int> usedGate;  // in the order of their first use
    std::vector<int> enemyID;
    std::vector<int> enemyNum;  // of each of them

    int PowerUpUsed = 0;
    int gemBonus = 0;

    // Observers unsubscribe themselves.
    static inline Signal<> OnGoldChange;
    static inline Signal<> OnLivesChange;
    static inline Signal<> OnWaveChange;

    // Takes over what was read, then tells EventManager::MapRead.
    void SetMap(const MapTable& map);
    // Gold, lives and waves as the map says.
    void Init();
    void ClearListEnemy();
    void AddEnemy(const EnemySpawnInfo& enemy);

    int Gold() const { return gold; }
    void SetGold(int value);
    int LivesLeft() const { return livesLeft; }
    void SetLivesLeft(int value);
    // How many waves have started: the number of the next one, from 0.
    int CurrentWave() const { return currentWave; }
    void SetCurrentWave(int value);
    // Nobody has come yet: the player only prepares himself. An arena has no waves, and says when it begins.
    bool IsPlanning() const { return currentWave < 1 && !hasBegun; }
    void Begin() { hasBegun = true; }
    int TotalWaveDisplay() const { return std::min(limitWaveDisplay, TotalWave); }
    int CurrentWaveDisplay() const { return std::min(limitWaveDisplay, currentWave); }
    // Gems of kills, and the bonus of a victory once it is there.
    int gem() const { return _gem + gemBonus; }
    void SetGemsOfKills(int value) { _gem = value; }
    int GemOfKills() const { return _gem; }
    void RollGemBonus(bool isVictory) { gemBonus = isVictory ? RollBonusGems() : 0; }
    int RollBonusGems() const;

    // None after the last one.
    const EnemyWave* GetEnemyWave(int wave) const;
    const std::vector<EnemySpawnInfo>* GetListEnemyStartInfoByWave(int wave) const;
    std::vector<int> EnemyKinds() const;  // every enemy that comes on this map
    void CreateWaveStatistic(int wave);
    // Whether the tower ring may offer that tower in this battle.
    bool CheckTowerUnlock(int id, int level, int branch) const;
    void SetLimitWaveDisplay(int wave) { limitWaveDisplay = wave; }
    void CalculateLimitWaveDisplay();
    // What the button of a gate shows of its next wave: 0 walks, 1 flies, 2 is a boss.
    int GetIconTypeEnemy(int gate) const;

  private:
    int gold = 0;
    int livesLeft = 0;
    int currentWave = 0;
    bool hasBegun = false;
    int _gem = 0;

  public:
    // ---- nobody calls these at present ----
    std::vector<EnemySpawnInfo> GetListEnemyStartInfoByWave(int wave, int gate) const;
};

}  // namespace GamePlay
