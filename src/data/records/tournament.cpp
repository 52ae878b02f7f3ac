/*
 * Prints the tournament's settings as text kept in the preferences, and turns the tables of stat
 * bonuses into a value for one stat at one level. The Describe functions tie names to fields,
 * which SaveData relies on to print a config. One list pairs each stat with its table: the loader
 * fills the tables from it and GetStatValue searches the same list, so the tables have to be
 * loaded before anybody asks. Costs are looked up by their position in tables of their own.
 */
#include "data/records/tournament.h"

#include "data/data_storage.h"
#include "data/formulas/stats_utils.h"
#include "data/names/columns.h"
#include "data/names/pref_keys.h"
#include "data/records/gift_tables.h"
#include "engine/storage/preferences.h"

void TournamentConfig::Reward::Describe(Type<Reward>& t) {
    t.Field("id", &Reward::id);
    t.Field("type", &Reward::type);
    t.Field("quantity", &Reward::quantity);
}
void TournamentConfig::Season::Describe(Type<Season>& t) { t.Field("rewards", &Season::rewards); }
void TournamentConfig::Player::Describe(Type<Player>& t) {
    t.Field("required_map", &Player::required_map);
    t.Field("max_item_usage", &Player::max_item_usage);
    t.Field("map_to_play", &Player::map_to_play);
}
void TournamentConfig::Energy::Describe(Type<Energy>& t) {
    t.Field("max", &Energy::max);
    t.Field("usage_per_play", &Energy::usage_per_play);
    t.Field("price", &Energy::price);
}
void TournamentConfig::Score::Describe(Type<Score>& t) {
    t.Field("score_per_second_call_wave_early", &Score::score_per_second_call_wave_early);
    t.Field("enemy_score", &Score::enemy_score);
}
void TournamentConfig::GrandReward::Describe(Type<GrandReward>& t) {
    t.Field("rate", &GrandReward::rate);
    t.Field("rewards", &GrandReward::rewards);
}
// SaveData prints under these names, so text kept on a device under an old name no longer fits
// once a name changes here.
void TournamentConfig::Describe(Type<TournamentConfig>& t) {
    t.Field("version", &TournamentConfig::version);
    t.Field("valid_version", &TournamentConfig::valid_version);
    t.Field("season", &TournamentConfig::season);
    t.Field("player", &TournamentConfig::player);
    t.Field("energy", &TournamentConfig::energy);
    t.Field("score", &TournamentConfig::score);
    t.Field("grand_reward", &TournamentConfig::grand_reward);
}

// There is a single key, so each save replaces the one before.
void TournamentConfig::SaveData() const {
    Preferences::Instance().SetText(PlayerPrefsConstants::TOURNAMENT_CONFIG_DATA,
                                    ValueOf<TournamentConfig>().Print(this));
}
// Hands back the kept text as it is; turning it into a config is left to the caller.
std::string TournamentConfig::GetData() {
    return Preferences::Instance().GetText(PlayerPrefsConstants::TOURNAMENT_CONFIG_DATA);
}

// With a limit of 5 the maps 0 to 4 are accepted, while 5 or -1 gives 0. So does a config without
// a player section.
int TournamentConfig::GetMapId() const {
    const int map = player ? player->map_to_play : 0;
    return map >= 0 && map < BaseData::Instance().configData.TournamentMaxNumberMap ? map : 0;
}

// ---- the bonus ----

void StatBonusRow::Describe(Type<StatBonusRow>& t) {
    t.Field(Column::id, &StatBonusRow::id);
    t.Field(Column::quantity, &StatBonusRow::quantity);
    t.Field(Column::type, &StatBonusRow::statType);
    t.Field(Column::is_percent, &StatBonusRow::isPercent);
    t.Field(Column::value, &StatBonusRow::value);
    t.Field(Column::is_apply_base, &StatBonusRow::isApplyBase);
}

// The same number fills the first two places. A value of 15 becomes 0.15 when isPercent is above
// 0, and stays 15 otherwise.
StatValueItem StatBonusRow::GetValue() const {
    return {Value(), Value(), IsRatio(), IsApplyBase(), StatsUtils::GetStatValueType(statType)};
}

