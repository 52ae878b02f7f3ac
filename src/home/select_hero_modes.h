// What the way into a battle shows and does for one mode: a FeatureRow.
#pragma once
#include <functional>
#include <string>

#include "data/game_mode.h"
#include "data/names/loc_keys.h"
#include "engine/core/callback.h"
#include "framework/rows/feature_row.h"

struct SelectHeroMode {
    GameMode mode = GameMode::NONE;
    int order = 0;
    std::string (*icon)(int mapId) = nullptr;
    std::string_view detailsKey = LocalizeKey::MAP_DETAILS;  // the map's id follows
    std::string_view storyKey{};  // what it tells of every map in place of those details
    int eventHero = -1;           // who always comes along, at a level that is lent to him
    // Of an event: the highest that is open. The campaign goes by its stars; other modes have no choice.
    std::function<DifficultyType()> nextDifficulty{};
    std::function<int()> mapId{};  // where the mode names it; else the one that was chosen
    // At the touch on START, before anything is chosen. Calls `paid`, or tells the player why not.
    std::function<void(Action paid)> pay{};
};
