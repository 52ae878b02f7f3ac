/*
 * Plays the testers' tools as a tester would: scripted taps open the cheat panel and the popup,
 * and the state of battle, player or cloud is then read directly. The tests on the map share one
 * path: Visit sets the qa switch and opens the world map, Fight goes on into a battle, and SignIn
 * is needed before anything that reaches the cloud. The remaining tests call a tool's methods
 * without the panel. Waits in the scripts matter, since scenes, waves and cloud answers need
 * frames to arrive.
 */
#include <filesystem>

#include "battle/enemies/base_enemy.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/heroes/base_hero.h"
#include "battle/towers/base_tower.h"
#include "cloud/player_cloud.h"
#include "data/qa_manager.h"
#include "data/records/gods.h"
#include "dev/cheat_ui.h"
#include "dev/workbench.h"
#include "engine/animation/puppet.h"
#include "engine/core/app.h"
#include "engine/draw/capture.h"
#include "home/frame_clock_test.h"
#include "home/world_map.h"
#include "modes/colosseum/standing.h"
#include "modes/tournament/tournament_service.h"
#include "modes/trial_of_gods/trial_season.h"

namespace {

struct Tools : FrameClockTest {
    void SetUp() override {
        FrameClockTest::SetUp();
        // Popups that open by themselves on the map would take the taps meant for the buttons
        // below.
        WorldMapScene::holdsPopupsBack = true;
    }
    void Visit(const std::string& qa) {
        // The switch is set before the scene opens, so the map is built with or without the
        // testers' buttons.
        Play::Set("qa " + qa);
        Open("WorldMap");
        Do("won 10\nwon 15");
    }
    void Fight() {
        world.FindComponent<WorldMapScene>()->SelectMap(15, GameMode::CAMPAIGN, DifficultyType::NORMAL);
        Do("until SelectHeroScene\nwait 0.5\ntap StartButton\nuntil StartWave0 20\nwait 4");
    }
    void SignIn() {
        Do("tap player\ntap sign_in\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil save\nwait 1\nback\n"
           "wait 0.5");
    }
    static GamePlay::BattleState& Battle() { return GamePlay::BattleState::Instance(); }
};

TEST_F(Tools, NothingShowsWhileTheSwitchIsOff) {
    Visit("off");
    Do("tap MoreButton\nexpect BookButton\nexpect not btnQAManager");
    Fight();
    Do("expect not btnCheat\nexpect not btnHideHUD");
}

TEST_F(Tools, ThePanelChangesABattle) {
    Visit("on");
    Fight();
    const int gold = Battle().Gold();
    Do("tap btnCheat\ntap cheat_gold\ntap healthInput\ntype 500\ntap cheat_set_lives\nexpect HealthLabel "
       "500");
    EXPECT_EQ(Battle().Gold(), gold + 2000);
    // Lowered by hand first, so that the label's return to 500 can come only from the button.
    Battle().SetLivesLeft(3);
    Do("tap cheat_lives\nexpect HealthLabel 500");
    // Two taps more than there are waves: waves count from 0, and skipping must stop at the last,
    // TotalWave - 1.
    for (int i = 0; i < Battle().TotalWave + 2; ++i) Do("tap cheat_skip");
    EXPECT_EQ(Battle().CurrentWave(), Battle().TotalWave - 1);

    BaseHero& hero = *world.FindComponent<BaseHero>();
    const float speed = hero.attackTime;
    hero.health = 1;
    Do("tap cheat_heal\ntap cheat_slow\nwait 0.5");
    EXPECT_GT(hero.health, 10000);
    EXPECT_FLOAT_EQ(hero.attackTime, speed / 2);

    // The speed is at 2 before the cheat, so the second tap shows that it returns to the speed
    // chosen before and not to 1.
    Do("tap SpeedButton\ntap cheat_fast");
    EXPECT_EQ(world.TimeScale(), 20);
    Do("tap cheat_fast");
    EXPECT_EQ(world.TimeScale(), 2);

    Do("tap btnHideHUD");
    // RunText gives back the reason when a step fails, so a text that is not empty means the
    // button could not be tapped.
    EXPECT_NE(play.RunText("hidden", "tap PauseButton"), "");
    Do("tap btnHideHUD\ntap cheat_win\nuntil RewardPopupScene\nuntil victory_title 5");
}

TEST_F(Tools, ThePanelHealsEnemiesAloneSlowsTheFramesAndEndsTheLessons) {
    Visit("on");
    Fight();
    Do("tap StartWave0\ntap StartWave0\nwait 6");
    BaseEnemy* enemy = world.FindComponent<BaseEnemy>();
    ASSERT_TRUE(enemy);
    Do("tap btnCheat\ntap cheat_heal_enemies\nwait 0.2");
    EXPECT_GT(enemy->health, 10000);
    EXPECT_LT(world.FindComponent<BaseHero>()->health, 10000);

    const int frameRate = App::frameRate;
    Do("tap cheat_fps");
    // Reads the cheat's rate and puts the old one back in one step, so later tests keep their rate
    // even if this check fails.
    EXPECT_EQ(std::exchange(App::frameRate, frameRate), 15);

    TutorialData& lessons = BaseUser::Instance().TutorialData;
    // Cleared first, as lessons already done would let the last check pass without the cheat.
    lessons.ClearData();
    ASSERT_FALSE(lessons.IsCompleteFirstTutorial());
    Do("tap cheat_tutorial");
    EXPECT_TRUE(lessons.IsCompleteFirstTutorial());
}

TEST_F(Tools, TowersAreBuiltAtThePlayersPricesAndFinishedWhenMoreGoldComes) {
    Visit("on");
    Fight();
    // 100 gold pays for one tower and no more, and its cost is really taken.
    Do("tap btnCheat\ntap towerIdInput\ntype 0\ntap branchIdInput\ntype 1\ngold 100\ntap cheat_build");
    // A reference to the spawner's own list, so the size read after the second build is the new
    // one.
    const auto& towers = TowerSpawner::Instance()->TowersStanding();
    ASSERT_EQ(towers.size(), 1u);
    EXPECT_EQ(Battle().Gold(), 100 - towers[0]->cost);
    Do("gold 90000\ntap cheat_build\nexpect not TowerRing/ring");
    EXPECT_GT(towers.size(), 5u);
    // With gold enough, the tower begun earlier is finished too: all have id 0, the last level 3,
    // the typed branch 1 and the skill at 2.
    for (const Ref<BaseTower>& tower : towers)
        EXPECT_EQ(std::tuple(tower->id, tower->level, tower->branch, tower->mySkills.at(1).level),
                  std::tuple(0, 3, 1, 2));
}

// The typed 3 has to bring Enemy_1002 into the trial. Both scores are then sent with the switch
// on, and neither may appear in its ranking.
TEST_F(Tools, ATesterMeetsTheGodOfHisChoiceAndIsRankedNowhere) {
    Visit("on");
    SignIn();
    Do("tap MoreButton\ntap btnQAManager\ntap idGod\ntype 3\ntap btnSelectGod\nback\nwait 0.5\n"
       "tap BtnColosseum\nuntil HallOfFamePopup\nwait 0.5\nback\nwait 0.5\ncleared 1 2 30");
    ColosseumStanding::SaveToCloud();
    Do("back\nuntil not ColosseumScene\nwait 0.5\ntap TrialButton\nuntil HallOfFamePopup\nwait 0.5\nback\n"
       "until Enemy_1002 2");
    TrialSeason::Record().SaveBestScore(5000);
    TrialSeason::SaveToCloud();

    int unranked = 0;
    // Counts only answers that came without failure and hold no entry, so a lost connection is not
    // taken for being unranked. It writes to a local by reference, which is why the test waits for
    // both answers before it goes on.
    auto hear = [&](const auto& own) { unranked += !own.isFailed && !own.entry; };
    Do("wait 1");
    PlayerCloud::Instance().colosseumRankings->FetchOwnEntry({nullptr, "test", hear});
    TrialSeason::Ranking().FetchOwnEntry({nullptr, "test", hear});
    Do("wait 1");
    EXPECT_EQ(unranked, 2);

    // With the switch off the two fights do reach the cloud. The count is then set to 0 here, and
    // reading the entry must give a stamina of two below the limit yet leave the local count at 0.
    TrialSeason::Record().SetNumberFight(2);
    Do("set qa off");
    TrialSeason::SaveToCloud();
    Do("wait 1\nset qa on");
    TrialSeason::Record().SetNumberFight(0);
    // No answer leaves -1, which cannot be mistaken for a real stamina.
    int stamina = -1;
    TrialSeason::ReadOwnEntry(
        {nullptr, "test", [&](const auto& own) { stamina = own.entry.value().stamina; }});
    Do("wait 1");
    EXPECT_EQ(stamina, TrialSeason::Config()->maxAttack - 2);
    EXPECT_EQ(TrialSeason::Record().NumberFight(), 0) << "what the cloud has counted is not taken from him";
}

TEST_F(Tools, ThePopupBeginsDungeonAndTrialAnew) {
    Visit("on");
    BaseUser& user = BaseUser::Instance();
    auto tickets = [&] { return user.EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ); };
    const int daily = tickets();
    // Both values are moved off their start first, or the resets would have nothing to show.
    user.Daily.DailyDungeon.dungeonDifficultyUnlocked = 2;
    user.TrialOfGodsUserData.AddNumberFight();
    Do("tap MoreButton\ntap btnQAManager\ntap btnResetAllDailyDungeon\ntap btnResetToG\ntap resources_tab");
    EXPECT_EQ(user.Daily.DailyDungeon.dungeonDifficultyUnlocked, 0);
    EXPECT_EQ(user.TrialOfGodsUserData.NumberFight(), 0);
    // Takes away exactly what was counted at the start, so the button has to add to 0.
    user.EnergyUserData.AddEnergy(EnergyType::DAILY_DUNGEON_TOPAZ, -daily);
    ASSERT_EQ(tickets(), 0);
    Do("tap btnAddDungeonTicket");
    EXPECT_GT(tickets(), 0);
}

