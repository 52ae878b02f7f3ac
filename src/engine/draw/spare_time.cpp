/*
 * Runs work as a routine that waits for the end of a frame with time left, does one part there,
 * and repeats this until a part answers true.
 */
#include "engine/draw/spare_time.h"

#include "engine/core/app.h"
#include "engine/draw/pages.h"
#include "engine/scene/world.h"

static bool HasTime() { return App::isHeadless || Pages::HasFrameTime(BackgroundLoading::Priority::Later); }

static Routine DoWhenIdle(std::function<bool()> part) {
    co_await RealSeconds(0.4f);  // a screen that is opening has enough to do
    // Shared by all such routines, so two of them never work in the same frame.
    static uint64_t lastFrame;
    do {
        do {
            co_await EndOfFrame();
        } while (lastFrame == World::Instance().FrameCount() || !HasTime());
        lastFrame = World::Instance().FrameCount();
    } while (!part());
}

void SpareTime::DoInParts(std::function<bool()> part) {
    World::Instance().Start(DoWhenIdle(std::move(part)));
}
void SpareTime::Do(std::function<void()> work) {
    DoInParts([work = std::move(work)] { return work(), true; });
}
