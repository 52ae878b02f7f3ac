/*
 * Reads the god powers and their upgrades, and adds the player's upgrade levels to the powers'
 * numbers. The table kUpgrades ties each pair of power and upgrade type to a column, a unit and
 * the field it changes; reading, applying and describing an upgrade all go through it.
 * ApplyPowerUpUpgrade collects the levels of a power and hands ChangeTableRow a function that
 * applies them to the item. Upgrades mostly add to what the item already holds, so they have to
 * start from the numbers of the table, not from a result of an earlier run.
 */
#include "data/records/power_items.h"

#include "data/names/columns.h"
#include "data/player_changed.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"
#include "data/text/wording.h"

namespace {

using Item = PowerUpItemData;

// What one upgrade of a power does. Jupiter's number of meteors is a whole one and has no `target`.
struct PowerUpgrade {
    std::string_view column;
    // The column has whole percents: ReadTable divides them by 100, and GetDescription multiplies
    // by 100 to show them.
    bool isPercent;
    float Item::*target;
    // It is -1 where a larger value must make the field smaller, as with cooldowns.
    int sign = 1;
};
// The first index is the PowerType, the second the upgrade's type: [1][3] is Glacia's
// "frozen_durations", which adds to `frozenTime`. Both orders must stay in step with the enum and
// the tables.
constexpr PowerUpgrade kUpgrades[5][5] = {
    {{"damages", false, &Item::damage},
     {"numbers", false, nullptr},
     {"cooldowns", false, &Item::cooldown, -1},
     {"ko_percents", true, &Item::killPercent},
     {"damage_per_skills", false, &Item::damageBonusPerKill}},
    {{"damages", false, &Item::damagePerSec},
     {"durations", false, &Item::slowTime},
     {"cooldowns", false, &Item::cooldown, -1},
     {"frozen_durations", false, &Item::frozenTime},
     {"damage_stunning_percents", true, &Item::extraWhileStunned}},
    {{"damages", true, &Item::damagePercent},
     {"attack_speed_percents", true, &Item::attackSpeedPercent},
     {"cooldowns", false, &Item::cooldown, -1},
     {"durations", false, &Item::duration},
     {"ranges", false, &Item::bonusRange}},
    {{"hps", false, &Item::hp},
     {"attack_speed_percents", true, &Item::attackHaste},
     {"life_steal_percents", true, &Item::lifeSteal},
     {"crit_rate_percents", true, &Item::critRate},
     {"attack_per_skills", false, &Item::bonusDamagePerKill}},
    {{"damages", false, &Item::damage},
     {"numbers", false, &Item::number},
     {"cooldowns", false, &Item::cooldown, -1},
     {"double_damage_percents", true, &Item::doubleDamagePercent},
     {"reduce_damage_percents", true, &Item::reduceDamagePercent}},
};

// The columns that each power's table must have, in the order of the powers.
constexpr std::string_view kColumns[] = {
    "num_of_meteor damage area_of_effect explode_radius ignore_resistance damage_percent damage_percent_time "
    "kill_percent",
    "duration duration_stun slow_percent frozen_time area_of_effect damage_per_sec",
    "area_of_effect duration damage_percent attack_speed_percent",
    "time_expire",
    "range damage delay_time number",
};

}  // namespace

