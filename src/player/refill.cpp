#include "player/refill.h"

#include "framework/time/time_manager.h"
#include "platform/network_date.h"

void Refill::Describe(Type<Refill>& t) {
    t.Field("come", &Refill::come);
    t.Field("looks", &Refill::looks);
    t.Field("told", &Refill::told);
    t.Field("early", &Refill::early);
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
        if (time.IsSyncedTimeWithServer && NetworkDate::IsTold()) network = time.SeasonNowInSeconds();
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

// The first one stays: it is what a clock counts from that has gone back.
void Refill::Note(const ClockReading& look) { looks = {looks.front(), look}; }

int64_t Refill::Passed(int64_t now, bool isTold, int64_t interval, int64_t filling) {
    const bool isDaily = interval >= TimeManager::kDay;
    auto ahead = [&](const ClockReading& look) { return Floor(look.date, interval) - Floor(now, interval); };
    auto since = [&](const ClockReading& look) { return -ahead(look) - (come - look.come) * interval; };
    const int64_t back = ahead(looks.back());
    int64_t passed = since(looks.back());
    if (back > 0) {
        // It was reset, or ahead all along, and he may have been away for long. But a day may be one that he
        // has had: so is yesterday, and any that the network has told.
        const bool isNew =
            !isDaily || ahead(looks.front()) > 0 || (told.date == 0 && back > TimeManager::kDay);
        passed =
            back >= TimeManager::kDay / 2 && isNew ? filling : std::max<int64_t>(since(looks.front()), 0);
    }
    if (!isTold || told.date == 0) return passed;
    if (isDaily) return std::min(since(told), filling);
    // While he is away no more energy comes than fits, and that pays what came too early.
    return std::min({passed, since(told), filling - early * interval});
}

Refill::Refilled Refill::TakeRefilled(int64_t interval, int full, int room) {
    const Clocks clocks;
    const bool isDaily = interval >= TimeManager::kDay, isOffline = clocks.network == 0;
    // The network was wrong then, or is now. By more than a day, it is as if it had told nothing before.
    if (!isOffline && told.date - clocks.network > TimeManager::kDay) told = {};
    const bool isTold = !isOffline && clocks.network >= told.date;
    // The filling that was there when the time without a network began is one of the 30 days', too.
    const int64_t most = 30 * TimeManager::kDay / interval - full;
    auto hasHadAll = [&] { return isOffline && (early > 2 * full || RefilledSinceToldDate() >= most); };
    constexpr int64_t kNever = -1;
    if (hasHadAll()) return {0, kNever};
    // A clock that is ahead now was so since the network last told the date.
    if (isTold && looks.back().date > told.date)
        looks.back().date += std::min<int64_t>(clocks.network - clocks.device, 0);
    // Nobody knows how wrong it was before the network has told any: what has come by then is his, and the
    // last day may have been another one.
    if (isTold && told.date == 0) looks = {{looks.back().date - (isDaily ? interval : 0), come}};
    const int64_t before = looks.back().date;
    int64_t now = isTold ? clocks.network : clocks.device;
    // A clock that is put right by some minutes has not been elsewhere.
    if (!isDaily && before - now < interval) now = std::max(now, before);
    int64_t passed = Passed(now, isTold, interval, full * interval);
    // What has come early without a network is lent, and not waited for: each day brings one all the same,
    // with a network, too.
    const bool wasLent = isDaily && come - looks.back().come > early;
    const bool isNextDay = Floor(now, interval) > Floor(before, interval);
    // An hour that comes again is the next day's, as the clock was put back. A later one of the same day may
    // be, too: then one comes once, until a day has passed without one.
    constexpr int64_t kHour = 3600, kSlip = 600;
    const bool isSetBack = !isTold && now < before - kSlip && now > before - TimeManager::kDay;
    const bool mayBeNextDay = isNextDay ? wasLent || !isTold : !isTold && now >= before + kHour;
    const bool isAhead = isDaily && room > 0 && (isSetBack || (passed == 0 && mayBeNextDay));
    if (isAhead) passed = interval;
    const int64_t whole = passed / interval - (passed % interval < 0);
    const int kept = static_cast<int>(std::clamp<int64_t>(whole, 0, std::min(full, room)));
    come += kept;
    // What has begun of the next one is lost when one comes.
    const int64_t begun = whole > 0 ? 0 : passed - whole * interval;
    const int64_t owed = isAhead ? 1 : std::max<int64_t>(-whole, 0);
    const ClockReading look{now - begun, come - owed};
    const bool isLent = owed > 0 && (wasLent || isAhead);
    if (isTold) told = look, early = owed - isLent;
    Note(look);
    if (hasHadAll()) return {kept, kNever};
    // Without a network the next day brings one though one is owed.
    const bool isWaived = isLent || (isDaily && !isTold && owed > 0);
    return {kept, interval * (1 + owed - isWaived) - begun - (now - Floor(now, interval))};
}
