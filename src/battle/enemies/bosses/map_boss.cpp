/*
 * Puts a map's own boss on the field and keeps the count of enemies right when one boss gives way
 * to another. A change of bosses goes through Withdraw, Announce and Enter in that order.
 */
#include "battle/enemies/bosses/map_boss.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/map/cutscene_maps.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SpawnBossInMap);

void SpawnBossInMap::Describe(Type<SpawnBossInMap>& t) {
    t.Base<Component>();
    t.Field("boss", &SpawnBossInMap::boss);
    t.Field("timeDelay", &SpawnBossInMap::timeDelay);
}

void SpawnBossInMap::OnStart() { Start(WaitForBattle()); }

// Loading takes as long as the device needs, and the enemies have no stats before its end.
Routine SpawnBossInMap::WaitForBattle() {
    co_await UntilStep([] { return IsBattleInView(); });
    TimerService::Instance().Invoke(this, &SpawnBossInMap::SpawnEnemy, timeDelay);
}

void SpawnBossInMap::SpawnEnemy() {
    // The timer and a scene may both call this; whichever comes second finds _boss set and does
    // nothing.
    if (_boss || !boss) return;
    _boss = &boss->Object().Instantiate(Object());
    BaseEnemy& enemy = *_boss->Get<BaseEnemy>();
    enemy.SetPosition(Object().WorldPosition());
    enemy.LoadStats(EnemySpawner::Instance()->GetEnemyData(enemy.id));
    EventManager::OnNewEnemySpawned(&enemy);  // counts him, and introduces him to the player
}

void MapBoss::Withdraw(const BaseEnemy& boss) {
    GameController& game = *GameController::Instance();
    // One who is not counted must not be taken off, or the counts would fall too low.
    if (game.waveController->aliveById[boss.id] < 1) return;
    game.waveController->CountEnemy(boss.id, -1);
    --game.enemiesLeft;
}

void MapBoss::Announce(int enemyId) { GameController::Instance()->waveController->CountEnemy(enemyId, 1); }

BaseEnemy* MapBoss::Enter(int enemyId, const Lane& lane) {
    // Takes back the count of Announce, because the spawn event below counts him again: 1, then 0,
    // then 1. It is done even when the pool yields none.
    GameController::Instance()->waveController->CountEnemy(enemyId, -1);
    BaseEnemy* enemy = EnemySpawner::Instance()->TakeEnemy(enemyId);
    if (!enemy) return nullptr;
    enemy->Init(&lane);
    EventManager::OnNewEnemySpawned(enemy);
    return enemy;
}
