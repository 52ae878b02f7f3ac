/*
 * Works out what runes are worth: their stats, set bonuses, prices, texts and random kinds. The
 * table kKinds, indexed by rune id, says which column a rune reads and which stats it and its set
 * change, while the amounts come from the data tables. CalculateRuneStats and
 * CalculateRuneSetStats go through the worn runes and let Equip and AddSetBonus write into a fresh
 * layer by way of Add. Both measure against the hero's base stats, so no rune builds on the bonus
 * of another.
 */
#include "data/records/runes.h"

#include "data/build_settings.h"
#include "data/formulas/random_utils.h"
#include "data/names/columns.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"

namespace {

using Stat = StatValueType;

// What one step of a set adds: a part of the hero's own stat, or the value as it is.
struct SetStep {
    Stat stat;
    // True multiplies the value by the hero's base stat, false adds it unchanged.
    bool isPart;
};
struct RuneKind {
    std::string_view name;
    // With star 3, "damage_" becomes the column "damage_3".
    std::string_view column;  // followed by the star
    // The column has whole percents, which ParseData divides by 100.
    bool isPercent;
    Stat stat;
    // The steps for two, three and four equal runes, in this order.
    SetStep set[3];
};
// The position is the rune's id, so entries must not be moved. KindOf has the last index, 13,
// written out and must change along with the length of this table.
constexpr RuneKind kKinds[] = {
    {"RunePowerItemData",
     "damage_",
     false,
     Stat::ATTACK_DAMAGE,
     {{Stat::ATTACK_DAMAGE, true}, {Stat::ATTACK_SPEED, true}, {Stat::CRIT_DAMAGE, false}}},
    {"RuneGuardItemData",
     "armor_",
     false,
     Stat::DEFENSE,
     {{Stat::DEFENSE, true}, {Stat::HP, true}, {Stat::RESISTANCE, true}}},
    {"RuneEndureItemData",
     "resistance_",
     false,
     Stat::RESISTANCE,
     {{Stat::RESISTANCE, true}, {Stat::HP, true}, {Stat::DEFENSE, true}}},
    {"RuneVitalityItemData",
     "health_",
     false,
     Stat::HP,
     {{Stat::HP, true}, {Stat::HP_REGEN, true}, {Stat::RESPAWN_TIME, false}}},
    {"RuneViolentItemData",
     "attack_speed_",
     true,
     Stat::ATTACK_SPEED,
     {{Stat::ATTACK_SPEED, true}, {Stat::CRIT_RATE, false}, {Stat::ATTACK_DAMAGE, true}}},
    {"RuneFatalItemData",
     "crit_chance_",
     true,
     Stat::CRIT_RATE,
     {{Stat::CRIT_RATE, false}, {Stat::LIFE_STEAL, false}, {Stat::HP, true}}},
    {"RuneRageItemData",
     "crit_damage_",
     true,
     Stat::CRIT_DAMAGE,
     {{Stat::CRIT_DAMAGE, false}, {Stat::LIFE_STEAL, false}, {Stat::HP, true}}},
    {"RuneLifeItemData",
     "life_steal_",
     true,
     Stat::LIFE_STEAL,
     {{Stat::LIFE_STEAL, false}, {Stat::ATTACK_DAMAGE, true}, {Stat::ATTACK_SPEED, true}}},
    {"RuneImmortalityItemData",
     "time_respawn_",
     false,
     Stat::RESPAWN_TIME,
     {{Stat::RESPAWN_TIME, false}, {Stat::HP_REGEN, true}, {Stat::HP, true}}},
    {"RuneCooldownItemData",
     "cooldown_",
     true,
     Stat::SKILL_COOLDOWN,
     {{Stat::SKILL_COOLDOWN, false}, {Stat::DEFENSE, true}, {Stat::RESISTANCE, true}}},
    {"RuneOfAsuraItemData",
     "damage_",
     false,
     Stat::BONUS_FROM_PASSIVE,
     {{Stat::CRIT_RATE, false}, {Stat::CRIT_DAMAGE, false}, {Stat::ATTACK_DAMAGE, true}}},
    {"RuneOfJupiterItemData",
     "damage_ratio_",
     false,
     Stat::BONUS_FROM_PASSIVE,
     {{Stat::ATTACK_DAMAGE, true}, {Stat::ATTACK_SPEED, true}, {Stat::SKILL_COOLDOWN, false}}},
    {"RuneOfSolItemData",
     "damage_",
     false,
     Stat::BONUS_FROM_PASSIVE,
     {{Stat::HP, true}, {Stat::SKILL_COOLDOWN, false}, {Stat::RESPAWN_TIME, false}}},
    {"RuneOfNyxItemData",
     "hp_ratio_",
     false,
     Stat::BONUS_FROM_PASSIVE,
     {{Stat::LIFE_STEAL, false}, {Stat::ATTACK_DAMAGE, true}, {Stat::SKILL_COOLDOWN, false}}},
};
const RuneKind& KindOf(int id) {
    // Ids outside the table take the nearest entry instead of reading past the end: -1 gives the
    // first, 20 the last.
    return kKinds[std::clamp<size_t>(static_cast<size_t>(std::max(id, 0)), 0, 13)];
}

void Add(Stat stat, bool isPart, float value, const HeroStatsLayer& base, HeroStatsLayer& layer) {
    // With `isPart`, a value of 0.1 on a base armor of 50 adds 5; without it, 0.1 itself is added.
    // The part is taken from `base` and never from `layer`, which already holds other bonuses.
    auto add = [&](float HeroStatsLayer::*member) { layer.*member += isPart ? value * base.*member : value; };
    switch (stat) {
        case Stat::ATTACK_DAMAGE:
            // Melee and ranged damage each grow by a part of their own base, so the distance
            // between least and most grows too.
            add(&HeroStatsLayer::minDamage);
            add(&HeroStatsLayer::maxDamage);
            add(&HeroStatsLayer::minRangedDamage);
            return add(&HeroStatsLayer::maxRangedDamage);
        case Stat::DEFENSE:
            return add(&HeroStatsLayer::armor);
        case Stat::RESISTANCE:
            return add(&HeroStatsLayer::resistance);
        case Stat::HP:
            return add(&HeroStatsLayer::health);
        case Stat::ATTACK_SPEED:
            // Haste is itself a ratio, so the value is added as it is and `isPart` makes no
            // difference.
            layer.attackHaste += value;
            return;
        case Stat::CRIT_RATE:
            return add(&HeroStatsLayer::critChance);
        case Stat::CRIT_DAMAGE:
            return add(&HeroStatsLayer::critDamage);
        case Stat::LIFE_STEAL:
            return add(&HeroStatsLayer::lifeSteal);
        case Stat::HP_REGEN:
            return add(&HeroStatsLayer::hpRegen);
        case Stat::SKILL_COOLDOWN:
            return add(&HeroStatsLayer::cooldownReductionPercent);
        case Stat::RESPAWN_TIME:  // always shorter
            // Subtracted, so the layer holds a negative number: a part of 0.1 of 20 seconds lowers
            // it by 2.
            layer.respawnTime -= isPart ? value * base.respawnTime : value;
            return;
        default:
            // Runes with BONUS_FROM_PASSIVE end here and leave the layer as it was; their set
            // steps name other stats and still count.
            return;  // the battle's passives
    }
}

template <class T>
const T* RowAt(const std::shared_ptr<const std::vector<T>>& rows, int index) {
    // Null both for a table that was not set and for an index outside it, so callers need a single
    // test.
    return rows && index >= 0 && index < static_cast<int>(rows->size()) ? &(*rows)[static_cast<size_t>(index)]
                                                                        : nullptr;
}
int PriceAt(const std::vector<int>& prices, int star) {
    // A star without an entry costs 0; the caller cannot tell this from a price of 0 in the table.
    return star >= 0 && star < static_cast<int>(prices.size()) ? prices[static_cast<size_t>(star)] : 0;
}
void ReadPrice(const CsvRow& row, std::string_view column, std::optional<RewardItemData>& price) {
    // A column that cannot be read leaves `price` as it was, so an empty optional means that no
    // price is given.
    if (RewardItemData item; row.Read(column, item)) price = item;
}

}  // namespace

