#include <gtest/gtest.h>

#include "engine/world.h"
#include "framework/time/timer_service.h"
#include "framework/time/update_manager.h"

namespace {

struct Bell : Target, IUpdatable {
    std::string* rung = nullptr;
    char name = 'a';
    Bell* other = nullptr;
    void Ring() { *rung += name; }
    void Ring2() { *rung += static_cast<char>(name - 'a' + 'A'); }
    void Fail() { throw std::runtime_error("cracked"); }
    void CancelOther() { InvokeProxy::Iinvoke().CancelInvoke(other); }
    void UpdateManually() override {
        Ring();
        if (other) UpdateManager::Instance().Register(other), UpdateManager::Instance().Unregister(this);
    }
};

struct Timers : testing::Test {
    World world;
    std::string rung;
    Bell a, b;
    IInvoke& timers = InvokeProxy::Iinvoke();
    void SetUp() override {
        b.name = 'b';
        a.rung = b.rung = &rung;
    }
    // What rings in the next steps.
    std::string Run(int steps) {
        rung.clear();
        for (int i = 0; i < steps; ++i) world.RunFrame(World::kStep, 1);
        return rung;
    }
};

TEST_F(Timers, FireInTheStepInWhichTheirTimeIsReached) {
    timers.Invoke(&a, &Bell::Ring, 0);
    EXPECT_EQ(rung, "a");
    timers.Invoke(&a, &Bell::Ring, 0.5f);
    EXPECT_EQ(Run(29), "");
    EXPECT_EQ(Run(1), "a");
    timers.InvokeRepeating(&a, &Bell::Ring, 0, 0.1f);
    EXPECT_EQ(Run(1), "a");
    EXPECT_EQ(Run(60), "aaaaaaaaaa");
}

TEST_F(Timers, ANewRequestReplacesOrCancelsTheOld) {
    timers.InvokeRepeating(&a, &Bell::Ring, 0.1f, 0.1f);
    timers.Invoke(&a, &Bell::Ring, 0.5f);
    EXPECT_EQ(Run(120), "a");
    timers.Invoke(&a, &Bell::Ring, 0.1f);
    timers.CancelInvoke(&a);
    timers.Invoke(&a, &Bell::Ring2, 0.1f);
    EXPECT_EQ(Run(60), "A");
    timers.Invoke(&a, &Bell::Ring, 0.1f);
    timers.Invoke(&a, &Bell::Ring2, 0.1f);
    timers.CancelInvoke(&a, &Bell::Ring);
    EXPECT_EQ(Run(60), "A");
}

TEST_F(Timers, AStepRunsOwnersInTheirOrderAndIsNotStoppedByFailuresOrCancels) {
    a.other = &b;
    timers.Invoke(&a, &Bell::Ring, 0.1f);
    timers.Invoke(&b, &Bell::Ring, 0.1f);
    timers.Invoke(&a, &Bell::Fail, 0.1f);
    timers.Invoke(&a, &Bell::CancelOther, 0.1f);
    timers.Invoke(&a, &Bell::Ring2, 0.1f);
    timers.InvokeRepeating(&b, &Bell::Ring2, 0.1f, 0.1f);
    EXPECT_EQ(Run(60), "AaBb");
}

TEST_F(Timers, EndWithTheLifeTheyWereMadeFor) {
    {
        Bell gone;
        gone.rung = &rung;
        timers.Invoke(&gone, &Bell::Ring, 0.1f);
        timers.InvokeRepeating(&a, &Bell::Ring, 0.1f, 0.1f);
        EXPECT_EQ(Run(1), "");
    }
    a.EndLife();
    EXPECT_EQ(Run(60), "");
}

TEST_F(Timers, TheUpdateLoopChangesBetweenItsRounds) {
    auto& loop = UpdateManager::Instance();
    auto round = [&] { return rung.clear(), loop.Update(), rung; };
    a.other = &b;
    loop.Register(&a);
    loop.Register(&a);
    EXPECT_EQ(round(), "a");  // b joins for the next round, a leaves
    EXPECT_EQ(round(), "b");
    a.other = nullptr;
    loop.Register(&a);
    EXPECT_EQ(round(), "ab");  // a has its old place again
    loop.Register(&b);
    loop.OnDestroy();
    EXPECT_EQ(round(), "");
}

}  // namespace
