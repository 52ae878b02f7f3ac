/*
 * Checks which points are walkable, which ways are found and how an agent follows them, on ground
 * that the fixture builds anew for each test: a field, a road, a wall and a piece of land out of
 * reach. The Ground queries take no world as an argument, so a shape has to be active before they
 * are asked. The tests go from single points over whole paths to an agent that is moved frame by
 * frame, whose events are collected as text and compared in order.
 */
#include <gtest/gtest.h>

#include "engine/physics/ground.h"
#include "engine/physics/path_agent.h"
#include "engine/scene/world.h"

namespace {

struct PathTest : testing::Test {
    World world;
    // The object is switched off while the shape is filled in, so the shape becomes active with
    // its final points, width and kind and not with half of them.
    GroundShape& Add(std::vector<Vec2> points, float width, bool isObstacle) {
        SceneObject& object = world.Create("ground");
        object.SetActive(false);
        auto& shape = object.Add<GroundShape>();
        shape.points = std::move(points);
        shape.width = width;
        shape.isObstacle = isObstacle;
        object.SetActive(true);
        return shape;
    }
    PathTest() {
        Add({{-5, -3}, {5, -3}, {5, 3}, {-5, 3}}, 0, false);
        Add({{5, 0}, {9, 0}}, 1, false);     // a road away from the field
        Add({{0, -2}, {0, 3.5f}}, 1, true);  // a wall with a gap below
        Add({{20, 0}, {25, 0}}, 1, false);   // beyond the water
    }
};

TEST_F(PathTest, GroundIsFieldsAndRoadsWithoutObstacles) {
    // The road is 1 wide, so at x = 8 it reaches to y = 0.5: 0.4 lies on it and 0.6 does not. Its
    // last point is at x = 9, yet 9.4 is walkable, since half the width also counts beyond an end.
    // The wall likewise ends at -2.5, which leaves -2.8 free.
    struct Case {
        Vec2 point;
        bool isWalkable;
    } cases[] = {{{-3, 1}, true},   {{0, 1}, false},    {{0.6f, 1}, true}, {{0, -2.8f}, true},
                 {{8, 0.4f}, true}, {{8, 0.6f}, false}, {{9.4f, 0}, true}, {{-5.1f, 0}, false}};
    for (auto& c : cases)
        EXPECT_EQ(Ground::IsWalkable(c.point), c.isWalkable) << c.point.x << " " << c.point.y;
}

// Whoever asks for it passes over the stretches that are too far away, and these are of any length.
TEST_F(PathTest, ALongRoadIsFoundWhereverItWinds) {
    constexpr float kWidth = 0.8f;
    std::vector<Vec2> points;
    for (int i = 0; i < 150; ++i) {
        // The steps run 0, 2, 4, 3, 5, 7, 6 and so on: each third point goes back a little, so the
        // road folds over itself while it spirals outwards.
        const float turn = 0.09f * static_cast<float>(i + i % 3);
        points.push_back(Vec2{std::cos(turn), std::sin(turn)} * (1 + 0.3f * turn));
    }
    const GroundShape& road = Add(points, kWidth, false);
    int onRoad = 0, beside = 0;
    for (float y = -6; y < 6; y += 0.11f)
        for (float x = -6; x < 6; x += 0.11f) {
            float nearest = 1e9f;
            for (size_t i = 1; i < points.size(); ++i) {
                const Vec2 way = points[i] - points[i - 1], from = Vec2{x, y} - points[i - 1];
                // The foot of the perpendicular, held between both ends of the stretch. A stretch
                // without length takes its first point, as the division would be by zero.
                const float part = way == Vec2{} ? 0 : Clamp01(Dot(from, way) / way.SqrLength());
                nearest = std::min(nearest, (from - way * part).Length());
            }
            if (std::abs(nearest - kWidth / 2) < 1e-4f) continue;  // on its edge
            const bool isOn = nearest < kWidth / 2;
            ++(isOn ? onRoad : beside);
            ASSERT_EQ(road.Contains({x, y}), isOn) << x << " " << y;
        }
    // Guards the comparison itself: with a grid that missed the road the loop would pass and prove
    // nothing.
    EXPECT_GT(onRoad, 1000);
    EXPECT_GT(beside, 1000);
}

TEST_F(PathTest, WaysLeadStraightOrAround) {
    std::vector<Vec2> path;
    ASSERT_TRUE(Ground::FindPath({-4, -2.7f}, {8, -0.2f}, path));
    ASSERT_TRUE(Ground::FindPath({1, 0}, {8, 0}, path));
    // A free line of sight gives the destination alone. The start is not part of a path, and what
    // the previous call left in the vector is gone.
    EXPECT_EQ(path, (std::vector<Vec2>{{8, 0}}));
    ASSERT_TRUE(Ground::FindPath({-3, 2}, {3, 2}, path));
    EXPECT_GT(path.size(), 1u);
    float length = 0;
    Vec2 last{-3, 2};
    for (Vec2 corner : path) {
        // Samples each stretch in steps of a twentieth, beginning at the start point, which the
        // path itself does not hold.
        for (float t = 0; t <= 1; t += 0.05f)
            EXPECT_TRUE(Ground::IsWalkable(Lerp(last, corner, t))) << corner.x << " " << corner.y;
        length += Distance(last, corner);
        last = corner;
    }
    EXPECT_EQ(last, (Vec2{3, 2}));
    EXPECT_LT(length, 11.5f);                                   // the shortest is about 10.8
    EXPECT_FALSE(Ground::FindPath({0, -2.8f}, {22, 0}, path));  // no way there
    EXPECT_FALSE(Ground::FindPath({0, -2.8f}, {0, 1}, path));   // inside the wall
    EXPECT_TRUE(Ground::FindPath({-7, 0}, {-4, 0}, path));      // from beside the ground
}

TEST_F(PathTest, AnAgentArrivesStopsAndFindsNewWays) {
    SceneObject& hero = world.Create("hero");
    hero.SetPosition({-3, 2});
    auto& agent = hero.Add<PathAgent>();
    agent.maxSpeed = 3;
    std::string heard;
    agent.started.Add({&agent, "start", [&] { heard += "start "; }});
    agent.reached.Add({&agent, "reach", [&] { heard += "reach "; }});
    agent.invalid.Add({&agent, "invalid", [&] { heard += "invalid "; }});
    // Counts 60 frames to a second, rounded, and hands out what was heard since the last call
    // while emptying it.
    auto run = [&](float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i) {
            world.RunFrame(World::kStep, 1);
            EXPECT_TRUE(Ground::IsWalkable(hero.Position()));
        }
        return std::exchange(heard, "");
    };
    agent.SetDestination({3, 2});
    // Setting a destination calls no listener at once; the events come with the frames.
    EXPECT_EQ(heard, "");
    EXPECT_EQ(run(1), "start ");
    EXPECT_TRUE(agent.IsMoving());
    hero.SetPosition({-4, 2.5f});  // thrown back: it goes around the wall all the same
    EXPECT_EQ(run(5), "reach ");
    EXPECT_EQ(hero.Position(), (Vec2{3, 2}));
    agent.SetDestination({0, 0});
    EXPECT_EQ(run(1), "invalid ");
    agent.SetDestination({4, 2});
    agent.Stop();
    EXPECT_EQ(run(1), "");
    EXPECT_EQ(hero.Position(), (Vec2{3, 2}));
    agent.SetDestination({4, 2});
    run(0.1f);
    // The gate covers x from 3.4 to 3.8 over the whole height of the field. After 0.1 s at speed 3
    // the hero has come no further than 3.3, so he stands before it and not in it. His "start" was
    // already taken by the run above.
    Add({{3.6f, -4}, {3.6f, 4}}, 0.4f, true);  // a gate falls shut
    EXPECT_EQ(run(1), "invalid ");
}

}  // namespace
