// A new player's game whose clock moves with its frames, as in a play, however slow the machine is.
#pragma once
#include "home/title_test.h"
#include "platform/device_clock.h"

struct FrameClockTest : TitleTest {
    void SetUp() override {
        DeviceClock::UseFrameClock(
            DeviceClock::kRehearsalStart);  // first: the game never sees the machine's clock
        TitleTest::SetUp();
    }
    void TearDown() override {
        DeviceClock::UseMachineClocks();
        TitleTest::TearDown();
    }
};
