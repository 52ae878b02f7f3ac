// What a round button of the battle's controls hides of the field, as the camera stood when it was made.
#pragma once
#include "engine/core/math.h"

class FieldBelow {
  public:
    FieldBelow() = default;
    explicit FieldBelow(Vec2 middle);  // of the button, in pixels of the window

    bool HasPlace(float size = 0.7f) const;  // for a tower, so far around its middle
    bool HasRoad() const;
    bool HasFight() const;  // or a hero

  private:
    // Whether the button touches a round thing of the world.
    bool Reaches(Vec2 thing, float itsRadius) const { return Distance(center, thing) < radius + itsRadius; }

    Vec2 center;
    float radius = 0;
};
