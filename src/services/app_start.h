// What the game does once a run besides showing its title: it takes the device's language, and tells those
// who count who has come to play.
#pragma once
#include "engine/scene/world.h"

struct AppStart {
    // The build's language stays when the game does not speak the device's.
    static void SetDefaultLanguageFromDevice();
    // Whether nothing that this player does may be counted.
    static bool IgnoresTracking();
    // When the player has come to play: tells who he is and what he owns.
    static Routine ReportWhenSettled();

  private:
    static Routine CaptureAtEndOfFrame();

  public:
    // ---- nobody calls these at present ----
    // Writes the next picture of the screen into the folder of the player's data.
    static void CaptureScreen();
};
