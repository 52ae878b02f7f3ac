// What a round button of the battle's controls would hide of the field, as the camera stands now. `middle` is
// the button's, in pixels of the window.
#pragma once
#include "engine/core/math.h"

namespace FieldBelow {

bool HasPlace(Vec2 middle);  // for a tower
bool HasRoad(Vec2 middle);
bool HasHero(Vec2 middle);

}  // namespace FieldBelow
