/*
 * Drives the scene manager with tiny scenes that are written into a temporary folder, and compares
 * the order in which it calls their controllers. ProbeScene appends each call to a shared list,
 * and Events() reads and empties it, so an expectation covers what happened since the previous
 * one. Screen acts at once, while a popup waits for the next frame and an animation, so most steps
 * are followed by Settle. Logged warnings and errors are collected as faults. The content folder,
 * the log listener and the drawing switches belong to the whole process and have to be put back.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "../engine/slow_line.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/core/random.h"
#include "engine/draw/frame_hold.h"
#include "engine/draw/pages.h"
#include "engine/draw/spare_time.h"
#include "engine/draw/wait_sign.h"
#include "engine/scene/world.h"
#include "framework/popups/common_popups.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"

namespace {

// Shared by the probes of all scenes, so that the order between two scenes shows as well.
std::vector<std::string> events;

// Writes down what the manager calls.
class ProbeScene : public SSController {
  public:
    static void Describe(Type<ProbeScene>& t) {
        t.Base<SSController>();
        t.Field("IsCache", &ProbeScene::IsCache);
    }
    void OnEnable() override { Note("enable"); }
    void OnSet(const Data& data) override {
        // The data of a question is written as 0. Other data has to be an int: the test that
        // passes "not a number" relies on Get failing inside the controller.
        Note("set " + std::to_string((data.Is<QuestionData>() ? 0 : data.Get<int>())));
    }
    void OnShow() override { Note("show"); }
    void OnHide() override { Note("hide"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
    void Note(const std::string& what) { events.push_back(Object().name + " " + what); }
};
// The scene files name this component, so it must be known by its name before they are read.
REGISTER_COMPONENT(ProbeScene);

// Opens no scene by itself, so the events come from the test alone.
class TestManager : public SSSceneManager {
  public:
    static void Describe(Type<TestManager>& t) { t.Base<SSSceneManager>(); }
    void OnFirstSceneLoad() override {}
};

// Reading empties the list. A call without a comparison throws away what the preparation has
// caused.
std::string Events() {
    std::string all;
    for (auto& event : events) all += event + "; ";
    events.clear();
    return all;
}

struct SceneManagerTest : testing::Test {
    World world;
    // Must stay below world, from which it's made: members are built in the order of their
    // declaration.
    SSSceneManager& scenes = world.Create("RootScene").Add<TestManager>();
    // Keeps the real folder from before SetUp replaces it, for TearDown to put back.
    std::string folder = Content::folder;
    std::vector<std::string> faults;

    void SetUp() override {
        // The process number keeps test runs that go on at the same time out of each other's
        // files.
        Content::folder = testing::TempDir() + "/scene_test" + std::to_string(getpid());
        std::filesystem::create_directories(Content::folder + "/scenes");
        std::filesystem::create_directories(Content::folder + "/templates");
        for (const char* name :
             {"A", "B", "C", "P", "Q", "R", "WorldMap", "GamePlay", "RequireQuitPopupScene"})
            Write(std::string("scenes/") + name,
                  "<Object><Canvas/><ProbeScene/><Object name='panel' rect='center 0 0 9 "
                  "9'><SSuGUIScaleAnimation/></Object></Object>");
        // Replaces the Q written by the loop: its inner canvas shows whether orders inside a scene
        // move along with the scene.
        Write("scenes/Q",
              "<Object><Canvas/><ProbeScene/><Object name='front'><Canvas order='3'/></Object></Object>");
        Write("scenes/NoController", "<Object><Canvas/></Object>");
        // Cut off in the middle of a tag, so that reading it fails.
        Write("scenes/Broken", "<Object><Canvas/><ProbeScene");
        Write("scenes/LoadingScene", "<Object><Canvas/><LoadingScene/></Object>");
        Write("templates/uGUIShade",
              "<Object><Canvas/><Object rect='fill 0 0 0 0'><Image/></Object></Object>");
        Log::listener = [this](Log::Level level, std::string_view line) {
            if (level != Log::Level::Info) faults.emplace_back(line);
        };
        // The start of the manager may log and call things too; it gets its frame first and then
        // the lists are emptied.
        Frames(1);
        scenes.HideLoading();
        events.clear();
        faults.clear();
    }
    void TearDown() override {
        // Puts the real folder back and removes the temporary one in a single step.
        std::filesystem::remove_all(std::exchange(Content::folder, folder));
        // Texts may have been looked up while the folder was a temporary one, so tests that follow
        // must read them again.
        LocalizeUtils::ClearCachedLocalize();
        Log::listener = nullptr;
    }
    static void Write(const std::string& path, const char* text) {
        std::ofstream(Content::folder + "/" + path + ".xml") << text;
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) world.RunFrame(World::kStep);
    }
    // Long enough for any one step.
    void Settle() { Frames(30); }

    // Counts from shade 0 up to the first inactive one, so it relies on active shades lying
    // without a gap.
    int ActiveShades() {
        int count = 0;
        while (scenes.IsShadeActive(count)) ++count;
        return count;
    }
    // Either sign is enough: the manager is still at work, or the object Shade7 is active.
    bool IsBlocked() {
        SceneObject* shade = world.Find("Shade7");
        return scenes.IsBusy() || (shade && shade->IsActive());
    }
    int OrderOf(const char* scene) { return scenes.GetRoot(scene)->Get<Canvas>()->order; }
};

TEST_F(SceneManagerTest, AScreenIsReplacedAndItsPopUpsGoWithIt) {
    scenes.Screen("A", 1);
    EXPECT_EQ(Events(), "A enable; A set 1; A show; ");
    scenes.PopUp("P", 2);
    // A popup doesn't start inside the call; its first events come with the frames.
    EXPECT_EQ(Events(), "");
    Frames(1);
    EXPECT_TRUE(IsBlocked());
    Settle();
    EXPECT_EQ(Events(), "P enable; P set 2; P show; ");
    EXPECT_FALSE(IsBlocked());
    EXPECT_EQ(scenes.GetCurrentScreen(), "P");
    scenes.Screen("B", 3);
    // The popup goes first and the screen below it next, and the new screen comes when both are
    // destroyed. No frame is needed for it.
    EXPECT_EQ(Events(),
              "P hide; P disable; P destroy; A hide; A disable; A destroy; B enable; B set 3; B show; ");
    EXPECT_EQ(ActiveShades(), 0);
}

TEST_F(SceneManagerTest, AnExpectedSceneIsReadBeforeItOpens) {
    SceneLoader::Preload("A");
    SceneLoader::Preload("B");
    // Nothing has been read yet, so the scene has to be read on the spot in spite of the order to
    // preload it.
    scenes.Screen("B", 1);  // too early for it
    EXPECT_EQ(Events(), "B enable; B set 1; B show; ");
    const bool wasHeadless = std::exchange(App::isHeadless, true);  // else only drawn frames have spare time
    bool isRead = false;
    // Queued behind the two preloads, so once it has run they're done.
    SpareTime::Do([&isRead] { isRead = true; });
    while (!isRead) Settle();
    App::isHeadless = wasHeadless;
    // With the file gone, A can open only from what was read ahead.
    std::filesystem::remove(Content::folder + "/scenes/A.xml");
    scenes.Screen("A", 2);
    EXPECT_EQ(Events(), "B hide; B disable; B destroy; A enable; A set 2; A show; ");
    scenes.Reset(3);  // that needs another one
    // The copy that was read ahead is used up, and reading the missing file again gives this one
    // fault.
    EXPECT_EQ(faults.size(), 1u);
}

TEST_F(SceneManagerTest, AScreenMovesInWhenItsPicturesHaveCome) {
    // This B has a picture, which it has to wait for.
    Write("scenes/B",
          "<Object><Canvas/><ProbeScene/><Object rect='center 0 0 9 9'><Image sprite='UI/scene_hall'/>"
          "</Object></Object>");
    scenes.Screen("A", 1);
    Settle();
    Events();
    ::Screen::Open({128, 72}, true);
    // The wait for pictures needs a game that draws, so the switch is turned for this test and put
    // back below.
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    {
        // Holds the pictures back for as long as this block lasts.
        const SlowLine line;
        scenes.AddScreen("B", 2);
        Settle();
        // B is ready and has its data, but isn't shown, and A has not been told anything.
        EXPECT_EQ(Events(), "B enable; B set 2; ");
        // Taken back here, since a later line checks that the sign isn't asked for any more.
        EXPECT_TRUE(std::exchange(WaitSign::isAsked, false));
        EXPECT_TRUE(IsBlocked());
        Frames(15 * 60);
        EXPECT_EQ(Events(), "") << "it shows nothing incomplete, however long the line is gone";
        EXPECT_TRUE(WaitSign::hasWayBack);
        // The key gives up the waiting scene: B is destroyed without having been shown, and A
        // stays as it was.
        Touches::PressBack();
        Settle();
        EXPECT_EQ(Events(), "B hide; B disable; B destroy; ");
        EXPECT_EQ(scenes.GetCurrentScreen(), "A");
        EXPECT_FALSE(IsBlocked());
        scenes.AddScreen("B", 3);
        Settle();
        Events();
    }
    // The line is back after the block, so the pages can come in.
    Pages::WaitForAll();
    Settle();
    // A is disabled only now that B can take its place, so there's no empty moment between them.
    EXPECT_EQ(Events(), "A disable; B show; ");
    EXPECT_FALSE(WaitSign::isAsked);
    EXPECT_FALSE(IsBlocked());
    App::isHeadless = wasHeadless;
    FrameHold::isAsked = false;
    ::Screen::Close();
}

TEST_F(SceneManagerTest, AScreenWaitsForTheCopiesThatItShows) {
    Write("scenes/B",
          "<Object><Canvas/><ProbeScene/><Object rect='center 0 0 9 9'>"
          "<Image sprite='GuideTowers/tower_0_0'/></Object></Object>");
    scenes.Screen("A", 1);
    Settle();
    Events();
    ::Screen::Open({128, 72}, true);
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    const Sprite& tower = *Sprite::Find("GuideTowers/tower_0_0");
    // The sprite and its small copy lie on different pages, and the test means nothing unless they
    // do.
    ASSERT_NE(tower.page, tower.Small()->page);
    // Loads the page of the full picture alone. What B still waits for is the page of the copy.
    Pages::Preload(tower.page);
    Pages::WaitForAll();
    {
        const SlowLine line;
        scenes.AddScreen("B", 2);
        Settle();
        EXPECT_EQ(Events(), "B enable; B set 2; ");
    }
    Pages::WaitForAll();
    Settle();
    EXPECT_EQ(Events(), "A disable; B show; ");
    App::isHeadless = wasHeadless;
    WaitSign::isAsked = FrameHold::isAsked = false;
    ::Screen::Close();
}

TEST_F(SceneManagerTest, ScenesLieOverEachOtherInTheOrderOfTheirOpening) {
    scenes.Screen("A", 0);
    scenes.AddScreen("B", 0);
    Settle();
    // A screen added on top switches off the one below, while it stays in the stack.
    EXPECT_FALSE(scenes.IsSceneActive("A"));
    scenes.PopUp("P", 0);
    scenes.PopUp("Q", 0);  // in the same frame
    // The popups open one after the other, so the two of them get two waits.
    Settle();
    Settle();
    EXPECT_EQ(OrderOf("A"), 1);
    EXPECT_EQ(OrderOf("B"), 5);
    EXPECT_EQ(OrderOf("P"), 11);
    EXPECT_EQ(OrderOf("Q"), 21);
    // The canvas inside Q has order 3 of its own and lies over its scene: 21 + 3 = 24. When Q
    // moves down to 11 it becomes 14.
    EXPECT_EQ(world.Find("front")->Get<Canvas>()->order, 24);
    EXPECT_EQ(ActiveShades(), 2);
    Events();

    // The lower one closes itself: the other takes its place.
    scenes.GetController("P")->Close();
    // A second close of the same scene must neither repeat its events nor take Q away.
    scenes.GetController("P")->Close();
    Settle();
    EXPECT_EQ(Events(), "P hide; P disable; P destroy; ");
    EXPECT_EQ(OrderOf("Q"), 11);
    EXPECT_EQ(world.Find("front")->Get<Canvas>()->order, 14);
    EXPECT_EQ(ActiveShades(), 1);

    int calls = 0;
    // Three requests for two scenes that can go: the first closes Q, the second B, and the third
    // finds the base screen and closes nothing. The callback runs for it all the same.
    for (int i = 0; i < 3; ++i) scenes.Close(false, {nullptr, "closed", [&] { ++calls; }});
    for (int i = 0; i < 3; ++i) Settle();
    // A is enabled before B is disabled, so a screen is there throughout.
    EXPECT_EQ(Events(), "Q hide; Q disable; Q destroy; B hide; A enable; B disable; B destroy; ");
    EXPECT_EQ(calls, 3);  // the base screen stays
    EXPECT_TRUE(scenes.IsSceneActive("A"));
}

TEST_F(SceneManagerTest, ScenesMoveInAndOutInRealTime) {
    std::filesystem::create_directories(Content::folder + "/timelines");
    // A clip that brings the object from 900 to its place in 0.2 seconds, for the case that names
    // it.
    std::ofstream(Content::folder + "/timelines/in.txt") << "self move 0 900 0\nself move 0.2 0 0\n";
    struct Case {
        const char* motion;
        // Whether the object is away from its place after eight frames. Scaling, fading and a
        // motion without a clip leave the position alone.
        bool isOnItsWay;
    } cases[] = {{"SSMotion", false},
                 {"SSuGUIHorizontalSlideAnimation", true},
                 {"SSuGUIVerticalSlideAnimation m_Direction='FROM_TOP'", true},
                 {"SSuGUIScaleAnimation", false},
                 {"SSuGUIFadeAnimation", false},
                 {"SSAnimation m_ShowClip='in'", true},
                 {"SSAnimation", false}};
    // With game time at a standstill, motions that used it would not get anywhere.
    world.SetTimeScale(0);
    scenes.Screen("A", 0);
    for (const Case& c : cases) {
        std::string text = "<Object><Canvas/><Object name='moved' rect='fill 0 0 0 0'><" +
                           std::string(c.motion) + "/></Object></Object>";
        Write("scenes/M", text.c_str());
        // The second round shows that a motion leaves nothing behind that would spoil the next
        // opening.
        for (int round = 0; round < 2; ++round) {
            scenes.AddScreen("M");
            Frames(8);
            SceneObject& moved = *world.Find("moved");
            float way = moved.Position().Length();
            // After eight frames, about 0.13 seconds, a slide must be under way: neither still at
            // the start nor already there.
            EXPECT_TRUE(c.isOnItsWay ? way > 100 && way < 1200 : way == 0) << c.motion << " is at " << way;
            Settle();
            EXPECT_EQ(moved.Position(), Vec2{}) << c.motion;
            EXPECT_EQ(moved.Scale(), (Vec2{1, 1})) << c.motion;
            scenes.Close();
            Settle();
        }
    }
    EXPECT_TRUE(scenes.IsSceneActive("A"));
}

TEST_F(SceneManagerTest, WhatCannotBeOpenedIsNamedAndBlocksNothing) {
    scenes.Screen("A", 0);
    scenes.AddScreen("B", 0);
    Settle();
    struct Case {
        std::function<void()> open;
        // A part of the one line that has to be logged. The file name in it leads to the scene
        // that failed.
        std::string fault;
    } cases[] = {
        {[&] { scenes.Screen("Nowhere"); }, "scenes/Nowhere.xml: there is no such file"},
        {[&] { scenes.PopUp("Nowhere"); }, "scenes/Nowhere.xml: there is no such file"},
        {[&] { scenes.AddScreen("Broken"); }, "scenes/Broken.xml:1"},
        {[&] { scenes.PopUp("Broken"); }, "scenes/Broken.xml:1"},
        {[&] { scenes.Screen("B"); }, "This screen was added to stack!"},
        {[&] { scenes.AddScreen("A"); }, "This screen was added to stack!"},
    };
    // Whatever goes wrong, B stays the current screen, with no shade and no block left over from
    // the attempt.
    for (Case& c : cases) {
        faults.clear();
        c.open();
        Frames(2);
        ASSERT_EQ(faults.size(), 1u) << c.fault;
        EXPECT_TRUE(faults[0].find(c.fault) != std::string::npos) << faults[0];
        EXPECT_FALSE(IsBlocked()) << c.fault;
        EXPECT_EQ(scenes.GetCurrentScreen(), "B") << c.fault;
        EXPECT_EQ(ActiveShades(), 0) << c.fault;
    }

    scenes.PopUp("P", "not a number");  // a controller that fails
    // The failing controller doesn't undo the opening: P counts as open.
    Settle();
    EXPECT_EQ(scenes.GetCurrentScreen(), "P");
    // A scene without a controller must still open, and close through the manager.
    scenes.PopUp("NoController");
    Settle();
    scenes.Close();
    Settle();
    EXPECT_EQ(scenes.GetCurrentScreen(), "P");
    // The manager isn't told, so it has to notice within the next frames, drop P from its stack
    // and take its shade away.
    scenes.GetRoot("P")->Destroy();  // without asking the manager
    Frames(2);
    EXPECT_EQ(scenes.GetCurrentScreen(), "B");
    EXPECT_EQ(ActiveShades(), 0);
    EXPECT_FALSE(IsBlocked());
}

TEST_F(SceneManagerTest, APopUpThatShowsOpensAgainWithoutHoldingUpOthers) {
    scenes.Screen("A", 0);
    scenes.PopUp("P", 1);
    Settle();
    // P is already open, so this waits until it closes. Q, asked for afterwards, must not wait
    // behind it.
    scenes.PopUp("P", 2);
    scenes.PopUp("Q", 3);
    Settle();
    EXPECT_EQ(scenes.GetCurrentScreen(), "Q");
    // Frees the name: P closes and then opens again with 2, now over Q. That's one wait for the
    // closing and one for the opening.
    scenes.GetController("P")->Close();
    Settle();
    Settle();
    EXPECT_EQ(scenes.GetCurrentScreen(), "P");
    EXPECT_TRUE(Events().ends_with("P set 2; P show; "));
}

TEST_F(SceneManagerTest, NewWordsOfANoticeLieOverAllAndStay) {
    // Makes P behave as a notice: asked for while it shows, it takes the new data at once instead
    // of waiting for its own end.
    scenes.touchThroughPopups = {"P"};
    scenes.SetCanKeyBack(true);
    scenes.Screen("A", 1);
    scenes.PopUp("P", 1);
    Settle();
    scenes.PopUp("Q", 2);
    Settle();
    scenes.PopUp("P", 3);
    Settle();
    // The new words bring the notice to the top, although Q was opened after it.
    EXPECT_GT(OrderOf("P"), OrderOf("Q"));
    // The time of the old words ends while something else opens.
    scenes.PopUp("R", 4);
    Frames(3);
    scenes.PopUp("P", 5);
    // This close belongs to the old words. The request just before it has given the notice new
    // ones, so it must stay.
    scenes.GetController("P")->Close();
    Settle(), Settle();
    EXPECT_TRUE(scenes.IsSceneActive("P"));
    // The key means what lies below, also while it goes.
    scenes.GetController("P")->Close();
    Frames(3);
    Touches::PressBack();
    Settle(), Settle();
    EXPECT_FALSE(scenes.IsSceneActive("P"));
    // The stack was Q, R and the leaving P. The key took R, which was the topmost apart from the
    // notice, and left Q alone.
    EXPECT_EQ(scenes.GetCurrentScreen(), "Q");
}

TEST_F(SceneManagerTest, GoesHomeOutOfABattleInTheMiddleOfAClosing) {
    scenes.Screen("A", 0);
    scenes.Screen("GamePlay", 0);
    // The reference turns empty when the object is destroyed, which is how the end of the map is
    // seen below.
    Ref<SceneObject> map = &world.Create("map");
    SceneObject& service = map->AddChild("service");
    // A persistent child must outlive its parent: it's moved to the root before the map goes.
    service.isPersistent = true;
    EXPECT_FALSE(scenes.GetSolidCamera()->IsActive());
    scenes.PopUp("P", 0);
    Settle();
    EXPECT_TRUE(map);
    world.SetTimeScale(0);
    // Two ways home meet here: one from the callback of this closing, with 7, and one called
    // directly three frames later, with 8. The map must be opened once, with 8.
    scenes.Close(false, {nullptr, "left", [&] { scenes.GoHome(7); }});
    Frames(3);
    scenes.GoHome(8);
    Frames(4);
    EXPECT_EQ(scenes.GetCurrentScreen(), "WorldMap");
    EXPECT_TRUE(Events().ends_with("GamePlay destroy; WorldMap enable; WorldMap set 8; WorldMap show; "));
    // The battle was left during a pause, and the map must not inherit the standstill.
    EXPECT_EQ(world.TimeScale(), 1);
    EXPECT_FALSE(map);
    EXPECT_EQ(service.Parent(), &world.Root());
    Settle();
    EXPECT_EQ(Events(), "");  // at home already
    EXPECT_FALSE(IsBlocked());
}

TEST_F(SceneManagerTest, AGroupThatMayStayLoadedComesBackAsItWas) {
    // Scenes named here are disabled when they're left and not destroyed; C isn't named and is
    // destroyed.
    scenes.m_AdditiveSceneList = {"A", "B", "P"};
    scenes.Screen("A", 0);
    scenes.AddScreen("B", 0);
    Settle();
    scenes.PopUp("P", 0);
    Settle();
    scenes.Close();
    Settle();
    scenes.Screen("C", 0);
    Events();
    scenes.PopUp("P", 1);
    Settle();
    // P was kept after its closing, so it's enabled again and gets its new data.
    EXPECT_EQ(Events(), "P enable; P set 1; P show; ");
    scenes.Screen("A");
    // A comes back with B still on top, so B is the one enabled. There is no set, since both kept
    // the data they had.
    EXPECT_EQ(Events(), "P hide; P disable; C hide; C disable; C destroy; B enable; B show; ");
    scenes.Screen("A");  // everything above it closes
    Frames(1);
    Settle();
    EXPECT_EQ(scenes.GetCurrentScreen(), "A");
    scenes.Screen("C", 0);
    Events();
    scenes.DestroyInactiveScenes();
    // The kept scenes go only when asked; they were disabled when they were left, so destroy is
    // the last event they have.
    EXPECT_EQ(Events(), "A destroy; B destroy; P destroy; ");
}

TEST_F(SceneManagerTest, ResetReopensTheBaseScreen) {
    scenes.Screen("GamePlay", 1);
    scenes.PopUp("P", 0);
    Settle();
    Events();
    // P is on its way out when the reset is asked for, and the reset must not get lost in that.
    scenes.Close();
    scenes.Reset(2);
    Settle();
    EXPECT_TRUE(Events().ends_with("GamePlay destroy; GamePlay enable; GamePlay set 2; GamePlay show; "));
    EXPECT_EQ(scenes.GetCurrentScreen(), "GamePlay");
}

TEST_F(SceneManagerTest, TheLoadingOverlayEndsByItselfAlsoDuringAPause) {
    int calls = 0;
    NoParamCallback count{nullptr, "count", [&] { ++calls; }};
    // The overlay has to run on real time, or it would stay up for as long as the pause lasts.
    world.SetTimeScale(0);
    scenes.ShowLoading(0.5f, 0.5f, true, count);
    Frames(20);
    // Starts the half second again, 20 frames after the first call. At frame 40 the first one
    // would be over, but the second has run for 20 and the overlay stays; 15 frames later it's
    // gone.
    scenes.ShowLoading(0.5f, 0.5f, true, count);
    EXPECT_FALSE(scenes.canKeyBack);
    Frames(20);
    EXPECT_TRUE(scenes.IsShowLoading());
    EXPECT_FALSE(scenes.canKeyBack);
    Frames(15);
    EXPECT_FALSE(scenes.IsShowLoading());
    EXPECT_TRUE(scenes.canKeyBack);
    // Two calls but one end, so the callback runs once.
    EXPECT_EQ(calls, 1);
}

// A lesson that is in progress for the whole test.
struct TestTutorial : TutorialLayer {
    bool IsInTutorial() const override { return true; }
    void SetSortingOrder(int) override {}
};

TEST_F(SceneManagerTest, TheBackKeyClosesWhatIsOnTop) {
    // Presses the key, gives the closing its time and returns what is on top then.
    auto press = [&] {
        Touches::PressBack();
        Frames(2);
        Settle();
        return scenes.GetCurrentScreen();
    };
    scenes.m_ListNotOnKeyBack = {"Q"};
    scenes.Screen("A", 0);
    scenes.AddScreen("B", 0);
    Settle();
    scenes.PopUp("P", 0);
    Settle();
    // With the switch off the key is ignored, and P stays.
    scenes.canKeyBack = false;
    EXPECT_EQ(press(), "P");
    scenes.canKeyBack = true;
    EXPECT_EQ(press(), "B");
    EXPECT_EQ(press(), "A");
    // The base screen isn't closed by the key, however often it's pressed.
    EXPECT_EQ(press(), "A");
    scenes.PopUp("Q", 0);
    Settle();
    // Q is on the list of scenes that the key leaves alone.
    EXPECT_EQ(press(), "Q");
    scenes.PopUp("P", 0);
    Settle();
    // The controller claims the key for itself, so the manager doesn't close P.
    scenes.GetController("P")->TakesBackKey = true;
    EXPECT_EQ(press(), "P");

    SceneObject& lesson = world.Create("tutorial");
    // One above P, so that the lesson is what lies on top.
    lesson.Add<Canvas>().order = OrderOf("P") + 1;
    scenes.tutorialUi = &lesson.Add<TestTutorial>();
    // With a lesson on top the key asks whether to quit. The next press closes that question and
    // comes back to P, not to whatever lies below it.
    EXPECT_EQ(press(), "RequireQuitPopupScene");
    EXPECT_EQ(press(), "P");
}

TEST_F(SceneManagerTest, AnyMixOfRequestsEndsUnblocked) {
    const char* names[] = {"A",      "B", "C", "P", "Q", "R", "WorldMap", "GamePlay", "NoController",
                           "Broken", "X"};
    // A fixed start makes the same sequence in each run, so a failure can be repeated.
    Random dice(3);
    // Broken and missing scenes are asked for again and again here, and their faults would only
    // pile up.
    Log::listener = nullptr;
    // Scenes that stay loaded are mixed with others that are destroyed.
    scenes.m_AdditiveSceneList = {"B", "Q"};
    for (int round = 0; round < 5000; ++round) {
        // The upper bound is excluded: eleven names, places 0 to 10. A name added to the list
        // needs a higher bound here. X has no file.
        const char* name = names[dice.Whole(0, 11)];
        // Gives 0 to 13. Closing takes the two values without a case, so it's more frequent than
        // most other requests.
        switch (dice.Whole(0, 14)) {
            case 0:
                scenes.Screen(name, 0);
                break;
            case 1:
            case 2:
                scenes.AddScreen(name, 0);
                break;
            case 3:
            case 4:
            case 5:
                scenes.PopUp(name, 0);
                break;
            case 6:
                scenes.GoHome(0);
                break;
            case 7:
                scenes.Reset(0);
                break;
            case 8:
                scenes.BackToScreen();
                break;
            case 9:
                if (auto* controller = scenes.GetController(name)) controller->Close(dice.Whole(0, 2));
                break;
            case 10:
                // Now and then a scene vanishes behind the manager's back: one time in five when
                // this case meets a loaded scene.
                if (SceneObject* scene = scenes.GetRoot(name); scene && dice.Whole(0, 5) == 0)
                    scene->Destroy();
                break;
            case 11:
                scenes.DestroyInactiveScenes();
                break;
            default:
                scenes.Close(dice.Whole(0, 2));
        }
        // From 0 to 19 frames, often less than a motion takes, so many requests arrive in the
        // middle of another one.
        Frames(dice.Whole(0, 20));
    }
    // Popups that were asked for twice open again each time.
    for (int i = 0; i < 3000 && scenes.IsSceneInAnyStack(scenes.GetCurrentScreen()); ++i) {
        // Closes without a wait for motions, and the limit on the loop keeps a stack that doesn't
        // empty from hanging the test.
        scenes.Close(true);
        Frames(3);
    }
    scenes.Screen("A", 0);
    Settle();
    EXPECT_EQ(ActiveShades(), 0);
    EXPECT_FALSE(IsBlocked());
    // Being unblocked isn't enough; after the whole mix a popup must still open in the usual way.
    scenes.PopUp("P", 0);
    Settle();
    EXPECT_EQ(scenes.GetCurrentScreen(), "P");
}

}  // namespace
