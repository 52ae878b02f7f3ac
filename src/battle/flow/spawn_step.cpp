// "spawn 33 1" in a play: that enemy comes now, through that gate or the first, as one of a wave would.
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/map/map_controller.h"
#include "engine/play/play.h"

PLAY_STEP(spawn) {
    EnemySpawnInfo enemy;
    if (words.empty() || words.size() > 2 || !ParseNumber(words[0], enemy.id) ||
        (words.size() == 2 && !ParseNumber(words[1], enemy.gate)))
        return "needs the id of an enemy, and may name a gate";
    GameController* game = GameController::Instance();
    if (!game || !game->isReady || GameController::IsEndGame()) return "no battle with waves is running";
    if (enemy.gate < 0 || enemy.gate >= static_cast<int>(MapController::Instance()->GetPaths().size()))
        return "the map has no such gate";
    const EnemySpawner& pool = *EnemySpawner::Instance();
    if (!pool.Peek(enemy.id) || !pool.GetEnemyData(enemy.id)) return "there is no such enemy";
    WaveController::Spawn(enemy);
    return "";
}
