// The four rankings of the tournament. They follow the session and the player's record that PlayerCloud
// holds.
#pragma once
#include "cloud/rankings/ranking_reader.h"
#include "cloud/tournament_records.h"

// By score; who has none is not listed.
class TournamentRanking : public RankingReader<RankModel> {
  protected:
    void SortTop(List& list) const override;
};

// The player's group in this session.
class GroupRankings final : public TournamentRanking {
    Description Describe() const override;
    void SortTop(List& list) const override;
};

// The best hundred of this session, by tier, then wave, then score.
class SessionRankings final : public TournamentRanking {
  public:
    void ReadBestOfLastSession(ListAnswer callback) {
        ReadHall({.path = "top-master-prev", .last = 100}, std::move(callback));
    }

  private:
    Description Describe() const override;
    void SortTop(List& list) const override;
};

// The own entry is that of the grand season which the player's record names: it may have ended.
class GrandRankings final : public TournamentRanking {
    Description Describe() const override;
};

class AllGrandRankings final : public TournamentRanking {
    Description Describe() const override;
};
