#include "platform/local/world_time.h"

#include <nlohmann/json.hpp>

#include "platform/local/cloud_file.h"
#include "platform/local/server/past_seasons.h"

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::hours kNight(12), kDay(24), kLongestAbsence(183 * 24);
constexpr std::chrono::hours kLittle(18);  // half a day mistaken, or a flight over many time zones

// What the file knows of its time.
struct Moment {
    const char* path;

    std::optional<DateTime> Read(CloudFile& file) const {
        const Json time = file.Read({path});
        if (!time.is_number()) return std::nullopt;
        return DateTime(std::chrono::milliseconds(time.get<int64_t>()));
    }
    void Write(CloudFile& file, DateTime time) const { file.Write(path, time.time_since_epoch().count()); }
};
constexpr Moment kKnown{"server/time"};
constexpr Moment kSure{"server/sure-time"};  // the last time at which the clock was surely right
constexpr Moment kLeapt{"server/leapt-to"};  // where it has gone from there, forwards or back
constexpr Moment kDoubted{"server/doubted-since"};
constexpr Moment kLastWrong{"server/last-wrong-time"};

// Two for each season: while it is live, and the pause behind it.
int PeriodOf(DateTime time) {
    const SeasonTime season = SeasonTime::At(time);
    return season.season * 2 + !season.IsLive();
}

// The run of the machine in which the world was last begun, and what its steady clock has told since.
struct Run {
    static constexpr const char* kPath = "server/run";
    std::string name;
    DateTime world;                              // its time at that clock's zero
    std::chrono::milliseconds looked{};          // when the date was last looked at, by that clock
    bool hasLeapt = false, hasReturned = false;  // the date has led the world on once, and back once

    static Run Read(CloudFile& file) {
        const Json run = file.Read({kPath});
        if (!run.is_object()) return {};
        auto time = [&run](const char* key) { return std::chrono::milliseconds(run.value(key, int64_t{0})); };
        return {run.value("name", ""), DateTime(time("world")), time("looked"), run.value("leapt", false),
                run.value("returned", false)};
    }
    void Write(CloudFile& file) const {
        file.Write(kPath, {{"name", name},
                           {"world", world.time_since_epoch().count()},
                           {"looked", looked.count()},
                           {"leapt", hasLeapt},
                           {"returned", hasReturned}});
    }
};

// A little wrong is put right, by a tenth of the time that has passed meanwhile.
DateTime DrawNear(DateTime counted, DateTime machine, std::chrono::milliseconds passed) {
    const std::chrono::milliseconds wrong = machine - counted, most = std::max(passed / 10, 0ms);
    return std::chrono::abs(wrong) > kLittle ? counted : counted + std::clamp(wrong, -most, most);
}

// What the date alone tells; none when it is doubted.
std::optional<DateTime> Believe(CloudFile& file, DateTime machine) {
    if (!kKnown.Read(file)) kLeapt.Write(file, machine);
    const DateTime known = kKnown.Read(file).value_or(machine);
    const DateTime leapt = kLeapt.Read(file).value_or(DateTime());
    const bool hasGoneOn = known >= leapt + kNight, isBack = machine < known;
    const bool isFirst = !hasGoneOn && (!kSure.Read(file) || (isBack && kLastWrong.Read(file)));
    const DateTime sure = hasGoneOn ? known : kSure.Read(file).value_or(known);
    const std::optional<DateTime> doubted = kDoubted.Read(file);
    const bool isAsBefore = doubted && machine > *doubted - kDay && machine < *doubted + kLongestAbsence;
    const bool hasLasted = isAsBefore && machine >= *doubted + kNight;
    const bool isLater = machine > sure - kDay && PeriodOf(machine) >= PeriodOf(sure);
    if (!hasLasted && !(isLater && (isFirst || machine < known + kLongestAbsence))) {
        if (!isAsBefore) kDoubted.Write(file, machine);
        return std::nullopt;
    }
    if (std::chrono::abs(machine - known) > kDay) {
        file.Write(kLastWrong.path, {});
        if (isFirst) kLastWrong.Write(file, known);
        if (!isFirst || !isBack) kSure.Write(file, std::min(sure, machine));
        // The right clock may have been doubted for a night, while the wrong one stood.
        kLeapt.Write(file, hasLasted ? *doubted : machine);
    }
    file.Write(kDoubted.path, {});
    return machine;
}

}  // namespace

DateTime WorldTime::At(CloudFile& file, DateTime machine, const SteadyTime& steady) {
    DateTime now = machine;
    file.Transaction([&] {
        const Run last = Run::Read(file);
        const bool isSameRun = !steady.run.empty() && last.name == steady.run;
        Run run = isSameRun ? last : Run{.name = steady.run};
        const DateTime counted = isSameRun ? run.world + steady.time : kKnown.Read(file).value_or(machine);
        const bool isAhead = machine > counted + kLittle, isBehind = machine < counted - kLittle;
        const bool isHeard = isAhead ? !run.hasLeapt : isBehind && !run.hasReturned;
        now = isSameRun && !isHeard ? DrawNear(counted, machine, steady.time - run.looked)
                                    : Believe(file, machine).value_or(counted);
        run.hasLeapt |= now > counted + kLittle;
        run.hasReturned |= isSameRun && now < counted - kLittle;
        run.world = now - steady.time;
        run.looked = steady.time;
        run.Write(file);
        Note(file, now);
    });
    return now;
}

void WorldTime::Note(CloudFile& file, DateTime now) {
    if (SeasonTime::IsBeforeAll(now)) return;
    const int left = PeriodOf(kKnown.Read(file).value_or(now)), begun = PeriodOf(now);
    const bool wasLive = left % 2 == 0;
    if (begun != left && wasLive) PastSeasons::Keep(file, left / 2);
    if (begun < left) PastSeasons::Restore(file, begun / 2);
    kKnown.Write(file, now);
}

std::optional<WorldTime::Correction> WorldTime::OfFirstClock(CloudFile& file) {
    const std::optional<DateTime> wrong = kLastWrong.Read(file), right = kLeapt.Read(file);
    return wrong && right ? std::optional(Correction{*wrong, *right}) : std::nullopt;
}
