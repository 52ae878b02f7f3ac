// The world's time is the machine's, whose clock may be years off for a start: its battery was empty, or
// somebody has mistyped a date. Whoever believed that would end the week of every player. So the cloud's file
// notes what time it was, and a clock that is far from it counts only when it still is a night later. Until
// then the world goes on from where it was.
//
// A clock that is only days or months ahead looks like somebody who has been away, and he has to find the new
// week at once. So the seasons that it ends are kept as they were. When a start soon afterwards says a time
// from before, the leap was wrong, or all of several: they go on as if it had never been.
//
// Two things look the same from here. Who has really stayed away for half a year finds the world of his last
// visit once more, for that day. And a clock that stays wrong overnight is believed, until another night has
// passed with the right one.
#pragma once
#include "platform/device_clock.h"

class CloudFile;

struct WorldTime {
    // What time it is when the machine's clock says this.
    static DateTime At(CloudFile& file, DateTime machine);
    static void Note(CloudFile& file, DateTime now);
};
