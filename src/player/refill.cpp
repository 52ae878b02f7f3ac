#include "player/refill.h"

#include "framework/time/time_manager.h"
#include "platform/network_date.h"

void Refill::Describe(Type<Refill>& t) {
    t.Field("come", &Refill::come);
    t.Field("looks", &Refill::looks);
    t.Field("told", &Refill::told);
    t.Field("early", &Refill::early);
    t.Field("wasTold", &Refill::wasTold);
    t.Field("ahead", &Refill::ahead);
}
void Refill::Look::Describe(Type<Look>& t) {
    t.Field("date", &Look::date);
    t.Field("come", &Look::come);
}

struct Refill::Clocks {
    int64_t device;        // what the device's clock shows
    int64_t network = 0;   // what the network tells; 0 for nothing
    int64_t ahead = 0;     // of the network
    bool areNear = false;  // a wrong time zone or a turned hour, and no wrong date

    Clocks() {
        const TimeManager& time = TimeManager::Instance();
        // Where the machine does not count the time, this is what its date showed, and what has passed since.
        const bool isCounted = !DeviceClock::Steady().run.empty();
        device = time.NowInSeconds() - (isCounted ? 0 : time.deltaMillisecondsWithServer / 1000);
        if (!time.IsSyncedTimeWithServer || !(NetworkDate::isToldByWorld || NetworkDate::Now())) return;
        network = time.SeasonNowInSeconds();
        ahead = device - network;
        areNear = std::abs(ahead) < TimeManager::kDay;
    }
};

static int64_t Floor(int64_t date, int64_t interval) {
    return interval < TimeManager::kDay ? date : date - date % TimeManager::kDay;
}

void Refill::Begin(int64_t interval, int64_t ago, int64_t lastTold, int64_t comeSince) {
    *this = {};
    come = comeSince;
    looks = {{Floor(Clocks().device, interval) - ago, come}};
    told.date = lastTold;
}

void Refill::Note(const Look& look) {
    while (!looks.empty() && looks.back().date >= look.date) looks.pop_back();
    looks.push_back(look);
    constexpr size_t kKept = 20;
    if (looks.size() > kKept) looks.erase(looks.begin());
}

int64_t Refill::Passed(const Clocks& now, int64_t interval, int64_t filling) {
    auto since = [&](const Look& look, int64_t date) {
        return date - look.date - (come - look.come) * interval;
    };
    const bool hasGoneBack = looks.back().date > now.device;
    while (!looks.empty() && looks.back().date > now.device) looks.pop_back();
    const int64_t passed = looks.empty() ? 0 : since(looks.back(), now.device);
    // It may have been right before, and be behind now.
    if (now.network == 0) return hasGoneBack ? std::max<int64_t>(passed, 0) : passed;
    if (told.date == 0 && !looks.empty()) {
        // Who has set the wrong time zone has had it all along. Else the first look that is known may have
        // been right.
        if (!hasGoneBack && now.areNear)
            told = {looks.back().date + now.network - now.device, looks.back().come};
        else if (looks.front().date <= now.network)
            told = looks.front();
    }
    // While he is away no more comes than fits, and that pays what came too early.
    const int64_t truly = std::min(since(told, now.network) + early * interval, filling) - early * interval;
    return wasTold || hasGoneBack ? truly : std::min(passed, truly);
}

Refill::Taken Refill::Take(int64_t interval, int full, int room) {
    Clocks now;
    if (now.network < told.date) now.network = 0;  // the network was wrong then, or is now
    if (now.network == 0 && early > 2 * full) return {0, early * interval};
    now.device = Floor(now.device - ahead, interval), now.network = Floor(now.network, interval);
    // A clock that is put right by some minutes has not been elsewhere.
    if (looks.back().date - now.device < interval) now.device = std::max(now.device, looks.back().date);
    const int64_t passed = Passed(now, interval, full * interval);
    const int64_t whole = passed / interval - (passed % interval < 0);
    const int kept = static_cast<int>(std::clamp<int64_t>(whole, 0, std::min(full, room)));
    come += kept;
    // What has begun of the next one is lost when one comes.
    const int64_t begun = whole > 0 ? 0 : passed - whole * interval, owed = std::max<int64_t>(-whole, 0);
    wasTold = now.network > 0;
    if (wasTold) told = {now.network - begun, come - owed}, early = owed;
    if (wasTold && now.areNear) ahead = now.ahead, now.device = now.network;
    Note({now.device - begun, come - owed});
    return {kept, interval * (1 + owed) - begun};
}
