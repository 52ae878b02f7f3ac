// When the game began with this frame. What it has done since then leaves less time for what can wait.
#pragma once
#include <cstdint>

struct FrameStart {
    static inline uint64_t at = 0;  // by SDL's counter; 0 where nobody notes it
};
