/*
 * Reads the system's clocks, unless a function has been put in the place of one: each reader asks
 * that first. After UseFrameClock both the date and the elapsed time follow the world's RealTime,
 * so they advance together.
 */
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
    // What cannot be read leaves month or day at 0, which ok() refuses, as it does "2027-02-30".
    std::sscanf(std::string(text).c_str(), "%4d-%2u-%2u", &y, &m, &d);
    const year_month_day date{year(y), month(m), day(d)};
    return date.ok() ? std::optional(sys_days(date)) : std::nullopt;
}

DateTime DeviceClock::MachineTime() {
    using namespace std::chrono;
    return utcNow ? utcNow() : time_point_cast<milliseconds>(system_clock::now());
}

double DeviceClock::Elapsed() {
    const double passed = std::chrono::duration<double>(skipped).count();
    if (elapsed) return elapsed() + passed;
    timespec time{};
    // A browser has only the second, which rests while the phone sleeps: CloudWorld tells for how long. The
    // date does not, or whoever turns it would make time pass.
    if (clock_gettime(CLOCK_BOOTTIME, &time) != 0) clock_gettime(CLOCK_MONOTONIC, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9 + passed;
}

static std::string RunOfMachine() {
    std::string name;
    // Without that file the name stays empty, and Since then answers none.
    std::getline(std::ifstream("/proc/sys/kernel/random/boot_id"), name);
    return name;
}

SteadyTime DeviceClock::SteadyNow() {
    static const std::string machine = RunOfMachine();
    // A replaced clock goes by the name in `run`, so that Since does not subtract its time from
    // one of the machine's.
    return {elapsed || utcNow ? run : machine, std::chrono::milliseconds(std::llround(Elapsed() * 1000))};
}

std::chrono::seconds DeviceClock::UtcOffset() {
    if (utcOffset) return std::chrono::seconds(utcOffset());
    // The offset depends on the date, as with summer time, so the corrected one is asked.
    std::time_t time = std::chrono::system_clock::to_time_t(Now());
    std::tm local{};
    localtime_r(&time, &local);
    return std::chrono::seconds(local.tm_gmtoff);
}

void DeviceClock::UseFrameClock(DateTime start) {
    elapsed = [] { return World::Instance().RealTime(); };
    utcNow = [start] {
        return start + std::chrono::milliseconds(std::llround(World::Instance().RealTime() * 1000));
    };
    utcOffset = [] { return 0; };
}
