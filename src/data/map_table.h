// The table of a battle map: what the player starts with, and who comes when and where.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"

// One enemy of a wave. The increases are parts of its stats: 0.5 for half as much again.
struct EnemySpawnInfo {
    int wave = 0;  // from 0
    int no = 0;
    float time = 0;  // seconds after the one before it in the same wave
    int id = 0;
    int gate = 0;
    int lane = -1;  // none: any lane of the gate's path
    float healthIncrease = 0;
    float damageIncrease = 0;
    float armorIncrease = 0;
    float resistanceIncrease = 0;
    float moveSpeedIncrease = 0;
    static void Describe(Type<EnemySpawnInfo>& t);
};
using TournamentWaveItem = EnemySpawnInfo;

// A stage of a tower.
struct TowerInfo {
    int id = 0;
    int level = 0;
    int branch = 0;
    bool operator==(const TowerInfo&) const = default;
};

// An enemy who waits at his place in the colosseum. The increases are numbers that are added.
struct ColosseumMapData {
    int enemyId = 0;
    float x = 0, y = 0, z = 0;
    float hpIncrement = 0;
    float damageIncrement = 0;
    float armorIncrement = 0;
    float resistanceIncrement = 0;
    float moveSpeedIncrement = 0;
    float rangeAutoAttack = 0;
    static void Describe(Type<ColosseumMapData>& t);
};

struct MapTable {
    int startGold = 0;
    int startLives = 0;
    int timeShowButtonNextWave = 0;
    int timeAutoNextWave = 0;
    // Lives that must be left for three and for two stars.
    int livesFor3Stars = 0;
    int livesFor2Stars = 0;
    int limitWaveDisplay = 0;  // the number of waves that the screen shows
    int minBonusGem = 0;
    int maxBonusGem = 0;
    std::vector<TowerInfo> forbiddenTowers;  // cannot be built here
    std::vector<std::vector<EnemySpawnInfo>> waves;
    std::vector<ColosseumMapData> colosseumMapData;
    static void Describe(Type<MapTable>& t);
};

// Reads the table of the battle that starts. None, with every fault in the log (or in `faults`), when it
// cannot be played as it stands.
struct ReadMapData {
    using Faults = std::vector<std::string>*;
    // Campaign, challenges, daily dungeon and the maps of the seasons.
    static std::optional<MapTable> ReadUsualMap(const MapFile& map, Faults faults = nullptr);
    // Tournament and hero trial, which has start values of its own.
    static std::optional<MapTable> ReadMapTournament(const MapFile& map, bool isHeroTrial = false,
                                                     Faults faults = nullptr);
    static std::optional<MapTable> ReadMapColosseum(const MapFile& map, Faults faults = nullptr);
    // One enemy a wave; the last row comes first.
    static std::optional<MapTable> ReadMapTrialOfGods(const MapFile& map, Faults faults = nullptr);
};
