// The tournament on the server. Players meet in groups of their tier; a session's best result of each also
// goes into the tables of the session, of its grand season and of all time, where those of the sessions add
// up.
#include <fmt/chrono.h>

#include <climits>
#include <set>

#include "engine/core/strings.h"
#include "platform/local/cloud_world.h"
#include "platform/local/server/contest.h"

namespace {

// Keeps results in groups named by session, level and number, such as "s7-2-1". Begin names the
// first group of each level. RankResult checks a result, merges it into the three tables and opens
// a further group when one is full. End stops the session, moves the players' tiers, fills the
// hall and numbers the grand season's table; Forget clears old sessions away.
class TournamentContest final : public Contest {
  public:
    TournamentContest()
        : Contest("tournament",
                  {"group-result", "session-grands", "session-result", "grand-result", "all-grand-result",
                   "top-master-prev"},
                  3) {}

    void Begin(CloudTree& file, int season) const override {
        // The maps take turns: with three listed, season 5 has the second. "total-map" is the
        // highest number in the list plus one, not the list's length.
        const Json& maps = CloudWorld::Settings().at("tournamentMaps");
        Json session = {{"sessionid", Session(season)},
                        {"prevsessionid", Session(season - 1)},
                        {"gsid", Grand(season)},
                        {"live-session", true},
                        {"start-session", Stamp({season, 0})},
                        {"end-session", Stamp({season, SeasonTime::kLiveHours})},
                        {"curr-time", Stamp({season, 0})},
                        {"time-wait", Stamp({season + 1, 0})},
                        {"sessionCount", (season - 1) % kSessionsOfGrand + 1},
                        {"map-id", maps[(season - 1) % maps.size()]},
                        {"total-map", std::max_element(maps.begin(), maps.end())->get<int>() + 1}};
        for (int level = 0; level < kGroupLevels; ++level)
            session[fmt::format("curr-group-{}", level)] = Group(season, level, 1);
        file.Write(kCurrent, session);
    }

    void AddRivalResult(CloudTree& file, int season, const Rival& rival) const override {
        // Strength is below 1, so the level is 0 to 5. At 0.95 the height is 5.7: level 5, and
        // tier 5 + int(0.7 * 3) = 7.
        const double height = rival.strength * kGroupLevels;
        const int level = static_cast<int>(height);
        // The last group holds the three highest tiers.
        const int tier = level + (level == kGroupLevels - 1 ? static_cast<int>((height - level) * 3) : 0);
        const Json entry = {{"uid", rival.uid},
                            {"username", rival.name},
                            {"country", rival.country},
                            {"used-hero", rival.team},
                            {"wave", std::lround(rival.result.at(0))},
                            {"elo", std::lround(rival.result.at(1))},
                            {"rank", tier}};
        // Rivals go into the first group of their level, where they count toward its size like
        // players.
        file.Write("group-result/" + Group(season, level, 1) + "/" + rival.uid, entry);
        Merge(file, season, rival.uid, entry, tier);
    }

    bool IsListOf(int season, const std::string& list) const override {
        // The dash keeps "s1" from matching the groups of "s12".
        return list.starts_with(Session(season) + "-");
    }

    // In this session those up to the one that the next player comes into.
    bool IsOpen(CloudTree& file, const std::string& list) const override {
        const Json session = file.Read({kCurrent});
        // Lists of other sessions pass here; RankResult decides what may still change in them.
        if (!list.starts_with(session.at("sessionid").get<std::string>() + "-")) return true;
        int number = 0;
        ParseNumber(std::string_view(list).substr(list.rfind('-') + 1), number);
        for (int level = 0; level < kGroupLevels; ++level) {
            // With "s7-2-4" as the next group, "s7-2-1" to "s7-2-4" are open. The name is built
            // anew from its number, so that "s7-2-03" is not taken for "s7-2-3".
            const std::string next = session.at(fmt::format("curr-group-{}", level));
            if (number > 0 && number <= NumberOf(next) &&
                list == next.substr(0, next.rfind('-') + 1) + std::to_string(number))
                return true;
        }
        return file.FirstKey(results, list) == list;
    }