TEST(ChosenGod, TakesAGodByNumberOrId) {
    // Small numbers count from 1, so 3 is god 1002 on map 2, while an id is taken as it is: 1003
    // is map 3. A number out of range, an empty text or one with a letter after the digit falls
    // back to god 1000 and map 0.
    const std::tuple<const char*, int, int> cases[] = {{"2", 1001, 1},    {"3", 1002, 2}, {"5", 1004, 4},
                                                       {"1003", 1003, 3}, {"7", 1000, 0}, {"1005", 1000, 0},
                                                       {"", 1000, 0},     {"3x", 1000, 0}};
    for (const auto& [typed, god, map] : cases) {
        ChosenGod cheat;
        EXPECT_EQ(cheat.ChooseGod(typed), god) << typed;
        EXPECT_EQ(cheat.IDMap(), map) << typed;
    }
}

TEST_F(Tools, AMadeUpSeasonPaysItsPrizeOnce) {
    Visit("on");
    SignIn();
    auto& tool = world.Create("tool").Add<TestRewardEndSeasonTournament>();
    tool.seasonId = tool.sessionId = "8";
    tool.claimedSessionId = tool.prevSessionId = "7";
    tool.grandId = tool.seasonGrandId = "2";
    tool.rankSeason = 2;
    const auto& due = *TournamentService::Instance().Config.season->rewards.Find(2);
    // A reference to the player's own list, so each round sees what the tool has just changed.
    const std::vector<GiftItem>& prizes = PlayerCloud::Instance().userRecord.giftsClaim;
    // Runs both methods one after the other. The list must have the size of one prize after each,
    // so the second may not add its gifts to those of the first.
    for (auto run : {&TestRewardEndSeasonTournament::TestGenRewardSeason,
                     &TestRewardEndSeasonTournament::ReGenRewardSeason}) {
        (tool.*run)();
        Do("wait 2");
        ASSERT_EQ(prizes.size(), due.size());
        EXPECT_EQ(prizes[0].quantity, due[0].quantity);
    }
}

