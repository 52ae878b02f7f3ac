// How something in the world comes and goes, so that nothing appears or vanishes between two frames. It
// changes how its object and all below it are drawn, never where they are, and works that out from the clock
// when somebody looks: a step pays nothing for it.
#pragma once
#include <vector>

#include "engine/draw/draw.h"

class Presence final : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Presence;
    static void Describe(Type<Presence>& t);

    float fadeIn = 0.15f;   // seconds after it is switched on
    float rise = 0;         // seconds in which it grows out of the ground, a little too high at first
    float fadeOut = 0.25f;  // seconds
    bool lingers = true;    // switched off without warning, it is drawn on until it has faded
    Vec2 stray;             // how far beside its place it is drawn, on another side in each life
    float leastSize = 1;    // among many others, as part of its size
    // How it is drawn in this life, as whoever knows its neighbours decides.
    Vec2 shift;      // beside its place
    float near = 0;  // in front of all that is less far before it
    float size = 1;

    // It will be switched off after so much game time, and has faded by then.
    void LeaveIn(float seconds);
    // Around its object's place, along the axes of the world.
    DrawnPose Pose() const;
    // Those that are switched off and may still be seen.
    static const std::vector<Ref<Presence>>& Lingering();

    void OnEnable() override;
    void OnDisable() override;

  private:
    static constexpr double kNever = 1e18;
    // In real time, so that a pause leaves nothing half there.
    double cameAt = 0, leftAt = kNever;
    double goneAt = kNever;  // in game time
};
