// The picture of a loading screen hides everything below its canvas until it begins to fade: that is not
// drawn, and the loading screen does not wait for it.
#pragma once
#include "engine/canvas/canvas.h"

struct ScreenCover {
    static inline Ref<CanvasGroup> picture;
    static inline bool isSeen = false;  // the window shows it
    static bool IsComing() { return picture && picture->IsActive() && !isSeen; }
    // What it hides has to be there when it goes. Follows a DrawScene.
    static void AskForHidden();
};
