/*
 * Switches the system's mouse cursor to the hourglass and back, and notes in `isShown` which one
 * stands.
 */
#include "engine/draw/wait_sign.h"

#include <SDL.h>

#include <utility>

void WaitSign::Show(bool shows) {
    static SDL_Cursor* hourglass = nullptr;
    isShown = shows;
    if (shows)
        SDL_SetCursor(hourglass = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_WAIT));
    else
        SDL_FreeCursor(std::exchange(hourglass, nullptr));  // the usual one comes back
}
