// A screen that goes or comes is work enough for one frame: it keeps the picture of the frame before it.
#pragma once

struct KeptPicture {
    static inline bool isAsked = false;  // for this frame
    // Before what it shows goes: it is seen until the next one has come, however long that takes.
    static void Take();
    static void Forget();
};
