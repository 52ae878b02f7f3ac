#include "platform/local/world_time.h"

#include <nlohmann/json.hpp>

#include "platform/local/cloud_file.h"
#include "platform/local/server/past_seasons.h"

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::hours kNight(12), kDay(24), kLongestAbsence(183 * 24);
constexpr std::chrono::hours kLittle(18);  // half a day mistaken, or a flight over many time zones
constexpr std::chrono::hours kSlip(1);     // of a clock that is put right
constexpr std::chrono::hours kAhead(3 * 24), kMonth(30 * 24);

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
constexpr Moment kSeason{"server/season-time"};  // the same without what is only claimed
constexpr Moment kSure{"server/sure-time"};      // the last time at which the clock was surely right
constexpr Moment kLeapt{"server/leapt-to"};      // where it has gone from there, forwards or back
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

// What the world has given and what has surely passed, since one was as much as the other.
struct Given {
    static constexpr const char* kPath = "server/given";
    std::chrono::milliseconds given{}, passed{};
    DateTime since, last;                 // when that was, and until when time has been given
    DateTime day, sure, reached;          // the player's own; as far as it has surely come; his latest
    std::chrono::milliseconds claimed{};  // see NetworkDate
    std::chrono::milliseconds error{};    // by which the clock is ahead of his day
    bool isGiven = true;

    static Given Read(CloudFile& file, DateTime now) {
        const Json kept = file.Read({kPath});
        if (!kept.is_object()) return {.since = now, .last = now, .day = now, .sure = now, .reached = now};
        auto time = [&kept](const char* key) {
            return std::chrono::milliseconds(kept.value(key, int64_t{0}));
        };
        return {.given = time("given"),
                .passed = time("passed"),
                .since = DateTime(time("since")),
                .last = DateTime(time("last")),
                .day = DateTime(time(kept.contains("day") ? "day" : "reached")),
                .sure = DateTime(time("sure")),
                .reached = DateTime(time("reached")),
                .claimed = time("claimed"),
                .error = time("error"),
                .isGiven = kept.value("isGiven", true)};
    }
    void Write(CloudFile& file) const {
        file.Write(kPath, {{"given", given.count()},
                           {"passed", passed.count()},
                           {"since", since.time_since_epoch().count()},
                           {"last", last.time_since_epoch().count()},
                           {"day", day.time_since_epoch().count()},
                           {"sure", sure.time_since_epoch().count()},
                           {"reached", reached.time_since_epoch().count()},
                           {"claimed", claimed.count()},
                           {"error", error.count()},
                           {"isGiven", isGiven}});
    }

    // What the clock says then, if it has not been turned.
    DateTime DateAt(DateTime now) const { return now - claimed + error; }

    // The clock says `date`, and the world is in `now`. `counted` has passed since the last start, as far as
    // anybody knows; while the machine runs on, also when the game was closed.
    void Give(DateTime now, DateTime date, std::chrono::milliseconds counted, bool isTold,
              bool isSameRun = false) {
        using std::chrono::days, std::chrono::floor;
        const DateTime had = reached;
        passed += counted;
        sure += counted;
        if (isGiven) day += counted;
        reached = std::max({reached, day, sure});
        if (isTold) {
            since = std::min(since, now - passed);
            passed = now - since;
            sure = reached = now;
        }
        // However long somebody was away, he finds what a day brings. The way back to the right date is free,
        // and that date is open even to whoever has had too many.
        const DateTime next = isTold ? now : DayOf(date, isSameRun ? had : reached);
        const auto more = isTold && now < last ? 0ms : std::min(std::chrono::abs(now - last), counted + kDay);
        const bool isLeft =
            given + more <= passed + kAhead && floor<days>(next) <= floor<days>(sure) + kAhead;
        isGiven = isLeft || isTold;
        if (isGiven) day = next, error = isTold ? 0ms : date - day;
        reached = std::max(reached, day);
        claimed = now - day;
        if (!isLeft) return;
        given += more;
        last = now;
        if (passed >= std::min(given, {kMonth})) given = passed = 0ms, since = now;
    }

    // By a date that nobody vouches for. The clock is as wrong as it was, or right. When it can be neither,
    // as it shows what has surely passed, it is the day after the last one that he has `had`.
    DateTime DayOf(DateTime date, DateTime had) const {
        using std::chrono::days, std::chrono::floor;
        const std::chrono::sys_days tomorrow = floor<days>(had) + days(1);
        const bool hasCome = sure >= tomorrow;
        for (const DateTime each : {date - error, date})
            if (each > sure - kSlip && floor<days>(each) <= (hasCome ? floor<days>(sure) : tomorrow))
                return std::max(each, sure);
        return hasCome ? sure : tomorrow + (date - floor<days>(date));
    }
};

// A little wrong is put right, by a tenth of the time that has passed meanwhile.
DateTime ApproachMachineTime(DateTime counted, DateTime machine, std::chrono::milliseconds passed) {
    const std::chrono::milliseconds wrong = machine - counted, most = std::max(passed / 10, 0ms);
    return std::chrono::abs(wrong) > kLittle ? counted : counted + std::clamp(wrong, -most, most);
}

