/*
 * Runs short play scripts against a small shop screen and compares the text they return: empty
 * when all steps were fulfilled, otherwise the script's name, the line and a reason. Play moves
 * the world through the callback it is given, with a number of steps, so the game's time is in the
 * hands of the script. The Till stands for the game: buttons call its actions, its label shows the
 * count of presses, and the time it sums up tells whether the game went on.
 */
#include "engine/play/play.h"

#include <gtest/gtest.h>

#include "engine/animation/tween.h"
#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"
#include "engine/core/log.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"

namespace {

// Describe makes the names known that the scene text uses: gold is filled from "#gold", and the
// buttons find OnPay and OnBreak by their click attribute.
struct Till : Component {
    Ref<Label> gold;
    int presses = 0;
    float time = 0;
    static void Describe(Type<Till>& t) {
        t.Base<Component>();
        t.Field("gold", &Till::gold);
        t.Action("OnPay", &Till::OnPay);
        t.Action("OnBreak", &Till::OnBreak);
    }
    void OnPay() {
        Audio::asked("coin");
        // The first press writes "<b>1,000</b> / 5". A script sees this without the tags as "1,000
        // / 5", and compares it as the number 1000.
        gold->SetText("<b>" + std::to_string(++presses) + ",000</b> / 5");
    }
    void OnBreak() { Log::Error("it broke"); }
    // Stays at 0 as long as no game time passes, which the tests below rely on.
    void Step() override { time += World::Instance().DeltaTime(); }
};
REGISTER_COMPONENT(Till);

struct PlayTest : testing::Test {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};
    Till* till = nullptr;

    void SetUp() override {
        std::vector<std::string> faults;
        // The place in the text matters: board has the same middle as below, is larger and comes
        // later, so it covers that button. The others stand for one obstacle each: locked,
        // switched off or outside the screen.
        auto shop = ReadSceneText("shop.xml", R"(
            <Object name="Shop"><Canvas/><Till gold="#gold"/>
              <Object name="gold" rect="top 0 0 300 40"><Label text="0"/></Object>
              <Object name="pay" rect="center -300 0 200 100"><Image/><Button click="OnPay"/></Object>
              <Object name="break" rect="center -300 200 200 100"><Image/><Button click="OnBreak"/></Object>
              <Object name="below" rect="center 300 0 200 100"><Image/><Button click="OnPay"/></Object>
              <Object name="locked" rect="center 300 200 200 100"><Image/><Button interactable="false"/></Object>
              <Object name="off" active="false" rect="center 0 0 200 100"><Image/><Button/></Object>
              <Object name="far" rect="center 2000 0 200 100"><Image/><Button/></Object>
              <Object name="name" rect="center 0 -200 200 60"><Image/><Label/><InputField label="#name"/></Object>
              <Object name="board" rect="center 300 0 220 120"><Image/></Object>
            </Object>)",
                                  faults);
        ASSERT_TRUE(shop && faults.empty()) << faults[0];
        // The world's tree takes over the shop, so this pointer holds as long as the world keeps
        // it.
        till = world.Root().Adopt(std::move(shop)).Get<Till>();
    }
};

TEST_F(PlayTest, ALineIsFulfilledOrSaysWhyNot) {
    // All cases share one world and their order counts: the first tap brings the gold to 1,000,
    // the tap by place to 2,000, and the step after that asks for 2000.
    struct Case {
        const char* line;
        const char* reason;
    } cases[] = {
        {"tap pay", ""},
        {"expect sound coin", ""},
        {"expect sound click", "only these were asked for: coin"},
        {"expect gold 1,000 / 5", ""},
        {"expect gold 2", "it shows \"1,000 / 5\""},
        {"expect not gold 1,000 / 5", "it is so"},
        {"until gold >= 1000", ""},
        {"until gold > 1000 0.1", "after 0.1 s; on the screen: Shop"},
        {"tap 340 360  # the same button by its place", ""},
        {"until Shop/gold = 2000", ""},
        {"expect Bank/gold", "there is no Bank/gold"},
        {"expect off", "nothing shows of off"},
        {"tap below", "Shop/board covers it"},
        {"tap locked", "it cannot be pressed now"},
        {"tap off", "nothing shows of off"},
        {"tap far", "it lies outside the screen"},
        {"tap 1400 10", "it lies outside the screen"},
        {"tap gold", "it is no control"},
        {"tap break", "the log says: it broke"},
        {"tap break\nexpect gold\nexpect error broke", ""},
        {"tap break\nexpect error melted", "the log says: it broke"},
        {"tap break\nwait 1\nexpect error broke", "the log says: it broke"},
        {"type Ada", "no text field has the keyboard"},
        {"tap name\ntype Ada L.\nexpect name Ada L.", ""},
        {"set weather fine", "there is no such switch, only"},
        {"later 3 weeks", "needs a number and m, h or d"},
        {"finger 1 up", "it is not down"},
        {"dance", "there is no such step"},
    };
    for (const Case& c : cases) {
        std::string result = play.RunText("a.play", std::string("\n") + c.line);
        if (*c.reason == 0)
            EXPECT_EQ(result, "") << c.line;
        else
            EXPECT_TRUE(result.starts_with("a.play:2: ") && result.find(c.reason) != result.npos)
                << c.line << " gave " << result;
    }
}

TEST_F(PlayTest, OnlyWaitingLetsTheGameGoOn) {
    EXPECT_EQ(play.RunText("a.play", "tap pay\ndrag 10 10 400 300\nback"), "");
    EXPECT_EQ(till->time, 0);
    EXPECT_EQ(play.RunText("a.play", "wait 2.5"), "");
    EXPECT_NEAR(till->time, 2.5f, 1e-3);
}

TEST_F(PlayTest, ATapWaitsForWhatFadesAndTheBattleDoesNot) {
    // Fades in real time and uncovers the button at the end. The same tap is refused in the cases
    // above, where the board stays; here it has to wait for 0.4 s while the game's own time stands
    // still.
    Tween::Value(*world.Find("board"), 1, 0, 0.4f, [this](float alpha) {
        if (alpha == 0) world.Find("board")->SetActive(false);
    }).RealTime();
    EXPECT_EQ(play.RunText("a.play", "tap below\nexpect gold 1,000 / 5"), "");
    EXPECT_EQ(till->time, 0);
}

// A press counts when the finger is lifted over the button: gold stays at 0 while finger 0 rests
// on it. The second finger is moved 190 away from the button's middle, beyond its half height of
// 50, so lifting it adds nothing. Two quick taps then lead from 1,000 to 3,000.
TEST_F(PlayTest, FingersRestSlipAndAreImpatient) {
    EXPECT_EQ(play.RunText("a.play", R"(
        finger 0 down 340 360
        tap name                      # with another finger
        type Ada
        expect name Ada
        expect gold 0
        finger 0 up
        expect gold 1,000 / 5
        finger 1 down pay
        finger 1 move 340 550 3       # it slips off
        finger 1 up
        expect gold 1,000 / 5
        tap pay twice
        expect gold 3,000 / 5)"),
              "");
}

}  // namespace
