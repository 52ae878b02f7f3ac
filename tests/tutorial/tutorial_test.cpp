// The lessons against everything that a player does beside following the hand; tests/plays/tutorial.play only
// follows it.
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <set>

#include "../engine/slow_line.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_result.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/tower_point_controller.h"
#include "data/build_settings.h"
#include "data/names/scene_names.h"
#include "engine/animation/sprite_animator.h"
#include "engine/child_process.h"
#include "engine/core/app.h"
#include "engine/draw/draw.h"
#include "engine/draw/pages.h"
#include "engine/draw/wait_sign.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/scene/scene_motion.h"
#include "framework/time/time_manager.h"
#include "home/world_map.h"
#include "platform/local/cloud_world.h"
#include "player/base_user.h"
#include "progression/heroes/hero_scene.h"
#include "progression/runes/owned_runes.h"
#include "rewards/reward_utils.h"
#include "tutorial/finding_objects.h"
#include "tutorial/hints.h"
#include "tutorial/map_scripts.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_ui.h"

namespace {

// Runs the whole game in a world of the test's own. SetUp only clears the record; a test then sets
// its switches and calls Begin for a player with a certain past, or Boot to go on with what is on
// the disk. Tests that go through several cases call SetUp and Stop themselves, so that each case
// gets a new player.
struct TutorialTest : testing::Test {
    std::optional<World> world;
    std::optional<Play> play;
    std::vector<std::string> switches;  // of every start
    // The process id keeps test runs side by side out of each other's folder. The name is made
    // before any fork, so the child processes of LongTutorial share it with their parent.
    const std::string folder = std::filesystem::temp_directory_path() / ("pupil" + std::to_string(getpid()));
    bool keepsCloud = false;  // in that folder, from one start to the next

    void SetUp() override {
        Preferences::Instance().DeleteAll();
        // These flags are static and outlive a test, so each one starts by setting them again.
        WorldMapScene::holdsPopupsBack = true;
        TutorialData::isSwitchedOff = false;
    }
    void TearDown() override {
        Stop();
        Preferences::Instance().DeleteAll();
        Screen::SetSize({1280, 720});
        BuildSettings::Reset();
        std::filesystem::remove_all(folder);
    }
    void Stop() {
        // The play goes first because its callback steps the world. The preferences are left
        // alone, which is what makes Stop followed by Boot a restart of the same player.
        play.reset();
        world.reset();
        BaseUser::Forget();
        TimeManager::Reset();
    }
    // Up to the title, with what has been written so far.
    void Boot() {
        Stop();
        world.emplace();
        // Without a file of its own the cloud is not carried from one start to the next.
        if (keepsCloud) CloudWorld::Instance().Open(folder + "/cloud.db", false);
        // Writes the preferences at the draw turn of each frame, so that a later start finds what
        // the earlier frames have changed.
        world->On(Turn::Draw).Add({nullptr, "Preferences", [] { Preferences::Instance().Write(); }});
        play.emplace([this](int steps) { world->RunFrame(World::kStep, steps); });
        Play::Set("account Adeline");  // who has no name is asked for one
        // The switches come after the account, so they may override it, and before the boot scene,
        // which already depends on them.
        for (const std::string& text : switches) ASSERT_EQ(Play::Set(text), "");
        LoadScene("Boot", world->Root());
        Do("until touch_to_play");
    }
    // A player who has learned the groups before that one and won so many maps.
    void Begin(int firstGroup = 0, int mapsWon = 0) {
        Boot();
        // Groups count from 0 and maps from 1, since map 0 is the prologue. Begin(4, 1) has
        // learned groups 0 to 3 and won map 1 with three stars.
        for (int group = 0; group < firstGroup; ++group) Lessons().CompleteGroup(group);
        for (int map = 1; map <= mapsWon; ++map) User().ProgressData.GetMap(map)->star = 3;
        User().MoneyData.RefreshAll();
    }
    void Enter() { Do("tap touch_to_play"); }
    void Do(const std::string& steps) {
        // A failed step leaves only this helper. Loops that call it have to look at HasFailure, as
        // FollowTo does.
        ASSERT_EQ(play->RunText("steps", steps), "") << "at step " << Step();
    }
    // Runs an expect step and takes its error text as the answer, so something that is absent does
    // not fail the test.
    bool Shows(const std::string& name) { return play->RunText("look", "expect " + name).empty(); }
    static BaseUser& User() { return BaseUser::Instance(); }
    static TutorialData& Lessons() { return User().TutorialData; }
    static int Step() { return TutorialManager::Instance().CurrentStepId(); }
    static bool IsLed() { return TutorialUi::Instance().IsInTutorial(); }

