// What belongs to the maps of the world besides their waves: the energy that a battle costs, the side gates,
// and the conditions of challenges.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"
#include "data/game_mode.h"
#include "data/item.h"

struct EnergyRules {
    int energyInit = 0;  // what a new player has
    int maxEnergy = 0;
    int energyIncrease = 0;
    int64_t timeIncreaseEnergy = 0;  // seconds until one more comes
    int energyPlayNormal = 0;
    int energyPlayNightmare = 0;
    int energyPlayChallenge = 0;
    static void Describe(Type<EnergyRules>& t);
};
TABLE_RECORD(CONFIG_CAMPAIGN_ENERGY, EnergyRules);
TABLE_RECORD(CONFIG_DAILY_DUNGEON_TOPAZ_ENERGY, EnergyRules);

struct SideGateRow {
    int mapId = 0;
    DifficultyType difficultyType = DifficultyType::NORMAL;
    int waveTrigger = 0;
    static void Describe(Type<SideGateRow>& t);
};
TABLE_RECORD(SIDE_GATE_DATA, SideGateRow);
// The wave with which the side gate of a map opens; 0 when it has none.
int GetWaveTriggerSideGate(int mapId, DifficultyType difficulty);

ENUM(ChallengeConditionType, BARRACK, ARCHER, GOLEM, MAGE, POWER_UP, HERO_USE, HEART, ONLY_BARRACK,
     ONLY_ARCHER, ONLY_GOLEM, ONLY_MAGE, ONLY_DRAGON, NONE)

// What the player built and used in a battle.
struct BattleUse {
    int barrack = 0;
    int archer = 0;
    int golem = 0;
    int mage = 0;
    int dragon = 0;
    int powerUp = 0;
    int heroUse = 0;
    int battleWon = 0;  // 1 for a won battle
};
struct ChallengeCondition {
    ChallengeConditionType conditionType = ChallengeConditionType::BARRACK;
    int conditionValue = 0;

    bool IsPass(const BattleUse& use) const;
    static void Describe(Type<ChallengeCondition>& t);
};
struct ChallengeData : BaseItemData {
    int mapId = 0;
    std::vector<ChallengeCondition> conditions;
    void AddData(const CsvRow& row) { conditions.push_back(row.Read<ChallengeCondition>()); }
    static void Describe(Type<ChallengeData>& t);
};
TABLE_RECORD(ChallengeMode, ChallengeData);

// What the three stars of a challenge are for: the victory, then one for each rule that was kept.
struct ChallengeGoal {
    ChallengeCondition rule{ChallengeConditionType::NONE};
    std::string text;
    int stars = 1;
};
std::vector<ChallengeGoal> GetChallengeGoals(int mapId);
