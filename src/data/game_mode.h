// The kinds of battle, and how hard one is.
#pragma once
#include "engine/core/enum_names.h"

ENUM(GameMode, CAMPAIGN, TOURNAMENT, HERO_TRIAL = 3, DAILY_DUNGEON_TOPAZ, CHALLENGE, HALLOWEEN, CHRISTMAS,
     NEWYEAR, COLOSSEUM, TRIALOFGODS, NONE)

ENUM(DifficultyType, NORMAL, NIGHTMARE, HELL)

struct GameStatic {
    // Battles on the maps of the campaign, whatever their difficulty.
    static bool IsCampaignMode(GameMode gameMode) {
        return gameMode == GameMode::CAMPAIGN || gameMode == GameMode::CHALLENGE;
    }
};
