/*
 * Checks the way from the text of a table to records: CsvTable splits the text, CSVReader fills
 * the fields that Describe names, and faults gather in a list the test owns. ReadAndParseData
 * makes a record of a row, while ReadItemLocalData joins rows with the same number into one
 * record. A bad cell is told with its table, line and column and does not stop the reading. The
 * last test reads items from single cells, without a table.
 */
#include "data/csv.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "data/item.h"

namespace {

// The defaults are values that the tables here do not contain, so a field that was not read can be
// told from one read as zero.
struct Sword : BaseItem {
    std::string name = "none";
    float weight = -1;
    float chance = -1;
    std::vector<float> bonuses;
    int edges = -1;
    BaseItem price;
    std::vector<int> lines;  // one for each row that belongs to it

    // Called for each row of a group, the first included, so lines shows which rows came to which
    // record.
    void AddData(const CsvRow& row) { lines.push_back(row.Get<int>("part")); }

    static void Describe(Type<Sword>& t) {
        t.Base<BaseItem>();
        t.Field("name", &Sword::name);
        t.Field("weight", &Sword::weight);
        // Percent turns a written 25 into 0.25, and does so for each number of a list as well.
        t.Field("chance", &Sword::chance).Percent();
        t.Field("bonuses", &Sword::bonuses).Percent();
        // Lenient lets an empty cell keep the default without a fault. For weight, which lacks it,
        // an empty cell is a fault.
        t.Field("edges", &Sword::edges).Lenient();
        t.Field("price", &Sword::price);
    }
};

TEST(Csv, ReadsCellsAsTheyAreWritten) {
    std::vector<std::string> faults;
    // Mixes a byte order mark, three kinds of line end, an empty line and a row with no id. The
    // last two make no record, which leaves three of the five written rows.
    CsvTable table("swords",
                   "\xEF\xBB\xBFid,name,weight,chance,bonuses,edges,price\r\n"
                   "3,\"\"Long; red\"\",1.5,25,50@25,,0@100@9\r\n"
                   "\r\n"
                   ",skipped,1\n"
                   "4, a|b ,+2\r"
                   "5",
                   &faults);
    std::vector<Sword> swords = CSVReader::ReadAndParseData<Sword>(table);
    EXPECT_EQ(faults, std::vector<std::string>());
    ASSERT_EQ(swords.size(), 3u);
    EXPECT_EQ(swords[0].id, 3);
    // Doubled quotes are dropped, and both ; and | stand for a comma inside a cell, since a plain
    // comma would end it.
    EXPECT_EQ(swords[0].name, "Long, red");
    EXPECT_EQ(swords[0].chance, 0.25f);
    EXPECT_EQ(swords[0].bonuses, (std::vector{0.5f, 0.25f}));
    EXPECT_EQ(swords[0].edges, -1);
    EXPECT_EQ(swords[0].price.quantity, 100);
    EXPECT_EQ(swords[0].price.type, ItemType::Topaz);
    EXPECT_EQ(swords[1].name, "a,b");
    EXPECT_EQ(swords[1].weight, 2);
    // The row ends before this column. A missing cell keeps its default silently, unlike one that
    // is there but empty.
    EXPECT_EQ(swords[1].chance, -1);
    EXPECT_EQ(swords[2].id, 5);
    EXPECT_EQ(swords[2].name, "none");
}

TEST(Csv, AHeaderAloneIsAnEmptyTable) {
    for (const char* text : {"", "id,name", "id,name\n", "id,name\r\n\r\n"})
        EXPECT_TRUE(CsvTable("empty", text).IsEmpty()) << text;
}

TEST(Csv, TellsEveryFaultWithItsPlace) {
    std::vector<std::string> faults;
    CsvTable table("swords.csv", "id,weight,price,bonuses\n1,heavy,5@100,1@@2\n2x,,0@1@0,3\n3,1,0@1@0,4",
                   &faults);
    std::vector<Sword> swords = CSVReader::ReadAndParseData<Sword>(table);
    // Lines count from the header as 1. Within a row the faults follow the order of Describe, not
    // of the columns: bonuses comes before price although it is written after it.
    EXPECT_EQ(faults, (std::vector<std::string>{
                          "swords.csv:2: weight: \"heavy\" is no number",
                          "swords.csv:2: bonuses: \"1@@2\" is no list of number",
                          "swords.csv:2: price: \"5@100\" is no item (id@quantity@type)",
                          "swords.csv:3: id: \"2x\" is no whole number",
                          "swords.csv:3: weight: is empty, needed number",
                      }));
    EXPECT_EQ(swords.back().weight, 1) << "the other rows are read all the same";
}

TEST(Csv, GroupsRowsByTheirNumber) {
    std::vector<std::string> faults;
    // Rows of a group need not be neighbours: parts 3 and 6 both go to number 1. The other fields
    // come from the first row of the group, so group 0 has type 7 and not 9.
    CsvTable table("groups", "index,part,item_type\n0,1,7\n0,2,9\n1,3,2\n2,4,2\n2,5,2\n1,6,2", &faults);
    auto groups = CSVReader::ReadItemLocalData<Sword>(table, "index", "item_type");
    ASSERT_EQ(groups.size(), 3u);
    EXPECT_EQ(groups[0].lines, (std::vector{1, 2}));
    EXPECT_EQ(groups[0].type, ItemType::Hero);
    EXPECT_EQ(groups[1].lines, (std::vector{3, 6}));
    EXPECT_EQ(groups[2].lines, (std::vector{4, 5}));

    // Numbers may begin at 5, but the later 0 lies below that beginning: it makes no third group
    // and is told as the one fault.
    CsvTable falling("falling", "index,part\n5,1\n6,2\n0,3", &faults);
    EXPECT_EQ(CSVReader::ReadItemLocalData<Sword>(falling, "index").size(), 2u);
    EXPECT_EQ(faults.size(), 1u);
}

TEST(Items, AreReadFromACell) {
    struct Case {
        const char* cell;
        BaseItem item;
    };
    // This reader forgives what a column of a table reports: "5@100" gets the type Ruby, and a
    // fourth part is ignored. After an empty quantity the type is not taken either, so "5@@2" ends
    // as Ruby.
    for (const auto& [cell, item] :
         {Case{"5@100@2", {5, 100, ItemType::SaleBundle}}, Case{"5@100@2@9", {5, 100, ItemType::SaleBundle}},
          Case{"5@100", {5, 100, ItemType::Ruby}}, Case{"5@@2", {5, 0, ItemType::Ruby}},
          Case{"", {0, 0, ItemType::Ruby}}, Case{"-1@0@0", {-1, 0, ItemType::Ruby}}}) {
        BaseItem read = BaseItem::ParseFromStringValue(cell);
        EXPECT_TRUE(read.CheckSame(item)) << cell;
        EXPECT_EQ(read.quantity, item.quantity) << cell;
    }
    EXPECT_EQ(ToJson(BaseItem(12, 1, ItemType::Hero)).dump(), R"({"i":12,"q":1,"t":7})");
}

}  // namespace
