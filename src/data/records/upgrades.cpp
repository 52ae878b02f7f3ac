/*
 * Turns the upgrade tables into numbers for the game and sentences for the player. The getters
 * check whether the tree's level has opened an upgrade and then look up the bought level through
 * ValueAt, while the GetDescription methods pick the lists that fit the kind and let
 * DescribeUpgrade fill the text. Which kind a record belongs to is stored nowhere; it is told by
 * which lists are filled. The last part reads the hammer enhancements and finds the table that
 * belongs to a tower and stage.
 */
#include "data/records/upgrades.h"

#include "data/names/columns.h"
#include "data/text/text_value.h"
#include "data/text/wording.h"
#include "engine/core/format.h"

// Level 1 reads entry 0, and with five entries level 7 gives min(7, 5) - 1 = 4, the last. The test
// for levels below 1 has to come before the cast, since a negative level would become a huge
// size_t and yield the last entry. The test for an empty list keeps size() - 1 from wrapping
// round.
float ValueAt(const LevelValues& values, int level) {
    if (level < 1 || values.empty()) return 0;
    return values[std::min(static_cast<size_t>(level), values.size()) - 1];
}

// Stricter than ValueAt: a level beyond a list is logged and gives an empty text instead of
// repeating the last entry. The lists are only pointed to, so they must outlive the call; the
// callers pass members of the record.
std::string DescribeUpgrade(std::string_view plainText, int itemLevel,
                            std::initializer_list<UpgradeValue> values) {
    // Level 0, an upgrade not yet bought, is described with the numbers of level 1: max(0 - 1, 0)
    // = 0.
    const auto place = static_cast<size_t>(std::max(itemLevel - 1, 0));
    std::vector<FormatValue> shown;
    for (const UpgradeValue& value : values) {
        if (place >= value.values->size()) {
            Log::Error("an upgrade has no level " + std::to_string(itemLevel) + " to describe");
            return "";
        }
        // A share of 0.05 with factor 100 is shown as 5. The order of `values` is kept, so it has
        // to match the places in the text.
        shown.push_back((*value.values)[place] * value.factor);
    }
    auto text = Wording::Fill(plainText, shown);
    if (!text) Log::Error("\"" + std::string(plainText) + "\" asks for more values than its upgrade has");
    return text.value_or("");
}

// Of two lists that stand at the same place, the one that this kind has.
static const LevelValues& Either(const LevelValues& one, const LevelValues& other) {
    // Returns a reference to one of its arguments, so callers may take its address. When both are
    // empty the result is `other`, and DescribeUpgrade then logs the level as not there.
    return one.empty() ? other : one;
}

// Defines a getter that gives 0 until the tree has reached `openFrom`. GetRange opens at 3: tree
// level 2 gives 0 whatever was bought, tree level 3 with item level 4 gives ranges[3]. A list that
// this kind does not have is empty and also gives 0, so callers may ask for an effect without
// knowing the kind.
#define UPGRADE_VALUE(Record, Getter, values, openFrom)                  \
    float Record::Getter(int levelUpgrade, int itemLevel) const {        \
        return levelUpgrade < openFrom ? 0 : ValueAt(values, itemLevel); \
    }

// Lists that share a place open at the same tree level, such as ranges, hps and healths at 3. The
// number is one more than the place's index in GetDescription.
UPGRADE_VALUE(TowerUpgradeData, GetAttackSpeedPercent, attackSpeedShares, 1)
UPGRADE_VALUE(TowerUpgradeData, GetAttack, attacks, 2)
UPGRADE_VALUE(TowerUpgradeData, GetRange, ranges, 3)
UPGRADE_VALUE(TowerUpgradeData, GetHp, hps, 3)
UPGRADE_VALUE(TowerUpgradeData, GetHealth, healths, 3)
UPGRADE_VALUE(TowerUpgradeData, GetCritChancePercent, critChanceShares, 4)
UPGRADE_VALUE(TowerUpgradeData, GetArmor, armors, 4)
UPGRADE_VALUE(TowerUpgradeData, GetCritDamagePercent, critDamageShares, 5)
UPGRADE_VALUE(TowerUpgradeData, GetResistance, resistances, 5)

void TowerUpgradeData::Describe(Type<TowerUpgradeData>& t) {
    // The lists marked Percent are the ones that GetDescription shows with factor 100; the two
    // have to be changed together, or the player reads a number a hundred times off.
    t.Base<BaseItemData>();
    t.Field("attack_speed_percents", &TowerUpgradeData::attackSpeedShares).Percent();
    t.Field("attacks", &TowerUpgradeData::attacks);
    t.Field("ranges", &TowerUpgradeData::ranges);
    t.Field("hps", &TowerUpgradeData::hps);
    t.Field("healths", &TowerUpgradeData::healths);
    t.Field("crit_change_percents", &TowerUpgradeData::critChanceShares).Percent();
    t.Field("armors", &TowerUpgradeData::armors);
    t.Field("crit_damage_percents", &TowerUpgradeData::critDamageShares).Percent();
    t.Field("resistances", &TowerUpgradeData::resistances);
}

