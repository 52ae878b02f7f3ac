// Whoever a table promises has to be able to come to a battle.
#include "battle/heroes/passive_runes.h"
#include "content/absences.h"
#include "data/data_storage.h"
#include "data/game_limits.h"
#include "data/map_table.h"
#include "data/records/heroes.h"
#include "engine/core/content.h"
#include "framework/content/resource_paths.h"

// Loads before handing out the tables, so a check that starts here does not depend on another
// having loaded them.
static BaseData& LoadedTables() {
    DataStorage::Instance().LoadData();
    return BaseData::Instance();
}

ABSENCE_CHECK(UnitsOfTables) {
    BaseData& data = LoadedTables();
    std::vector<std::string> faults;  // another check tells them
    // One walk serves all kinds of map: the caller passes the reader, and both the waves and the
    // colosseum's enemies of its table are visited. A map whose reader returns nothing is passed
    // over here.
    auto needEnemies = [&](const std::vector<MapFile>& maps, auto read) {
        for (const MapFile& map : maps) {
            const std::optional<MapTable> table = read(map);
            if (!table) continue;
            for (const auto& wave : table->waves)
                for (const EnemySpawnInfo& enemy : wave)
                    absences.NeedTemplate(TemplatePaths::Enemy(enemy.id), map.path + ".csv");
            // An enemy of the colosseum needs two templates, one for the battle and one for the
            // UI.
            for (const ColosseumMapData& enemy : table->colosseumMapData)
                for (auto path : {TemplatePaths::Enemy, TemplatePaths::UIEnemyColosseum})
                    absences.NeedTemplate(path(enemy.enemyId), map.path + ".csv");
        }
    };
    // The list holds pointers, so the vectors of maps are not copied.
    for (auto* maps : {&data.map_data, &data.challenge_map_data, &data.daily_dungeon_topaz_data,
                       &data.halloween_map_data, &data.christmas_map_data, &data.newyear_map_data})
        needEnemies(*maps, [&](const MapFile& map) { return ReadMapData::ReadUsualMap(map, &faults); });
    needEnemies(data.tournament_map_data,
                [&](const MapFile& map) { return ReadMapData::ReadMapTournament(map, false, &faults); });
    needEnemies(data.colosseum_map_data,
                [&](const MapFile& map) { return ReadMapData::ReadMapColosseum(map, &faults); });
    needEnemies(data.trial_of_gods_map_data,
                [&](const MapFile& map) { return ReadMapData::ReadMapTrialOfGods(map, &faults); });
    // A map is known by its place in the table: the row at place 3 needs the template of map 3 and
    // the texts map/map_name3 and map/map_details3. Moving a row therefore changes what it needs.
    for (size_t map = 0; map < data.map_data.size(); ++map) {
        const std::string table = data.map_data[map].path + ".csv";
        absences.NeedTemplate(TemplatePaths::Map(static_cast<int>(map)), table);
        for (const char* text : {"map/map_name", "map/map_details"})
            absences.NeedText(text + std::to_string(map), table);
    }

    for (const BaseHeroData* hero : data.GetTableRows<TableKind::Hero>())
        absences.NeedTemplate(TemplatePaths::Hero(hero->id, 0), "the table of heroes");
    // Only rune types that CheckRunePassive accepts need a template of their own.
    for (const RuneItemData* rune : data.GetTableRows<TableKind::RuneItem>())
        if (HeroPassiveRuneModule::CheckRunePassive(rune->GetRuneType()))
            absences.NeedTemplate(TemplatePaths::RunePassive(ToText(rune->GetRuneType())),
                                  "the table of runes");

    // Gathers the soldiers that the rows of barracks name, for the opposite question at the end:
    // whether a soldier's template has a tower that trains him.
    std::set<int> trained;
    for (TableKind kind :
         {TableKind::Archer, TableKind::Barrack, TableKind::Mage, TableKind::Golem, TableKind::Dragon})
        for (const BaseTowerData* tower : data.GetTableRows<BaseTowerData>(kind)) {
            const std::string table = "the table of the tower " + ToText(kind);
            absences.NeedTemplate(TemplatePaths::Tower(tower->id, tower->level, tower->branch), table);
            if (kind == TableKind::Barrack) {
                absences.NeedTemplate(TemplatePaths::Soldier(tower->soldierId), table);
                trained.insert(tower->soldierId);
            }
            // The soldier of a dragon is found by the row within its type, not by a soldierId, so
            // he does not enter trained.
            if (kind == TableKind::Dragon)
                absences.NeedTemplate(TemplatePaths::DragonSoldier(tower->RowOfType()), table);
        }
    // Counts up from 0 and stops at the first id without a template. The ids have to follow each
    // other: with soldiers 0, 1 and 3, the last would not be visited. Must come after the loop
    // over the towers, which fills trained.
    for (int id = 0; Content::Exists("templates/" + TemplatePaths::Soldier(id) + ".xml"); ++id)
        absences.Need(trained.contains(id), "tower for", "soldier_" + std::to_string(id),
                      TemplatePaths::Soldier(id) + ".xml");
}
