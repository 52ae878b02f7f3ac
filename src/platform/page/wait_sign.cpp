// The page lays an hourglass over the game, and beside it the way back for phones without a back key.
#include "engine/draw/wait_sign.h"

#include <emscripten.h>

// clang-format off
EM_JS(void, ShowHourglass, (bool shows, bool hasWayBack), { Module.showHourglass(shows, hasWayBack); });
// clang-format on

void WaitSign::Show(bool shows) { ShowHourglass(isShown = shows, hasWayBack); }
