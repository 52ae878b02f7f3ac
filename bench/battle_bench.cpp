// What a step of a battle costs while 50 to 400 enemies walk between finished towers: 14 without skills,
// five of them with troops, or one of each of the 15 branches with all of its skills.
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
#include "data/player_view.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"

using GamePlay::BattleState;

static int KindOf(int number) { return std::array{1, 1, 2, 0, 4}[static_cast<size_t>(number % 5)]; }

static void Spawn(int number) {
    EnemySpawnInfo info;
    info.id = KindOf(number);
    info.gate = number;
    info.healthIncrease = 1000;  // so that they stay
    MapController& map = *MapController::Instance();
    info.gate = number % static_cast<int>(map.GetPaths().size());
    BaseEnemy* enemy = EnemySpawner::Instance()->TakeEnemy(info.id, info);
    const Lane& lane = map.LaneOf(info);
    enemy->Init(&lane);
    enemy->gate = info.gate;
    EventManager::OnNewEnemySpawned(enemy);
}

enum class Defence { Plain, AllSkills };

struct OwnerOfAllTowers : BeginnerPlayer {
    OwnerOfAllTowers() { SetCurrent(this); }
    ~OwnerOfAllTowers() override { SetCurrent(nullptr); }
    bool HasPurpleTower(int) const override { return true; }
};

// A battle with finished towers, whose roads are kept full.
struct FullBattle {
    OwnerOfAllTowers player;
    World world;
    size_t enemies;
    int built = 0, skillLevels = 0, number = 0;

    FullBattle(size_t enemyCount, Defence defence);
    void BuildTowers(Defence defence);
    void Fill() {
        while (EnemySpawner::Instance()->enemiesOnField.size() < enemies) Spawn(number++);
    }
};

void FullBattle::BuildTowers(Defence defence) {
    const bool hasSkills = defence == Defence::AllSkills;
    TowerManager& towers = *TowerManager::Instance();
    SceneObject& map = MapController::Instance()->Object();
    FindTemplate("Maps/BuildPoint")->Instantiate(map).SetPosition({0, 4.5f});
    if (hasSkills) FindTemplate("Maps/BuildPoint")->Instantiate(map).SetPosition({0, 0});
    for (SceneObject* object : world.FindTagged(TagConstants::TOWER_POINT)) {
        auto* point = object->Get<TowerPointController>();
        if (!point || built == (hasSkills ? 15 : 14)) continue;
        BattleState::Instance().SetGold(1000000);
        const int plainType = built % 3 == 0 ? 1 : std::array{0, 2, 3}[static_cast<size_t>(built % 4 % 3)];
        towers.Build(*point, hasSkills ? built % 5 : plainType);
        towers.Upgrade(*point, 0), towers.Upgrade(*point, 0);
        built += towers.Upgrade(*point, hasSkills ? built / 5 : 0) ? 1 : 0;
        for (int skill = 0; hasSkills && skill < 3; ++skill)
            while (towers.UpgradeSkill(*point, skill)) ++skillLevels;
    }
}

FullBattle::FullBattle(size_t enemyCount, Defence defence) : enemies(enemyCount) {
    DataStorage::Instance().LoadData();
    ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, 35, 0);
    ChosenBattle::ChooseHeroes({0, 2, 4});
    LoadScene("GamePlay", world.Root());
    GameController& game = *GameController::Instance();
    game.PlayGame();
    // Only the map's roads are wanted: who walks them is chosen here.
    EventManager::MapRead += {&game, "bench", [] { BattleState::Instance().enemyCounts.clear(); }};
    while (!game.isReady) world.RunFrame(World::kStep);

    BattleState& data = BattleState::Instance();
    data.StartLives = 1000000;
    data.SetLivesLeft(data.StartLives);
    data.forbiddenTowers.clear();
    BuildTowers(defence);
    // More of each kind than are out at a time, so that their pools never run dry.
    EnemySpawner& spawner = *EnemySpawner::Instance();
    for (size_t i = 0; i < 2 * enemies; ++i) spawner.TakeEnemy(KindOf(static_cast<int>(i)));
    while (!spawner.enemiesOnField.empty()) spawner.ReturnEnemy(spawner.enemiesOnField.back().Get());
    // Spread over their roads, and until every pool is as large as it gets.
    for (int i = 0; i < 5 * 60 * 60; ++i) {
        if (i % 9 == 0 && EnemySpawner::Instance()->enemiesOnField.size() < enemies) Spawn(number++);
        world.RunFrame(World::kStep, 1);
    }
    Fill();
    // The skills' pools grow with the crowds that they meet.
    for (int i = 0; defence == Defence::AllSkills && i < 10 * 60 * 60; ++i) {
        world.RunFrame(World::kStep, 1);
        Fill();
    }
}

static void BattleStep(benchmark::State& state, Defence defence) {
    FullBattle battle(static_cast<size_t>(state.range(0)), defence);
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
    state.counters["skill_levels"] = battle.skillLevels;
    state.counters["allocations"] = static_cast<double>(allocations) / steps;
}
static void Crowds(benchmark::internal::Benchmark* run) {
    run->Arg(50)->Arg(100)->Arg(200)->Arg(400)->Unit(benchmark::kMicrosecond);
    run->Iterations(5 * 60 * 60);  // the same five minutes each time, and one setting up
}
BENCHMARK_CAPTURE(BattleStep, plain, Defence::Plain)->Apply(Crowds);
BENCHMARK_CAPTURE(BattleStep, skills, Defence::AllSkills)->Apply(Crowds);

// Now and then one blow meets more enemies than any before it, and a pool or one of its lists grows. So the
// battle goes on until five minutes have allocated nothing, which a single allocation of any skill prevents.
static void BattleWarm(benchmark::State& state) {
    FullBattle battle(400, Defence::AllSkills);
    constexpr int kMinute = 60 * 60;
    int steps = 0, quiet = 0;
    for (auto _ : state)
        for (; quiet < 5 * kMinute && steps < 600 * kMinute; ++steps) {
            const uint64_t before = AllocationCount();
            battle.world.RunFrame(World::kStep, 1);
            quiet = AllocationCount() == before ? quiet + 1 : 0;
            battle.Fill();
        }
    if (quiet < 5 * kMinute) state.SkipWithError("it never stops allocating");
    state.counters["warm_after_minutes"] = (steps - quiet) / kMinute;
}
BENCHMARK(BattleWarm)->Iterations(1)->Unit(benchmark::kSecond);
