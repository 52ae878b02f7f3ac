// A player's game as the server meets it.
#pragma once
#include <fmt/format.h>

#include "platform/local/cloud_world.h"
#include "platform/local/server/season_clock.h"

// Plays one player against a world in a CloudFile, with no server between them. A read first runs
// the season jobs that are due at now, and a write passes through the season clock within one
// transaction, so a test moves time by changing now before a call. Score, Clear and Strike build
// the entries of three contests and hand them to Write, whose false means that the world refused.
struct Visitor {
    CloudFile& file;
    std::string uid;
    SeasonTime now = {81, 10};

    Json Read(const std::string& path) {
        SeasonClock::RunDueJobs(file, path, now.Time());
        return file.Read({path});
    }
    bool Write(const std::string& path, const Json& entry) {
        try {
            file.Transaction([&] {
                SeasonClock::ApplyUpdate(file, uid, {path}, now.Time(), [&] { file.Write(path, entry); });
            });
            return true;
        } catch (const CloudWorld::Refused&) {
            // Only a refusal becomes false; other exceptions go on to the test.
            return false;
        }
    }
    std::string Group() {
        const Json tier = Read("users/" + uid + "/rank");
        // Without a stored rank the tier is 0, and higher ranks share group 5: rank 7 reads
        // curr-group-5.
        return Read(fmt::format("session-grands/curr-gs/curr-group-{}",
                                tier.is_null() ? 0 : std::min(5, tier.get<int>())));
    }
    bool Score(int elo, const std::string& group = "") {
        // The answer for the name is dropped; the result below decides what Score returns.
        Write("users/" + uid + "/username", uid);
        return Write("group-result/" + (group.empty() ? Group() : group) + "/" + uid,
                     {{"uid", uid}, {"elo", elo}, {"wave", 3}});
    }
    bool Clear(int stages, int seconds, int season) {
        return Write("colosseum-ranking/" + uid, {{"uid", uid},
                                                  {"stage-clear", stages},
                                                  {"total-time-clear", seconds},
                                                  {"season-id", season},
                                                  {"claimed", true},
                                                  {"rank", 0}});
    }
    std::string TrialEntry(int season) const {
        return fmt::format("trial-of-god-ranking/{}/{}", season, uid);
    }
    bool Strike(double damage, int season) {
        return Write(TrialEntry(season), {{"uid", uid},
                                          {"season-id", season},
                                          {"highest_damage", damage},
                                          {"claimed", true},
                                          {"rank", 0}});
    }
};
