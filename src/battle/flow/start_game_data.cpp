/*
 * Keeps the choices for the next battle in static fields: mode, difficulty, map, world, heroes and
 * number of items. The Choose methods set and log one choice at a time, and SetData goes through
 * three of them. The questions at the end judge these fields as they are at that moment, so the
 * answers hold only once the choice is complete.
 */
#include "battle/flow/start_game_data.h"

#include "data/game_limits.h"
#include "data/hero_type.h"
#include "engine/core/log.h"
#include "player/base_user.h"

void StartGameData::ChooseMode(GameMode mode) {
    selectedMode = mode;
    Log::Info("Selected mode: " + ToText(mode));
}

void StartGameData::ChooseDifficulty(DifficultyType difficulty) {
    selectedDifficulty = difficulty;
    Log::Info("Selected difficulty: " + ToText(difficulty));
}

void StartGameData::ChooseMap(int mapId, int world) {
    selectedMapId = selectedMapDataId = mapId;
    World = world;
    Log::Info("Selected map: " + std::to_string(mapId));
}

void StartGameData::SetData(GameMode gameMode, DifficultyType difficultyType, int mapId, int world) {
    ChooseMode(gameMode);
    ChooseDifficulty(difficultyType);
    ChooseMap(mapId, world);
}

void StartGameData::ChooseNumberItem(int quantity) {
    numberItem = quantity;
    Log::Info("Selected items: " + std::to_string(quantity));
}

void StartGameData::Reset() {
    selectedMapId = World = 0;
    selectedDifficulty = DifficultyType::NORMAL;
    selectedMode = GameMode::CAMPAIGN;
    selectedHeroes = {0};
    numberItem = 1000;
}

bool StartGameData::IsFirstTutorial() {
    return selectedMode == GameMode::CAMPAIGN && selectedMapId == ConfigStatics::MapTutorialId;
}

// A hero is lent on map 1 or 2 until it has a star or the player owns him. Map 2 with star 0 and
// Gale locked gives true, with star 1 false. Map 7 also picks Gale here, but the next check
// refuses it.
bool StartGameData::IsHeroLent(int mapId, GameMode mode, DifficultyType difficulty) {
    const HeroType hero = mapId == 1 ? HeroType::Zivado : HeroType::Gale;
    if ((mapId != 1 && mapId != 2) || mode != GameMode::CAMPAIGN || difficulty != DifficultyType::NORMAL)
        return false;
    const auto& info = BaseUser::Instance().InfoData;
    const MapItem* map = info.GetMap(mapId);
    return map && map->star < 1 && !info.CheckUnlockHero(static_cast<int>(hero));
}
static bool IsLentNow(int mapId) {
    return StartGameData::selectedMapId == mapId &&
           StartGameData::IsHeroLent(mapId, StartGameData::selectedMode, StartGameData::selectedDifficulty);
}
bool StartGameData::IsForceZivado() { return IsLentNow(1); }
bool StartGameData::IsForceGale() { return IsLentNow(2); }
