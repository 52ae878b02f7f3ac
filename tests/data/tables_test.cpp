// What becomes of the game when a table is broken, and how a battle's map is read.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "data/data_storage.h"
#include "data/map_table.h"
#include "data/records/heroes.h"
#include "engine/core/content.h"

namespace {

namespace fs = std::filesystem;

// A copy of the game's tables that a test may spoil.
class TableFiles : public testing::Test {
  protected:
    TableFiles() {
        fs::remove_all(folder);
        fs::create_directories(folder);
        fs::copy(fs::path(Content::folder) / "tables", folder / "tables", fs::copy_options::recursive);
        fs::copy(fs::path(Content::folder) / "settings", folder / "settings");
        Content::folder = folder;
        Log::listener = [this](Log::Level level, std::string_view line) {
            if (level == Log::Level::Error) (log += line) += "\n";
        };
    }
    ~TableFiles() override {
        Log::listener = nullptr;
        Content::folder = before;
        BaseData::Reset();
        DataStorage::Reset();
        fs::remove_all(folder);
    }
    void Write(const std::string& file, const std::string& text) {
        std::ofstream(folder / "tables" / file) << text;
    }

    const std::string before = Content::folder;
    const fs::path folder = fs::temp_directory_path() / ("tables" + std::to_string(getpid()));
    std::string log;
};

TEST_F(TableFiles, ABrokenTableStopsNobodyUnlessItIsNeeded) {
    struct Case {
        const char* file;
        const char* from;  // empty: the file is missing
        const char* to;
        bool isPlayable;
        const char* told;
    };
    for (const Case& c : {
             Case{"enemy/enemy.csv", "\n0,48,", "\n0,much,", false,
                  "tables/enemy/enemy.csv:2: health: \"much\""},
             Case{"enemy/enemy_hard.csv", "\n5,", "\n,", false, "different numbers of rows"},
             Case{"tower/mage_tower.csv", "", "", false, "tables/tower/mage_tower.csv: is missing"},
             Case{"hero/heroes/2/hero_base.csv", "\n2,", "\n3,", false, "must be the number of its folder"},
             Case{"map/maps/0.csv", "", "", false, "map/maps/0"},
             Case{"hero_skin/hero_skin_data.csv", "28.4", "2 8", true,
                  "hero_skin_data.csv:3: health: \"2 8\""},
             Case{"rune/rune_summon.csv", "", "", true, "rune_summon.csv: is missing"},
             Case{"enhance_tower/data_enhance_golem/3.csv", "attack,", "Attack,", true, "stats_gain"},
             Case{"map/side_gate_data.csv", "wave_trigger", "wave", true,
                  "wave_trigger: this column is missing"},
             Case{"environment/bleed_data.csv", "\n0,1,0,20", "", true, "has no row"},
         }) {
        const fs::path path = folder / "tables" / c.file;
        const std::string good = *Content::Read("tables/" + std::string(c.file));
        std::string bad = good;
        if (*c.from) {
            ASSERT_NE(bad.find(c.from), std::string::npos) << c.file;
            bad.replace(bad.find(c.from), std::string_view(c.from).size(), c.to);
            Write(c.file, bad);
        } else {
            fs::remove(path);
        }
        log.clear();
        EXPECT_EQ(DataStorage::Instance().LoadData(), c.isPlayable) << c.file;
        EXPECT_EQ(DataStorage::Instance().CoreFault().empty(), c.isPlayable) << c.file;
        EXPECT_NE((log + DataStorage::Instance().CoreFault()).find(c.told), std::string::npos)
            << c.file << "\n"
            << log;
        EXPECT_EQ(BaseData::Instance().GetNumberFromMap(LocalDataType::Language), 16)
            << "the last table is read too";
        Write(c.file, good);
    }
}

TEST_F(TableFiles, OldRecordsLastUntilTheyAreFreed) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    BaseData& data = BaseData::Instance();
    const BaseEnemyData* old = data.GetLocalData<LocalDataType::EnemyNormal>(0);
    const float health = old->health;
    Write("enemy/enemy.csv", ReplaceAll(*Content::Read("tables/enemy/enemy.csv"), "\n0,48,", "\n0,96,"));
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    EXPECT_EQ(old->health, health);
    EXPECT_EQ(data.GetLocalData<LocalDataType::EnemyNormal>(0)->health, 96);
    data.FreeOldData();
    EXPECT_EQ(data.GetLocalData<LocalDataType::EnemyNormal>(0)->health, 96);
    EXPECT_FALSE(data.GetLocalData<LocalDataType::EnemyNormal>(-1));
    EXPECT_FALSE(data.GetLocalData<BaseHeroData>(LocalDataType::EnemyNormal, 0)) << "another type of record";
}

constexpr const char* kStart =
    "wave,no,time,enemy_id,gate,lane,gold,health,time_show_button_next,time_auto_next_wave,";

TEST_F(TableFiles, CampaignMaps) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    const MapText map{"map/test"};
    const std::string header = std::string(kStart) + "rate_3_star,rate_2_star,tower_lock,limit_total_wave\n";
    Write("map/test.csv",
          header + "0,0,0,5,0,,200,20,5,15,18,10,0_3_1@@2_1_0,1\n0,1,1.5,3,1,2\n1,0,0,5,0\n0,2,1,4,0\n");
    auto table = ReadMapData::StartReadMap(map);
    ASSERT_TRUE(table) << log;
    EXPECT_EQ(table->startGold, 200);
    EXPECT_EQ(table->limitWaveDisplay, 1);
    EXPECT_EQ(table->maxBonusGem, 0);
    ASSERT_EQ(table->waves.size(), 2u);
    EXPECT_EQ(table->waves[0].size(), 3u) << "a wave may go on after the next has begun";
    EXPECT_EQ(table->waves[0][0].lane, -1);
    EXPECT_EQ(table->waves[0][1].lane, 2);
    ASSERT_EQ(table->listLock.size(), 2u);
    EXPECT_EQ(table->listLock[0].branch, 1);

    for (const char* row :
         {"0,0,0,5,0,,200,20,5,15,18,10,\n2,0,0,5,0", "0,0,0,5000,0,,200,20,5,15,18,10,",
          "0,0,0,5,0,,200,20,5,15,18,10,1_2", "0,0,0,5,0,,,20,5,15,18,10,", "0,0,0,5", ""}) {
        Write("map/test.csv", header + row);
        EXPECT_FALSE(ReadMapData::StartReadMap(map)) << row;
    }
}

TEST_F(TableFiles, MapsOfOtherModes) {
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    const MapText map{"map/test"};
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
    EXPECT_EQ(ReadMapData::ReadMapTournament(map, true)->startGold, 500);

    Write("map/test.csv", "enemy_id,gold\n100,3000\n101,\n102,\n");
    table = ReadMapData::ReadMapTrialOfGods(map);
    ASSERT_TRUE(table) << log;
    EXPECT_EQ(table->waves[0][0].id, 102);
    EXPECT_EQ(table->waves[2][0].id, 100);

    Write("map/test.csv", "enemy_id,pos_x,health_increment\n3,1.5,20\n");
    table = ReadMapData::ReadMapColosseum(map);
    ASSERT_TRUE(table) << log;
    EXPECT_EQ(table->colosseumMapDatas.at(0).hpIncrement, 20) << "no percentage here";
    EXPECT_EQ(table->colosseumMapDatas.at(0).rangeAutoAttack, 0);
}

}  // namespace
