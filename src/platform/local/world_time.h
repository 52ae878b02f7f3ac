// The world's time is the machine's, whose clock may be wrong for a start: its battery was empty, or somebody
// has mistyped a date. Nobody can tell a clock that runs ahead from a player who has been away, and he has to
// find the new week at once. So the world goes where the clock says, and back when the next start says so:
// each season is found as it was left (PastSeasons).
//
// Two clocks are not believed before they still say the same a night later: one that is half a year ahead,
// and one that is behind a time at which the clock was surely right, because it had gone on for a night by
// then. Until then the world goes on from where it was. A clock that has never been set says nothing, and
// nobody is told a time by it.
//
// The very first clock is no surer than the next. Where that one is ahead before the first has lasted a
// night, the world goes there at once. Players are told of a correction in its first days, and of one that
// takes it back: what they had bought by the wrong clock lasts as long as it would have. Who was away looks
// the same, and keeps it too.
//
// Where the network vouches for the date, the world goes there at once. Where nobody does, the date is only
// what the player says: so time is given once. The world may be some days ahead of what has surely passed;
// after that it does not tell its time until more has passed, or somebody vouches for it. However far such a
// date leaps, and wherever to, it brings the next day: the rest is claimed, and days, weeks, seasons and
// events wait for it. So the days that somebody has by a wrong clock are those that he would have had by a
// right one.
//
// All this is for clocks that were wrong as the machine began to run. While it runs, what has passed is
// known, and a date that says something else brings no gift sooner and takes no hour away. Only once in each
// run may it lead the world on, and once back: so the first start may have been wrong, or the second. A
// difference of some hours brings nothing at all: the world draws near to the date little by little.
#pragma once
#include "platform/device_clock.h"

class CloudFile;

struct WorldTime {
    // What time it is when a start says this, perhaps with the network's word for it.
    static DateTime TimeAtStart(CloudFile& file, DateTime machine, const SteadyTime& steady = {},
                                bool isTold = false);
    // Whether the last of these starts has got its time.
    static bool HasTime(CloudFile& file);
    // The same for a game that was asleep until then, as the date says.
    static bool WakeAfterSleep(CloudFile& file, DateTime now, bool isTold);
    // See NetworkDate.
    static std::chrono::milliseconds UnconfirmedTime(CloudFile& file);
    // How far plays have led the world ahead of the machine.
    static std::chrono::milliseconds SkippedByPlays(CloudFile& file);
    // The world has come there without a new start.
    static void NoteTime(CloudFile& file, DateTime now);
    // So much time has passed at once, in a play.
    static void SkipTime(CloudFile& file, std::chrono::milliseconds time, DateTime now);
    // What the first clock said last, and the next one then. None when it was right, as far as anybody knows.
    struct Correction {
        DateTime wrong, right;
    };
    static std::optional<Correction> FirstClockCorrection(CloudFile& file);
};
