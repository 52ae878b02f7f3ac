/*
 * Runs the waves of a battle as a chain of routines. StartWave announces a wave and starts
 * SpawnWave, which hands over to WaitForNextWave after its last enemy; that one raises the wave
 * number and calls StartWave again, until the last wave is in. Wave indices count from 0 and
 * CurrentWave from 1, so the number must be set before StartWave is called. The counts in
 * aliveById are fed from outside and answer whether the field is clear or holds a boss.
 */
#include "battle/flow/wave_controller.h"

#include <algorithm>

#include "battle/effects/base_effect.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/game_controller.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/visuals/announcements.h"
#include "battle/visuals/play_effect_by_frame.h"
#include "data/names/pool_ids.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(WaveController);

using GamePlay::BattleState;

void WaveController::Describe(Type<WaveController>& t) {
    t.Base<Component>();
    t.Field("autoWaitForNextWave", &WaveController::autoWaitForNextWave);
}

// Routines of the waves outlive a switched-off controller, but not the battle.
std::string WaveController::Tag() const { return "waves" + std::to_string(GetHandle().slot); }

void WaveController::ForgetEnemies() { aliveById.clear(); }

// An id not met before starts at zero. An entry stays after the last of its kind has gone, so the
// questions below look for counts of at least 1 and not for an empty map.
void WaveController::CountEnemy(int enemyId, int change) { aliveById[enemyId] += change; }

bool WaveController::IsFieldClear() const {
    return std::ranges::none_of(aliveById, [](const auto& kind) { return kind.second >= 1; });
}

bool WaveController::HasBossAmong(const std::map<int, int>& map) const {
    return std::ranges::any_of(map, [](const auto& kind) {
        const BaseEnemy* model = kind.second >= 1 ? EnemySpawner::Instance()->Peek(kind.first) : nullptr;
        return model && model->IsBoss();
    });
}

void WaveController::StartWave(int waveID) {
    // Whatever comes of the battle, its deeds count for quests.
    BaseUser::Instance().Lineage.CountGain(1);
    Log::Info("Start new wave: " + std::to_string(waveID));
    // A wave that is called early would otherwise leave the countdown ticking on below zero.
    TimerService::Instance().CancelInvoke(this, &WaveController::Countdown);
    if (GameController* game = GameController::Instance()) game->SetLastEnemyIn(false);
    EventManager::OnNewWaveStarted(waveID);
    World::Instance().Start(SpawnWave(waveID), Tag());
    // With 15 waves this holds for index 14, since CurrentWave is already 15 by then.
    if (BattleState::Instance().CurrentWave() == BattleState::Instance().TotalWave)
        Start(ShowLastWaveBanner());
}

void WaveController::Spawn(const EnemySpawnInfo& info) {
    BaseEnemy* enemy = EnemySpawner::Instance()->TakeEnemy(info.id, info);
    enemy->Init(&MapController::Instance()->LaneOf(info));
    enemy->gate = info.gate;
    EventManager::OnNewEnemySpawned(enemy);
}

Routine WaveController::SpawnWave(int waveID) {
    BattleState& data = BattleState::Instance();
    // The table stands until the battle is over, and this routine ends before.
    if (const EnemyWave* wave = data.GetEnemyWave(waveID)) {
        for (const EnemySpawnInfo& info : wave->listEnemies) {
            // The time counts from the enemy before, not from the start of the wave: times of 0, 2
            // and 3 bring enemies after 0, 2 and 5 seconds.
            if (info.time > 0) co_await Seconds(info.time);
            Spawn(info);
        }
    }
    Log::Info("Wait new wave: " + std::to_string(data.CurrentWave()));
    if (data.CurrentWave() < data.TotalWave && autoWaitForNextWave) {
        // The wait has a tag of its own, so it can be stopped apart from the spawning.
        World::Instance().Start(WaitForNextWave(), ROUTINE_WAIT_TAG);
        co_return;
    }
    GameController::Instance()->SetLastEnemyIn(true);
    if (ChosenBattle::selectedMapId != ConfigStatics::MapTutorialId) Start(WatchForStall());
}

Routine WaveController::WaitForNextWave() {
    BattleState& data = BattleState::Instance();
    data.CreateWaveStatistic(data.CurrentWave());
    const auto duration = static_cast<float>(data.TimeAutoNextWave);
    // This number only mirrors the wait for whoever reads it; the routine's own pause decides when
    // the wave comes.
    timeRemain = data.TimeAutoNextWave;
    TimerService::Instance().InvokeRepeating(this, &WaveController::Countdown, 1, 1);
    if (MapController* map = MapController::Instance()) map->ShowStartWaveButton(duration);
    co_await Seconds(duration);
    if (data.CurrentWave() >= data.TotalWave) co_return;
    // The number of the wave now ending is also the index of the next: 3 leads to
    // SetCurrentWave(4) and StartWave(3).
    const int wave = data.CurrentWave();
    timeRemain = 0;
    data.SetCurrentWave(wave + 1);
    StartWave(wave);
    EventManager::OnNextWaveCalled(0);
}

// The enemies of the last wave do not wait for its banner, which a scene may hold back, or that of a boss.
Routine WaveController::ShowLastWaveBanner() {
    co_await UntilStep([this] { return !isLastWaveBannerHeld && !BossBanner::Shown(); });
    EffectSpawner* effects = EffectSpawner::Instance();
    CameraController* camera = CameraController::Instance();
    if (!effects || !camera) co_return;
    BaseEffect* banner = effects->TakeEffect(EffectIdConstants::FINAL_WAVE);
    banner->Object().GetInChildren<PlayEffectByFrame>()->StartFirstAnimation();
    banner->SetTime(2.14f);
    banner->Init(camera->Position());
}

// A battle in which somebody got stuck is won all the same, some time after the last one came.
Routine WaveController::WatchForStall() {
    while (!GameController::IsBattleOver()) {
        // A boss still alive at the check puts the victory off by another whole round: after 720
        // seconds the next look is at 1440.
        co_await Seconds(720);
        if (!GameController::IsBattleOver() && !HasBossAmong(aliveById))
            GameController::Instance()->EndBattle(true);
    }
}

// Spawning and waiting run in the World under their tags, while the banner and the stall watch
// belong to the component, so both kinds of stop are needed. Whoever starts a wave afterwards must
// turn the automatic wait on again, or the chain ends with that wave.
void WaveController::StopWaves() {
    World::Instance().routines.StopTag(Tag());
    World::Instance().routines.StopTag(ROUTINE_WAIT_TAG);
    StopAll();
    autoWaitForNextWave = false;
}

void WaveController::CheckCounts(const BaseEnemy* enemy, const BaseUnit* ally) const {
    const std::string text = "Enemy: " + PlaceOf(enemy) + "\nShooter: " + (ally ? PlaceOf(ally) : "null");
    Log::Info(text);
    int sum = 0;
    for (const auto& [id, count] : aliveById) {
        if (count < 0) Log::Error(text);
        sum += std::max(count, 0);
    }
    if (sum != GameController::Instance()->enemiesLeft) Log::Error(text);
}

void WaveController::OnDestroy() {
    isLastWaveBannerHeld = false;
    // The World would otherwise resume these routines on a controller that is gone.
    World::Instance().routines.StopTag(Tag());
    World::Instance().routines.StopTag(ROUTINE_WAIT_TAG);
}
