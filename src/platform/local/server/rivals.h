// The invented players who fill the rankings: content/settings/rivals.json. Each keeps his name and about his
// strength for good; the season's number decides his form, his team and when he plays. He plays a few times
// in a season, and does better each time.
#pragma once
#include "platform/local/server/season_clock.h"

struct Rival {
    static constexpr std::string_view kUidStart = "rival";  // no player's id begins so
    std::string uid, name, country;
    std::string team;     // heroes and their looks: "4-0,9-0"
    double strength = 0;  // his place among the rivals of his mode: from 0, the weakest, to below 1
    // The numbers of his best result so far, as the mode's ladder has them.
    std::vector<double> result;

    // Those who have played after `done`, up to and with that hour of the same season.
    static std::vector<Rival> WhoPlayed(const std::string& mode, SeasonTime done, int hour);
};