    // Plays until the hand shows for that step. `disturb` has its turn once at each step before it.
    void FollowTo(int last, const std::function<void()>& disturb = {}) {
        // Each turn looks at the screen and does one thing, then looks again. The set remembers
        // the steps at which disturb has had its turn; after a disturbance the loop does not tap
        // at once, because the screen may have changed. It returns with the last step shown but
        // not yet carried out, so the caller decides what happens there.
        std::set<int> disturbed;
        for (int turn = 0; turn < 6000 && !HasFailure(); ++turn) {
            // These steps are reached without a hand to tap, so their number alone has to tell
            // that they have come.
            const bool isScene =
                TutorialManager::Instance().Running() && (Step() == 1000 || Step() == 3 || Step() == 18);
            if (Shows("NewTowerPopupScene")) {
                Do("tap hand");
            } else if (Shows("RequirePopupLogin")) {
                Do("wait 0.5\ntap RequirePopupLogin/sign_in\nuntil RequirePopupScene\nwait 0.5\ntap "
                   "yes\nuntil NotifyPopupScene\n"
                   "until not NotifyPopupScene");
            } else if (Shows("NotifyRequirePopupScene")) {
                Do("wait 0.5\nback\nuntil not NotifyRequirePopupScene");  // a battle was cut off
            } else if (isScene && Step() == last) {
                return;
            } else if (isScene && disturb && disturbed.insert(Step()).second) {
                disturb();
            } else if (Shows("hand")) {
                // The check for the last step stands before the disturbance, so disturb never runs
                // at the step that the caller asked for.
                if (Step() == last) return;
                if (disturb && disturbed.insert(Step()).second)
                    disturb();
                else
                    Do("tap hand");
            } else if (!IsLed() && Shows("Stage2") && Lessons().CheckCompleteGroupTutorial(5) &&
                       !User().ProgressData.IsMapWon(2) && Step() == 0) {
                // He has been shown the way there once.
                Do("wait 1");
                // Between two lessons no hand shows, and the player has to open stage 2 himself. A
                // notice that has come up meanwhile is left to the next turn.
                if (!Shows("NotifyRequirePopupScene")) Do("tap Stage2\ntap StartButton\nuntil GoldLabel");
            } else {
                // He fights on his own only when no lesson leads him, the battle is in view
                // without a scene over it, and the map is not the prologue.
                if (!IsLed() && Shows("GoldLabel") && !Shows("dusk") && !Shows("SkipScene") &&
                    ChosenBattle::selectedMapId > 0)
                    Fight();
                Do("wait 0.5");
            }
        }
        // Reached after 6000 turns or after an earlier failure; the step says where the way ended.
        FAIL() << "stuck at step " << Step();
    }
    void Fight() {
        // FollowTo calls this again in each turn that leaves him free, so it has to bear
        // repetition: it does nothing once the battle is over and taps for the first wave only
        // while none has begun.
        if (BaseGameController::IsBattleOver()) return;
        GamePlay::BattleState& battle = GamePlay::BattleState::Instance();
        battle.SetLivesLeft(battle.StartLives);  // the upgrades' lesson asks for all six stars
        if (battle.CurrentWave() == 0) Do("tap StartWave0\ntap StartWave0");
        for (SceneObject* point : World::Instance().FindTagged("tower_point")) {
            TowerManager::Instance()->Build(*point->Get<TowerPointController>(), 0);
            TowerManager::Instance()->Upgrade(*point->Get<TowerPointController>(), 0);
        }
    }
    void EnterBattle(int map, GameMode mode = GameMode::CAMPAIGN,
                     DifficultyType difficulty = DifficultyType::NORMAL) {
        // Goes straight into the battle without the map, so it also works right after Begin, while
        // the title still shows.
        ChosenBattle::Choose(mode, difficulty, map, 0);
        GamePlayUtils::PlayGame(true);
        Do("until GoldLabel\nuntil not dusk\nwait 0.5");
    }
    void WearRune() {
        RewardUtils::GiveGifts(BaseItem(0, 1, ItemType::Rune), true, "test");
        // Takes the last rune of the list as the one just given, and puts it on hero 0 in slot 0.
        OwnedRunes::PutRuneOn(OwnedRunes::Record().GetAllRunes().back().uId, 0, 0, "test");
    }
};

TEST_F(TutorialTest, TheWorldMapGoesOnWhereTheRecordEnds) {
    struct Case {
        int firstGroup, mapsWon;
        bool wearsRune, hasRubies;
        int step;
    };
    // A step of 0 means that no lesson may begin. One more map won makes the difference between
    // {8, 5}, which leads to step 62, and {8, 6}, which leads nowhere.
    const Case cases[] = {
        {1, 0, false, true, 19}, {2, 0, false, true, 29}, {3, 0, false, true, 39},
        {4, 0, true, true, 40},  {1, 1, true, true, 44},  // has won without the lessons
        {4, 1, false, true, 50},                          // has no rune to enhance
        {7, 2, true, true, 59},  {7, 2, true, false, 0},  // cannot pay for the upgrade
        {8, 5, true, true, 62},  {8, 6, true, true, 0},   {10, 10, true, true, 65},
    };
    for (const Case& c : cases) {
        SetUp();
        Begin(c.firstGroup, c.mapsWon);
        if (c.wearsRune) WearRune();
        if (!c.hasRubies) User().MoneyData.SetRuby(0);
        Enter();
        Do("until WorldMap\nwait 0.5");
        EXPECT_EQ(Step(), c.step) << "group " << c.firstGroup << ", maps " << c.mapsWon;
        EXPECT_EQ(IsLed(), c.step != 0);
        Stop();
    }
}

TEST_F(TutorialTest, TheHandLeadsToTheColosseumOnce) {
    Begin(10, 10);
    Enter();
    // The first tap on the hand meets a missing network and must not use up the lesson: after a
    // visit to the shop the hand is there again.
    Do("until hand\nset network off\ntap hand\nwait 1\nset network on\ntap BtnMenuShop\nwait 1\nback");
    Do("until hand\ntap hand\ntap sign_in\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil ColosseumScene");
    EXPECT_TRUE(TutorialManager::CheckCompleteGroupTutorial(10));
    EXPECT_FALSE(IsLed());
}

TEST_F(TutorialTest, WhoHasNoNetworkIsShownItsDoorsLaterHoweverFarHeHasCome) {
    switches = {"network off"};
    Begin(8, 5);
    Enter();
    // He moves on to map 12 while the network is missing, past the place where these lessons would
    // have come.
    Do("until WorldMap\nwait 1\ngrant UnlockMapTo 12 3");
    // Boot forgets the player in memory, so the progress has to be saved first.
    AutoSaveData::Instance().Save();
    switches = {"network on"};
    Boot();
    EXPECT_FALSE(Lessons().CheckCompleteGroupTutorial(10));
    Enter();
    FollowTo(63);
}

TEST_F(TutorialTest, TheHandLeadsIntoTheTournamentAlsoThroughASignIn) {
    Begin(8, 5);
    Enter();
    FollowTo(63);
    // The hand has to be gone while the login popup asks, and the lesson must go on by itself
    // after the sign-in.
    Do("tap hand\nuntil RequirePopupLogin\nwait 0.5\nexpect not hand\ntap RequirePopupLogin/sign_in\n"
       "until RequirePopupScene\nwait 0.5\ntap yes\nuntil not RequirePopupLogin");
    FollowTo(64);
    Do("wait 2\nexpect not HallOfFamePopup\ntap hand\nuntil SelectHeroScene\nwait 0.5\nexpect not hand");
    EXPECT_TRUE(Lessons().CheckCompleteGroupTutorial(8));
    EXPECT_TRUE(Lessons().CheckCompleteGroupTutorial(9));
    EXPECT_FALSE(IsLed());
}

TEST_F(TutorialTest, WhateverComesBetweenHimAndHisFirstTournamentLetsHimGo) {
    // In the first case the time moves on and he goes back; in the second the network fails under
    // his tap. Both have to end on the map with no lesson holding him.
    for (const char* mishap :
         {"later 157 h\nwait 2\ntap TournamentScene/back", "set network off\ntap hand"}) {
        SetUp();
        Begin(8, 5);
        Enter();
        FollowTo(64);
        Do(std::string(mishap) + "\nuntil WorldMap\nwait 0.5");
        EXPECT_FALSE(IsLed()) << mishap;
        Stop();
    }
}

TEST_F(TutorialTest, TheFirstTouchEndsTheTypingAndTheBackKeyOnlyAsks) {
    Begin(1);
    Enter();
    // The words are still being typed after 0.3 seconds, so this tap completes them and the
    // speaker stays. Only the next tap moves to Lucius and completes step 19.
    Do("until NextWordsButton\nwait 0.3\ntap NextWordsButton\nexpect speaker Daena");
    EXPECT_FALSE(Lessons().CheckStepComplete(19));
    // The back key closes the question about skipping and must not also open the one about
    // quitting.
    Do("back\ntap RequireQuitPopupScene/no\ntap SkipAllButton\nuntil RequirePopupScene\nwait 0.5\nback\n"
       "wait 1\nexpect not RequirePopupScene\nexpect not RequireQuitPopupScene");
    Do("tap NextWordsButton\nexpect speaker Lucius");
    EXPECT_TRUE(Lessons().CheckStepComplete(19));
    TutorialUi::Instance().DialogUi->ShowDialog(-1, "dialog_1");
    Do("expect speaker Hobgoblin Captain\nexpect boss\nexpect not Tutorial/portrait");
}

TEST_F(TutorialTest, OnASlowLineNeitherABattleNorASpeakerComesUnseen) {
    Begin();
    Screen::Open({128, 72}, true);
    bool isTold = false;
    // The comma makes this two actions: the sign's state is read first, and then the frame is
    // drawn.
    world->On(Turn::Draw).Add({nullptr, "Screen", [&isTold] { isTold = WaitSign::isAsked, Screen::Draw(); }});
    // The old value is kept, because the flag belongs to the whole process and has to be put back
    // at the end.
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    auto run = [&](int seconds) {
        for (int i = 0; i < 60 * seconds; ++i) world->RunFrame(World::kStep);
    };
    auto comes = [&](auto holds) {
        // Up to 30 rounds of loading all pages and running a second. The condition is asked once
        // more at the end, so the result is right even when the last round brought it about.
        for (int i = 0; i < 30 && !holds(); ++i) Pages::WaitForAll(), run(1);
        return holds();
    };
    // And no longer what another battle had asked for.
    Pages::Preload("title", BackgroundLoading::Priority::Now);
    {
        // The line is slow as long as this object lives, and the closing brace ends that. The wait
        // for the cover to go therefore stands outside the block.
        const SlowLine line;
        Enter();
        run(15);
        EXPECT_TRUE(LoadingBar::Instance().IsCovering());
        EXPECT_LT(LoadingBar::Instance().imgLoadingBar->fill, 0.3f) << "all of it is still to come";
        EXPECT_TRUE(isTold);
        EXPECT_FALSE(WaitSign::hasWayBack) << "there is no map yet to which it could lead";
    }
    EXPECT_TRUE(comes([] { return !LoadingBar::Instance().IsCovering(); }));
    EXPECT_TRUE(BaseGameController::Instance()->isReady);
    {
        const SlowLine line;
        const TutorialManager& lessons = TutorialManager::Instance();
        // Waits up to 30 seconds for the first step and then two more. The lesson runs by then,
        // but its button must not show before the speaker can be seen.
        for (int i = 0; i < 30 && !(lessons.Running() && Step() == 1); ++i) run(1);
        run(2);
        EXPECT_FALSE(Shows("NextWordsButton"));
    }
    EXPECT_TRUE(comes([this] { return Shows("NextWordsButton"); }));
    App::isHeadless = wasHeadless;
    Screen::Close();
}

TEST_F(TutorialTest, TheHandsWordsComeWithTheScreenThatTheyExplain) {
    Begin(12, 1);
    Enter();
    Do("until WorldMap\nwait 1\ntap Stage1\nuntil StartButton\nwait 1");
    FocusUi& hand = *TutorialUi::Instance().FocusUi;
    SceneObject& choice = *SSSceneManager::Instance().GetRoot("SelectHeroScene");
    hand.ShowFocus(*choice.FindByName("StartButton"), {}, "Start");
    const SceneObject& words = *hand.focusDesc->Object().Parent();
    // Positions count from the middle of the canvas, so half its width is the edge of what can be
    // seen.
    const float edge = Canvas::ReferenceSize().x / 2;
    EXPECT_LT(std::abs(words.Position().x), edge);
    // Pushes the whole screen far aside, as it is before it comes in. The words have to follow it
    // out of sight within one frame.
    choice.GetInChildren<SSMotion>()->Object().SetPosition({99999, 0});  // until its pictures are there
    hand.Frame();
    EXPECT_GT(std::abs(words.Position().x), edge);
}

TEST_F(TutorialTest, TheFirstTowerStandsWithinAMinute) {
    Begin();
    // Measured in the world's own time, so a slow machine does not change the result.
    const double start = World::Instance().RealTime();
    Enter();
    FollowTo(7);
    EXPECT_LT(World::Instance().RealTime() - start, 40);  // the rest is for reading three dialogs
}

TEST_F(TutorialTest, SkippingThePrologueLeadsOnOrEndsAllLessons) {
    for (bool skipsAll : {false, true}) {
        SetUp();
        // The switches are applied in Boot, so they have to be set before Begin.
        switches = {std::string("remote.skip_all_tut ") + (skipsAll ? "true" : "false")};
        Begin();
        Enter();
        Do("until hand\ntap SkipAllButton\ntap RequirePopupScene/no\nexpect hand\ntap SkipAllButton\n"
           "tap RequirePopupScene/yes\nuntil WorldMap\nwait 1");
        // When everything is skipped the number stays at step 1 although no lesson runs. IsLed is
        // what tells whether he is led, not the step.
        EXPECT_EQ(Step(), skipsAll ? 1 : 19);
        EXPECT_EQ(IsLed(), !skipsAll);
        if (!skipsAll) {
            // He may leave the later lessons as well, with what they would have given him.
            Do("tap SkipAllButton\ntap RequirePopupScene/yes\nwait 1\nexpect not SkipAllButton");
            EXPECT_FALSE(IsLed());
            EXPECT_EQ(BaseUser::Instance().MoneyData.RuneKey(), 10);
        } else {
            // The prologue is then a battle like any other.
            EnterBattle(0);
            Do("wait 3\nexpect PauseButton\ntap StartWave0\ntap StartWave0\nuntil RewardPopupScene/victory "
               "200");
        }
        Stop();
    }
}

TEST_F(TutorialTest, SkippingALaterLessonTakesNothing) {
    struct Case {
        // The last two numbers are the keys and runes that he must have after skipping.
        int firstGroup, mapsWon, keys, runes;
    };
    // The lesson of the summons begins anew when it was broken off after them.
    for (const Case& c : {Case{1, 0, 10, 0}, {1, 1, 1, 1}, {8, 5, 1, 1}}) {
        SetUp();
        Begin(c.firstGroup, c.mapsWon);
        // With step 25 done but the group open, the lesson of the summons starts over: the rune
        // given below is taken back and the ten keys are there again. In the other two cases his
        // rune stays.
        if (c.firstGroup == 1 && c.mapsWon == 0) Lessons().AddCompletedStep(25);
        WearRune();
        // A team that he has put together must survive the skipping, in its order. A player
        // without won maps is left with heroes 0 and 2.
        const std::vector team{4, 0, 2};
        if (c.mapsWon > 0)
            for (int i = 0; i < 3; ++i)
                User().SettingData.SetSlotHeroId(GameMode::CAMPAIGN, static_cast<SlotType>(i), team[i]);
        Enter();
        Do("until WorldMap\nwait 1\ntap SkipAllButton\ntap RequirePopupScene/yes\nwait 1");
        EXPECT_EQ(User().MoneyData.RuneKey(), c.keys);
        EXPECT_EQ(OwnedRunes::Record().GetNumberRunes(), c.runes);
        EXPECT_EQ(User().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN),
                  c.mapsWon > 0 ? team : std::vector({0, 2}));
        Stop();
    }
}

