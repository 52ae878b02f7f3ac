// The last seasons as the world has left them. One may come a second time, because a clock was wrong. When
// the world goes back to it, it goes on as it was. When the world comes to it by the usual way, it begins
// anew, with the results of the first time: whichever clock was wrong, what has been won stays.
#pragma once
#include "platform/local/server/contest.h"

struct PastSeasons {
    // Everything that begins and ends with the seasons, as it is now. Within a transaction, like the others.
    static void SaveSeason(CloudTree& file, int season);
    // Brings back the last one that is not later. The season clock goes on from there.
    static void RestoreSeason(CloudTree& file, int season);
    // The first one behind that season.
    static int SeasonAfter(CloudTree& file, int season);
    // What players have won in a season that has just begun.
    static void RestoreResults(CloudTree& file, const Contest& contest, int season);
};
