// Tells the player that pictures which he waits for are on their way. It lies over the game's own picture and
// needs none of its pages: so it comes however busy the line is, and nothing ever waits for it.
#pragma once

struct WaitSign {
    static inline bool isAsked = false;  // for this frame: the next screen's pictures have not come yet
    static inline bool isShown = false;
    // He has not seen yet what lies under his finger.
    static inline bool takesTouches = false;
    // The back key puts away what he waits for: the sign has a button for those who have no such key.
    static inline bool hasWayBack = false;

    static void Show(bool shows);
};