// What the date alone tells; none when it is doubted.
std::optional<DateTime> BelievedTime(CloudFile& file, DateTime machine, bool isTold) {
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
    if (!isTold && !hasLasted && !(isLater && (isFirst || machine < known + kLongestAbsence))) {
        if (!isAsBefore) kDoubted.Write(file, machine);
        return std::nullopt;
    }
    if (std::chrono::abs(machine - known) > kDay) {
        file.Write(kLastWrong.path, {});
        if (isFirst) kLastWrong.Write(file, known);
        if (!isFirst || !isBack) kSure.Write(file, std::min(sure, machine));
        // The right clock may have been doubted for a night, while the wrong one stood.
        kLeapt.Write(file, hasLasted && !isTold ? *doubted : machine);
    }
    file.Write(kDoubted.path, {});
    return machine;
}

}  // namespace

DateTime WorldTime::TimeAtStart(CloudFile& file, DateTime machine, const SteadyTime& steady, bool isTold) {
    DateTime now = machine;
    file.Transaction([&] {
        const Run last = Run::Read(file);
        const bool isSameRun = !steady.run.empty() && last.name == steady.run;
        Run run = isSameRun ? last : Run{.name = steady.run};
        const DateTime counted = isSameRun ? run.world + steady.time : kKnown.Read(file).value_or(machine);
        const bool isAhead = machine > counted + kLittle, isBehind = machine < counted - kLittle;
        const bool isHeard = isAhead ? isTold || !run.hasLeapt : isBehind && (isTold || !run.hasReturned);
        const bool isAsked = !isSameRun || isHeard;
        if (isAsked)
            now = BelievedTime(file, machine, isTold).value_or(counted);
        else if (!isTold)
            now = ApproachMachineTime(counted, machine, steady.time - run.looked);
        if (!SeasonTime::IsBeforeAll(now)) {
            Given time = Given::Read(file, now);
            // A run that has ended counts as long as the game was open in it.
            const auto passed = last.name.empty() ? 0ms : counted - (last.world + last.looked);
            // Also a date that is doubted tells that it is another day, unless it is far away.
            const bool isNear = std::chrono::abs(machine - now) < kMonth;
            time.Give(now, isAsked && isNear ? machine : time.DateAt(now), std::max(passed, 0ms), isTold,
                      isSameRun);
            time.Write(file);
        }
        run.hasLeapt |= now > counted + kLittle;
        run.hasReturned |= isSameRun && now < counted - kLittle;
        run.world = now - steady.time;
        run.looked = steady.time;
        run.Write(file);
        NoteTime(file, now);
    });
    return now;
}

bool WorldTime::HasTime(CloudFile& file) { return Given::Read(file, {}).isGiven; }

bool WorldTime::WakeAfterSleep(CloudFile& file, DateTime now, bool isTold) {
    Given time = Given::Read(file, now);
    time.Give(now, time.DateAt(now), 0ms, isTold);
    time.Write(file);
    return time.isGiven;
}

std::chrono::milliseconds WorldTime::UnconfirmedTime(CloudFile& file) {
    return Given::Read(file, {}).claimed;
}

static constexpr const char* kAheadPath = "server/clock";

std::chrono::milliseconds WorldTime::SkippedByPlays(CloudFile& file) {
    const Json ahead = file.Read({kAheadPath});
    return std::chrono::milliseconds(ahead.is_number() ? ahead.get<int64_t>() : 0);
}

void WorldTime::SkipTime(CloudFile& file, std::chrono::milliseconds time, DateTime now) {
    file.Write(kAheadPath, (SkippedByPlays(file) + time).count());
    NoteTime(file, now);
    Given kept = Given::Read(file, now - time);
    kept.passed += time;
    kept.sure += time;
    if (kept.isGiven) kept.given += time, kept.last += time, kept.day += time, kept.reached += time;
    kept.reached = std::max(kept.reached, kept.sure);
    kept.Write(file);
    Run run = Run::Read(file);
    run.looked += time;
    run.Write(file);
}

void WorldTime::NoteTime(CloudFile& file, DateTime now) {
    if (SeasonTime::IsBeforeAll(now)) return;
    const DateTime season = now - UnconfirmedTime(file);
    const DateTime before = kSeason.Read(file).value_or(kKnown.Read(file).value_or(season));
    const int left = PeriodOf(before), begun = PeriodOf(season);
    const bool wasLive = left % 2 == 0;
    if (begun != left && wasLive) PastSeasons::SaveSeason(file, left / 2);
    if (begun < left) PastSeasons::RestoreSeason(file, begun / 2);
    kKnown.Write(file, now);
    kSeason.Write(file, season);
}

std::optional<WorldTime::Correction> WorldTime::FirstClockCorrection(CloudFile& file) {
    const std::optional<DateTime> wrong = kLastWrong.Read(file), right = kLeapt.Read(file);
    return wrong && right ? std::optional(Correction{*wrong, *right}) : std::nullopt;
}
