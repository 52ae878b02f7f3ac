// Who fought in a battle, as it is told to whoever counts.
#pragma once
#include <vector>

#include "engine/scene/object.h"

class BaseTower;

struct HeroAnalytics {
    int hero_id = 0;
    int level_hero = 0;
    int skills = 0;     // that he has cast
    int revive = 0;     // how often he came back
    int timeAlive = 0;  // seconds, in the colosseum
};

struct TowerAnalytics {
    Ref<BaseTower> builtTower;  // the tower itself
    int tower_id = 0;
    int tower_level = 0;
    int skill_1 = 0;
    int skill_2 = 0;
};

struct StageFighters {
    std::vector<HeroAnalytics> heroes;   // in the order in which they first came
    std::vector<TowerAnalytics> towers;  // that stand
    std::vector<TowerAnalytics> towersSell;
};