std::optional<RewardItemData> RunePrice::PriceToCompose() const { return compose; }
std::optional<RewardItemData> RunePrice::PriceToTakeOff() const { return unequip; }
RewardItemData RunePrice::GetSellReward(int level) const {
    // Each level adds one to what the rune sells for: a price of 10 gives 13 at level 3.
    return {0, SellPrice() + level, SellRequireItem()};
}
void RunePrice::ParseData(const CsvRow& row) {
    ReadPrice(row, "compose", compose);
    ReadPrice(row, "unequip", unequip);
    ReadPrice(row, "sell", sell);
}

void RuneEnhanceItemData::Describe(Type<RuneEnhanceItemData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::LEVEL, &RuneEnhanceItemData::level);
    t.Field("chance", &RuneEnhanceItemData::chance);
    t.Field("gem_price", &RuneEnhanceItemData::gemsPrice);
    t.Field("crystal_price", &RuneEnhanceItemData::crystalsPrice);
}
// The row belongs to a level, and the star picks the entry within its list.
int RuneEnhanceItemData::GetEnhanceGemPrice(int star) const { return PriceAt(gemsPrice, star); }
int RuneEnhanceItemData::GetEnhanceCrystalPrice(int star) const { return PriceAt(crystalsPrice, star); }
std::vector<RewardItemData> RuneEnhanceItemData::PriceToEnhance(int star) const {
    // Has two entries in any case, rubies first and topaz second, even when one of them is 0.
    return {{0, GetEnhanceGemPrice(star), ItemType::Ruby},
            {0, GetEnhanceCrystalPrice(star), ItemType::Topaz}};
}

