// "spawn 33 1" in a play: that enemy comes now, through that gate or the first, as one of a wave would.
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/game_play_utils.h"
#include "battle/flow/wave_controller.h"
#include "battle/map/map_controller.h"
#include "engine/play/play.h"

PLAY_STEP(spawn) {
    EnemySpawnInfo enemy;
    if (words.empty() || words.size() > 2 || !ParseNumber(words[0], enemy.id) ||
        (words.size() == 2 && !ParseNumber(words[1], enemy.gate)))
        return "needs the id of an enemy, and may name a gate";
    GameController* game = GameController::Instance();
    if (!game || !game->isReady || GameController::IsBattleOver()) return "no battle with waves is running";
    if (enemy.gate < 0 || enemy.gate >= static_cast<int>(MapController::Instance()->GetPaths().size()))
        return "the map has no such gate";
    const EnemySpawner& pool = *EnemySpawner::Instance();
    if (!pool.Peek(enemy.id) || !pool.GetEnemyData(enemy.id)) return "there is no such enemy";
    WaveController::Spawn(enemy);
    return "";
}

// "wave 14": that wave begins now, as if all before it had been.
PLAY_STEP(wave) {
    int wave = 0;
    GameController* game = GameController::Instance();
    if (!game || !game->isReady || GameController::IsBattleOver()) return "no battle with waves is running";
    GamePlay::BattleState& data = GamePlay::BattleState::Instance();
    if (words.size() != 1 || !ParseNumber(words[0], wave) || wave <= data.CurrentWave() ||
        wave > data.TotalWave)
        return "needs the number of a wave that is still to come";
    game->waveController->StopWaves();
    game->waveController->SetAutoForNextWave(true);
    MapController::Instance()->HideStartWaveButton();
    data.SetCurrentWave(wave);
    game->waveController->StartWave(wave - 1);
    return "";
}

static Routine KillAllUntilOver() {
    while (!GameController::IsBattleOver()) {
        EnemySpawner::Instance()->KillAllEnemies();
        co_await Seconds(1);
    }
}

// "rout": from now on whoever comes with a wave falls within a second.
PLAY_STEP(rout) {
    if (!words.empty() || !GameController::Instance()) return "needs a battle with waves, and nothing else";
    GameController::Instance()->Start(KillAllUntilOver());
    return "";
}

// "battle 40" on the world map: that battle of the campaign begins, whether or not it is open, and is saved.
// "battle 0 NEWYEAR": the same in another mode.
PLAY_STEP(battle) {
    int map = 0;
    int mode = static_cast<int>(GameMode::CAMPAIGN);
    if (words.empty() || !ParseNumber(words[0], map) ||
        (words.size() > 1 && !NamesOf(GameMode{}).Find(words[1], mode)))
        return "needs the number of a map, and perhaps a mode";
    ChosenBattle::Choose(static_cast<GameMode>(mode), DifficultyType::NORMAL, map, 0);
    ChosenBattle::ChooseHeroes({0, 2});
    GamePlayUtils::PlayGame(true);
    return "";
}
