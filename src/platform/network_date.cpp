// Who keeps the machine's date by the network tells the system so; whoever turns it by hand takes that back.
#include "platform/network_date.h"

#include <sys/timex.h>

std::optional<DateTime> NetworkDate::Now() {
    if (told || DeviceClock::utcNow) return told ? std::optional(told()) : std::nullopt;
    constexpr long kUnknown = 16'000'000;  // microseconds by which it may be wrong, where nobody knows
    timex state{};
    const bool isKept = adjtimex(&state) >= 0 && state.maxerror < kUnknown;
    return isKept ? std::optional(DeviceClock::MachineTime()) : std::nullopt;
}