void RuneItemData::Describe(Type<RuneItemData>& t) {
    t.Base<BaseItemData>();
    t.Field("is_ratio", &RuneItemData::isRatio);
    t.Field(Column::is_apply_base, &RuneItemData::isApplyBase);
    // In spite of the column's name this is no chance but the growth used by GetValueFromLevel.
    // The chance of success is `chance` in the enhance table.
    t.Field("upgrade_chance", &RuneItemData::growthPerLevel).Percent();
    t.Field("number_bonus", &RuneItemData::numberBonus);
    t.Field("bonus_chance", &RuneItemData::setBonus).Percent();
    t.Field("respawn_time_bonus_change", &RuneItemData::setBonus);  // in place of bonus_chance: seconds
    t.Field("time_stun", &RuneItemData::timeStun);
    t.Field(Column::STACK, &RuneItemData::stackTrigger);
    t.Field(Column::REGION, &RuneItemData::region);
}

void RuneItemData::ParseData(const CsvRow& row) {
    for (int count = 2; count <= 4; ++count) {
        const std::string column = "set_" + std::to_string(count);
        auto parts = Split(row.Find(column).value_or(""), Column::SPLIT_LIST_CHAR);
        SetRuneData set;
        // Here the number of runes, 2 to 4, not the index of the step.
        set.setLevel = count;
        if (parts.size() < 2 || !ValueOf<StatValueType>().Parse(&set.type, parts[0], {}) ||
            !ParseNumber(parts[1], set.value))
            row.Fault(column, "is no stat@value");
        // Added even after a fault, so that entry 0 remains the set of two, entry 1 that of three
        // and entry 2 that of four, as AddSetBonus expects.
        listSetRuneData.push_back(set);
    }
    const RuneKind& kind = KindOf(id);
    // The highest star is included. Values are appended as they are found, so the columns must run
    // from star 0 without a gap for the index to equal the star.
    for (int star = 0; star <= BuildSettings::Instance().LimitMaxStarRune; ++star) {
        const std::string number = std::to_string(star);
        if (float value = 0; row.Read(std::string(kind.column) + number, value))
            values.push_back(kind.isPercent ? value / 100 : value);
        if (float cap = 0; row.Read("cap_" + number, cap)) capDamages.push_back(cap);
    }
    // GetValueApply would return 0 for every star of such a rune.
    if (values.empty()) row.Fault(std::string(kind.column) + "0", "is missing: the rune has no value");
}

std::string RuneItemData::MyName() const { return LocalizeUtils::GetRuneName(id); }

float RuneItemData::GetValueFromLevel(float valueStar, int level) const {
    // Growth is compound: 100 with a growth of 0.1 is 100 * 1.1 * 1.1 = 121 at level 2, and level
    // 0 leaves the value unchanged.
    return valueStar * std::pow(1 + growthPerLevel, static_cast<float>(level));
}
float RuneItemData::GetValueApply(int star, int level) const {
    // A star that the table does not have is worth 0 and does not fail.
    if (star < 0 || star >= static_cast<int>(values.size())) return 0;
    return GetValueFromLevel(values[static_cast<size_t>(star)], level);
}
float RuneItemData::GetCapValueApply(int star) const {
    return star >= 0 && star < static_cast<int>(capDamages.size()) ? capDamages[static_cast<size_t>(star)]
                                                                   : 0;
}

void RuneItemData::Equip(const HeroStatsLayer& baseStats, HeroStatsLayer& runeStats, int star,
                         int level) const {
    const Stat stat = KindOf(id).stat;
    // Just these stats can be a part of the base. The others, such as crit rate, are added as they
    // are, whatever the two flags say.
    const bool canBePart = stat == Stat::ATTACK_DAMAGE || stat == Stat::DEFENSE || stat == Stat::RESISTANCE ||
                           stat == Stat::HP || stat == Stat::RESPAWN_TIME;
    // Both flags must be set for a part; with one alone the value counts as an absolute amount.
    Add(stat, canBePart && isRatio > 0 && isApplyBase > 0, GetValueApply(star, level), baseStats, runeStats);
}

