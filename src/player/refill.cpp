#include "player/refill.h"

#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"

// It goes with the game, but a backup does not need it: the looks are those of this device's clock.
Refill::Refill(std::string_view what) : key("past.refill." + std::string(what)) {
    const Json kept = JsonTree::TryParse(Preferences::Instance().GetText(key));
    if (!kept.is_object()) return;
    since = kept.value("since", int64_t{0}), comeSince = kept.value("come", int64_t{0});
    for (const Json& look : kept.value("looks", Json::array())) looks.push_back({look[0], look[1]});
}

void Refill::BeginAt(int64_t date, int64_t lastTold, int64_t comeUntilNow) {
    since = lastTold, comeSince = comeUntilNow;
    looks = {{date, 0}};
    Keep();
}

void Refill::Keep() const {
    Json kept = {{"since", since}, {"come", comeSince}};
    for (const Look& look : looks) kept["looks"].push_back({look.date, look.come});
    Preferences::Instance().SetText(key, JsonTree::Print(kept));
}

struct Refill::Clock {
    int64_t shown;
    std::optional<int64_t> told;

    explicit Clock(int64_t interval) {
        const TimeManager& clock = TimeManager::Instance();
        const bool isTold = clock.IsSyncedTimeWithServer && NetworkDate::Now();
        shown = isTold ? TimeManager::ToSeconds(DeviceClock::Now()) : clock.NowInSeconds();
        if (isTold) told = clock.SeasonNowInSeconds();
        if (interval < TimeManager::kDay) return;
        shown -= shown % TimeManager::kDay;
        if (told) *told -= *told % TimeManager::kDay;
    }
};

bool Refill::WasAhead(size_t look, int64_t shown, int64_t filling) const {
    const int64_t date = looks[look].date;
    int64_t lowest = date, come = 0;
    for (size_t later = look + 1; later < looks.size(); ++later) {
        lowest = std::min(lowest, looks[later].date);
        if (looks[later].date < date) come += looks[later].come;
        if (lowest < date && looks[later].date - lowest >= filling) return true;
    }
    // It had been there before, and time has passed there.
    return lowest < date && come > 0 && shown - lowest >= filling &&
           std::any_of(looks.begin(), looks.begin() + static_cast<std::ptrdiff_t>(look),
                       [lowest](const Look& before) { return before.date <= lowest; });
}

int64_t Refill::ComeTooEarly() const {
    int64_t come = 0;
    for (size_t i = looks.size(); i-- > 0; come += looks[i].come)
        if (looks[i].date == since) return comeSince - come;
    return 0;
}

std::optional<int64_t> Refill::PassedBy(const Clock& now, int64_t filling, int64_t interval) const {
    if (now.told && since > 0 && *now.told >= since) {
        const int64_t passed = *now.told - since - comeSince * interval, last = looks.back().date;
        const bool wasWithoutNetwork = last != since && last <= now.shown;
        return wasWithoutNetwork ? std::min(passed, now.shown - last) : passed;
    }
    std::optional<int64_t> passed;
    int64_t come = 0;
    for (size_t i = looks.size(); i-- > 0; come += looks[i].come)
        if (looks[i].date <= now.shown && !WasAhead(i, now.shown, filling))
            passed = std::min(passed.value_or(filling), now.shown - looks[i].date - come * interval);
    return passed;
}

int Refill::Take(int64_t interval, int full, int room) {
    Clock now(interval);
    // A clock that is put right by some seconds has not been elsewhere.
    const int64_t last = looks.back().date;
    if (!now.told && last - now.shown < interval) now.shown = std::max(now.shown, last);
    const int64_t filling = full * interval, early = ComeTooEarly();
    if (!now.told && early > full) {
        wait = early * interval;
        return 0;
    }
    const std::optional<int64_t> found = PassedBy(now, filling, interval);
    const int64_t passed = std::min(found.value_or(0), filling);
    const auto come = static_cast<int>(std::max<int64_t>(passed / interval, 0));
    const int kept = std::min(come, room);
    const bool isTooMuch = !now.told && passed < -filling;
    wait = interval - (come > 0 ? 0 : isTooMuch ? -filling : passed);
    const bool hasGoneBack = now.shown < looks.back().date && !now.told;
    const bool wasWithoutNetwork = now.told && looks.back().date != since;
    if (come == 0 && found && !isTooMuch && !hasGoneBack && !wasWithoutNetwork) return 0;

    looks.push_back({now.shown, kept});
    comeSince += kept;
    if (isTooMuch) looks = {{now.shown, 0}, {now.shown, full}};
    if (now.told) {
        since = *now.told;
        comeSince = std::max<int64_t>(-passed / interval, 0);
        if (now.shown != since) looks.push_back({since, 0});
    }
    constexpr size_t kKept = 20;
    if (looks.size() > kKept) looks.erase(looks.begin(), looks.end() - kKept);
    Keep();
    return kept;
}
