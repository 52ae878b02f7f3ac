// The state of a battle, its lanes, and what it costs and brings the player.
#include <gtest/gtest.h>

#include "../engine/slow_line.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/game_play_utils.h"
#include "battle/flow/wave_controller.h"
#include "battle/map/map_controller.h"
#include "battle/ui/start_button_manager.h"
#include "data/data_storage.h"
#include "data/records/heroes.h"
#include "engine/core/app.h"
#include "engine/draw/draw.h"
#include "engine/draw/pages.h"
#include "engine/draw/wait_sign.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "home/main_menu.h"
#include "player/base_user.h"

using GamePlay::BattleState;

namespace {

// Sets up the data, campaign map 3 and a team without heroes, then plays the battle frame by
// frame. Tests that need the running battle call Open first, which loads the scene, and then use
// Run and ShownButton to let time pass and call waves. The others work on BattleState, on the
// saved user or on lanes directly, without that scene. The user is shared between tests, so some
// of them undo what they changed.
struct BattleCoreTest : testing::Test {
    World world;
    BattleCoreTest() {
        DataStorage::Instance().LoadData();
        BaseUser::Instance().LoadData();
        ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, 3, 0);
        ChosenBattle::ChooseHeroes({});
        BattleState::Reset();
    }
    // Waits until the battle is ready, but also stops when it is already over, since the loop
    // might not end otherwise.
    void Open() {
        LoadScene("GamePlay", world.Root());
        GameController::Instance()->PlayGame();
        while (!GameController::Instance()->isReady && !GameController::IsBattleOver())
            world.RunFrame(World::kStep);
    }
    // Counts 60 frames to the second, so 0.5 gives 30; a broken number of frames is rounded up.
    void Run(float seconds) {
        for (int i = 0; i < seconds * 60; ++i) world.RunFrame(World::kStep);
    }
    // Returns the first active button, or null while no wave can be called, so callers check it or
    // wait for it.
    static StartWaveButton* ShownButton() {
        for (const auto& button : StartButtonManager::Instance()->startWaveButtons)
            if (button->IsActive()) return button.Get();
        return nullptr;
    }
};

TEST_F(BattleCoreTest, AnEarlyCallPaysForEverySecondAndOnlyOnce) {
    Open();
    BattleState& data = BattleState::Instance();
    const int start = data.Gold();
    ASSERT_TRUE(ShownButton());
    ShownButton()->OnPressed();
    EXPECT_EQ(data.CurrentWave(), 0) << "the first touch only shows who comes";
    ShownButton()->OnPressed();
    EXPECT_EQ(data.CurrentWave(), 1);
    EXPECT_EQ(data.Gold(), start) << "there was no countdown yet";
    EXPECT_FALSE(ShownButton());

    while (!ShownButton()) Run(0.1f);
    Run(5);
    const int left = GameController::Instance()->waveController->timeRemain;
    // The time left is a whole number and the wait above moves in steps of 0.1 seconds, hence the
    // tolerance of 1.
    EXPECT_NEAR(left, data.TimeAutoNextWave - 5, 1);
    const int before = data.Gold();
    // Kept in a variable because both presses must go to the same button: the first shows who
    // comes, the second calls the wave.
    StartWaveButton* button = ShownButton();
    button->OnPressed();
    button->OnPressed();
    // Each second left pays 3 gold, so 20 seconds bring 60. The time left was read before the
    // presses, as the call sets it to 0.
    EXPECT_EQ(data.Gold(), before + 3 * left);
    EXPECT_EQ(data.CurrentWave(), 2);
    EXPECT_EQ(GameController::Instance()->waveController->timeRemain, 0);
}

TEST_F(BattleCoreTest, LivesAreLostAtTheGateAndTheBattleEndsOnce) {
    Open();
    int ends = 0;
    // Has a name so that the same callback can be taken off again below; it refers to ends, which
    // lives only in this test.
    Callback<const BattleResult&> count(GameController::Instance(), "count", [&](const auto& result) {
        ++ends;
        EXPECT_FALSE(result.IsVictory);
        EXPECT_EQ(result.LivesLeft, 0);
    });
    GameController::finished += count;
    // Calls up to nine waves as early as possible and builds no tower, so the enemies reach the
    // gate.
    for (int wave = 0; wave < 9 && !GameController::IsBattleOver(); ++wave) {
        while (!ShownButton() && !GameController::IsBattleOver()) Run(0.5f);
        if (StartWaveButton* button = ShownButton()) button->OnPressed(), button->OnPressed();
    }
    // Runs on after the calls, so that a second end of the same battle would be counted too.
    Run(90);
    EXPECT_EQ(ends, 1);
    GameController::finished -= count;
}

