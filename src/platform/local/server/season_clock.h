// What a game's server does for the modes in which players meet: it opens and ends their seasons, ranks the
// results and lets the invented rivals play. There is no such server here, so the game whose request finds a
// job due does it first, in one transaction: it happens once, however many games share the cloud's file.
#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "platform/device_clock.h"

class CloudTree;

// A season is a week. Its last two hours are a pause in which nobody plays.
struct SeasonTime {
    static constexpr int kHours = 7 * 24, kLiveHours = kHours - 2;
    int season = 0;  // from 1
    int hour = 0;    // within it

    static SeasonTime At(DateTime time);
    DateTime Time() const;
    // No season has begun: the clock that says this time has never been set.
    static bool IsBeforeAll(DateTime time);
    // Else the season is over, and the next one has not begun.
    bool IsLive() const { return hour < kLiveHours; }
    auto operator<=>(const SeasonTime&) const = default;
};

struct SeasonClock {
    // A few milliseconds of work within a transaction. One that was done may be done again, until the last.
    using Job = std::function<void()>;
    using Jobs = std::deque<Job>;

    // Does the jobs that are due in the mode to which the path belongs. Not within a transaction.
    static void RunDueJobs(CloudTree& file, std::string_view path, DateTime now);
    // The same jobs for whoever cannot wait for all of them at once, and has the file for himself until then.
    static Jobs Due(CloudTree& file, std::string_view path, DateTime now);
    // `tell` hears of each that fails. Unless it throws, no other one waits for that.
    static void RunAllDueJobs(
        CloudTree& file, DateTime now,
        const std::function<void(const std::exception&)>& tell = [](const std::exception&) { throw; });
    // Within the transaction of this player's update: `write` makes it, and the results in it are then
    // ranked. Throws CloudWorld::Refused for one that comes too late, or under another's id.
    static void ApplyUpdate(CloudTree& file, std::string_view player, const std::vector<std::string>& paths,
                            DateTime now, const std::function<void()>& write);
};
