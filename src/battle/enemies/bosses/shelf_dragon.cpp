#include "battle/enemies/bosses/shelf_dragon.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/enemies/bosses/map_boss.h"
#include "battle/enemies/kinds/keeper.h"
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
#include "framework/events/battle_events.h"
#include "framework/events/event_dispatcher.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Enemy17DragonController);

void Enemy17DragonController::Describe(Type<Enemy17DragonController>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("posSpawnBoss", &Enemy17DragonController::posSpawnBoss);
    t.Field("parentEffect", &Enemy17DragonController::parentEffect);
    t.Field("snores", &Enemy17DragonController::snores);
    t.Field("soundGetHit", &Enemy17DragonController::soundGetHit);
    t.Field("soundRoar", &Enemy17DragonController::soundRoar);
}

void Enemy17DragonController::AskForClips(ClipNeeds& needs) const {
    BaseRangedEnemy::AskForClips(needs);
    for (std::string_view clip : {CrazyName, DieLoopName, StunStartName, StunLoopName}) needs.Clip(clip);
    needs.Clip(StunToIdleName, EventSoundRoar);
}

void Enemy17DragonController::OnWake() {
    BaseRangedEnemy::OnWake();
    EventManager::NewWaveStarted += {this, &Enemy17DragonController::HandleTriggerChangePhase};
    SubscribeAnimationEvent({this, &Enemy17DragonController::PlaySoundRoar}, EventSoundRoar);
}

void Enemy17DragonController::OnEnable() {
    BaseRangedEnemy::OnEnable();
    EventDispatcher::Instance().RegisterListener(EventID::SkipChangePhase20,
                                                 {this, &Enemy17DragonController::HandleSkipChangePhase});
}

void Enemy17DragonController::OnDisable() {
    BaseRangedEnemy::OnDisable();
    EventDispatcher::Instance().RemoveListener(EventID::SkipChangePhase20,
                                               {this, &Enemy17DragonController::HandleSkipChangePhase});
}

void Enemy17DragonController::OnDestroy() {
    BaseRangedEnemy::OnDestroy();
    EventManager::NewWaveStarted -= {this, &Enemy17DragonController::HandleTriggerChangePhase};
}

void Enemy17DragonController::SetData(const BaseUnitData* data) {
    BaseRangedEnemy::SetData(data);
    InitBoss();
}

void Enemy17DragonController::InitBoss() {
    Init();
    ReadStunLength();
    SetMyName(LocalizeUtils::GetEnemyName(id));
    canAttack = readyToAttack = true;
    SetLayer(LayerConstants::DEFAULT);
    ShowHealthBar();
    SetFlip(false);
    PlayIdleAnim();
    _isChangePhase = false;
    OnNewEffectAdded -= {this, &Enemy17DragonController::HandleDragonOnNewEffectAdded};
    OnNewEffectAdded += {this, &Enemy17DragonController::HandleDragonOnNewEffectAdded};
    // The first wave may have been called before she had landed.
    if (GamePlay::BattleState::Instance().CurrentWave() > 0) SetReadyAttack();
}

void Enemy17DragonController::HandleDragonOnNewEffectAdded(DynamicEffect* effect) {
    if (effect->IsEffectHardControl()) effect->isAcceptable = false;
}

void Enemy17DragonController::ShowHealthBar() {
    // While she sleeps the bar tells when she will wake.
    if (!isDead) healthBarModule->SetBossHp(health, maxHealth);
}

void Enemy17DragonController::PlaySoundRoar() { SoundManager::Instance().PlaySound(soundRoar); }

// ---- awake ----

void Enemy17DragonController::HandleTriggerChangePhase(int wave) {
    if (wave == 0) {
        Log::Info("Start attack");
        SetReadyAttack();
    } else if (GamePlay::BattleState::Instance().TotalWave == wave + 1) {
        Log::Info("Change Phase");
        _isChangePhase = true;
        ChangePhase();
    }
}

void Enemy17DragonController::SetReadyAttack() {
    AIState = AI_STATE::ATTACK;
    for (const Ref<BaseSkillEnemy>& skill : skills) skill->StartCooldown();
    canAttack = readyToAttack = true;
    SetLayer(LayerConstants::ENEMY);
}

void Enemy17DragonController::UpdateManually() {
    if (AIState != AI_STATE::ATTACK || !CheckCanUseSkill()) return;
    BaseSkillEnemy* skill = GetSkillActiveReady();
    if (!skill) return;
    BaseEnemy::SetReadyAttack(skill->GetDurationSkill());
    UpdateDirection(false);
    skill->PlaySkill();
}

