/*
 * Checks how quests count, renew, sort and pay out by raising events and setting clocks directly
 * instead of playing battles through the screens. Tests either add probe quests of their own or
 * take quests from the lists of QuestManager, raise events through EventManager or PostEvent, and
 * compare the counts. The chosen battle, the clock and the player are shared by the whole program,
 * so a test sets up those it depends on before it raises anything. After the player's data is
 * replaced or loaded again, the quests must be told before they are used.
 */
#include "battle/flow/chosen_battle.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "player/new_player_test.h"
#include "quests/quest_scene.h"
#include "quests/test_quests.h"
#include "rewards/reward_utils.h"

namespace {

struct QuestRulesTest : NewPlayerTest {
    TestQuests probes;
    void SetUp() override {
        NewPlayerTest::SetUp();
        // Kept returns one record that outlives each test, so it's emptied and filled again for a
        // single quest here.
        Kept().ResetQuest();
        Kept().AddMissingQuests(1);
        QuestManager::Instance().Init();
    }
    void TearDown() override {
        // The chosen mode is shared too and would decide what the next test's events count for.
        ChosenBattle::Reset();
        NewPlayerTest::TearDown();
    }
    // A function and not a member, because SetData is handed the function itself and not the
    // record.
    static QuestProgress& Kept() {
        static QuestProgress progress;
        return progress;
    }
    static void SetClock(int64_t seconds) {
        TimeManager::Instance().IsSyncedTimeWithServer = false;
        TimeManager::Instance().Setup(TimeManager::ToDateTimeFromSeconds(seconds), true);
    }
};

TEST_F(QuestRulesTest, TheCountGoesOnFromLevelToLevel) {
    BaseQuest& quest = probes.Add("CAST HERO", {}, 0, {5, 10, 20});
    quest.SetData(Kept);
    // A count of 12 is enough for the goals 5 and 10 but not for 20. Claiming doesn't take
    // anything off it, so two levels can be claimed in a row and the third waits for 8 more.
    quest.SetCurrentCount(12);
    quest.SetClaimed();
    EXPECT_TRUE(quest.QuestData()->CanReceive());
    quest.SetClaimed();
    EXPECT_EQ(quest.Goal(), 20);
    EXPECT_FALSE(quest.QuestData()->IsComplete());
    quest.SetCurrentCount(20);
    quest.SetClaimed();
    EXPECT_TRUE(quest.IsReceived());

    // The table has lost a level since.
    Kept().QuestMap[0].SetData(0, 0, ItemType::Quest, 3, 7, 0, 1);
    quest.ReloadData();
    // Three goals make levels 0 to 2, so reloading must end at the last of them, with the count at
    // its goal of 20.
    EXPECT_EQ(quest.level(), 2);
    EXPECT_EQ(quest.currentCount(), 20);
}

TEST_F(QuestRulesTest, EveryQuestOfTheTablesHasWordsAndAReward) {
    for (QuestType type :
         {QuestType::Daily, QuestType::Weekly, QuestType::Achievement, QuestType::GrowthPackage}) {
        const std::vector<BaseQuest*> quests = QuestManager::Instance().ListOf(type).All();
        // An empty list would pass the loop below without a single check.
        ASSERT_FALSE(quests.empty());
        int id = 0;
        for (const BaseQuest* quest : quests) {
            SCOPED_TRACE(ToText(type) + " " + std::to_string(id));
            // Ids must run from 0 without a gap, in the order of the list.
            EXPECT_EQ(quest->id, id++);
            // A space is taken as the sign of a real sentence; a single bare word fails.
            EXPECT_NE(quest->description.find(' '), std::string::npos);
            EXPECT_FALSE(quest->RawGifts().empty());
            if (quest->targetType == TARGET_TYPE::ALL_DAILY_QUEST ||
                quest->targetType == TARGET_TYPE::ALL_WEEKLY_QUEST) {
                // The quest for doing all the others doesn't wait for itself: in a list of ten its
                // goal is 9.
                EXPECT_EQ(quest->Goal(), static_cast<int>(quests.size()) - 1);
            }
        }
    }
}

TEST_F(QuestRulesTest, EveryQuestOfTheTablesWaitsForSomething) {
    for (const QuestListSource* source : FeatureRow<QuestListSource>::All()) {
        QuestList& list = QuestManager::Instance().ListOf(source->type);
        list.ReadQuests();
        // CHECK_IN is excused because it counts when the quest is given its data, as a test below
        // shows, and not when an event is raised.
        for (const BaseQuest* quest : list.All())
            EXPECT_TRUE(quest->IsListening() || quest->targetType == TARGET_TYPE::CHECK_IN)
                << ToText(source->type) << " " << quest->id << ": " << ToText(quest->questType)
                << " does not know " << ToText(quest->targetType);
    }
}

TEST_F(QuestRulesTest, RowsStandByStateThenOrderThenId) {
    QuestManager::RenewDueLists();
    QuestList& daily = QuestManager::Instance().ListOf(QuestType::Daily);
    // 1000 stands for a count beyond either goal. Both quests are then complete, and claiming one
    // of them sends it from the top to the bottom.
    for (int id : {1, 4}) daily.Find(id)->SetCurrentCount(1000);
    daily.Find(1)->SetClaimed();
    std::vector<int> ids;
    for (const BaseQuest* quest : QuestScene::SortedQuests(daily.All())) ids.push_back(quest->id);
    // To be claimed; the one that stands above the others; those in the table's order; claimed.
    EXPECT_EQ(ids.front(), 4);
    EXPECT_TRUE(std::is_sorted(ids.begin() + 1, ids.end() - 1)) << testing::PrintToString(ids);
    EXPECT_EQ(ids.back(), 1);
}

TEST_F(QuestRulesTest, TheLastSecondOfADayRenewsOnce) {
    DailyQuestUserData& daily = BaseUser::Instance().DailyQuestUserData;
    // One second before day 20000 begins; the clock then moves on by six seconds, to the fifth
    // second of that day. The 9 written in between survives only if the list isn't renewed a
    // second time.
    SetClock(20000 * int64_t{86400} - 1);
    daily.PrepareQuests();
    daily.GetQuest(2)->Count = 9;
    SetClock(20000 * int64_t{86400} + 5);
    daily.PrepareQuests();
    EXPECT_EQ(daily.GetQuest(2)->Count, 9);

    daily.QuestMap[77].SetComplete(1);
    EXPECT_FALSE(daily.CanReceive()) << "no quest stands behind that entry";
}

TEST_F(QuestRulesTest, CheckingInCountsOnceADay) {
    BaseQuest& quest = probes.Add("COUNT CHECK_IN");
    // Hours 0, 1 and 23 fall on one day, 24 and 30 on the next, so five visits make a count of 2.
    for (int64_t hour : {0, 1, 23, 24, 30}) {
        SetClock(20000 * int64_t{86400} + hour * 3600);
        quest.SetData(Kept);
    }
    EXPECT_EQ(quest.currentCount(), 2);
}

TEST_F(QuestRulesTest, MapsCountByTheirStars) {
    // An ordinary COMPLETE MAP needs all 3 stars on its own map. As an achievement it takes 1
    // star, or as many as a second subject asks for: with {4, 2}, two stars count and one doesn't.
    // Higher stars belong to the harder difficulties: 6 completes the nightmare, and the challenge
    // begins to count at 7.
    const struct {
        const char* name;
        std::vector<int> subjects;
        bool isAchievement;
        int stars, count;
    } cases[] = {{"COMPLETE MAP", {4}, false, 3, 1},
                 {"COMPLETE MAP", {4}, false, 2, 0},
                 {"COMPLETE MAP", {4}, false, 0, 0},
                 {"COMPLETE MAP", {5}, false, 3, 0},
                 {"COMPLETE MAP", {4}, true, 1, 1000},
                 {"COMPLETE MAP", {4, 2}, true, 2, 1},
                 {"COMPLETE MAP", {4, 2}, true, 1, 0},
                 {"COMPLETE MAP_NIGHTMARE", {4}, false, 3, 0},
                 {"COMPLETE MAP_NIGHTMARE", {4}, false, 6, 1},
                 {"COMPLETE MAP_CHALLENGE", {4}, true, 6, 0},
                 {"COMPLETE MAP_CHALLENGE", {4}, true, 7, 1000}};
    ChosenBattle::Reset();
    for (const auto& one : cases) {
        // Adding under the same name again gives a fresh count, so the cases don't add up. The
        // achievement flag must be set before the map is won.
        probes.Add(one.name, one.subjects).IsQuestAchievement = one.isAchievement;
        EventManager::OnMapWon(4, one.stars);
        EXPECT_EQ(probes[one.name], one.count) << one.name << " " << one.stars;
    }
}

TEST_F(QuestRulesTest, EachModeCountsForItsOwnQuests) {
    for (const char* name :
         {"PLAY PLAY", "PLAY TRIAL_HERO", "PLAY COLOSSEUM", "PLAY TRIAL_OF_GOD", "PLAY_VICTORY MAP",
          "PLAY_VICTORY MAP_CHALLENGE", "PLAY_VICTORY MAP_CAMPAIGN_ANY"})
        probes.Add(name);
    probes.Add("PLAY TRIAL_OF_GOD other", {1003});
    probes.Add("COUNT TRIAL_OF_GOD chests", {1002, static_cast<int>(ItemType::GoldChest)});
    for (GameMode mode : {GameMode::CAMPAIGN, GameMode::CHALLENGE, GameMode::HERO_TRIAL, GameMode::COLOSSEUM,
                          GameMode::TRIALOFGODS}) {
        ChosenBattle::Choose(
            mode, mode == GameMode::CHALLENGE ? DifficultyType::HELL : DifficultyType::NORMAL, 2, 0);
        EventManager::OnBattleStarted();
        // Raised in all five modes, yet the chest probe must end at 1: it wants gold chests and
        // one mode.
        EventManager::OnChestsDropped({{0, 1, ItemType::GoldChest}, {0, 4, ItemType::BronzeChest}});
        EventManager::OnBattleFinished(true);
    }
    // ANY takes both the campaign and the challenge battle, hence 2. Those ending in "other" ask
    // for another subject and stay at 0.
    for (const auto& [name, quest] : probes.quests)
        EXPECT_EQ(quest->currentCount(), name.ends_with("other") ? 0 : name.ends_with("ANY") ? 2 : 1) << name;
}

TEST_F(QuestRulesTest, RunesCountByStarAndLevel) {
    probes.Add("ENHANCE ANY_RUNE");
    probes.Add("ENHANCE ANY_RUNE at", {10});
    probes.Add("ENHANCE RUNE_6_STAR", {10});
    probes.Add("COMPOSE ANY_RUNE", {4});
    // Three runes with three events each. The third number is the star from 0, so 5 means six
    // stars, and the fourth is the level.
    for (const RuneItem& rune : {RuneItem(0, 1, 5, 10), RuneItem(0, 1, 3, 10), RuneItem(0, 1, 5, 9)})
        for (EventID event : {EventID::RuneEnhance, EventID::RuneEnhanceSuccess, EventID::ComposeRune})
            PostEvent(&BaseUser::Instance(), event, rune);
    // An attempt and its success are both posted for a rune but count once here, so 3 and not 6.
    // Level 10 fits the first two runes, six stars at level 10 only the first, and star 4 or
    // higher the first and the last.
    EXPECT_EQ(probes["ENHANCE ANY_RUNE"], 3);
    EXPECT_EQ(probes["ENHANCE ANY_RUNE at"], 2);
    EXPECT_EQ(probes["ENHANCE RUNE_6_STAR"], 1);
    EXPECT_EQ(probes["COMPOSE ANY_RUNE"], 2);
}

TEST_F(QuestRulesTest, ADragonIsEarnedByAllOfItsQuestsAndCountsForTheNext) {
    constexpr int kBaby = 5, kFire = 6;
    ShopData& shop = BaseUser::Instance().ShopData;
    UnlockDragonQuest& dragons = QuestManager::Instance().Dragons();
    for (BaseQuest* quest : dragons.GetListQuestByBundleId(kBaby)) {
        // Asked before each quest is filled, so it also shows that all but the last of them aren't
        // enough.
        EXPECT_FALSE(shop.CheckCanUnlockNewTowerDragon());
        quest->SetCurrentCount(quest->Goal());
    }
    BaseUser::Instance().MoneyData.SetNightmareStar(40);
    // Saves and loads, so the checks that follow rest on what was stored. shop and dragons are
    // still used afterwards, so loading must fill the same objects.
    AutoSaveData::Instance().Save();
    BaseUser::Instance().LoadData();
    QuestManager::Instance().Init();
    EXPECT_TRUE(shop.CheckCanUnlockNewTowerDragon());
    EXPECT_FALSE(dragons.CheckCanUnlockByBundleId(kFire));

    shop.GivePurpleTower(UnlockTowerPurpleType::BabyDragon);
    EXPECT_FALSE(shop.CheckCanUnlockNewTowerDragon());
    EXPECT_TRUE(dragons.GetListQuestByBundleId(kFire).front()->IsComplete());
}

TEST_F(QuestRulesTest, TheGrowthPackageCountsMapsWonBeforeAndAfter) {
    BaseUser& user = BaseUser::Instance();
    GrowthData& growth = user.ShopData.GrowthData;
    user.ProgressData.GetMap(1)->star = 1;
    growth.OpenGrowthPackage();
    // Map 1 was won before the package was opened and no event will come for it, so it has to be
    // looked up. Map 2 below counts by its event alone.
    QuestManager::Instance().Growth().CatchUpWithMaps();
    EXPECT_TRUE(growth.GetQuest(0)->CanReceive());
    EXPECT_FALSE(growth.GetQuest(1)->CanReceive());
    ChosenBattle::Reset();
    EventManager::OnMapWon(2, 3);
    EXPECT_TRUE(growth.GetQuest(1)->CanReceive());
}

TEST_F(QuestRulesTest, ARestoredPlayerGoesOnWithHisOwnCounts) {
    // Looks the quest up at the time of asking, so no pointer from before the restore is used.
    auto powers = [] { return QuestManager::Instance().ListOf(QuestType::Achievement).Find(6); };
    EventManager::OnPowerUsed(0, 1);
    const std::string copy = BaseUser::Instance().CopyForCloud();
    for (int i = 0; i < 5; ++i) EventManager::OnPowerUsed(0, 1);
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(copy));
    EventManager::OnPlayerRestored();
    EventManager::OnPowerUsed(0, 1);
    // The copy holds a count of 1. The five uses after it are dropped with the replaced player,
    // and one more makes 2; a quest still holding the old record would say 7.
    EXPECT_EQ(powers()->currentCount(), 2);
}

}  // namespace
