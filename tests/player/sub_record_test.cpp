/*
 * Checks what happens to a record built of nested parts when it is loaded from stored text,
 * refreshed, saved and copied. Tally sits inside Season and Diary, and Describe gives each field
 * the short key it is stored under. Diary owns the stored text, so a part is saved by way of it.
 * Ledger covers older text, which is converted step by step on loading.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "player/new_player_test.h"

namespace {

struct Tally final : SubRecord<Tally> {
    int count = 0;
    int refreshes = 0;  // for the run
    void InitData() override { count = 5; }
    // The stored -3 becomes 0 here. What is neither taken over here nor named in Describe, as
    // refreshes, keeps its value through a load.
    void InsertData(const Tally& loaded) override { count = std::max(loaded.count, 0); }
    void RefreshData() override { ++refreshes; }
    static void Describe(Type<Tally>& t) { t.Field("count", &Tally::count).Json("0"); }
};

struct Season final : SubRecord<Season> {
    SubRecordMap<int, Tally> tallies;
    std::pair<int, bool> best;
    std::optional<BaseItem> pick;
    bool HasPick() const { return pick.has_value(); }
    static void Describe(Type<Season>& t) {
        t.Field("tallies", &Season::tallies).Json("0");
        t.Field("best", &Season::best).Json("1");
        t.Field("pick", &Season::pick).Json("2");
        t.Computed<&Season::HasPick>("HasPick");
    }
};

struct Diary final : SavedRecord<Diary> {
    Tally visits;
    Season season;
    Diary() : SavedRecord("diary") {}
    static void Describe(Type<Diary>& t) {
        t.Field("visits", &Diary::visits).Json("v");
        t.Field("season", &Diary::season).Json("s");
    }
};

using SubRecordTest = NewPlayerTest;

TEST_F(SubRecordTest, PartsAreBegunLoadedRefreshedAndSavedWithTheirOwner) {
    Preferences::Instance().SetText(
        "diary", R"({"v":{"0":-3},"s":{"0":{"9":{"0":2}},"1":{"Item1":4,"Item2":true},"2":null}})");
    Diary diary;
    diary.visits.refreshes = 10;
    diary.LoadAndInsertData();
    diary.RefreshAll();
    EXPECT_EQ(diary.visits.count, 0) << "it takes over what it wants to";
    EXPECT_EQ(diary.visits.refreshes, 11) << "what is not saved outlasts a load";
    Tally& stored = diary.season.tallies[9];
    // The load made this entry, so its count began at 0, and RefreshAll reached it through the
    // season and its map.
    EXPECT_EQ(stored.refreshes, 1);

    // An entry stays in its place and keeps its owner while the map grows.
    for (int key = 100; key < 200; ++key) EXPECT_EQ(diary.season.tallies[key].count, 5);
    // Key 199 is spared, so the saved text shows a new entry with its 5 beside the loaded one.
    for (int key = 100; key < 199; ++key) diary.season.tallies.Remove(key);
    EXPECT_EQ(&stored, diary.season.tallies.Find(9));
    diary.season.pick = BaseItem(3, 1, ItemType::Hero);
    stored.count = 7;
    // Only the entry asks to be saved, yet the whole diary is written, with the new pick and the
    // corrected visits.
    stored.QueueSave();
    AutoSaveData::Instance().SaveIfWaiting();
    const std::string saved =
        R"({"v":{"0":0},"s":{"0":{"9":{"0":7},"199":{"0":5}},"1":{"Item1":4,"Item2":true},)"
        R"("2":{"i":3,"q":1,"t":7},"HasPick":true}})";
    EXPECT_EQ(diary.StoredText(), saved);

    const Diary copy = diary;
    stored.count = 8;
    EXPECT_EQ(copy.season.tallies.Find(9)->count, 7);
    // The 8 was not queued for saving, so a fresh diary reads the 7.
    Diary again;
    again.LoadAndInsertData();
    EXPECT_EQ(again.Text(), saved);
}

// Its gold was counted in coins once, then in tens of them.
struct Ledger final : SavedRecord<Ledger> {
    int gold = 0;
    Ledger() : SavedRecord("ledger") {}
    static void Describe(Type<Ledger>& t) { t.Field("gold", &Ledger::gold).Json("g"); }
    // The steps after the version in "needs" run in order. Coins 70 become 7, then 70; g 7 at
    // 0.9.0 takes the second step alone; g 70 at 1.0.0 takes none, as one more would make it 700.
    std::vector<Conversion> Conversions() const override {
        return {{"0.9.0", [](Json& stored) { stored["g"] = stored.value("coins", 0) / 10; }},
                {"1.0.0", [](Json& stored) { stored["g"] = stored["g"].get<int>() * 10; }}};
    }
};

TEST_F(SubRecordTest, ARecordTakesEachNewFormOnce) {
    for (const char* stored :
         {R"({"coins":70})", R"({"needs":"0.9.0","g":7})", R"({"needs":"1.0.0","g":70})"}) {
        Preferences::Instance().SetText("ledger", stored);
        Ledger ledger;
        ledger.LoadAndInsertData();
        EXPECT_EQ(ledger.gold, 70) << stored;
        EXPECT_TRUE(ledger.Text().starts_with(R"({"needs":"1.0.0","g":70)"))
            << "or earlier versions misread it";
    }
}

}  // namespace
