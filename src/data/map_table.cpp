/*
 * Reads the table of a single battle into a MapTable, with one reader for each layout of table.
 * All readers pass through ReadFile, which opens the file, runs the reader and collects faults.
 * Readers report a fault and mostly carry on, so one pass can find several; a single fault is
 * enough for the caller to get nothing. Rows with enemies go through AddEnemy and WaveFor, which
 * keep the waves free of gaps. The enemy tables must be loaded before, as enemy ids are checked
 * against them.
 */
#include "data/map_table.h"

#include "data/names/columns.h"
#include "data/records/heroes.h"
#include "data/text/text_value.h"
#include "engine/core/content.h"

void EnemySpawnInfo::Describe(Type<EnemySpawnInfo>& t) {
    t.Field("wave", &EnemySpawnInfo::wave).Required();
    t.Field("no", &EnemySpawnInfo::no).Required();
    t.Field(Column::TIME, &EnemySpawnInfo::time).Required();
    t.Field("enemy_id", &EnemySpawnInfo::id).Required();
    t.Field("gate", &EnemySpawnInfo::gate).Required();
    t.Field("lane", &EnemySpawnInfo::lane).Lenient();
    t.Field("health_increment", &EnemySpawnInfo::healthIncrease).Percent().Lenient();
    t.Field("damage_increment", &EnemySpawnInfo::damageIncrease).Percent().Lenient();
    t.Field("armor_increment", &EnemySpawnInfo::armorIncrease).Percent().Lenient();
    t.Field("resistance_increment", &EnemySpawnInfo::resistanceIncrease).Percent().Lenient();
    t.Field("move_increment", &EnemySpawnInfo::moveSpeedIncrease).Percent().Lenient();
}

void ColosseumMapData::Describe(Type<ColosseumMapData>& t) {
    t.Field("enemy_id", &ColosseumMapData::enemyId);
    t.Field("pos_x", &ColosseumMapData::x);
    t.Field("pos_y", &ColosseumMapData::y);
    t.Field("pos_z", &ColosseumMapData::z);
    t.Field("health_increment", &ColosseumMapData::hpIncrement);
    t.Field("damage_increment", &ColosseumMapData::damageIncrement);
    t.Field("armor_increment", &ColosseumMapData::armorIncrement);
    t.Field("resistance_increment", &ColosseumMapData::resistanceIncrement);
    t.Field("move_speed_increment", &ColosseumMapData::moveSpeedIncrement);
    t.Field("range_auto_attack", &ColosseumMapData::rangeAutoAttack);
}

void MapTable::Describe(Type<MapTable>& t) {
    t.Field(Column::GOLD, &MapTable::startGold).Required();
    t.Field(Column::HEALTH, &MapTable::startLives).Required();
    t.Field("time_show_button_next", &MapTable::timeShowButtonNextWave).Required();
    t.Field("time_auto_next_wave", &MapTable::timeAutoNextWave).Required();
    // Not required: a limit of 0 is replaced in ReadFile by the number of waves.
    t.Field(Column::LIMIT_TOTAL_WAVE, &MapTable::limitWaveDisplay);
    // The two star columns are not marked as required because tournament maps share this
    // description; ReadUsualMap checks for them itself.
    t.Field("rate_3_star", &MapTable::livesFor3Stars);
    t.Field("rate_2_star", &MapTable::livesFor2Stars);
    t.Field(Column::MIN_BONUS_GEM, &MapTable::minBonusGem);
    t.Field(Column::MAX_BONUS_GEM, &MapTable::maxBonusGem);
}

