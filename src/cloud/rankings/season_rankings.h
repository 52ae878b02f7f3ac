// The rankings of the colosseum and the trial of gods, with their seasons: read, written after a battle, and
// marked when a season's reward has been claimed.
#pragma once
#include "cloud/rankings/ranking_reader.h"
#include "cloud/rankings/season_records.h"

// SeasonOver: the result's season is no longer the live one, and nothing was written.
enum class ResultPush { Done, SeasonOver, Failed };

// An account's result is kept on this device until the cloud has it.
template <class Entry, class Season>
class SeasonRanking : public RankingReader<Entry> {
  public:
    // One of who is signed in waits, and its season may still be running.
    bool HasSavedResult() const;
    void SendSavedResult(Action tried = {});

  protected:
    using SeasonAnswer = Callback<const Season&>;
    SeasonRanking(const char* seasonPath, Season& current) : seasonPath(seasonPath), current(current) {}

    // A season whose id is 0 could not be read; such a one is never stored.
    void ReadSeason(CachedQuery& question, bool isStored, SeasonAnswer callback);
    void GetInfo(Callback<bool> callbackDone);
    void SendResult(const Entry& result, Callback<ResultPush> callback, bool coversScreen);
    // Another device of his may have done better in the same season.
    virtual void KeepBetter(Entry& result, const Entry& stored) const = 0;
    void Write(const Json& changes, Callback<bool> callback);

    CachedQuery season;

  private:
    std::string KeyOfSavedResult(const std::string& account) const;
    std::optional<Entry> SavedResult() const;
    // With what waits of the same season. Answers it as it is kept.
    std::string SaveResult(Entry& result) const;
    void PushResult(const Entry& result, Callback<ResultPush> callback);

    const char* seasonPath;
    Season& current;
    std::string resultOfEndedSeason;  // what was kept when its season was over: a clock that ran ahead may
                                      // have ended it
    CachedQuery seasonOfResult{true}, entryOfResult{true};  // a screen that closes must not cancel these
};

class ColosseumRankings final : public SeasonRanking<ColosseumUserDataRDB, ColosseumSeasonData> {
  public:
    ColosseumRankings() : SeasonRanking("/curr-session-colosseum", currDataSeasonColosseum) {}
    ColosseumSeasonData currDataSeasonColosseum;

    // Reads and stores the season; false when that has failed.
    void GetInfoColosseum(Callback<bool> callbackDone) { GetInfo(std::move(callbackDone)); }
    void CancelSeasonRead() { season.Cancel(); }
    void ReadBestOfLastSeason(ListAnswer callback) {
        ReadHall({.path = "colosseum-ranking-prev", .last = 10}, std::move(callback));
    }
    // Covers the screen meanwhile. The result's `seasonId` is that of the season in which its battle began.
    void AddResultColosseumRDB(const ColosseumUserDataRDB& result, Callback<ResultPush> callback = {}) {
        SendResult(result, std::move(callback), true);
    }
    void WritePrizeClaimed(const ColosseumUserDataRDB& entry, Callback<bool> updateDone) {
        Write(entry.AsUpdate(), std::move(updateDone));
    }

  private:
    Description Describe() const override;
    void SortTop(List& list) const override;
    void KeepBetter(ColosseumUserDataRDB& result, const ColosseumUserDataRDB& stored) const override;

  public:
    // ---- nobody calls these at present ----
    void GetCurrColosseumSession(SeasonAnswer callback) { ReadSeason(season, false, std::move(callback)); }
};

class TrialRankings final : public SeasonRanking<TrialOfGodUserDataRDB, TrialOfGodSeasonData> {
  public:
    TrialRankings() : SeasonRanking("/curr-session-trial-of-god", currDataSeasonTrialOfGod) {}
    TrialOfGodSeasonData currDataSeasonTrialOfGod;
    // The player's entry as last read. Without it the next question goes to the cloud.
    std::optional<TrialOfGodUserDataRDB> currUserData;

    void ForgetAll() override;
    // Both read and store the season.
    void GetInfoTrialOfGod(Callback<bool> callbackDone) { GetInfo(std::move(callbackDone)); }
    void CancelSeasonRead() { season.Cancel(); }
    void FetchOwnEntry(OwnAnswer callback) override;
    void FetchEntryBefore(OwnAnswer callback);
    void ReadBestOfLastSeason(ListAnswer callback) {
        ReadHall({.path = "trial-of-god-ranking-prev", .last = 10}, std::move(callback));
    }
    // Whoever waits for a list or an entry hears nothing.
    void ResetCallback();
    // The result's `seasonId` is that of the season in which its fight began.
    void AddResultTrialOfGodRDB(const TrialOfGodUserDataRDB& result, Callback<ResultPush> callback = {},
                                bool coversScreen = true);
    void WritePrizeClaimed(const TrialOfGodUserDataRDB& entry, Callback<bool> updateDone) {
        Write(entry.AsUpdateBefore(), std::move(updateDone));
    }

  private:
    Description Describe() const override;
    void SortTop(List& list) const override;
    void KeepBetter(TrialOfGodUserDataRDB& result, const TrialOfGodUserDataRDB& stored) const override;

    CachedQuery ownBefore;
    std::string seasonOfUserData;
    double pivotTimeByUid = 0;

  public:
    // ---- nobody calls these at present ----
    void GetCurrTrialOfGodSession(SeasonAnswer callback) { ReadSeason(season, true, std::move(callback)); }
};
