// Where the ring of buttons stands so that it belongs to its own place, and to no other: that one lies within
// it, whole to be seen, and all others outside. No button is cut off, or comes near to a control. All places
// are those of the battle screen's canvas.
#pragma once
#include <vector>

#include "engine/core/math.h"

class RingLayout {
  public:
    // The middles of its buttons, seen from its own.
    RingLayout(std::vector<Vec2> buttons, const Rect& screen);

    // What lies over the field: no button comes near it.
    void KeepClear(const Rect& box) { controls.push_back(box); }
    // What a finger may mean on the map, as another place for a tower, seen from the ring's.
    void AddNeighbour(Vec2 way) { neighbours.push_back(way); }

    struct Spot {
        Vec2 place;  // where the map brings it
        Vec2 aside;  // from there to the ring's middle
        bool isPlain = false;
        float cost = INFINITY;
    };
    // The map can move the place within `reach`. It does so first, and what is left of the way the ring
    // moves.
    Spot Find(Vec2 place, const Rect& reach) const;

  private:
    int Doubts(Vec2 middle, Vec2 place) const;
    float Trouble(Vec2 middle) const;

    std::vector<Vec2> buttons;
    Rect room;  // for their middles
    std::vector<Rect> controls;
    std::vector<Vec2> neighbours;
};
