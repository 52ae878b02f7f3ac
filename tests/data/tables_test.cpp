// What becomes of the game when a table is broken, and how a battle's map is read.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "cloud/game_remote_config.h"
#include "content/content_check.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/loaders/hero_data_loader.h"
#include "data/map_table.h"
#include "data/records/heroes.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "data/text/server_messages.h"
#include "engine/core/content.h"
#include "engine/storage/preferences.h"
#include "platform/device_clock.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

namespace {

namespace fs = std::filesystem;

// A copy of the game's tables that a test may spoil.
class TableFiles : public testing::Test {
  protected:
    // The copies are made while Content::folder still names the original, so the switch to the
    // copy has to come after them. Without the recursive option only files directly under tables
    // would be copied. The first remove_all clears what an earlier run with the same process id
    // may have left, as copying onto existing files would fail.
    TableFiles() {
        fs::remove_all(folder);
        fs::create_directories(folder);
        fs::copy(fs::path(Content::folder) / "tables", folder / "tables", fs::copy_options::recursive);
        fs::copy(fs::path(Content::folder) / "settings", folder / "settings");
        fs::create_directory_symlink(fs::path(Content::folder) / "texts", folder / "texts");
        Content::folder = folder;
        // Only lines of level Error are gathered, one per line, so an empty log means that no
        // error was told. The listener holds this fixture's address and must be taken off before
        // log is gone.
        Log::listener = [this](Log::Level level, std::string_view line) {
            if (level == Log::Level::Error) (log += line) += "\n";
        };
    }
    // The listener goes first, so nothing said while resetting reaches the fixture. Then the
    // folder is put back and both singletons are reset, or the next test would start with the
    // spoilt records of this one.
    ~TableFiles() override {
        Log::listener = nullptr;
        Content::folder = before;
        BaseData::Reset();
        DataStorage::Reset();
        fs::remove_all(folder);
    }
    // The old text of the file is replaced as a whole. The stream is a temporary that closes at
    // the end of the statement, so a load that follows at once finds all of the text. Folders are
    // not created here: a file in a new one would silently not be written.
    void Write(const std::string& file, const std::string& text) {
        std::ofstream(folder / "tables" / file) << text;
    }

