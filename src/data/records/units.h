// Everybody who fights, as the tables know them: enemies, towers with their troops, and the support troops;
// and the dangers of the ground.
#pragma once
#include "data/records/skills.h"
#include "data/records/upgrades.h"

// The stats that every fighter has.
struct UnitStats {
    float health = 0;
    float moveSpeed = 0;
    float attackTime = 0;  // seconds between two blows
    float armor = 0;
    float resistance = 0;
    float maxDamage = 0;
    float minDamage = 0;
    float maxRangedDamage = 0;
    float minRangedDamage = 0;
    float attackRange = 0;
    float critChance = 0;
    float critDamage = 0;
    float hpRegen = 0;
};

struct BaseUnitData : UnitStats {
    int id = 0;
    float cooldownReducePercent = 0;
    // The part of the enemy's armour and resistance that is ignored; only enhancement gives it.
    float ignoreDef = 0;
    float ignoreRes = 0;
    DamageType damageType = DamageType::PHYSICAL;
    DamageType rangedDamageType = DamageType::PHYSICAL;

    virtual ~BaseUnitData() = default;
    virtual std::string MyName() const { return ""; }
    // The stats with what the player's upgrades add. `levelUnit` is the unit's own level, the others are
    // those of its trees of upgrades.
    virtual UnitStats GetTotals(int /*levelUnit*/, int /*levelUpgrade*/,
                                int /*levelUpgradeStarPurple*/) const {
        return *this;
    }

    // One level of enhancement. Records are shared and never change: only for a copy that takes its place.
    virtual void EnhanceStats(const EnhanceUnitData& enhancement);

    static void Describe(Type<BaseUnitData>& t);

    // ---- nobody calls these at present ----
    float GetTotalAttackTime(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).attackTime;
    }
    float GetTotalMaxRangeDamage(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).maxRangedDamage;
    }
    float GetTotalHealth(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).health;
    }
    float GetTotalMoveSpeed(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).moveSpeed;
    }
    float GetTotalArmor(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).armor;
    }
    float GetTotalResistance(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).resistance;
    }
    float GetTotalMaxDamage(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).maxDamage;
    }
    float GetTotalMinDamage(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).minDamage;
    }
    float GetTotalMinRangeDamage(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).minRangedDamage;
    }
    float GetTotalAttackRange(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).attackRange;
    }
    float GetTotalCritChance(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).critChance;
    }
    float GetTotalCritDamage(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).critDamage;
    }
    float GetTotalRegenRate(int unit, int upgrade, int purple) const {
        return GetTotals(unit, upgrade, purple).hpRegen;
    }
};
TABLE_RECORD(SupportArcher, BaseUnitData);

struct BaseEnemyData final : BaseUnitData {
    int goldDrop = 0;  // gold for killing it
    int expGain = 0;
    int life = 0;  // what it costs the player when it gets through
    int gemDrop = 0;
    int chanceDropGem = 0;
    int numberSkill = 0;  // so many tables of skills it has to have
    EnemyDataType enemyDataType = EnemyDataType::NORMAL;

    std::string MyName() const override;
    // The tables of its skills are shared by the enemy's records of all difficulties.
    void SetSkills(std::shared_ptr<const std::vector<SkillAllLevelData>> given) { tables = std::move(given); }
    const std::vector<SkillAllLevelData>& SkillTables() const;
    // Its skills as strong as its difficulty makes them.
    const std::vector<SkillData>& GetSkills() const;
    std::vector<SkillData> GetSkillsFromIndex(int index) const;

    static void Describe(Type<BaseEnemyData>& t);

  private:
    std::shared_ptr<const std::vector<SkillAllLevelData>> tables;
    mutable std::vector<SkillData> skills;  // made when somebody asks for them
};
TABLE_RECORD(EnemyNormal, BaseEnemyData);
TABLE_RECORD(EnemyHard, BaseEnemyData);
TABLE_RECORD(EnemyChallenge, BaseEnemyData);
TABLE_RECORD(EnemyTournament, BaseEnemyData);
TABLE_RECORD(EnemyGod, BaseEnemyData);