TEST_F(TutorialTest, TheBattleWaitsWhileItAsksWhetherHeWantsToLeave) {
    Begin();
    Enter();
    FollowTo(14);
    Do("tap hand\ntap hand\nwait 1\nback\nexpect RequireQuitPopupScene");
    // Time stands still as long as the question is open and runs again at normal speed when it is
    // closed.
    EXPECT_EQ(TimeManager::GetTimeScale(), 0);
    Do("back\nexpect not RequireQuitPopupScene");
    EXPECT_EQ(TimeManager::GetTimeScale(), 1);
}

TEST_F(TutorialTest, AVictoryBeforeLydiasTurnWaitsForIt) {
    Begin();
    Enter();
    FollowTo(15);
    // Reports the victory by hand, two steps before the lesson is ready for it. The steps up to 17
    // must still come before the prologue closes.
    EventManager::OnTutorialBattleFinished(true);
    FollowTo(17);
    Do("tap hand\nuntil Closing 1\nuntil WorldMap 15");
    EXPECT_TRUE(Lessons().IsCompleteFirstTutorial());
}

TEST_F(TutorialTest, WhoeverHasMovedMapOrHeroesStillFindsTheCrowd) {
    const Vec2 size = Screen::Size();
    // Each of these touches a hero's place in the bar, and upTheRoad then touches the map to send
    // him there.
    const std::string lucius = "finger 0 down 150 590\nfinger 0 up\nwait 0.5\n";
    const std::string daena = "finger 0 down 58 590\nfinger 0 up\nwait 0.5\n";
    const std::string upTheRoad = "finger 0 down 1150 250\nfinger 0 up\nwait 1\n";
    const std::string both = lucius + upTheRoad + daena + upTheRoad;
    App::seed = 0;
    // The first way moves the camera and the others move the heroes. The last one is repeated
    // because each round has a seed of its own, 1 to 6, and the trace names it when a round fails.
    for (const std::string& way : {std::string("drag 500 200 500 500\ndrag 500 200 500 500"),
                                   lucius + upTheRoad, both, both, both, both}) {
        ++App::seed;
        SCOPED_TRACE(way + std::to_string(App::seed));
        // The drag is tried on a wider screen; the other ways get back the size that was read at
        // the start.
        Screen::SetSize(way.starts_with("drag") ? Vec2{1680, 720} : size);
        Begin();
        Enter();
        FollowTo(14);
        Do("tap hand\ntap hand\nwait 1\n" + way);
        FollowTo(17);
        EXPECT_EQ(TimeManager::GetTimeScale(), 0);
        // A set counts each enemy once, however often it is hit. The handlers write into it, so
        // the world is stopped before it goes out of scope.
        std::set<const BaseUnit*> blasted;
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField)
            enemy->OnTakeDamage +=
                {enemy.Get(), "blast", [&](const Hit& hit) {
                     if (hit.attackType == AttackType::AOE && dynamic_cast<BaseHero*>(hit.attacker))
                         blasted.insert(hit.target);
                 }};
        Do("tap hand\nwait 3");
        EXPECT_GE(blasted.size(), 3u);
        Stop();
    }
}

