/*
 * Calls the frame until the program quits, and between calls sleeps for as long as the frame's
 * answer allows.
 */
#include "engine/core/frames.h"

#include <SDL.h>

#include "engine/core/app.h"

void Frames::Run(std::function<Next()> frame, std::function<void()> end) {
    constexpr int kIdleWait = 50;  // ms; the steps of that time still fit into one frame at triple speed
    const double frequency = static_cast<double>(SDL_GetPerformanceFrequency());
    while (!App::IsQuitting()) {
        const uint64_t begin = SDL_GetPerformanceCounter();
        const Next next = frame();
        if (next == Next::Return) {
            // Without a place to put it, the event stays queued for the next frame.
            SDL_WaitEvent(nullptr);
            continue;
        }
        if (next == Next::Change && SDL_WaitEventTimeout(nullptr, kIdleWait)) continue;
        const double passed = static_cast<double>(SDL_GetPerformanceCounter() - begin) / frequency;
        const double early = 1.0 / App::frameRate - passed;
        // Sleeps a little less than what is left, since a delay may last longer than asked.
        if (early > 0.002) SDL_Delay(static_cast<Uint32>(early * 1000 - 1));
    }
    end();
}
