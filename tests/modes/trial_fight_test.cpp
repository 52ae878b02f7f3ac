// A fight with a god, from the time to build to its result.
#include <gtest/gtest.h>

#include "battle/enemies/gods/base_god.h"
#include "battle/enemies/gods/health_bar_god.h"
#include "battle/fight.h"
#include "battle/flow/battle_tally.h"
#include "battle/map/camera_controller.h"
#include "battle/soldiers/soldier.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "data/records/gods.h"
#include "data/records/trial_of_gods.h"
#include "engine/physics/ground.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "modes/colosseum_match.h"
#include "modes/trial_of_gods/trial_controller.h"
#include "modes/trial_of_gods/trial_season.h"
#include "quests/test_quests.h"

namespace trial_fight {

// `result` keeps the last announced outcome and `results` counts the announcements, so a test can
// check both what a fight brought and that it ended only once.
struct TrialFight : testing::Test {
    World world;
    std::optional<BattleResult> result;
    int results = 0;
    decltype(Log::listener) listenerBefore;

    void SetUp() override {
        // Each log line above or below Info fails the running test, even if its own expectations
        // hold. The former listener is kept so that TearDown can put it back for other tests.
        listenerBefore = std::exchange(Log::listener, [](Log::Level level, std::string_view line) {
            if (level != Log::Level::Info) ADD_FAILURE() << line;
        });
        DataStorage::Instance().LoadData();
        ChosenBattle::Choose(GameMode::TRIALOFGODS, DifficultyType::NORMAL, 2, 0);
        StartAsPlayer({.heroes = {0, 2}, .heroLevel = 10});
        // The slots are deliberately not adjacent: hero 0 must later stand at point 1 and hero 2
        // at point 5, which would fail if heroes were placed in order of the list instead.
        TrialSeason::Record().HeroesBySlot[1] = 0;
        TrialSeason::Record().HeroesBySlot[5] = 2;
        BaseUser::Instance().ShopData.GivePurpleTower(UnlockTowerPurpleType::EarthDragon);
    }
    void TearDown() override {
        Log::listener = listenerBefore;
        PlayerView::SetCurrent(nullptr);
        BaseData::Instance().RenewHeroStats(-1);
    }

