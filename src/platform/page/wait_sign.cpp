// The page lays an hourglass over the game.
#include "engine/draw/wait_sign.h"

#include <emscripten.h>

// clang-format off
EM_JS(void, ShowHourglass, (bool shows), { Module.showHourglass(shows); });
// clang-format on

void WaitSign::Show(bool shows) { ShowHourglass(isShown = shows); }
