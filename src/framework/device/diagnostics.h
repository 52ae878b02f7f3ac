// Aids for whoever works on the game.
#pragma once
#include "engine/canvas/canvas.h"

// Shows in the upper left corner how long frames take.
class FPS final : public Component {
  public:
    float updateInterval = 0.5f;  // seconds between two numbers
    static void Describe(Type<FPS>& t);
    void OnEnable() override;
    void OnDisable() override;
    void Frame() override;

  private:
    Ref<SceneObject> shown;
    float deltaTime = 0;  // a frame's time, smoothed
    float timeLeft = 0;
    int frames = 0;
};

ENUM(ColorDebugEnum, Normal, Red, Yellow, Blue, Black, Green)
struct MyDebug {
    // ---- nobody calls these at present ----
    // The word for it in a colour tag.
    static std::string GetColor(ColorDebugEnum color);
};

struct UnitDepth {
    // ---- nobody calls these at present ----
    // Lets the sprites of a unit stand in front of what lies further up.
    static void StandByDepth(SceneObject& unit);
};
