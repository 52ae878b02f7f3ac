/*
 * Plays fingers, keys and the wheel against small screens written as markup, and checks which
 * control answers. Touches::Move and its like feed input in, Run lets frames pass, and the actions
 * of Ear write words into one shared string that Heard reads and empties. Positions of touches
 * count from the top left with y downwards, while the rects in the markup have y upwards from
 * their anchor; the middle of the screen is {640, 360}. Many tests depend on exact frame counts,
 * because TouchDelay holds back presses on what has just appeared.
 */
#include "engine/canvas/canvas.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/canvas/touch_delay.h"
#include "engine/screen_test.h"

// Shared by the whole file, so SetUp empties it lest words of one test reach the next.
static std::string heard;

// The receiver of what the controls report. Describe binds the names that the markup uses in
// click, changed and entered to these methods.
struct Ear : Component {
    void Hear() { heard += "click "; }
    // Writes the same word as Hear, then starts the delay for the clicked control, as a purchase
    // would.
    void Buy() { Hear(), TouchDelay::BeginForClicked(); }
    void HearToggle(bool isOn) { heard += isOn ? "on " : "off "; }
    void HearText(const std::string& text) { heard += text + " "; }
    static void Describe(Type<Ear>& t) {
        t.Base<Component>();
        t.Action("Hear", &Ear::Hear);
        t.Action("Buy", &Ear::Buy);
        t.Action("HearToggle", &Ear::HearToggle);
        t.Action("HearText", &Ear::HearText);
    }
};
REGISTER_COMPONENT(Ear);

