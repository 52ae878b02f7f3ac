// Whom the popup HeroLevelUpScene celebrates: they have reached the highest level.
#pragma once
#include <vector>

#include "engine/core/callback.h"

struct HeroLevelUpData {
    std::vector<int> heroes;
    Action Callback;  // once the popup has gone
};
