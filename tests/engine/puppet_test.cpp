/*
 * Plays a small puppet from a text that the fixture writes into a temporary content folder, and
 * compares what its listeners hear. They add to one string: "+" for a start, "!" for an event, "-"
 * for an end, and "done" for the callback of a single Play. Run moves the world by frames and
 * returns the string, so each check covers just the stretch since the last one. The idle clip
 * starts by itself once the object is active.
 */
#include "engine/animation/puppet.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/content.h"
#include "engine/scene/world.h"

namespace {

// The event at 0.25 has no name of its own: it is heard as "strike", or as the last word of a line
// such as "idle = strike bow". That line belongs to the palette proud, where idle is therefore the
// strike with "bow" in its middle.
constexpr const char* kPuppet = R"(picture dummy.svg
part shadow ground
part torso
part head torso
clip idle 1 loop
torso 0 0
torso 0.5 10
torso 1 0
clip strike 0.5
event 0.25
event 0.5 swish
strike_1 = strike strike
palette plain
palette proud
idle = strike bow
)";

struct PuppetTest : testing::Test {
    World world;
    std::string folder = Content::folder;
    std::string heard;
    Puppet* puppet = nullptr;

    PuppetTest() {
        std::filesystem::path made = testing::TempDir() + "/puppet_test" + std::to_string(getpid());
        std::filesystem::create_directories(made / "puppets");
        // The stream is a temporary, closed at the end of this statement, so the file is complete
        // before SetFigure asks for it.
        std::ofstream(made / "puppets/dummy.txt") << kPuppet;
        Content::folder = made.string();
        SceneObject& object = world.Create("figure");
        object.SetActive(false);
        puppet = &object.Add<Puppet>();
        puppet->SetFigure("dummy", "plain");
        // Listeners are added while the object is still off; otherwise the start of idle could be
        // missed.
        puppet->event.Add({puppet, "event", [this](std::string_view name) { Note("!", name); }});
        puppet->started.Add({puppet, "start", [this](int, std::string_view name) { Note("+", name); }});
        puppet->completed.Add({puppet, "end", [this](int, std::string_view name) { Note("-", name); }});
        object.SetActive(true);
    }
    // The content folder is shared by the whole process, so the old one is put back for the tests
    // that follow.
    ~PuppetTest() override { Content::folder = folder; }

    void Note(const char* what, std::string_view name) { (heard += what) += std::string(name) + " "; }
    Action Done() {
        return {puppet, "done", [this] { heard += "done "; }};
    }
    std::string Run(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) world.RunFrame(World::kStep, 1);
        return std::exchange(heard, "");
    }
};

TEST_F(PuppetTest, TellsOfBlowsAndEndingsInTheirOrder) {
    // A loop of 1 s tells its end after each round, but its start just once.
    EXPECT_EQ(Run(1), "+idle -idle ");
    puppet->Play("strike_1", false).OnComplete(Done());
    puppet->Queue("idle", true);
    // After exactly 0.25 s the event at 0.25 is not yet heard; it comes with the next stretch.
    EXPECT_EQ(Run(0.25f), "+strike_1 ");
    EXPECT_EQ(Run(0.1f), "!strike ");
    EXPECT_NEAR(puppet->TrackTime(), 0.35f, 1e-4);
    EXPECT_EQ(Run(0.15f), "!swish -strike_1 done +idle ");
    EXPECT_EQ(puppet->Current(), "idle");
    // A loop calls back once, and keeps its name; one that was replaced never does.
    puppet->Play("strike", true).OnComplete(Done());
    EXPECT_EQ(Run(1), "+strike !strike !swish -strike done !strike !swish -strike ");
    puppet->Play("strike", false).OnComplete(Done());
    // Takes the place of the first at once: that one is heard to start, but neither its end nor
    // its callback follows.
    puppet->Play("strike", false);
    EXPECT_EQ(Run(2), "+strike +strike !strike !swish -strike ");
    EXPECT_EQ(puppet->Current(), "strike");
    puppet->Clear(0);
    EXPECT_EQ(puppet->Current(), "");
}

TEST_F(PuppetTest, SpeedsMultiplyAndAPauseStopsIt) {
    Run(0.1f);
    puppet->timeScale = 0.5f;
    // Both speeds make 0.5 * 4 = 2. After 0.2 s the clip stands at 0.4, past the first event but
    // before the one at 0.5, and another 0.1 s carries it over the end.
    puppet->Play("strike", false).timeScale = 4;
    EXPECT_EQ(Run(0.2f), "+strike !strike ");
    world.SetTimeScale(0);
    EXPECT_EQ(Run(1), "");
    puppet->isRealTime = true;
    EXPECT_EQ(Run(0.1f), "!swish -strike ");
}

TEST_F(PuppetTest, AMissingAnimationLastsHalfASecondWithItsEventInTheMiddle) {
    EXPECT_EQ(puppet->Duration("dance"), 0);
    EXPECT_EQ(puppet->Duration("strike_1"), 0.5f);
    std::string warning;
    // Puts in a listener that refers to a local string, so the former one must be back before the
    // test ends.
    const auto before = std::exchange(Log::listener, [&](Log::Level level, std::string_view line) {
        if (level == Log::Level::Warning) warning += line;
    });
    puppet->Play("dance", false);
    Log::listener = before;
    EXPECT_NE(warning.find("has no clip \"dance\""), warning.npos);
    EXPECT_EQ(Run(0.5f), "+idle +dance !dance -dance ");
    puppet->SetSkin("proud");  // has another idle
    puppet->Play("idle", false);
    EXPECT_EQ(Run(0.5f), "+idle !bow !swish -idle ");
}

TEST_F(PuppetTest, ACallbackEndsWithTheLifeItWasGivenIn) {
    Run(0.1f);
    puppet->Play("strike", false).OnComplete(Done());
    // Drops the callback given to Play, while the listeners of the puppet's events are still
    // called.
    puppet->Object().EndLives();
    EXPECT_EQ(Run(1), "+strike !strike !swish -strike ");
    // A listener may switch the figure off, or play something else.
    puppet->event.Add({puppet, "off", [this](std::string_view) { puppet->Object().SetActive(false); }});
    // The earlier listener notes "!strike" first, then the new one switches the object off, so no
    // later event, end or callback comes.
    puppet->Play("strike", false).OnComplete(Done());
    EXPECT_EQ(Run(1), "+strike !strike ");
}

}  // namespace