void RuneItemData::AddSetBonus(const HeroStatsLayer& baseStats, HeroStatsLayer& runeStats,
                               int levelSetRune) const {
    // `levelSetRune` counts steps, not runes: 1 for a set of two, 3 for a set of four. The steps
    // add up, so 3 brings the first and second as well. A negative number counts as 0.
    for (size_t i = 0;
         i < std::min<size_t>(static_cast<size_t>(std::max(levelSetRune, 0)), listSetRuneData.size()); ++i) {
        // The stat comes from kKinds and the amount from the table; the type read into
        // `listSetRuneData` serves the texts and has to agree with it.
        const SetStep& step = KindOf(id).set[i];
        Add(step.stat, step.isPart, listSetRuneData[i].value, baseStats, runeStats);
    }
}

std::vector<StatValueItem> RuneItemData::GetBonus(int star, int level) const {
    // Gives the value with its flags for display, without applying it to a hero.
    return {{GetValueApply(star, level), 0, isRatio > 0, isApplyBase > 0, KindOf(id).stat}};
}
std::vector<StatValueItem> RuneItemData::GetBonusSet() const {
    const Stat stat = KindOf(id).stat;
    if (stat == Stat::BONUS_FROM_PASSIVE) return {};
    // The bonus to respawn time is in seconds, so it is not marked as a ratio.
    return {{setBonus, 0, stat != Stat::RESPAWN_TIME, isApplyBase > 0, stat}};
}
std::vector<StatValueItem> RuneItemData::GetBonusDataSetRune() const {
    std::vector<StatValueItem> lines;
    for (const SetRuneData& set : listSetRuneData)
        lines.push_back(
            {set.value, static_cast<float>(set.setLevel), set.type != Stat::RESPAWN_TIME, false, set.type});
    return lines;
}
// `levelSetRune` is the number of runes here, 2 to 4, and not the count of steps that AddSetBonus
// takes.
std::optional<StatValueItem> RuneItemData::GetStatDataSetRune(int levelSetRune) const {
    for (const SetRuneData& set : listSetRuneData)
        if (set.setLevel == levelSetRune)
            return StatValueItem{set.value, set.value, set.value < 1, false, set.type};
    return std::nullopt;
}

std::string RuneItemData::GetDescBaseRune(int star, int level) const {
    const std::string key = std::string(LocalizeKey::RUNE_DESC) + std::to_string(id);
    const float value = GetValueApply(star, level);
    // Formats the number beforehand, so that the text receives it as a finished string with its
    // decimals already limited.
    auto write = [](std::string_view format, float number) {
        return Wording::Fill(format, {number}).value_or("");
    };
    switch (GetRuneType()) {
        case RuneType::Asura:
            return LocalizeUtils::GetFormattedText(key, {write("{0:0.###}", value), GetCapValueApply(star)});
        case RuneType::Jupiter:
            // The order of the arguments is that of the places in the text. The value is a ratio,
            // so 0.25 is shown as 25.
            return LocalizeUtils::GetFormattedText(key,
                                                   {stackTrigger, write("{0:0.##}", value * 100), timeStun});
        case RuneType::Nyx:
            return LocalizeUtils::GetFormattedText(key, {stackTrigger, write("{0:0.##}", value * 100)});
        case RuneType::Sol:
            return LocalizeUtils::GetFormattedText(key, {write("{0:0.##}", value), region});
        default:
            // The other kinds have no sentence of their own.
            return "";
    }
}

const RunePrice* RuneItemData::PricesAtStar(int star) const { return RowAt(price, star); }
const RuneEnhanceItemData* RuneItemData::GetRuneEnhance(int level) const { return RowAt(enhance, level); }
std::optional<RewardItemData> RuneItemData::PriceToCompose(int star) const {
    const RunePrice* row = PricesAtStar(star);
    // Empty when the star has no row, and also when the row gives no price.
    return row ? row->PriceToCompose() : std::nullopt;
}
std::optional<RewardItemData> RuneItemData::PriceToTakeOff(int star) const {
    const RunePrice* row = PricesAtStar(star);
    return row ? row->PriceToTakeOff() : std::nullopt;
}
std::optional<RewardItemData> RuneItemData::GetSellReward(int star, int level) const {
    const RunePrice* row = PricesAtStar(star);
    return row ? std::optional(row->GetSellReward(level)) : std::nullopt;
}
std::vector<RewardItemData> RuneItemData::PriceToEnhance(int star, int level) const {
    const RuneEnhanceItemData* row = GetRuneEnhance(level);
    // An empty list means that there is no row for this level, as after the last one.
    return row ? row->PriceToEnhance(star) : std::vector<RewardItemData>();
}
float RuneItemData::GetSuccessRate(int level) const {
    const RuneEnhanceItemData* row = GetRuneEnhance(level);
    return row ? row->chance : 0;
}

