// A frame as the game draws it. What it misses it waits for, so that the next one has it.
#pragma once
#include <SDL.h>

#include "engine/draw/draw.h"
#include "engine/draw/pages.h"
#include "engine/draw/shared_pages.h"

inline void BeginFrame() {
    if (!Pages::IsFrameComplete()) Pages::WaitForAll();
    Pages::UploadArrived();
    SharedPages::Restart();
}
inline void ComposeFrame(Painter& painter) {
    BeginFrame();
    painter.Clear();
    DrawScene(painter);
}

// Only one pixel may be painted, so that the painting itself does not count.
inline void PaintOnePixel() {
    constexpr SDL_Rect kOnePixel{0, 0, 1, 1};
    SDL_RenderSetClipRect(Pages::renderer, &kOnePixel);
}
// Returns the calls that it took.
inline int DrawFrame(Painter& painter) {
    ComposeFrame(painter);
    PaintOnePixel();
    const int calls = painter.Submit(*Pages::renderer);
    SDL_RenderFlush(Pages::renderer);
    return calls;
}