TEST_F(Tools, PlacedEnemiesBecomeRowsAndTellTheirAnimations) {
    SceneObject& zone = world.Create("zone");
    zone.SetActive(false);
    // A child that is no enemy and must not get a row.
    zone.AddChild("stone");
    SceneObject& enemy = FindTemplate("Enemies/enemy_3")->Instantiate(zone);
    enemy.SetPosition({1.5f, -2});
    auto& exporter = zone.Add<ColosseumGenMap>();
    exporter.enemyZone = &zone;
    exporter.WriteEnemyTable();
    // The second call must not write the enemy twice. The header is cut off below, which leaves
    // one row: the enemy's number 3, its place 1.5 and -2, and seven zeros.
    exporter.WriteEnemyTable();
    const std::string table = exporter.CreateStringToCSV();
    EXPECT_EQ(table.substr(table.find('\n')), "\n3,1.5,-2,0,0,0,0,0,0,0");

    auto& viewer = world.Create("viewer").Add<TestHero>();
    viewer.myAnimSkeleton = &viewer.Object().Add<Puppet>();
    // With no animation named yet, the click fills the list; the second click plays the one picked
    // from it.
    viewer.OnClickTest();
    ASSERT_GT(viewer.listAnimations.size(), 3u);
    viewer.animationName = viewer.listAnimations[2];
    viewer.OnClickTest();
    EXPECT_EQ(viewer.myAnimSkeleton->Current(), viewer.animationName);
}

