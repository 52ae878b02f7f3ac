// Whoever has played an earlier release goes on with all that he has. For each of them a game stands in
// tests/player/releases: the record of its player and the cloud with his backup, and what he had, as that
// release has counted it. docs/saved_games.md tells how a new one gets there.
#include <fmt/format.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

#include "data/base_data.h"
#include "data/data_storage.h"
#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "data/records/quests.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "framework/text/text_codec.h"
#include "framework/time/time_manager.h"
#include "platform/local/cloud_file.h"
#include "player/base_user.h"
#include "player/counters.h"

namespace {

namespace fs = std::filesystem;
using Lines = std::vector<std::string>;

// ---- what a player has, in the game's own words: by its tables, not by the numbers that are stored ----

struct Belongings {
    // Missing compares whole lines, so each must say both what the thing is and how much of it
    // there is. Other words here make the had.txt files with the old wording differ, just as a
    // lost hero would.
    Lines lines;
    const BaseUser& user = BaseUser::Instance();

    template <class... Args>
    void Add(fmt::format_string<Args...> text, Args&&... args) {
        lines.push_back(fmt::format(text, std::forward<Args>(args)...));
    }
    // The stored number becomes its present name. If 4 was Gale when had.txt was written and is
    // another hero now, the line changes and shows up as lost.
    template <NamedEnum E>
    static std::string Name(int value) {
        return ToText(static_cast<E>(value));
    }

    Belongings() {
        AddMoney();
        AddHeroes();
        AddRunes();
        AddProgress();
        AddPurchases();
        AddQuests();
        AddModes();
    }

    void AddMoney() {
        // An item without a counter gives no line, but one with a counter at 0 does, so a change
        // from 0 to 5 is a difference too.
        for (const auto& type : NamesOf(ItemType{}).Entries())
            if (const Counter* counter = Counter::Find(static_cast<ItemType>(type.value)))
                Add("{}: {}", type.name, counter->get());
        for (const PowerItem& power : user.ProgressData.Powers)
            Add("God power {}: {}", Name<PowerType>(power.id), power.quantity);
    }