    // Filled before the constructor's body changes Content::folder, so it keeps the original for
    // the destructor.
    const std::string before = Content::folder;
    // The process id keeps tests that run side by side out of each other's files. Tests of one
    // process share the name, one after another.
    const fs::path folder = fs::temp_directory_path() / ("tables" + std::to_string(getpid()));
    std::string log;
};

// Each case spoils one file, loads everything and puts the file back. A playable fault is logged
// like any other, but LoadData still returns true and RequiredFault stays empty; otherwise both
// must tell of the failure.
TEST_F(TableFiles, ABrokenTableIsNamedAndLeavesNoRecord) {
    using Kind = TableKind;
    struct Case {
        const char* file;
        const char* from;  // empty: the file is missing
        const char* to;
        bool isPlayable;
        const char* told;
        // The kind that must end with no rows at all, even if just one row was bad. Cases that
        // leave it out still run the check with None, which must count 0 too.
        Kind emptied = Kind::None;
    };
    for (const Case& c : {
             Case{"enemy/enemy.csv", "\n0,48,", "\n0,much,", false, "enemy.csv:2: health: \"much\"",
                  Kind::EnemyNormal},
             Case{"enemy/enemy_hard.csv", "\n5,", "\n,", false, "enemy_hard.csv: [ReadEnemy]",
                  Kind::EnemyNormal},
             Case{"enemy/enemy_skills/enemy16_skill2.csv", "", "", false, "enemy16_skill2.csv: is missing"},
             Case{"tower/mage_tower.csv", "\n", "\n,", false, "mage_tower.csv: has no row"},
             Case{"tower/skill_data/mystic_skill0_data.csv", "", "", false,
                  "mystic_skill0_data.csv: is missing"},
             Case{"hero/heroes/2/hero_base.csv", "\n2,", "\n3,", false, "must be the number of its folder"},
             Case{"hero/heroes/14/hero_base.csv", "", "", false, "14/hero_base.csv: is missing", Kind::Hero},
             Case{"hero/heroes/3/hero_skills/3.csv", "", "", false, "hero_skills/3.csv: is missing"},
             Case{"hero/hero_unlock.csv", "\n1,1,7,0,", "\n1,1,7,15OO,", false, "price: \"15OO\"",
                  Kind::ShopUnlockHero},
             Case{"map/maps/40.csv", "", "", false, "map/maps/40.csv: is missing"},
             Case{"map/challenge_maps/7.csv", "", "", true, "challenge_maps/7.csv: is missing"},
             Case{"map/config_energy_campaign.csv", "", "", false, "config_energy_campaign.csv: is missing"},
             Case{"power_up/power_up_item/2.csv", "", "", false, "power_up_item/2.csv: is missing",
                  Kind::Item},
             Case{"upgrade/tower_upgrade_stats/4.csv", "", "", false,
                  "tower_upgrade_stats/4.csv: is missing"},
             Case{"rune/runes_data/4.csv", "\n4,", "\n20,", false, "[Rune] Not implement type: 20",
                  Kind::RuneItem},
             Case{"rune/runes_data/4.csv", "\n", "\n,", false, "runes_data/4.csv: has no row",
                  Kind::RuneItem},
             Case{"hero_skin/hero_skin_data.csv", "28.4", "2 8", true,
                  "hero_skin_data.csv:3: health: \"2 8\"", Kind::HERO_SKIN},
             Case{"enhance_tower/data_enhance_golem/3.csv", "attack,", "Attack,", true, "stats_gain",
                  Kind::EnhanceGolem3},
             Case{"map/side_gate_data.csv", "wave_trigger", "wave", true,
                  "wave_trigger: this column is missing", Kind::SIDE_GATE_DATA},
         }) {
        SCOPED_TRACE(c.file);
        // Taken before the damage, as it is both the source of the spoilt text and what is written
        // back at the end of the case.
        const std::string good = *Content::Read("tables/" + std::string(c.file));
        if (*c.from)
            Write(c.file, ReplaceAll(good, c.from, c.to));
        else
            fs::remove(folder / "tables" / c.file);
        // Words left from the case before could otherwise satisfy the search below.
        log.clear();
        // Nothing is reset between cases, so the records that the last load filled must go as
        // well. Hero, for one, was read in the cases before the one that expects it empty.
        EXPECT_EQ(DataStorage::Instance().LoadData(), c.isPlayable);
        EXPECT_EQ(DataStorage::Instance().RequiredFault().empty(), c.isPlayable);
        EXPECT_NE(log.find(c.told), std::string::npos) << log;
        EXPECT_EQ(BaseData::Instance().CountTableRows(c.emptied), 0);
        // This holds even in the case that removes map/maps/40.csv: the list of maps is counted
        // apart from the files of the single maps.
        EXPECT_EQ(BaseData::Instance().CountTableRows(Kind::Map), 41);
        EXPECT_EQ(BaseData::Instance().CountTableRows(Kind::PowerUpUpgradeStar), 5) << "the others are read";
        Write(c.file, good);
    }
}

// A column may be absent and a cell may be empty without a fault. The first edit cuts a whole
// column out, three characters of the header and the "4," that begins a row, yet the record must
// still be found under 4.
TEST_F(TableFiles, WhatATableMayLeaveOut) {
    Write("rune/runes_data/4.csv",
          ReplaceAll(Content::Read("tables/rune/runes_data/4.csv")->substr(3), "\n4,", "\n"));
    // Just four columns, two of them with nothing in their cells: the load has to go through all
    // the same.
    Write("hero/heroes/0/hero_base.csv", "id,health,damage_type,ranged_damage_type\n0,5,,\n");
    ASSERT_TRUE(DataStorage::Instance().LoadData()) << log;
    EXPECT_EQ(BaseData::Instance().GetTableRow<TableKind::RuneItem>(4)->GetRuneType(), RuneType::AttackSpeed);
}

// A record of one column. Bundle keeps its value and drops the rest.
struct Condition {
    int value = 0;
    static void Describe(Type<Condition>& t) { t.Field("value", &Condition::value); }
};
// One record made of several rows: the BaseItem part is described by columns, while the two lists
// are filled through AddData and AddCondition and so are not in Describe.
struct Bundle : BaseItem {
    std::vector<BaseItem> itemList;
    std::vector<int> conditions;
    void AddData(const CsvRow& row) { itemList.push_back(row.Read<BaseItem>()); }
    void AddCondition(const Condition& condition) { conditions.push_back(condition.value); }
    static void Describe(Type<Bundle>& t) { t.Base<BaseItem>(); }
};
// Comes before Bundle among the bases of SpecialBundle, so the Bundle part may start at another
// address than the whole object. A table that passed raw addresses between the classes could then
// hand out a wrong pointer.
struct Padding {
    int64_t before = 0;
};
struct SpecialBundle : Padding, Bundle {
    static void Describe(Type<SpecialBundle>& t) { t.Base<Bundle>(); }
};

// Follows four rows through the ways of building a list. The item_id groups 1 and 2 become
// positions 1 and 2, and position 0 gets a filler. Bundle 1 reads quantities 0, 5 and 6; its first
// item has type -1 and is dropped, which leaves 5 and 6. The last item also has -1 but stays, as
// only the first is looked at.
TEST_F(TableFiles, BundlesOfSeveralClassesAreOneList) {
    constexpr TableKind kind = TableKind::ShopSaleBundle;
    Write("usual.csv", "item_id,quantity\n0,1\n");
    Write("variant.csv", "item_id,id,quantity,type\n1,2,0,-1\n1,0,5,0\n1,0,6,-1\n2,0,7,0\n");
    Write("conditions.csv", "item_id,value\n2,10\n9,20\n");
    // With "flag" among the names given here, Variant picks the second file; for a name that is
    // not given, such as "other" below, it picks the first.
    TableLoad load({"flag"});
    load.Into<Bundle>(kind)
        .GroupedByPosition(load.Variant("flag", "usual", "variant"),
                           [](auto& line, const CsvRow& row, int id) -> Bundle& {
                               // The id is that of the group, not the row's id column: the first
                               // row has 2 there and makes no SpecialBundle, while the row behind
                               // position 2 has 0.
                               if (id == 2) return line.Add(row.Read<SpecialBundle>());
                               return line.Add(row.Read<Bundle>());
                           })
        .DropFirstItem(ItemType::None)
        .TypesByPosition({ItemType::Hero}, 2)
        .ConditionsByPosition<Condition>("conditions");
    const BaseData& data = BaseData::Instance();
    const auto& bundles = data.GetTableRows<Bundle>(kind);
    ASSERT_EQ(bundles.size(), 3u) << log;
    EXPECT_TRUE(bundles[0]->itemList.empty()) << "it only fills the gap, though its item has the id 2";
    ASSERT_EQ(bundles[1]->itemList.size(), 2u);
    EXPECT_EQ(bundles[1]->itemList[1].quantity, 6);
    // Conditions go by the order of their groups here, whatever item_id says: the second group, 9
    // with the value 20, lands on position 1.
    EXPECT_EQ(bundles[1]->conditions, std::vector{20});
    EXPECT_EQ(data.GetTableRows<BaseItem>(kind).at(2)->type, ItemType::Hero);
    // Both sides must be the same object, though one is reached as SpecialBundle and the other as
    // Bundle.
    EXPECT_EQ(data.GetTableRow<SpecialBundle>(kind, 2), bundles[2]);
    EXPECT_EQ(log, "");
    // Position 1 is a plain Bundle, so asking for the derived class gives null. For the whole list
    // one record of another class is enough to make the answer empty, although position 2 would
    // fit.
    EXPECT_FALSE(data.GetTableRow<SpecialBundle>(kind, 1));
    EXPECT_TRUE(data.GetTableRows<SpecialBundle>(kind).empty());

    // Without positions there is no filler: item_id 1 is row 0 and item_id 2 is row 1. Matched by
    // id, the condition of 2, which is 10, therefore appears at row 1.
    load.Into<Bundle>(kind).GroupedBy("variant", "item_id").ConditionsById<Condition>("conditions");
    EXPECT_EQ(data.GetTableRow<Bundle>(kind, 1)->conditions, std::vector{10});
    // All rows go into one record, so the last one decides: its quantity is 7.
    load.Into<Bundle>(kind).OneRecord("variant");
    EXPECT_EQ(data.GetTableRow<Bundle>(kind, 0)->quantity, 7);
    // usual.csv has a single row, at position 0, and a type for position 1 needs two. The fault
    // names the file that was really read, and the kind is left with no records, not with a
    // half-finished one.
    load.Into<Bundle>(kind)
        .Rows(load.Variant("other", "usual", "variant"))
        .TypesByPosition({ItemType::Hero}, 1);
    EXPECT_EQ(load.faults, std::vector<std::string>{"tables/usual.csv: needs 2 records"});
    EXPECT_EQ(data.CountTableRows(kind), 0);
}

// The address of a record tells whether its table was read again: the summon table belongs to
// another loader, so the pointer must be the same afterwards. The new price shows that the loader
// did run, and the heroes it also reads must still be there.
TEST_F(TableFiles, OneLoaderReadsItsTablesAgainAndNoOthers) {
    DataStorage& storage = DataStorage::Instance();
    ASSERT_TRUE(storage.LoadData());
    const BaseData& data = BaseData::Instance();
    const auto* summon = data.GetTableRow<BaseItem>(TableKind::RuneSummon, 0);
    Write("hero/hero_unlock.csv", "id,price\n0,77\n");
    storage.ReloadData<HeroDataLoader>();
    EXPECT_EQ(data.GetTableRow<TableKind::ShopUnlockHero>(0)->price, 77);
    EXPECT_GT(data.GetTableRow<TableKind::Hero>(0)->Total().health, 0);
    EXPECT_EQ(data.GetTableRow<BaseItem>(TableKind::RuneSummon, 0), summon);
    EXPECT_EQ(log, "");
}

TEST_F(TableFiles, ServerMessagesCanComeFromTheirTables) {
    // The provider is exchanged before LoadData, which fills it. The checks up to the last line
    // are EXPECT, not ASSERT, since an early return would leave this provider in place for other
    // tests.
    auto usual = std::exchange(ServerMessages::_messageProvider, std::make_unique<CSVMessageProvider>());
    // A comma would end the cell, so the table writes "|" and the reader turns it into a comma.
    Write("server_message/server_message_text_asset.csv", "code,message,key\n2,Later| please,SERVER_ERROR\n");
    // A code that comes twice is told in the log and yields the default message, not either of the
    // two texts. The load as a whole still succeeds.
    Write("server_message/gift_code_message_text_asset.csv", "code,message,key\n0,No,FAIL\n0,Never,FAIL\n");
    EXPECT_TRUE(DataStorage::Instance().LoadData());
    EXPECT_EQ(ServerMessages::GetServerMessage(ServerMessageKey::SERVER_ERROR), "Later, please");
    EXPECT_EQ(ServerMessages::GetServerMessage(GiftCodeServerMessageKey::FAIL),
              ServerMessages::DefaultMessage());
    EXPECT_NE(log.find("code: 0 comes twice"), std::string::npos);
    ServerMessages::_messageProvider = std::move(usual);
}

// A second load must not pull records from under those who still hold pointers to them. The old
// pointer is read after the reload, but no more once FreeOldData has run; from there on the record
// is looked up anew.
TEST_F(TableFiles, OldRecordsLastUntilTheyAreFreed) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    BaseData& data = BaseData::Instance();
    const BaseEnemyData* old = data.GetTableRow<TableKind::EnemyNormal>(0);
    const float health = old->health;
    Write("enemy/enemy.csv", ReplaceAll(*Content::Read("tables/enemy/enemy.csv"), "\n0,48,", "\n0,96,"));
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    EXPECT_EQ(old->health, health);
    EXPECT_EQ(data.GetTableRow<TableKind::EnemyNormal>(0)->health, 96);
    data.FreeOldData();
    EXPECT_EQ(data.GetTableRow<TableKind::EnemyNormal>(0)->health, 96);
    // An id that does not exist and a record of another class both give null, so callers can test
    // the pointer.
    EXPECT_FALSE(data.GetTableRow<TableKind::EnemyNormal>(-1));
    EXPECT_FALSE(data.GetTableRow<BaseHeroData>(TableKind::EnemyNormal, 0)) << "another type of record";
}

