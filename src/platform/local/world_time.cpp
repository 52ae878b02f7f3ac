#include "platform/local/world_time.h"

#include <nlohmann/json.hpp>

#include "platform/local/cloud_file.h"
#include "platform/local/server/contest.h"

namespace {

constexpr const char *kKnownTime = "server/time", *kDoubtedSince = "server/doubted-since";
constexpr const char *kLeapFrom = "server/leap/from", *kLeapTo = "server/leap/to",
                     *kLeapLists = "server/leap/lists";
constexpr std::chrono::hours kWrongZone(24), kNight(12), kLongestAbsence(183 * 24);

std::optional<DateTime> ReadTime(CloudFile& file, const char* path) {
    const Json time = file.Read({path});
    return time.is_number() ? std::optional(DateTime(std::chrono::milliseconds(time.get<int64_t>())))
                            : std::nullopt;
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

void NoteLeap(CloudFile& file, DateTime from, DateTime to) {
    WriteTime(file, kLeapFrom, from);
    WriteTime(file, kLeapTo, to);
    const bool isSameSeason = SeasonTime::At(from).season == SeasonTime::At(to).season;
    file.Write(kLeapLists, isSameSeason ? "{}" : JsonTree::Print(Lists(file)));
}

// But for prizes that he has collected meanwhile.
void TakeLeapBack(CloudFile& file) {
    const Json lists = JsonTree::Parse(file.Read({kLeapLists}).get<std::string>());
    for (const auto& [path, value] : lists.items()) {
        const Json now = file.Read({path});
        const bool isCollected =
            path.find("/claims/") != path.npos && (now.is_null() || now == 0 || now == "");
        if (!isCollected) file.Write(path, value);
    }
    file.Write("server/leap", {});
}

}  // namespace

DateTime WorldTime::At(CloudFile& file, DateTime machine) {
    DateTime now = machine;
    file.Transaction([&] {
        const std::optional<DateTime> known = ReadTime(file, kKnownTime);
        const std::optional<DateTime> doubted = ReadTime(file, kDoubtedSince);
        const std::optional<DateTime> from = ReadTime(file, kLeapFrom), to = ReadTime(file, kLeapTo);
        const bool isAsBefore = Follows(machine, doubted);
        const bool hasLasted = isAsBefore && machine >= *doubted + kNight;
        const bool isBack = known && machine <= *known - kWrongZone;
        const bool isWithinLeap = isBack && from && to && machine > *from - kWrongZone && machine < *to;
        if (!known || Follows(machine, known) || hasLasted || (isWithinLeap && *known < *to + kNight)) {
            if (isWithinLeap) TakeLeapBack(file);
            const std::optional<DateTime> last = isWithinLeap ? from : known;
            if (last && machine > *last + kWrongZone) NoteLeap(file, *last, machine);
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
