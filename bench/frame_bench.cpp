// A whole frame of a real battle, the step and the drawing up to the flush, while its field is fullest. The
// sensible player fights it with what he owns by then.
#include "frame.h"

#include <benchmark/benchmark.h>

#include <filesystem>

#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/expected_player.h"
#include "battle/flow/game_controller.h"
#include "data/data_storage.h"
#include "data/settings.h"
#include "engine/core/app.h"
#include "engine/scene/scene_file.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

namespace {

constexpr int kFrames = 5 * 60;

// The same battle each time.
struct RealBattle {
    World world;
    bool isOver = false;

    explicit RealBattle(int map) {
        // The folder is emptied so that nothing saved by an earlier battle changes this one; the
        // preferences are closed before their folder goes.
        App::dataFolder = std::filesystem::temp_directory_path() / "frame_bench";
        Preferences::Close();
        std::filesystem::remove_all(App::dataFolder);
        std::filesystem::create_directories(App::dataFolder);
        DataStorage::Instance().LoadData();
        TutorialData::isSwitchedOff = true;
        App::player = "sensible";
        App::seed = 1;
        ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, map, 0);
        BaseUser::Instance().LoadData();
        Settings<ExpectedPlayers>().maps.at(static_cast<size_t>(map)).Become();
        LoadScene("GamePlay", world.Root());
        GameController& game = *GameController::Instance();
        game.PlayGame();
        GameController::finished += {&game, "bench", [this](const BattleResult&) { isOver = true; }};
        // It begins when its pictures are there, and only who draws takes them in.
        while (!game.isReady) Step(), Pages::WaitForAll();
    }
    // The player's name, the user and the current view outlive the battle, so they are cleared for
    // the next one.
    ~RealBattle() {
        App::player.clear();
        BaseUser::Forget();
        PlayerView::SetCurrent(nullptr);
    }
    void Step() { world.RunFrame(World::kStep, 1); }
};

struct Moment {
    int step = 0;
    size_t enemies = 0;
};

// Plays one battle to its end without drawing and returns the step with the most enemies, the
// first one if several are equal. That battle is gone on return, before Frame starts its own.
Moment Fullest(int map, bool isLastWave) {
    RealBattle battle(map);
    const GamePlay::BattleState& data = GamePlay::BattleState::Instance();
    Moment fullest;
    for (int step = 0, wave = 0; !battle.isOver; ++step) {
        battle.Step();
        // The exchange stores the new wave and returns the old one. Each new wave drops the
        // record, so that of the last wave remains.
        if (isLastWave && std::exchange(wave, data.CurrentWave()) != data.CurrentWave()) fullest = {};
        const size_t enemies = EnemySpawner::Instance()->enemiesOnField.size();
        if (enemies > fullest.enemies) fullest = {step, enemies};
    }
    return fullest;
}

void Frame(benchmark::State& state, int map, bool isLastWave) {
    // Opened first, because a RealBattle already waits for its pictures while it is built.
    Screen::Open({1280, 720}, true);
    const Moment fullest = Fullest(map, isLastWave);
    RealBattle battle(map);
    Painter painter;
    auto frame = [&] {
        battle.Step();
        return DrawFrame(painter);
    };
    // The frames before it load what is shown.
    for (int step = 0; step < fullest.step - kFrames * 3 / 2; ++step) battle.Step();
    // If the peak is step 1000, 550 steps go undrawn, these frames are 550 to 849 and the measured
    // ones 850 to 1149, with the peak in the middle. A peak before step 450 leaves no step
    // undrawn.
    for (int i = 0; i < kFrames; ++i) frame();
    int mostCalls = 0;
    size_t mostEnemies = 0;
    for (auto _ : state) {
        mostCalls = std::max(mostCalls, frame());
        mostEnemies = std::max(mostEnemies, EnemySpawner::Instance()->enemiesOnField.size());
    }
    state.counters["calls"] = mostCalls;
    state.counters["enemies"] = static_cast<double>(mostEnemies);
    state.counters["wave"] = GamePlay::BattleState::Instance().CurrentWave();
}
// The iterations must stay kFrames, because the start of the measured window is reckoned from it.
BENCHMARK_CAPTURE(Frame, busy, 10, false)->Iterations(kFrames)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frame, late, 40, true)->Iterations(kFrames)->Unit(benchmark::kMicrosecond);

}  // namespace
