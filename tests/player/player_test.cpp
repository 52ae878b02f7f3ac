/*
 * Checks how a player's record is loaded, changed, saved, restored from a copy and kept whole,
 * along with rules worked out from it. The fixture gives each test an empty folder and a clock
 * driven by frames, and gathers logged errors so that a test can demand silence or a certain
 * message. The usual path is to change the global player, let a save happen, then Restart, which
 * drops him from memory and reads the disk. Queued saves are written while the world runs its
 * frames, so the number of frames before a Restart matters. At the end a forked child is killed
 * amid its saves.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <nlohmann/json.hpp>

#include <filesystem>
#include <random>

#include "data/base_data.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/names/pref_keys.h"
#include "data/player_changed.h"
#include "data/records/maps.h"
#include "data/records/power_items.h"
#include "engine/child_process.h"
#include "engine/core/app.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/resource_amounts.h"
#include "player/base_user.h"

namespace {

// A player whose record lies in a folder of its own.
struct PlayerTest : testing::Test {
    // Taken before SetUp changes the global folder, so that TearDown can put it back.
    const std::string folderBefore = App::dataFolder;
    // The process id keeps test processes that run side by side out of each other's folders.
    const std::string folder =
        (std::filesystem::temp_directory_path() / ("player" + std::to_string(getpid()))).string();
    std::string logged;
    World world;

    void SetUp() override {
        // The tables are loaded once per process and shared by the tests; a test that resets them
        // has to load them again itself.
        static const bool isLoaded = DataStorage::Instance().LoadData();
        ASSERT_TRUE(isLoaded);
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        App::dataFolder = folder;
        // Closed after the folder has changed, so that the next use opens the preferences there
        // and not in the folder before.
        Preferences::Close();
        // A fixed start instead of the machine's clock makes everything that depends on the time
        // repeatable.
        DeviceClock::UseFrameClock(DateTime(std::chrono::hours(24 * 20000)));
        BaseUser::Forget();
        Log::listener = [this](Log::Level level, std::string_view line) {
            if (level == Log::Level::Error) logged += std::string(line) + "\n";
        };
    }
    // Undoes what SetUp did to global state. The listener holds a pointer to this test, so it must
    // not outlive it.
    void TearDown() override {
        Log::listener = nullptr;
        DeviceClock::UseMachineClocks();
        BaseUser::Forget();
        PlayerView::SetCurrent(nullptr);
        PlayerChanged::Run();
        Preferences::Close();
        App::dataFolder = folderBefore;
        std::filesystem::remove_all(folder);
    }

    static BaseUser& Player() { return BaseUser::Instance(); }
    static void Load() {
        Player().LoadData();
        Player().RefreshData();
    }
    // The game is closed without a word and opened again.
    void Restart() {
        // Nothing asks for a save here: a change that no earlier save has caught is lost, which is
        // what many tests rely on.
        Preferences::Close();
        BaseUser::Forget();
        Load();
    }
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) world.RunFrame(World::kStep, 1);
    }
};
using LongPlayerTest = PlayerTest;

TEST_F(PlayerTest, ANewPlayerHasWhatTheGameGivesHim) {
    Load();
    const ProgressRecord& info = Player().ProgressData;
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem);
    EXPECT_TRUE(info.HasHero(0));
    EXPECT_FALSE(info.HasHero(3));
    EXPECT_EQ(info.GetPower(4)->quantity, 2);
    EXPECT_EQ(info.NextBattleFor(StarType::CHALLENGE).mapId, 0);
    EXPECT_TRUE(Player().GuideData.IsEnemyUnlocked(1));
    EXPECT_FALSE(Player().GuideData.IsEnemyUnlocked(5));
    EXPECT_TRUE(Player().GuideData.CheckUnlockTower(0, 0));
    EXPECT_FALSE(Player().GuideData.CheckUnlockTower(0, 1));
    EXPECT_TRUE(Player().TutorialData.HasDoneFirstLessons());
    EXPECT_EQ(Player().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN), (std::vector{0, 2}));
    // A player without any records is no error and must not be logged as one.
    EXPECT_EQ(logged, "");
}

// What one feature forgot to have saved comes with what another one did: never is only half of it there.
TEST_F(PlayerTest, WhatIsBoughtAndWhatWasPaidAreSavedTogether) {
    Load();
    RunFrames(1);
    Player().MoneyData.SetRuby(30);
    Player().ProgressData.GetHeroItem(3)->SetUnlock(true);
    Player().UserTowerEnhanceData.EnhanceLevelOf(TowerType::Mage, 5).RaiseEnhanceLevel(4);
    // Only the money asks for a save, yet the hero and the tower level changed above must come
    // with it.
    Player().MoneyData.QueueSave();
    // A queued save is not written at once; these frames give it the time.
    RunFrames(20);
    Player().MoneyData.SetRuby(5);  // told to nobody
    Restart();
    EXPECT_EQ(Player().MoneyData.Ruby(), 30);
    EXPECT_TRUE(Player().ProgressData.HasHero(3));
    EXPECT_EQ(Player().UserTowerEnhanceData.GetLevelEnhance(TowerType::Mage, 5), 4);

    // At once where it is asked for, and whenever the app is left, also when the game is paused.
    Player().MoneyData.SetRuby(20);
    // The progress asks, but it is the rubies that are looked for: one request saves the whole
    // player.
    Player().ProgressData.SaveData();
    // With a time scale of 0 the save must not wait for game time to pass.
    world.SetTimeScale(0);
    RunFrames(2);
    Restart();
    EXPECT_EQ(Player().MoneyData.Ruby(), 20);
    Player().MoneyData.SetRuby(10);
    App::save();
    Restart();
    EXPECT_EQ(Player().MoneyData.Ruby(), 10);
    EXPECT_EQ(logged, "");
}

TEST_F(PlayerTest, ARecordThatCannotBeReadIsKeptAsideAndTheRestLoads) {
    // Three kinds of damage: a text cut off, an array where an object belongs, and an object with
    // one field of the wrong type. From the last one the 3 stars of map 0 can still be read.
    for (const char* broken : {"{\"he\":[{\"le\":", "[1]", "{\"he\":7,\"ma\":[{\"s\":3}]}"}) {
        // Emptied in each round, so that the message found below belongs to this text.
        logged.clear();
        Preferences::Instance().SetText("info", broken);
        Preferences::Instance().SetText("money", R"({"g":77,"2":true})");
        BaseUser::Forget();
        Load();
        EXPECT_NE(logged.find("the player's record \"info\""), std::string::npos) << broken;
        EXPECT_EQ(Player().MoneyData.Ruby(), 77);
        EXPECT_TRUE(Player().ProgressData.HasHero(0)) << "he plays on";
        // Saves a good record over the broken one; the broken text must have been put aside before
        // that.
        Player().ProgressData.SaveData();
        RunFrames(2);
    }
    // The number goes up with each broken text, so a later one does not replace an earlier one.
    EXPECT_EQ(Preferences::Instance().GetText("info.broken1"), "{\"he\":[{\"le\":");
    EXPECT_EQ(Preferences::Instance().GetText("info.broken2"), "[1]");
    EXPECT_TRUE(Player().ProgressData.IsMapWon(0)) << "what could be read of the last one";
}

TEST_F(PlayerTest, ARecordThatCannotBeReadComesBackFromTheCopy) {
    Load();
    Player().MoneyData.SetRuby(4421);
    Player().MoneyData.SaveData();
    RunFrames(2);
    Preferences::Close();  // which makes a copy
    // The break comes after the copy was made, so 4421 can only be found in the copy.
    Preferences::Instance().SetText("money", "{\"g\":44");
    BaseUser::Forget();
    Load();
    EXPECT_EQ(Player().MoneyData.Ruby(), 4421);
    EXPECT_EQ(DiskState::found, DiskState::Found::Copy);
    // The broken text is kept aside even though the copy could replace it.
    EXPECT_EQ(Preferences::Instance().GetText("money.broken1"), "{\"g\":44");
}

TEST_F(PlayerTest, TheCloudsCopyComesBackAsItWas) {
    EXPECT_EQ(Player().CopyForCloud(), "") << "nobody is loaded";
    // Written as raw text before loading, so that purchases and a mine in progress are part of the
    // copy as well.
    Preferences::Instance().SetText("shop_data",
                                    R"({"0":{"gems_1":2},"28":{"1":{"0":7}},"30":{"a_1":{"i":3}}})");
    Preferences::Instance().SetText("crystal_mine", R"({"l":3,"c":5,"u":0,"s":7})");
    Load();
    // Too large for 32 bits, so a narrower number on the way would show. The 0.1f below does the
    // same for rounding.
    Player().MoneyData.SetRuby(1234567890123);
    Player().ProgressData.Maps[2].star = 5;
    Player().ProgressData.GetHeroItem(2)->exp = 0.1f;
    Player().UserInfoData.name = "Zo\xC3\xAB \xFF";  // with a broken character
    Player().EnergyUserData.AddEnergy(EnergyType::TOURNAMENT, 3);
    Player().SettingData.SetOnMusic(false);
    Player().RefreshData();
    Player().Daily.GiftCalendar.RuneOfTheseWeeks();  // else loading draws it
    const std::string copy = Player().CopyForCloud();
    // All but its lineage, which knows that it was taken over.
    auto isCopied = [&copy] {
        Json now = Json::parse(Player().CopyForCloud()), then = Json::parse(copy);
        now.erase("13"), then.erase("13");
        return now == then;
    };

    // Stands for another device: nothing on the disk and a new player in memory.
    Preferences::Instance().DeleteAll();
    BaseUser::ResetData();
    Load();
    // Shows that the comparison can tell the two players apart; otherwise the checks after the
    // restore would prove nothing.
    ASSERT_FALSE(isCopied());
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy));
    EXPECT_TRUE(isCopied());
    EXPECT_TRUE(Player().SettingData.IsMusicOn()) << "settings belong to the device";
    // No save was asked for after the restore, so it must have reached the disk by itself.
    Restart();
    EXPECT_TRUE(isCopied());

    // A damaged copy changes nothing, neither now nor on the disk.
    Json damaged = Json::parse(copy);
    // Well-formed JSON with a single record of the wrong form. It is refused as a whole, so the
    // text has to be checked before anything of the player is replaced.
    damaged["12"] = {{"01", 5}};
    for (const std::string& text : {std::string(), copy.substr(0, copy.size() / 2), std::string("[]"),
                                    std::string("{\"IsDataLoaded\":true}"), damaged.dump()}) {
        EXPECT_FALSE(BaseUser::ReplaceWithCopy(text));
        EXPECT_TRUE(isCopied());
    }
    Restart();
    EXPECT_TRUE(isCopied());
}

// A later version has added all this, and the player goes back for a while, or has a device without the
// update.
TEST_F(PlayerTest, WhatALaterVersionHasAddedIsCarriedOn) {
    Load();
    RuneData& runes = Player().Accessories.Runes;
    for (const int star : {1, 2, 3}) runes.AddRune(RuneItem(0, 1, star, 0));
    // Takes the rune's unique id, the hero and the slot.
    runes.EquipRune(1, 0, 3);
    Json copy = Json::parse(Player().CopyForCloud());

    const Json pet = {{"name", "Rex"}},
               petRune = {{"i", 99}, {"q", 1}, {"t", 12}, {"0", 5}, {"1", 0}, {"2", 0}, {"3", 7}};
    // From here on the copy gets what this game does not know: a record of its own, fields in
    // known records, and entries in known lists.
    copy["99"] = pet;
    copy["mo"]["bones"] = 2;
    copy["i"]["he"].push_back({{"i", 99}, {"q", 0}, {"t", 7}, {"le", 12}, {"un", 1}});
    copy["i"]["he"][2]["mood"] = {3};
    Json& bag = copy["0"]["0"]["4"];
    bag[1]["shine"] = 4;  // that of the unique id 1
    // Put in front, it shifts the known runes by one place. Their extra fields must therefore be
    // matched by unique id and not by position.
    bag.insert(bag.begin(), petRune);
    copy["10"]["9"] = {{"PetBundle", {{"_0", 5}}}, {"SkinHero", {{"_0", 6}, {"colour", 7}}}};
    copy["sh"]["011"] = petRune;
    // A rune this game does not have is drawn for the gifts; a known one, below 14, must be given
    // in its place.
    copy["da"]["r"]["0"] = 99;  // the gifts of these weeks
    copy["sh"]["29"] = {{"sale_1", {{"i", 0}, {"q", 1}, {"t", 9999}}}};

    // Changes, sorts and removes runes and then saves, so that the lists are written anew and the
    // unknown parts have to be put back among them.
    auto playAndExpectAll = [&](const char* where) {
        Player().RefreshData();
        RuneData& his = Player().Accessories.Runes;
        EXPECT_FALSE(his.GetRune(7)) << "nobody could use it here";
        EXPECT_LT(Player().Daily.GiftCalendar.RuneOfTheseWeeks(), 14) << "nor be given it";
        his.AddRune(RuneItem(0, 1, 5, 0));
        his.RefreshAll();  // sorts them
        his.RemoveRune(0);
        Player().MoneyData.SetRuby(Player().MoneyData.Ruby() + 1);
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        Restart();
        const Json now = Json::parse(Player().CopyForCloud());
        EXPECT_EQ(now["99"], pet) << where;
        EXPECT_EQ(now["mo"]["bones"], 2) << where;
        EXPECT_EQ(now["i"]["he"].back(), copy["i"]["he"].back()) << where;
        EXPECT_EQ(now["i"]["he"][2]["mood"], Json({3})) << where;
        const Json& runesNow = now["0"]["0"]["4"];
        // Exactly one: the unknown rune is neither lost nor doubled by loading and saving.
        EXPECT_EQ(std::ranges::count(runesNow, petRune), 1) << where;
        // The extra field sits on the rune with the unique id 1 and on no other, wherever sorting
        // has moved it.
        for (const Json& rune : runesNow) EXPECT_EQ(rune.contains("shine"), rune["3"] == 1) << where << rune;
        EXPECT_EQ(now["10"]["9"]["PetBundle"], copy["10"]["9"]["PetBundle"]) << where;
        EXPECT_EQ(now["10"]["9"]["SkinHero"]["colour"], 7) << where;
        EXPECT_EQ(now["sh"]["011"], petRune) << where;
        EXPECT_EQ(now["sh"]["29"], copy["sh"]["29"]) << where;
        EXPECT_EQ(logged, "") << "it is no damage";
    };
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy.dump()));
    playAndExpectAll("from the cloud");

    // On his own device it has written its records by their own keys.
    Preferences& kept = Preferences::Instance();
    // The unknown record now lies under a key of its own on the disk, and later_records says that
    // pets is 99 in the copy. The kept texts are emptied, so the pet can only come from that key.
    kept.SetText("pets", pet.dump());
    Json names = Json::parse(kept.GetText("later_records"));
    names["texts"] = Json::object();
    names["names"]["pets"] = "99";
    kept.SetText("later_records", names.dump());
    Restart();
    playAndExpectAll("from the disk");
}

TEST_F(PlayerTest, AGameThatNeedsALaterVersionIsLeftAlone) {
    Load();
    ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
    Preferences::Instance().SetText("money", R"({"needs":"1.10.0","gems":7})");
    Preferences::Instance().SetInt(PlayerPrefsConstants::LANGUAGE_LOCAL, static_cast<int>(LanguageType::de));
    Preferences::Close();
    BaseUser::Forget();
    Load();
    EXPECT_EQ(DiskState::found, DiskState::Found::Later);
    EXPECT_FALSE(Player().CanSave()) << "the cloud is left alone, too";
    EXPECT_EQ(Preferences::Instance().GetInt(PlayerPrefsConstants::LANGUAGE_LOCAL),
              static_cast<int>(LanguageType::de))
        << "he is asked in his language";
    // The change stays in memory; a save now would overwrite the game of the later version.
    Player().MoneyData.SetRuby(3);
    EXPECT_FALSE(AutoSaveData::Instance().SaveToDisk());
    Preferences::Close();

    // Another version in its place.
    for (const auto& [needs, needsLaterVersion] :
         {std::pair{"1.0.0", false}, {"0.9.12", false}, {"1.0.1", true}})
        EXPECT_EQ(UnknownFields::NeedsUpdate(R"({"mo":{"needs":")" + std::string(needs) +
                                             R"("},"name":"{\"needs\":\"9\"}"})"),
                  needsLaterVersion);
}

TEST_F(PlayerTest, WhoGoesBackToAnOlderGameMeetsTheSameLuck) {
    Load();
    const std::string copy = Player().CopyForCloud();
    auto draw = [] {
        // The draw depends on a name and on a counter kept in the player's record. The object has
        // to live while the dice are thrown.
        const OwnLuck luck("chest", ++Player().Accessories.chestsOpened);
        return otherDice.Next();
    };
    const uint32_t first = draw(), next = draw();
    EXPECT_NE(first, next);
    // Moves the shared dice on, so that equal results below cannot come from their position.
    otherDice.Next();
    // Sets the counter back too, so the same two draws come again in the same order.
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy));
    EXPECT_EQ(draw(), first);
    EXPECT_EQ(draw(), next);
}

TEST_F(PlayerTest, ARestoreLeavesNothingOfThePlayerBefore) {
    Load();
    const std::string copy = Player().CopyForCloud();
    // Written after the copy was taken: the purchase is on the disk but not in the copy. The
    // restore must remove it there as well, or the last Restart would bring it back.
    Preferences::Instance().SetText("shop_data", R"({"0":{"gems_1":2}})");
    Restart();
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy));
    Restart();
    EXPECT_FALSE(Player().ShopData.CheckItemPurchased("gems_1"));
}

TEST_F(PlayerTest, WithoutTheTablesNobodyIsLoadedOrRestored) {
    Load();
    Player().ProgressData.Maps[9].star = 3;
    const std::string copy = Player().CopyForCloud();
    ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());

    // Without tables a record cannot be understood, so loading, restoring and saving are all
    // refused. The 3 stars at the end show that the refused calls left the disk as it was.
    BaseUser::Forget();
    BaseData::Reset();
    DataStorage::Reset();
    EXPECT_FALSE(BaseUser::ReplaceWithCopy(copy));
    Player().LoadData();
    EXPECT_FALSE(Player().IsDataLoaded());
    EXPECT_FALSE(AutoSaveData::Instance().SaveToDisk());

    // Needed by the tests that follow as well, since SetUp does not load the tables a second time.
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    Restart();
    EXPECT_EQ(Player().ProgressData.Maps[9].star, 3);
}

TEST_F(PlayerTest, WhatIsSavedToTheDiskIsThereAtOnce) {
    Load();
    Player().MoneyData.SetRuby(4321);
    ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
    const std::string found = folder + "_found";  // as a game that is killed now leaves it
    // Copied while the preferences are still open, so whatever they would write only on closing is
    // absent here.
    std::filesystem::copy(folder, found);
    EXPECT_EQ(Json::parse(Preferences(found).GetText("money"))["g"], 4321);
    // It lies beside the test's folder, so TearDown would not remove it.
    std::filesystem::remove_all(found);
}

TEST_F(PlayerTest, RuneSetsSaveThemselvesAndSlotsAreNoRunes) {
    Load();
    RuneData& runes = Player().Accessories.Runes;
    runes.AddRune(RuneItem(0, 1, 2, 2));  // its unique id is 0
    runes.EquipRune(0, 2, 4);
    EXPECT_TRUE(runes.CheckExistsRuneEquip(2, 4));
    // 0 is the id of a real rune, so an empty slot must not be taken for one that holds rune 0.
    EXPECT_FALSE(runes.CheckExistsRuneEquip(2, 0));
    EXPECT_EQ(runes.GetRune(0)->GetKeyCheckSame(), "0_12_2_2");
    // Leaves no save waiting. SaveIfWaiting below then finds one only if the change of sets has
    // asked for it.
    AutoSaveData::Instance().Save();

    runes.SetSetsIndex(1);
    // The rune lies in the set chosen before and still counts after the switch.
    EXPECT_EQ(runes.GetRuneEquipAllSet().size(), 1u);
    AutoSaveData::Instance().SaveIfWaiting();
    runes.SetUnlockSet(2);
    AutoSaveData::Instance().SaveIfWaiting();
    Restart();
    EXPECT_EQ(Player().Accessories.Runes.SetsIndex(), 1);
    EXPECT_TRUE(Player().Accessories.Runes.CheckUnlockRuneSet(2));
}

TEST_F(PlayerTest, StarsAreCountedByDifficulty) {
    Load();
    std::vector<MapItem>& maps = Player().ProgressData.Maps;
    // A map's stars fill up normal first, then nightmare, then hell, with 3 for each. The 8 of map
    // 2 are 3, 3 and 2; the 5 of map 1 are 3 and 2. Normal is thus 3 + 3 + 2 = 8 without map 0,
    // nightmare 2 + 3 = 5 and hell 2.
    for (auto [map, star] : {std::pair{0, 3}, {1, 5}, {2, 8}, {3, 2}})
        maps[static_cast<size_t>(map)].star = star;
    Player().MoneyData.RecountStars();
    const Money& money = Player().MoneyData;
    EXPECT_EQ(money.Star(), 8) << "without those of the first map";
    EXPECT_EQ(money.NightmareStar(), 5);
    EXPECT_EQ(money.HellStar(), 2);

    const ProgressRecord& info = Player().ProgressData;
    struct Case {
        StarType stars;
        int map;
        DifficultyType difficulty;
        GameMode mode;
    };
    // Normal goes on at map 3, which has only 2 of its 3 stars. Hard starts at map 0, whose 3
    // stars are all normal ones. The challenge is at map 2, whose 8 stars reach into hell.
    for (const Case& c : {Case{StarType::NORMAL, 3, DifficultyType::NORMAL, GameMode::CAMPAIGN},
                          Case{StarType::HARD, 0, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN},
                          Case{StarType::CHALLENGE, 2, DifficultyType::HELL, GameMode::CHALLENGE}}) {
        const MapPlayData next = info.NextBattleFor(c.stars);
        EXPECT_EQ(next.mapId, c.map);
        EXPECT_EQ(next.difficultyType, c.difficulty);
        EXPECT_EQ(next.gameMode, c.mode);
    }
}

TEST_F(PlayerTest, SpendingIsToldToQuestsAndCounters) {
    Load();
    int rubies = 0;
    Referable owner;
    const Callback<int> listener(&owner, "spent", [&](int value) { rubies += value; });
    EventManager::RubySpent += listener;
    Money& money = Player().MoneyData;
    money.SetRuby(11.5);
    // Going from the first rubies to 11.5 may have been told as spending, too.
    rubies = 0;
    const double used = Player().AnalyticData.RubyUse, earned = Player().AnalyticData.RubyEarned;
    money.SetRuby(0);
    // The event carries whole numbers, so 11.5 is told as 12, while the counter below adds the
    // exact amount.
    EXPECT_EQ(rubies, 12);
    EXPECT_EQ(Player().AnalyticData.RubyUse, used + 11.5);
    money.SetColosseumCoin(50);
    money.SetColosseumCoin(20);
    money.SetGoldHammer(5);
    money.SetGoldHammer(0);
    money.SetRuby(300);
    EXPECT_EQ(rubies, 12) << "coins and hammers are no rubies";
    EXPECT_EQ(Player().AnalyticData.RubyEarned, earned + 300);
    // The callback refers to locals of this test and must not stay behind.
    EventManager::RubySpent -= listener;

    EXPECT_TRUE(money.CanPay({0, -300, ItemType::Ruby}));
    EXPECT_FALSE(money.CanPay({0, 301, ItemType::Ruby}));
    // Asked before the last question, which is not held to silence.
    EXPECT_EQ(logged, "");
    EXPECT_FALSE(money.CanPay({0, 0, ItemType::Hero})) << "nobody pays with heroes";
}

TEST_F(PlayerTest, EnergyComesBackWithTime) {
    Load();
    EnergyUserData& energy = Player().EnergyUserData;
    const auto* table = BaseData::Instance().GetTableRow<TableKind::CONFIG_CAMPAIGN_ENERGY>(0);
    const int64_t interval = table->timeIncreaseEnergy;
    const auto now = [] { return TimeManager::Instance().NowInSeconds(); };
    const auto have = [&] { return energy.GetEnergy(EnergyType::CAMPAIGN); };
    energy.GiveRegainedEnergy();
    EXPECT_EQ(have(), table->maxEnergy) << "a new player is rested";
    EXPECT_EQ(energy.NextEnergyAt(EnergyType::CAMPAIGN), now() + interval);

    struct Case {
        int64_t passes, due;  // seconds: since the last one, and from then on
        int before, after;
        bool isMoved;  // the next point is due an interval from now
    };
    const int most = table->maxEnergy;
    // Nothing is gained before the point is due. A due time further off than one interval, by a
    // second or by 98 intervals, is drawn back to one interval. Due 2.5 intervals ago gives 1 + 2
    // = 3 points, and the half left over is not carried on. Due exactly now gives nothing yet.
    // What lies above the maximum is neither cut nor increased.
    for (const Case& c :
         {Case{0, interval, 2, 2, true}, Case{0, interval + 1, 2, 2, true},
          Case{0, interval * 99, 2, 2, true}, Case{interval * 7 / 2, -interval * 5 / 2, 0, 3, true},
          Case{interval, 0, 0, 0, false}, Case{interval, -1, most + 7, most + 7, true}}) {
        DeviceClock::skipped += std::chrono::seconds(c.passes);
        // Adding the difference brings the energy to exactly the number the case wants.
        energy.AddEnergy(EnergyType::CAMPAIGN, c.before - have());
        energy.SetNextEnergyAt(EnergyType::CAMPAIGN, now() + c.due);
        energy.GiveRegainedEnergy();
        EXPECT_EQ(have(), c.after) << c.due;
        EXPECT_EQ(energy.NextEnergyAt(EnergyType::CAMPAIGN) == now() + interval, c.isMoved) << c.due;
        EXPECT_EQ(ResourceAmounts::Read().secondsToEnergy > 0, have() < most) << "its countdown goes on";
    }

    energy.AddEnergy(EnergyType::CAMPAIGN, -have());
    energy.SetNextEnergyAt(EnergyType::CAMPAIGN, 0);
    // Sets the clock to second 60. Measured from the due time 0 only a minute has passed, but such
    // a clock says nothing about the real time, so the energy is filled up.
    DeviceClock::setWrongBy = std::chrono::seconds(60 - now());
    energy.GiveRegainedEnergy();
    // Put back before the check, as both values are global and would reach into the next test.
    DeviceClock::setWrongBy = DeviceClock::skipped = {};
    EXPECT_EQ(have(), most) << "a clock that was never set";
}

TEST_F(PlayerTest, UpgradesAndSkillsReachTheFormulas) {
    Load();
    HeroItem& hero = *Player().ProgressData.GetHeroItem(0);
    EXPECT_EQ(hero.SkillPointsLeft(), 0);
    hero.SetLevel(5);
    hero.GetSkill(1)->level = 2;
    hero.GetSkill(3)->level = 1;
    // Level 5 has brought 4 points; 2 + 1 of them are spent. The first skill's level 1 costs none,
    // as it is there from the start.
    EXPECT_EQ(hero.SkillPointsLeft(), 1);
    EXPECT_FALSE(hero.SetSkinSelect(2));
    hero.GiveSkin(2);
    EXPECT_TRUE(hero.SetSkinSelect(2));
    Player().ProgressData.TowerUpgrades[1].SetItemLevel(3, 2);

    // Read without a RefreshData in between: the view must show the changes by itself.
    const PlayerView& view = PlayerView::Current();
    EXPECT_EQ(view.GetHero(0).skillLevels, (std::array{1, 2, 0, 1}));
    EXPECT_EQ(view.GetHero(0).skinId, 2);
    EXPECT_EQ(view.GetTowerUpgradeItemLevel(UpgradeType::Barrack, 3), 2);
    EXPECT_EQ(view.GetTowerUpgradeItemLevel(UpgradeType::Dragon, 0), 0);
}

TEST_F(PlayerTest, SwitchesAndHeroesOfTheLastBattleAreAsTheyWereLeft) {
    Load();
    Setting* setting = &Player().SettingData;
    setting->SetBatterySave(true);
    setting->SetOnMusic(false);
    // The slots began as 0 and 2. Hero 0 moves, which leaves the first slot empty and pushes hero
    // 2 out of the second.
    setting->SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT1, 0);  // he was in the first slot
    setting->SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT2, 4);  // whom the player does not own
    setting->SetSlotHeroId(GameMode::HERO_TRIAL, SlotType::SLOT0, 4);
    RunFrames(20);
    // Set to another value, so that the 30 below can only come from loading the battery setting.
    App::frameRate = 60;
    Restart();
    // The old pointer belongs to the player that Restart has forgotten.
    setting = &Player().SettingData;
    EXPECT_EQ(App::frameRate, 30);
    EXPECT_FALSE(setting->IsMusicOn());
    EXPECT_EQ(setting->GetAllSlotHeroId(GameMode::CAMPAIGN), (std::vector{0, 4}));
    EXPECT_EQ(setting->GetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT0), -1);
    EXPECT_EQ(setting->GetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT1), 0);
    // The campaign does not hand out a hero the player does not own, though the list above still
    // names him; the hero trial does.
    EXPECT_EQ(setting->GetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT2), -1);
    EXPECT_EQ(setting->GetSlotHeroId(GameMode::HERO_TRIAL, SlotType::SLOT0), 4);
    setting->SetBatterySave(false);
    setting->SetOnMusic(true);
}

TEST_F(PlayerTest, OnlyVersionsThatTournamentsTakeMayPlayThem) {
    struct Case {
        std::vector<int> valid;
        bool isNormal, mustUpdate;
    };
    VersionCheck service;
    const int version = BuildSettings::GetVersionToInt();
    // One match in the list is enough. An update is due when only later versions are listed, while
    // an empty list means neither valid nor outdated.
    for (const Case& c : {Case{{version + 40, version, version - 30}, true, false},
                          Case{{version + 1}, false, true}, Case{{}, false, false}}) {
        service.validVersions = c.valid;
        service.CompareVersions();
        EXPECT_EQ(service.IsVersionValid(), c.isNormal);
        EXPECT_EQ(service.IsUpdateDue(), c.mustUpdate) << "nobody is sent away while nothing is known";
    }
}

TEST_F(PlayerTest, WhoeverIsDeletedStaysDeleted) {
    Load();
    Player().MoneyData.SetRuby(5);
    Player().ProgressData.SaveData();
    RunFrames(1);
    // From here on no frame, queued save or App::save may write him back, though he stays in
    // memory.
    Player().ClearStored();
    RunFrames(20);
    Player().ProgressData.QueueSave();
    App::save();
    EXPECT_EQ(Player().MoneyData.Ruby(), 5) << "he plays on";
    Restart();
    EXPECT_EQ(Player().MoneyData.Ruby(), BuildSettings::Instance().InitialGem);
}

// Another process buys without a pause and is killed, again and again: what it leaves is always whole.
void KillWhileBuying(int times) {
    // A fixed seed gives the same waiting times in each run.
    std::minstd_rand random(7);
    for (int i = 0; i < times; ++i) {
        Preferences::Close();
        BaseUser::Forget();
        // The child reports through this pipe how much was surely on the disk.
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t child = ForkWhenOthersRest();
        if (child == 0) {
            World world;  // the parent's saves by a thread that is not in this process
            BaseUser& player = BaseUser::Instance();
            player.LoadData();
            player.RefreshData();
            // Never ends by itself; the parent kills the child.
            for (int frame = 0;; ++frame) {
                world.RunFrame(World::kStep, 1);
                // Four values move by one in each frame, so a save torn in the middle shows as
                // values that disagree.
                player.MoneyData.SetRuby(player.MoneyData.Ruby() + 1);
                player.MoneyData.SetRuneKey(player.MoneyData.RuneKey() - 1);
                ++player.ProgressData.Powers[0].quantity;
                ++player.ProgressData.GetHeroItem(0)->exp;
                player.MoneyData.QueueSave();
                if (frame % 7 == 0) player.ProgressData.SaveData();
                if (frame % 20 != 19) continue;
                App::save();  // what a pause of the app waits for
                Preferences::Instance().WriteNow();
                // Reported only after WriteNow has returned, so the parent may insist on this
                // number.
                const int bought = player.ProgressData.Powers[0].quantity;
                // _exit keeps the child from running the test's own cleanup in the shared folder.
                if (write(told[1], &bought, sizeof bought) != sizeof bought) _exit(1);
            }
        }
        // Without this the reads below would never see the end of the pipe once the child is dead.
        close(told[1]);
        int safe = 0, bought = 0;
        // Waits for the first report, so the child has loaded and saved at least once before it is
        // killed.
        if (read(told[0], &bought, sizeof bought) == sizeof bought) safe = bought;  // it is at work
        usleep(static_cast<useconds_t>(random() % 20000));
        kill(child, SIGKILL);
        // The child has to be gone before its files are read.
        waitpid(child, nullptr, 0);
        while (read(told[0], &bought, sizeof bought) == sizeof bought) safe = bought;
        close(told[0]);

        BaseUser& player = BaseUser::Instance();
        player.LoadData();
        bought = player.ProgressData.Powers[0].quantity;
        EXPECT_GT(safe, 0);
        // More may have been saved than was reported, but never less.
        EXPECT_GE(bought, safe);
        // The power starts at 2. After 20 frames, for instance, it is 22, with 20 rubies more, 20
        // keys fewer and 20 experience.
        EXPECT_EQ(player.MoneyData.Ruby(), BuildSettings::Instance().InitialGem + bought - 2);
        EXPECT_EQ(player.MoneyData.RuneKey(), BuildSettings::Instance().InitialRuneKey - (bought - 2));
        EXPECT_EQ(player.ProgressData.GetHeroItem(0)->exp, static_cast<float>(bought - 2));
    }
}
TEST_F(PlayerTest, KilledGamesLeaveTheirLastWholeState) { KillWhileBuying(5); }
// The other fixture name puts it into a suite of its own, so the long run can be chosen or left
// out by a filter.
TEST_F(LongPlayerTest, AHundredKilledGamesLeaveTheirLastWholeState) { KillWhileBuying(100); }

}  // namespace
