// Reads one of the game's rankings from the cloud: its list, the player's own entry, and the hall of the
// season before. An entry that cannot be read is left out; every caller gets records of his own.
#pragma once
#include <optional>
#include <vector>

#include "cloud/rankings/cached_query.h"

template <class Entry>
struct OwnEntry {
    std::optional<Entry> entry = {};
    bool isFailed = false;  // nobody knows whether he has one
};

// For RankModel, ColosseumUserDataRDB and TrialOfGodUserDataRDB.
template <class Entry>
class RankingReader : public Referable {
  public:
    using List = std::vector<Entry>;
    using ListAnswer = Callback<const List&>;
    using OwnAnswer = Callback<const OwnEntry<Entry>&>;

    // Nothing that was read before counts any more.
    virtual void ForgetAll();
    // The best first; empty when it cannot be read. Within `timeRefresh` it is answered inside the call.
    void GetTop(ListAnswer callback);
    // Whether the last list was empty only because the cloud did not answer.
    bool HasTopFailed() const { return hasTopFailed; }
    virtual void FetchOwnEntry(OwnAnswer callback);
    // The next list comes from the cloud.
    void ResetDataCache() { top.Forget(); }

  protected:
    // What sets a ranking apart, as things stand now.
    struct Description {
        CloudDatabase::Query list;
        std::string season;   // a kept list belongs to it
        std::string ownList;  // where the player's entry stands
        float timeRefresh = 0;
        bool keepsEmpty = true;
    };
    virtual Description Describe() const = 0;
    // Drops what does not count, and orders the rest.
    virtual void SortTop(List& list) const = 0;

    // The entry of whoever is signed in; an answer of "failed" when nobody is.
    void ReadOwn(CachedQuery& question, const std::string& list, OwnAnswer callback);
    // By place. No answer when no season has ended yet; an empty one when it cannot be read.
    void ReadHall(const CloudDatabase::Query& query, ListAnswer callback);

    CachedQuery top, hall;
    CachedQuery own{true};  // a lobby and its list ask at the same time

  private:
    bool hasTopFailed = false;
};
