// The five god powers that the player calls into a battle, and the upgrades that make them stronger.
#pragma once
#include "data/records/upgrades.h"

// One record for all five; each uses the numbers named beside it.
struct PowerUpItemData : BaseItemData {
    float cooldown = 0;
    float areaOfEffect = 0;  // Jupiter, Glacia, Sol
    float damage = 0;        // Jupiter, Nyx
    // Jupiter: meteors.
    int numOfMeteor = 0;
    float radius = 0;
    float ignoreResistance = 0;
    float damagePercent = 0;  // of the enemy's health; Sol: more damage from towers
    float damagePercentTime = 0;
    float killPercent = 0;
    float damageBonusPerKill = 0;
    // Glacia: cold.
    float slowTime = 0;
    float slowTimeStun = 0;
    float slowPercent = 0;  // 30 for 30 %
    float frozenTime = 0;
    float damagePerSec = 0;
    float extraWhileStunned = 0;
    // Sol: strength for towers.
    float duration = 0;
    float attackSpeedPercent = 0;
    float bonusRange = 0;
    // Asura: a warrior, hero `HeroId`.
    static constexpr int HeroId = 1;
    float stunRatio = 0;
    float stunTime = 0;
    float reduceCooldown = 0;
    float lifeSteal = 0;
    float timeExpire = 0;
    float hp = 0;
    float attackHaste = 0;
    float critRate = 0;
    float bonusDamagePerKill = 0;
    float armor = 0;
    float resistance = 0;
    // Nyx: blows out of the dark.
    float range = 0;
    float delayTime = 0;
    float number = 0;
    float doubleDamagePercent = 0;
    float reduceDamagePercent = 0;
    float reduceTime = 0;

    PowerType GetPowerType() const { return static_cast<PowerType>(id); }
    std::string MyName() const;
    // What the places of its description in the shop show.
    std::vector<std::string> GetDetails() const;
    void ParseData(const CsvRow& row);
    static void Describe(Type<PowerUpItemData>& t);
};
using AsuraItemData = PowerUpItemData;
TABLE_RECORD(Item, PowerUpItemData);

// One upgrade of one power; the power is known by its table.
struct PowerUpUpgradeData {
    int type = 0;
    PowerType power = PowerType::None;
    LevelValues values;
    LevelValues times;  // the second number of Nyx's last upgrade

    // Does nothing below level 1. Only for a copy that takes the record's place.
    void ApplyUpgrade(PowerUpItemData& baseData, int level) const;
    std::string GetDescription(int index, int level, std::string_view plainText) const;
    static std::vector<PowerUpUpgradeData> ReadTable(const CsvTable& table, PowerType power);
};
TABLE_RECORD(PowerUpJupiterUpgradeStat, PowerUpUpgradeData);
TABLE_RECORD(PowerUpGlaciaUpgradeStat, PowerUpUpgradeData);
TABLE_RECORD(PowerUpSolUpgradeStat, PowerUpUpgradeData);
TABLE_RECORD(PowerUpAsuraUpgradeStat, PowerUpUpgradeData);
TABLE_RECORD(PowerUpNyxUpgradeStat, PowerUpUpgradeData);

// None outside the five powers and their upgrades.
const PowerUpUpgradeData* GetPowerUpUpgradeData(int powerType, int indexItem);
// Makes the five powers as strong as the player's upgrades say, whatever they were before.
void ApplyPowerUpUpgrade();

// ---- nobody uses these names at present ----
using JupiterItemData = PowerUpItemData;
using GlaciaItemData = PowerUpItemData;
using SolItemData = PowerUpItemData;
using NyxItemData = PowerUpItemData;
using JupiterUpgradeData = PowerUpUpgradeData;
using GlaciaUpgradeData = PowerUpUpgradeData;
using SolUpgradeData = PowerUpUpgradeData;
using AsuraUpgradeData = PowerUpUpgradeData;
using NyxUpgradeData = PowerUpUpgradeData;
