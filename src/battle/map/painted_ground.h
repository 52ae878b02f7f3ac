// The painted pictures of a map. What the player defends is part of them, so when a life is lost they are
// drawn as a net of small pieces, of which those on the building shudder and blush.
#pragma once
#include "engine/draw/draw.h"

class PaintedGround final : public SpriteRenderer {
  public:
    static void Describe(Type<PaintedGround>& t) { t.Base<SpriteRenderer>(); }
    // The building above the banners of this goal, or the one that its map marks as "defended".
    static void Shudder(const SceneObject& goal);

    void Draw(Painter& painter, const Matrix& toScreen) override;

  private:
    Vec2 building;  // its middle, in the world
    double struckAt = -1;
};
