// What hammers make of towers. Each stage of each kind has its own levels, and a kind whose stages have all
// come far enough earns a master's bonus for all of them. Both are worked into the towers' records whenever
// the player has changed; a battle takes its towers from those, and adds the upgrades.
#pragma once
#include "data/records/units.h"

// One stage of a kind of tower.
struct TowerStage {
    TowerType towerType = TowerType::Archer;
    int id = 0;  // its place in the table of its kind
    bool operator==(const TowerStage&) const = default;
};

struct Sprite;

struct TowerExtensions {
    using Rows = std::vector<const EnhanceUnitData*>;

    static constexpr auto GetDataTypeTower = GetTowerDataType;
    static constexpr auto GetTypeDataEnhanceTower = GetEnhanceType;
    static constexpr auto GetTypeDataEnhanceMasterTower = GetEnhanceMasterType;
    static std::vector<TowerStage> TowersOf(TowerType type);
    // With what it has gained so far. An enhancement puts another one in its place: keep the tower, not this.
    static const BaseTowerData& Record(TowerStage tower);
    // Row i leads from level i to the next.
    static const Rows& Levels(TowerStage tower);
    static const Rows& MasterRows(TowerType type);

    // ---- the player's ----
    static bool IsTowerUnlocked(TowerStage tower);
    static int Level(TowerStage tower);
    // The last master's row that he has earned; -1 for none.
    static int IndexMaster(TowerType type);
    // After an enhancement: grants the master's row that it has earned, and answers whether there was one.
    static bool GrantMasterBonus(TowerType type);

    // ---- how they are shown ----
    static const Sprite* GetSpriteTower(TowerStage tower);
    // Whether it is a part of a hundred.
    static bool IsPercent(StatType stat);
    static std::string GetStringValueStats(float value, bool isPercent);
    static std::string GetStringValueStats(float value1, float value2, bool isPercent);
    static std::string NameStatsUnit(StatType stats, bool isMeleeAttack);
    // With the player's upgrades, as the next one is built.
    static UnitStats StatsInBattle(const BaseTowerData& tower);
    // Exact enough for one level to show; otherwise damage as everywhere.
    static std::string StatsUnit(BaseTowerData tower, StatType stat, bool isMeleeAttack, bool isExact = true);
    // As it will be after that row.
    static std::string StatsUnit(BaseTowerData tower, const EnhanceUnitData& row, bool isMeleeAttack);
};

struct LogicEnhanceTower {
    static void ApplyOwnLevels(BaseTowerData& towerData, int levelEnhanceUser, int idIndexTower);
    static void ApplyMasterLevels(BaseTowerData& towerData);
    // Makes the records of all towers anew from their tables, their levels and the masters' rows.
    static void SetValueBaseTowersData();
};

// The masters' bonuses of a kind in words: for which level, and below what it gives, green when it does.
struct InfoMaster {
    static std::vector<std::string> GetTextInfoMasterEnhance(TowerType type);
    static std::string GetInfoAMasterTower(const EnhanceUnitMasterData& row, bool isActive, TowerType type);
};
