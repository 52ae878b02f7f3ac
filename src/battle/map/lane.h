// One lane of a path: the points that an enemy passes on its way from its gate to the player's flag.
#pragma once
#include <vector>

#include "engine/core/enum_names.h"
#include "engine/core/math.h"
#include "engine/core/ref.h"

ENUM(LANE, LEFT, MID, RIGHT)

// The map owns its lanes; enemies hold a Ref.
class Lane : public Referable {
  public:
    std::vector<Vec2> points;
    float length = 0;
    LANE myLane = LANE::LEFT;

    // What stands higher lies further back, by a tenth of its height.
    static float Between(Vec2 a, Vec2 b);
    void AddPoint(Vec2 point);
    // The point to walk to for whoever enters the lane at that place.
    int NextPointFrom(Vec2 position) const;
    std::vector<Vec2> PointsAhead(Vec2 position) const;
    // The rest of the lane; its length stays that of the whole.
    Lane RemainingLane(Vec2 position) const;
};
