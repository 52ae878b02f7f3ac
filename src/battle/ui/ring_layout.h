// Where the tower ring has room for its buttons: around its tower, and clear of whatever else a finger may
// mean there. All places are those of the battle screen's canvas.
#pragma once
#include <span>
#include <vector>

#include "engine/core/math.h"

class RingLayout {
  public:
    RingLayout(Vec2 center, const Rect& screen);

    // No button should lie within `reach` of the box. The more it weighs, the more gives way to it.
    void Avoid(const Rect& box, float reach, float weight);

    // Moves buttons from their usual places around the ring's middle to where nothing is in their way: each
    // of them along the ring or outside of it, and, where that is not enough, the ring as a whole. The first
    // ones choose first. Answers how far the ring has moved.
    Vec2 Arrange(std::vector<Vec2>& buttons) const;

  private:
    struct Obstacle {
        Rect box;
        float reach, weight;
    };
    struct Choice {
        Vec2 place;
        float cost;
    };
    // The best place for one button of a ring that has moved so far, beside those that have chosen.
    Choice Choose(Vec2 usual, Vec2 ringMove, std::span<const Vec2> taken) const;
    float CostOf(Vec2 button) const;

    Vec2 center;
    Rect room;  // a button whose middle lies there is whole on the screen
    std::vector<Obstacle> obstacles;
};