namespace {

struct CanvasTest : ScreenTest {
    void SetUp() override {
        ScreenTest::SetUp();
        heard.clear();
    }
    // Puts an Ear in front of the markup, so that the action names in it find their receiver.
    SceneObject& Show(const std::string& inner) { return ScreenTest::Show("<Ear/>" + inner); }
    // Moves the finger and runs one frame, so a press and its release made with two calls fall
    // into different frames.
    void Put(Vec2 place, bool isDown = true, int finger = 0) {
        Touches::Move(finger, place, isDown);
        Run();
    }
    // Empties the log as it reads it, so an expectation covers just what came since the last call.
    std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(CanvasTest, APressGoesToTheTopmostControl) {
    Show(R"(
      <Object name="low" rect="center 0 0 200 100"><Button click="Hear" face="#face"/>
        <Object name="face" rect="fill 0 0 0 0"><Image/></Object>
      </Object>
      <Object name="group" rect="center 300 0 200 100"><CanvasGroup/>
        <Object rect="fill 0 0 0 0"><Button click="Hear"/></Object>
      </Object>
      <Object name="cover" rect="center 100 0 100 100" active="false"><Image/></Object>)");
    SceneObject& face = *world.Find("face");
    Put({640, 360});
    // The face sinks by 6 while the button is held. The click itself waits for the release.
    EXPECT_EQ(face.Position().y, -6);
    EXPECT_TRUE(Touches::All()[0].isOverInterface);
    EXPECT_EQ(Heard(), "");
    Put({640, 360}, false);
    EXPECT_EQ(face.Position().y, 0);
    EXPECT_EQ(Heard(), "click ");

    // Down and up between two frames counts once; two such taps take two frames.
    Tap({640, 360});
    EXPECT_EQ(Heard(), "click ");
    Touches::Move(0, {640, 360}, true);
    Touches::Move(0, {640, 360}, false);
    Tap({640, 360});
    EXPECT_EQ(Heard(), "click ");
    Run();
    EXPECT_EQ(Heard(), "click ");

    // The changes stay in force from case to case: the cover shown in the second is still there in
    // the third, which makes it let touches through. The order of the cases therefore matters.
    struct Case {
        const char* what;
        Vec2 place;
        std::function<void()> change;
        const char* heard;
    } cases[] = {
        {"beside it", {640, 300}, [] {}, ""},
        {"under a picture", {700, 360}, [&] { world.Find("cover")->SetActive(true); }, ""},
        {"under one that lets touches through",
         {700, 360},
         [&] { At<Image>("cover").catchesTouches = false; },
         "click "},
        {"locked", {640, 360}, [&] { At<Button>("low").isInteractable = false; }, ""},
        {"in a group", {940, 360}, [] {}, "click "},
        {"in a locked group", {940, 360}, [&] { At<CanvasGroup>("group").isInteractable = false; }, ""},
        {"over the battle", {100, 100}, [] {}, ""},
    };
    for (const Case& c : cases) {
        c.change();
        Run(30);  // he has seen it
        Tap(c.place);
        EXPECT_EQ(Heard(), c.heard) << c.what;
    }
    Put({100, 100});
    EXPECT_FALSE(Touches::All()[0].isOverInterface);
    // The finger came down on the open field. Now the picture grows over that place, and the touch
    // has to count as over the interface by the time it lifts.
    At<Image>("cover").catchesTouches = true;
    world.Find("cover")->SetSize({2000, 2000});
    Put({100, 100}, false);
    EXPECT_TRUE(Touches::All()[0].isOverInterface) << "a popup has come";
}

TEST_F(CanvasTest, APressEndsWithAClosingScreenAndAFingerThatGoesAway) {
    Show(R"(<Object name="b" rect="center 0 0 200 100"><Button click="Hear" face="#f"/>
              <Object name="f" rect="fill 0 0 0 0"/></Object>)");
    SceneObject& face = *world.Find("f");
    Put({640, 360});
    // Hiding the button ends its press. Though it is shown again before the finger lifts, the
    // release brings no click.
    world.Find("b")->SetActive(false);
    Run();
    EXPECT_EQ(face.Position().y, 0);
    world.Find("b")->SetActive(true);
    Put({640, 360}, false);
    Put({550, 360});
    // Both places lie on the button, which reaches from 540 to 740, but a way of 185 is too far
    // for a press, so the face is up again.
    Put({735, 360});
    EXPECT_EQ(face.Position().y, 0);
    Put({735, 360}, false);
    Put({640, 360});
    // Reset drops the finger and lifts the face at once, without a frame in between.
    Touches::Reset();
    EXPECT_EQ(face.Position().y, 0);
    Put({640, 360}, false);
    EXPECT_EQ(Heard(), "");
}

TEST_F(CanvasTest, SmallControlsHaveATargetForAFinger) {
    Show(R"(
      <Object rect="center 0 0 600 300"><Image/></Object>
      <Object name="small" rect="center 0 0 30 30"><Button/></Object>
      <Object name="large" rect="center 80 0 100 100"><Button/></Object>
      <Object name="hidden" rect="center -200 0 30 30"><Button/></Object>
      <Object rect="center -200 0 40 40"><Image/></Object>)");
    // Takes offsets from the middle of the screen with y upwards, as in the markup, and turns them
    // into a touch position.
    auto at = [](float x, float y) {
        Selectable* found = Touches::SelectableAt({640 + x, 360 - y});
        return found ? found->Object().name : "";
    };
    // The button reaches 15 from its middle, but its target reaches at least 38 and less than 40.
    // The large picture behind it does not take that margin away.
    EXPECT_EQ(at(-38, 38), "small");
    EXPECT_EQ(at(-40, 0), "");
    // The large button begins at 30. At 31 the small one's margin would still reach, but a
    // control's own area goes before the margin of a neighbour.
    EXPECT_EQ(at(29, 0), "small");
    EXPECT_EQ(at(31, 0), "large");
    // 25 from the middle of the hidden button, which would be within its margin, and outside the
    // 40 wide picture. A button that is covered gets no margin around its cover.
    EXPECT_EQ(at(-175, 0), "");
}

TEST_F(CanvasTest, AListTakesTheDragThatBeganOnItsButton) {
    Show(R"(
      <Object name="list" rect="center 0 0 400 300"><ScrollView content="#content"/><Clip/>
        <Object name="content" rect="fill-top 0 0 0 900">
          <Object name="b" rect="top 0 0 400 100"><Button click="Hear"/></Object>
          <Object name="below" rect="top 0 -350 400 100"><Button click="Hear"/></Object>
        </Object>
      </Object>)");
    auto& list = At<ScrollView>("list");
    EXPECT_EQ(list.NormalizedPosition().y, 1);
    // This button begins 350 below the top of the content, at 560 on the screen, while the list
    // ends at 510.
    EXPECT_EQ(Touches::SelectableAt({640, 560}), nullptr) << "clipped";

    Put({640, 260});
    Put({640, 250});
    EXPECT_TRUE(At<Button>("b").IsPressed()) << "a trembling finger";
    for (float y = 230; y >= 140; y -= 10) Put({640, y});
    EXPECT_FALSE(At<Button>("b").IsPressed());
    // The finger went 120 up, from 260 to 140. The tolerance leaves room for the first part of the
    // way, which is needed to tell a drag from a press.
    EXPECT_NEAR(list.Offset().y, 110, 15);

    // A second finger neither doubles the way nor makes the list jump when the first one lifts.
    float before = list.Offset().y;
    Put({640, 400}, true, 1);
    Put({640, 380}, true, 1);
    Put({640, 140}, false, 0);
    Put({640, 360}, true, 1);
    // The second finger went 40 in all, but the first 20 fell in the time when the other one still
    // led the list. Only the 20 after its release count.
    EXPECT_NEAR(list.Offset().y, before + 20, 1);
    for (float y = 350; y > 260; y -= 10) Put({640, y}, true, 1);
    Put({640, 260}, false, 1);
    EXPECT_EQ(Heard(), "");

    float released = list.Offset().y;
    Run(10);
    EXPECT_GT(list.Offset().y, released + 20) << "it glides on";
    // The time scale stays 0 to the end of the test, so the list has to spring back below without
    // any help from game time.
    world.SetTimeScale(0);
    Run(300);
    float rest = list.Offset().y;
    Run();
    EXPECT_EQ(list.Offset().y, rest);

    // Pulled past its end it gives way a little, and comes back exactly.
    list.SetNormalizedPosition({0, 0});
    Put({640, 460});
    for (float y = 450; y > 200; y -= 10) Put({640, y});
    // The end is at 600, which is 900 of content less 300 of window. Of the 250 the finger pulls
    // beyond it, between 20 and 120 may show.
    EXPECT_GT(list.Offset().y, 620);
    EXPECT_LT(list.Offset().y, 720);
    Put({640, 200}, false);
    Run(120);
    EXPECT_NEAR(list.Offset().y, 600, 0.01f);
}

TEST_F(CanvasTest, ATouchThatStopsAGlidingListPressesNothing) {
    Show(R"(
      <Object name="list" rect="center 0 0 400 300"><ScrollView content="#content"/><Clip/>
        <Object name="content" rect="fill-top 0 0 0 900"><Button click="Hear"/></Object>
      </Object>)");
    for (float y = 460; y > 260; y -= 20) Put({640, y});
    Put({640, 260}, false);
    // Few enough frames that the list is still gliding when the next finger comes down.
    Run(3);
    const float gliding = At<ScrollView>("list").Offset().y;
    Put({640, 360});
    Put({640, 360}, false);
    Run(30);
    EXPECT_EQ(Heard(), "");
    EXPECT_NEAR(At<ScrollView>("list").Offset().y, gliding, 40) << "it stopped";
    Tap({640, 360});
    EXPECT_EQ(Heard(), "click ");
}

// The first touch presses "open", and by the second one something has changed there.
TEST_F(CanvasTest, AHurriedSecondTouchPressesNothingThatHasComeSince) {
    // In a case, frames is the number of the frame in which the second touch lands, counted from
    // the change, and isOnField says that it should reach the field and not the interface. At the
    // same place 23 frames are too few for a new button and 25 are enough. A touch 50 aside is
    // still held back, one 100 away is not.
    const struct {
        const char* what;
        const char* comes;  // in place of the pressed one
        Vec2 place;
        int frames;
        const char* heard;
        bool isOnField = false;
    } cases[] = {
        {"what has come", "new", {640, 360}, 23, ""},
        {"what has come, a little aside", "new", {680, 330}, 20, ""},
        {"the same when he has had time to see it", "new", {640, 360}, 25, "click "},
        {"elsewhere at once", "new", {740, 360}, 5, "click "},
        {"the same control again", "open", {640, 360}, 5, "click "},
        {"the next key, which was there", "open", {640, 420}, 5, "click "},
        {"the field below", "", {640, 360}, 26, "", false},
        {"the field beside it, which was there", "", {590, 360}, 5, "", true},
        {"the field elsewhere", "", {540, 360}, 20, "", true},
    };
    for (const auto& c : cases) {
        SceneObject& screen = Show(R"(
          <Object name="open" rect="center 0 0 80 80"><Button click="Hear"/></Object>
          <Object name="key" rect="center 0 -80 80 80"><Button click="Hear"/></Object>
          <Object name="new" active="false" rect="center 0 0 300 80"><Button click="Hear"/></Object>)");
        // Time for the fresh screen to count as seen, so that the first tap is not held back
        // itself.
        Run(60);
        Tap({640, 360});
        EXPECT_EQ(Heard(), "click ") << c.what;
        // An empty name hides both, which leaves the bare field under the finger. With "open"
        // nothing changes.
        for (const char* name : {"open", "new"}) world.Find(name)->SetActive(std::string(name) == c.comes);
        // Put runs the last frame itself, so the touch lands in frame number c.frames.
        Run(c.frames - 1);
        Put(c.place);
        // Where "open" has just gone, a touch after 26 frames still counts as over the interface,
        // so the field does not get it either.
        EXPECT_EQ(Touches::All()[0].isOverInterface, !c.isOnField) << c.what;
        Put(c.place, false);
        EXPECT_EQ(Heard(), c.heard) << c.what;
        screen.Destroy();
        Run();
    }
}

TEST_F(CanvasTest, WhatRestsTakesOnlyPressesThatBeginLater) {
    Show(
        R"(<Object name="popup"><Object name="yes" rect="center 0 0 80 80"><Button click="Hear"/></Object></Object>)");
    TouchDelay::Begin(*world.Find("popup"), 0.5f);
    Put({640, 360});
    EXPECT_FALSE(Touches::All()[0].isOverInterface) << "he means the field, where nothing was before";
    // The delay runs out while the finger is still down. Lifting it on the button must not click,
    // for the press began too early.
    Run(40);
    Put({640, 360}, false);
    EXPECT_EQ(Heard(), "");
    // Now a press that begins after the delay goes through.
    Run(30);
    Tap({640, 360});
    EXPECT_EQ(Heard(), "click ");
}

// The ring of a building place opens around his finger, and what he wants may come to lie under it.
TEST_F(CanvasTest, WhatHeHasCalledForIsAnsweredOnceHeCanSeeIt) {
    // 25 frames were enough for the plain new button in the hurried touch test. This one is costly
    // and was moved under the finger, and gets its click after 36.
    for (const auto& [frames, heard] : {std::pair{25, ""}, {36, "click "}}) {
        SceneObject& screen = Show(R"(
          <Object name="ring" active="false" rect="center 0 0 80 80"><Button click="Hear"/></Object>)");
        At<Button>("ring").isCostly = true;
        Tap({640, 360});
        world.Find("ring")->SetActive(true);
        TouchDelay::BeginForMoved(*world.Find("ring"), {});
        Run(frames);
        Tap({640, 360});
        EXPECT_EQ(Heard(), heard) << frames;
        screen.Destroy();
        // Lets the delays of this round run out before the next one begins.
        Run(90);
    }
}

TEST_F(CanvasTest, ARowOfTouchesPressesNothingNewBeforeTheFingerPauses) {
    // Once with a tap on "open" just before the new button comes, and once with none, so that the
    // row of touches itself has to keep the button closed.
    for (const bool hasCome : {false, true}) {
        SceneObject& screen = Show(R"(
          <Object name="open" rect="center 0 0 80 80"><Button click="Hear"/></Object>
          <Object name="new" active="false" rect="center 0 0 300 80"><Button click="Hear"/></Object>)");
        Run(60);
        if (!hasCome) Tap({640, 360});
        // Throws away the click on "open", if there was one.
        Heard();
        world.Find("new")->SetActive(true);
        TouchDelay::Begin(*world.Find("new"), 0.7f);
        // The row lasts over 120 frames, far more than a single touch has to wait, so the touches
        // themselves must prolong the delay. A pause of 25 frames then ends it.
        for (int i = 0; i < 12; ++i) Run(10), Tap({640, 360});
        EXPECT_EQ(Heard(), "") << hasCome;
        Run(25);
        Tap({640, 360});
        EXPECT_EQ(Heard(), "click ") << hasCome;
        screen.Destroy();
        Run();
    }
}

TEST_F(CanvasTest, AHandThatHoldsThePhonePressesNothing) {
    Show(R"(
      <Object name="list" rect="center 0 0 400 300"><ScrollView content="#content"/><Clip/>
        <Object name="content" rect="fill-top 0 0 0 900"><Button click="Hear"/></Object>
      </Object>)");
    // A press held for 90 frames still clicks on release, one held for 150 does not.
    for (const auto& [frames, heard] : {std::pair{90, "click "}, {150, ""}}) {
        Put({640, 360});
        Run(frames);
        Put({640, 360}, false);
        EXPECT_EQ(Heard(), heard);
    }
    Put({640, 360});
    Touches::Move(0, {640, 360}, false);
    // One single frame of length 3 between down and up. It must not count as a long hold.
    world.RunFrame(3);
    EXPECT_EQ(Heard(), "click ") << "the game stood still, not the finger";
    Put({640, 360});
    // Long enough to lose the click, but the drag of 100 that follows still moves the list by
    // about as much.
    Run(150);
    for (float y = 350; y > 250; y -= 10) Put({640, y});
    EXPECT_NEAR(At<ScrollView>("list").Offset().y, 100, 15) << "it can still pull";
}

TEST_F(CanvasTest, ADoubleTapBuysOnceAndWhoGoesOnBuysARow) {
    Show(R"(<Object name="buy" rect="center 0 0 80 80"><Button click="Buy"/></Object>)");
    // Of two quick taps one buys, of six four do: the delay swallows two taps of the row, not
    // every second one.
    for (const auto& [taps, heard] : {std::pair{2, "click "}, {6, "click click click click "}}) {
        for (int i = 0; i < taps; ++i) Tap({640, 360}), Run(14);
        EXPECT_EQ(Heard(), heard);
        // Lets the delay from the last purchase run out, so that the second row starts fresh.
        Run(70);
    }
}

TEST_F(CanvasTest, OfAGroupOneToggleIsOn) {
    Show(R"(
      <Object name="group"><ToggleGroup/></Object>
      <Object name="a" rect="center 0 0 100 100"><Toggle group="#group" isOn="true" changed="HearToggle"/></Object>
      <Object name="b" rect="center 200 0 100 100"><Toggle group="#group" on="#mark" changed="HearToggle"/>
        <Object name="mark"/></Object>)");
    EXPECT_FALSE(world.Find("mark")->IsActive());
    Tap({840, 360});
    // The group turns the old toggle off before the new one reports that it is on.
    EXPECT_EQ(Heard(), "off on ");
    EXPECT_TRUE(world.Find("mark")->IsActive());
    // As long as the group does not allow none, a tap on the chosen toggle changes nothing and
    // reports nothing.
    Tap({840, 360});
    EXPECT_EQ(Heard(), "");
    At<ToggleGroup>("group").allowsNone = true;
    // Enough frames for the next tap on the same toggle to count as meant.
    Run(25);
    Tap({840, 360});
    Tap({840, 360});
    EXPECT_EQ(Heard(), "off ") << "nobody touches twice to have nothing";
    EXPECT_EQ(At<ToggleGroup>("group").Chosen(), nullptr);
    // Turns "a" on from nothing. The tap on "b" then turns "a" off and "b" on, though "b" was
    // touched only shortly before.
    Tap({640, 360});
    Tap({840, 360});
    EXPECT_EQ(Heard(), "on off on ") << "but who touches another one between them knows what he does";
}

TEST_F(CanvasTest, AListKeepsItsPlaceWhileItsPopupHasNoSize) {
    Show(R"(<Object name="list" rect="center 0 0 400 300"><ScrollView content="#c"/>
              <Object name="c" rect="fill-top 0 0 0 900"/></Object>)");
    auto& list = At<ScrollView>("list");
    // At scale 0 the window has no size on the screen. An offset set meanwhile must survive the
    // frame unchanged.
    list.Object().SetScale({0, 0});
    list.SetOffset({0, 40});
    Run();
    list.Object().SetScale({1, 1});
    EXPECT_EQ(list.Offset().y, 40);
}

TEST_F(CanvasTest, TheWheelScrollsTheListUnderItAndElseIsTheBattlefields) {
    Show(
        R"(<Object name="list" rect="center 0 0 400 300"><Image/><ScrollView content="#c" isHorizontal="true" isVertical="false"/>
              <Object name="c" rect="left 0 0 650 300"><Object rect="left 150 0 100 100"><Button/></Object></Object>
            </Object>)");
    // The cases go on from each other. One notch moves the list by 96; nine more would pass its
    // end at 250, which is 650 of content less 400 of window. What the list takes leaves 0 notches
    // for the battlefield, and beside the list both notches are left. In the first case the
    // pointer is over the button, which must not keep the wheel from the list.
    const struct {
        Vec2 place;
        float notches, offset, left;
    } cases[] = {
        {{640, 360}, -1, 96, 0}, {{640, 360}, -9, 250, 0}, {{100, 100}, 2, 250, 2}, {{640, 360}, 9, 0, 0}};
    for (const auto& c : cases) {
        Touches::TurnWheel(c.place, c.notches);
        Run();
        EXPECT_EQ(At<ScrollView>("list").Offset().x, c.offset);
        EXPECT_EQ(Touches::Wheel().notches, c.left);
    }
}

TEST_F(CanvasTest, TheWheelZoomsAMapAroundThePointerAndNeverShowsItsEdges) {
    Show(R"(<Object name="map" rect="center 0 0 400 300"><Image/>
              <ScrollView content="#c" isHorizontal="true" isVertical="false" closestHeight="300"/>
              <Object name="c" rect="left 0 0 2000 400"/></Object>)");
    auto& map = At<ScrollView>("map");
    // The pointer is 100 from the left edge of the map. From 700 the point under it is 800; at
    // scale 0.75 that lies at 600, so the offset becomes 500, and the second case goes the same
    // way back. From 1600 the sum gives 1175, but the scaled map is 1500 wide and ends at 1100.
    // The scale stops at 0.75, where 400 of height just fill the window's 300.
    const struct {
        float from, notches, scale, offset;
    } cases[] = {{700, -20, 0.75f, 500}, {500, 20, 1, 700}, {1600, -20, 0.75f, 1100}};
    for (const auto& c : cases) {
        map.SetOffset({c.from, 0});
        Touches::TurnWheel({540, 360}, c.notches);
        Run();
        EXPECT_FLOAT_EQ(map.content->Scale().x, c.scale);
        EXPECT_NEAR(map.Offset().x, c.offset, 0.1f);
    }
}

TEST_F(CanvasTest, ASliderFollowsTheFingerAlsoInsideAList) {
    Show(R"(
      <Object rect="center 0 0 400 300"><ScrollView content="#c" isHorizontal="true"/>
        <Object name="c" rect="center 0 0 900 300">
          <Object name="s" rect="center 0 0 200 80"><Slider most="10" isWhole="true" handle="#h"/>
            <Object name="h" rect="left 0 0 20 20"/></Object>
        </Object>
      </Object>)");
    auto& slider = At<Slider>("s");
    Put({600, 360});
    // The slider reaches from 540 to 740, so 600 is 60 of 200, or 3 of 10. At 700 it is 160 of
    // 200, which gives 8 and puts the handle at -100 + 160 = 60.
    EXPECT_EQ(slider.value, 3);
    Put({700, 360});
    EXPECT_EQ(slider.value, 8);
    EXPECT_EQ(world.Find("h")->WorldPosition().x, 60);
    // Beyond the end the value stays at 10, and the list around the slider has not moved with the
    // finger.
    Put({900, 360});
    EXPECT_EQ(slider.value, 10);
    EXPECT_EQ(world.Find("c")->Position().x, 0);
}

TEST_F(CanvasTest, TypedTextGoesToTheFieldThatWasTouched) {
    Show(R"(<Object name="f" rect="center 0 0 200 80">
              <InputField limit="3" entered="HearText" label="#t"/><Object name="t"><Label/></Object></Object>)");
    auto& field = At<InputField>("f");
    // No field has been touched yet, so this letter goes nowhere.
    Touches::Type("x");
    Tap({640, 360});
    // The limit of 3 counts letters, not bytes: "aéö" stays and "ü" is refused. The backspace
    // takes the whole "ö", which makes room for the "b".
    Touches::Type("aéöü");
    Touches::PressKey(SDLK_BACKSPACE);
    Touches::Type("b");
    Run();
    EXPECT_EQ(field.text, "aéb");
    Touches::PressBack();
    Run();
    EXPECT_FALSE(Touches::BackPressed()) << "back only puts the keyboard away";
    EXPECT_EQ(Heard(), "aéb ");
    EXPECT_EQ(At<Label>("t").text, "aéb");
    // With the keyboard gone, back gets through, and is seen for one frame.
    Touches::PressBack();
    Run();
    EXPECT_TRUE(Touches::BackPressed());
    Run();
    EXPECT_FALSE(Touches::BackPressed());
}

TEST_F(CanvasTest, EventsOfTheDeviceBecomeTouches) {
    // The device reports fingers as fractions of the screen, so 0.5 has to become 1280 and 720
    // here.
    Screen::SetSize({2560, 1440});
    Show(R"(<Object rect="center 0 0 200 100"><Button click="Hear"/></Object>)");
    auto finger = [](uint32_t type, int64_t id, float x, float y) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = id;
        event.tfinger.x = x;
        event.tfinger.y = y;
        Touches::HandleEvent(event);
    };
    finger(SDL_FINGERDOWN, 77, 0.1f, 0.1f);
    finger(SDL_FINGERDOWN, 0, 0.5f, 0.5f);
    SDL_Event mouse{};  // made up by the system for the same finger
    mouse.type = SDL_MOUSEBUTTONDOWN;
    mouse.button.which = SDL_TOUCH_MOUSEID;
    Touches::HandleEvent(mouse);
    Run();
    ASSERT_EQ(Touches::All().size(), 2u);
    // The device's own number was 0, but fingers are numbered in the order they came down, and 77
    // was first.
    EXPECT_EQ(Touches::All()[1].finger, 1);
    EXPECT_EQ(Touches::All()[1].position, (Vec2{1280, 720}));
    finger(SDL_FINGERUP, 0, 0.5f, 0.5f);
    Run();
    EXPECT_EQ(Heard(), "click ");
    // A lifted finger stays in the list for the frame of its release and is gone in the next one.
    EXPECT_TRUE(Touches::All()[1].wentUp);
    Run();
    EXPECT_EQ(Touches::All().size(), 1u);
}

TEST_F(CanvasTest, GridsPlaceWhatIsShown) {
    Show(R"(
      <Object name="g" rect="top-left 0 0 320 10">
        <Grid cell="100 50" spacing="10 20" padding="5 5 5 5" fitsContent="true"/>
        <Object name="1" rect="center 0 0 9 9"/><Object name="2" rect="fill 0 0 0 0"/>
        <Object name="off" active="false" rect="center 0 0 9 9"/>
        <Object name="3" rect="bottom-right 0 0 9 9"/>
      </Object>
      <Object name="row" rect="center 0 0 400 100"><Grid columns="9" align="Center" spacing="10 0"/>
        <Object name="a" rect="center 0 0 50 50"/><Object name="b" rect="center 0 0 100 80"/>
      </Object>)");
    Run();
    SceneObject& grid = *world.Find("g");
    // The way from the parent's top left corner to the child's, with y downwards. It goes through
    // the parent's inverse transform, so that it is measured in the parent's own units.
    auto corner = [&](const char* name) {
        SceneObject& child = *world.Find(name);
        Rect own = child.LocalRect(), outer = child.Parent()->LocalRect();
        Vec2 place = child.Parent()->Transform().Inverse().Apply(child.WorldPosition());
        return Vec2{place.x + own.x - outer.x, outer.Top() - place.y - own.Top()};
    };
    // Two columns fit, for a third would end at 5 + 3 * 100 + 2 * 10 = 325. The two rows make 5 +
    // 50 + 20 + 50 + 5 = 130. The hidden child takes no cell.
    EXPECT_EQ(grid.Size(), (Vec2{320, 130}));
    EXPECT_EQ(grid.Transform().Apply({-160, 65}), (Vec2{-640, 360})) << "its corner stays";
    EXPECT_EQ(corner("1"), (Vec2{5, 5}));
    EXPECT_EQ(corner("2"), (Vec2{115, 5}));
    EXPECT_EQ(corner("3"), (Vec2{5, 75}));
    // Without a cell size the children keep their own. Together they are 50 + 10 + 100 = 160 wide,
    // so the row begins at (400 - 160) / 2 = 120, and "b" follows at 180.
    EXPECT_EQ(corner("a"), (Vec2{120, 25}));
    EXPECT_EQ(corner("b"), (Vec2{180, 10}));
    world.Find("1")->SetActive(false);
    Run();
    EXPECT_EQ(corner("3"), (Vec2{115, 5}));
    EXPECT_EQ(grid.Size(), (Vec2{320, 60}));
}

TEST_F(CanvasTest, AListThatGoesOnEndsWithinALine) {
    Show(R"(
      <Object name="long" rect="left 0 0 400 300"><ScrollView content="#lines"/>
        <RecycledList scroll="#long" cell="#line" spacing="4"/>
        <Object name="lines" rect="fill-top 0 0 0 10"/>
        <Object name="line" active="false" rect="center 0 0 380 90"/>
      </Object>
      <Object name="short" rect="right 0 0 400 300"><ScrollView content="#cards"/>
        <Object name="cards" rect="top 0 0 380 10"><Grid columns="1" spacing="0 4" padding="0 6 0 6" align="Top" fitsContent="true"/>
          <Object name="0" rect="center 0 0 9 9"/><Object name="1" rect="center 0 0 9 9"/><Object name="2" rect="center 0 0 9 9"/>
          <Object name="3" rect="center 0 0 9 9"/><Object name="4" rect="center 0 0 9 9"/><Object name="5" rect="center 0 0 9 9"/>
          <Object name="6" rect="center 0 0 9 9"/>
        </Object>
      </Object>)");
    auto& list = At<RecycledList>("long");
    int lines = 20;
    // Held by reference, so a later change of lines counts from the next Reload on.
    list.count = [&] { return lines; };
    Grid& grid = At<Grid>("cards");
    // How much is in sight of the line that the window's end cuts.
    auto partInSight = [](const ScrollView& view) {
        const Rect window = view.Object().LocalRect();
        for (int i = 0; i < view.content->ChildCount(); ++i) {
            const SceneObject& line = view.content->Child(i);
            const float top = line.WorldPosition().y - view.Object().WorldPosition().y + line.Size().y / 2;
            // Finds the line that lies across the window's lower edge. If none does, the 0
            // returned below fails the lower limit.
            if (line.IsSelfActive() && top > window.y && top - line.Size().y < window.y)
                return (top - window.y) / line.Size().y;
        }
        return 0.0f;
    };
    // The spacing of 4 cannot simply be kept: at height 60 the fifth line would begin at 256 and
    // show 44 of its 60, or 0.73, which looks like a whole line.
    for (float height = 50; height <= 100; height += 5) {
        world.Find("line")->SetSize({380, height});
        // Height is captured by value, because the list keeps the function after this round of the
        // loop has ended.
        list.cellSize = [height](int) { return height; };
        list.Reload();
        grid.cell = {380, height};
        Run(2);
        for (const char* name : {"long", "short"}) {
            EXPECT_GE(partInSight(At<ScrollView>(name)), 0.24f) << name << " " << height;
            EXPECT_LE(partInSight(At<ScrollView>(name)), 0.61f) << name << " " << height;
        }
    }
    lines = 3;
    list.Reload();
    // Three lines of 100 with the spacing of 4 would take 308 and show 92 of the last one. With
    // 340 the spacing is 20, the last line begins at 240, and 60 of it are seen.
    EXPECT_EQ(world.Find("lines")->Size().y, 340) << "the last line seemed whole but for its edge";
}

TEST_F(CanvasTest, ALongListKeepsOnlyWhatIsSeen) {
    Show(R"(
      <Object name="list" rect="center 0 0 400 250"><ScrollView content="#content"/>
        <RecycledList scroll="#list" cell="#cell" spacing="10"/>
        <Object name="content" rect="fill-top 0 0 0 10"/>
        <Object name="cell" active="false" rect="center 0 0 380 90"><Label/></Object>
      </Object>)");
    auto& list = At<RecycledList>("list");
    auto& scroll = At<ScrollView>("list");
    int length = 1000;
    list.count = [&] { return length; };
    list.fill = [](int index, SceneObject& cell) { cell.Get<Label>()->SetText(std::to_string(index)); };
    list.Reload();
    SceneObject& content = *scroll.content;
    // 1000 cells of 90 and 999 gaps of 10. The window of 250 meets just the first three of them.
    EXPECT_EQ(content.Size().y, 99990);
    EXPECT_EQ(content.ChildCount(), 3);
    // The window's top is at 125 and a cell with its gap takes 100, so the second cell begins at
    // 25.
    EXPECT_EQ(list.VisibleCell(1)->Transform().Apply({0, 45}).y, 25);
    list.JumpTo(500);
    EXPECT_EQ(list.VisibleCell(0), nullptr);
    ASSERT_TRUE(list.VisibleCell(500));
    EXPECT_EQ(list.VisibleCell(500)->Get<Label>()->text, "500");
    EXPECT_EQ(list.VisibleCell(500)->Transform().Apply({0, 45}).y, 125);
    // The window now spans 50060 to 50310. Cell 500 ends at 50090 and cell 503 begins at 50300, so
    // four cells are touched.
    scroll.SetOffset({0, 50060});
    Run();
    EXPECT_TRUE(list.VisibleCell(503));
    EXPECT_LE(content.ChildCount(), 4);
    EXPECT_EQ(list.FirstVisibleIndex(), 500);
    int arrivedAt = -1;
    // A jump with a duration has not moved the list when the call returns. The action runs on
    // arrival.
    list.JumpTo(20, 0.2f, {nullptr, "arrived", [&] { arrivedAt = list.FirstVisibleIndex(); }});
    EXPECT_EQ(list.FirstVisibleIndex(), 500);
    Run(15);
    EXPECT_EQ(arrivedAt, 20);
    const SceneObject* cell = list.VisibleCell(20);
    list.Reload(true);
    EXPECT_EQ(list.VisibleCell(20), cell) << "a quick second touch has to find it";
    length = 2;
    list.Reload(true);
    // Two cells take 190 and fit into the window, so the offset left from cell 20 has to go back
    // to 0.
    EXPECT_EQ(scroll.Offset().y, 0);
    EXPECT_TRUE(list.VisibleCell(1));
    length = 0;
    list.Reload();
    // A jump to a cell that does not exist, in an empty list, has to pass without harm.
    list.JumpTo(3);
    Run();
    EXPECT_EQ(list.VisibleCell(0), nullptr);
}

}  // namespace
