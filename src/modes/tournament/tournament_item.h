// One row of a ranking of the tournament.
#pragma once
#include <map>
#include <string>
#include <vector>

struct TournamentItem {
    std::string uid;
    int64_t place = 0;  // as it is shown
    std::string player_name, country;
    std::vector<int> used_heroes;
    int score = 0, wave = 0, tier = 0;
    std::map<int, int> used_skin_heroes;

    int GetSkinId(int heroId) const {
        return used_skin_heroes.contains(heroId) ? used_skin_heroes.at(heroId) : 0;
    }
    // All but whose row it is.
    void InsertData(TournamentItem other) {
        other.uid = uid;
        *this = std::move(other);
    }

    // ---- nobody calls these at present ----
    int TierNumber() const { return tier; }
};
