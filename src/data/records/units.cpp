/*
 * Reads the records of enemies, towers, support troops and ground dangers, and works out a unit's
 * stats from them. Enhancement changes a record in place and is meant for a private copy, while
 * GetTotals leaves the record alone and returns new stats with the player's upgrades added. A
 * tower finds its upgrade tables through its upgrade type, and the levels of the upgrade items
 * come from the current PlayerView, so the same arguments can give other results for another
 * player. An enemy builds its list of skills when first asked and keeps it.
 */
#include "data/records/units.h"

#include "data/formulas/stats_utils.h"
#include "data/names/columns.h"
#include "data/text/localize_utils.h"

void BaseUnitData::Describe(Type<BaseUnitData>& t) {
    t.Field(Column::id, &BaseUnitData::id);
    t.Field(Column::HEALTH, &BaseUnitData::health);
    t.Field("move_speed", &BaseUnitData::moveSpeed);
    // The column is named for speed, but the field is the time between two blows: less is faster.
    t.Field(Column::ATTACK_SPEED, &BaseUnitData::attackTime);
    t.Field(Column::ARMOR, &BaseUnitData::armor);
    t.Field(Column::RESISTANCE, &BaseUnitData::resistance);
    t.Field("min_damage", &BaseUnitData::minDamage);
    t.Field("max_damage", &BaseUnitData::maxDamage);
    t.Field("min_ranged_damage", &BaseUnitData::minRangedDamage);
    t.Field("max_ranged_damage", &BaseUnitData::maxRangedDamage);
    t.Field("attack_range", &BaseUnitData::attackRange);
    t.Field("crit_chance", &BaseUnitData::critChance).Percent();
    t.Field(Column::CRIT_DAMAGE, &BaseUnitData::critDamage).Percent();
    t.Field("regen_rate", &BaseUnitData::hpRegen);
    t.Field(Column::DAMAGE_TYPE, &BaseUnitData::damageType);
    t.Field("ranged_damage_type", &BaseUnitData::rangedDamageType);
}

void BaseUnitData::EnhanceStats(const EnhanceUnitData& enhancement) {
    // The gain is worked out from the stat as it stands, so a second level builds on the result of
    // the first.
    auto add = [&](float& stat) { stat += enhancement.GetValueEnhance(stat); };
    switch (enhancement.statsUnitEnum) {
        case StatType::HEALTH:
            return add(health);
        case StatType::MOVE_SPEED:
            return add(moveSpeed);
        case StatType::ATTACK_SPEED:
            // Taken away instead of added, since a faster unit waits less between blows.
            attackTime -= enhancement.GetValueEnhance(attackTime);
            return;
        case StatType::ARMOR:
            return add(armor);
        case StatType::RESISTANCE:
            return add(resistance);
        case StatType::DAMAGE:  // of whichever kind the unit deals
            // Both ends of the range are raised, each by the gain worked out from its own value. A
            // unit with melee and ranged damage gets both raised.
            if (maxDamage > 0) add(maxDamage), add(minDamage);
            if (maxRangedDamage > 0) add(maxRangedDamage), add(minRangedDamage);
            return;
        case StatType::CRIT_RATE:
            return add(critChance);
        case StatType::CRIT_DAMAGE:
            return add(critDamage);
        case StatType::ATTACK_RANGE:
            return add(attackRange);
        case StatType::IGNORE_DEF:
            return add(ignoreDef);
        case StatType::IGNORE_MAGIC_RES:
            return add(ignoreRes);
        // Stats without a case, such as HP_REGEN, change nothing and leave only a line in the log.
        default:
            return Log::Info("Logic Enhance state Data Unit haven't updated yet!!!   " +
                             ToText(enhancement.statsUnitEnum));
    }
}

// The difficulty is no column here: enemyDataType stays NORMAL unless whoever makes the record
// sets it.
void BaseEnemyData::Describe(Type<BaseEnemyData>& t) {
    t.Base<BaseUnitData>();
    t.Field("gold_drop", &BaseEnemyData::goldDrop);
    t.Field("life", &BaseEnemyData::life);
    t.Field("gem_drop", &BaseEnemyData::gemDrop);
    t.Field("chance_drop", &BaseEnemyData::chanceDropGem);
    t.Field("exp", &BaseEnemyData::expGain);
    t.Field("number_skill", &BaseEnemyData::numberSkill);
}

