// Cards that fill their place on every screen. It stands beside a Grid. Across a single row or column they
// are as large as the place, along it, as in several lines, they share what is left; too few to fill it stand
// in the middle. A row that scrolls is drawn a little larger on a tall screen, and its last card in sight is
// cut in two, so that everybody sees that it goes on.
#pragma once
#include "engine/canvas/canvas.h"

class CardGrid final : public Component {
  public:
    float largest = 1.25f;  // that scale
    int lines = 1;          // fewer leave the room of the others free

    static void Describe(Type<CardGrid>& t);
    void OnEnable() override { Frame(); }
    void Frame() override;

  private:
    Vec2 card;     // as it was drawn
    Rect padding;  // as it was written
};
