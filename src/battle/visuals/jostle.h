// Fighters who stand in one spot are drawn side by side, so that each can be seen with his bar and his
// states. Only their pictures give way: where they are, and so the battle, stays as it is.
#pragma once
#include "engine/scene/object.h"

// On a unit that takes room in a crowd, after its presence.
class Elbows final : public Component {
  public:
    static void Describe(Type<Elbows>& t);
    float leeway = 0.72f;  // how far it gives way, in rooms; a finger on its picture still has to find it

    void OnEnable() override;
    void OnDisable() override;

  private:
    friend class Jostle;
    Vec2 ownShift;  // where it is drawn when it has room
};

// One in a battle: moves the pictures a little in each frame.
class Jostle final : public Component {
  public:
    static void Describe(Type<Jostle>& t) { t.Base<Component>(); }
    void OnWake() override;
    void Frame() override;

  private:
    static void LookAround();
    double lastTime = 0, nextLook = 0;
};
