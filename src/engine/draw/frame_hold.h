// A screen that goes or comes is work enough for one frame: it keeps the picture of the frame before it.
#pragma once

struct FrameHold {
    static inline bool isAsked = false;  // for this frame
    // What has changed shows when all of it is there, however long that takes. Else the player goes on with
    // what has come within ten seconds.
    static inline bool isPatient = false;
};
