// The server may be the player's own machine, whose clock was wrong for a start. What he bought or was
// offered by that clock lasts as long as it would have by the right one.
#pragma once
#include "platform/device_clock.h"

struct WrongClock {
    // What the server's first clock said last, and what it should have said. The server tells it with its
    // time.
    static inline DateTime wrong, right;
    // Before a new day begins. `lastDay` is the last second of the one that he had played on. True when that
    // one had got a wrong date, and goes on.
    static bool CorrectDayOfWrongClock(int64_t lastDay);
    // He has just paid for something that lasts for a while. When the date is told only later, it lasts as
    // long from there.
    static void NoteRent();  // of automatic skills
    static void NoteMembership();
    // Wherever he is when the date is told.
    static void GoOnWithPaid();
    // The date is still to be told, or the player has set it by hand: what he has paid for may only seem to
    // be over.
    static bool MayBeAhead();
    // Answers whether he is a member since today.
    static bool RenewPaid();
};
