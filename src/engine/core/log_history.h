// The last lines of the log, for a device whose standard error nobody sees.
#pragma once
#include <deque>
#include <string>

#include "engine/core/log.h"

struct LogHistory {
    static constexpr size_t kLength = 200;
    struct Line {
        Log::Level level;
        std::string text;
    };
    // The oldest first.
    static std::deque<Line>& Lines();
};
