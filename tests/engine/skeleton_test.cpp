#include "engine/animation/skeleton.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/content.h"

namespace {

constexpr const char* kFigure = R"(picture figure.svg
part shadow ground
part head torso
part torso
clip bow 1
torso 0 0
torso 1 90 linear
event 0.5
event 0.2 step
clip hop 0.4 loop
all 0 0 0 -10
all 0.2 0 hold
deep_bow = bow
low_bow = bow thanks
palette plain
palette king
bow = hop
)";

TEST(Skeleton, PartsFollowWhatTheyHangOn) {
    const Skeleton figure = Skeleton::Read("figure", "figure.txt", kFigure);
    const std::vector<Skeleton::Point> pivots{{50, 100}, {50, 20}, {50, 60}};
    std::vector<Skeleton::Pose> poses;
    figure.At(figure.clips[0], 1, pivots, {50, 100}, poses);
    EXPECT_NEAR(poses[1].x, 90, 0.01);  // the head has turned about the torso, to the right
    EXPECT_NEAR(poses[1].y, 60, 0.01);
    EXPECT_NEAR(poses[1].angle, 90, 0.01);

    figure.At(figure.clips[1], 0.5f, pivots, {50, 100}, poses);  // the second time round
    EXPECT_NEAR(poses[2].y, 50, 0.01);
    EXPECT_NEAR(poses[0].y, 100, 0.01);  // the shadow stays
}

TEST(Skeleton, NamesLeadToClipsAndTheirEvents) {
    const Skeleton figure = Skeleton::Read("figure", "figure.txt", kFigure);
    EXPECT_EQ(figure.Find("deep_bow")->event, "deep_bow");
    EXPECT_EQ(figure.Find("low_bow")->event, "thanks");
    EXPECT_EQ(figure.clips[figure.Find("bow")->clip].events.front().name, "step");
    EXPECT_EQ(figure.clips[figure.Find("bow", figure.FindPalette("king"))->clip].name, "hop");
    EXPECT_EQ(figure.clips[figure.Find("bow", figure.FindPalette("plain"))->clip].name, "bow");
    EXPECT_EQ(figure.Find("jump"), nullptr);
}

TEST(Skeleton, FaultsAreNamedWithTheirLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"part head neck\n", "t.txt:1: there is no part \"neck\""},
        {"part a b\npart b a\n", "some parts hang on each other in a ring"},
        {"part a\nclip run 1\na 0.5 3\na 0.2 4\n", "t.txt:4: the times"},
        {"part a\nclip run 1\na 0 x\n", "t.txt:3: \"x\" is no number"},
        {"clip run 1\nevent 2\n", "t.txt:2: the event comes after"},
        {"walk = run\n", "t.txt:1: there is no clip \"run\""},
        {"clip run 1\nleg 0 3\n", "t.txt:2: \"leg\" is neither"},
        {"clip run 0\n", "t.txt:1: a clip lasts longer"},
    };
    for (auto& [text, reason] : cases) try {
            Skeleton::Read("t", "t.txt", text);
            ADD_FAILURE() << "read without a complaint: " << text;
        } catch (const std::runtime_error& error) {
            EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
        }
}

// Whoever fights asks for these; a blow without its event would never land.
TEST(Skeleton, FightersHaveTheirClips) {
    int fighters = 0;
    for (auto& entry : std::filesystem::directory_iterator(Content::folder + "/puppets")) {
        if (entry.path().extension() != ".txt") continue;
        const std::string file = "puppets/" + entry.path().filename().string();
        const auto figure = Skeleton::Read(entry.path().stem().string(), file, *Content::Read(file));
        if (!figure.Find("die")) continue;
        fighters++;
        for (auto* name : {"idle", "run", "run_90", "run_270"})
            EXPECT_TRUE(figure.Find(name)) << entry << name;
        for (auto* name : {"attack_melee_1", "attack_range_1", "skill_1", "skill_active"}) {
            const auto* play = figure.Find(name);
            ASSERT_TRUE(play) << entry << name;
            EXPECT_FALSE(figure.clips[play->clip].events.empty()) << entry << name;
        }
    }
    EXPECT_GE(fighters, 4);
}

}  // namespace