// `index` counts the five upgrades from 0. The tree's level is not asked for, so an upgrade that
// is still closed can be described too.
std::string TowerUpgradeData::GetDescription(int index, int itemLevel, std::string_view plainText) const {
    // Only heroes have armors, so this one list decides for both the fourth and the fifth upgrade.
    const bool isHero = !armors.empty();
    switch (index) {
        case 0:
            return DescribeUpgrade(plainText, itemLevel, {{&attackSpeedShares, 100}});
        case 1:
            return DescribeUpgrade(plainText, itemLevel, {{&attacks, 1}});
        case 2:
            // The inner call settles hps against healths, the outer one prefers ranges. For
            // barracks, ranges is empty and hps is filled, so hps is shown.
            return DescribeUpgrade(plainText, itemLevel, {{&Either(ranges, Either(hps, healths)), 1}});
        case 3:
            return DescribeUpgrade(
                plainText, itemLevel,
                {isHero ? UpgradeValue{&armors, 1} : UpgradeValue{&critChanceShares, 100}});
        case 4:
            return DescribeUpgrade(
                plainText, itemLevel,
                {isHero ? UpgradeValue{&resistances, 1} : UpgradeValue{&critDamageShares, 100}});
        default:
            // An index outside the five gives the text back with its places unfilled.
            return std::string(plainText);
    }
}

UPGRADE_VALUE(UpgradeStarPurpleData, GetGoldRefundPercent, goldRefundShares, 1)
UPGRADE_VALUE(UpgradeStarPurpleData, GetIncreaseMoveSpeedPercent, increaseMoveSpeedShares, 1)
UPGRADE_VALUE(UpgradeStarPurpleData, GetIgnoreArmorResistancePercent, ignoreArmorResistanceShares, 2)
UPGRADE_VALUE(UpgradeStarPurpleData, GetCostReducePercent, costReduceShares, 3)
UPGRADE_VALUE(UpgradeStarPurpleData, GetTimeReviveReduce, timeReviveReduces, 3)
UPGRADE_VALUE(UpgradeStarPurpleData, GetIncreaseDamagePerActive, increaseDamagePerActives, 4)
UPGRADE_VALUE(UpgradeStarPurpleData, GetKillIncreaseAttackSpeedPercent, killIncreaseAttackSpeedShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetKillIncreaseAttackSpeedTime, killIncreaseAttackSpeedTimes, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetDieIncreaseDamageHpPercent, dieIncreaseDamageHpShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetMeteorRatePercent, meteorRateShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetMeteorDamage, meteorDamages, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetMeteorResistancePercent, meteorResistanceShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetMeteorRange, meteorRanges, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetHealthPercent, healthShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetMagicDamage, magicDamages, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetMagicDamagePoint, magicDamagePoints, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetRatePercent, rateShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetPureDamageRatePercent, pureDamageRateShares, 5)
UPGRADE_VALUE(UpgradeStarPurpleData, GetPureDamagePercent, pureDamageShares, 5)
#undef UPGRADE_VALUE

void UpgradeStarPurpleData::Describe(Type<UpgradeStarPurpleData>& t) {
    using Own = UpgradeStarPurpleData;
    // As with the towers, Percent here goes with factor 100 in the description. This record has no
    // base whose fields would need describing first.
    t.Field("gold_refund_percents", &Own::goldRefundShares).Percent();
    t.Field("increase_move_speed_percents", &Own::increaseMoveSpeedShares).Percent();
    t.Field("ignore_armor_resistance_percents", &Own::ignoreArmorResistanceShares).Percent();
    t.Field("cost_reduce_percents", &Own::costReduceShares).Percent();
    t.Field("time_revive_reduces", &Own::timeReviveReduces);
    t.Field("increase_damage_per_actives", &Own::increaseDamagePerActives);
    t.Field("kill_increase_attack_speed_percents", &Own::killIncreaseAttackSpeedShares).Percent();
    t.Field("kill_increase_attack_speed_times", &Own::killIncreaseAttackSpeedTimes);
    t.Field("die_increase_damage_hp_percents", &Own::dieIncreaseDamageHpShares).Percent();
    t.Field("meteor_rate_percents", &Own::meteorRateShares).Percent();
    t.Field("meteor_damages", &Own::meteorDamages);
    t.Field("meteor_resistance_percents", &Own::meteorResistanceShares).Percent();
    t.Field("meteor_ranges", &Own::meteorRanges);
    t.Field("health_percents", &Own::healthShares).Percent();
    t.Field("magic_damages", &Own::magicDamages);
    t.Field("magic_damage_points", &Own::magicDamagePoints);
    t.Field("rate_percents", &Own::rateShares).Percent();
    t.Field("pure_damage_rate_percents", &Own::pureDamageRateShares).Percent();
    t.Field("pure_damage_percents", &Own::pureDamageShares).Percent();
}

