/*
 * Runs a boss who stays in her place, casts from the first wave on and cannot be killed for good.
 * At no health she naps: SleepForMoment plays the fall and sets timers, and Revive gives her a new
 * life and starts the fight again. With the last wave ChangePhase ends all this, whether she is
 * awake or napping, and counts her out in favour of the keeper. He enters through SpawnKeeper,
 * which both the timer and a skipped scene can reach. The flag isAsleepForGood keeps late nap
 * calls from waking her.
 */
#include "battle/enemies/bosses/shelf_dragon.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/enemies/bosses/map_boss.h"
#include "battle/enemies/bosses/shelf_dragon_skills.h"
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_state.h"
#include "battle/map/cutscenes.h"
#include "battle/map/map_controller.h"
#include "battle/units/range_detectors.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "data/text/localize_utils.h"
#include "engine/animation/puppet.h"
#include "engine/animation/tween.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(ShelfDragon);

void ShelfDragon::Describe(Type<ShelfDragon>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("posSpawnBoss", &ShelfDragon::posSpawnBoss);
    t.Field("parentEffect", &ShelfDragon::parentEffect);
    t.Field("snores", &ShelfDragon::snores);
    t.Field("soundGetHit", &ShelfDragon::soundGetHit);
    t.Field("soundRoar", &ShelfDragon::soundRoar);
}

void ShelfDragon::AskForClips(ClipNeeds& needs) const {
    BaseRangedEnemy::AskForClips(needs);
    for (std::string_view clip : {CrazyName, DieLoopName, StunStartName, StunLoopName}) needs.Clip(clip);
    needs.Clip(StunToIdleName, EventSoundRoar);
}

void ShelfDragon::OnWake() {
    BaseRangedEnemy::OnWake();
    EventManager::NewWaveStarted += {this, &ShelfDragon::HandleWave};
    SubscribeAnimationEvent({this, &ShelfDragon::PlaySoundRoar}, EventSoundRoar);
}

void ShelfDragon::OnEnable() {
    BaseRangedEnemy::OnEnable();
    EventDispatcher::Instance().RegisterListener(EventID::SkipChangePhase20,
                                                 {this, &ShelfDragon::OnSceneSkipped});
}

void ShelfDragon::OnDisable() {
    BaseRangedEnemy::OnDisable();
    EventDispatcher::Instance().RemoveListener(EventID::SkipChangePhase20,
                                               {this, &ShelfDragon::OnSceneSkipped});
}

void ShelfDragon::OnDestroy() {
    BaseRangedEnemy::OnDestroy();
    EventManager::NewWaveStarted -= {this, &ShelfDragon::HandleWave};
}

void ShelfDragon::LoadStats(const BaseUnitData* data) {
    BaseRangedEnemy::LoadStats(data);
    InitBoss();
}

void ShelfDragon::InitBoss() {
    Init();
    SetMyName(LocalizeUtils::GetEnemyName(id));
    canAttack = readyToAttack = true;
    // She stays off the enemies' layer until BeginToFight puts her on it.
    SetLayer(LayerConstants::DEFAULT);
    ShowHealthBar();
    SetFacingRight(false);
    PlayIdleAnim();
    isAsleepForGood = false;
    OnNewEffectAdded -= {this, &ShelfDragon::HandleDragonOnNewEffectAdded};
    OnNewEffectAdded += {this, &ShelfDragon::HandleDragonOnNewEffectAdded};
    // The first wave may have been called before she had landed.
    if (GamePlay::BattleState::Instance().CurrentWave() > 0) BeginToFight();
}

// Effects that would take control of her are refused through the flag on the effect itself; others
// are left as they are.
void ShelfDragon::HandleDragonOnNewEffectAdded(DynamicEffect* effect) {
    if (effect->IsEffectHardControl()) effect->isAccepted = false;
}

void ShelfDragon::ShowHealthBar() {
    // While she sleeps the bar tells when she will wake.
    if (!isDead) healthBarModule->ShowHealth(health, maxHealth);
}

void ShelfDragon::PlaySoundRoar() { SoundManager::Instance().PlaySound(soundRoar); }

// ---- awake ----

void ShelfDragon::HandleWave(int wave) {
    // Waves count from zero: with a TotalWave of 20, wave 0 begins the fight and wave 19, the
    // last, puts her to sleep.
    if (wave == 0) {
        Log::Info("Start attack");
        BeginToFight();
    } else if (GamePlay::BattleState::Instance().TotalWave == wave + 1) {
        Log::Info("Change Phase");
        isAsleepForGood = true;
        ChangePhase();
    }
}

void ShelfDragon::BeginToFight() {
    AIState = AI_STATE::ATTACK;
    // All skills start on cooldown, so she does not cast at the very moment she begins or wakes.
    for (const Ref<BaseSkillEnemy>& skill : skills) skill->StartCooldown();
    canAttack = readyToAttack = true;
    SetLayer(LayerConstants::ENEMY);
}

// The base update is not called: her turn consists of casting. Outside the ATTACK state, which
// BeginToFight sets, nothing happens.
void ShelfDragon::UpdateManually() {
    if (AIState != AI_STATE::ATTACK || !CheckCanUseSkill()) return;
    BaseSkillEnemy* skill = GetSkillActiveReady();
    if (!skill) return;
    PauseAttack(skill->GetDurationSkill());
    FaceTarget(false);
    skill->PlaySkill();
}

// ---- her nap ----