// A player who has something of everything, and the game's start with him.
class SavedPlayer : public TableFiles {
  protected:
    // The first Start gives a new player on good tables, who is then filled and saved. The second
    // reads him back, and only then are his texts kept: whatever loading and refreshing change in
    // a healthy record is already in them, and later comparisons can be exact.
    SavedPlayer() {
        DeviceClock::utcNow = [] { return DeviceClock::kRehearsalStart; };  // his record tells the time
        Preferences::Close();
        Start();
        BaseUser& user = BaseUser::Instance();
        for (MapItem& map : user.ProgressData.Maps) map.star = 7;
        for (HeroItem& hero : user.ProgressData.Heroes)
            hero.SetUnlock(true), hero.level = 5, hero.levelPromote = 2;
        for (PowerItem& item : user.ProgressData.Powers) item.quantity = 50;
        // Each tree keeps its number of levels, as assign takes the present size, and just the
        // values become 2.
        for (auto* trees : {&user.ProgressData.TowerUpgrades, &user.ProgressData.PowerUpUpgrades,
                            &user.ProgressData.TowerUpgradesPurple})
            for (Upgrade& tree : *trees) tree.itemLevels.assign(tree.itemLevels.size(), 2);
        // Relies on None standing right after the last kind in the enum, so a new kind placed
        // before it is covered too.
        for (int kind = 0; kind < static_cast<int>(RuneType::None); ++kind)
            user.Accessories.Runes.AddRune(RuneItem(kind, 1, 4, 3));
        for (ItemType type : {ItemType::DaenaSkinHalloween, ItemType::CampaignEnergy,
                              ItemType::DailyDungeonTopazEnergy, ItemType::BronzeHammer})
            RewardUtils::GiveGifts(BaseItem(0, 60, type), true, "test");
        user.ProgressData.GetHeroItem(2)->SetSkinSelect(GetSkinId(ItemType::DaenaSkinHalloween, 0));
        user.UserTowerEnhanceData.EnhanceLevelOf(TowerType::Golem, 3).RaiseEnhanceLevel(4);
        user.GuideData.UnlockAllEnemy();
        user.GuideData.UnlockAllTower();
        user.TutorialData.AddAllTutorialComplete();
        // Must come before Start, which forgets the player in memory and reads him from
        // Preferences.
        AutoSaveData::Instance().Save();
        Start();
        saved = BaseUser::Instance().Texts();
    }
    // Runs before the base destructor, so the player is let go while the tables and their folder
    // still exist.
    ~SavedPlayer() override {
        BaseUser::Forget();
        Preferences::Close();
    }
    // Acts like a new launch: player and tables are dropped, but Preferences stay open and carry
    // the record over. If the tables are not playable it returns before the player is loaded.
    // Otherwise it saves at once, so anything lost in loading is written out, where
    // ExpectNothingLost can see it.
    void Start() {
        BaseUser::Forget();
        BaseData::Reset();
        log.clear();
        if (!DataStorage::Instance().LoadData()) return;
        BaseUser::Instance().LoadData();
        BaseUser::Instance().RefreshData();
        AutoSaveData::Instance().Save();
    }
    // Compares the stored texts, not the objects in memory, and looks just at the keys that were
    // there at first: new ones are no fault.
    void ExpectNothingLost() {
        for (const auto& [key, text] : saved) EXPECT_EQ(Preferences::Instance().GetText(key), text) << key;
    }

