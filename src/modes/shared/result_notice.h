// What the player is told about a fight in an arena, once its result shows: that would cover whatever came
// before it.
#pragma once
#include "engine/core/callback.h"

// At once when there is no fight.
void ShowOverResult(Action tell);
