// What calls the player on the map of the world. Whatever waits for him there calls until he has taken it.
// The rest only invites him, to play or to exchange something, and one look behind the button answers that
// until the next day.
//
//     .badge = HasReward() || DailyBadges::ShowsToday("DungeonButton", HasEnergy())
#pragma once
#include <string_view>

class DailyBadges {
  public:
    static bool ShowsToday(std::string_view button, bool isAny);
    // To a video or a page outside: on his first day he has enough to find out in the game.
    static bool ShowsAfterFirstDay(std::string_view button, bool isAny);
    // He has touched that button.
    static void MarkSeen(std::string_view button);
};
