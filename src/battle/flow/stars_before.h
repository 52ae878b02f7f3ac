// What the player set out from: the map of the world shows him what he has won since.
#pragma once

struct StarsBefore {
    static constexpr int kSeen = 99;        // there is nothing new to show
    static inline int onChosenMap = kSeen;  // when he left for it
};
