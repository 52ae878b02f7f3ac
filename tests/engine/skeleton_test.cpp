#include "engine/animation/skeleton.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/content.h"

namespace {

// The head is listed before the torso it hangs on, so parents must be found whatever the order of
// the lines. The indices used in the tests follow this text: shadow 0, head 1, torso 2, and clips
// bow 0, hop 1. The later event of "bow" is written first to show that events get sorted by time.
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

// Reads a text as the figure "t", which may be like "figure".
Skeleton ReadText(const char* text) {
    // Any other path yields nothing, which is how the case "like nobody" gets its unreadable file.
    return Skeleton::Read("t", [&](std::string_view path) -> std::optional<std::string> {
        if (path == "puppets/t.txt") return text;
        if (path == "puppets/figure.txt") return kFigure;
        return {};
    });
}

TEST(Skeleton, PartsFollowWhatTheyHangOn) {
    const Skeleton figure = ReadText(kFigure);
    const std::vector<Skeleton::Point> pivots{{50, 100}, {50, 20}, {50, 60}};
    std::vector<Skeleton::Pose> poses;
    // The head's pivot lies 40 above the torso's, as y grows downwards. At time 1 the torso has
    // turned by 90 degrees, which swings the head from (50, 20) to (50 + 40, 60).
    figure.At(figure.clips[0], 1, pivots, {50, 100}, poses);
    EXPECT_NEAR(poses[1].x, 90, 0.01);  // the head has turned about the torso, to the right
    EXPECT_NEAR(poses[1].y, 60, 0.01);
    EXPECT_NEAR(poses[1].angle, 90, 0.01);

    // Time 0.5 in a loop of 0.4 is 0.1 in the second round. The "hold" on the key at 0.2 governs
    // the way towards that key, so the lift of -10 is still whole and the torso stands at 60 - 10
    // = 50.
    figure.At(figure.clips[1], 0.5f, pivots, {50, 100}, poses);  // the second time round
    EXPECT_NEAR(poses[2].y, 50, 0.01);
    EXPECT_NEAR(poses[0].y, 100, 0.01);  // the shadow stays
}

TEST(Skeleton, NamesLeadToClipsAndTheirEvents) {
    const Skeleton figure = ReadText(kFigure);
    EXPECT_EQ(figure.Find("deep_bow")->event, "deep_bow");
    EXPECT_EQ(figure.Find("low_bow")->event, "thanks");
    EXPECT_EQ(figure.clips[figure.Find("bow")->clip].events.front().name, "step");
    // A palette's own line goes before the common names; "plain" has none for "bow" and falls back
    // to the clip itself.
    EXPECT_EQ(figure.clips[figure.Find("bow", figure.FindPalette("king"))->clip].name, "hop");
    EXPECT_EQ(figure.clips[figure.Find("bow", figure.FindPalette("plain"))->clip].name, "bow");
    EXPECT_EQ(figure.Find("jump"), nullptr);
}

TEST(Skeleton, TakesFromTheOneItIsLike) {
    const Skeleton same = ReadText("like figure\nclip bow 2\nhead 0 5\nclip low_bow 3\n");
    EXPECT_EQ(same.parts[1].parent, 2);
    EXPECT_TRUE(same.palettes.empty());
    EXPECT_EQ(same.clips[same.Find("deep_bow")->clip].length, 2);  // another name follows the own clip
    EXPECT_EQ(same.clips[same.Find("low_bow")->clip].length, 3);
    // An own clip replaces the inherited one as a whole; its events are not merged in.
    EXPECT_TRUE(same.clips[same.Find("bow")->clip].events.empty());

    // Own parts replace the inherited list, so torso moves from index 2 to 0. The key "all"
    // reaches the new tail too.
    const Skeleton other = ReadText("like figure\npart torso\npart tail\n");
    std::vector<Skeleton::Pose> poses;
    other.At(other.clips[other.Find("bow")->clip], 1, {{}, {}}, {}, poses);
    EXPECT_NEAR(poses[0].angle, 90, 0.01);  // keys go by the name of the part, not by its place
    EXPECT_NEAR(poses[1].angle, 0, 0.01);
    other.At(other.clips[other.Find("hop")->clip], 0, {{}, {}}, {}, poses);
    EXPECT_NEAR(poses[1].y, -10, 0.01);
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
        {"like t\n", "t.txt:1: some figures are like each other"},
        {"like nobody\n", "nobody.txt cannot be read"},
        {"part a\nlike figure\n", "t.txt:2: \"like\" stands first"},
        {"like figure\nclip bow 1\nclip bow 2\n", "t.txt:3: there is a clip \"bow\" already"},
        {"clip run 0\n", "t.txt:1: a clip lasts longer"},
    };
    // The try is the body of the loop, so each case is caught by itself and the rest still run.
    for (auto& [text, reason] : cases) try {
            ReadText(text);
            ADD_FAILURE() << "read without a complaint: " << text;
        } catch (const std::runtime_error& error) {
            EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
        }
}

// Whoever fights asks for these; a blow without its event would never land.
TEST(Skeleton, FightersHaveTheirClips) {
    int fighters = 0;
    const std::string folder = Content::folder + "/puppets";
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".txt") continue;
        // The name is the path below "puppets" without its extension, so a figure in a subfolder
        // keeps that folder in its name.
        const auto figure =
            Skeleton::Read(entry.path().lexically_relative(folder).replace_extension(), Content::Read);
        // Effects that are played along with a fighter have some of his names.
        if (!figure.Find("die") || entry.path().parent_path().filename() == "effects") continue;
        fighters++;
        for (auto* name : {"idle", "run", "run_90", "run_270"})
            EXPECT_TRUE(figure.Find(name)) << entry << name;
        // Heroes have other names for their skills.
        const char* skill = entry.path().parent_path().filename() == "heroes" ? "skill_active" : "skill_1";
        for (auto* name : {"attack_melee_1", "attack_range_1", skill, "skill_active"}) {
            const auto* play = figure.Find(name);
            // This must stop the test, since play is dereferenced next.
            ASSERT_TRUE(play) << entry << name;
            const Skeleton::Clip& clip = figure.clips[play->clip];
            EXPECT_TRUE(clip.loop || !clip.events.empty()) << entry << name;  // a loop is a gait
        }
    }
    // Without this count the test would also pass if the filters above skipped every figure.
    EXPECT_GE(fighters, 4);
}

}  // namespace
