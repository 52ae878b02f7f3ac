// What a play can do to the world around the game:
//
//     later 26 h            the world's clock moves on (m, h, d), as if the game had been in the background
//     set date 2027-10-25   the world's; the time of day stays
//     set clock +26h        how far the device's clock is wrong
//     set network on|off
#include <cstdio>

#include "engine/core/app.h"
#include "engine/core/strings.h"
#include "engine/play/play.h"
#include "platform/local/local_world.h"

// "26 h", "+26h", "-1.5 d"
static std::optional<std::chrono::milliseconds> ReadSpan(const Play::Words& words) {
    std::string text;
    for (std::string_view word : words) text += word;
    if (text.starts_with('+')) text.erase(0, 1);
    const size_t unit = text.empty() ? text.npos : std::string_view("mhd").find(text.back());
    double number = 0;
    if (unit == text.npos || !ParseNumber(text.substr(0, text.size() - 1), number)) return std::nullopt;
    constexpr double kMilliseconds[] = {60e3, 3600e3, 86400e3};
    return std::chrono::milliseconds(std::llround(number * kMilliseconds[unit]));
}

PLAY_STEP(later) {
    auto span = ReadSpan(words);
    if (!span || span->count() < 0) return "needs a number and m, h or d";
    App::SetInBackground(true);
    LocalWorld::Pass(*span);
    App::SetInBackground(false);
    return "";
}

PLAY_SWITCH(date) {
    using namespace std::chrono;
    int y = 0;
    unsigned m = 0, d = 0;
    std::sscanf(std::string(words[0]).c_str(), "%4d-%2u-%2u", &y, &m, &d);
    const year_month_day date{year(y), month(m), day(d)};
    if (!date.ok()) return "needs a day such as 2027-10-25";
    LocalWorld::Pass(sys_days(date) - floor<days>(LocalWorld::Now()));
    return "";
}

PLAY_SWITCH(clock) {
    auto span = ReadSpan(words);
    if (!span) return "needs a distance such as +26h or -2d";
    DeviceClock::turned = *span;
    return "";
}

PLAY_SWITCH(network) {
    if (words[0] != "on" && words[0] != "off") return "is on or off";
    LocalWorld::hasNetwork = words[0] == "on";
    return "";
}
