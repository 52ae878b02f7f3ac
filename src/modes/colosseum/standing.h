// The player's place in the colosseum's ranking follows his record: what that holds is sent to the cloud.
#pragma once
#include "cloud/rankings/season_rankings.h"

struct ColosseumStanding {
    // The entry that his record is worth.
    static ColosseumUserDataRDB Entry();
    // He is told when its season has ended meanwhile.
    static void SaveToCloud();
    // Whether the record has won more than that entry knows: while offline, or when a write was lost.
    static bool IsAheadOf(const std::optional<ColosseumUserDataRDB>& stored);
};