TEST_F(BattleCoreTest, AMapThatIsMissingCostsNothing) {
    BaseUser::Instance().TutorialData.SkipAll();  // else he begins the prologue at home
    SSSceneManager& scenes = world.Create("scenes").Add<SSSceneManager>();
    Run(1);
    EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    // Energy that has come back with time is credited first; otherwise it could mix into the
    // difference measured below.
    energy.GiveRegainedEnergy();
    const int before = energy.GetEnergy(EnergyType::CAMPAIGN);
    ChosenBattle::ChooseMap(777, 0);
    GamePlayUtils::PlayGame(false);
    // The price of 5 is taken at once and is back within five seconds, when the map could not be
    // loaded.
    EXPECT_EQ(energy.GetEnergy(EnergyType::CAMPAIGN), before - 5);
    Run(5);
    EXPECT_EQ(energy.GetEnergy(EnergyType::CAMPAIGN), before);
    EXPECT_FALSE(scenes.IsSceneInAnyStack("GamePlay")) << "home again";
}

TEST_F(BattleCoreTest, WhoTurnsBackFromABattleThatDoesNotComeHasPaidNothingAndFoughtNothing) {
    BaseUser::Instance().TutorialData.SkipAll();
    SSSceneManager& scenes = world.Create("scenes").Add<SSSceneManager>();
    Screen::Open({128, 72}, true);
    world.On(Turn::Draw).Add({nullptr, "Screen", [] { Screen::Draw(); }});
    // The title scene may not be there yet, so the root is checked before its component is asked.
    auto isTitleRead = [&scenes] {
        const SceneObject* title = scenes.GetRoot("MainMenu");
        return title && title->GetInChildren<MainMenuScene>()->isComplete;
    };
    // It asks for the map's pictures then.
    for (int i = 0; i < 60 && !isTitleRead(); ++i) Run(1);
    scenes.HideLoading();  // with that the back key begins to count
    Pages::WaitForAll();
    // Keeps the old value, which is put back at the end of the test, because the flag is shared by
    // the whole program.
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    int started = 0;
    const Action count{nullptr, "count", [&started] { ++started; }};
    EventManager::CampaignMapStarted += count;
    EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    energy.GiveRegainedEnergy();
    const int before = energy.GetEnergy(EnergyType::CAMPAIGN);
    {
        // Lives only to the closing brace, so the waits after it run without it.
        const SlowLine line;
        GamePlayUtils::PlayGame(true);
        Run(15);
        EXPECT_EQ(energy.GetEnergy(EnergyType::CAMPAIGN), before - 5);
        EXPECT_TRUE(WaitSign::hasWayBack);
        Touches::PressBack();
        Run(1);
        // One second after the back key the 5 energy are returned, while the slow line still
        // exists.
        EXPECT_EQ(energy.GetEnergy(EnergyType::CAMPAIGN), before);
    }
    // Finishing the pages and running frames take turns, so that pages asked for during a frame
    // are finished in the next round.
    for (int i = 0; i < 10; ++i) Pages::WaitForAll(), Run(1);
    EXPECT_TRUE(scenes.IsSceneActive("WorldMap"));
    EXPECT_FALSE(scenes.IsShowLoading());
    EXPECT_EQ(started, 0);
    EventManager::CampaignMapStarted -= count;
    App::isHeadless = wasHeadless;
    Screen::Close();
}

TEST_F(BattleCoreTest, LevelsThatABattleBringsMakeTheHeroStronger) {
    // Looks the row up anew at each call, so the two readings cannot share an old value.
    auto health = [] { return BaseData::Instance().GetTableRow<TableKind::Hero>(0)->Total().health; };
    BaseUser::Instance().RefreshData();
    const float before = health();
    // Only the level is changed here. RefreshData is not called again, so the higher health has to
    // come from SaveResult.
    BaseUser::Instance().ProgressData.GetHeroItem(0)->level += 4;
    BattleResult result;
    GamePlayUtils::SaveResult(result);
    EXPECT_GT(health(), before);
    // Takes the levels back, since the next test uses the same user.
    BaseUser::Instance().ProgressData.GetHeroItem(0)->level -= 4;
}

// Stars are counted for the difficulty that they belong to, also when a map was not complete before; those of
// the lesson are not.
TEST_F(BattleCoreTest, AVictoryCountsOnlyNewStars) {
    Open();
    int told = 0;
    EventManager::MapWon += {&world.Root(), "count", [&](int, int) { ++told; }};
    struct Case {
        // The stars on the map before the battle and those won in it; after is what the map must
        // then hold, and the last three are the gains of each difficulty.
        int map, before, won;
        bool isVictory;
        int after, normal, nightmare, hell;
    };
    // Stars 1 to 3 count as normal, 4 to 6 as nightmare and 7 to 9 as hell. Going from 2 to 4
    // therefore brings one normal and one nightmare star, and winning 1 where 2 are held changes
    // nothing. Map 0 keeps its 3 stars but adds to no total.
    for (const Case& c :
         {Case{3, 0, 2, true, 2, 2, 0, 0}, Case{3, 2, 1, true, 2, 0, 0, 0}, Case{3, 3, 5, true, 5, 0, 2, 0},
          Case{3, 2, 4, true, 4, 1, 1, 0}, Case{3, 6, 9, true, 9, 0, 0, 3}, Case{3, 0, 3, false, 0, 0, 0, 0},
          Case{0, 0, 3, true, 3, 0, 0, 0}}) {
        SCOPED_TRACE(std::to_string(c.before) + " to " + std::to_string(c.won));
        BaseUser& user = BaseUser::Instance();
        ChosenBattle::ChooseMap(c.map, 0);
        user.ProgressData.GetMap(c.map)->star = c.before;
        // The star was written straight into the map, so the totals are counted again before they
        // serve as the starting point.
        user.MoneyData.RecountStars();
        const int normal = user.MoneyData.Star(), nightmare = user.MoneyData.NightmareStar(),
                  hell = user.MoneyData.HellStar();
        const double rubies = user.MoneyData.Ruby();
        BattleResult result;
        result.MapId = c.map;
        result.Star = c.won;
        result.IsVictory = c.isVictory;
        result.Gem = 7;
        told = 0;
        GamePlayUtils::SaveResult(result);
        EXPECT_EQ(told, c.isVictory) << "quests hear of it where it is saved";
        EXPECT_EQ(user.ProgressData.GetMap(c.map)->star, c.after);
        EXPECT_EQ(user.MoneyData.Star() - normal, c.normal);
        EXPECT_EQ(user.MoneyData.NightmareStar() - nightmare, c.nightmare);
        EXPECT_EQ(user.MoneyData.HellStar() - hell, c.hell);
        EXPECT_EQ(user.MoneyData.Ruby() - rubies, 7) << "gems are kept after a defeat too";
    }
}

