// How a crowd is drawn, so that one can read it: fighters stand side by side, enemies give way to ours, ours
// come before whoever would hide them, and the rear ranks of the enemy are a tone darker. Only their pictures
// change: where they are, and so the battle, stays as it is.
#pragma once
#include <functional>

#include "engine/draw/draw.h"

// On a unit that takes room in a crowd, after its presence.
class CrowdMember final : public Component {
  public:
    static void Describe(Type<CrowdMember>& t);
    float leeway = 0.65f;    // how far it gives way, in rooms; a finger on its picture still has to find it
    bool standsOut = false;  // never in the dark, for it serves a whole crowd; bosses and fliers neither

    void OnEnable() override;
    void OnDisable() override;
};

// One in a battle: moves the pictures a little in each frame.
class CrowdLayout final : public Component {
  public:
    static void Describe(Type<CrowdLayout>& t) { t.Base<Component>(); }
    void OnWake() override;
    void Frame() override;
    // The ground has been struck there: a wave runs outwards, throws everybody up and has them look back.
    static void ShakeCrowd(Vec2 place);
    // Soldiers and enemies on foot who live: the middle of the picture, and its height from 1 for a man
    // to 1.5.
    static void ForEachWalker(const std::function<void(Vec2 middle, float height)>& visit);

  private:
    static void ArrangeCrowd();
    double lastTime = 0, nextCheck = 0;
};
