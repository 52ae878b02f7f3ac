#include "platform/local/world_time.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "platform/local/cloud_file.h"
#include "platform/local/server/contest.h"

namespace {

constexpr const char *kKnownTime = "server/time", *kDoubtedSince = "server/doubted-since";
// The last ones, by the time at which they began: "to", and the "lists" of before.
constexpr const char* kLeaps = "server/leaps";
// The last time at which the clock went back: "from", "to", and the "lists" of before.
constexpr const char* kTakenBack = "server/taken-back";
constexpr size_t kMostLeaps = 8;
constexpr std::chrono::hours kWrongZone(24), kNight(12), kFewDays(72), kLongestAbsence(183 * 24);

DateTime TimeOf(int64_t milliseconds) { return DateTime(std::chrono::milliseconds(milliseconds)); }

std::optional<DateTime> ReadTime(CloudFile& file, const char* path) {
    const Json time = file.Read({path});
    return time.is_number() ? std::optional(TimeOf(time.get<int64_t>())) : std::nullopt;
}

void WriteTime(CloudFile& file, const char* path, DateTime time) {
    file.Write(path, time.time_since_epoch().count());
}

bool Follows(DateTime time, std::optional<DateTime> earlier) {
    return earlier && time > *earlier - kWrongZone && time < *earlier + kLongestAbsence;
}

// All that begins and ends with the seasons, by its path.
Json Lists(CloudFile& file) {
    Json lists = Json::object();
    for (const Contest* contest : Contest::All()) {
        for (const std::string& tree : contest->trees) lists[tree] = file.Read({tree});
        lists["server/" + contest->name] = file.Read({"server/" + contest->name});
    }
    const Json users = file.Read({"users"});
    for (const auto& [id, user] : users.items())
        for (const char* key :
             {"rank", "currgroup", "currsession", "currgrand", "time-login", "claims/gem", "claims/gold",
              "claims/rune", "claims/other", "claims/sessionclaim", "claims/grandclaim"}) {
            const std::string path = "users/" + id + "/" + key;
            lists[path] = file.Read({path});
        }
    return lists;
}

DateTime From(const std::string& leap) { return TimeOf(std::stoll(leap)); }
DateTime To(const Json& leap) { return TimeOf(leap.at("to").get<int64_t>()); }
std::string PathOf(const std::string& leap) { return std::string(kLeaps) + "/" + leap; }

Json Change(DateTime from, DateTime to, const Json& lists) {
    return {{"from", from.time_since_epoch().count()},
            {"to", to.time_since_epoch().count()},
            {"lists", JsonTree::Print(lists)}};
}

void NoteLeap(CloudFile& file, DateTime from, DateTime to) {
    auto season = [](DateTime machine) { return SeasonTime::At(machine + DeviceClock::passed).season; };
    const Json lists = season(from) == season(to) ? Json::object() : Lists(file);
    file.Write(PathOf(fmt::format("{:015}", from.time_since_epoch().count())), Change(from, to, lists));
    const Json leaps = file.Read({kLeaps});
    if (leaps.size() > kMostLeaps) file.Write(PathOf(leaps.begin().key()), {});
}

// As they were before that change.
void Restore(CloudFile& file, const Json& change, bool keepsCollected) {
    const Json lists = JsonTree::Parse(change.at("lists").get<std::string>());
    for (const auto& [path, value] : lists.items()) {
        const Json now = file.Read({path});
        const bool isCollected =
            path.find("/claims/") != path.npos && (now.is_null() || now == 0 || now == "");
        if (!keepsCollected || !isCollected) file.Write(path, value);
    }
}

// Whether the time of this start alone shows that the clock ran ahead. Whoever comes by every few days lives
// by his clock: only the last of such steps is doubted.
bool IsWithinLeap(const Json& leaps, DateTime machine) {
    std::chrono::hours least = kWrongZone;
    for (auto leap = leaps.rbegin(); leap != leaps.rend(); ++leap) {
        const DateTime from = From(leap.key());
        if (To(*leap) < from + least) return false;
        if (machine > from - kWrongZone) return true;
        least = kFewDays;
    }
    return false;
}

// One after the other, the last one first. Answers when the first of them began.
DateTime TakeLeapsBack(CloudFile& file, const Json& leaps, DateTime machine) {
    DateTime begun = machine;
    for (auto leap = leaps.rbegin(); leap != leaps.rend() && machine < To(*leap); ++leap) {
        Restore(file, *leap, true);  // a later prize may have held this one
        file.Write(PathOf(leap.key()), {});
        begun = From(leap.key());
        if (machine > begun - kWrongZone) break;
    }
    return begun;
}

// It was the clock of the starts in between that was wrong: the world goes on from where it was before them.
void GoOnAfterWrongDays(CloudFile& file, DateTime known, DateTime machine) {
    const Json back = file.Read({kTakenBack});
    if (back.is_null()) return;
    if (known < To(back) + kNight && machine > TimeOf(back.at("from").get<int64_t>()) - kNight)
        Restore(file, back, false);  // in the days before, none was due yet
    file.Write(kTakenBack, {});
}

}  // namespace

DateTime WorldTime::At(CloudFile& file, DateTime machine) {
    DateTime now = machine;
    file.Transaction([&] {
        const std::optional<DateTime> known = ReadTime(file, kKnownTime);
        const std::optional<DateTime> doubted = ReadTime(file, kDoubtedSince);
        const Json leaps = file.Read({kLeaps});
        const bool isAsBefore = Follows(machine, doubted);
        const bool hasLasted = isAsBefore && machine >= *doubted + kNight;
        const bool isBack = known && machine <= *known - kWrongZone;
        const bool isAhead = isBack && !leaps.empty() && *known < To(leaps.back()) + kNight &&
                             machine < To(leaps.back()) && machine > From(leaps.begin().key()) - kWrongZone;
        const bool isWithinLeap = isAhead && IsWithinLeap(leaps, machine);
        if (!known || Follows(machine, known) || hasLasted || isWithinLeap) {
            std::optional<DateTime> last = known;
            if (isAhead) {
                file.Write(kTakenBack, Change(*known, machine, Lists(file)));
                last = TakeLeapsBack(file, leaps, machine);
            }
            if (last && machine > *last + kNight) {
                NoteLeap(file, *last, machine);
                if (!isAhead) GoOnAfterWrongDays(file, *last, machine);
            }
            file.Write(kDoubtedSince, {});
        } else {
            now = *known;
            if (!isAsBefore) WriteTime(file, kDoubtedSince, machine);
        }
        Note(file, now);
    });
    return now;
}

void WorldTime::Note(CloudFile& file, DateTime now) { WriteTime(file, kKnownTime, now); }