    World world;
    RecordTexts saved;
};

TEST_F(SavedPlayer, KeepsWhatShorterTablesDoNotHave) {
    for (const std::string file :
         {"enemy/enemy.csv", "enemy/enemy_hard.csv", "enemy/enemy_challenge.csv", "tower/dragon_tower.csv"}) {
        // Searching from the last character but one steps over a closing line break, so a whole
        // row goes. In "h\n1\n2\n" the search starts at the 2, finds the break before it and
        // leaves "h\n1".
        const std::string text = *Content::Read("tables/" + file);
        Write(file, text.substr(0, text.rfind('\n', text.size() - 2)));
    }
    // Set before Start, which is where it takes effect, and reset before the ASSERT, which could
    // leave the test early. Four heroes are then in memory, while the stored text must still have
    // all of them.
    BuildSettings::Instance().LimitNumberHero = 4;
    Start();
    BuildSettings::Reset();
    ASSERT_TRUE(BaseUser::Instance().IsDataLoaded()) << log;
    EXPECT_EQ(BaseUser::Instance().ProgressData.Heroes.size(), 4u);
    ExpectNothingLost();
}

// The first cell below the header that holds a number, spoilt. A table of words gets a row that lacks them.
std::string WithBadCell(std::string text) {
    // This is the end of the header, so digits in column names are passed over. A text with no
    // line break gives npos, finds no digit and gets the extra row as well.
    size_t at = text.find('\n');
    if (text.find_first_of("0123456789", at) == std::string::npos) return text + "x,\n";
    while (!std::isdigit(text.at(at + 1))) at = text.find_first_of(",\n", at + 1);
    // Puts the letters right after the cell's first digit: "\n48," becomes "\n4O?8,". A cell
    // counts only if it starts with a digit.
    return text.insert(at + 2, "O?");
}

