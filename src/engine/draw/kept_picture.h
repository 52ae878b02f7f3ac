// A screen that goes or comes is work enough for one frame: it keeps the picture of the frame before it.
#pragma once

struct KeptPicture {
    static inline bool isAsked = false;  // for this frame
};