// ---- her nap ----

void Enemy17DragonController::HandleOnGetKilled(const Hit&) {
    SetLayer(LayerConstants::DEFAULT);
    RemoveAllEffect();
    stunRoutine = Start(PlayStun());
}

Routine Enemy17DragonController::PlayStun() {
    constexpr float kNap = 7, kBetweenDreams = 3.5f, kRefill = 6.5f;
    DisableEffect();
    PlayDieSound();
    healthBarModule->Hide();
    SetAnimation(StunStartName, false);
    co_await Seconds(_durationStunStart);
    SetAnimation(StunLoopName, true);
    snores->SetActive(true);
    TimerService& timers = TimerService::Instance();
    timers.InvokeRepeating(this, &Enemy17DragonController::PlayCrazy, 0, kBetweenDreams);
    timers.Invoke(this, &Enemy17DragonController::Revive, kNap);
    healthBarModule->ShowHpRegen(kRefill, maxHealth);
}

void Enemy17DragonController::PlayCrazy() {
    if (_isChangePhase || !isDead) return;
    SoundManager::Instance().PlaySound(soundGetHit);
    SetAnimation(CrazyName, false, StunLoopName, true);
}

void Enemy17DragonController::Revive() {
    if (_isChangePhase) return;
    PlaySpawnSound();
    TimerService::Instance().CancelInvoke(this, &Enemy17DragonController::PlayCrazy);
    snores->SetActive(false);
    Init();  // a new life, whose end is told again
    ShowHealthBar();
    PlayStunToIdle();
    SetReadyAttack();
}

void Enemy17DragonController::PlayStunToIdle() { PlayAttack(StunToIdleName); }

void Enemy17DragonController::DisableEffect() {
    for (int i = parentEffect->ChildCount() - 1; i >= 0; --i) parentEffect->Child(i).Destroy();
    dynamic_cast<Enemy17DragonSkill0&>(*GetSkill(0)).ResetAttack();
    for (const Ref<BaseSkillEnemy>& skill : skills) skill->ActionEndSkill();
}

// ---- the last wave ----

void Enemy17DragonController::ChangePhase() {
    constexpr float kKeeperComes = 12;
    isDead = true;
    DisableEffect();
    Stop(stunRoutine);
    TimerService::Instance().CancelInvoke(this);
    RemoveAllEffect();
    MapBoss::Withdraw(*this);
    MapBoss::Announce(EnemyIdConstants::DRAGON_KEEPER);
    SleepForGood();
    TimerService::Instance().Invoke(this, &Enemy17DragonController::IntroduceKeeper, kKeeperComes);
}

// The scene brings him in at its end, so that whoever passes over it does not meet him earlier.
void Enemy17DragonController::IntroduceKeeper() {
    if (BaseGameController::IsEndGame()) return;
    PostEvent(this, EventID::SpawnCutSceneChangePhase20);
    if (!Cutscene::IsPlaying()) HandleTriggerSpawnBoss();
}

void Enemy17DragonController::SleepForGood() {
    if (!IsPlaying(DieLoopName)) SetAnimation(DieLoopName, true);
    snores->SetActive(true);
    SetLayer(LayerConstants::DEFAULT);
    Tween::Stop(healthBarModule->Object());
    healthBarModule->Hide();
}

void Enemy17DragonController::HandleSkipChangePhase(Target*, const Data&) { HandleTriggerSpawnBoss(); }

void Enemy17DragonController::HandleTriggerSpawnBoss() {
    constexpr int kPath = 3, kLane = 1, kBeforeTheDoor = 2;
    constexpr float kInTheDoor = 3;
    if (_enemy17) return;
    SleepForGood();
    const Lane& lane = MapController::Instance()->LaneFrom(kPath, kLane, posSpawnBoss->WorldPosition());
    _enemy17 = MapBoss::Enter(EnemyIdConstants::DRAGON_KEEPER, lane);
    if (!_enemy17) return;
    _enemy17->myAnimSkeleton->order = kBeforeTheDoor;
    TimerService::Instance().Invoke(this, &Enemy17DragonController::PutKeeperAmongOthers, kInTheDoor);
}

void Enemy17DragonController::PutKeeperAmongOthers() { _enemy17->myAnimSkeleton->order = 0; }
