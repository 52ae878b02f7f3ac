// The server that has sent the page says what time it is there, with each start that reaches it.
#include "platform/network_date.h"

#include <emscripten.h>

#include <cmath>

// Milliseconds; 0 for none.
EM_JS(double, TimeOfServer, (), { return Module.dateOfHost(); });

std::optional<DateTime> NetworkDate::Now() {
    const double time = TimeOfServer();
    return time > 0 ? std::optional(DateTime(std::chrono::milliseconds(std::llround(time)))) : std::nullopt;
}
