// For whoever asks about many points of one moment: each single hit test looks at the whole interface.
#pragma once
#include <functional>

#include "engine/core/math.h"

class Selectable;

class TouchTargets {
  public:
    // What Touches::SelectableAt finds now at each point.
    static std::function<Selectable*(Vec2 screen)> Now();
};
