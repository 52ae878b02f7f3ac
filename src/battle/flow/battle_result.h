// How a battle ended: made by its controller, saved, shown by the result popups and handed to the world map.
#pragma once
#include <functional>
#include <vector>

#include "data/item.h"
#include "engine/core/enum_names.h"

// What the player answered in the pause and result popups, or on the way into a battle.
ENUM(PopupAnswer, Exit, Quit, Replay, Continue, Animation, Play, Error, Feedback, GoToMainMenu,
     ReloadWorldMap, RewardTrialHero, Colosseum, TrialOfGod, None)

// With SELECT_HERO, before a battle.
struct HeroChoiceData {
    std::function<void(PopupAnswer)> callback;
};

struct BattleResult {
    // How far a hero has come in the battle.
    struct Hero {
        int id = 0;
        int Exp = 0;
        int Level = 0;
    };
    bool IsVictory = false;
    bool IsMapUnlocked = false;        // the map had no star before
    bool IsFirstNightmareWin = false;  // the map had none of this difficulty
    bool IsFirstHellWin = false;
    int Star = 0;  // 1 to 3, on nightmare 4 to 6, on hell 7 to 9
    int MapId = 0;
    int Gem = 0;
    std::vector<Hero> ListHero;
    std::function<void(PopupAnswer)> callback;  // what happens after the popup's answer
    int LastWave = 0;
    int LivesLeft = 0;
    int RemainingGold = 0;
    int StageDuration = 0;  // seconds
    int PowerUpUsed = 0;
    std::vector<GiftItem> ListReward;  // of the colosseum and the trial of gods
};