    void AddHeroes() {
        const ProgressRecord& info = user.ProgressData;
        for (const int id : info.GetListHero()) {
            // Relies on an item for each id in the list. A hero that was unlocked and is locked
            // now misses his whole line.
            const HeroItem& hero = *info.GetHeroItem(id);
            if (!hero.IsUnlocked()) continue;
            const std::string name = Name<HeroType>(id);
            Add("Hero {}: level {}, experience {}, {} times promoted, skills {} {} {} {}", name, hero.level,
                hero.exp, hero.levelPromote, hero.GetSkill(0)->level, hero.GetSkill(1)->level,
                hero.GetSkill(2)->level, hero.GetSkill(3)->level);
        }
        // The first table tells which hero and skin an id means, the second gives the name for the
        // same id. A skin without a row in the second gives no line.
        for (const HeroSkinData* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>())
            for (const auto* sold : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
                if (sold->id == skin->id && user.Accessories.HasSkin(skin->heroId, skin->skinId))
                    Add("Look {}: {}", ToText(sold->itemSkinType),
                        user.Accessories.GetSkinIdCurrent(skin->heroId) == skin->skinId ? "worn" : "owned");
    }

    std::string Wearer(const RuneItem& rune) const {
        for (const int hero : user.ProgressData.GetListHero())
            if (user.Accessories.Runes.CheckExistsRuneEquip(hero, rune))
                return "worn by " + Name<HeroType>(hero);
        return "in the bag";
    }
    // Two of a kind give what tells it from all others.
    void AddRune(const RuneItem& rune, const std::string& place) {
        // The rune's number must still have a row, and that row at least one bonus: the pointer is
        // followed at once, and at(0) throws on an empty list. Stars are stored from 0, so a star
        // of 2 is told as 3.
        const auto& kind = *BaseData::Instance().GetTableRow<TableKind::RuneItem>(rune.id);
        Add("Rune {} ({}): {} stars, level {}, {}", Name<RuneType>(rune.id),
            ToText(kind.GetBonusDataSetRune().at(0).type), rune.star + 1, rune.level, place);
    }
    void AddRunes() {
        const RuneData& runes = user.Accessories.Runes;
        for (const RuneItem& rune : runes.GetAllRunes()) AddRune(rune, Wearer(rune));
        // A waiting rune gets the words of an unworn one in the bag, so moving it from one list to
        // the other leaves its line as it was.
        for (const RuneItem& rune : user.ShopData.waitingRunes)
            AddRune(rune, "in the bag");  // as soon as he comes
        Add("Room for runes: {}, sets up to {}", runes.BagSize(), runes.LastOpenSet() + 1);
    }

    void AddProgress() {
        const ProgressRecord& info = user.ProgressData;
        for (const MapItem& map : info.Maps) Add("Map {}: {} stars", map.id, map.star);
        for (const auto& [name, trees] :
             {std::pair{"Tower", &info.TowerUpgrades}, {"Purple tower", &info.TowerUpgradesPurple}})
            for (const Upgrade& tree : *trees)
                Add("{} upgrades {}: {} open, levels {}", name, Name<UpgradeType>(tree.id), tree.level,
                    fmt::join(tree.itemLevels, " "));
        for (const Upgrade& tree : info.PowerUpUpgrades)
            Add("Upgrades of god power {}: {} open, levels {}", Name<PowerType>(tree.id), tree.level,
                fmt::join(tree.itemLevels, " "));
        for (const auto& tower : NamesOf(UnlockTowerPurpleType{}).Entries())
            Add("Third branch {}: {}", tower.name, user.ShopData.HasPurpleTower(tower.value));
        for (const auto& tower : NamesOf(TowerType{}).Entries())
            for (int level = 0; level < 7; ++level)
                if (const int enhanced =
                        user.UserTowerEnhanceData.GetLevelEnhance(static_cast<TowerType>(tower.value), level))
                    Add("Tower {}, {}: enhanced to {}", tower.name, level, enhanced);
        for (const auto& [tower, master] : user.UserTowerEnhanceData.MasteryByTower)
            Add("Bonus of the enhanced {}: {}", ToText(tower), master.IndexMaster());
        const MineData& mine = user.CrystalMine;
        // A negative rest is told as 0, so a finished upgrade reads the same however long ago it
        // ended. Seconds still left match had.txt only because SetUp starts the clock at a fixed
        // moment.
        Add("Mine: level {}, {} dug, upgraded in {} s", mine.level, mine.currentStorage,
            std::max<int64_t>(mine.GetRemainingUpgradeTime(), 0));
        Add("Skills cast by themselves: {}, rented for {} s", info.autoSkillData.isUnlocked,
            std::max<int64_t>(info.autoSkillData.TimeRemainAuto(), 0));
    }

    void AddPurchases() {
        const ShopData& shop = user.ShopData;
        for (const auto& [product, count] : shop.Items) Add("Bought {}: {} times", product, count);
        Add("Receipts: {}", shop.CountReceived());
        Add("Membership: day {}, {} claimed, {} s left", shop.MembershipData.currentDay,
            shop.MembershipData.listDayClaimed.size(), shop.MembershipData.GetTimeRemain());
        for (const auto& [name, plan] : {std::pair{"Small", &shop.SmallPlan}, {"Big", &shop.BigPlan}})
            Add("{} investment: day {}, {} claimed", name, plan->currentDay, plan->listDayClaimed.size());
        Add("Growth package: {}, {} quests", shop.GrowthData.isOpen > 0, shop.GrowthData.QuestMap.Count());
        if (const auto pick = shop.GetItemSelected("flashsale0_1"))
            Add("Picked for a flash sale: {} {}", ToText(pick->type), pick->id);
    }

    // Goes by the rows of the table and not by the saved map, so progress whose row is gone gives
    // no line and is missed. Quests with neither count nor level are left out. A count of 3 at
    // level 1, complete but not yet received, ends in ": 3, level 1, done".
    void AddQuests(const char* name, const QuestProgress& progress, TableKind table) {
        for (const QuestItemData* row : BaseData::Instance().GetTableRows<QuestItemData>(table))
            if (const QuestItem* quest = progress.QuestMap.Find(row->id);
                quest && (quest->Count > 0 || quest->Level > 0))
                Add("{} quest {} {} {}: {}, level {}{}{}", name, ToText(row->questType),
                    ToText(row->targetType), row->id, quest->Count, quest->Level,
                    quest->IsComplete() ? ", done" : "", quest->IsReceived() ? ", paid" : "");
    }
    void AddQuests() {
        AddQuests("Lasting", user.Achievements, TableKind::QuestNormal);
        AddQuests("Daily", user.DailyQuestUserData, TableKind::QUEST_DAILY);
        AddQuests("Weekly", user.WeeklyQuestUserData, TableKind::QUEST_WEEKLY);
        AddQuests("Trial's", user.TrialOfGodsUserData, TableKind::TrialOfGodAchievement);
        Add("Daily gifts taken: {}", user.Daily.GiftCalendar.giftsTaken);
    }

    void AddModes() {
        const ColosseumUserData& colosseum = user.ColosseumUserData;
        Add("Colosseum: season {}, stage {}, in {} s", colosseum.CurrentSeason(), colosseum.CurrentStage(),
            colosseum.GetTotalTimeClear());
        Add("Colosseum's passes: {} {}", colosseum.IsFirstPassPremium(), colosseum.IsSecondPassPremium());
        for (const int hero : user.ProgressData.GetListHero())
            if (const int pieces = colosseum.GetQuantityPiecesHero(hero))
                Add("Pieces of {}: {}", Name<HeroType>(hero), pieces);
        Add("Trial of Gods: season {}, best {}, {} fights", user.TrialOfGodsUserData.CurrentSeason(),
            user.TrialOfGodsUserData.BestScore(), user.TrialOfGodsUserData.NumberFight());
        Add("Tournament's bonus: {} {}", ToText(user.TournamentUserData.GetStatBuffType()),
            user.TournamentUserData.GetStatBuffLevel());
        // The pair type is written out so that each pointer is taken as one to HolidayRecord, and
        // one loop can read the fields the three share.
        for (const auto& [name, season] :
             {std::pair<const char*, const HolidayRecord*>{"Halloween", &user.EventData.halloweenEventData},
              {"Christmas", &user.EventData.christmasEventData},
              {"New Year", &user.EventData.newYearEventData}})
            Add("{}: season {}, {} victories, pass {}", name, season->seasonId, season->Victories,
                season->IsBattlePassPremium);
        const EventRookieRushData& rookie = user.EventData.eventRookieRushData;
        Add("First week: day {} of {} s", rookie.dayCurrent, rookie.RookieSecondsLeft());
        for (const EndedEvent& end : user.EventData.endedEvents)
            Add("To be told of {}: {} gifts", end.name, end.gifts.size());
    }
};

// ---- the releases ----

std::string FolderOfReleases() { return Content::folder + "/../tests/player/releases"; }

// GoogleTest calls this when it registers the tests, before the first one runs, so Content::folder
// must be set by then. Each entry of the folder counts as a release, so nothing else may stand
// there, and a folder that does not exist throws.
std::vector<std::string> Releases() {
    std::vector<std::string> versions;
    for (const auto& entry : fs::directory_iterator(FolderOfReleases()))
        versions.push_back(entry.path().filename().string());
    return versions;
}

// What stands in the first list and not in the second.
std::string Missing(Lines in, Lines from) {
    // Each match is used up, so doubles count: with a, a, b in the first list and a, c in the
    // second, the first a finds its partner, and the second a and b are returned. Both lists are
    // copies, so erasing leaves the caller's alone.
    std::string lines;
    for (const std::string& line : in)
        if (const auto found = std::ranges::find(from, line); found != from.end())
            from.erase(found);
        else
            lines += "    " + line + "\n";
    return lines;
}

// Made anew for each test and release. SetUp leaves a data folder that does not exist yet and no
// loaded player; the test then brings in one of the release's two files, and ExpectAllOfIt
// compares the outcome with had.txt.
struct SavedGames : testing::TestWithParam<std::string> {
    const std::string folderBefore = App::dataFolder;
    const std::string release = FolderOfReleases() + "/" + GetParam();
    // The process id keeps test programs that run side by side apart. Tests within one program
    // share the folder, so it is cleared before and after each.
    const std::string device = (fs::temp_directory_path() / ("saved" + std::to_string(getpid()))).string();
    Lines had;
    World world;