std::string UpgradeStarPurpleData::GetDescription(int index, int itemLevel,
                                                  std::string_view plainText) const {
    // The revive time is reduced for heroes only, so its list marks them, as armors does in the
    // other tree.
    const bool isHero = !timeReviveReduces.empty();
    switch (index) {
        case 0:
            return DescribeUpgrade(plainText, itemLevel,
                                   {{&Either(goldRefundShares, increaseMoveSpeedShares), 100}});
        case 1:
            return DescribeUpgrade(plainText, itemLevel, {{&ignoreArmorResistanceShares, 100}});
        case 2:
            return DescribeUpgrade(
                plainText, itemLevel,
                {isHero ? UpgradeValue{&timeReviveReduces, 1} : UpgradeValue{&costReduceShares, 100}});
        case 3:
            return DescribeUpgrade(plainText, itemLevel, {{&increaseDamagePerActives, 1}});
        case 4:
            // The fifth upgrade is told apart by exclusion, so the order counts: heroes first,
            // then golems by meteorDamages, then mages by magicDamages.
            if (isHero)
                return DescribeUpgrade(plainText, itemLevel,
                                       {{&pureDamageRateShares, 100}, {&pureDamageShares, 100}});
            // A rate of 0.2, damage of 50 and resistance share of 0.1 are shown as 20, 50 and 10.
            // meteorRanges has a getter but no place in the text.
            if (!meteorDamages.empty())
                return DescribeUpgrade(
                    plainText, itemLevel,
                    {{&meteorRateShares, 100}, {&meteorDamages, 1}, {&meteorResistanceShares, 100}});
            if (!magicDamages.empty())
                return DescribeUpgrade(plainText, itemLevel,
                                       {{&rateShares, 100}, {&magicDamages, 1}, {&magicDamagePoints, 1}});
            // What is left are archers and barracks, and Either takes whichever list is filled.
            // The archers' effect time is not passed to the text.
            return DescribeUpgrade(
                plainText, itemLevel,
                {{&Either(killIncreaseAttackSpeedShares, dieIncreaseDamageHpShares), 100}});
        default:
            return std::string(plainText);
    }
}

// The enum's number is used directly as the row's position, so the table's rows must stand in the
// order of UpgradeType.
template <TableKind Kind>
static const TableRow<Kind>& UpgradeOf(UpgradeType tree) {
    // Static because a reference to it is returned. Its lists are empty, so every getter of it
    // gives 0.
    static const TableRow<Kind> none;
    const auto& all = BaseData::Instance().GetTableRows<Kind>();
    // A negative value turns into a huge index here, so the one comparison below covers both ends.
    auto index = static_cast<size_t>(tree);
    return index < all.size() ? *all[index] : none;
}
const TowerUpgradeData& GetTowerUpgradeData(UpgradeType tree) {
    return UpgradeOf<TableKind::TowerUpgrade>(tree);
}
const UpgradeStarPurpleData& GetTowerUpgradePurpleData(UpgradeType tree) {
    return UpgradeOf<TableKind::UpgradeStarPurple>(tree);
}

std::optional<int> UpgradeItemData::GetDataFromIndex(int index) const {
    if (index < 0 || index >= std::ssize(stars)) return std::nullopt;
    return stars[static_cast<size_t>(index)];
}
// Tries five columns, numbered 0 to 4 after the prefix, and appends those that can be read. A row
// with three stars makes a list of three, beyond which GetDataFromIndex gives nothing and
// GetStarFromIndex gives 0.
void UpgradeItemData::ParseData(const CsvRow& row) {
    for (int level = 0; level < 5; ++level)
        if (int star = 0; row.Read(std::string(Column::level_) + std::to_string(level), star))
            stars.push_back(star);
}