    bool RankResult(CloudTree& file, SeasonTime now, const std::vector<std::string>& keys, const Json& before,
                    const Json& after) const override {
        const bool isLive = now.IsLive() && IsListOf(now.season, keys[1]);
        const Json fought = Field(after, "session");
        // An entry may name the session it was fought in; one that names none counts as fought in
        // this one.
        const bool isOfThisOne = isLive && (fought.is_null() || fought == Session(now.season));
        // His name may change at any time.
        if (!isOfThisOne && Field(before, "elo") != Field(after, "elo")) return false;
        if (isLive) {
            RefuseUnless(after, {"elo", "wave", "rank", "index", "total"}, IsWholeNumber);
            RefuseUnless(after, {"used-hero"}, IsTeam);
        }
        // Games send a new name also to where there is no result. Such entries would make a list long that
        // never becomes full.
        if (Count(Field(after, "elo")) == 0) {
            // Takes the entry away, whether the session is live or not, before it can reach the
            // tables or fill a group.
            file.Write(Join(keys, "/"), {});
            return true;
        }
        if (!isLive) return true;
        if (!after.contains("uid")) throw CloudWorld::Refused("a result without its player");
        // The tier comes from the player's own record and not from the "rank" in the result, which
        // is what his game says.
        Merge(file, now.season, keys[2], after, Count(file.Read({TierPath(keys[2])})));
        OpenNextWhenFull(file, now.season, keys[1]);
        return true;
    }

    void End(CloudTree& file, int season) const override {
        file.Write(std::string(kCurrent) + "/live-session", false);
        file.Write(std::string(kCurrent) + "/curr-time", Stamp({season, SeasonTime::kLiveHours}));
        std::map<std::string, int> tiers;
        // Read for all before anyone is moved. KeysByNumber also finds those above the number, so
        // the tiers go upward and the last write for a player is the right one. Whoever has no
        // tier is missing here and counts as 0 in PromoteAndDemote.
        for (int tier = 1; tier <= kHighestTier; ++tier)
            for (const std::string& uid : file.KeysByNumber("users", "rank", tier)) tiers[uid] = tier;
        // Shared by all groups: whoever has played in two of them is moved once, by the first that
        // Groups lists.
        std::set<std::string> moved;
        for (const std::string& group : Groups(file, season))
            PromoteAndDemote(file, season, group, tiers, moved);
        const std::string session = "session-result/" + Session(season),
                          grand = "grand-result/" + Grand(season);
        WriteHall(file, "top-master-prev", session, file.KeysByNumber(session, "elo", 1));
        const std::vector<std::string> ranked = file.KeysByNumber(grand, "elo", 1);
        for (size_t i = 0; i < ranked.size(); ++i) {
            // Place and total are renewed at the end of each session, not just when the grand
            // season closes.
            file.Write(grand + "/" + ranked[i] + "/index", i + 1);
            file.Write(grand + "/" + ranked[i] + "/total", ranked.size());
            // This place is given at the last session of a grand season only. It joins the record
            // that PromoteAndDemote has written above for those who played.
            if (season % kSessionsOfGrand == 0 && !IsRival(ranked[i]))
                file.Write(LastSessionPath(ranked[i]) + "/grand-place", i + 1);
        }
    }

    // What a player has in a grand season stays: its reward is fetched whenever he comes back.
    void Forget(CloudTree& file, int season) const override {
        for (const std::string& group : Groups(file, season)) file.Forget(results + "/" + group);
        file.Forget("session-groups");  // which earlier versions have kept
        file.Forget("session-result/" + Session(season));
        if (season % kSessionsOfGrand != 0) return;
        const std::string grand = "grand-result/" + Grand(season);
        // Each round takes away the rival it has found, so the next search comes to the one behind
        // him. It ends at the first key that does not begin like a rival's.
        for (std::string uid; IsRival(uid = file.FirstKey(grand, Rival::kUidStart));)
            file.Write(grand + "/" + uid, {});
    }

  private:
    static constexpr const char* kCurrent = "session-grands/curr-gs";
    static constexpr int kGroupLevels = 6, kHighestTier = 7;
    static constexpr size_t kGroupSize = 50;

    static std::string Session(int season) { return fmt::format("s{}", season); }
    static std::string Grand(int season) { return fmt::format("g{}", (season - 1) / kSessionsOfGrand + 1); }
    static std::string Group(int season, int level, int number) {
        return fmt::format("{}-{}-{}", Session(season), level, number);
    }
    // For names made by Group: std::stoi throws where no number follows the last dash.
    static int NumberOf(const std::string& group) { return std::stoi(group.substr(group.rfind('-') + 1)); }
    static std::string TierPath(const std::string& uid) { return "users/" + uid + "/rank"; }
    // How the last session that he has played went for him: his game tells him with the prize.
    static std::string LastSessionPath(const std::string& uid) { return "users/" + uid + "/last-session"; }
    static bool IsRival(std::string_view uid) { return uid.starts_with(Rival::kUidStart); }
    static std::string Stamp(SeasonTime time) {
        return fmt::format("{:%m/%d/%Y %H:%M:%S}",
                           fmt::gmtime(time.Time().time_since_epoch() / std::chrono::seconds(1)));
    }

