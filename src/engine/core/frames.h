// When the frames of a played game come: a program waits for its display, a page is called by its browser.
#pragma once
#include <functional>

struct Frames {
    // What the one after this can wait for.
    enum class Next {
        Display,  // that it can be shown
        Change,   // nothing has changed for a while: it is looked at less often, until something happens
        Return    // nobody sees the game
    };
    // Until the program quits; then comes `end`. In a browser this returns at once, and they come after it.
    static void Run(std::function<Next()> frame, std::function<void()> end);
};
