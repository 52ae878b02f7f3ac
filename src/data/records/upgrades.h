// What the upgrades that last give at each of their levels: those of towers and heroes, those paid with
// purple stars, those of the god powers, and the enhancement of single towers with hammers.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"
#include "data/item.h"
#include "data/player_view.h"
#include "data/stat_type.h"
#include "data/unit_types.h"

// Entry 0 is level 1.
using LevelValues = std::vector<float>;
// Nothing below level 1; beyond the list its last entry.
float ValueAt(const LevelValues& values, int level);

// One of the places of an upgrade's description.
struct UpgradeValue {
    const LevelValues* values;
    float factor;  // 100 where the player reads per cent
};
// `plainText` with the values of that level; empty, with a line in the log, when there is no such level.
std::string DescribeUpgrade(std::string_view plainText, int itemLevel,
                            std::initializer_list<UpgradeValue> values);

// The five upgrades of one kind of tower, or of all heroes. They open one after the other with the level of
// the tree; `itemLevel` is how far the player has bought one.
struct TowerUpgradeData : BaseItemData {
    LevelValues attackSpeedShares;
    LevelValues attacks;
    LevelValues ranges, hps, healths;           // the third: archers, mages and golems; barracks; heroes
    LevelValues critChanceShares, armors;       // the fourth: towers; heroes
    LevelValues critDamageShares, resistances;  // the fifth: towers; heroes

    float GetAttackSpeedPercent(int levelUpgrade, int itemLevel) const;
    float GetAttack(int levelUpgrade, int itemLevel) const;
    float GetRange(int levelUpgrade, int itemLevel) const;
    float GetHp(int levelUpgrade, int itemLevel) const;
    float GetHealth(int levelUpgrade, int itemLevel) const;
    float GetCritChancePercent(int levelUpgrade, int itemLevel) const;
    float GetArmor(int levelUpgrade, int itemLevel) const;
    float GetCritDamagePercent(int levelUpgrade, int itemLevel) const;
    float GetResistance(int levelUpgrade, int itemLevel) const;

    std::string GetDescription(int index, int itemLevel, std::string_view plainText) const;
    static void Describe(Type<TowerUpgradeData>& t);
};
TABLE_RECORD(TowerUpgrade, TowerUpgradeData);

// The same for the tree that is paid with purple stars. Its fifth upgrade is another one for each kind.
struct UpgradeStarPurpleData {
    LevelValues goldRefundShares, increaseMoveSpeedShares;  // the first: towers; heroes
    LevelValues ignoreArmorResistanceShares;
    LevelValues costReduceShares, timeReviveReduces;  // the third: towers; heroes
    LevelValues increaseDamagePerActives;
    LevelValues killIncreaseAttackSpeedShares, killIncreaseAttackSpeedTimes;            // archers
    LevelValues dieIncreaseDamageHpShares;                                              // barracks
    LevelValues meteorRateShares, meteorDamages, meteorResistanceShares, meteorRanges;  // golems
    LevelValues healthShares, magicDamages, magicDamagePoints, rateShares;              // mages
    LevelValues pureDamageRateShares, pureDamageShares;                                 // heroes

    float GetGoldRefundPercent(int levelUpgrade, int itemLevel) const;
    float GetIncreaseMoveSpeedPercent(int levelUpgrade, int itemLevel) const;
    float GetIgnoreArmorResistancePercent(int levelUpgrade, int itemLevel) const;
    float GetCostReducePercent(int levelUpgrade, int itemLevel) const;
    float GetTimeReviveReduce(int levelUpgrade, int itemLevel) const;
    float GetIncreaseDamagePerActive(int levelUpgrade, int itemLevel) const;
    float GetKillIncreaseAttackSpeedPercent(int levelUpgrade, int itemLevel) const;
    float GetKillIncreaseAttackSpeedTime(int levelUpgrade, int itemLevel) const;
    float GetDieIncreaseDamageHpPercent(int levelUpgrade, int itemLevel) const;
    float GetMeteorRatePercent(int levelUpgrade, int itemLevel) const;
    float GetMeteorDamage(int levelUpgrade, int itemLevel) const;
    float GetMeteorResistancePercent(int levelUpgrade, int itemLevel) const;
    float GetMeteorRange(int levelUpgrade, int itemLevel) const;
    float GetHealthPercent(int levelUpgrade, int itemLevel) const;
    float GetMagicDamage(int levelUpgrade, int itemLevel) const;
    float GetMagicDamagePoint(int levelUpgrade, int itemLevel) const;
    float GetRatePercent(int levelUpgrade, int itemLevel) const;
    float GetPureDamageRatePercent(int levelUpgrade, int itemLevel) const;
    float GetPureDamagePercent(int levelUpgrade, int itemLevel) const;