void PowerUpItemData::Describe(Type<PowerUpItemData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::COOLDOWN, &Item::cooldown);
    t.Field("num_of_meteor", &Item::numOfMeteor);
    t.Field(Column::DAMAGE, &Item::damage);
    t.Field("area_of_effect", &Item::areaOfEffect);
    t.Field("explode_radius", &Item::radius);
    t.Field("ignore_resistance", &Item::ignoreResistance);
    t.Field(Column::damage_percent, &Item::damagePercent).Percent();
    t.Field("damage_percent_time", &Item::damagePercentTime);
    t.Field("kill_percent", &Item::killPercent).Percent();
    t.Field(Column::DURATION, &Item::slowTime);  // Glacia's; the same column is Sol's duration
    t.Field(Column::DURATION, &Item::duration);
    t.Field("duration_stun", &Item::slowTimeStun);
    // Kept in whole percents, unlike the fields marked Percent(); GetDetails therefore shows it
    // without the factor 100.
    t.Field(Column::SLOW_PERCENT, &Item::slowPercent);
    t.Field("frozen_time", &Item::frozenTime);
    t.Field("damage_per_sec", &Item::damagePerSec);
    t.Field(Column::ATTACK_SPEED_PERCENT, &Item::attackSpeedPercent).Percent();
    t.Field("stun_ratio", &Item::stunRatio).Percent();
    t.Field("time_stun", &Item::stunTime);
    t.Field(Column::REDUCE_TIME, &Item::reduceCooldown);
    t.Field(Column::LIFE_STEAL, &Item::lifeSteal).Percent();
    t.Field(Column::TIME_EXPIRE, &Item::timeExpire);
    t.Field(Column::RANGE, &Item::range);
    t.Field("delay_time", &Item::delayTime);
    t.Field(Column::number, &Item::number);
}

void PowerUpItemData::ParseData(const CsvRow& row) {
    // `id` picks the list of columns, so it must be set before this runs. Ids without a list are
    // not checked.
    if (id < 0 || id >= static_cast<int>(std::size(kColumns))) return;
    for (std::string_view column : Words(kColumns[id]))
        if (!row.Find(column)) row.Fault(column, "is missing");
}

std::string PowerUpItemData::MyName() const { return LocalizeUtils::GetPowerUpName(id); }

std::vector<std::string> PowerUpItemData::GetDetails() const {
    // The order of the values is that of the places in the description. Parts such as
    // `killPercent` are turned back into percents, 0.05 into 5; a power without a case, such as
    // Asura, gets an empty list.
    std::vector<float> values;
    switch (GetPowerType()) {
        case PowerType::Jupiter:
            values = {static_cast<float>(numOfMeteor), damage, killPercent * 100};
            break;
        case PowerType::Glacia:
            values = {damagePerSec, slowPercent, slowTime};
            break;
        case PowerType::Sol:
            values = {damagePercent * 100, attackSpeedPercent * 100, duration};
            break;
        case PowerType::Nyx:
            values = {damage};
            break;
        default:
            break;
    }
    std::vector<std::string> texts;
    for (float value : values) texts.push_back(Wording::Number(value));
    return texts;
}

std::vector<PowerUpUpgradeData> PowerUpUpgradeData::ReadTable(const CsvTable& table, PowerType power) {
    std::vector<PowerUpUpgradeData> upgrades;
    for (size_t i = 0; i < table.Count(); ++i) {
        CsvRow row = table[i];
        // The record is added before its row is checked, so a faulty row still takes its place and
        // the upgrades after it keep their index.
        PowerUpUpgradeData& upgrade = upgrades.emplace_back();
        upgrade.power = power;
        if (!row.Read(Column::type, upgrade.type) || upgrade.type < 0 || upgrade.type > 4) {
            row.Fault(Column::type, "is no upgrade from 0 to 4");
            // ApplyUpgrade skips a negative type, which also keeps it from being used as an index
            // into kUpgrades.
            upgrade.type = -1;
            continue;
        }
        // `power` is used as an index unchecked, so the caller must pass one of the five powers
        // and not None.
        const PowerUpgrade& rule = kUpgrades[static_cast<size_t>(power)][upgrade.type];
        if (!row.Read(rule.column, upgrade.values)) row.Fault(rule.column, "is missing");
        if (rule.isPercent)
            for (float& value : upgrade.values) value /= 100;
        // This upgrade has two numbers for each level; for the others `times` stays empty.
        if (power == PowerType::Nyx && upgrade.type == 4) row.Read("reduce_damage_times", upgrade.times);
    }
    return upgrades;
}

