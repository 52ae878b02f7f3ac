#include "player/refill.h"

#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"

// It goes with the game, but a backup does not need it: the looks are those of this device's clock.
Refill::Refill(std::string_view what, int64_t interval)
    : key("past.refill." + std::string(what)), interval(interval) {
    const TimeManager& time = TimeManager::Instance();
    // Where the machine does not count the time, this is what its date showed, and what has passed since.
    const bool isCounted = !DeviceClock::Steady().run.empty();
    const std::chrono::milliseconds ahead(isCounted ? 0 : time.deltaMillisecondsWithServer);
    clock = TimeManager::ToSeconds(time.Now() - ahead);
    if (time.IsSyncedTimeWithServer && (NetworkDate::isToldByWorld || NetworkDate::Now()))
        date = time.SeasonNowInSeconds();
    if (interval >= TimeManager::kDay) clock -= clock % TimeManager::kDay, date -= date % TimeManager::kDay;

    const Json kept = JsonTree::TryParse(Preferences::Instance().GetText(key));
    if (!kept.is_object()) return;
    for (const Json& look : kept.value("looks", Json::array()))
        Note({look[0], come += look[1].get<int64_t>()});
    come += kept.value("owed", int64_t{0});
    early = kept.value("early", int64_t{0});
    wasTold = kept.value("told", false);
    told = {kept.value("since", int64_t{0}), come - kept.value("come", int64_t{0})};
}

void Refill::Keep() const {
    Json kept = {{"since", Since()},
                 {"come", ComeSince()},
                 {"early", early},
                 {"owed", come - looks.back().come},
                 {"told", wasTold}};
    int64_t before = looks.front().come;
    for (const Look& look : looks)
        kept["looks"].push_back({look.date, look.come - std::exchange(before, look.come)});
    Preferences::Instance().SetText(key, JsonTree::Print(kept));
}

void Refill::Begin(int64_t ago, int64_t lastTold, int64_t comeUntilNow) {
    looks = {{clock - ago, come}};
    told = {lastTold, come - comeUntilNow};
    Keep();
}

void Refill::Note(const Look& look) {
    while (!looks.empty() && looks.back().date >= look.date) looks.pop_back();
    looks.push_back(look);
    constexpr size_t kKept = 20;
    if (looks.size() > kKept) looks.erase(looks.begin());
}

int64_t Refill::Passed(int64_t filling) {
    // A clock that is put right by some minutes has not been elsewhere.
    if (looks.back().date - clock < interval) clock = std::max(clock, looks.back().date);
    const bool hasGoneBack = looks.back().date > clock;
    while (!looks.empty() && looks.back().date > clock) looks.pop_back();
    const int64_t passed = looks.empty() ? 0 : PassedSince(looks.back(), clock);
    // It may have been right before, and be behind now.
    if (date == 0) return hasGoneBack ? std::max<int64_t>(passed, 0) : passed;
    // Told for the first time: the first look that is known may have been right.
    const bool isFirst = told.date == 0 && !looks.empty() && looks.front().date <= date;
    const int64_t since = PassedSince(isFirst ? looks.front() : told, date);
    // While he is away no more comes than fits, and that pays what came too early.
    const int64_t truly = std::min(since + early * interval, filling) - early * interval;
    return wasTold || hasGoneBack ? truly : std::min(passed, truly);
}

int Refill::Take(int full, int room) {
    if (date < told.date) date = 0;  // the network was wrong then, or is now
    if (date == 0 && early > full) {
        wait = early * interval;
        return 0;
    }
    const int64_t passed = Passed(full * interval);
    const int64_t whole = passed / interval - (passed % interval < 0);
    const int kept = static_cast<int>(std::clamp<int64_t>(whole, 0, std::min(full, room)));
    come += kept;
    // What has begun of the next one is lost when one comes.
    const int64_t begun = whole > 0 ? 0 : passed - whole * interval, owed = std::max<int64_t>(-whole, 0);
    wait = interval * (1 + owed) - begun;
    Note({clock - begun, come - owed});
    wasTold = date > 0;
    if (wasTold) told = {date - begun, come - owed}, early = owed;
    Keep();
    return kept;
}
