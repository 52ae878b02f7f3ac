// The program around the game: where it keeps its files, and what the system tells it.
#pragma once
#include <cstdint>
#include <string>

#include "engine/core/signal.h"

class App {
  public:
    static constexpr std::string_view kVersion = "1.0.0";
    // The player's record and settings; empty: nothing outlives the run.
    static inline std::string dataFolder;
    static inline uint64_t seed = 1;        // all dice of the run follow from it
    static inline bool isHeadless = false;  // no window and no sound
    static inline int frameRate = 60;       // the most frames a second; fewer spare the battery
    static inline std::string player;       // who fights every battle that opens: "sensible"; empty: the user

    static inline int map = -1;  // the battle that the title's touch begins; below 0: the usual way

    // The system takes the screen away (true) or gives it back. Nothing may run after a pause: whatever has
    // to happen is done when the handler returns.
    static inline Signal<bool> backgroundChanged{SignalOption::Isolated};
    // After a pause was told, and before the program ends: whoever holds unsaved records writes them now.
    static inline Signal<> save{SignalOption::Isolated};
    static inline Signal<> lowMemory{SignalOption::Isolated};
    // Nobody sees the game now, so it keeps little memory.
    static inline Signal<> hidden{SignalOption::Isolated};

    static inline bool runsInBackground = false;  // frames go on there, as long as the system lets them
    static bool IsInBackground() { return isInBackground; }
    // Tells `backgroundChanged`, saves on the way into the background, and then tells `hidden`.
    static void SetInBackground(bool value);
    // The same, but it is there again at any moment: a phone is only held upright.
    static void SetCovered(bool value);
    // Tells `save` and waits until all is on the disk.
    static void SaveNow();

    // Ends the program after this frame.
    static void Quit() { isQuitting = true; }
    static bool IsQuitting() { return isQuitting; }

  private:
    static inline bool isQuitting = false;
    static inline bool isInBackground = false;
};