TEST_F(TutorialTest, ALessonThatLosesItsTargetGivesTimeAndCameraBack) {
    Begin(6, 1);
    // Group 11 is marked as learned, so that its lesson does not come in between and the way leads
    // to group 6.
    Lessons().CompleteGroup(11);
    EnterBattle(2);
    FollowTo(55);
    EXPECT_EQ(TimeManager::GetTimeScale(), 0);
    // Closing the inventory takes away what step 55 points at while time stands still. The lesson
    // has to give up, let time run and leave the map usable, and its group stays open so that it
    // can come again.
    InventoryButton::Instance()->Close();
    Do("wait 4\nexpect not TutorialHand\ntap TowerPoint0\nexpect TowerButton5");
    EXPECT_EQ(TimeManager::GetTimeScale(), 1);
    EXPECT_FALSE(Lessons().CheckCompleteGroupTutorial(6));
}

TEST_F(TutorialTest, ABattleThatIsLeftInAStepLeavesNothingOfIt) {
    Begin(4);
    EnterBattle(1);
    FollowTo(68);
    // Leaves the battle in the middle of step 68. The lesson has to come back to the same step and
    // then go on to 69 as if nothing had happened.
    SSSceneManager::Instance().GoHome();
    FollowTo(68);
    Do("tap hand\ntap hand");
    EXPECT_EQ(Step(), 69);
}

