// What the page around the game tells it.
#include <SDL.h>
#include <emscripten.h>

#include "engine/core/app.h"

extern "C" {

// Something lies over the game, or no longer does.
EMSCRIPTEN_KEEPALIVE void Cover(int isCovered) { App::SetCovered(isCovered != 0); }

// The browser has lost what draws the game, and has it back.
EMSCRIPTEN_KEEPALIVE void RenewScreen() {
    SDL_Event event{};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
}

// The way back that a phone has outside the page.
EMSCRIPTEN_KEEPALIVE void Back() {
    SDL_Event key{};
    key.key.keysym.sym = SDLK_AC_BACK;
    for (Uint32 type : {SDL_KEYDOWN, SDL_KEYUP}) {
        key.type = type;
        SDL_PushEvent(&key);
    }
}
}
