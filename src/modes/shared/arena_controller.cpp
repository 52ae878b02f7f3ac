/*
 * Runs an arena fight from the end of loading to the laying down of arms. OnLoaded leads to Begin,
 * which hands over to the arena's HandleLoadingComplete; that calls ShowEffectStart, and the
 * effect calls StartBattle once the count is over. From then on a countdown on the screen and a
 * counter of seconds run side by side until the time runs out or EndBattle is called. The flag
 * isBattleOver guards the steps that may still arrive late.
 */
#include "modes/shared/arena_controller.h"

#include "battle/effects/impact_effects.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/soldiers/soldier.h"
#include "battle/soldiers/troop_tower.h"
#include "data/names/pool_ids.h"
#include "engine/core/random.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "framework/time/update_manager.h"

void ArenaController::Describe(Type<ArenaController>& t) {
    t.Base<BaseGameController>();
    t.Field("timeBattle", &ArenaController::timeBattle);
    t.Field("blockControl", &ArenaController::blockControl);
    t.Field("audioCount", &ArenaController::audioCount);
    t.Field("audioFight", &ArenaController::audioFight);
}

// The full time stands on the clock before the fight, though it does not run yet. The blocker
// stays until FreeControls takes it away.
void ArenaController::OnWake() {
    BaseGameController::OnWake();
    timeBattle->SetText(TimeManager::TimeTaken(TimeCountdown()));
    blockControl->SetActive(true);
}

void ArenaController::Step() {
    // The end of a cast, a hero's return or a late summons would take the fight up again.
    if (isBattleOver) DisarmAll();
    // Comes after the disarming, so that the updates of this step already find everybody without
    // arms.
    UpdateManager::Instance().Update();
}

void ArenaController::RegisterEvent() {
    BaseGameController::RegisterEvent();
    EventManager::NewEnemySpawned += {this, &ArenaController::HandleNewEnemySpawned};
}

// ---- who fights ----

size_t ArenaController::HeroPoint(const BaseHero& hero) const {
    return static_cast<size_t>(GetSlotIndexHero(hero.id));
}

void ArenaController::OnHeroPlaced(BaseHero& hero) {
    const Callback<const Hit&> count{&BattleTally::Instance(), &BattleTally::HandleHeroDealDamage};
    // Taken off before it is added, so a hero who is placed again does not have his damage counted
    // twice.
    hero.OnDealDamage -= count;
    hero.OnDealDamage += count;
    _listCacheHeroes.push_back(&hero);
}

void ArenaController::HandleNewEnemySpawned(BaseEnemy* enemy) {
    enemy->isHunting = startsHunting;
    enemy->PrepareHunting();
    arenaEnemies.push_back(enemy);
}

// ---- the count ----

void ArenaController::OnLoaded() {
    // If the loading screen is already gone, no completion would be reported any more, so the
    // fight is prepared at once.
    if (!LoadingBar::Instance().IsShowLoading()) return Begin();
    LoadingBar::Instance().RegisterEventLoadingComplete({this, &ArenaController::Begin});
}

void ArenaController::Begin() {
    battleDice.Seed(seed);  // however long the loading screen has stayed
    HandleLoadingComplete();
}

void ArenaController::FreeControls() {
    blockControl->SetActive(false);
    CameraController& camera = *CameraController::Instance();
    camera.SetCanZoom(true);
    camera.SetCanMoveCamera(true);
    camera.LockScreen(false);
}

// Two things run from here side by side: the effect, whose callback starts the battle, and a timer
// that plays the sounds. The effect's length and kBeats have to fit each other.
void ArenaController::ShowEffectStart() {
    if (isBattleOver) return;
    auto* count = EffectSpawner::Instance()->TakeEffect<StartFightEffect>(EffectIdConstants::START_FIGHT);
    count->SetCallbackFight({this, &ArenaController::StartBattle});
    count->Init(CameraController::Instance()->Position());
    TimerService::Instance().InvokeRepeating(this, &ArenaController::PlaySoundEffect, 0, 1);
}

void ArenaController::PlaySoundEffect() {
    // The value is tested before it is lowered. With 3 beats, the calls at 0, 1 and 2 seconds see
    // 3, 2 and 1 and play the count; the call at 3 seconds sees 0, plays the fight sound and ends
    // the timer.
    const bool isBeat = _countdown-- > 0;
    SoundManager::Instance().PlaySound(isBeat ? audioCount : audioFight);
    if (!isBeat) TimerService::Instance().CancelInvoke(this, &ArenaController::PlaySoundEffect);
}

// The state begins and the enemies are released before the heroes hunt, so the heroes set out with
// their opponents already free.
void ArenaController::StartBattle() {
    if (isBattleOver) return;  // the player has left during the count
    FreeControls();
    GamePlay::BattleState::Instance().Begin();
    ReleaseEnemies();
    for (const Ref<BaseHero>& hero : _listCacheHeroes) hero->StartHunting();
    PostEvent(this, EventID::StartBattle);
    timeBattle->SetTimeRemain(TimeCountdown(), TimeRemainFormatType::HHMMSS,
                              {this, &ArenaController::CallbackTimeout});
    // The first count comes after a full second, so after 2.5 seconds of fighting Time has grown
    // by 2.
    TimerService::Instance().InvokeRepeating(this, &ArenaController::CountTime, 1, 1);
}

// ---- the end ----

void ArenaController::EndBattle(bool isVictory) {
    // Stands before the test, as a repeated call must still disarm those who have come since.
    DisarmAll();
    if (isBattleOver) return;
    timeBattle->StopUpdateTimeRemain();
    TimerService::Instance().CancelInvoke(this, &ArenaController::CountTime);
    BaseGameController::EndBattle(isVictory);
}

// Step calls this again and again after the end, so each part must bear repetition. The enemies
// are walked through in a copy of the list, which keeps the loop valid if disarming one changes
// the original.
void ArenaController::DisarmAll() {
    for (const Ref<BaseHero>& hero : _listCacheHeroes) {
        hero->SetLayer(0);
        hero->canAttack = false;
    }
    // A soldier who has got hold of somebody does not notice that nobody can be seen any more.
    SoldierSpawner::Instance()->Object().ForEach<Soldier>([](Soldier& soldier) {
        if (soldier.target) soldier.OnCancelCombat();
    });
    // Also those whom others have called, and nobody has announced.
    for (const Ref<BaseEnemy>& enemy : std::vector(EnemySpawner::Instance()->enemiesOnField)) enemy->Disarm();
}
