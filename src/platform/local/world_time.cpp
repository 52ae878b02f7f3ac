#include "platform/local/world_time.h"

#include "platform/local/cloud_file.h"

namespace {

constexpr const char *kKnownTime = "server/time", *kDoubtedSince = "server/doubted-since";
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

}  // namespace

DateTime WorldTime::At(CloudFile& file, DateTime machine) {
    DateTime now = machine;
    file.Transaction([&] {
        const std::optional<DateTime> known = ReadTime(file, kKnownTime);
        const std::optional<DateTime> doubted = ReadTime(file, kDoubtedSince);
        const bool isAsBefore = Follows(machine, doubted);
        if (!known || Follows(machine, known) || (isAsBefore && machine >= *doubted + kNight)) {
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
