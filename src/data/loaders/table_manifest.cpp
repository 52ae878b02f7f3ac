// Which table is which kind of record. Tables that come later may use the records of earlier ones.
#include "data/data_storage.h"
#include "data/records/heroes.h"
#include "data/records/languages.h"
#include "data/records/maps.h"
#include "data/records/power_items.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "data/records/units.h"
#include "framework/lock_scene.h"

namespace {

// ---- the usual ways to read a table ----

template <LocalDataType Kind>
constexpr DataLoader Rows(std::string_view path) {
    // The lambda captures nothing: Kind comes in as a template argument and the path is handed
    // back as `from`. That is what lets one template serve many entries of a constexpr table.
    return {path, [](TableLoad& load, std::string_view from) {
                // The record type follows from Kind through LocalDataRecord, so an entry cannot
                // pair a kind with the wrong record.
                load.Set<Kind>(CSVReader::ReadAndParseData<LocalDataRecord<Kind>>(load.Read(from)));
            }};
}

// The first row of a table; the record as it is without one, which is a fault.
template <class T>
T First(TableLoad& load, std::string_view path) {
    // Rows after the first are not looked at. The test for an empty table must come before
    // table[0], as there is no row to index otherwise.
    CsvTable table = load.Read(path);
    if (!table.IsEmpty()) return CSVReader::Parse<T>(table[0]);
    // The fault is put on row 0 with no column, since it concerns the table as a whole. The caller
    // still gets a default record and carries on.
    table.Fault(0, "", "has no row");
    return {};
}
template <LocalDataType Kind>
constexpr DataLoader FirstRow(std::string_view path) {
    return {path, [](TableLoad& load, std::string_view from) {
                // The braces make a list of one, so a kind with a single record is stored in the
                // same form as a kind with many. An empty table still leaves one default record
                // here, next to the fault from First.
                load.Set<Kind>({First<LocalDataRecord<Kind>>(load, from)});
            }};
}
// The first row of each table of a folder.
template <LocalDataType Kind>
constexpr DataLoader FirstRows(std::string_view path) {
    return {path, [](TableLoad& load, std::string_view from) {
                std::vector<LocalDataRecord<Kind>> records;
                // Records stand in the order in which List gives the files. A file without rows
                // still adds a default record, so the records of later files keep their positions:
                // with three files and the second empty, the third is still at index 2.
                for (const std::string& file : load.List(from))
                    records.push_back(First<LocalDataRecord<Kind>>(load, file));
                load.Set<Kind>(std::move(records));
            }};
}

// ---- tables that need more ----

template <std::vector<MapText> BaseData::*List>
void LoadMaps(TableLoad& load, std::string_view path) {
    // List is a pointer to a member of BaseData, so one body fills whichever list of maps the
    // manifest entry names.
    auto& maps = BaseData::Instance().*List;
    // These lists are appended to below and not replaced through Set, so without this a second
    // load would hold each map twice.
    maps.clear();
    // Only the path of a map is kept at this point; its table is not read here. The string is
    // moved out of the list, which is not used again.
    for (std::string& file : load.List(path)) maps.push_back({std::move(file)});
}

// All records of an enemy share its skills.
using EnemySkills = std::map<int, std::shared_ptr<const std::vector<SkillAllLevelData>>>;

// `known` is carried from one enemy table to the next by the caller. An id that was met before
// gets the same skill list again, and its skill files are not read a second time.
std::vector<BaseEnemyData> ReadEnemies(TableLoad& load, EnemySkills& known, std::string_view path,
                                       EnemyDataType type) {
    auto enemies = CSVReader::ReadAndParseData<BaseEnemyData>(load.Read(path));
    for (BaseEnemyData& enemy : enemies) {
        // For a new id this inserts a null pointer, which is filled before SetSkills uses it. For
        // a known id nothing is inserted and `it` points to the existing entry.
        auto [it, isNew] = known.try_emplace(enemy.id);
        if (isNew) {
            std::vector<SkillAllLevelData> skills;
            // Numbers without a file are skipped and leave no gap in the list. With files for
            // skills 0 and 2 alone, skill 2 ends up at index 1, so an index is not always the
            // number in the file name.
            for (int skill = 0; skill <= 10; ++skill) {
                std::string file =
                    "enemy/enemy_skills/enemy" + std::to_string(enemy.id) + "_skill" + std::to_string(skill);
                if (load.Exists(file)) skills.emplace_back().ParseData(load.Read(file));
            }
            // The list is finished before it is shared and is const from then on, because a change
            // made through one record would show in all the others with that id.
            it->second = std::make_shared<const std::vector<SkillAllLevelData>>(std::move(skills));
        }
        // Set after parsing, so the type depends on which table the enemy came from and not on
        // anything in the row.
        enemy.enemyDataType = type;
        enemy.SetSkills(it->second);
    }
    return enemies;
}

// The path argument is unused, as the five tables and the skill files have their own paths. All
// five reads must get the same `known` for the skills to be shared between them.
void LoadEnemies(TableLoad& load, std::string_view) {
    // The map itself ends with this function. The skill lists live on through the shared pointers
    // held by the records.
    EnemySkills known;
    auto normal = ReadEnemies(load, known, "enemy/enemy", EnemyDataType::NORMAL);
    auto hard = ReadEnemies(load, known, "enemy/enemy_hard", EnemyDataType::NIGHMARE);
    auto challenge = ReadEnemies(load, known, "enemy/enemy_challenge", EnemyDataType::CHALLENGE);
    // This has to stand before the moves below, which hand the contents of the three lists away.
    // Sizes of 80, 80 and 79 give one fault, but the tables are stored all the same. Only the
    // counts are compared, not the ids row by row.
    if (normal.size() != hard.size() || normal.size() != challenge.size())
        load.faults.push_back(
            "enemy/enemy.csv, enemy_hard.csv and enemy_challenge.csv have different numbers of rows");
    load.Set<LocalDataType::EnemyNormal>(std::move(normal));
    load.Set<LocalDataType::EnemyHard>(std::move(hard));
    load.Set<LocalDataType::EnemyChallenge>(std::move(challenge));
    // The tournament's enemies use their skills as in a challenge.
    load.Set<LocalDataType::EnemyTournament>(
        ReadEnemies(load, known, "enemy/enemy_tournament", EnemyDataType::CHALLENGE));
    load.Set<LocalDataType::EnemyGod>(
        ReadEnemies(load, known, "enemy/enemy_god", EnemyDataType::TRIALOFGODS));
}

// Kind says where the records are stored and Tower which id they get; the two must name the same
// tower in each manifest entry.
template <LocalDataType Kind, TowerType Tower>
constexpr DataLoader Towers(std::string_view path) {
    return {path,
            [](TableLoad& load, std::string_view from) {
                auto stages = CSVReader::ReadAndParseData<BaseTowerData>(load.Read(from));
                for (int i = 0; i < static_cast<int>(stages.size()); ++i) {
                    BaseTowerData& stage = stages[static_cast<size_t>(i)];
                    // Id and level come from the tower and the position of the row, replacing
                    // whatever parsing left in them. The order of the rows in the table therefore
                    // matters.
                    stage.id = static_cast<int>(Tower);
                    // Rows 0 to 3 give levels 0 to 3. Rows 4 and 5 stay at level 3 and get
                    // branches 1 and 2, for instance 5 - 3 = 2. Other rows keep the branch they
                    // had after parsing.
                    stage.level = std::min(i, 3);
                    if (i == 4 || i == 5) stage.branch = i - 3;
                }
                load.Set<Kind>(std::move(stages));
            },
            true};
}

// Heroes are read from folders numbered from 0. Since the loop stops at the first gap, the index
// of a hero in the list is always the number of its folder.
void LoadHeroes(TableLoad& load, std::string_view path) {
    std::vector<BaseHeroData> heroes;
    for (int i = 0; i < LockScene::Instance().LimitNumberHero; ++i) {
        const std::string folder = std::string(path) + "/" + std::to_string(i) + "/";
        // With folders 0, 1 and 3, heroes 0 and 1 are loaded and folder 3 is never reached.
        // LimitNumberHero can end the loop sooner.
        if (!load.Exists(folder + "hero_base")) break;
        // The reference holds for the rest of this round only: the next emplace_back may move the
        // records to new memory.
        BaseHeroData& hero = heroes.emplace_back(First<BaseHeroData>(load, folder + "hero_base"));
        // A wrong id is reported but not corrected, and the skills below are then looked up by
        // that id.
        if (hero.id != i)
            load.faults.push_back(folder + "hero_base.csv: id: must be the number of its folder");
        // What a level adds is read into the same record type as the hero itself, and kept apart
        // behind a pointer to const.
        hero.levelUpData =
            std::make_shared<const BaseHeroData>(First<BaseHeroData>(load, folder + "hero_upgrade"));
        for (const std::string& file : load.List(folder + "hero_skills")) {
            // At most four skills are taken, in the order of List; further files in the folder are
            // ignored.
            if (hero.skills.size() == 4) break;
            // The size is taken before the push, so the first file becomes skill 0 and the fourth
            // skill 3. The position of the file picks the skill object, which then parses its own
            // table.
            hero.skills.push_back(GetSkillHero(hero.id, static_cast<int>(hero.skills.size())));
            hero.skills.back().ParseData(load.Read(file));
        }
        // This table is optional: a hero without it raises no fault, whereas hero_upgrade is read
        // without such a test.
        if (load.Exists(folder + "hero_promote"))
            hero.promoteHeroDatas =
                CSVReader::ReadAndParseData<PromoteHeroData>(load.Read(folder + "hero_promote"));
    }
    load.Set<LocalDataType::Hero>(std::move(heroes));
}

void LoadSkinOffers(TableLoad& load, std::string_view path) {
    auto offers =
        CSVReader::ReadItemLocalData<UnlockHeroSkinItemData>(load.Read(path), "item_id", "item_type");
    // All offers get this one type, whatever was read from the item_type column.
    for (UnlockHeroSkinItemData& offer : offers) offer.type = ItemType::ShopSkinBundle;
    load.Set<LocalDataType::UNLOCK_HERO_SKIN>(std::move(offers));
}

// A map's conditions need not stand in one block.
void LoadChallenges(TableLoad& load, std::string_view path) {
    CsvTable table = load.Read(path);
    std::vector<ChallengeData> maps;
    for (size_t i = 0; i < table.Count(); ++i) {
        auto row = CSVReader::Parse<ChallengeData>(table[i]);
        // The search goes by mapId over the maps found so far, so records stand in the order in
        // which maps first appear. Rows for maps 3, 5 and 3 give two records, the first with the
        // conditions of rows 0 and 2. The first row of a map goes through AddData as well.
        auto known =
            std::find_if(maps.begin(), maps.end(), [&](const auto& map) { return map.mapId == row.mapId; });
        (known == maps.end() ? maps.emplace_back(std::move(row)) : *known).AddData(table[i]);
    }
    load.Set<LocalDataType::ChallengeMode>(std::move(maps));
}

template <LocalDataType Kind, PowerType Power>
constexpr DataLoader PowerUpgrades(std::string_view path) {
    return {path, [](TableLoad& load, std::string_view from) {
                // These tables are built by PowerUpUpgradeData itself, which is told the power,
                // and not by the row by row parse that Rows uses.
                load.Set<Kind>(PowerUpUpgradeData::ReadTable(load.Read(from), Power));
            }};
}

void LoadRunes(TableLoad& load, std::string_view path) {
    // Prices and enhancements are the same for all runes, so both tables are read once and each
    // rune holds a pointer to the shared, constant lists.
    auto price = std::make_shared<const std::vector<RunePrice>>(
        CSVReader::ReadAndParseData<RunePrice>(load.Read("rune/rune_compose")));
    auto enhance = std::make_shared<const std::vector<RuneEnhanceItemData>>(
        CSVReader::ReadAndParseData<RuneEnhanceItemData>(load.Read("rune/rune_enhance")));
    std::vector<RuneItemData> runes;
    const std::vector<std::string> files = load.List(path);
    for (const std::string& file : files) {
        RuneItemData& rune = runes.emplace_back(First<RuneItemData>(load, file));
        // Valid ids run from 0 up to, but not including, RuneType::None, so None has to stay
        // behind the real kinds in the enum. A rune outside that range is reported and still
        // added.
        if (rune.id < 0 || rune.id >= static_cast<int>(RuneType::None))
            load.faults.push_back(file + ".csv: id: there is no such kind of rune");
        rune.price = price;
        rune.enhance = enhance;
    }
    // This is the number of files, not the highest id. Each file adds exactly one rune, even when
    // it has no row, so it equals the length of the list.
    BaseData::Instance().configData.MaxNumberRune = static_cast<int>(files.size());
    load.Set<LocalDataType::RuneItem>(std::move(runes));
}

// The kind is worked out while loading, so it cannot be a template argument of Set. The records
// are wrapped by hand and stored through SetLocalData instead.
void SetEnhancement(TableLoad& load, LocalDataType kind, std::string_view file) {
    BaseData::Instance().SetLocalData(
        kind, std::make_unique<LocalRecords<EnhanceUnitData>>(
                  CSVReader::ReadItemLocalData<EnhanceUnitData>(load.Read(file), "index", "item_type")));
}
template <TowerType Tower>
constexpr DataLoader Enhancements(std::string_view path) {
    return {path, [](TableLoad& load, std::string_view from) {
                // The stage is the position of the file in the list, starting at 0. A file added
                // in the middle would shift all later ones to another kind.
                int stage = 0;
                for (const std::string& file : load.List(from))
                    SetEnhancement(load, GetEnhanceType(Tower, stage++), file);
            }};
}
void LoadMasterEnhancements(TableLoad& load, std::string_view path) {
    // Here the position of the file stands for the tower: the first file belongs to the TowerType
    // with value 0. The files must therefore be listed in the order of that enum.
    int tower = 0;
    for (const std::string& file : load.List(path))
        SetEnhancement(load, GetEnhanceMasterType(static_cast<TowerType>(tower++)), file);
}

using Kind = LocalDataType;
// Entries hold a path and a function, and some a flag as well. The position in this array matters,
// so keep a table behind those whose records it uses.
constexpr DataLoader kManifest[] = {
    {"map/maps", &LoadMaps<&BaseData::map_data>, true},
    {"map/challenge_maps", &LoadMaps<&BaseData::chanllenge_map_data>},
    {"map/tournament_maps", &LoadMaps<&BaseData::tournament_map_data>},
    {"map/daily_dungeons_topaz_maps", &LoadMaps<&BaseData::daily_dungeon_toppaz_data>},
    {"map/halloween_maps", &LoadMaps<&BaseData::halloween_map_data>},
    {"map/christmas_maps", &LoadMaps<&BaseData::christmas_map_data>},
    {"map/newyear_maps", &LoadMaps<&BaseData::newyear_map_data>},
    {"map/colosseum_maps", &LoadMaps<&BaseData::colosseum_map_data>},
    {"map/trial_of_gods_maps", &LoadMaps<&BaseData::trial_of_gods_map_data>},
    Rows<Kind::CONFIG_CAMPAIGN_ENERGY>("map/config_energy_campaign"),
    Rows<Kind::CONFIG_DAILY_DUNGEON_TOPAZ_ENERGY>("map/config_energy_daily_dungeon_topaz"),
    Rows<Kind::SIDE_GATE_DATA>("map/side_gate_data"),
    {"challenge/challenge_text_asset", &LoadChallenges},

    {"enemy", &LoadEnemies, true},
    {"environment/pineal_explode_data",
     [](TableLoad& load, std::string_view path) {
         // This record goes straight into a static member and not through Set, so it has no kind
         // of its own.
         EnvironmentDataLoader::PinealExplodeItem = First<PinealExplodeData>(load, path);
     }},
    FirstRow<Kind::POISON_AFFECT_STAT_DATA>("environment/posion_data"),
    FirstRow<Kind::BLEED_AFFECT_STAT_DATA>("environment/bleed_data"),

    Towers<Kind::Archer, TowerType::Archer>("tower/archer_tower"),
    Towers<Kind::Barrack, TowerType::Barrack>("tower/barrack_tower"),
    Towers<Kind::Mage, TowerType::Mage>("tower/mage_tower"),
    Towers<Kind::Golem, TowerType::Golem>("tower/golem_tower"),
    Towers<Kind::Dragon, TowerType::Dragon>("tower/dragon_tower"),
    Rows<Kind::SupportArcher>("support/support_archer"),
    Rows<Kind::SupportBarrack>("support/support_barrack"),
    Enhancements<TowerType::Archer>("enhance_tower/data_enhance_archer"),
    Enhancements<TowerType::Barrack>("enhance_tower/data_enhance_barrack"),
    Enhancements<TowerType::Mage>("enhance_tower/data_enhance_mage"),
    Enhancements<TowerType::Golem>("enhance_tower/data_enhance_golem"),
    Enhancements<TowerType::Dragon>("enhance_tower/data_enhance_dragon"),
    {"enhance_tower/data_enhance_archer_master", &LoadMasterEnhancements},  // of all towers

    {"hero/heroes", &LoadHeroes, true},
    {"hero/aldrych_skeleton",
     [](TableLoad& load, std::string_view path) {
         // The skeleton is stored beside the heroes in a static member, so it takes no place in
         // their list and no hero number.
         HeroDataLoader::AldrychSkeleton = First<BaseHeroData>(load, path);
     }},
    Rows<Kind::ShopExpHero>("hero/hero_exp"),
    Rows<Kind::ShopUnlockHero>("hero/hero_unlock"),
    Rows<Kind::HERO_SKIN>("hero_skin/hero_skin_data"),
    {"hero_skin/hero_skin_unlock", &LoadSkinOffers},
    Rows<Kind::TrialHero>("trial_hero/trial_hero"),
    Rows<Kind::MEMEBERSHIP_BENEFIT>("event/memebership_benefit_data"),

    FirstRows<Kind::Item>("power_up/power_up_item"),
    Rows<Kind::TowerUpgradeStar>("upgrade/tower_upgrade_star_require"),
    Rows<Kind::PowerUpUpgradeStar>("upgrade/power_up_upgrade_star_require"),
    Rows<Kind::TowerUpgradePurpleStar>("upgrade/tower_upgrade_star_purple_require"),
    FirstRows<Kind::TowerUpgrade>("upgrade/tower_upgrade_stats"),
    FirstRows<Kind::UpgradeStarPurple>("upgrade/tower_upgrade_purple_stats"),
    PowerUpgrades<Kind::PowerUpJupiterUpgradeStat, PowerType::Jupiter>("upgrade/power_up_upgrade_stats/0"),
    PowerUpgrades<Kind::PowerUpGlaciaUpgradeStat, PowerType::Glacia>("upgrade/power_up_upgrade_stats/1"),
    PowerUpgrades<Kind::PowerUpSolUpgradeStat, PowerType::Sol>("upgrade/power_up_upgrade_stats/2"),
    PowerUpgrades<Kind::PowerUpAsuraUpgradeStat, PowerType::Asura>("upgrade/power_up_upgrade_stats/3"),
    PowerUpgrades<Kind::PowerUpNyxUpgradeStat, PowerType::Nyx>("upgrade/power_up_upgrade_stats/4"),

    {"rune/runes_data", &LoadRunes},
    Rows<Kind::RuneSummon>("rune/rune_summon"),
    Rows<Kind::RUNE_RATE_TYPE_DATA>("rune/rune_rate_type_text"),
    Rows<Kind::Language>("language/language_text_asset"),
};

}  // namespace

// The span refers to the static array itself; nothing is copied, and it stays valid as long as the
// program runs.
std::span<const DataLoader> TableManifest() { return kManifest; }
