#include "platform/device_clock.h"

#include <cmath>
#include <cstdio>
#include <ctime>
#include <fstream>

#include "engine/scene/world.h"

std::optional<std::chrono::sys_days> ReadDay(std::string_view text) {
    using namespace std::chrono;
    int y = 0;
    unsigned m = 0, d = 0;
    std::sscanf(std::string(text).c_str(), "%4d-%2u-%2u", &y, &m, &d);
    const year_month_day date{year(y), month(m), day(d)};
    return date.ok() ? std::optional(sys_days(date)) : std::nullopt;
}

DateTime DeviceClock::Unturned() {
    using namespace std::chrono;
    return utcNow ? utcNow() : time_point_cast<milliseconds>(system_clock::now());
}

static double Read(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

#ifdef __EMSCRIPTEN__
// A browser's steady clock stands still while the phone sleeps. By how much shows in the date.
static double SinceStart() {
    static double behind = Read(CLOCK_REALTIME) - Read(CLOCK_MONOTONIC), slept = 0;
    const double steady = Read(CLOCK_MONOTONIC), gap = Read(CLOCK_REALTIME) - steady - behind;
    behind += gap;
    if (gap > 2) slept += gap;
    return steady + slept;
}
#else
static double SinceStart() { return Read(CLOCK_BOOTTIME); }
#endif

double DeviceClock::Elapsed() {
    return (elapsed ? elapsed() : SinceStart()) + std::chrono::duration<double>(passed).count();
}

static std::string RunOfMachine() {
    std::string name;
    std::getline(std::ifstream("/proc/sys/kernel/random/boot_id"), name);
    return name;
}

SteadyTime DeviceClock::Steady() {
    static const std::string machine = RunOfMachine();
    return {elapsed || utcNow ? run : machine, std::chrono::milliseconds(std::llround(Elapsed() * 1000))};
}

std::chrono::seconds DeviceClock::Zone() {
    if (zone) return std::chrono::seconds(zone());
    std::time_t time = std::chrono::system_clock::to_time_t(Now());
    std::tm local{};
    localtime_r(&time, &local);
    return std::chrono::seconds(local.tm_gmtoff);
}

void DeviceClock::FollowFrames(DateTime start) {
    elapsed = [] { return Scene().RealTime(); };
    utcNow = [start] { return start + std::chrono::milliseconds(std::llround(Scene().RealTime() * 1000)); };
    zone = [] { return 0; };
}
