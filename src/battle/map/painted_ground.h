// The painted pictures of a map. What the player defends is part of them, and so are the roofs that people
// walk under. When a life is lost or somebody has to be seen, they are drawn as a net of small pieces: those
// on the building shudder and blush, those over people let one look through.
#pragma once
#include <vector>

#include "engine/draw/draw.h"

class PaintedGround final : public SpriteRenderer {
  public:
    static void Describe(Type<PaintedGround>& t) { t.Base<SpriteRenderer>(); }
    // The building above the banners of this goal, or the one that its map marks as "defended".
    static void Shudder(const SceneObject& goal);
    // Whom one has to see through it.
    struct Opening {
        Vec2 middle;  // in the world
        float size = 1;
    };
    std::vector<Opening> openings;

    void Draw(Painter& painter, const Matrix& toScreen) override;

  private:
    void DrawBeyond(Painter& painter, const Matrix& toScreen);
    void LookThrough(Rect inWorld);
    std::vector<float> opacity;  // of the net's knots, while one looks through it
    double lookedAt = 0;
    Vec2 building;  // its middle, in the world
    double struckAt = -1;
};