std::string BaseEnemyData::MyName() const { return LocalizeUtils::GetEnemyName(id); }

// The list is built once, with one skill from each table at the strength for enemyDataType. Both
// the tables and enemyDataType must therefore be set before the first call, as later changes don't
// reach a list that is already filled. The reference is to the record's own list and lives no
// longer than the record.
const std::vector<SkillData>& BaseEnemyData::GetSkills() const {
    if (skills.empty())
        for (const SkillAllLevelData& table : SkillTables())
            skills.push_back(table.GetSkillData(static_cast<int>(enemyDataType)));
    return skills;
}
const std::vector<SkillAllLevelData>& BaseEnemyData::SkillTables() const {
    // Static, so that the reference stays valid for an enemy that was given no tables.
    static const std::vector<SkillAllLevelData> none;
    return tables ? *tables : none;
}
// Of three skills, index 1 gives the last two and index 3 gives none; a negative index counts as
// 0. The result is a copy that the caller may change.
std::vector<SkillData> BaseEnemyData::GetSkillsFromIndex(int index) const {
    auto from = static_cast<size_t>(std::max(index, 0));
    const std::vector<SkillData>& all = GetSkills();
    if (from >= all.size()) return {};
    return {all.begin() + static_cast<std::ptrdiff_t>(from), all.end()};
}

void BaseTowerData::Describe(Type<BaseTowerData>& t) {
    t.Base<BaseUnitData>();
    t.Field(Column::LEVEL, &BaseTowerData::level);
    t.Field("branch", &BaseTowerData::branch);
    t.Field(Column::COST, &BaseTowerData::cost);
    t.Field("sell_cost", &BaseTowerData::sellCost);
    t.Field(Column::TIME_TRAIN_SOLDIER, &BaseTowerData::timeTrainNewSoldier);
    t.Field("soldier_id", &BaseTowerData::soldierId);
    t.Field("rally_range", &BaseTowerData::rallyRange);
    t.Field("rally_range2", &BaseTowerData::rallyRange2);
    t.Field("damage_range", &BaseTowerData::explodeRange);
}

std::string BaseTowerData::MyName() const { return LocalizeUtils::GetTowerName(id, RowOfType()); }

// Apart from the dragon, a tower's id is used directly as its upgrade type, so the numbers of the
// two enums have to agree.
UpgradeType BaseTowerData::GetUpgradeType() const {
    return GetTowerType() == TowerType::Dragon ? UpgradeType::Dragon : static_cast<UpgradeType>(id);
}

// The unit's own level is ignored because each stage of a tower is a record with its own stats.
// The purple tree adds nothing here; it only matters for the costs below.
UnitStats BaseTowerData::GetTotals(int, int levelUpgrade, int) const {
    const TowerType tower = GetTowerType();
    const UpgradeType tree = GetUpgradeType();
    const TowerUpgradeData& upgrade = GetTowerUpgradeData(tree);
    // The index picks the upgrade item: 0 for attack speed, 1 for attack, 2 for health or range, 3
    // for critical chance and 4 for critical damage.
    auto item = [&](int index) { return PlayerView::Current().GetTowerUpgradeItemLevel(tree, index); };

    // Copies only the stats that every fighter has; what else the record holds, such as ignoreDef,
    // is not part of the totals.
    UnitStats total = *this;
    if (tower == TowerType::Dragon) return total;  // no upgrade reaches it

    const float faster =
        StatsUtils::GetAttackSpeedIncreasePercent(upgrade.GetAttackSpeedPercent(levelUpgrade, item(0)));
    // A record with 2 seconds between blows and a gain of 0.25 comes to 2 - 2 * 0.25 = 1.5
    // seconds, which is then clamped.
    total.attackTime = StatsUtils::ClampAttackTime(attackTime - attackTime * faster);
    const float attack = upgrade.GetAttack(levelUpgrade, item(1));
    // Barracks fight through their soldiers, so the attack goes to melee damage and item 2 to
    // health. The other towers shoot: theirs go to ranged damage and range.
    if (tower == TowerType::Barrack) {
        total.maxDamage += attack, total.minDamage += attack;
        total.health += upgrade.GetHp(levelUpgrade, item(2));
    } else {
        total.maxRangedDamage += attack, total.minRangedDamage += attack;
        total.attackRange += upgrade.GetRange(levelUpgrade, item(2));
    }
    total.critChance += upgrade.GetCritChancePercent(levelUpgrade, item(3));
    total.critDamage += upgrade.GetCritDamagePercent(levelUpgrade, item(4));
    return total;
}