TEST_F(TutorialTest, TheFirstChestHoldsTheSameRunesHoweverOftenItsLessonBegins) {
    constexpr int kCards = 26;
    std::vector<std::pair<int, int>> runes;
    for (int start = 0; start < 2; ++start) {
        // The first round makes the player, and the second only restarts him. The lesson therefore
        // begins again with a chest that was already paid for.
        start == 0 ? Begin(1) : Boot();
        Enter();
        FollowTo(kCards);
        // What the summons has changed has to be on the disk before Boot forgets the player.
        AutoSaveData::Instance().Save();
        std::vector<std::pair<int, int>> found;
        // Compares kind and stars in their order, so the same runes in another order would fail
        // too.
        for (const RuneItem& rune : User().ShopData.waitingRunes) found.emplace_back(rune.id, rune.star);
        if (start == 0) runes = found;
        EXPECT_EQ(found, runes);
    }
    EXPECT_EQ(runes.size(), 11u);
}

TEST_F(TutorialTest, TheLessonOfWearingBeginsWithBareHeroes) {
    Begin(2);
    // He wears a rune before the lesson begins. By step 31 it has to be off again, and step 30
    // counts as done although he did not carry it out.
    WearRune();
    Enter();
    FollowTo(31);
    EXPECT_TRUE(Lessons().CheckStepComplete(30));
    EXPECT_TRUE(OwnedRunes::Record().GetHeroRunes(0).empty());
}

TEST_F(TutorialTest, NobodyIsLedToAStageThatHeCannotPayFor) {
    Begin(7, 2);
    Enter();
    FollowTo(70);
    EnergyUserData& energy = User().EnergyUserData;
    // Takes away all the energy at the very step that would lead him into the stage. After the tap
    // he has to be free on the map.
    energy.AddEnergy(EnergyType::CAMPAIGN, -energy.GetEnergy(EnergyType::CAMPAIGN));
    Do("tap hand\nuntil WorldMap\nwait 1");
    EXPECT_FALSE(IsLed());
}

TEST_F(TutorialTest, WhoLosesStageOneEnhancesARuneAndTriesAgain) {
    Begin(4);
    WearRune();
    EnterBattle(1);
    FollowTo(69);
    Do("tap hand\ntap hand");
    // One life and no towers make the defeat certain; the long limit below leaves the enemies time
    // to arrive.
    GamePlay::BattleState::Instance().SetLivesLeft(1);
    for (SceneObject* point : World::Instance().FindTagged("tower_point"))
        TowerManager::Instance()->SellTower(*point->Get<TowerPointController>());
    Do("until hand 400\nexpect RewardPopupScene/defeat_title\ntap hand\nuntil hand");
    // The defeat leads to the lesson of enhancing, from step 44 on, and after step 49 back to step
    // 40, the way to stage 1.
    EXPECT_EQ(Step(), 44);
    FollowTo(49);
    Do("tap hand\nuntil hand");
    EXPECT_EQ(Step(), 40);
}

TEST_F(TutorialTest, ARestoreEndsTheLessonOfThePlayerBefore) {
    // The folder has to exist and keepsCloud has to be set before Begin, because Boot opens the
    // cloud's file there.
    std::filesystem::create_directories(folder);
    keepsCloud = true;
    const auto signIn = [this](const std::string& whatFollows) {
        SSSceneManager::Instance().PopUp(SceneNameConstants::BACKUP_RESTORE_POPUP);
        Do("wait 0.5\ntap sign_in\n" + whatFollows);
    };
    Begin(12, 3);
    WearRune();
    Enter();
    Do("until WorldMap\nwait 1");
    signIn(
        "until RequirePopupScene\nwait 0.5\ntap yes\nuntil save\nwait 0.5\ntap save\ntap yes\nuntil "
        "NotifyPopupScene");

    // On another device: with the lesson's keys in his hands, and while time stands still.
    for (auto [firstGroup, mapsWon, step] : {std::tuple{1, 0, 25}, {6, 1, 55}}) {
        Stop();
        // Clears the record on this device but not the cloud, which makes it another device for
        // the same account.
        SetUp();
        Begin(firstGroup, mapsWon);
        if (mapsWon > 0)
            EnterBattle(2);
        else
            Enter();
        FollowTo(step);
        signIn("wait 2");
        // He is asked which record to keep in the case where he has won a map here; he takes the
        // one from the cloud.
        if (Shows("RequirePopupBackupScene")) Do("tap cloud/go_on");  // he has won something here, too
        Do("until touch_to_play");
        Enter();
        // Stage 4 is open because the restored player has won three maps. The lesson's keys must
        // be gone and the rune that he wore must be back.
        Do("until WorldMap\nwait 1\ntap Stage4\nexpect StartButton");
        EXPECT_FALSE(IsLed());
        EXPECT_EQ(TimeManager::GetTimeScale(), 1);
        EXPECT_EQ(User().MoneyData.RuneKey(), BuildSettings::Instance().InitialRuneKey);
        EXPECT_EQ(OwnedRunes::Record().GetHeroRunes(0).size(), 1u);
    }
}

