// The tiers of the tournament, and where one player stands in each of its rankings.
#pragma once
#include "engine/core/type.h"
#include "modes/tournament/tournament_item.h"

ENUM(TierType, Bronze, Silver, Gold, Platinum, Diamond, Elite, Master, King, None)

struct TierOfPlayer {
    TierType tier = TierType::Bronze;

    // Bronze for a number that is no tier.
    static TierType TierOfNumber(int id) {
        return id >= 0 && id <= static_cast<int>(TierType::None) ? TierType(id) : TierType::Bronze;
    }
};

struct PlayerRankingData {
    std::string player_id, player_name, country, language;
    int tier = 0, tournament_energy = 0;
    int64_t elo = 0;
    bool isUpdateName = false;
    int vip = 0;
};

// A row of a grand season.
struct TournamentGrandItem {
    int64_t place = 0;
    std::string player_id, player_name, country;
    int tier = 0;
    int64_t elo = 0;
    std::vector<int> used_heroes;
    std::map<int, int> used_skin_heroes;

    void InsertData(const TournamentItem& row);
    void InsertData(const PlayerRankingData& player);
    int GetSkinId(int heroId) const;
};

struct TournamentPlayerData {
    PlayerRankingData playerData;
    TournamentItem groupData, seasonData;
    TournamentGrandItem grandSeasonData;

    // Guesses the place of a score from the last row that is known.
    static int64_t GuessPlace(int64_t scoreCurrent, int64_t scoreLate, int64_t placeLate);
};

struct ParamData {
    std::string key, value;
};
