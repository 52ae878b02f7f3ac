/*
 * Checks animations written as lines of keys: SpriteAnimator moves between states by values,
 * triggers and the end of a clip, and Timeline plays a cut scene once. The fixture writes both
 * texts into a temporary content folder, and the components read them from there by name. Calls in
 * the texts reach a Gardener on the same object, whose record shows which actions ran and in what
 * order. The last test feeds single lines to KeyedClip.
 */
#include "engine/animation/sprite_animator.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/animation/timeline.h"
#include "engine/core/content.h"
#include "engine/scene/world.h"

namespace {

// "bloom" takes its speed from the value "haste": at 0.5 its 0.4 seconds last 0.8, and the call at
// 0.2 comes after 0.4. No "go" line leads to "withered", so only a trigger of that name gets
// there.
constexpr const char* kFlower = R"(state bud 0.5 loop
leaf turn 0 0
leaf turn 0.5 10
go bloom when water > 2 and sunny
state bloom 0.4 speed haste
self scale 0 0.5
self scale 0.4 1.5
call 0.2 Ready
go bud end
state withered 1
)";
constexpr const char* kScene = R"(dragon move 0 5 0
dragon move 1 0 0
dragon show 0.2 on
dragon show 1.5 off
call 0.5 Roar
call 1 Roar
call 1.5 Land
)";

// Each action appends a word, so a call made twice or out of order changes the string. The texts
// find the actions by the names given in Describe.
struct Gardener : Component {
    std::string heard;
    void Ready() { heard += "ready "; }
    void Roar() { heard += "roar "; }
    void Land() { heard += "land "; }
    static void Describe(Type<Gardener>& t) {
        t.Base<Component>();
        t.Action("Ready", &Gardener::Ready);
        t.Action("Roar", &Gardener::Roar);
        t.Action("Land", &Gardener::Land);
    }
};

struct KeyedTest : testing::Test {
    World world;
    // Keeps the old folder before the constructor's body replaces it; the destructor puts it back,
    // because Content::folder is shared by all tests in the process.
    std::string folder = Content::folder;
    SceneObject& object = world.Create("root");
    Gardener& gardener = object.Add<Gardener>();

    KeyedTest() {
        // The process id keeps test processes that run at the same time out of each other's files.
        std::filesystem::path made = testing::TempDir() + "/keyed_test" + std::to_string(getpid());
        std::filesystem::create_directories(made / "animators");
        std::filesystem::create_directories(made / "timelines");
        std::ofstream(made / "animators/flower.txt") << kFlower;
        std::ofstream(made / "timelines/arrival.txt") << kScene;
        Content::folder = made.string();
    }
    ~KeyedTest() override { Content::folder = folder; }
    void Run(float seconds) {
        // Adding a half rounds to the nearest frame, so a product such as 0.35 * 60 that falls
        // just below 21 still gives 21 frames.
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) world.RunFrame(World::kStep, 1);
    }
};

TEST_F(KeyedTest, AnAnimatorFollowsItsValuesAndTriggers) {
    // The object sleeps until the leaf exists and the animator has its name, so the flower starts
    // with both in place.
    object.SetActive(false);
    SceneObject& leaf = object.AddChild("leaf");
    auto& picture = object.Add<SpriteRenderer>();
    auto& flower = object.Add<SpriteAnimator>();
    flower.animator = "flower";
    object.SetActive(true);
    EXPECT_EQ(flower.ClipLength("bloom"), 0.4f);
    EXPECT_EQ(flower.ClipLength("tree"), 0);
    // 0.75 seconds are one round of 0.5 and half of the next, so the leaf is halfway to 10
    // degrees.
    Run(0.75f);
    EXPECT_TRUE(flower.IsState("bud"));
    EXPECT_NEAR(leaf.Rotation(), 5, 0.01f);
    flower.SetFloat("haste", 0.5f);
    flower.SetInteger("water", 3);
    EXPECT_TRUE(flower.IsState("bud"));
    flower.SetBool("sunny", true);
    EXPECT_TRUE(flower.IsState("bloom"));
    // At half speed 0.35 seconds reach 0.175 of the clip, just before the call at 0.2; the next
    // 0.1 lead to 0.225.
    Run(0.35f);
    EXPECT_EQ(gardener.heard, "");
    Run(0.1f);
    EXPECT_EQ(gardener.heard, "ready ");
    EXPECT_GT(picture.pose.scale.x, 1);
    EXPECT_EQ(object.Scale(), (Vec2{1, 1}));  // the game's own
    // Otherwise the flower would meet the condition for "bloom" again as soon as it is back in
    // "bud".
    flower.SetBool("sunny", false);
    Run(0.4f);
    EXPECT_TRUE(flower.IsState("bud"));
    flower.SetTrigger("withered");
    EXPECT_TRUE(flower.IsState("withered"));
    EXPECT_EQ(picture.pose, DrawnPose{});
    Run(2);
    EXPECT_TRUE(flower.IsState("withered"));
}

TEST_F(KeyedTest, ACutSceneCallsEachActionOnceAlsoWhenItIsSkipped) {
    SceneObject& dragon = object.AddChild("dragon");
    auto& scene = object.Add<Timeline>();
    scene.timeline = "arrival";
    scene.Play();
    Run(0.6f);
    EXPECT_EQ(gardener.heard, "roar ");
    // Between 5 at time 0 and 0 at time 1, time 0.6 gives 5 - 3 = 2.
    EXPECT_NEAR(dragon.Position().x, 2, 0.01f);
    // Skipping makes the two calls still to come, but not the one at 0.5 again.
    scene.Skip();
    EXPECT_EQ(gardener.heard, "roar roar land ");
    EXPECT_FALSE(dragon.IsActive());
    EXPECT_FALSE(scene.IsPlaying());
    Run(1);
    scene.Skip();
    EXPECT_EQ(gardener.heard, "roar roar land ");
}

TEST_F(KeyedTest, ATouchHurriesACutSceneOnToWhatItShowsNext) {
    SceneObject& dragon = object.AddChild("dragon");
    dragon.SetActive(false);
    auto& scene = object.Add<Timeline>();
    scene.timeline = "arrival";
    scene.Play();
    // The first hurry goes to 0.2, where the dragon is shown, and passes no call. Nothing new
    // appears after that, so the second one runs to the end and makes all three calls.
    scene.Hurry();
    EXPECT_TRUE(dragon.IsActive());
    EXPECT_TRUE(scene.IsPlaying());
    scene.Hurry();
    EXPECT_FALSE(scene.IsPlaying());
    EXPECT_EQ(gardener.heard, "roar roar land ");
}

TEST(KeyedClip, NamesWhatIsWrongWithALine) {
    struct Case {
        const char* line;
        const char* fault;
    } cases[] = {{"leaf turn 0 10 OutBack", ""},
                 {"leaf fly 0 10", "a line is"},
                 {"leaf turn x 10", "no time"},
                 {"leaf move 0 10", "more numbers"},
                 {"leaf move 0 1 2 3", "one word too many"},
                 {"leaf picture 0 Nowhere/nothing", "no picture"},
                 {"call 1", "seconds and an action"}};
    for (auto& c : cases) {
        KeyedClip clip;
        std::string fault = clip.Read(Words(c.line));
        // An empty expectation is found in any text, so the next check is what tells a good line
        // from a faulty one.
        EXPECT_NE(fault.find(c.fault), std::string::npos) << c.line << ": " << fault;
        EXPECT_EQ(fault.empty(), !*c.fault) << c.line;
    }
}

}  // namespace
