// Cards that fill their place on every screen. It stands beside a Grid: one row, or one column. Across it the
// cards are as large as the place, along it they share what is left; too few to fill it stand in the middle.
// A row that scrolls is drawn a little larger on a tall screen.
#pragma once
#include "engine/canvas/canvas.h"

class CardGrid final : public Component {
  public:
    float largest = 1.25f;  // that scale

    static void Describe(Type<CardGrid>& t);
    void OnEnable() override { Frame(); }
    void Frame() override;

  private:
    Vec2 card;     // as it was drawn
    Rect padding;  // as it was written
};
