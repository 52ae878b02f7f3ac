// Where a frame differs from the one before it: while only little things move, just their places are drawn
// anew.
#pragma once
#include <vector>

#include "engine/core/math.h"

struct LittleChanges {
    // In which the painters differ that were compared last; none when they are the same, or differ in too
    // much.
    static inline std::vector<Rect> places;
    // Answers false when it is too much together with the others.
    static bool Add(const Rect& place, Vec2 screen);
};
