#include "engine/draw/spare_time.h"

#include "engine/core/app.h"
#include "engine/draw/pages.h"
#include "engine/scene/world.h"

static bool HasTime() { return App::isHeadless || Pages::HasTime(Arrivals::Need::Later); }

static Routine IEDo(std::function<void()> work) {
    co_await RealSeconds(0.4f);  // a screen that is opening has enough to do
    static uint64_t lastFrame;
    do {
        co_await EndOfFrame();
    } while (lastFrame == Scene().FrameCount() || !HasTime());
    lastFrame = Scene().FrameCount();
    work();
}

void SpareTime::Do(std::function<void()> work) { Scene().Start(IEDo(std::move(work))); }
