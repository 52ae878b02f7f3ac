// Where the tower ring has room for its buttons: around its tower, and clear of whatever else a finger may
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
    // in the way, the ring moves as a whole. Where that is not enough it turns and closes to a fan, in which
    // they keep their order, and in the narrowest places each looks for room by itself. The first one gets
    // the best room. Answers how far the ring has moved.
    Vec2 Arrange(std::vector<Vec2>& buttons) const;

  private:
    struct Obstacle {
        Rect box;
        float reach, weight;
    };
    struct Layout {
        Vec2 move;
        std::vector<Vec2> places;
        float cost;
    };
    void TryWhole(const std::vector<Vec2>& usual, Layout& best) const;
    void TryFans(const std::vector<Vec2>& usual, Layout& best) const;
    void TryEach(const std::vector<Vec2>& usual, Layout& best) const;
    // A small step of one button shows its price, or uncovers what it still touches.
    void Settle(Layout& best) const;
    // Takes its place when these are better.
    void Compare(const std::vector<Vec2>& places, const std::vector<Vec2>& usual, Vec2 move,
                 Layout& best) const;
    float CostOf(Vec2 button) const;

    Vec2 center;
    Rect room;  // a button whose middle lies there is whole on the screen
    std::vector<Obstacle> obstacles;
};
