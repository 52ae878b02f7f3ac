// Where the ring of buttons stands: around its own place, with no button cut off or near to a control. All
// places are those of the battle screen's canvas.
#pragma once
#include <vector>

#include "engine/core/math.h"

class RingLayout {
  public:
    // The middles of its buttons, seen from its own.
    RingLayout(std::vector<Vec2> buttons, const Rect& screen);

    // What lies over the field: no button comes near it.
    void AvoidControl(const Rect& box) { controls.push_back(box); }

    struct Spot {
        Vec2 place;  // where the map brings it
        Vec2 aside;  // from there to the ring's middle
        float cost = INFINITY;
    };
    // The map can move the place within `reach`. It does so first, and what is left of the way the ring
    // moves.
    Spot Find(Vec2 place, const Rect& reach) const;

  private:
    bool IsWithin(Vec2 aside) const;
    float Penalty(Vec2 middle) const;

    std::vector<Vec2> buttons;
    Rect room;  // for its middle, so that no button is cut off
    std::vector<Rect> controls;
};
