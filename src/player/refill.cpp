#include "player/refill.h"

#include "framework/time/time_manager.h"
#include "platform/network_date.h"

void Refill::Describe(Type<Refill>& t) {
    t.Field("come", &Refill::come);
    t.Field("looks", &Refill::looks);
    t.Field("told", &Refill::told);
    t.Field("early", &Refill::early);
    t.Field("wasTold", &Refill::wasTold);
}
void Refill::ClockReading::Describe(Type<ClockReading>& t) {
    t.Field("date", &ClockReading::date);
    t.Field("come", &ClockReading::come);
}

struct Refill::Clocks {
    int64_t device;       // what the device's clock shows
    int64_t network = 0;  // what the network tells; 0 for nothing

    Clocks() {
        const TimeManager& time = TimeManager::Instance();
        // Where the machine does not count the time, this is what its date showed, and what has passed since.
        const bool isCounted = !DeviceClock::SteadyNow().run.empty();
        device = time.NowInSeconds() - (isCounted ? 0 : time.deltaMillisecondsWithServer / 1000);
        if (time.IsSyncedTimeWithServer && (NetworkDate::isToldByWorld || NetworkDate::Now()))
            network = time.SeasonNowInSeconds();
    }
};

// One that comes with the day comes at midnight.
static int64_t Floor(int64_t date, int64_t interval) {
    return interval < TimeManager::kDay ? date : date - date % TimeManager::kDay;
}

void Refill::Begin(int64_t interval, int64_t ago, int64_t lastTold, int64_t comeSince) {
    *this = {};
    come = comeSince;
    const int64_t now = Clocks().device;
    looks = {{ago > 0 ? Floor(now, interval) - ago : now, come}};
    told.date = lastTold;
}

// The first one stays: it is all that is known until the network tells the date.
void Refill::Note(const ClockReading& look) {
    looks.resize(std::min<size_t>(looks.size(), 1));
    looks.push_back(look);
}

int64_t Refill::Passed(int64_t now, bool isTold, int64_t interval, int64_t filling) {
    const bool isDaily = interval >= TimeManager::kDay;
    auto ahead = [&](const ClockReading& look) { return Floor(look.date, interval) - Floor(now, interval); };
    auto since = [&](const ClockReading& look) { return -ahead(look) - (come - look.come) * interval; };
    const int64_t back = ahead(looks.back());
    while (!looks.empty() && ahead(looks.back()) > 0) looks.pop_back();
    const int64_t passed = looks.empty() ? 0 : since(looks.back());
    // It was reset, or ahead all along: he may have been away for long.
    const bool isReset = back >= TimeManager::kDay / 2 && (looks.empty() || !isDaily);
    if (isTold ? looks.empty() && told.date == 0 : isReset) return filling;
    // It may have been right before, and be behind now.
    if (!isTold) return back > 0 ? std::max<int64_t>(passed, 0) : passed;
    // The first clock may have been ahead by a day.
    if (told.date == 0) told = {looks.front().date - TimeManager::kDay, looks.front().come};
    // While he is away no more comes than fits, and that pays what came too early.
    const int64_t truly = std::min(since(told) + early * interval, filling) - early * interval;
    return wasTold || back > 0 || isDaily ? truly : std::min(passed, truly);
}

// Where a day brings one, a clock that shows the same day at another hour may have been put back by up to a
// day. So the next one comes then: once, until a day has passed without one.
static bool MayBeNextDay(int64_t movedOn) {
    constexpr int64_t kHour = 3600, kSlip = 600;
    return movedOn >= kHour || (movedOn < -kSlip && movedOn > -TimeManager::kDay);
}

Refill::Refilled Refill::TakeRefilled(int64_t interval, int full, int room) {
    const Clocks clocks;
    // Else the network was wrong then, or is now. By more than a day, it counts anew from here on.
    const bool isTold = clocks.network > 0 && clocks.network >= told.date;
    // The filling that was there when the time without a network began is one of the 30 days', too.
    const int64_t most = 30 * TimeManager::kDay / interval - full;
    const bool isOffline = clocks.network == 0;
    auto hasHadAll = [&] { return isOffline && (early > 2 * full || RefilledSinceToldDate() >= most); };
    constexpr int64_t kNever = -1;
    if (hasHadAll()) return {0, kNever};
    // A clock that is ahead now was so since the network last told the date.
    const int64_t late = clocks.network - clocks.device;
    for (ClockReading& look : looks)
        if (isTold && (told.date == 0 || (look.date > told.date && late < 0))) look.date += late;
    int64_t now = isTold ? clocks.network : clocks.device;
    const int64_t movedOn = now - looks.back().date;
    const bool isDaily = interval >= TimeManager::kDay;
    // A clock that is put right by some minutes has not been elsewhere.
    if (!isDaily && -movedOn < interval) now = std::max(now, looks.back().date);
    int64_t passed = Passed(now, isTold, interval, full * interval);
    const bool isAhead = isDaily && !isTold && room > 0 && passed == 0 && MayBeNextDay(movedOn);
    if (isAhead) passed = interval;
    const int64_t whole = passed / interval - (passed % interval < 0);
    const int kept = static_cast<int>(std::clamp<int64_t>(whole, 0, std::min(full, room)));
    come += kept;
    // What has begun of the next one is lost when one comes.
    const int64_t begun = whole > 0 ? 0 : passed - whole * interval;
    const int64_t owed = isAhead ? 1 : std::max<int64_t>(-whole, 0);
    wasTold = isTold;
    const ClockReading look{now - begun, come - owed};
    if (isTold)
        told = look, early = owed;
    else if (!isOffline && told.date - clocks.network > TimeManager::kDay)
        told = {clocks.network, come};
    Note(look);
    return {kept, hasHadAll() ? kNever : interval * (1 + owed) - begun};
}
