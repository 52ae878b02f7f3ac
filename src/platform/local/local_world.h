// The world outside the device, as the local services have it: its clock, and whether it can be reached.
#pragma once
#include "platform/device_clock.h"

struct LocalWorld {
    static inline bool hasNetwork = true;
    static DateTime Now() { return DeviceClock::Unturned() + DeviceClock::passed; }
    // The world's clock and the device's move alike.
    static void Pass(std::chrono::milliseconds time) { DeviceClock::passed += time; }
};