TEST(ScreenShotMovie, TellsAnEffectFromBlackAndWhite) {
    // The left half is the effect on black, the right half the same on white. The first pixel is 0
    // on one and 255 on the other, so it is clear; the second is alike on both, so it is solid.
    // The third differs by 204, which gives an alpha of 255 - 204 = 51, and its red 51 divided by
    // 51/255 becomes 255.
    Bitmap screen(6, 1);
    screen.pixels = {{0, 0, 0}, {200, 10, 0}, {51, 0, 0}, {255, 255, 255}, {200, 10, 0}, {255, 204, 204}};
    EXPECT_EQ(ScreenShotMovie::Separate(screen).pixels,
              (std::vector<Bitmap::Pixel>{{0, 0, 0, 0}, {200, 10, 0, 255}, {255, 0, 0, 51}}));
}

TEST_F(Tools, AFilmGoesIntoANewFolderAndGivesTheClockBack) {
    namespace fs = std::filesystem;
    const fs::path top = fs::temp_directory_path() / ("film_" + std::to_string(getpid()));
    // The folder is there already, so the film must go into "sparks (1)" beside it and leave the
    // old one alone.
    fs::create_directories(top / "sparks");
    auto& film = world.Create("film").Add<ScreenShotMovie>();
    film.folder = top / "sparks";
    film.isAutoFitFolderName = false;
    film.isCaptureAnimation = true;
    film.framesToCapture = 2;
    film.StartCapture();
    // Capturing sets a fixed rate of 25, at which two frames take 0.08 seconds; 0.2 is enough for
    // the film to end and set the rate back to 0.
    EXPECT_EQ(ScreenCapture::frameRate, 25);
    Do("wait 0.2");
    EXPECT_EQ(std::distance(fs::directory_iterator(top / "sparks (1)"), {}), 2);
    EXPECT_EQ(ScreenCapture::frameRate, 0);
    Screen::Close();
    fs::remove_all(top);
}

}  // namespace
