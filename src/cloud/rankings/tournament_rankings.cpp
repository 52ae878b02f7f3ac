/*
 * Gives the tournament's rankings their queries, the session a kept list belongs to, and their
 * order. The paths are put together from PlayerCloud's session and user record at the moment of
 * asking, so both have to be read before a list is wanted.
 */
#include "cloud/rankings/tournament_rankings.h"

#include <climits>

#include "cloud/player_cloud.h"

static const CurrSessionModel& RankedSession() { return PlayerCloud::Instance().currDataSession; }

void TournamentRanking::SortTop(List& list) const {
    // Only exactly 0 counts as no score; a negative one stays in the list.
    std::erase_if(list, [](const RankModel& entry) { return entry.elo == 0; });
    std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return a.elo > b.elo; });
}

// Several times those of a full group, whoever crowds into it.
constexpr int kGroupPlaces = 200;

GroupRankings::Description GroupRankings::Describe() const {
    const std::string list = "group-result/" + PlayerCloud::Instance().userRecord.currGroup;
    return {{list, "elo", kGroupPlaces}, RankedSession().sessionId, list, 10};
}

void GroupRankings::SortTop(List& list) const {
    List merged;
    for (RankModel& entry : list) {
        if (entry.elo == 0) continue;
        // A player may stand in the group several times. His scores are added up, so 300 and 150
        // become 450, and the rest is that of his first entry. The sum is made in 64 bits and
        // clamped, as two ints can overflow.
        const auto first = std::find_if(merged.begin(), merged.end(),
                                        [&](const RankModel& taken) { return taken.uid == entry.uid; });
        if (first == merged.end())
            merged.push_back(std::move(entry));
        else
            first->elo =
                static_cast<int>(std::clamp<int64_t>(int64_t{first->elo} + entry.elo, INT_MIN, INT_MAX));
    }
    list = std::move(merged);
    TournamentRanking::SortTop(list);
}

SessionRankings::Description SessionRankings::Describe() const {
    const std::string list = "session-result/" + RankedSession().sessionId;
    return {{list, "elo", 100}, RankedSession().sessionId, list, 60};
}

void SessionRankings::SortTop(List& list) const {
    TournamentRanking::SortTop(list);
    // The list is already in order of score, and a stable sort keeps that order where tier and
    // wave are equal. An unstable one would lose it.
    std::stable_sort(list.begin(), list.end(), [](const RankModel& a, const RankModel& b) {
        return std::pair(a.tier, a.wave) > std::pair(b.tier, b.wave);
    });
}

GrandRankings::Description GrandRankings::Describe() const {
    const std::string& grand = RankedSession().grandSessionId;
    return {{"grand-result/" + grand, "elo", 100},
            grand,
            "grand-result/" + PlayerCloud::Instance().userRecord.currGrand,
            60};
}

AllGrandRankings::Description AllGrandRankings::Describe() const {
    return {{"all-grand-result", "elo", 100}, RankedSession().grandSessionId, "all-grand-result", 60};
}
