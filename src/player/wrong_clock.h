// The server may be the player's own machine, whose clock was wrong for a start. What he bought or was
// offered by that clock lasts as long as it would have by the right one.
#pragma once
#include "platform/device_clock.h"

struct WrongClock {
    // What the server's first clock said last, when it was behind; it tells so with its time.
    static inline DateTime last;
    // Before a new day begins. `lastDay` is the last second of the one that he had played on.
    static void MakeUpFor(int64_t lastDay);
};