namespace {

// Reads one file with `read`; a file with any fault gives nothing.
template <class F>
std::optional<MapTable> ReadFile(const MapFile& map, ReadMapData::Faults faults, F read) {
    const std::string file = "tables/" + map.path + ".csv";
    std::vector<std::string> found;
    MapTable result;
    {
        // Text and table end with this block, before the faults are counted below.
        auto text = Content::Read(file);
        // Missing text is replaced by an empty one so that there is still a table to carry the
        // fault. `text` then tells a missing file from one without rows.
        CsvTable table(file, text.value_or(""), &found, faults != nullptr);
        if (table.IsEmpty())
            table.Fault(0, "", text ? "has no row" : "is missing");
        else
            read(table, result);
    }
    // Has to wait until the reader has added its waves: 12 waves and no limit give 12.
    if (result.limitWaveDisplay == 0) result.limitWaveDisplay = static_cast<int>(result.waves.size());
    // Without a list from the caller the faults go to the log, so they are not lost either way.
    for (const std::string& fault : found) faults ? faults->push_back(fault) : Log::Error(fault);
    return found.empty() ? std::optional(std::move(result)) : std::nullopt;
}

// The wave to which a row adds; none when waves before it are missing.
std::vector<EnemySpawnInfo>* WaveFor(int wave, const CsvRow& row, MapTable& map) {
    // With three waves present, a row may add to waves 0 to 2 or open wave 3; wave 4 is a fault.
    // The pointer returned is good only until another wave is added, since that may move the
    // waves.
    const int count = static_cast<int>(map.waves.size());
    if (wave < 0 || wave > count) {
        row.Fault("wave", "follows wave " + std::to_string(count - 1) + ": a wave is missing");
        return nullptr;
    }
    return wave == count ? &map.waves.emplace_back() : &map.waves[static_cast<size_t>(wave)];
}

void AddEnemy(const CsvRow& row, MapTable& map) {
    auto spawn = row.Read<EnemySpawnInfo>();
    // The enemy is still added after this fault, which does no harm because ReadFile then drops
    // the whole map.
    if (!BaseData::Instance().IsEnemy(spawn.id)) row.Fault("enemy_id", "there is no such enemy");
    if (auto* wave = WaveFor(spawn.wave, row, map)) wave->push_back(spawn);
}

void ReadLocks(const CsvRow& row, MapTable& map) {
    auto cell = row.Find("tower_lock");
    // A missing column is a fault, but an empty cell is not: it simply locks no tower.
    if (!cell) return row.Fault("tower_lock", "is missing");
    for (std::string_view entry : Split(*cell, Column::SPLIT_LIST_CHAR)) {
        if (entry.empty()) continue;
        auto parts = Split(entry, Column::SPLIT_ITEM);
        // Empty parts are removed, so a separator too many at the end of an entry does no harm.
        // 3_2_1 gives id 3, level 2 and branch 1.
        std::erase(parts, "");
        TowerInfo tower;
        // The count is tested first, as the three parts are indexed right after it.
        if (parts.size() != 3 || !ParseNumber(parts[0], tower.id) || !ParseNumber(parts[1], tower.level) ||
            !ParseNumber(parts[2], tower.branch))
            row.Fault("tower_lock", "\"" + std::string(entry) + "\" is no tower (id_level_branch)");
        map.forbiddenTowers.push_back(tower);
    }
}

}  // namespace

std::optional<MapTable> ReadMapData::ReadUsualMap(const MapFile& map, Faults faults) {
    return ReadFile(map, faults, [](const CsvTable& table, MapTable& result) {
        table[0].ReadInto(result);
        for (const char* column : {"rate_3_star", "rate_2_star"})
            if (!table[0].Find(column)) table[0].Fault(column, "is missing");
        ReadLocks(table[0], result);
        // Row 0 holds the settings of the map and also its first enemy, so the loop starts there
        // again.
        for (size_t i = 0; i < table.Count(); ++i) AddEnemy(table[i], result);
    });
}