    // Returns once the controller is ready, which is still in the time to build: the god is on the
    // field but not active. The ASSERT needs a void method and leaves only this one, not the test
    // that called it.
    void Load() {
        LoadScene("GamePlayTrialOfGods", world.Root());
        Game().PlayGame();
        BaseGameController::finished +=
            {&Game(), "test", [this](const BattleResult& data) { result = data, ++results; }};
        ASSERT_TRUE(RunUntil([] { return Game().isReady; }));
    }
    void LoadAndWaitForGod() {
        Load();
        ASSERT_TRUE(RunUntil([] { return Game().hpBoss->IsActive(); }));
    }
    // Time here is counted in frames, 60 to a second, so the default limit is 3600 frames. The
    // condition is checked before each frame, so one that already holds costs none, and once more
    // at the end, so one met by the last frame still counts.
    bool RunUntil(const std::function<bool()>& isDone, int seconds = 60) {
        for (int step = 0; step < seconds * 60 && !isDone(); ++step) world.RunFrame(World::kStep);
        return isDone();
    }
    // The condition never holds, so the full time passes: Run(5) is 300 frames.
    void Run(int seconds) {
        RunUntil([] { return false; }, seconds);
    }
    // The exit is posted as an event, and the second after it gives the battle time to end and
    // announce its result.
    void Quit() {
        PostEvent(&Game(), EventID::ExitBattle);
        Run(1);
    }
    static TrialOfGodController& Game() { return *TrialOfGodController::Instance(); }
    // Needs Load first, since at() throws on an empty field. It also finds the god while he is
    // inactive.
    static BaseEnemy& TheGod() { return *EnemySpawner::Instance()->enemiesOnField.at(0); }
    static BaseHero& Hero(int id) { return *HeroSpawner::Instance()->HeroOnField(id); }
    // The hit goes in by the god's own event for being attacked, with hero 0 as the attacker, so
    // hero 0 must be on the field.
    static void Deal(float damage, DamageType type = DamageType::DIRECT) {
        TheGod().EventGetAttacked({damage, type, AttackType::OTHER, &Hero(0), &TheGod()});
    }
    static TowerPointController& Plot(size_t index) {
        return *World::Instance().FindTagged("tower_point").at(index)->Get<TowerPointController>();
    }
};

TEST_F(TrialFight, TheClockEndsItWithTheScoreOfAllWhoHit) {
    Load();
    const TrialOfGodsConfig& config = *TrialSeason::Config();
    const std::vector<SceneObject*> points = World::Instance().FindTagged("hero_point");
    EXPECT_EQ(Hero(0).Position(), points[1]->WorldPosition());
    EXPECT_EQ(Hero(2).Position(), points[5]->WorldPosition());
    // Plots 0 to 3 get types 0 to 3 and plot 4 a second tower of type 0, so the log must count two
    // of one kind.
    for (int type = 0; type < 4; ++type) ASSERT_TRUE(TowerManager::Instance()->Build(Plot(type), type));
    ASSERT_TRUE(TowerManager::Instance()->Build(Plot(4), 0));
    float taken = 0;
    // Sums the damage after its modifiers, as a second account to hold against the saved score.
    TheGod().OnTakeDamageModified += {&Game(), "sum", [&](const Hit& hit) { taken += hit.damage; }};

    // The time to build must not run on the fight's clock: at its end the god is still inactive
    // and Time is 0.
    Run(static_cast<int>(config.timeWait));
    EXPECT_FALSE(TheGod().IsActive());
    EXPECT_EQ(Game().Time, 0);
    Run(20);
    ASSERT_TRUE(TowerManager::Instance()->SellTower(Plot(2)));
    // Nobody quits in this test, so only the countdown can end the fight.
    ASSERT_TRUE(RunUntil([&] { return result.has_value(); }, 300));
    EXPECT_TRUE(result->IsVictory);
    EXPECT_NEAR(result->StageDuration, config.timeCountdown, 1);

    const auto fights = TrialOfGodsFightLog::Parse(TrialSeason::Record().LogDamage());
    ASSERT_EQ(fights.size(), 1u);
    std::map<int, int> standing;
    for (const FighterDamage& towers : fights[0].towers) standing[towers.id] = towers.numberBuild;
    // Selling plot 2 leaves no tower of type 2, yet its entry stays with a count of 0, because
    // those towers had hit before they were sold. Type 0 shows 2 for plots 0 and 4.
    EXPECT_EQ(standing, (std::map<int, int>{{0, 2}, {1, 1}, {2, 0}, {3, 1}})) << "all reach him";
    ASSERT_EQ(fights[0].heroes.size(), 2u);
    EXPECT_EQ(fights[0].heroes[0].level, 10);
    EXPECT_NEAR(TrialSeason::Record().BestScore(), taken, 1);

    // Afterwards nothing counts, and nobody ends it again.
    const float score = Game().GetTotalDamage();
    // Score and bars are noted after the end, then a knock-out and a second exit are tried.
    // Neither may change them or raise `results` above 1.
    const int bars = BattleTally::Instance().godBarsEmptied;
    Deal(1, DamageType::KO);
    Quit();
    EXPECT_EQ(Game().GetTotalDamage(), score);
    EXPECT_EQ(BattleTally::Instance().godBarsEmptied, bars);
    World::Instance().Root().ForEach<Soldier>(
        [](Soldier& soldier) { EXPECT_FALSE(soldier.target) << "fights on"; });
    EXPECT_EQ(results, 1);
}

// There are no powers here, and a hero's skill may be aimed at a tower all the same.
TEST_F(TrialFight, ATouchOfATowerIsAPlaceForASkill) {
    Load();
    ASSERT_TRUE(TowerManager::Instance()->Build(Plot(0), 0));
    Run(1);
    std::optional<Vec2> aimed;
    EventManager::TargetDone += {&Game(), "test", [&](Vec2 place, bool, BaseUnit*) { aimed = place; }};
    UIManager::Instance()->SetMyUIState(UI_STATE::TARGET);
    const Vec2 tower = Plot(0).Object().WorldPosition();
    // Press and release at the same spot, a second apart, make one touch of the tower while a
    // target is being chosen.
    for (bool isDown : {true, false}) {
        Touches::Move(0, CameraController::Instance()->WorldToScreen(tower), isDown);
        Run(1);
    }
    ASSERT_TRUE(aimed);
    EXPECT_LT(Distance(*aimed, tower), 1);
}

TEST_F(TrialFight, EachEmptiedBarPaysItsChestAlsoOfflineAndQuestsCountThem) {
    TestQuests probes;
    probes.Add("COUNT TRIAL_OF_GOD 1002_182", {1002, 182});
    probes.Add("COUNT TRIAL_OF_GOD 1002", {1002});
    probes.Add("COUNT TRIAL_OF_GOD 1001", {1001});
    probes.Add("COUNT DAMAGE_TRIAL_OF_GOD");
    probes.Add("PLAY TRIAL_OF_GOD 1002", {1002});
    probes.Add("USE TRIAL_OF_GOD");
    // Far above what this fight deals, so the check at the end shows that a lower score does not
    // replace the best one.
    TrialSeason::Record().SaveBestScore(1e9f);
    LoadAndWaitForGod();
    // The events go straight to the god, so bars are emptied without damage. Two more than the
    // table has rows are sent, to reach the case where the last row pays again.
    const int rows = std::ssize(BaseData::Instance().GetTableRows<TableKind::TrialOfGodsRewardConfig>());
    for (int bar = 0; bar < rows + 2; ++bar)
        PostEvent(&TheGod(), EventID::ResetGodHp, EmptiedBars{bar + 1, 0});
    // The only damage in the fight, so the quests that count damage must show exactly 500, and the
    // one for god 1001 nothing.
    Deal(500);
    Quit();

    std::map<ItemType, int> won;
    // A type can occur in several items of the list, so quantities are added up before they are
    // compared.
    for (const GiftItem& item : result.value().ListReward) won[item.type] += item.quantity;
    EXPECT_EQ(won[ItemType::BronzeChest], 4);
    EXPECT_EQ(won[ItemType::SilverChest], 4);
    EXPECT_EQ(won[ItemType::GoldChest], 4) << "the last row repeats";
    EXPECT_GT(won[ItemType::ZirozoCoin], 0);
    EXPECT_EQ(BaseUser::Instance().MoneyData.ZirozoCoin(), won[ItemType::ZirozoCoin]) << "opened once";
    EXPECT_EQ(TrialSeason::Record().BestScore(), 1e9f);

    EXPECT_EQ(probes["COUNT TRIAL_OF_GOD 1002_182"], 4);
    EXPECT_EQ(probes["COUNT TRIAL_OF_GOD 1002"], 500);
    EXPECT_EQ(probes["COUNT TRIAL_OF_GOD 1001"], 0);
    EXPECT_EQ(probes["COUNT DAMAGE_TRIAL_OF_GOD"], 500);
    EXPECT_EQ(probes["PLAY TRIAL_OF_GOD 1002"], 1);
    EXPECT_EQ(probes["USE TRIAL_OF_GOD"], 2);
}

TEST_F(TrialFight, NobodyFollowsSolsSphereOffTheFloor) {
    // Replaces the battle and player chosen in SetUp. The new heroes need a line-up of their own
    // before the scene loads.
    ChosenBattle::Choose(GameMode::TRIALOFGODS, DifficultyType::NORMAL, 3, 0);
    StartAsPlayer({.heroes = {4, 6, 9}, .heroLevel = 20});
    LineUpForTrial();
    LoadAndWaitForGod();
    // The condition describes the failure: a living hero on ground that cannot be walked. The run
    // stops at the first such frame, and passing means 110 seconds without one.
    EXPECT_FALSE(RunUntil(
        [] {
            return std::ranges::any_of(HeroSpawner::Instance()->LivingHeroes(),
                                       [](BaseHero* hero) { return !Ground::IsWalkable(hero->Position()); });
        },
        110));
}

TEST_F(TrialFight, WhoLeavesDuringTheCountMeetsNoGod) {
    Load();
    // Stops two seconds short of the god's arrival. Quit takes one second and the next Run five,
    // which goes about four seconds past the moment he would have come.
    Run(static_cast<int>(TrialSeason::Config()->timeWait) - 2);
    Quit();
    Run(5);
    EXPECT_FALSE(TheGod().IsActive());
    EXPECT_TRUE(result.value().ListReward.empty());
    EXPECT_EQ(TrialSeason::Record().LogDamage(), "");
}

TEST_F(TrialFight, TheLogSharesOwnerlessDamageAndLeavesOutKnockOuts) {
    Load();
    DamageLog log;
    auto hit = [&](float damage, BaseUnit* attacker) { log.Add({.damage = damage, .attacker = attacker}); };
    // None of these four hits may open an entry: two have no hero behind them while nobody is
    // there to share them, one is a knock-out and one is zero.
    hit(50, nullptr);
    hit(50, &TheGod());
    hit(kKnockOutDamage, &Hero(0));
    hit(0, &Hero(0));
    EXPECT_EQ(log.GetLogDamage(), "");
    hit(100.5f, &Hero(2));
    // The level is part of an entry's key, so the next hit opens a second entry for the same hero.
    ++Hero(2).level;
    hit(7, &Hero(2));
    // Shared evenly between the two entries, 5 each: 100.5 becomes 105.5 and 7 becomes 12. The
    // earlier 50s are not made up for.
    hit(10, nullptr);
    EXPECT_EQ(log.GetLogDamage(), "hero_2_10_0_105.5@hero_2_11_0_12");
}

// What teams of several strengths score, from who has just come to who has everything. The invented rivals
// are set by what it prints.
class LongTrial : public testing::TestWithParam<int> {};

TEST_P(LongTrial, StrongerTeamsScoreMore) {
    // `runeStars` of 0 means no runes, and 6 also gives the team all towers.
    struct Team {
        const char* player;
        ExpectedPlayer owner;
        int runeStars;
    };
    const Team teams[] = {{"weak", {{0, 2, 4}, 9, 22}, 0},
                          {"sensible", {{0, 2, 4, 3}, 14, 59}, 0},
                          {"sensible", {{0, 2, 4, 3, 6, 13}, 19, 100}, 3},
                          {"strong", {{9, 14, 12, 11, 10, 8}, 25, 212}, 6}};
    // Starts at 0, so even the weakest team must score something.
    float before = 0;
    for (const Team& team : teams) {
        Match match{.map = GetParam(), .player = team.player, .owner = team.owner};
        match.hasAllTowers = team.runeStars == 6;
        match.mode = GameMode::TRIALOFGODS;
        float score = 0;
        int bars = 0;
        // Both values are taken when the end is announced. A fight that never announces one leaves
        // them at 0 and fails the checks below.
        auto note = [&](const BattleResult&) {
            score = TrialSeason::Record().BestScore();
            bars = BattleTally::Instance().godBarsEmptied;
        };
        match.prepare = [&] {
            LineUpForTrial();
            // The rune level follows the stars: 3 stars give level 9, and 6 give 18.
            if (team.runeStars > 0) WearRunes({.runeStars = team.runeStars, .runeLevel = 3 * team.runeStars});
            BaseGameController::finished += {&World::Instance().Root(), "score", note};
        };
        EXPECT_EQ(Fight(match).faults, "");
        fmt::print("god {}, level {}: {:.0f} damage, {} bars\n", GetParam(), team.owner.heroLevel, score,
                   bars);
        EXPECT_GT(score, before);
        before = score;
        EXPECT_GE(bars, 1) << "everybody takes a chest home";
    }
}

// The range excludes its end, so the maps are 0 to 4, and each is played by all four teams in
// turn.
INSTANTIATE_TEST_SUITE_P(LongAll, LongTrial, testing::Range(0, 5));

}  // namespace trial_fight