// As the battle of that map does when it starts.
void ReadIfMap(const std::string& file) {
    // The readers take the name without its extension. Their results are dropped here, as only the
    // faults they log are wanted. The special folders are asked for first, because their names
    // contain "maps/" too and would otherwise be read as usual maps.
    const MapFile map{file.substr(0, file.rfind('.'))};
    if (file.starts_with("map/tournament_maps/"))
        ReadMapData::ReadMapTournament(map);
    else if (file.starts_with("map/colosseum_maps/"))
        ReadMapData::ReadMapColosseum(map);
    else if (file.starts_with("map/trial_of_gods_maps/"))
        ReadMapData::ReadMapTrialOfGods(map);
    else if (file.find("maps/") != file.npos)
        ReadMapData::ReadUsualMap(map);
}

using LongTables = SavedPlayer;
// Tries three damages on each table found, so a new table is covered without a change here. The
// path must be in the log and the player's texts must be unchanged, whether or not the game can go
// on. The alias gives this test a suite name of its own, by which it can be run or left out.
TEST_F(LongTables, AnyBrokenFileIsNamedAndCostsThePlayerNothing) {
    int tried = 0, played = 0;
    for (const std::string& path : ContentFiles("tables", ".csv")) {
        // Both are taken before any damage. The name loses its leading "tables/", which Write adds
        // itself.
        const std::string file = path.substr(path.find('/') + 1), good = *Content::Read(path);
        const std::pair<const char*, std::optional<std::string>> damages[] = {
            {"missing", std::nullopt}, {"emptied", ""}, {"with a bad cell", WithBadCell(good)}};
        // A table's variant is read only while the remote settings ask for it.
        for (std::string_view flag : {GameRemoteConfig::MileageShop, GameRemoteConfig::SaleBundleShop,
                                      GameRemoteConfig::HeroBundleShop})
            DataStorage::Instance().SetRemoteFlag(std::string(flag), file.starts_with("shop/ab_"));
        for (const auto& [damage, text] : damages) {
            SCOPED_TRACE(file + " " + damage);
            if (text)
                Write(file, *text);
            else
                fs::remove(folder / path);
            Start();
            // A missing map is not read here, so the load itself has to tell of it; a damaged one
            // may be noticed only when its battle reads it.
            if (text) ReadIfMap(file);
            EXPECT_NE(log.find(path), std::string::npos) << log;
            ExpectNothingLost();
            ++tried, played += BaseUser::Instance().IsDataLoaded();
            // Puts the stored texts back, so that a loss under one damage is not counted again
            // under the next.
            for (const auto& [key, record] : saved) Preferences::Instance().SetText(key, record);
        }
        Write(file, good);
    }
    std::cout << tried << " starts, of which " << played << " went on to the player\n";
}

