// What the cloud holds of the colosseum and the trial of gods: the running season, and a player's entry in
// its ranking. Each Read throws std::runtime_error when a value cannot be read.
#pragma once
#include <cstdint>
#include <string>

#include "engine/core/json.h"

// Only the server writes it. Times are seconds since 1970.
struct SeasonData {
    int seasonId = 0;
    bool isLive = false;
    int64_t startSeason = 0, endSeason = 0;
    int64_t pauseEnd = 0;  // of the one that follows it

    void Read(const Json& record);
    bool HasEnded() const { return endSeason > 0 && GetTimeRemain() <= 0; }
    // Both are negative once the time has passed.
    int64_t GetTimeRemain() const;
    int64_t GetWaitTimeRemain() const;
};

struct ColosseumSeasonData : SeasonData {
    // Whether the player's record belongs to another season.
    bool IsOtherSeason() const;
};

struct TrialOfGodSeasonData : SeasonData {
    int seasonIdPrev = 0;
    int godId = 0, godIdUpcoming = 0;  // counted from 0

    void Read(const Json& record);
    bool IsOtherSeason() const;
};

struct SeasonEntry {
    std::string uid, userName, country;
    // When a season ends the server writes the place and takes this flag away.
    bool isClaimed = false;
    int seasonId = 0, place = 0, placePrev = 0;

    void Read(const Json& record);
    // Whether a player whose record is in that season has still to get the reward of this entry. One of an
    // earlier season has been paid, even if the cloud never heard of it.
    bool IsRewardDue(int savedSeason) const { return !isClaimed && seasonId >= savedSeason; }
};

struct ColosseumUserDataRDB : SeasonEntry {
    int stageClear = 0;
    int64_t totalTimeClear = 0;  // seconds

    // More stages, or as many in less time.
    bool IsAheadOf(const ColosseumUserDataRDB& other) const {
        return stageClear != other.stageClear ? stageClear > other.stageClear
                                              : totalTimeClear < other.totalTimeClear;
    }
    void Read(const Json& record);
    // As Read takes them.
    Json Values() const;
    // By paths from the root; empty without a uid.
    Json AsUpdate() const;
};

struct TrialOfGodUserDataRDB : SeasonEntry {
    float highestDamage = 0;
    int stamina = 0;   // fights left
    int attacks = 0;   // how often one was taken, also of those that were given back
    int returned = 0;  // the number of the last one that was
    int seasonIdPrev = 0;
    std::string logDamage;

    void Read(const Json& record);
    // As Read takes them, but for the numbers of his attacks.
    Json Values() const;
    // Into the place of whoever is signed in, in the season that was read last or in the one before it.
    Json AsUpdate() const;
    Json AsUpdateBefore() const;
    void AddChallengeLog(const std::string& newLog);

  private:
    Json InSeason(int season) const;
};