    std::string GetDescription(int index, int itemLevel, std::string_view plainText) const;
    static void Describe(Type<UpgradeStarPurpleData>& t);

    // ---- nobody calls these at present ----
    // Whether the player's level of the tree has reached the one that an effect needs.
    bool CheckUnlock(int levelCurrent, int levelUpgrade) const { return levelCurrent >= levelUpgrade; }
};
using UpgradeHeroPurpleData = UpgradeStarPurpleData;
TABLE_RECORD(UpgradeStarPurple, UpgradeStarPurpleData);

// The upgrades of a tree; empty ones for the dragon, which has none.
const TowerUpgradeData& GetTowerUpgradeData(UpgradeType tree);
const UpgradeStarPurpleData& GetTowerUpgradePurpleData(UpgradeType tree);

// The stars that each upgrade of a tree needs.
struct UpgradeItemData : BaseItemData {
    std::vector<int> stars;

    // None beyond the list,
    std::optional<int> GetDataFromIndex(int index) const;
    // where this is 0.
    int GetStarFromIndex(int index) const { return GetDataFromIndex(index).value_or(0); }
    void ParseData(const CsvRow& row);
    static void Describe(Type<UpgradeItemData>& t) { t.Base<BaseItemData>(); }
};
TABLE_RECORD(TowerUpgradeStar, UpgradeItemData);
TABLE_RECORD(PowerUpUpgradeStar, UpgradeItemData);
TABLE_RECORD(TowerUpgradePurpleStar, UpgradeItemData);

// One level that a tower gains with hammers; or, as a master level, what all towers of a kind gain once each
// of them has reached `level`.
struct EnhanceUnitData : BaseItemData {
    int level = 0;
    StatType statsUnitEnum = StatType::NONE;
    float enhanceValue = 0;
    bool isPercent = false;  // of what the stat is now
    int quantityBronzeHammer = 0;
    int quantitySilverHammer = 0;
    int quantityGoldHammer = 0;

    float GetValueEnhance(float rootValue) const {
        return isPercent ? enhanceValue * rootValue : enhanceValue;
    }
    void ParseData(const CsvRow& row);
    static void Describe(Type<EnhanceUnitData>& t);
};
using EnhanceUnitMasterData = EnhanceUnitData;
// The kinds of a tower's six stages do not stand in a row.
TableKind GetEnhanceType(TowerType tower, int stage);
TableKind GetEnhanceMasterType(TowerType tower);

// ---- nobody uses these names at present ----
using UpgradeArcherTowerData = TowerUpgradeData;
using UpgradeBarrackTowerData = TowerUpgradeData;
using UpgradeMageTowerData = TowerUpgradeData;
using UpgradeGolemTowerData = TowerUpgradeData;
using UpgradeDragonTowerData = TowerUpgradeData;
using UpgradeHeroData = TowerUpgradeData;
using IUpgradeStarPurpleData = UpgradeStarPurpleData;
using UpgradeArcherPurpleData = UpgradeStarPurpleData;
using UpgradeBarrackPurpleData = UpgradeStarPurpleData;
using UpgradeMagePurpleData = UpgradeStarPurpleData;
using UpgradeGolemPurpleData = UpgradeStarPurpleData;
using UpgradeDragonPurpleData = UpgradeStarPurpleData;
using UpgradeItem = UpgradeItemData;
using BaseEnhanceUnitData = EnhanceUnitData;