TEST_F(BattleCoreTest, AWaveKnowsItsGatesAndEnemies) {
    BattleState& data = BattleState::Instance();
    data.ClearListEnemy();
    auto add = [&](int wave, int gate, int id) {
        EnemySpawnInfo enemy;
        enemy.wave = wave;
        enemy.gate = gate;
        enemy.id = id;
        data.AddEnemy(enemy);
    };
    // Wave 0 gets its gates in the order 1, 0, which the check of usedGate relies on.
    add(0, 1, 4), add(0, 0, 4), add(1, 0, 1), add(0, 1, 7);
    // Waves have to be added without a gap: after 0 and 1, wave 3 is refused.
    EXPECT_THROW(add(3, 0, 1), std::out_of_range) << "wave 2 is missing";
    EXPECT_THROW(add(1, 0, 9999), std::out_of_range);
    data.CreateWaveStatistic(0);
    // Gates and kinds stand in the order of their first appearance and each only once. Kind 4
    // comes through both gates, hence the 2. EnemyKinds covers all waves and is sorted.
    EXPECT_EQ(data.usedGate, (std::vector{1, 0}));
    EXPECT_EQ(data.enemyID, (std::vector{4, 7}));
    EXPECT_EQ(data.enemyNum, (std::vector{2, 1}));
    EXPECT_EQ(data.EnemyKinds(), (std::vector{1, 4, 7}));
    add(0, 0, 33);
    EXPECT_EQ(data.GetIconTypeEnemy(0), 1) << "somebody flies";
    add(0, 0, 8);
    EXPECT_EQ(data.GetIconTypeEnemy(0), 2) << "a boss counts more";
    // A wave that does not exist answers 0 and does not throw.
    EXPECT_EQ(data.GetIconTypeEnemy(5), 0);
}

TEST_F(BattleCoreTest, LanesAnswerWhereOneIs) {
    SceneObject& object = world.Create("map");
    LineController& line = object.Add<LineController>();
    line.line1 = {{0, 0}, {3, 0}, {3, 4}};
    line.line2 = {{0, 1}, {4, 1}, {4, 4}};
    line.line3 = {{0, 2}, {5, 2}, {5, 4}};
    MapController& map = object.Add<MapController>();
    map.lines = {&line};
    // The lines are filled in before this first frame, and the lanes are asked for only after it.
    world.RunFrame(World::kStep);
    const Lane& first = map.LaneOf(0, 0);
    // The second leg rises by 4, yet counts as the root of 4² + 0.4², slightly more than 4.
    EXPECT_FLOAT_EQ(first.length, 3 + std::sqrt(16.16f));
    EXPECT_EQ(map.GetPositionByPercent(0, 0, 0), (Vec2{0, 0}));
    // A share above 1 stops at the end of the lane.
    EXPECT_EQ(map.GetPositionByPercent(0, 0, 1.5f), (Vec2{3, 4}));
    // Half of about 7.02 is 3.51, which lies past the first leg of 3 and so on the upright one,
    // where x is 3.
    EXPECT_FLOAT_EQ(map.GetPositionByPercent(0, 0, 0.5f).x, 3);
    EXPECT_EQ(&map.LaneOf(7, 1), &first) << "an unknown gate";
    EXPECT_EQ(&map.MidLaneOf(first), &map.LaneOf(0, 1));
    // Only points still ahead remain: from {3, 3} the corner at {3, 0} is already passed.
    EXPECT_EQ(first.RemainingLane({3, 3}).points, (std::vector<Vec2>{{3, 4}}));
    // Three points answer for a radius of 1, although line3 begins 2 away from the place asked
    // for.
    EXPECT_EQ(map.RoadPointsNear({0, 0}, 1).size(), 3u) << "the whole breadth of the road";
}

}  // namespace