TEST_F(TutorialTest, TheGodsLessonPutsAwayWhatThePlayerHadOpen) {
    Begin(6, 1);
    Lessons().CompleteGroup(11);
    EnterBattle(2);
    // Opens a tower's menu just before the wave that starts the lesson. The menu has to be closed
    // when the hand appears, or it would lie in the lesson's way.
    Do("tap hand\ntap TowerPoint0\nexpect TowerButton5");
    EventManager::OnNewWaveStarted(1);
    Do("until hand\nexpect not TowerButton5");
}

TEST_F(TutorialTest, AnUntouchedEnhanceButtonClicksItself) {
    Begin(4, 1);
    WearRune();
    Enter();
    FollowTo(47);
    // Nobody touches anything for 14 seconds. The step has to pass by itself, and the rune really
    // gains its level.
    Do("wait 14");
    EXPECT_EQ(Step(), 48);
    EXPECT_EQ(OwnedRunes::Record().GetHeroRunes(0).at(0)->level, 1);
}

TEST_F(TutorialTest, NewTowersAreIntroducedUntilTheirMapIsWon) {
    for (auto [won, mode, isShown] : {std::tuple{2, GameMode::CAMPAIGN, true},
                                      {3, GameMode::CAMPAIGN, false},
                                      {2, GameMode::CHALLENGE, false}}) {
        SetUp();
        Begin(12, won);
        EnterBattle(3, mode);
        EXPECT_EQ(Shows("NewTowerPopupScene"), isShown);
        // The camera is locked exactly as long as the popup shows; after it is closed, the tap on
        // the tower's place has to work.
        EXPECT_EQ(CameraController::Instance()->cameraState == CAMERA_STATE::LOCK, isShown);
        if (isShown) Do("tap NewTowerPopupScene/ok\ntap TowerPoint0\nexpect TowerButton3");
        Stop();
    }
}

TEST_F(TutorialTest, TheDykeGushesOnceWhenItsGateIsFirstUsed) {
    Begin(12, 6);
    EnterBattle(7);
    EventManager::OnNewWaveStarted(0);
    Do("expect not gush");
    // Wave 0 without a used gate shows nothing. With gate 2 noted as used, the next wave brings
    // the gush, which must have ended by 8.5 seconds.
    GamePlay::BattleState::Instance().usedGate.push_back(2);
    EventManager::OnNewWaveStarted(1);
    Do("wait 7.5\nexpect gush\nwait 1\nexpect not gush");
}

TEST_F(TutorialTest, AVictoryLeadsToTheFirstSkillUntilThatHasBeenShown) {
    Begin(12, 1);
    HeroItem& lucius = *User().ProgressData.GetHeroItem(0);
    lucius.level = 3;
    Enter();
    Do("until WorldMap\nwait 1");
    // SetUp holds popups back for the other tests, but here what comes up after a victory is what
    // is tested.
    WorldMapScene::holdsPopupsBack = false;
    const auto win = [this] {
        EnterBattle(1);
        // Makes the result by hand instead of fighting; going home with it is enough to bring the
        // map's reaction to a victory.
        BattleResult victory;
        victory.IsVictory = true;
        SSSceneManager::Instance().GoHome(victory);
        Do("until WorldMap 20\nwait 4");
    };
    win();
    // He leaves at the first hint without seeing the next, so the second victory leads him there
    // again. Once learn_hint has been shown, the third leaves him on the map, though he still has
    // a skill point to spend.
    Do("expect skill_hint\nback\nuntil not HeroScene\nwait 2\nexpect not HeroScene");
    win();
    Do("expect skill_hint\ntap 640 300\nexpect learn_hint\ntap learn_hint/hint_sheet\nexpect not hero_hint");
    EXPECT_EQ(lucius.SkillPointsLeft(), 1);
    Do("back\nback\nuntil not HeroScene");
    win();
    Do("expect not HeroScene");
}

TEST_F(TutorialTest, HintsComeOneAfterAnotherAndThatOfTheTeamOnce) {
    Begin(12, 1);
    User().ProgressData.GetHeroItem(0)->level = 2;
    // With hero 2 locked there is something to unlock, so the fourth hint has a hero to show and
    // the scene ends on him.
    User().ProgressData.GetHeroItem(2)->SetUnlock(false);
    Enter();
    Do("until WorldMap\nwait 1\ntap BtnMenuHero");
    for (const char* hint : {"skill_hint", "learn_hint", "hero_hint", "unlock_hint"})
        Do(std::string("expect ") + hint + "\ntap 640 300");
    EXPECT_EQ(FindingObjects::FindHeroSceneController()->HeroId(), 2);
    Do("back\nwait 1");
    auto choose = [](int hero) {
        User().SettingData.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT0, hero);
    };
    choose(0);  // the hand would send him home
    Do("tap Stage2\nwait 0.5\nexpect StartButton\nexpect not team_hint\nback\nwait 1");
    // The empty slot is what calls for the hint. It shows at the first visit and stays away at the
    // second, though the slot is still empty.
    choose(-1);
    Do("tap Stage2\nuntil team_hint 1\ntap 640 300\nback\nwait 1\ntap Stage2\nwait 0.5\nexpect StartButton\n"
       "expect not team_hint");
}