namespace {

struct BuffTable {
    StatType stat;
    TableKind kind;
    const char* name;
};
// A stat without an entry here is neither loaded nor found by GetStatValue. The name is the middle
// of the table's path: "hp" stands for "tournament/hp_buff_stat".
constexpr BuffTable kBuffTables[] = {
    {StatType::HEALTH, TableKind::TOURNAMENT_HP_BUFF_STAT, "hp"},
    {StatType::MOVE_SPEED, TableKind::TOURNAMENT_MOVE_SPEED_BUFF_STAT, "move_speed"},
    {StatType::ATTACK_SPEED, TableKind::TOURNAMENT_ATTACK_SPEED_BUFF_STAT, "attack_speed"},
    {StatType::ARMOR, TableKind::TOURNAMENT_ARMOR_BUFF_STAT, "armor"},
    {StatType::RESISTANCE, TableKind::TOURNAMENT_RESISTANCE_BUFF_STAT, "resistance"},
    {StatType::DAMAGE, TableKind::TOURNAMENT_DAMAGE_BUFF_STAT, "damage"},
    {StatType::CRIT_RATE, TableKind::TOURNAMENT_CRIT_RATE_BUFF_STAT, "crit_rate"},
    {StatType::CRIT_DAMAGE, TableKind::TOURNAMENT_CRIT_DAMAGE_BUFF_STAT, "crit_damage"},
    {StatType::LIFE_STEAL, TableKind::TOURNAMENT_LIFE_STEAL_BUFF_STAT, "life_steal"},
    {StatType::ATTACK_RANGE, TableKind::TOURNAMENT_ATTACK_RANGE_BUFF_STAT, "attack_range"},
    {StatType::HP_REGEN, TableKind::TOURNAMENT_HP_REGEN_BUFF_STAT, "hp_regen"},
    {StatType::TIME_RESPAWN, TableKind::TOURNAMENT_TIME_SPAWN_BUFF_STAT, "time_respawn"},
    {StatType::SKILL_COOLDOWN, TableKind::TOURNAMENT_SKILL_COOLDOWN_BUFF_STAT, "skill_cooldown"},
};

}  // namespace

class TournamentDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        // These tables share one record type, so the kind is passed as a value; the tables below
        // name theirs at compile time.
        for (const BuffTable& table : kBuffTables)
            load.Into<StatBonusRow>(table.kind).Rows(std::string("tournament/") + table.name + "_buff_stat");
        load.Into<TableKind::TOURNAMENT_ROLL_HERO_COST>().Rows("tournament/roll_hero_cost");
        load.Into<TableKind::TOURNAMENT_ROLL_STAT_COST>().Rows("tournament/roll_stat_cost");
        load.Into<TableKind::TOURNAMENT_UPGRADE_STAT_COST>().Rows("tournament/upgrade_stat_cost");
        // Gathered by item id instead of being kept row by row.
        load.Into<TableKind::TOURNAMENT_GIFT_NEW_MECHANIC>().GroupedBy("tournament/tournament_gift",
                                                                       Column::ITEM_ID);
    }
};
DATA_LOADER(TournamentDataLoader, LoadOrder::Own);

// The level is the row's index, so level 3 gives the fourth row and row 0 is never handed out.
StatValueItem TournamentStatLocalDataService::GetStatValue(StatType statType, int level) {
    for (const BuffTable& table : kBuffTables) {
        const auto& rows = BaseData::Instance().GetTableRows<StatBonusRow>(table.kind);
        if (table.stat == statType && level > 0 && level < std::ssize(rows))
            return rows[static_cast<size_t>(level)]->GetValue();
    }
    // Reached with a level above 0 only when the stat has no table or the level lies past its last
    // row. Level 0 is an ordinary case and stays silent.
    if (level > 0) Log::Error("[Stat] Data null");
    // Only the type is filled in, so the caller still learns what kind of value the stat has.
    return {.type = StatsUtils::GetStatValueType(statType)};
}

// The index is the level to be reached, counted from 0: with 10 rows, 9 is the last that has a
// price and 10 gives none.
std::optional<BaseItem> TournamentStatLocalDataService::GetUpgradeStatCost(int levelStatNext) {
    const auto& costs = BaseData::Instance().GetTableRows<TableKind::TOURNAMENT_UPGRADE_STAT_COST>();
    if (levelStatNext < 0 || levelStatNext >= std::ssize(costs)) return std::nullopt;
    return *costs[static_cast<size_t>(levelStatNext)];
}

// Needs a loaded table with at least one row, as at() throws on an empty one. The caller gets a
// copy, so changing it leaves the table alone.
BaseItem TournamentStatLocalDataService::GetRollHeroPair() {
    return *BaseData::Instance().GetTableRows<TableKind::TOURNAMENT_ROLL_HERO_COST>().at(0);
}

BaseItem TournamentStatLocalDataService::GetRollStatPair() {
    return *BaseData::Instance().GetTableRows<TableKind::TOURNAMENT_ROLL_STAT_COST>().at(0);
}
