// The Grid of a scroll view's cards. They stand as far apart as its window needs to end between two of them
// wherever the row does.
#pragma once
#include "engine/canvas/canvas.h"

class CardRow final : public Component {
  public:
    static void Describe(Type<CardRow>& t) { t.Base<Component>(); }
    void OnEnable() override { Frame(); }
    void Frame() override;

  private:
    float closest = 0;  // the gap that was written
};
