// The server may be the player's own machine, whose clock was wrong for a start. What he bought or was
// offered by that clock lasts as long as it would have by the right one.
#pragma once
#include "platform/device_clock.h"

struct WrongClock {
    // What the server's first clock said last, and what it should have said. The server tells it with its
    // time.
    static inline DateTime wrong, right;
    // Before a new day begins. `lastDay` is the last second of the one that he had played on.
    static void CorrectDayOfWrongClock(int64_t lastDay);
    // He pays for the membership. When the date is told only later, it lasts as long from there.
    static void NoteMembership();
    static bool IsMembershipUndated();
    // The date is told.
    static void RenewPaid();
    // Wherever he is when that comes after the start.
    static void GoOnWithPaid();
    // The network or a world for friends tells the date, and the game goes by it.
    static bool IsDateInForce();
    // The date is still to be told, or the player has set it by hand: what he has paid for may only seem to
    // be over.
    static bool MayBeAhead();
};
