// An enemy is a row, a template, texts, two pictures and a table for each skill, and all have to fit.
#include <fmt/format.h>

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_skill.h"
#include "content/absences.h"
#include "content/content_check.h"
#include "content/sources.h"
#include "data/data_storage.h"
#include "data/game_limits.h"
#include "data/map_table.h"
#include "data/names/pool_ids.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"

// Loads the tables first, so callers need no step before it. If an id stands in both kinds, the
// normal row stays, because emplace does not replace an entry.
static std::map<int, const BaseEnemyData*> RowsOfEnemies() {
    DataStorage::Instance().LoadData();
    std::map<int, const BaseEnemyData*> rows;
    for (TableKind kind : {TableKind::EnemyNormal, TableKind::EnemyGod})
        for (const BaseEnemyData* row : BaseData::Instance().GetTableRows<BaseEnemyData>(kind))
            rows.emplace(row->id, row);
    return rows;
}

// Loads nothing itself: EnemiesFitTheirRows calls RowsOfEnemies first, which does. A map that
// cannot be read adds no ids.
static std::set<int> EnemiesInWaves() {
    std::set<int> ids;
    std::vector<std::string> faults;  // another check tells them
    for (const MapFile& map : BaseData::Instance().map_data)
        if (const auto table = ReadMapData::ReadUsualMap(map, &faults))
            for (const auto& wave : table->waves)
                for (const EnemySpawnInfo& enemy : wave) ids.insert(enemy.id);
    return ids;
}

ABSENCE_CHECK(PartsOfEnemies) {
    // Some parts of a text's key end in "_" and some do not, just as the keys are written: enemy 7
    // needs enemy/enemy_name7, but enemy/enemy_tag_7.
    for (const auto& [id, row] : RowsOfEnemies()) {
        const std::string place = fmt::format("tools/balance/enemies.csv, enemy {}", id);
        absences.NeedTemplate(TemplatePaths::Enemy(id), place);
        absences.NeedPicture(PathUtils::EnemyMiniIcon(id), place);
        absences.NeedPicture(PathUtils::GuideEnemyIcon(id), place);
        for (const char* text : {"name", "tag_", "skill_", "details", "new_details_"})
            absences.NeedText(fmt::format("enemy/enemy_{}{}", text, id), place);
    }
}

CONTENT_CHECK(EnemiesFitTheirRows) {
    const auto rows = RowsOfEnemies();
    const std::set<int> inWaves = EnemiesInWaves();
    constexpr std::string_view kStart = "templates/Enemies/enemy_";
    for (const std::string& file : ContentFiles("templates/Enemies", ".xml")) {
        int id = 0;
        // Takes what stands between the start and the last dot: "templates/Enemies/enemy_12.xml"
        // gives "12". A file with another start, or with no number there, is passed over.
        if (!file.starts_with(kStart) ||
            !ParseNumber(file.substr(kStart.size(), file.rfind('.') - kStart.size()), id))
            continue;
        auto tell = [&](const std::string& fault) { faults.push_back("content/" + file + ": " + fault); };
        std::vector<std::string> unread;  // another check tells them
        const auto root = ReadSceneFile(file, unread);
        if (!root) continue;
        const BaseEnemy* enemy = root->Get<BaseEnemy>();
        // Both have to hold before going on: the lines below use enemy without asking again, and
        // rows.at(id) would throw for an id without a row.
        if (!enemy || !rows.contains(id)) {
            tell(enemy ? "tools/balance/enemies.csv has no row for this enemy" : "carries no enemy");
            continue;
        }
        if (enemy->id != id) tell(fmt::format("its id is {}, not that of its name", enemy->id));
        if (!enemy->myIcon) tell("has no myIcon");

        size_t skills = 0;
        // Counts the skills on the whole template, to be held against the number of tables that
        // the row has. Only the counts are compared here, not which skill belongs to which table.
        root->ForEach<BaseSkillEnemy>([&](BaseSkillEnemy&) { ++skills; }, true);
        if (const size_t tables = rows.at(id)->SkillTables().size(); skills != tables)
            tell(fmt::format("carries {} skills, but tools/balance/enemy_skills.csv gives it {}", skills,
                             tables));
        // The marker of a wave warns of fliers and bosses by these lists. Gods and their helpers come in no
        // wave, and some bosses with the script of their map.
        if (id >= EnemyIdConstants::ASURA_GOD) continue;
        // Tells a difference in either direction: a flier that the list lacks, and a listed enemy
        // that does not fly.
        if (enemy->IsType(UnitType::FLY) != (std::ranges::count(ConfigStatics::listFlyEnemyId, id) > 0))
            tell("myType and listFlyEnemyId in src/data/game_limits.h differ on whether it flies");
        // Asked only of enemies that some wave holds, so a boss that comes in no wave may be
        // missing from the list.
        if (inWaves.contains(id) &&
            enemy->IsBoss() != (std::ranges::count(ConfigStatics::listBossEnemyId, id) > 0))
            tell("myType and listBossEnemyId in src/data/game_limits.h differ on whether it is a boss");
    }
}

CONTENT_CHECK(EnemySkillsSayWhatTheirNumbersMean) {
    const std::string path = "tools/balance/enemy_skills.csv";
    const CsvTable table(path, ProjectFile(path), &faults);
    for (size_t i = 0; i < table.Count(); ++i)
        if (table[i].Find("meaning").value_or("").empty())
            table.Fault(static_cast<int>(i) + 2, "meaning", "say what this number does, with its unit");
}

