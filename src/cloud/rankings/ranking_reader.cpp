/*
 * Turns ranking records from the cloud into typed entries: the top of a list, the player's own
 * entry and a hall. Each of the three has its own CachedQuery, so that asking for one does not
 * displace another. Where a list lies and how long it is kept comes from Describe, and a broken
 * record costs only itself, not the list.
 */
#include "cloud/rankings/ranking_reader.h"

#include "cloud/auth.h"
#include "cloud/rankings/season_records.h"
#include "cloud/tournament_records.h"
#include "engine/core/log.h"

// Other games have written these, so one that is broken is nothing unusual.
template <class Entry>
static std::optional<Entry> ReadEntry(const Json& record) {
    if (!record.is_object()) return std::nullopt;
    Entry entry;
    try {
        entry.Read(record);
    } catch (const std::runtime_error& e) {
        Log::Info(std::string(e.what()) + "; the entry is left out");
        return std::nullopt;
    }
    return entry;
}

template <class Entry>
static std::vector<Entry> ReadEntries(const Json& records) {
    std::vector<Entry> list;
    for (const Json& record : records)
        if (auto entry = ReadEntry<Entry>(record)) list.push_back(std::move(*entry));
    return list;
}

template <class Entry>
void RankingReader<Entry>::ForgetAll() {
    for (CachedQuery* question : {&top, &own, &hall}) question->Forget();
}

template <class Entry>
void RankingReader<Entry>::GetTop(ListAnswer callback) {
    const Description ranking = Describe();
    auto hear = [this, callback, keepsEmpty = ranking.keepsEmpty](CloudDatabase::State state,
                                                                  const Json& records) {
        // Set before the callback runs, so that it can tell an empty list from a failed read.
        hasTopFailed = state == CloudDatabase::State::Failed;
        if (state == CloudDatabase::State::Missing && !keepsEmpty) {
            Log::Info("No data available");
            // The caller still gets his list. Forgetting only makes the next GetTop ask the cloud
            // again, where it would otherwise repeat this answer for timeRefresh seconds.
            top.Forget();
        }
        List list = ReadEntries<Entry>(records);
        SortTop(list);
        callback(list);
    };
    top.Ask(ranking.list, {this, "top", hear}, ranking.timeRefresh, ranking.season);
}

template <class Entry>
void RankingReader<Entry>::FetchOwnEntry(OwnAnswer callback) {
    ReadOwn(own, Describe().ownList, std::move(callback));
}

template <class Entry>
void RankingReader<Entry>::ReadOwn(CachedQuery& question, const std::string& list, OwnAnswer callback) {
    const std::string id = Auth::GetUserId();
    // Who has joined no group or grand season yet has no entry there.
    if (id.empty() || !CloudDatabase::IsPath(list + "/" + id)) {
        // An earlier question may still be under way, and its answer must not arrive after this
        // one. Only a missing account counts as failed; having no place in a list is a valid
        // answer without an entry.
        question.Cancel();
        return callback({.isFailed = id.empty()});
    }
    auto hear = [callback](CloudDatabase::State state, const Json& record) {
        if (state == CloudDatabase::State::Missing) Log::Info("Snapshot Not Exists");
        callback({ReadEntry<Entry>(record), state == CloudDatabase::State::Failed});
    };
    // No time is given, so an answer is not reused once it has arrived.
    question.Ask({list + "/" + id}, {this, "own", hear});
}

template <class Entry>
void RankingReader<Entry>::ReadHall(const CloudDatabase::Query& query, ListAnswer callback) {
    auto hear = [callback](CloudDatabase::State state, const Json& records) {
        // For a hall that does not exist the callback is not called at all.
        if (state == CloudDatabase::State::Missing) return;
        List list = ReadEntries<Entry>(records);
        // Halls say "rank" for the place, as the lists of seasons do; those of the tournament for the tier.
        if constexpr (std::is_same_v<Entry, RankModel>)
            for (RankModel& entry : list) entry.place = std::exchange(entry.tier, 0);
        // A RankModel that was read with tier 3 has place 3 and tier 0 by now, so every kind of
        // entry sorts by place. Equal places keep the order in which they came.
        std::stable_sort(list.begin(), list.end(),
                         [](const Entry& a, const Entry& b) { return a.place < b.place; });
        callback(list);
    };
    hall.Ask(query, {this, "hall", hear});
}

// The bodies of the template are in this file, so a ranking with another type of entry needs its
// own line here to link.
template class RankingReader<RankModel>;
template class RankingReader<ColosseumUserDataRDB>;
template class RankingReader<TrialOfGodUserDataRDB>;