TEST_F(TutorialTest, TheTouchThatClosesTheHintOfTheTeamMayBeThatOnStart) {
    Begin(12, 1);
    Enter();
    Do("until WorldMap\nwait 1\ntap Stage2\nuntil team_hint 1\ntap 985 600\nuntil GoldLabel 20");
}

TEST_F(TutorialTest, ASequenceOfPointsPassesEachTouchOn) {
    Begin(12, 3);
    EnterBattle(3);
    SceneObject& screen = world->Create("sequence");
    Canvas& canvas = screen.Add<Canvas>();
    auto& sequence = screen.Add<TutorialScene>();
    // Puts the scene's parts together by hand, as a scene file would otherwise do, and only then
    // calls OnSet, which uses them.
    sequence.pointer = &FindTemplate("Tutorial/Glove")->Instantiate(screen);
    sequence.pointerAnim = sequence.pointer->Get<SpriteAnimator>();
    sequence.btnImage = &screen.AddChild("area").Add<Image>();
    sequence.guideText = &screen.AddChild("words").Add<Label>();
    const Vec2 plot = World::Instance().FindTagged("tower_point").at(0)->WorldPosition();
    // This point lies over a place for a tower. The click has to reach that place and open its
    // menu, and also move the sequence on to the next words.
    const HintPoint first{
        .myType = HintPoint::RAY_CAST, .position = plot, .canvas = &canvas, .useLocalCanvas = true};
    sequence.OnSet(
        Tutorial::PointerTourData{.data = {first, {.myType = HintPoint::POSITION, .description = "next"}}});
    EXPECT_EQ(TimeManager::GetTimeScale(), 0);
    sequence.OnClickBtn();
    Do("expect TowerButton0\nexpect sequence/words next");
    // Time stands still while the sequence is shown; switching it off in the middle has to set it
    // going again.
    screen.SetActive(false);
    EXPECT_EQ(TimeManager::GetTimeScale(), 1);
}

// ---- the whole way, disturbed at every step ----

struct LongTutorial : TutorialTest {
    int asura = 0;  // of a new player

    void SetUp() override {
        TutorialTest::SetUp();
        // Starts once just to read how many of this power a new player has, then clears
        // everything, so that the lessons begin with an untouched record.
        Begin();
        asura = User().ProgressData.GetPower(3)->quantity;
        Stop();
        TutorialTest::SetUp();
    }
    void Finish(const std::function<void()>& disturb, int last = 72) {
        // Boots and does not call Begin, so a run goes on with the record that a killed one has
        // left.
        Boot();
        Enter();
        FollowTo(last, disturb);
        for (int group : {0, 1, 2, 3, 4, 5, 6, 11, 12})
            EXPECT_TRUE(Lessons().CheckCompleteGroupTutorial(group)) << group;
        EXPECT_EQ(TimeManager::GetTimeScale(), 1);
        // However often he was interrupted, the lessons must give and take things once: the power
        // is back at its first number, the keys are spent, and the 11 runes are all worn by heroes
        // 0 and 2.
        EXPECT_EQ(User().ProgressData.GetPower(3)->quantity, asura);
        EXPECT_EQ(User().MoneyData.RuneKey(), 0);
        EXPECT_EQ(OwnedRunes::Record().GetHeroRunes(0).size() + OwnedRunes::Record().GetHeroRunes(2).size(),
                  11u);
        EXPECT_EQ(OwnedRunes::Record().GetAllRunes().size(), 11u);
    }
    // The back key, and touches everywhere but where the lesson wants one.
    void Fidget() {
        if (!IsLed()) return;  // a hint leaves him free
        const int step = Step();
        Do("back\nexpect RequireQuitPopupScene\nback\nexpect not RequireQuitPopupScene");
        const SceneObject* target = TutorialUi::Instance().FocusUi->Pointed();
        // At such a step a touch anywhere moves the lesson on, so stray touches would prove
        // nothing.
        if (target == TutorialUi::Instance().blockRegion.Get()) return;  // any touch counts
        // Touches a grid of 9 columns, from 50 to 1226, and 5 rows. The step must be the same
        // afterwards.
        for (int x = 50; x < 1280; x += 147)
            for (int y : {38, 200, 360, 520, 680}) {
                const Selectable* control =
                    Touches::SelectableAt({static_cast<float>(x), static_cast<float>(y)});
                // The region that blocks the screen is what a stray touch should meet, so it
                // counts as no control.
                if (control && &control->Object() == TutorialUi::Instance().blockRegion.Get())
                    control = nullptr;
                // The target and the tutorial's own buttons are left out. Any other control that a
                // touch can reach is an error.
                const bool isMeant = control && (&control->Object() == target ||
                                                 control->Object().IsInside(TutorialUi::Instance().Object()));
                if (!isMeant) Do("tap " + std::to_string(x) + " " + std::to_string(y));
                EXPECT_TRUE(!control || isMeant) << control->Object().name << " at step " << step;
            }
        EXPECT_EQ(Step(), step);
    }
    // Runs in a process of its own, with the record that the one before it has left on the disk.
    bool IsKilledIn(const std::function<void()>& run) {
        std::filesystem::create_directories(folder);
        // Empties the buffers before the fork, or the child would print their contents a second
        // time.
        std::fflush(nullptr);
        const pid_t child = ForkWhenOthersRest();
        if (child == 0) {
            // The child reads and writes the shared folder. The preferences are closed so that
            // they are opened anew from there.
            App::dataFolder = folder;
            Preferences::Close();
            run();
            std::fflush(nullptr);
            // Ends without the parent's cleanup and hands over the result as the exit code, since
            // a failure noted in the child's memory does not reach the parent.
            _exit(HasFailure());
        }
        int status = 0;
        waitpid(child, &status, 0);
        const bool isKilled = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
        EXPECT_TRUE(isKilled || status == 0);
        return isKilled;
    }
    // A play's seconds take no time. In real ones, what the game has given to the disk would be there.
    static void Kill() {
        // After a failure the process must live on to report it: a kill would look like the
        // expected end and hide it.
        if (HasFailure()) return;
        Preferences::Instance().WaitForDisk();
        raise(SIGKILL);
    }
};