void RuneRateTypeItemData::ParseData(const CsvRow& row) {
    float sum = 0;
    for (int kind = 0; kind < static_cast<int>(RuneType::None); ++kind)
        if (float percent = 0; row.Read("rune_type_" + std::to_string(kind), percent))
            rate.push_back(sum += percent / 100);
}
RuneType RuneRateTypeItemData::GetRandomRuneType() const {
    const float drawn = RandomUtils::RangeFloat(0, 1, otherDice);
    for (size_t i = 0; i < std::min<size_t>(rate.size(), static_cast<size_t>(RuneType::None)); ++i)
        if (rate[i] >= drawn) return static_cast<RuneType>(i);
    // Reached when the sums stay below the draw, as with an empty list or a last sum that rounding
    // left just under 1.
    return RandomUtils::RandomEnumValue({RuneType::None, RuneType::Random}, otherDice);
}

void RuneSummonItemData::Describe(Type<RuneSummonItemData>& t) {
    t.Base<ShopItemData>();
    t.Field(Column::rate, &RuneSummonItemData::rates);
    t.Field("expand", &RuneSummonItemData::expandSpent).Lenient();
    t.Field("expand_number", &RuneSummonItemData::expandReward).Lenient();
    t.Field("expand_increment", &RuneSummonItemData::expandIncrement).Lenient();
    t.Field("item_chance", &RuneSummonItemData::keyPrice).Lenient();
}
void RuneSummonItemData::ParseData(const CsvRow& row) {
    // The base reads its own part of the row first; the unlock prices are optional additions.
    ShopItemData::ParseData(row);
    ReadPrice(row, "item_unlock_set_3", itemUnlockSet3);
    ReadPrice(row, "item_unlock_set_4", itemUnlockSet4);
    ReadPrice(row, "item_unlock_set_5", itemUnlockSet5);
}
std::optional<RewardItemData> RuneSummonItemData::PriceOfLargerBag(int numberLimitBagCurrent) const {
    // No offer without a price or without places to gain; the second test also keeps the division
    // below from dividing by 0.
    if (expandSpent.quantity <= 0 || expandReward.quantity <= 0) return std::nullopt;
    const int added = std::max(0, numberLimitBagCurrent - BuildSettings::Instance().InitialInventory);
    // Derives the earlier purchases from the size of the bag. If it began at 50, now has 70 and
    // grows by 10, that is 2, and a price of 100 with an increment of 20 becomes 140. A remainder
    // is dropped.
    const int times = added / expandReward.quantity;
    return RewardItemData(expandSpent.id, expandSpent.quantity + expandIncrement * times, expandSpent.type);
}

const RuneItemData* RuneRowOf(int id) {
    // Searches by the id in the record, so the rows may stand in any order.
    for (const RuneItemData* rune : BaseData::Instance().GetTableRows<TableKind::RuneItem>())
        if (rune->id == id) return rune;
    Log::Error("[LocalData] Data null index:" + std::to_string(id));
    return nullptr;
}

HeroStatsLayer CalculateRuneStats(const HeroStatsLayer& baseStats,
                                  const std::vector<PlayerView::Rune>& runes) {
    HeroStatsLayer layer;
    for (const PlayerView::Rune& rune : runes)
        if (const RuneItemData* kind = RuneRowOf(rune.id))
            kind->Equip(baseStats, layer, rune.star, rune.level);
    return layer;
}

HeroStatsLayer CalculateRuneSetStats(const HeroStatsLayer& baseStats,
                                     const std::vector<PlayerView::Rune>& runes) {
    HeroStatsLayer layer;
    OrderedMap<int, int> counts;
    // Runes are counted by id alone; star and level do not matter for a set.
    for (const PlayerView::Rune& rune : runes) ++counts[rune.id];
    for (const auto& [id, count] : counts)
        if (count >= 2)
            if (const RuneItemData* kind = RuneRowOf(id))
                kind->AddSetBonus(baseStats, layer, std::min(count, 4) - 1);
    return layer;
}