// Ends with a comma, so each test can append the columns of its own mode.
constexpr const char* kStart =
    "wave,no,time,enemy_id,gate,lane,gold,health,time_show_button_next,time_auto_next_wave,";

TEST_F(TableFiles, CampaignMaps) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    const MapFile map{"map/test"};
    const std::string header = std::string(kStart) + "rate_3_star,rate_2_star,tower_lock,limit_total_wave\n";
    // Rows may stop early, and what they leave out takes defaults: an empty lane is -1. The last
    // row belongs to wave 0 although wave 1 came before it. Empty pieces between separators are
    // skipped: 0_3__1 and 2_1_0 are two towers, and the first has branch 1.
    Write("map/test.csv",
          header + "0,0,0,5,0,,200,20,5,15,18,10,0_3__1@@2_1_0,1\n0,1,1.5,3,1,2\n1,0,0,5,0\n0,2,1,4,0\n");
    auto table = ReadMapData::ReadUsualMap(map);
    ASSERT_TRUE(table) << log;
    EXPECT_EQ(table->startGold, 200);
    EXPECT_EQ(table->limitWaveDisplay, 1);
    EXPECT_EQ(table->maxBonusGem, 0);
    ASSERT_EQ(table->waves.size(), 2u);
    EXPECT_EQ(table->waves[0].size(), 3u) << "a wave may go on after the next has begun";
    EXPECT_EQ(table->waves[0][0].lane, -1);
    EXPECT_EQ(table->waves[0][1].lane, 2);
    ASSERT_EQ(table->forbiddenTowers.size(), 2u);
    EXPECT_EQ(table->forbiddenTowers[0].branch, 1);

    // Each of these must give no table: wave 1 left out between 0 and 2, an enemy 5000, an enemy
    // 42, a locked tower with two numbers where three are needed, no gold, a row that ends after
    // the enemy, and no row at all.
    for (const char* row : {"0,0,0,5,0,,200,20,5,15,18,10,\n2,0,0,5,0", "0,0,0,5000,0,,200,20,5,15,18,10,",
                            "0,0,0,42,0,,200,20,5,15,18,10,", "0,0,0,5,0,,200,20,5,15,18,10,1_2",
                            "0,0,0,5,0,,,20,5,15,18,10,", "0,0,0,5", ""}) {
        Write("map/test.csv", header + row);
        EXPECT_FALSE(ReadMapData::ReadUsualMap(map)) << row;
    }
}

