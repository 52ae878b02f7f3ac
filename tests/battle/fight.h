// Whole battles, fought to their end by one of the program's own players.
#pragma once
#include "battle/core/enemy_spawner.h"
#include "battle/core/game_controller.h"
#include "battle/core/map_controller.h"
#include "battle/core/wave_controller.h"
#include "battle/enemies/base_enemy.h"
#include "data/data_storage.h"
#include "engine/app.h"
#include "engine/scene_file.h"
#include "player/base_user.h"

// One battle of the campaign, fought to its end by one of the program's own players.
struct Result {
    RewardGamePlayData data;
    std::string course;  // what happened when, to the last number
};

inline Result Fight(int map, const char* player, uint64_t seed, int speed) {
    World world;
    DataStorage::Instance().LoadData();
    App::player = player;
    App::seed = seed;
    StartGameData::SetData(GameMode::CAMPAIGN, DifficultyType::NORMAL, map, 0);
    StartGameData::ChooseHeroes({0, 2, 4});
    LoadScene("GamePlay", world.Root());
    GameController& game = *GameController::Instance();
    game.PlayGame();

    Result result;
    bool isOver = false;
    Callback<const RewardGamePlayData&> finish(&game, "test", [&](const RewardGamePlayData& data) {
        result.data = data;
        isOver = true;
    });
    GameController::finished += finish;
    while (!game.isReady) world.RunFrame(World::kStep);
    const uint64_t start = world.StepCount();
    world.On(Turn::Update) += Callback<>(&game, "test", [&] {
        if (isOver || (world.StepCount() - start) % 600 != 0) return;
        const GamePlay::GameData& state = GamePlay::GameData::Instance();
        result.course += std::to_string(state.CurrentWave()) + ": " + std::to_string(state.Gold()) + " " +
                         std::to_string(state.CurrentHealth());
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->poolEnemyActive)
            result.course += " " + std::to_string(enemy->id) + "@" + std::to_string(enemy->Position().x) +
                             "/" + std::to_string(enemy->health);
        result.course += "\n";
    });
    world.SetTimeScale(static_cast<float>(speed));
    while (!isOver && world.StepCount() - start < 3000 * 60) world.RunFrame(World::kStep);
    GameController::finished -= finish;
    App::player.clear();
    return result;
}
