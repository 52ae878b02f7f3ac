// Where the tower ring has room: near its tower, whole on the screen, and clear of whatever else a finger may
// mean there. All places are those of the battle screen's canvas.
#pragma once
#include <vector>

#include "engine/core/math.h"

class RingLayout {
  public:
    RingLayout(Vec2 center, const Rect& screen);

    // No button should lie within `reach` of the box. The more it weighs, the more gives way to it.
    void Avoid(const Rect& box, float reach, float weight);

    // Who builds by habit finds each button at its usual place around the ring's middle: where something is
    // in the way, the ring moves as a whole. Answers how far.
    Vec2 Arrange(const std::vector<Vec2>& buttons) const;

  private:
    struct Obstacle {
        Rect box;
        float reach, weight;
    };
    float CostOf(Vec2 button) const;

    Vec2 center;
    Rect room;  // a button whose middle lies there is whole on the screen
    std::vector<Obstacle> obstacles;
};
