// Which battle the player has chosen: menus write it, the battle and its replays read it. It lives as long as
// the app runs and is never saved.
#pragma once
#include <vector>

#include "data/game_mode.h"

struct ChosenBattle {
    static inline int selectedMapId = 0;      // within its mode
    static inline int selectedMapDataId = 0;  // the place of its table, for the modes that read it by place
    static inline DifficultyType selectedDifficulty = DifficultyType::NORMAL;
    static inline GameMode selectedMode = GameMode::CAMPAIGN;
    static inline std::vector<int> selectedHeroes;  // in the order of their slots
    static inline int powersAllowed = 0;            // power items that the battle allows
    static inline int worldNumber = 0;

    static void ChooseMode(GameMode mode);
    static void ChooseDifficulty(DifficultyType difficulty);
    static void ChooseMap(int mapId, int world);
    static void Choose(GameMode gameMode, DifficultyType difficultyType, int mapId, int world);
    static void ChooseHeroes(std::vector<int> heroes) { selectedHeroes = std::move(heroes); }
    static void AllowPowers(int quantity);
    // The first map at its easiest, with the first hero.
    static void Reset();

    static bool IsPrologue();
    // Until they are won, the first two maps lend the player a hero whom he does not own, and cost no energy.
    static bool IsHeroLent(int mapId, GameMode mode, DifficultyType difficulty);
    static bool IsZivadoLent();
    static bool IsGaleLent();
};
