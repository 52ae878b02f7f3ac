// What a player could not read or reach on the screen as it stands, in his language and on his device:
// letters that are cut, too large for their place or laid over others, keys and English words, controls off
// the screen or so close to others that a finger presses those.
//
// "set faults on" looks at every screen that a play opens, and names each fault once on standard output.
#pragma once
#include <map>
#include <string>

#include "engine/core/math.h"

// "cut: SCENE/OBJECT: \"text\"", and where it is on the screen.
std::map<std::string, Vec2> FindScreenFaults();
