// A new player's game whose clock moves with its frames, as in a play, however slow the machine is.
#pragma once
#include "home/title_test.h"
#include "platform/device_clock.h"

struct FrameClockTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        DeviceClock::FollowFrames(DeviceClock::kRehearsal);
    }
    void TearDown() override {
        DeviceClock::FollowMachine();
        TitleTest::TearDown();
    }
};
