/*
 * Holds the writers of the player's choice of battle, which is kept in static fields, and the
 * questions answered from it. Choose runs the three narrower setters in a row. Heroes and powers
 * are set on their own, so they keep their earlier values until somebody changes them. Who is lent
 * a hero depends on the choice and on the saved progress together.
 */
#include "battle/flow/chosen_battle.h"

#include "data/game_limits.h"
#include "data/hero_type.h"
#include "engine/core/log.h"
#include "player/base_user.h"

void ChosenBattle::ChooseMode(GameMode mode) {
    selectedMode = mode;
    Log::Info("Selected mode: " + ToText(mode));
}

void ChosenBattle::ChooseDifficulty(DifficultyType difficulty) {
    selectedDifficulty = difficulty;
    Log::Info("Selected difficulty: " + ToText(difficulty));
}

void ChosenBattle::ChooseMap(int mapId, int world) {
    // Each call overwrites both ids, so whoever needs another selectedMapDataId has to set it
    // afterwards.
    selectedMapId = selectedMapDataId = mapId;
    worldNumber = world;
    Log::Info("Selected map: " + std::to_string(mapId));
}

void ChosenBattle::Choose(GameMode gameMode, DifficultyType difficultyType, int mapId, int world) {
    ChooseMode(gameMode);
    ChooseDifficulty(difficultyType);
    ChooseMap(mapId, world);
}

void ChosenBattle::AllowPowers(int quantity) {
    powersAllowed = quantity;
    Log::Info("Selected items: " + std::to_string(quantity));
}

void ChosenBattle::Reset() {
    selectedMapId = worldNumber = 0;
    selectedDifficulty = DifficultyType::NORMAL;
    selectedMode = GameMode::CAMPAIGN;
    // One entry, the hero with id 0, and not an empty list.
    selectedHeroes = {0};
    powersAllowed = 1000;
}

bool ChosenBattle::IsPrologue() {
    return selectedMode == GameMode::CAMPAIGN && selectedMapId == ConfigStatics::MapTutorialId;
}

bool ChosenBattle::IsHeroLent(int mapId, GameMode mode, DifficultyType difficulty) {
    // Gale is also picked for maps other than 2, but the next line turns those away.
    const HeroType hero = mapId == 1 ? HeroType::Zivado : HeroType::Gale;
    if ((mapId != 1 && mapId != 2) || mode != GameMode::CAMPAIGN || difficulty != DifficultyType::NORMAL)
        return false;
    const auto& info = BaseUser::Instance().ProgressData;
    const MapItem* map = info.GetMap(mapId);
    // The loan ends with the first star, or as soon as the player owns the hero.
    return map && map->star < 1 && !info.HasHero(static_cast<int>(hero));
}
static bool IsLentNow(int mapId) {
    return ChosenBattle::selectedMapId == mapId &&
           ChosenBattle::IsHeroLent(mapId, ChosenBattle::selectedMode, ChosenBattle::selectedDifficulty);
}
bool ChosenBattle::IsZivadoLent() { return IsLentNow(1); }
bool ChosenBattle::IsGaleLent() { return IsLentNow(2); }
