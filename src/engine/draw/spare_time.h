// For what will be needed soon and can be made before: the next screen's objects, say.
#pragma once
#include <functional>

struct SpareTime {
    // In a moment, at the end of a frame that has time left for it; one such work in each.
    static void Do(std::function<void()> work);
    // The same for what would take too long at once: a part in each such frame, until one says that it was
    // the last.
    static void DoInParts(std::function<bool()> part);
};
