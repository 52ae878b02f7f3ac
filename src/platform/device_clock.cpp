#include "platform/device_clock.h"

#include <cmath>
#include <ctime>

#include "engine/scene/world.h"

DateTime DeviceClock::Unturned() {
    using namespace std::chrono;
    return utcNow ? utcNow() : time_point_cast<milliseconds>(system_clock::now());
}

double DeviceClock::Elapsed() {
    const double skipped = std::chrono::duration<double>(passed).count();
    if (elapsed) return elapsed() + skipped;
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9 + skipped;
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
