/*
 * Fills a grand season's row from a ranking row or a player's record, and guesses places for
 * scores below the last known row.
 */
#include "modes/tournament/tournament_standing.h"

#include <cmath>

#include "data/formulas/random_utils.h"

void TournamentGrandItem::InsertData(const TournamentItem& row) {
    place = row.place;
    player_name = row.player_name;
    country = row.country;
    tier = row.tier;
    used_heroes = row.used_heroes;
    used_skin_heroes = row.used_skin_heroes;
}

void TournamentGrandItem::InsertData(const PlayerRankingData& player) {
    // Name, place and heroes stay as they were.
    tier = player.tier;
    elo = player.elo;
    country = player.country;
}

int TournamentGrandItem::GetSkinId(int heroId) const {
    return used_skin_heroes.contains(heroId) ? used_skin_heroes.at(heroId) : 0;
}

int64_t TournamentPlayerData::GuessPlace(int64_t scoreCurrent, int64_t scoreLate, int64_t placeLate) {
    if (scoreCurrent == 0) return 9999999999;
    const auto behind = static_cast<float>(scoreLate - scoreCurrent);
    const float chance = RandomUtils::RangeFloat(0, behind * 0.05f, otherDice);
    // With a last row of 1000 points at place 100, a score of 900 is 100 behind: 150 + 100 + a
    // random 0 to 5 gives about 250 to 255.
    return std::llrint(static_cast<float>(placeLate) * 1.5f + behind + chance);
}