    void SetUp() override {
        // Loaded once for the whole program. If that failed, each test stops here, though TearDown
        // still runs.
        static const bool isLoaded = DataStorage::Instance().LoadData();
        ASSERT_TRUE(isLoaded);
        // Remaining seconds stand in had.txt as plain numbers and would differ from run to run
        // without a common start.
        DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart);
        fs::remove_all(device);
        App::dataFolder = device;
        Begin();
        // Without a had.txt nothing is read and the list stays empty, which LoseNothingByTheUpdate
        // takes for a new release.
        std::ifstream file(release + "/had.txt");
        for (std::string line; std::getline(file, line);) had.push_back(line);
    }
    // Begin lets go of the player while clock and folder are still those of the test. The folder
    // is deleted last, once Preferences are closed.
    void TearDown() override {
        Begin();
        DeviceClock::UseMachineClocks();
        Preferences::Close();
        App::dataFolder = folderBefore;
        fs::remove_all(device);
    }
    static void Begin() {
        Preferences::Close();
        BaseUser::Forget();
        PlayerView::SetCurrent(nullptr);
        PlayerChanged::Run();
    }
    // New lines alone are no failure. A changed line is missing in its old form, though, so a hero
    // who went from level 3 to 4 fails too, and both forms are printed.
    void ExpectAllOfIt(const char* where) {
        const Lines has = Belongings().lines;
        const std::string lost = Missing(had, has);
        if (lost.empty()) return;
        const std::string instead = Missing(has, had);
        ADD_FAILURE() << "Whoever played " << GetParam() << " had this " << where << ":\n"
                      << lost << "After the update he has instead:\n"
                      << (instead.empty() ? "    nothing\n" : instead)
                      << "docs/saved_games.md tells what may change, and where a conversion goes.";
    }
};

TEST_P(SavedGames, LoseNothingByTheUpdate) {
    // Needed before the copy: fs::copy puts a file into a folder that exists, but would otherwise
    // create a file under the folder's own name.
    fs::create_directories(device);
    fs::copy(release + "/player.db", device);
    BaseUser::Instance().LoadData();
    EXPECT_EQ(DiskState::found, DiskState::Found::Whole);
    // With nothing to compare, what this build reads is written down and the test fails on
    // purpose, so that someone looks the list through. The next run compares with it.
    if (had.empty()) {
        std::ofstream file(release + "/had.txt");
        for (const std::string& line : Belongings().lines) file << line << "\n";
        FAIL() << "Everything that he has stands now in " << release << "/had.txt: is it all?";
    }
    ExpectAllOfIt("on his device");
}

TEST_P(SavedGames, ComeBackWholeFromTheCloud) {
    // Loaded while the folder does not exist yet, as on a new device. The release's player.db is
    // not copied here, so nothing found later can come from it.
    BaseUser::Instance().LoadData();
    fs::create_directories(device);
    fs::copy(release + "/cloud.db", device);
    const Json backups = CloudFile(device + "/cloud.db").Read({"/users-backup"});
    // The next step takes the first entry without looking, so there must be exactly one. Its value
    // is a compressed string, unpacked before it replaces the player.
    ASSERT_EQ(backups.size(), 1u);
    ASSERT_TRUE(
        BaseUser::ReplaceWithCopy(StringCompressor::DecompressString(backups.begin()->get<std::string>())));
    ExpectAllOfIt("in the cloud");
}

INSTANTIATE_TEST_SUITE_P(All, SavedGames, testing::ValuesIn(Releases()));

}  // namespace
