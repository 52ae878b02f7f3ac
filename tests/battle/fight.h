// Whole battles, fought to their end by one of the program's own players.
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/expected_player.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/map/map_controller.h"
#include "data/data_storage.h"
#include "data/lock_scene.h"
#include "data/names/pool_ids.h"
#include "data/player_view.h"
#include "engine/core/app.h"
#include "engine/scene/scene_file.h"
#include "player/base_user.h"

// What somebody owns who reaches that map without paying, or a part of it.
inline void Own(int map, float part) {
    BaseUser::Forget();
    BaseUser& user = BaseUser::Instance();
    user.LoadData();
    user.InfoData.InitData();  // nothing is left of the battle before
    ExpectedPlayer expected;
    expected.heroLevel = 1 + static_cast<int>(std::lround(0.8f * part * static_cast<float>(map - 1)));
    expected.upgrades = static_cast<int>(std::lround(2 * part * static_cast<float>(map - 1)));
    expected.Become();
}

// One battle of the campaign, fought to its end by one of the program's own players.
struct Result {
    RewardGamePlayData data;
    std::string course;  // what happened when, to the last number
    std::string faults;  // what must not happen in any battle
};

inline Result Fight(int map, const char* player, uint64_t seed, int speed) {
    World world;
    DataStorage::Instance().LoadData();
    App::player = player;
    App::seed = seed;
    StartGameData::SetData(GameMode::CAMPAIGN, DifficultyType::NORMAL, map, 0);
    // The weak player has missed some of what he could own by then.
    Own(map, player == std::string_view("weak") ? 0.7f : 1);
    StartGameData::ChooseHeroes(map == 0 ? std::vector{2, 0, 3, 4} : std::vector{0, 2});
    if (StartGameData::IsForceZivado())
        StartGameData::selectedHeroes.push_back(static_cast<int>(HeroType::Zivado));
    if (StartGameData::IsForceGale())
        StartGameData::selectedHeroes.push_back(static_cast<int>(HeroType::Gale));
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
    for (int frame = 0; !game.isReady; ++frame) {
        if (frame > 600) throw std::runtime_error("the battle does not begin");
        world.RunFrame(World::kStep);
    }
    const uint64_t start = world.StepCount();
    world.On(Turn::Update) += Callback<>(&game, "test", [&] {
        if (isOver || (world.StepCount() - start) % 600 != 0) return;
        const GamePlay::GameData& state = GamePlay::GameData::Instance();
        if (state.Gold() < 0 || state.CurrentHealth() < 0 || state.CurrentHealth() > state.TotalHealth)
            result.faults +=
                std::to_string(state.Gold()) + " gold, " + std::to_string(state.CurrentHealth()) + " lives\n";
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
    // Once the last shots have landed, everything that was lent rests again.
    if (result.data.IsVictory) {
        for (int i = 0; i < 60 * 30; ++i) world.RunFrame(World::kStep);
        auto rests = [&](Component& lent) { result.faults += lent.Object().name + " is still out\n"; };
        world.Root().ForEach<BaseEnemy>([&](BaseEnemy& enemy) { rests(enemy); });
        int circles = 0;
        world.Root().ForEach<BaseBullet>([&](BaseBullet& bullet) {
            if (bullet.id == BulletIdConstants::SILVAN_HUNTER_SKILL1_BULLET) return;  // a trap waits
            // Lucius gives courage around him as long as he lives.
            if (bullet.id != BulletIdConstants::CIRCLE_COLLIDER || ++circles > 1) rests(bullet);
        });
    }
    App::player.clear();
    BaseUser::Forget();
    PlayerView::SetCurrent(nullptr);
    BaseData::Instance().UpdateCacheHero(-1);
    return result;
}