void EnhanceUnitData::Describe(Type<EnhanceUnitData>& t) {
    t.Field(Column::LEVEL, &EnhanceUnitData::level).Lenient();
    t.Field(Column::value, &EnhanceUnitData::enhanceValue).Required();
    t.Field(Column::BRONZE, &EnhanceUnitData::quantityBronzeHammer).Lenient();
    t.Field(Column::SILVER, &EnhanceUnitData::quantitySilverHammer).Lenient();
    t.Field(Column::GOLD, &EnhanceUnitData::quantityGoldHammer).Lenient();
}
void EnhanceUnitData::ParseData(const CsvRow& row) {
    // Maps the names used in the table to stats. Some differ: ATTACK raises DAMAGE, and
    // TIME_TRAIN_SOLDIER acts on TIME_RESPAWN.
    static constexpr std::pair<std::string_view, StatType> kStats[] = {
        {Column::LIFE_STEAL, StatType::LIFE_STEAL},   {Column::ATTACK_SPEED, StatType::ATTACK_SPEED},
        {Column::CRIT_DAMAGE, StatType::CRIT_DAMAGE}, {Column::CRIT_RATE, StatType::CRIT_RATE},
        {Column::ATTACK, StatType::DAMAGE},           {Column::TIME_TRAIN_SOLDIER, StatType::TIME_RESPAWN},
        {Column::IGNORE_DEF, StatType::IGNORE_DEF},   {Column::IGNORE_M_RES, StatType::IGNORE_MAGIC_RES},
        {Column::HEALTH, StatType::HEALTH},           {Column::ARMOR, StatType::ARMOR},
        {Column::RESISTANCE, StatType::RESISTANCE},   {Column::ATK_RANGE, StatType::ATTACK_RANGE},
    };
    auto name = row.Find(Column::STATS_GAIN);
    for (const auto& [column, stat] : kStats)
        if (name == column) statsUnitEnum = stat;
    // NONE is the default, so it remains only when the name matched no entry above; a new stat in
    // the table needs an entry there.
    if (statsUnitEnum == StatType::NONE)
        row.Fault(Column::STATS_GAIN, "Stat Enhance tower hasn't update logical!!!");

    float ratio = 0;
    if (!row.Read(Column::RATIO, ratio)) row.Fault(Column::RATIO, "is missing");
    // Adds to what the value column has put in enhanceValue, so the described fields must be read
    // before this. Value 0 with ratio 15 gives 0.15 and isPercent, and GetValueEnhance(200) is
    // then 30; value 12 with ratio 0 stays a flat 12. A row should fill only one of the two, as
    // the sum is treated wholly as a share once the ratio is above 0.
    enhanceValue += ratio / 100;
    isPercent = ratio > 0;
}

// kFirst is indexed by the tower's number and must keep the order of TowerType.
TableKind GetEnhanceType(TowerType tower, int stage) {
    static constexpr TableKind kFirst[] = {TableKind::EnhanceArcher1, TableKind::EnhanceBarrack1,
                                           TableKind::EnhanceMage1, TableKind::EnhanceGolem1,
                                           TableKind::EnhanceDragon1};
    auto index = static_cast<size_t>(tower);
    // Without the stage test the remainder below would wrap: stage 6 would give 11 % 6 = 5, the
    // table of stage 0.
    if (index >= std::size(kFirst) || stage < 0 || stage > 5) return TableKind::None;
    // Stage 1 adds 0, stage 5 adds 4 and stage 0 adds 5. This needs the six kinds of each tower to
    // be neighbours in TableKind, with that of stage 0 last.
    return static_cast<TableKind>(static_cast<int>(kFirst[index]) + (stage + 5) % 6);  // 1 to 5, then 0
}
// Archers are served by the default, as is a value outside the enum; unlike GetEnhanceType, this
// does not answer None.
TableKind GetEnhanceMasterType(TowerType tower) {
    switch (tower) {
        case TowerType::Barrack:
            return TableKind::EnhanceMasterBarrack;
        case TowerType::Mage:
            return TableKind::EnhanceMasterMage;
        case TowerType::Golem:
            return TableKind::EnhanceMasterGolem;
        case TowerType::Dragon:
            return TableKind::EnhanceMasterDragon;
        default:
            return TableKind::EnhanceMasterArcher;
    }
}

// The first level that asks for such a hammer, alike for all towers.
static int FirstLevel(int EnhanceUnitData::*hammers) {
    // The archers' table of stage 0 stands in for those of all towers, so it must ask for silver
    // and gold at the same levels as the others.
    const auto& levels =
        BaseData::Instance().GetTableRows<EnhanceUnitData>(GetEnhanceType(TowerType::Archer, 0));
    // Takes the first match in table order, which is the lowest level only while the rows ascend.
    // When no row asks for the hammer the answer is 0.
    auto first = std::find_if(levels.begin(), levels.end(), [&](auto* row) { return row->*hammers > 0; });
    return first == levels.end() ? 0 : (*first)->level;
}
TEXT_VALUE(silver_hammer_level, FirstLevel(&EnhanceUnitData::quantitySilverHammer));
TEXT_VALUE(gold_hammer_level, FirstLevel(&EnhanceUnitData::quantityGoldHammer));
