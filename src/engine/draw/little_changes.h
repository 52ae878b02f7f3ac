// Where a frame differs from the one before it: while only little things move, just their places are drawn
// anew.
#pragma once
#include <vector>

#include "engine/core/math.h"

// Answers false when it is too much together with the others.
bool AddChangedPlace(std::vector<Rect>& places, const Rect& place, Vec2 screen);