TEST_F(TableFiles, MapsOfOtherModes) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    const MapFile map{"map/test"};
    // Wave 2 has no enemies of its own. Its first row takes wave 1, enemies 6 and 7, at 20
    // percent; its second names wave 2 itself and doubles those two at 50, which makes four. The
    // row's increase replaces the enemy's own: 7 has 10 in wave 1 but 0.2 here.
    Write("map/test.csv", std::string(kStart) +
                              "loop,health_increment\n0,0,0,5,0,,200,20,5,15,,\n1,0,0,6,0,,,,,,,\n"
                              "1,0,2,7,0,,,,,,,10\n2,,,,,,,,,,1,20\n2,,,,,,,,,,2,50\n");
    auto table = ReadMapData::ReadMapTournament(map);
    ASSERT_TRUE(table) << log;
    ASSERT_EQ(table->waves.size(), 3u);
    ASSERT_EQ(table->waves[2].size(), 4u) << "a wave that comes again in itself is doubled once";
    EXPECT_EQ(table->waves[2][1].id, 7);
    EXPECT_EQ(table->waves[2][1].time, 2);
    EXPECT_FLOAT_EQ(table->waves[2][1].healthIncrease, 0.2f);
    EXPECT_FLOAT_EQ(table->waves[2][3].healthIncrease, 0.5f);
    // With the second argument true the gold is 500, not the 200 written in the table.
    EXPECT_EQ(ReadMapData::ReadMapTournament(map, true)->startGold, 500);

    // The waves come in the reverse order of the rows: 102 from the last row is first, and 100 is
    // last.
    Write("map/test.csv", "enemy_id,gold\n100,3000\n101,\n102,\n");
    table = ReadMapData::ReadMapTrialOfGods(map);
    ASSERT_TRUE(table) << log;
    EXPECT_EQ(table->waves[0][0].id, 102);
    EXPECT_EQ(table->waves[2][0].id, 100);

    // The increase stays 20 as written, while the tournament reader turns 20 into 0.2. A column
    // that is absent, like the one for the attack range, gives 0.
    Write("map/test.csv", "enemy_id,pos_x,health_increment\n3,1.5,20\n");
    table = ReadMapData::ReadMapColosseum(map);
    ASSERT_TRUE(table) << log;
    EXPECT_EQ(table->colosseumMapData.at(0).hpIncrement, 20) << "no percentage here";
    EXPECT_EQ(table->colosseumMapData.at(0).rangeAutoAttack, 0);
}

}  // namespace
