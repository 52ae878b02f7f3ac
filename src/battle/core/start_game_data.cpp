/*
 * Holds the choices for the next battle: mode, difficulty, map, heroes and items. They are shared
 * by the whole program, and each choice replaces the last. The questions at the end answer from
 * these choices, and IsLent also from the player's saved progress.
 */
#include "battle/core/start_game_data.h"

#include "data/game_limits.h"
#include "data/hero_type.h"
#include "engine/log.h"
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

// The saved heroes are looked up by selectedMode, so the mode must be chosen first. If none are
// saved for it, the list from ConfigStatics takes their place.
void StartGameData::ChooseLastHeroes() {
    selectedHeroes = BaseUser::Instance().SettingData.GetAllSlotHeroId(selectedMode);
    if (selectedHeroes.empty())
        selectedHeroes.assign(ConfigStatics::HERO_ID_NOT_BUY.begin(), ConfigStatics::HERO_ID_NOT_BUY.end());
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

// A hero is lent only on one campaign map at normal difficulty, while that map has a record
// without a star and the player has not unlocked the hero. So Gale is lent on map 2 at 0 stars,
// and no longer at 1. GetMap is tested for null before its stars are read.
static bool IsLent(int mapId, int heroId) {
    return StartGameData::selectedMapId == mapId && StartGameData::selectedMode == GameMode::CAMPAIGN &&
           StartGameData::selectedDifficulty == DifficultyType::NORMAL &&
           BaseUser::Instance().InfoData.GetMap(mapId) &&
           BaseUser::Instance().InfoData.GetMap(mapId)->star < 1 &&
           !BaseUser::Instance().InfoData.CheckUnlockHero(heroId);
}
bool StartGameData::IsForceZivado() { return IsLent(1, static_cast<int>(HeroType::Zivado)); }
bool StartGameData::IsForceGale() { return IsLent(2, static_cast<int>(HeroType::Gale)); }
