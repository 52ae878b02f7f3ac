// What a round button of the battle's controls hides of the field, as the camera stood when it was made.
#pragma once
#include "engine/core/math.h"

class BaseHero;
class SceneObject;

// Where a hero, his bar and his pin with him, is seen in the window.
Rect PlaceInWindow(const BaseHero& hero);
// Whether something of a living hero is behind this rectangle of the canvas.
bool HidesHero(const SceneObject& control);

class FieldBelow {
  public:
    FieldBelow() = default;
    // The button's middle in pixels of the window; how far it reaches around that, on the reference screen.
    explicit FieldBelow(Vec2 middle, float size = 40);

    bool HidesBuildPoint(float size = 0.7f) const;  // for a tower, so far around its middle
    // From its rim to the nearest living hero, his bar and his pin with him; below 0 it hides something of
    // him.
    float DistanceToHero() const;
    // The hero behind the button whom a finger on its rim touches, or none. Its heart is its own.
    BaseHero* HeroAt(Vec2 finger) const;

  private:
    // Whether the button touches a round thing of the world.
    bool Reaches(Vec2 thing, float itsRadius) const { return Distance(center, thing) < radius + itsRadius; }

    Vec2 center;
    float radius = 0;
};