// What a class reads of its skill's table, and the class that it is derived from.
struct TableReader {
    // Empty until a "public" is found outside all braces. EnemySkillsReadTheirNumbers takes an
    // empty base to mean that there is no such skill.
    std::string base;
    // Written as Plain leaves them, in small letters without "_", so whoever looks for a column
    // has to pass it through Plain first.
    std::set<std::string> columns;
};

// The same for "time_per_time" in a table and timePerTime in the code.
static std::string Plain(std::string_view name) {
    std::string plain;
    for (char c : name)
        if (c != '_') plain += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return plain;
}

// Walks the words of the battle code and puts each column that is read down to the class whose
// code surrounds it. A class is recognised by its declaration, or by its name before "::" where a
// method is defined outside it.
static std::map<std::string, TableReader> TableReaders() {
    // Words that stand for reading a column although no "data." or "skill." comes before the
    // column's name.
    const std::map<std::string, std::string> readBy = {
        {"StartCooldown", "cooldown"}, {"TypeOfDamage", "damagetype"}, {"ListedEnemies", "content"}};
    std::map<std::string, TableReader> readers;
    for (const SourceFile& file : Sources()) {
        if (!file.path.starts_with("src/battle/")) continue;
        // What comes before the first class of a file goes to the entry with the empty name. The
        // pointer stays good while readers grows, since a std::map does not move its entries.
        TableReader* reader = &readers[""];
        int depth = 0;
        for (size_t i = 0; i < file.tokens.size(); ++i) {
            const std::string &word = file.Word(i), &next = file.Word(i + 1);
            // Only outside all braces can the class change. Inside a body, "public" is a mere
            // label and "Other::Call(" is a call, and neither may redirect what is read.
            if (depth == 0) {
                // "class X;" only announces a class and must not take over the words that follow.
                if (word == "class" && file.Word(i + 2) != ";") reader = &readers[next];
                if (word == "public" && reader->base.empty()) reader->base = next;
                if (next == "::" && file.Word(i + 3) == "(") reader = &readers[word];
            }
            depth += (word == "{") - (word == "}");
            if (const auto column = readBy.find(word); column != readBy.end())
                reader->columns.insert(column->second);
            if (word != "data" && word != "skill") continue;
            if (next == ".") reader->columns.insert(Plain(file.Word(i + 2)));
            // The arrow comes as two words, "-" and ">", so the column's name stands one word
            // further on than after a dot.
            if (next == "-" && file.Word(i + 2) == ">") reader->columns.insert(Plain(file.Word(i + 3)));
        }
    }
    return readers;
}

CONTENT_CHECK(EnemySkillsReadTheirNumbers) {
    // These are cast after certain blows, and wait for no cooldown.
    const std::set<std::string> castByHits = {"LongbowHunterSkill0", "ReefBreakerSkill0"};
    std::map<std::string, TableReader> readers = TableReaders();
    const std::string path = "tools/balance/enemy_skills.csv";
    const CsvTable table(path, ProjectFile(path), &faults);
    struct Skill {
        std::string name;
        std::map<std::string, int> lines;  // of its columns
    };
    std::map<std::string, Skill> skills;
    for (size_t i = 0; i < table.Count(); ++i) {
        auto cell = [&](const char* column) { return std::string(table[i].Find(column).value_or("")); };
        // The table has one row for each number, so the rows of one skill are gathered under a key
        // such as "12,0". If their classes differ, the last row's is used.
        Skill& skill = skills[cell("enemy") + "," + cell("skill")];
        skill.name = cell("class");
        skill.lines[cell("column")] = static_cast<int>(i) + 2;
    }
    for (const auto& [id, skill] : skills) {
        // Faults of the skill as a whole are told at the row of its alphabetically first column,
        // since the map is sorted by column.
        const int line = skill.lines.begin()->second;
        if (readers[skill.name].base.empty()) {
            table.Fault(line, "class", "there is no skill " + skill.name);
            continue;
        }
        // A skill also reads what its bases read, up to but without BaseSkillEnemy. Merging takes
        // entries out of its source, so it is given a copy; otherwise the next skill with the same
        // base would find its columns gone.
        std::set<std::string> read;
        for (std::string name = skill.name; !name.empty() && name != "BaseSkillEnemy";
             name = readers[name].base)
            read.merge(std::set(readers[name].columns));
        // Without a table there is no skill, so one that needs no number has a cooldown.
        if (read.empty()) read.insert("cooldown");

        // First the rows that nobody reads, then below the numbers that are read but have no row.
        for (const auto& [column, at] : skill.lines)
            if (!read.contains(Plain(column)))
                table.Fault(at, "column", skill.name + " does not read " + column);
        // Goes by the fields of SkillData, so other names found behind "data." in the code, such
        // as those of methods, are not asked for in the table.
        for (const FieldInfo& field : TypeOf<SkillData>().fields) {
            const std::string column(field.name);
            if (!read.contains(Plain(column)) || skill.lines.contains(column)) continue;
            if (column != "cooldown" || !castByHits.contains(skill.name))
                table.Fault(line, "column", skill.name + " reads " + column + ", which has no row");
        }
    }
}