std::optional<MapTable> ReadMapData::ReadMapTournament(const MapFile& map, bool isHeroTrial, Faults faults) {
    return ReadFile(map, faults, [&](const CsvTable& table, MapTable& result) {
        table[0].ReadInto(result);
        const auto& trials = BaseData::Instance().GetTableRows<TableKind::TrialHero>();
        // In a hero trial the lives and gold of the first trial record replace those just read
        // from row 0, so this must follow ReadInto.
        if (isHeroTrial && !trials.empty()) {
            result.startLives = trials.front()->health;
            result.startGold = trials.front()->startGold;
        }
        for (size_t i = 0; i < table.Count(); ++i) {
            CsvRow row = table[i];
            int source = 0;
            // An enemy, or an earlier wave that comes again, stronger.
            if (!row.Read(Column::loop, source)) {
                // A cell that gives no number marks a row with an ordinary enemy; only a missing
                // column is a fault.
                if (!row.Find(Column::loop)) row.Fault(Column::loop, "is missing");
                AddEnemy(row, result);
                continue;
            }
            if (source < 0 || source >= static_cast<int>(result.waves.size())) {
                row.Fault(Column::loop, "there is no such wave yet");
                continue;
            }
            // A copy is needed: WaveFor may add a wave and so move the others, and the target may
            // even be the source, which would then grow while it is being read.
            const std::vector<TournamentWaveItem> again = result.waves[static_cast<size_t>(source)];
            // A wave that cannot be read becomes -1, which WaveFor reports.
            const int target = row.Get<int>("wave", -1);
            auto* wave = WaveFor(target, row, result);
            for (TournamentWaveItem spawn : again) {
                if (!wave) break;
                spawn.wave = target;
                // The increases of this row replace those of the earlier wave; they are not added
                // up. If wave 1 had 20 for health and this row says 50, the copies have 50.
                spawn.healthIncrease = row.GetShare("health_increment");
                spawn.damageIncrease = row.GetShare("damage_increment");
                spawn.armorIncrease = row.GetShare("armor_increment");
                spawn.resistanceIncrease = row.GetShare("resistance_increment");
                spawn.moveSpeedIncrease = row.GetShare("move_increment");
                wave->push_back(spawn);
            }
        }
    });
}

std::optional<MapTable> ReadMapData::ReadMapColosseum(const MapFile& map, Faults faults) {
    return ReadFile(map, faults, [](const CsvTable& table, MapTable& result) {
        // Enemies here have positions instead of waves, so the list of waves stays empty.
        result.colosseumMapData = CSVReader::ReadAndParseData<ColosseumMapData>(table);
    });
}

std::optional<MapTable> ReadMapData::ReadMapTrialOfGods(const MapFile& map, Faults faults) {
    return ReadFile(map, faults, [](const CsvTable& table, MapTable& result) {
        if (!table[0].Read(Column::GOLD, result.startGold)) table[0].Fault(Column::GOLD, "is missing");
        // Runs from the last row to the first, and each row becomes a wave of one enemy: of three
        // rows, row 2 is wave 0. Testing before the decrement stops the unsigned index at 0.
        for (size_t i = table.Count(); i-- > 0;) {
            EnemySpawnInfo spawn;
            spawn.lane = 0;
            if (!table[i].Read("enemy_id", spawn.id)) table[i].Fault("enemy_id", "is missing");
            result.waves.push_back({spawn});
        }
    });
}

// All battles with stars ask for the same lives.
static const MapTable& AnyMapWithStars() {
    static std::string path;
    static MapTable table;
    const auto& maps = BaseData::Instance().map_data;
    // The last map is read again only when its path differs from the one remembered. The exchange
    // stores the new path at once, so a map that fails is not tried again on each call and gives
    // default values. Before any maps are listed, the table is a default one too.
    if (!maps.empty() && std::exchange(path, maps.back().path) != maps.back().path)
        table = ReadMapData::ReadUsualMap(maps.back()).value_or(MapTable());
    return table;
}
TEXT_VALUE(lives_for_2_stars, AnyMapWithStars().livesFor2Stars);
TEXT_VALUE(lives_for_3_stars, AnyMapWithStars().livesFor3Stars);