void PowerUpUpgradeData::ApplyUpgrade(PowerUpItemData& baseData, int level) const {
    if (level < 1 || type < 0) return;
    const PowerUpgrade& rule = kUpgrades[static_cast<size_t>(power)][type];
    const float value = ValueAt(values, level);
    if (!rule.target)
        baseData.numOfMeteor += static_cast<int>(value);
    else if (rule.target == &Item::bonusDamagePerKill)  // this one replaces the lower level's
        baseData.bonusDamagePerKill = value;
    else
        baseData.*rule.target += static_cast<float>(rule.sign) * value;
    baseData.reduceTime += ValueAt(times, level);
}

std::string PowerUpUpgradeData::GetDescription(int index, int level, std::string_view plainText) const {
    // An index outside the five upgrades gets its text without any value.
    if (index < 0 || index > 4) return DescribeUpgrade(plainText, level, {});
    // `shown` keeps a pointer to this list, so it has to be an object that lasts, not a temporary
    // one.
    static const LevelValues none;
    // This record knows the values of its own type alone; for another index the empty list is
    // used, though the unit is still that of the index asked for.
    const UpgradeValue shown{index == type ? &values : &none,
                             kUpgrades[static_cast<size_t>(power)][index].isPercent ? 100.0f : 1.0f};
    if (times.empty()) return DescribeUpgrade(plainText, level, {shown});
    return DescribeUpgrade(plainText, level, {shown, {&times, 1}});
}

static TableKind UpgradesOf(int power) {
    // Relies on the five upgrade tables standing in TableKind one after another, in the order of
    // PowerType: Jupiter's plus 4 must be Nyx's.
    return static_cast<TableKind>(static_cast<int>(TableKind::PowerUpJupiterUpgradeStat) + power);
}

const PowerUpUpgradeData* GetPowerUpUpgradeData(int powerType, int indexItem) {
    // The check comes before UpgradesOf, which would turn any other number into the kind of an
    // unrelated table.
    if (powerType < 0 || powerType > 4) return nullptr;
    return BaseData::Instance().GetTableRow<PowerUpUpgradeData>(UpgradesOf(powerType), indexItem);
}

void ApplyPowerUpUpgrade() {
    BaseData& data = BaseData::Instance();
    // A shorter item table ends the loop early, so no row is asked for that does not exist.
    for (int power = 0; power < std::min(5, data.CountTableRows(TableKind::Item)); ++power) {
        const auto& upgrades = data.GetTableRows<PowerUpUpgradeData>(UpgradesOf(power));
        const auto level = [power](size_t upgrade) {
            return PlayerView::Current().GetPowerUpItemLevel(power, static_cast<int>(upgrade));
        };
        int64_t state = 0;
        // Packs the levels into one number, two decimal digits each: levels 1, 0, 3, 0, 2 give
        // 100030002. Different levels give different numbers as long as each is from 0 to 99. Five
        // of them can need ten digits, more than an int holds.
        for (size_t i = 0; i < upgrades.size(); ++i) state = state * 100 + level(i);
        data.ChangeTableRow<TableKind::Item>(power, state, [&](PowerUpItemData& item) {
            // The same levels must be used here as in `state`, or the number would not stand for
            // what the item became.
            for (size_t i = 0; i < upgrades.size(); ++i) upgrades[i]->ApplyUpgrade(item, level(i));
        });
    }
}
ON_PLAYER_CHANGED(PowerItems, ApplyPowerUpUpgrade);

static double SecondsOfAsura() {
    const auto* asura = BaseData::Instance().GetTableRow<TableKind::Item>(static_cast<int>(PowerType::Asura));
    // No entry of kUpgrades changes `timeExpire`, so this figure does not depend on the player's
    // levels. It is 0 when the item table has no such row.
    return asura ? asura->timeExpire : 0;
}
TEXT_VALUE(asura_seconds, SecondsOfAsura());