// Only the purple tree lowers prices; the first argument, which callers fill with the other tree's
// level, is ignored.
float BaseTowerData::GetCostReducedPercent(int, int levelUpgradeStarPurple) const {
    const UpgradeType tree = GetUpgradeType();
    return GetTowerUpgradePurpleData(tree).GetCostReducePercent(
        levelUpgradeStarPurple, PlayerView::Current().GetTowerUpgradePurpleItemLevel(tree, 2));
}

// The fraction is cut off: a cost of 70 with a saving of 0.25 is 52.5, so the player pays 52.
int BaseTowerData::GetTotalCost(int, int levelUpgrade, int levelUpgradeStarPurple) const {
    const float rest = 1 - GetCostReducedPercent(levelUpgrade, levelUpgradeStarPurple);
    return static_cast<int>(rest * static_cast<float>(cost));
}

int BaseTowerData::GetTotalSellCost(int, int levelUpgrade, int levelUpgradeStarPurple) const {
    const UpgradeType tree = GetUpgradeType();
    // Without purple upgrades, and for dragons, the table's value is paid as it is.
    if (levelUpgradeStarPurple < 1 || tree == UpgradeType::Dragon) return sellCost;
    const float refund = GetTowerUpgradePurpleData(tree).GetGoldRefundPercent(
        levelUpgradeStarPurple, PlayerView::Current().GetTowerUpgradePurpleItemLevel(tree, 0));
    // The table's value is a fixed part of the price; the upgrade pays another part of it back.
    const float rest = 1 - GetCostReducedPercent(levelUpgrade, levelUpgradeStarPurple);
    // Dividing by the ratio leads from the table's value back to the full price. Were the ratio
    // 0.5, a sellCost of 50 with a saving of 0.25 would make a price of 75, and a refund of 0.75
    // would pay 56.25, rounded down to 56.
    const float price = rest * static_cast<float>(sellCost) / ConfigStatics::RATIO_SELL_COST;
    return static_cast<int>(std::floor(price * refund));
}

// The second value is 0 for everything but damage, where the pair is the lowest and the highest.
std::pair<float, float> BaseTowerData::GetValueStat(StatType type, bool isMeleeAttack) const {
    const bool hasTroops = GetTowerType() == TowerType::Barrack || GetTowerType() == TowerType::Dragon;
    switch (type) {
        case StatType::HEALTH:
            return {health, 0};
        case StatType::MOVE_SPEED:
            return {moveSpeed, 0};
        case StatType::ATTACK_SPEED:  // blows a second
            // 0.5 seconds between blows are shown as 2 blows a second. A unit without an attack
            // time shows 0, which also avoids dividing by zero.
            return {attackTime > 0 ? 1 / attackTime : 0, 0};
        case StatType::ARMOR:
            return {armor, 0};
        case StatType::RESISTANCE:
            return {resistance, 0};
        case StatType::DAMAGE:
            return isMeleeAttack ? std::pair(minDamage, maxDamage)
                                 : std::pair(minRangedDamage, maxRangedDamage);
        case StatType::CRIT_RATE:
            return {critChance, 0};
        case StatType::CRIT_DAMAGE:
            return {critDamage, 0};
        case StatType::ATTACK_RANGE:
            return {attackRange, 0};
        case StatType::HP_REGEN:
            return {hpRegen, 0};
        case StatType::IGNORE_DEF:
            return {ignoreDef, 0};
        case StatType::IGNORE_MAGIC_RES:
            return {ignoreRes, 0};
        case StatType::LIFE_STEAL:
            return {hasTroops ? lifeSteal : 0, 0};
        case StatType::TIME_RESPAWN:
            return {hasTroops ? timeTrainNewSoldier : 0, 0};
        default:
            return {0, 0};
    }
}

