// What the player set out from: the map of the world shows him what he has won since, also when the game has
// ended before he came home.
#pragma once
#include "engine/storage/preferences.h"

class StarsBeforeBattle {
  public:
    static void Note(int map, int stars) {
        Preferences::Instance().SetInt(kMap, map);
        Preferences::Instance().SetInt(kStars, stars);
    }
    // He has seen it all.
    static void NoteSeen() { Note(Map(), kSeen); }

    static bool HasNotSeenMapSince() { return Stars() != kSeen; }  // and has not been home since

    static int Map() { return Preferences::Instance().GetInt(kMap); }
    static int Stars() { return Preferences::Instance().GetInt(kStars, kSeen); }

    static constexpr int kStagesOfLand = 5;
    // A victory there is the first on the last stage of a land.
    static bool HasWonLand() { return Stars() == 0 && Map() > 0 && Map() % kStagesOfLand == 0; }

  private:
    static constexpr int kSeen = 99;
    static constexpr const char *kMap = "set_out_for_map", *kStars = "set_out_with_stars";
};