    // A group may have become empty again.
    std::vector<std::string> Groups(CloudTree& file, int season) const {
        std::vector<std::string> groups;
        // Goes from key to key by name and ends at the first that is not of this session, so gaps
        // in the numbers do no harm.
        for (std::string group = file.FirstKey(results, Session(season) + "-"); IsListOf(season, group);
             group = file.FirstKey(results, group + CloudTree::kBehind))
            groups.push_back(group);
        return groups;
    }
    static std::vector<std::string> Members(CloudTree& file, const std::string& group) {
        // From 1 point up, the best first, with rivals among them.
        return file.KeysByNumber("group-result/" + group, "elo", 1);
    }

    // Only the group that players are sent to is counted: more may crowd into an earlier one.
    static void OpenNextWhenFull(CloudTree& file, int season, const std::string& group) {
        const Json session = file.Read({kCurrent});
        for (int level = 0; level < kGroupLevels; ++level) {
            const std::string next = fmt::format("curr-group-{}", level);
            // The name is compared first, so that members are counted for one level at most. With
            // the 50th member in "s7-2-1", the next players are sent to "s7-2-2".
            if (session.at(next) == group && Members(file, group).size() >= kGroupSize)
                file.Write(std::string(kCurrent) + "/" + next, Group(season, level, NumberOf(group) + 1));
        }
    }

    // "4-0,9-2": heroes, each once and with his look.
    static bool IsTeam(const Json& value) {
        if (!value.is_string()) return false;
        std::set<int> heroes;
        for (std::string_view part : Split(value.get_ref<const std::string&>(), ',')) {
            if (part.empty()) continue;
            const std::vector<std::string_view> pair = Split(part, '-');
            int hero, look;
            // The insert tells whether the hero is new, so "4-0,4-2" is refused.
            if (pair.size() != 2 || !ParseNumber(pair[0], hero) || !ParseNumber(pair[1], look) ||
                !heroes.insert(hero).second)
                return false;
        }
        return true;
    }

    static void Merge(CloudTree& file, int season, const std::string& uid, const Json& result, int tier) {
        const std::string session = "session-result/" + Session(season) + "/" + uid;
        // What this result adds to the session's best, taken before the loop changes that entry.
        // With a best of 120 and a grand sum of 500, a result of 150 gains 30: 150 and 530. A
        // lower or repeated one gains 0, so a rival's job can run again without counting twice.
        const int gain = std::max(0, Count(Field(result, "elo")) - Count(file.Read({session + "/elo"})));
        for (const std::string& path :
             {session, "grand-result/" + Grand(season) + "/" + uid, "all-grand-result/" + uid}) {
            Json entry = file.Read({path});
            for (const char* key : {"uid", "username", "country", "used-hero"})
                entry[key] = Field(result, key);
            entry["rank"] = tier;
            // Waves are not added up: the best one stays in all three tables.
            entry["wave"] = std::max(Count(Field(entry, "wave")), Count(Field(result, "wave")));
            // Added in 64 bits and capped, because Count would read a number beyond INT_MAX as 0.
            entry["elo"] = std::min<int64_t>(INT_MAX, int64_t{Count(Field(entry, "elo"))} + gain);
            file.Write(path, entry);
        }
    }

    // The best fifth rises and the last fifth falls. Rivals have no record, and stay where they are.
    static void PromoteAndDemote(CloudTree& file, int season, const std::string& group,
                                 std::map<std::string, int>& tiers, std::set<std::string>& moved) {
        const std::vector<std::string> members = Members(file, group);
        for (size_t i = 0; i < members.size(); ++i) {
            // The rising fifth is rounded up and the falling one down: of 50 members 10 rise and
            // 10 fall, of 7 it is 2 and 1, of 3 one rises and nobody falls.
            const int step = i * 5 < members.size() ? 1 : i >= members.size() - members.size() / 5 ? -1 : 0;
            // Rivals are passed over only here, after the count: they take up places and so shift
            // the limits for the players.
            if (IsRival(members[i]) || !moved.insert(members[i]).second) continue;
            // The step is cut off at tier 0 and at the highest, so "rise" is what has really
            // changed and may be 0 for one of the best.
            const int before = tiers[members[i]], after = std::clamp(before + step, 0, kHighestTier);
            file.Write(TierPath(members[i]), after);
            file.Write(LastSessionPath(members[i]),
                       {{"id", Session(season)}, {"place", i + 1}, {"rise", after - before}});
        }
    }
};

}  // namespace

const Contest& Contest::Tournament() {
    static const TournamentContest contest;
    return contest;
}