TEST_F(LongTutorial, BackKeyAndStrayTouchesWithoutANetwork) {
    switches = {"network off"};
    Finish([this] { Fidget(); });
}

// He is killed at the step, and then fidgets through the lesson. After it, the map is his at every visit, as
// it is before while there is no network.
TEST_F(LongTutorial, TheLessonsOfTheModes) {
    struct Case {
        int killedAt, firstGroup, mapsWon, last;
        const char* network;
    };
    const Case cases[] = {{62, 8, 5, 64, "off"}, {63, 8, 5, 64, "on"},    {64, 8, 5, 64, "off"},
                          {64, 8, 5, 64, "on"},  {65, 10, 10, 65, "off"}, {65, 10, 10, 65, "on"}};
    const std::string visitHeroes = "tap BtnMenuHero\nuntil HeroScene\nwait 1\nback\nuntil WorldMap";
    keepsCloud = true;
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.killedAt) + ", network " + c.network);
        std::filesystem::remove_all(folder);
        // Starts each case with the network as it is by default; the case's own network is added
        // after the kill.
        switches = {"account Adeline"};
        EXPECT_TRUE(IsKilledIn([&] {
            Begin(c.firstGroup, c.mapsWon);
            // Begin changes the record in memory, so it is saved before the process is killed.
            User().ProgressData.SaveData();
            Lessons().SaveData();
            Enter();
            FollowTo(c.killedAt);
            Do("wait 1");
            Kill();
        }));
        switches.push_back(std::string("network ") + c.network);
        IsKilledIn([&] {
            Boot();
            Enter();
            // Without a network he must be free on the map. The lesson comes only after the
            // network is back and he has returned to the map from another scene.
            if (c.network == std::string("off")) {
                Do("until WorldMap\nwait 3");
                EXPECT_FALSE(IsLed());
                Do("set network on\nwait 1\n" + visitHeroes);
            }
            if (c.killedAt == 64) Do("until WorldMap\nwait 1\ntap BtnTournament");
            FollowTo(c.last, [this] { Fidget(); });
            // FollowTo stops at the last step without disturbing it, so that is done here.
            Fidget();
            Do("tap hand\nwait 3");
            EXPECT_FALSE(IsLed());
            Boot();
            Enter();
            Do("until WorldMap");
            // Looks ten times over about a second, so that a lesson which starts a little late is
            // noticed too.
            for (int look = 0; look < 10; ++look) {
                EXPECT_FALSE(IsLed());
                Do("wait 0.1");
            }
            Do(visitHeroes);
            EXPECT_FALSE(IsLed());
            EXPECT_EQ(TimeManager::GetTimeScale(), 1);
        });
    }
}

TEST_F(LongTutorial, KilledAtEveryStepUpToTheUpgrade) {
    // The step ids serve as indexes, and the highest one used here is 1000.
    constexpr size_t kIds = 1001;
    auto* wasKilledAt =
        static_cast<bool*>(mmap(nullptr, kIds, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    const auto killOnce = [wasKilledAt] {
        // The step is noted before the kill. Noted afterwards it would be lost, and the next
        // process would die at the same step without end.
        if (!std::exchange(wasKilledAt[Step()], true)) Kill();
    };
    // Each process goes on from the record until it meets a step at which none has died yet. The
    // loop ends with the process that comes through alive.
    while (IsKilledIn([&] { Finish(killOnce, 70); })) {
    }
    // Steps 62 to 66 do not lie on this way, so no process may have died there;
    // TheLessonsOfTheModes covers 62 to 65.
    for (int step = 1; step <= 69; ++step) EXPECT_EQ(wasKilledAt[step], step < 62 || step > 66) << step;
    munmap(wasKilledAt, kIds);
}

// The way to stage 3 is shown only straight after the upgrade.
TEST_F(LongTutorial, KilledAfterTheUpgradeHeHasPaidForItOnce) {
    for (int step : {70, 71, 72}) {
        // An empty folder gives each step a new player, so the price can be counted from the
        // starting rubies.
        std::filesystem::remove_all(folder);
        EXPECT_TRUE(IsKilledIn([&] {
            Begin(7, 2);
            Enter();
            FollowTo(step);
            Do("wait 1");
            Kill();
        }));
        IsKilledIn([&] {
            Boot();
            Enter();
            Do("until WorldMap\nwait 1\ntap Stage3\nexpect StartButton");
            EXPECT_EQ(User().ProgressData.TowerUpgrades.at(0).level, 1);
            // The upgrade costs 40. One level and one payment show that the restart neither lost
            // it nor charged for it again.
            EXPECT_EQ(User().MoneyData.Ruby(), BuildSettings::Instance().InitialGem - 40);
        });
    }
}

TEST_F(LongTutorial, SkippedAtEveryStepOfThePrologue) {
    switches = {"remote.skip_all_tut true"};
    for (int step = 1; step <= 18; ++step) {
        // Takes the shorter SetUp of the base, since the power's number is not needed here.
        TutorialTest::SetUp();
        Begin();
        Enter();
        FollowTo(step);
        Do("tap SkipAllButton\ntap RequirePopupScene/yes");
        // The next battle has its controls and its time.
        Do("until WorldMap\nwait 1");
        EnterBattle(1);
        // Whatever step was skipped, the controls, the camera and the time of the next battle must
        // not be left as the lesson had them.
        Do("tap hand\ntap TowerPoint2\nexpect TowerButton0");
        EXPECT_EQ(TimeManager::GetTimeScale(), 1) << step;
        Stop();
    }
}

TEST_F(LongTutorial, OtherShapesOfTheScreen) {
    for (Vec2 size : {Vec2{1280, 960}, {1600, 720}}) {
        TutorialTest::SetUp();
        // One screen is narrower than the usual 16 to 9 and the other wider. The size is set
        // before Finish starts the game, so the scenes are laid out for it from the beginning.
        Screen::SetSize(size);
        Finish({});
        Stop();
    }
}

}  // namespace
