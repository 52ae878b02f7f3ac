/*
 * Checks which areas report that others have entered or left them, and when. The fixture lets the
 * layers kEnemy and kRange meet, Circle puts areas into the world, and Listen makes an area write
 * its reports into heard. Step empties heard, runs one frame and returns what was written, so
 * tests change the world between two steps and compare the text, order included. The last two
 * tests look at direct questions to Overlap and at a crowd checked pair by pair.
 */
#include "engine/physics/overlap.h"

#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "engine/scene/world.h"

namespace {

constexpr int kEnemy = 8, kRange = 11;

struct OverlapTest : testing::Test {
    World world;
    std::string heard;

    OverlapTest() { Overlap::Meet(kEnemy, kRange); }

    CircleArea& Circle(const char* name, int layer, Vec2 place, float radius) {
        SceneObject& object = world.Create(name);
        object.layer = layer;
        object.SetPosition(place);
        auto& area = object.Add<CircleArea>();
        area.radius = radius;
        return area;
    }
    void Listen(Area& area) {
        std::string name = area.Object().name;
        // The name is copied into the handlers, which run long after Listen has returned. The
        // other area may be destroyed by the time its leaving is reported; contact.area is then
        // empty and "gone" is written.
        auto note = [this, name](const char* what) {
            return [this, name, what](const Contact& contact) {
                heard += name + what + (contact.area ? contact.area->Object().name : "gone") + " ";
            };
        };
        area.entered.Add({&area, "enter", note("+")});
        area.exited.Add({&area, "exit", note("-")});
    }
    // What is reported in the next step.
    std::string Step() {
        heard.clear();
        world.RunFrame(World::kStep, 1);
        return heard;
    }
};

TEST_F(OverlapTest, EveryChangeIsReportedOnceAndOnlyInTheStep) {
    Area& range = Circle("range", kRange, {0, 0}, 2);
    Area& enemy = Circle("a", kEnemy, {1, 0}, 0.5f);
    SceneObject& parent = world.Create("parent");
    parent.layer = kEnemy;
    Circle("friend", 10, {0, 0}, 1);
    Listen(range);
    EXPECT_EQ(Step(), "range+a ");
    EXPECT_EQ(Step(), "");

    // Each pair of steps ends and restores the contact in its own way, and each change must stay
    // silent until the next step. The reach is 2 + 0.5: at a distance of 2.5 the circles only
    // touch, which does not count, while 2.4 does. The enemy stays at 2.4, so for "scale" half the
    // range reaches just 1.5, and a scale of -1 counts like 1.
    struct Case {
        const char* what;
        std::function<void()> leave, back;
    } cases[] = {
        {"move",
         [&] {
             enemy.Object().SetPosition({2.5f, 0});
         },
         [&] {
             enemy.Object().SetPosition({2.4f, 0});
         }},
        {"layer", [&] { enemy.Object().layer = 0; }, [&] { enemy.Object().layer = kEnemy; }},
        {"own layer", [&] { range.Object().layer = 0; }, [&] { range.Object().layer = kRange; }},
        {"component", [&] { enemy.SetEnabled(false); }, [&] { enemy.SetEnabled(true); }},
        {"own component", [&] { range.SetEnabled(false); }, [&] { range.SetEnabled(true); }},
        {"object", [&] { enemy.Object().SetActive(false); }, [&] { enemy.Object().SetActive(true); }},
        {"size", [&] { static_cast<CircleArea&>(range).radius = 0; },
         [&] { static_cast<CircleArea&>(range).radius = 2; }},
        {"scale",
         [&] {
             range.Object().SetScale({0.5f, 0.5f});
         },
         [&] {
             range.Object().SetScale({-1, 1});
         }},
    };
    for (auto& c : cases) {
        heard.clear();
        c.leave();
        EXPECT_EQ(heard, "") << c.what;
        EXPECT_EQ(Step(), "range-a ") << c.what;
        c.back();
        EXPECT_EQ(Step(), "range+a ") << c.what;
    }
    // Gone and back between two steps, as a pooled unit is.
    enemy.Object().SetActive(false);
    enemy.Object().SetActive(true);
    // Although the enemy is where it was, both reports come, the leaving first.
    EXPECT_EQ(Step(), "range-a range+a ");
    // A range that was switched off with its object hears of nobody leaving.
    range.Object().SetActive(false);
    EXPECT_EQ(Step(), "");
    range.Object().SetActive(true);
    EXPECT_EQ(Step(), "range+a ");
    enemy.Object().Destroy();
    EXPECT_EQ(Step(), "range-gone ");
}

TEST_F(OverlapTest, WhatAReportEndsIsNotReportedAnyMore) {
    Area& blast = Circle("blast", kRange, {0, 0}, 2);
    Area& range = Circle("range", kRange, {0, 0}, 2);
    Circle("a", kEnemy, {0, 0}, 0.5f);
    Circle("b", kEnemy, {0, 0}, 0.5f);
    Listen(blast);
    Listen(range);
    blast.entered.Add({&blast, "kill", [](const Contact& contact) { contact.area->Object().layer = 0; }});
    // The blast hears of each enemy first and takes it off its layer, so the range, which lies on
    // the same spot, never hears of them.
    EXPECT_EQ(Step(), "blast+a blast+b ");
    EXPECT_EQ(Step(), "blast-a blast-b ");
    // Spent with the first hit.
    Area& shot = Circle("shot", kRange, {5, 0}, 1);
    Circle("c", kEnemy, {5, 0}, 0.5f);
    Circle("d", kEnemy, {5, 0}, 0.5f);
    Listen(shot);
    shot.entered.Add({&shot, "spend", [&](const Contact&) { shot.Object().SetActive(false); }});
    // The shot switches itself off at "c", so "d" is not reported even though it lies on the same
    // spot.
    EXPECT_EQ(Step(), "shot+c ");
}

TEST_F(OverlapTest, AFastShotMeetsWhateverLiesOnItsWay) {
    for (int i = 1; i <= 3; ++i)
        Circle(i == 1   ? "far"
               : i == 2 ? "near"
                        : "beside",
               kEnemy, {i == 1 ? 6.0f : 3, i == 3 ? 2.0f : 0}, 0.3f);
    Area& shot = Circle("shot", kRange, {0, 0}, 0.1f);
    shot.isSwept = true;
    Listen(shot);
    EXPECT_EQ(Step(), "");
    shot.Object().SetPosition({9, 0});
    // The way from 0 to 9 is searched and not only its end. Reports follow the way, near before
    // far, although far was made first. "beside" lies 2 off the line, more than the 0.4 of both
    // radii.
    EXPECT_EQ(Step(), "shot+near shot+far ");
    EXPECT_EQ(Step(), "shot-far shot-near ");
    // Taken from its pool it has no way behind it.
    shot.Object().SetActive(false);
    shot.Object().SetPosition({0, 0});
    shot.Object().SetActive(true);
    // Counted as a move, the way from 9 back to 0 would have met both again.
    EXPECT_EQ(Step(), "");
}

TEST_F(OverlapTest, BoxesTurnWithTheirObject) {
    SceneObject& object = world.Create("box");
    object.layer = kRange;
    auto& box = object.Add<BoxArea>();
    box.size = {6, 1};
    Listen(box);
    Area& enemy = Circle("a", kEnemy, {2, 2}, 0.3f);
    EXPECT_EQ(Step(), "");
    object.SetRotation(45);
    // Turned by 45 degrees, the long side points at {2, 2}, which is 2.83 from the middle and
    // within the half length of 3. At {2, -2} the enemy is just as far away, but across the box.
    EXPECT_EQ(Step(), "box+a ");
    enemy.Object().SetPosition({2, -2});
    EXPECT_EQ(Step(), "box-a ");
    SceneObject& other = world.Create("b");
    other.layer = kEnemy;
    other.SetPosition({2, 0});
    auto& thin = other.Add<BoxArea>();
    thin.size = {0.4f, 6};
    EXPECT_EQ(Step(), "box+b ");
    other.SetRotation(45);  // now side by side
    EXPECT_EQ(Step(), "");
    other.SetRotation(-45);
    EXPECT_EQ(Step(), "box-b ");
}

TEST_F(OverlapTest, QuestionsSeeThePresentMoment) {
    Area& back = Circle("back", kEnemy, {0, 0}, 1);
    Area& front = Circle("front", kEnemy, {0.5f, 0}, 1);
    Area& tower = Circle("tower", 9, {0, 0}, 1);
    std::vector<Area*> found;
    // No step has run yet, so the answer comes from the places as they are now. A radius of 0 asks
    // for what lies over a point.
    Overlap::FindInCircle({0, 0}, 0, 1u << kEnemy, found);
    EXPECT_EQ(found, (std::vector<Area*>{&back, &front}));
    front.Object().SetPosition({4, 0});
    // The layers come from the mask alone: the tower's layer 9 is found though it was never made
    // to meet another. The list is filled anew, so front, 4 away with a reach of 3, is gone from
    // it.
    Overlap::FindInCircle({0, 0}, 2, 1u << kEnemy | 1u << 9, found);
    EXPECT_EQ(found, (std::vector<Area*>{&back, &tower}));
}

// The fast tests of everyone with everyone find what a look at each pair finds.
TEST_F(OverlapTest, AgreesWithAPlainLoopInACrowd) {
    // The fixed seed makes a failing step come again in the next run.
    Random random(7);
    std::vector<Area*> enemies, ranges;
    std::vector<int> inside(10 * 70), expected(10 * 70);
    auto place = [&] { return Vec2{random.Between(-10, 10), random.Between(-6, 6)}; };
    for (int i = 0; i < 70; ++i)
        enemies.push_back(&Circle("enemy", kEnemy, place(), random.Between(0.2f, 0.5f)));
    for (int i = 0; i < 10; ++i) {
        Area& range = Circle("range", kRange, place(), random.Between(0, 4));
        ranges.push_back(&range);
        auto count = [&, i](int by) {
            return [&, i, by](const Contact& contact) {
                // Adds 1 on entering and takes 1 off on leaving, in a table with a row of 70 for
                // each range. A report that is missing or doubled leaves a number that differs
                // from the plain loop's 0 or 1.
                for (int e = 0; e < 70; ++e)
                    if (enemies[e] == contact.area.Get()) inside[i * 70 + e] += by;
            };
        };
        range.entered.Add({&range, "enter", count(1)});
        range.exited.Add({&range, "exit", count(-1)});
    }
    for (int step = 0; step < 200; ++step) {
        // The upper end must be excluded here, as 70 is no valid index.
        Area& moved = *enemies[static_cast<size_t>(random.Whole(0, 70))];
        if (random.Whole(0, 4) == 0) moved.Object().SetActive(!moved.Object().IsActive());
        for (Area* enemy : enemies)
            enemy->Object().SetPosition(enemy->Object().Position() +
                                        Vec2{random.Between(-1, 1), random.Between(-1, 1)});
        Step();
        for (int r = 0; r < 10; ++r)
            for (int e = 0; e < 70; ++e) {
                Vec2 way = ranges[r]->Object().Position() - enemies[e]->Object().Position();
                float reach = static_cast<CircleArea*>(ranges[r])->radius +
                              static_cast<CircleArea*>(enemies[e])->radius;
                expected[r * 70 + e] = enemies[e]->IsActive() && way.SqrLength() < reach * reach;
            }
        // Stops at the first difference, since an error in the table would be carried through the
        // later steps.
        ASSERT_EQ(inside, expected) << "step " << step;
    }
}

}  // namespace
