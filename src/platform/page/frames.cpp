// The browser calls for each frame, and nothing may wait within one.
#include "engine/core/frames.h"

#include <SDL.h>
#include <emscripten.h>
#include <emscripten/html5.h>

#include "engine/core/app.h"

namespace {

using Next = Frames::Next;

std::function<Next()> frame;
std::function<void()> end;
Next next = Next::Display;
double due = 0;  // ms

void CallFrame() {
    constexpr double kIdleWait = 50, kEarly = 3;
    const double now = emscripten_get_now();
    const bool hasEvents = SDL_HasEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
    if (now < due - kEarly && !(next == Next::Change && hasEvents)) return;
    next = frame();
    // A display may be faster than the game, but not by whole times.
    const double wait = next == Next::Change ? kIdleWait : 1000.0 / App::frameRate;
    due = std::max(due + wait, now);
    if (!App::IsQuitting()) return;
    emscripten_cancel_main_loop();
    end();
    EM_ASM({
        if (Module.ended) Module.ended();
    });
}

// Whoever leaves the page may never come back to it.
EM_BOOL OnVisibility(int, const EmscriptenVisibilityChangeEvent* event, void*) {
    App::SetInBackground(event->hidden);
    return true;
}

}  // namespace

void Frames::Run(std::function<Next()> eachFrame, std::function<void()> atEnd) {
    frame = std::move(eachFrame);
    end = std::move(atEnd);
    emscripten_set_visibilitychange_callback(nullptr, true, OnVisibility);
    emscripten_set_main_loop(CallFrame, 0, false);
}
