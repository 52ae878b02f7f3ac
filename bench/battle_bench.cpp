// What a step of a battle costs while 50 to 400 enemies walk between 14 finished towers, five of them with
// troops.
#include <SDL.h>
#include <benchmark/benchmark.h>

#include "allocations.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/map_controller.h"
#include "battle/soldiers/soldier.h"
#include "battle/towers/tower_manager.h"
#include "data/data_storage.h"
#include "data/names/tags_layers.h"
#include "engine/draw/draw.h"
#include "engine/draw/pages.h"
#include "engine/draw/shared_pages.h"
#include "engine/scene/scene_file.h"
#include "framework/events/battle_events.h"

using GamePlay::GameData;

static int KindOf(int number) { return std::array{1, 1, 2, 0, 4}[static_cast<size_t>(number % 5)]; }

static void Spawn(int number) {
    EnemySpawnInfo info;
    info.id = KindOf(number);
    info.gate = number;
    info.healthIncrease = 1000;  // so that they stay
    MapController& map = *MapController::Instance();
    info.gate = number % static_cast<int>(map.GetPaths().size());
    BaseEnemy* enemy = EnemySpawner::Instance()->GetEnemy(info.id, info);
    const WayPoint& lane = map.GetWayPoint(info);
    enemy->Init(&lane);
    enemy->gate = info.gate;
    EventManager::OnNewEnemySpawned(enemy);
}

// A battle with finished towers, whose roads are kept full.
struct FullBattle {
    World world;
    size_t enemies;
    int built = 0, number = 0;

    FullBattle(int map, size_t enemyCount);
    void Fill() {
        while (EnemySpawner::Instance()->poolEnemyActive.size() < enemies) Spawn(number++);
    }
};

FullBattle::FullBattle(int map, size_t enemyCount) : enemies(enemyCount) {
    DataStorage::Instance().LoadData();
    StartGameData::SetData(GameMode::CAMPAIGN, DifficultyType::NORMAL, map, 0);
    StartGameData::ChooseHeroes({0, 2, 4});
    LoadScene("GamePlay", world.Root());
    GameController& game = *GameController::Instance();
    game.PlayGame();
    // Only the map's roads are wanted: who walks them is chosen here.
    EventManager::FinishReadingMapData += {&game, "bench", [] { GameData::Instance().listEnemy.clear(); }};
    while (!game.isReady) world.RunFrame(World::kStep);

    GameData& data = GameData::Instance();
    data.TotalHealth = 1000000;
    data.SetCurrentHealth(data.TotalHealth);
    data.listLock.clear();
    TowerManager& towers = *TowerManager::Instance();
    FindTemplate("Maps/BuildPoint")->Instantiate(MapController::Instance()->Object()).SetPosition({0, 4.5f});
    for (SceneObject* object : world.FindTagged(TagConstants::TOWER_POINT)) {
        auto* point = object->Get<TowerPointController>();
        if (!point || built == 14) continue;
        data.SetGold(1000000);
        const int type = built % 3 == 0 ? 1 : std::array{0, 2, 3}[static_cast<size_t>(built % 4 % 3)];
        built += towers.Build(*point, type) ? 1 : 0;
        while (towers.Upgrade(*point, 0)) {
        }
        for (int i = 0; i < 6; ++i) towers.UpgradeSkill(*point, i % 2);
    }
    // More of each kind than are out at a time, so that their pools never run dry.
    EnemySpawner& spawner = *EnemySpawner::Instance();
    for (size_t i = 0; i < 2 * enemies; ++i) spawner.GetEnemy(KindOf(static_cast<int>(i)));
    while (!spawner.poolEnemyActive.empty()) spawner.PushEnemy(spawner.poolEnemyActive.back().Get());
    // Spread over their roads, and until every pool is as large as it gets.
    for (int i = 0; i < 5 * 60 * 60; ++i) {
        if (i % 9 == 0 && EnemySpawner::Instance()->poolEnemyActive.size() < enemies) Spawn(number++);
        world.RunFrame(World::kStep, 1);
    }
    Fill();
}

static void BattleStep(benchmark::State& state) {
    FullBattle battle(35, static_cast<size_t>(state.range(0)));
    World& world = battle.world;
    uint64_t allocations = 0;
    for (auto _ : state) {
        const uint64_t before = AllocationCount();
        world.RunFrame(World::kStep, 1);
        state.PauseTiming();
        allocations += AllocationCount() - before;
        battle.Fill();
        state.ResumeTiming();
    }
    const auto steps = static_cast<double>(state.iterations());
    int units = 0;
    world.Root().ForEach<BaseUnit>([&](BaseUnit& unit) { units += unit.IsActive() ? 1 : 0; });
    state.counters["units"] = units;
    state.counters["towers"] = battle.built;
    state.counters["allocations"] = static_cast<double>(allocations) / steps;
}
BENCHMARK(BattleStep)->Arg(50)->Arg(100)->Arg(200)->Arg(400)->Unit(benchmark::kMicrosecond);

// A whole frame: the step, and the drawing up to the flush. Only one pixel may be painted.
static void BusyFrame(benchmark::State& state) {
    FullBattle battle(10, 100);
    Screen::Open({1280, 720}, true);
    SharedPages::StartFrame();
    constexpr SDL_Rect kOnePixel{0, 0, 1, 1};
    Painter painter;
    int mostCalls = 0;
    for (auto _ : state) {
        battle.world.RunFrame(World::kStep, 1);
        painter.Clear();
        DrawScene(painter);
        SDL_RenderSetClipRect(Pages::renderer, &kOnePixel);
        mostCalls = std::max(mostCalls, painter.Submit(*Pages::renderer));
        SDL_RenderFlush(Pages::renderer);
        battle.Fill();
    }
    state.counters["calls"] = mostCalls;
}
BENCHMARK(BusyFrame)->Name("Frame/busy")->Unit(benchmark::kMicrosecond);