// Handles the two stats that only the tower's record has and leaves the others to the base. The
// respawn time goes down, as shorter is better.
void BaseTowerData::EnhanceStats(const EnhanceUnitData& enhancement) {
    if (enhancement.statsUnitEnum == StatType::TIME_RESPAWN)
        timeTrainNewSoldier -= enhancement.GetValueEnhance(timeTrainNewSoldier);
    else if (enhancement.statsUnitEnum == StatType::LIFE_STEAL)
        lifeSteal += enhancement.GetValueEnhance(lifeSteal);
    else
        BaseUnitData::EnhanceStats(enhancement);
}

TableKind GetTowerDataType(TowerType tower) {
    static constexpr TableKind kKinds[] = {TableKind::Archer, TableKind::Barrack, TableKind::Mage,
                                           TableKind::Golem, TableKind::Dragon};
    // The list is indexed by the number of the tower type, so its order has to follow the enum. A
    // negative type turns into a huge index and gives None like any other unknown one.
    auto index = static_cast<size_t>(tower);
    return index < std::size(kKinds) ? kKinds[index] : TableKind::None;
}

void SilverKnightSupportData::Describe(Type<SilverKnightSupportData>& t) {
    t.Base<BaseUnitData>();
    t.Field(Column::TIME_TRAIN_SOLDIER, &SilverKnightSupportData::timeReborn);
}
void SilverKnightSupportData::ParseData(const CsvRow& row) {
    // Rows without a training time carry the knight's id under another name, so it is fetched from
    // there.
    if (!row.Find(Column::TIME_TRAIN_SOLDIER)) row.Read("soldier_id", id);
}

// The copy keeps the two pointers without owning what they point to, so both tables must outlive
// it. This record stays unchanged.
MinionData MinionData::ApplyUpgradeData(const TowerUpgradeData* table, const UpgradeStarPurpleData* purple,
                                        int level, int levelPurple) const {
    MinionData copy = *this;
    copy.upgrade = table;
    copy.upgradePurple = purple;
    copy.levelUpgrade = level;
    copy.levelUpgradePurple = levelPurple;
    return copy;
}
void MinionData::Describe(Type<MinionData>& t) {
    t.Base<BaseUnitData>();
    t.Field("explosion_region", &MinionData::explosionRegion);
    t.Field("explosion_damage", &MinionData::explosionDamage);
    t.Field("explosion_damage_type", &MinionData::explosionDamageType);
    t.Field("ignite_damage", &MinionData::igniteDamage).Percent();
    t.Field(Column::IGNITE_TIME, &MinionData::igniteTime);
}
void BurstingPlantData::Describe(Type<BurstingPlantData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::DAMAGE, &BurstingPlantData::damage);
    t.Field(Column::DAMAGE_TYPE, &BurstingPlantData::damageType);
    t.Field(Column::STUN_TIME, &BurstingPlantData::stunTime);
    t.Field(Column::REGION, &BurstingPlantData::region);
    t.Field(Column::COOLDOWN, &BurstingPlantData::cooldown);
}
// The two slowdowns are marked as percents, while the damage is a plain amount for each second.
void PoisonAffectStatData::Describe(Type<PoisonAffectStatData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::REDUCE_MOVE_SPEED_PERCENT, &PoisonAffectStatData::reduceMoveSpeedPercent).Percent();
    t.Field("reduce_attackspeed_percent", &PoisonAffectStatData::reduceAttackSpeedPercent).Percent();
    t.Field(Column::DAMAGE, &PoisonAffectStatData::damagePerSecond);
}
void BleedAffectStatData::Describe(Type<BleedAffectStatData>& t) {
    t.Base<BaseItemData>();
    t.Field("reduce_attack_percent", &BleedAffectStatData::reduceAttackPercent).Percent();
}
