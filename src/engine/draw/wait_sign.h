// Lies over the picture when that has stood still for a while, as another one has not come yet.
#pragma once
#include "engine/canvas/canvas.h"

struct WaitSign {
    static inline Ref<Canvas> canvas;  // off while nobody waits
    // Nobody sees what he would touch now.
    static bool IsShown() { return canvas && canvas->IsActive(); }
    // False while its own pictures are on their way.
    static bool Draw(Painter& painter);
};