void ShelfDragon::HandleOnGetKilled(const Hit&) {
    // The base handler is not called, so this end of her health leads to a nap and not to a death.
    // The routine's id is kept for ChangePhase, which may have to stop it.
    SetLayer(LayerConstants::DEFAULT);
    RemoveAllEffect();
    napRoutine = Start(SleepForMoment());
}

Routine ShelfDragon::SleepForMoment() {
    // Counted from the start of the sleeping loop: she stirs at 0 and 3.5 seconds, the bar is full
    // at 6.5, and at 7 she wakes.
    constexpr float kNap = 7, kBetweenDreams = 3.5f, kRefill = 6.5f;
    DisableEffect();
    PlayDieSound();
    healthBarModule->Hide();
    SetAnimation(StunStartName, false);
    co_await Seconds(GetAnimationLength(StunStartName));
    SetAnimation(StunLoopName, true);
    snores->SetActive(true);
    TimerService& timers = TimerService::Instance();
    timers.InvokeRepeating(this, &ShelfDragon::PlayCrazy, 0, kBetweenDreams);
    timers.Invoke(this, &ShelfDragon::Revive, kNap);
    healthBarModule->ShowRefill(kRefill, maxHealth);
}

void ShelfDragon::PlayCrazy() {
    if (isAsleepForGood || !isDead) return;
    SoundManager::Instance().PlaySound(soundGetHit);
    // The last two arguments bring her back into the sleeping loop once the restless clip is over.
    SetAnimation(CrazyName, false, StunLoopName, true);
}

void ShelfDragon::Revive() {
    if (isAsleepForGood) return;
    PlaySpawnSound();
    // The repeating timer does not end by itself and has to be taken away here.
    TimerService::Instance().CancelInvoke(this, &ShelfDragon::PlayCrazy);
    snores->SetActive(false);
    Init();  // a new life, whose end is told again
    // It shows nothing while she counts as dead, so it must come after Init.
    ShowHealthBar();
    PlayStunToIdle();
    BeginToFight();
}

void ShelfDragon::PlayStunToIdle() { PlayAttack(StunToIdleName); }

void ShelfDragon::DisableEffect() {
    // Going from the last child to the first keeps a removal from shifting the indices still to
    // come: of three children, 2 goes, then 1, then 0.
    for (int i = parentEffect->ChildCount() - 1; i >= 0; --i) parentEffect->Child(i).Destroy();
    // Skill 0 has to be a ShelfDragonSkill0, as the cast to a reference throws otherwise. Its fire
    // may still be burning when she falls.
    dynamic_cast<ShelfDragonSkill0&>(*GetSkill(0)).ResetAttack();
    for (const Ref<BaseSkillEnemy>& skill : skills) skill->OnCastEnded();
}

// ---- the last wave ----

void ShelfDragon::ChangePhase() {
    constexpr float kKeeperComes = 12;
    isDead = true;
    DisableEffect();
    // The last wave may come while she is still falling asleep. The routine is stopped before the
    // timers are cancelled, so that it cannot go on to set Revive and PlayCrazy anew.
    Stop(napRoutine);
    // This clears all her timers and therefore has to stand before the Invoke of IntroduceKeeper
    // below.
    TimerService::Instance().CancelInvoke(this);
    RemoveAllEffect();
    MapBoss::Withdraw(*this);
    // The keeper is counted twelve seconds before he can enter, so that the battle is not won in
    // between.
    MapBoss::Announce(EnemyIdConstants::DRAGON_KEEPER);
    SleepForGood();
    TimerService::Instance().Invoke(this, &ShelfDragon::IntroduceKeeper, kKeeperComes);
}

// The scene brings him in at its end, so that whoever passes over it does not meet him earlier.
void ShelfDragon::IntroduceKeeper() {
    if (BaseGameController::IsBattleOver()) return;
    PostEvent(this, EventID::SpawnCutsceneChangePhase20);
    // If the event has started no scene, there is nothing to wait for and the keeper enters now.
    if (!Cutscene::IsPlaying()) SpawnKeeper();
}

void ShelfDragon::SleepForGood() {
    // Called at the change of phase and again when the keeper comes; the check keeps the second
    // call from starting the loop over.
    if (!IsPlaying(DieLoopName)) SetAnimation(DieLoopName, true);
    snores->SetActive(true);
    SetLayer(LayerConstants::DEFAULT);
    // A refill begun by a nap may still be running on the bar and is stopped before the bar is
    // hidden.
    Tween::Stop(healthBarModule->Object());
    healthBarModule->Hide();
}

void ShelfDragon::OnSceneSkipped(Referable*, const Data&) { SpawnKeeper(); }

void ShelfDragon::SpawnKeeper() {
    constexpr int kPath = 3, kLane = 1, kBeforeTheDoor = 2;
    constexpr float kInTheDoor = 3;
    // The timer and a skipped scene can both lead here, and the first to bring him in wins. If the
    // pool has none, the reference stays empty.
    if (comingKeeper) return;
    SleepForGood();
    const Lane& lane = MapController::Instance()->LaneFrom(kPath, kLane, posSpawnBoss->WorldPosition());
    comingKeeper = MapBoss::Enter(EnemyIdConstants::DRAGON_KEEPER, lane);
    if (!comingKeeper) return;
    // For three seconds he is drawn in front of the door he comes through; then
    // PutKeeperAmongOthers sets his order back to 0.
    comingKeeper->myAnimSkeleton->order = kBeforeTheDoor;
    TimerService::Instance().Invoke(this, &ShelfDragon::PutKeeperAmongOthers, kInTheDoor);
}

void ShelfDragon::PutKeeperAmongOthers() { comingKeeper->myAnimSkeleton->order = 0; }