// One stage of a tower: levels 0 to 3, then the two branches.
struct BaseTowerData final : BaseUnitData {
    int level = 0;
    int branch = 0;
    int cost = 0;
    int sellCost = 0;
    // Barracks and dragons.
    float timeTrainNewSoldier = 0;
    int soldierId = 0;
    float lifeSteal = 0;
    // Barracks, mages and dragons: how far troops may be sent.
    float rallyRange = 0;
    float rallyRange2 = 0;
    float explodeRange = 0;  // golems

    TowerType GetTowerType() const { return static_cast<TowerType>(id); }
    // Its place in the table of its tower.
    int RowOfType() const { return level + branch; }
    UpgradeType GetUpgradeType() const;
    std::string MyName() const override;

    UnitStats GetTotals(int levelUnit, int levelUpgrade, int levelUpgradeStarPurple) const override;
    // The part of the price that the player's upgrades save.
    float GetCostReducedPercent(int levelUpgrade, int levelUpgradeStarPurple) const;
    int GetTotalCost(int levelUnit, int levelUpgrade, int levelUpgradeStarPurple) const;
    int GetTotalSellCost(int levelUnit, int levelUpgrade, int levelUpgradeStarPurple) const;
    // What the tower's panel shows, without upgrades; a damage has a second value, the highest.
    std::pair<float, float> GetValueStat(StatType type, bool isMeleeAttack) const;
    void EnhanceStats(const EnhanceUnitData& enhancement) override;

    static void Describe(Type<BaseTowerData>& t);
};
TABLE_RECORD(Archer, BaseTowerData);
TABLE_RECORD(Barrack, BaseTowerData);
TABLE_RECORD(Mage, BaseTowerData);
TABLE_RECORD(Golem, BaseTowerData);
TABLE_RECORD(Dragon, BaseTowerData);
// Where the stages of a tower are found.
TableKind GetTowerDataType(TowerType tower);

// A knight that a barrack's skill calls.
struct SilverKnightSupportData final : BaseUnitData {
    float timeReborn = 0;
    void ParseData(const CsvRow& row);
    static void Describe(Type<SilverKnightSupportData>& t);
};
TABLE_RECORD(SupportBarrack, SilverKnightSupportData);

// What a golem breaks into.
struct MinionData final : BaseUnitData {
    float explosionRegion = 0;
    float explosionDamage = 0;
    DamageType explosionDamageType = DamageType::PHYSICAL;
    float igniteDamage = 0;
    float igniteTime = 0;
    float slowPercent = 0;
    const TowerUpgradeData* upgrade = nullptr;
    const UpgradeStarPurpleData* upgradePurple = nullptr;
    int levelUpgrade = 0;
    int levelUpgradePurple = 0;

    static void Describe(Type<MinionData>& t);

    // ---- nobody calls these at present ----
    // A copy that knows the upgrades of its golem.
    MinionData ApplyUpgradeData(const TowerUpgradeData* upgrade, const UpgradeStarPurpleData* upgradePurple,
                                int levelUpgrade, int levelUpgradeStarPurple) const;
};

// Plants whose ripe fruit bursts when it is touched.
struct BurstingPlantData : BaseItemData {
    float damage = 0;
    DamageType damageType = DamageType::PHYSICAL;
    float stunTime = 0;
    float region = 0;
    float cooldown = 0;
    static void Describe(Type<BurstingPlantData>& t);
};
struct PoisonAffectStatData : BaseItemData {
    float reduceMoveSpeedPercent = 0;
    float reduceAttackSpeedPercent = 0;
    float damagePerSecond = 0;
    static void Describe(Type<PoisonAffectStatData>& t);
};
TABLE_RECORD(POISON_AFFECT_STAT_DATA, PoisonAffectStatData);
struct BleedAffectStatData : BaseItemData {
    float reduceAttackPercent = 0;
    static void Describe(Type<BleedAffectStatData>& t);
};
TABLE_RECORD(BLEED_AFFECT_STAT_DATA, BleedAffectStatData);

// ---- nobody uses these names at present ----
using ArcherTowerData = BaseTowerData;
using BarrackTowerData = BaseTowerData;
using MageTowerData = BaseTowerData;
using GolemTowerData = BaseTowerData;
using DragonTowerData = BaseTowerData;
