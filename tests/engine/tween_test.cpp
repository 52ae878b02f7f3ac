/*
 * Checks that tweens move an object over time, end exactly at their goal, and stop with the
 * object's life. The tests start tweens, run the world frame by frame and look at position, scale
 * and the number of calls counted in "ended". Sixty steps make a second, so a tween of 0.5 seconds
 * takes 30. Stop, Restart and the like are given the object and not a single tween.
 */
#include "engine/animation/tween.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"

namespace {

struct TweenTest : testing::Test {
    World world;
    SceneObject& object = world.Create("object");
    int ended = 0;
    Action CountEnd() {
        return {&object, "end", [this] { ++ended; }};
    }
    void Steps(int n) {
        for (int i = 0; i < n; ++i) world.RunFrame(World::kStep, 1);
    }
};

TEST_F(TweenTest, ArrivesWhenItsTimeIsOver) {
    Tween::Move(object, {4, 2}, 0.5f).OnEnd(CountEnd());
    // The start is taken when the delay is over, not here. So after 45 steps x is halfway from 4
    // to 0; a start taken now would keep it at 0.
    Tween::Move(object, {0, 2}, 0.5f).Delay(0.5f);  // starts from where the first one ended
    Steps(15);
    EXPECT_NEAR(object.Position().x, 2, 1e-4);
    Steps(15);
    EXPECT_NEAR(object.Position().x, 4, 1e-4);
    EXPECT_EQ(ended, 1);
    Steps(15);
    EXPECT_NEAR(object.Position().x, 2, 1e-4);
    Steps(15);
    EXPECT_EQ(object.Position(), (Vec2{0, 2}));
    EXPECT_FALSE(Tween::IsRunning(object));
}

TEST_F(TweenTest, OnlyRealTimeOnesMoveInAPause) {
    Tween::Move(object, {1, 0}, 0.1f);
    world.SetTimeScale(0);
    world.On(Turn::Input)
        .Add({&object, "begin", [this] {
                  // The action runs in each frame, but only the first may start the tween.
                  if (world.FrameCount() > 1) return;
                  Tween::Scale(object, {2, 2}, 0.1f).Yoyo().Repeat(2).RealTime().OnEnd(CountEnd());
              }});
    // The tween begins within this frame, so the long second must not count for it.
    world.RunFrame(1);  // passed before it began
    EXPECT_EQ(object.Scale(), (Vec2{1, 1}));
    // One repeat is the way there and back, 0.2 seconds. After 0.3 the second round is at its far
    // point, and after 0.4 it ends.
    for (int i = 0; i < 3; ++i) world.RunFrame(0.1);
    EXPECT_NEAR(object.Scale().x, 2, 1e-4);
    EXPECT_EQ(ended, 0);
    world.RunFrame(0.1);
    EXPECT_EQ(object.Scale(), (Vec2{1, 1}));
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(object.Position(), Vec2{});
}

TEST_F(TweenTest, EndsWithTheLifeOfItsObject) {
    Tween::Move(object, {1, 0}, 1).OnEnd(CountEnd());
    SceneObject& other = world.Create("other");
    Tween::Run(other, 1, [this](float) { ++ended; });
    // The function runs once per frame, which already makes "ended" 1; from here on any call from
    // either tween would raise it.
    Steps(1);
    EXPECT_EQ(ended, 1);
    object.EndLives();
    other.Destroy();
    object.SetPosition({9, 9});
    // Enough frames for the whole second of the move, so a tween still alive would overwrite the
    // position and count its end.
    Steps(60);
    EXPECT_EQ(object.Position(), (Vec2{9, 9}));
    EXPECT_EQ(ended, 1);
}

TEST_F(TweenTest, WobblesEndWhereTheyBeganAlsoWhenInterrupted) {
    auto punch = [this] { Tween::PunchScale(object, {0.5f, 0.5f}, 0.2f); };
    punch();
    Steps(3);
    EXPECT_GT(object.Scale().x, 1.1f);
    // Comes in the middle of the first wobble. The new one must go back to the scale from before
    // both; taking the present scale, above 1.1, as its rest would leave the object too big.
    punch();
    Steps(3);
    EXPECT_GT(object.Scale().x, 1.1f);
    Steps(9);
    EXPECT_EQ(object.Scale(), (Vec2{1, 1}));
    Tween::ShakeMove(object, 2, 1);
    Steps(10);
    EXPECT_NE(object.Position(), Vec2{});
    // A wobble that is stopped early puts back the place it started from.
    Tween::Stop(object);
    EXPECT_EQ(object.Position(), Vec2{});
}

TEST_F(TweenTest, APathTouchesItsPointsAtOneSpeed) {
    // The legs are 3, 1 and 6 long, so equal time for each would make the speeds differ sixfold.
    // Ten units in 120 steps are about 0.083 per step; some step then falls within half of that,
    // 0.042, of the middle point, which the bound of 0.06 allows for.
    Tween::Path(object, {{3, 0}, {3, 1}, {9, 1}}, 2);
    float least = 9, most = 0, nearest = 9;
    Vec2 last;
    for (int i = 0; i < 120; ++i) {
        Steps(1);
        float moved = Distance(object.Position(), last);
        last = object.Position();
        least = std::min(least, moved), most = std::max(most, moved);
        nearest = std::min(nearest, Distance(last, {3, 1}));
    }
    EXPECT_EQ(last, (Vec2{9, 1}));
    EXPECT_LT(nearest, 0.06f);
    EXPECT_LT(most / least, 1.1f);
}

TEST_F(TweenTest, StopRestartAndJumpActOnAllOfAnObject) {
    Tween::Move(object, {1, 0}, 0.2f).OnEnd(CountEnd());
    Steps(6);
    Tween::Pause(object);
    Steps(30);
    EXPECT_NEAR(object.Position().x, 0.5f, 1e-4);
    // Takes effect at once, without a frame in between.
    Tween::Restart(object);
    EXPECT_EQ(object.Position(), Vec2{});
    // With true the object is put at the goal and the end action runs; the frames after it must
    // not call it again.
    Tween::Stop(object, true);
    EXPECT_EQ(object.Position(), (Vec2{1, 0}));
    EXPECT_EQ(ended, 1);
    Steps(30);
    EXPECT_EQ(ended, 1);
}

TEST(Ease, AllLeadFromTheBeginningToTheEnd) {
    // Goes through the registered names, so an ease added there is tested without a change here.
    for (const auto& entry : NamesOf(Ease{}).Entries()) {
        Ease ease = static_cast<Ease>(entry.value);
        EXPECT_NEAR(ApplyEase(ease, 0), 0, 1e-3) << entry.name;
        EXPECT_NEAR(ApplyEase(ease, 1), 1, 1e-3) << entry.name;
        // A hundredth of the time may cover up to 0.16 of the way, sixteen times the even pace,
        // which leaves room for steep curves but not for a leap.
        for (float t = 0; t < 1; t += 0.01f)  // without a jump
            EXPECT_NEAR(ApplyEase(ease, t), ApplyEase(ease, t + 0.01f), 0.16f) << entry.name << " at " << t;
    }
}

}  // namespace
