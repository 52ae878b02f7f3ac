/*
 * Turns the common enemy into a fixed caster: a tick does nothing until the first wave is
 * confirmed, and after that it hands a ready skill to Cast. The wave numbers then lead him out,
 * through ChangePhase to Leave, which switches his object off and posts the event for the next
 * scene. His handlers stay subscribed until OnDestroy, so the end of the battle still reaches him
 * when he is switched off. The skill classes supply what happens on a hit, with numbers from their
 * data rows.
 */
#include "battle/enemies/bosses/feast_host.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/effects/lock_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/bosses/map_boss.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/find_random_unit.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/start_wave_button.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(FeastHost);
REGISTER_COMPONENT(FeastHostSkill0);
REGISTER_COMPONENT(FeastHostSkill1);
REGISTER_COMPONENT(FeastHostSkill2);

// Where no scene is played, nothing would let go of what he holds back for it.
static bool AreScenesPlayed() { return BattleMode::Current().hasMapEvents; }

void FeastHost::OnWake() {
    BaseEnemy::OnWake();
    EventManager::NewWaveStarted += {this, &FeastHost::HandleWave};
    if (!BaseUser::Instance().ProgressData.hasSeenFeastScenes && AreScenesPlayed())
        EventManager::BattleFinished += {this, &FeastHost::ShowCutsceneEndMap40};
}

void FeastHost::OnEnable() {
    hasFirstWaveBegun = false;
    BaseEnemy::OnEnable();
    SetLayer(LayerConstants::DEFAULT);  // no range sees him: one has to sit him out
    // Nothing unsubscribes this on disabling, so it is removed before it is added: otherwise a
    // second enabling would leave two handlers.
    StartWaveButton::WhenStartButtonConfirmed -= {this, &FeastHost::HandleWaveConfirmed};
    StartWaveButton::WhenStartButtonConfirmed += {this, &FeastHost::HandleWaveConfirmed};
}

void FeastHost::OnDestroy() {
    BaseEnemy::OnDestroy();
    StartWaveButton::WhenStartButtonConfirmed -= {this, &FeastHost::HandleWaveConfirmed};
    EventManager::BattleFinished -= {this, &FeastHost::ShowCutsceneEndMap40};
    EventManager::NewWaveStarted -= {this, &FeastHost::HandleWave};
}

void FeastHost::LoadStats(const BaseUnitData* data) {
    BaseEnemy::LoadStats(data);
    Init();
    ShowHealthBar();
    SetFacingRight(false);
    PlayIdleAnim();
    // The first wave may have been called before he had come.
    if (GamePlay::BattleState::Instance().CurrentWave() > 0) HandleWaveConfirmed(nullptr);
}

// The flag's old value decides, so only the first call after OnEnable makes him ready. The button
// is not used, which is why LoadStats can pass null.
void FeastHost::HandleWaveConfirmed(StartWaveButton*) {
    // A later call must not break off a cast.
    if (!std::exchange(hasFirstWaveBegun, true)) canAttack = readyToAttack = true;
}

void FeastHost::UpdateManually() {
    if (hasFirstWaveBegun) UpdateAttackState();
}

void FeastHost::UpdateAttackState() {
    if (!readyToAttack) return;
    if (BaseSkillEnemy* skill = GetSkillActiveReady()) Cast(*skill);
}

// He has no lane to walk on along, so the fight is just cleared. Becoming ready here does not
// start him early: UpdateManually still waits for hasFirstWaveBegun.
void FeastHost::OnCancelCombat() {
    target = nullptr;
    isBeingBlocked = false;
    canAttack = readyToAttack = true;
}

// Requests outside SKILL0 to SKILL2 fall back to IDLE, so shared enemy code may ask him for a
// walking clip. The test relies on the skill values standing together in the enum.
std::string_view FeastHost::ChooseClip(AnimationType type) {
    const bool isSkill = type >= AnimationType::SKILL0 && type <= AnimationType::SKILL2;
    return BaseEnemy::ChooseClip(isSkill ? type : AnimationType::IDLE);
}

void FeastHost::PlaySkillSound(int index) {
    SoundManager::Instance().PlaySound(SkillSound.Audios.at(static_cast<size_t>(index)));
}

// ---- the story ----

void FeastHost::HandleWave(int wave) {
    const int total = GamePlay::BattleState::Instance().TotalWave;
    // Waves count from zero. Of 15 waves, number 13 holds the banner (13 + 2), one wave ahead of
    // its use, and number 14 sends him off (14 + 1).
    if (total == wave + 2 && AreScenesPlayed())
        GameController::Instance()->waveController->isLastWaveBannerHeld = true;
    if (total == wave + 1) ChangePhase();
}

void FeastHost::ChangePhase() {
    constexpr int kWolf = 39;
    constexpr float kWolfComes = 8;
    MapBoss::Withdraw(*this);
    isDead = true;  // a shot that is still on its way must not kill him who is counted out
    SendBlockerAway();
    if (!AreScenesPlayed()) return Leave();
    MapBoss::Announce(kWolf);
    TimerService::Instance().Invoke(this, &FeastHost::Leave, kWolfComes);
}

// The battle may end while the timer runs, and then this scene must not start. He is switched off
// before the event goes out, so its listeners find him gone.
void FeastHost::Leave() {
    if (BaseGameController::IsBattleOver()) return;
    Object().SetActive(false);
    PostEvent(this, EventID::SpawnCutsceneChangePhase40);
}

// A defeat saves nothing, so the scene can still come after a later victory. Once the flag is
// saved, OnWake no longer subscribes this handler.
void FeastHost::ShowCutsceneEndMap40(bool isVictory) {
    if (!isVictory) return;
    BaseGameController::Instance()->isVictoryHeld = true;
    PostEvent(this, EventID::SpawnCutsceneEndMap40);
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    info.hasSeenFeastScenes = true;
    info.SaveData();
}

// ---- his skills ----

void FeastHostSkill0::Describe(Type<FeastHostSkill0>& t) {
    t.Base<HighTableBossSkill>();
    t.Field("_idEffectLava", &FeastHostSkill0::_idEffectLava);
}

// The 2 is fixed here, while damage and burnTime come from the row. A victim for whom PutEffect
// gives no lava is passed over.
void FeastHostSkill0::OnHit() {
    constexpr float _durationActiveLava = 2;
    for (const BaseUnit* unit : FindRandomUnit::ChooseSeveral(victims))
        if (auto* lava = PutEffect<FeastHostLava>(_idEffectLava, unit->Position())) {
            lava->SetEffect(enemy.Get(), _durationActiveLava, burnTime, damage, TypeOfDamage());
            lava->Init();
        }
}

void FeastHostSkill1::Describe(Type<FeastHostSkill1>& t) {
    t.Base<HighTableBossSkill>();
    t.Field("guestEffect", &FeastHostSkill1::guestEffect);
}

void FeastHostSkill1::ReadRow(const SkillData& dataSkill) {
    HighTableBossSkill::ReadRow(dataSkill);
    // ListedEnemies takes no row, so it has to follow the base call that reads it.
    _arrayIdEnemyBuff = ListedEnemies();
}

void FeastHostSkill1::OnHit() {
    for (const Ref<BaseEnemy>& guest : EnemySpawner::Instance()->enemiesOnField)
        if (!guest->IsDead() && std::ranges::count(_arrayIdEnemyBuff, guest->id) > 0) Empower(*guest);
}

// The power skin doubles as the mark of a strengthened guest. Without this check a second toast at
// a growth of 0.5 would take a damage of 20 past 30 to 45.
void FeastHostSkill1::Empower(BaseEnemy& guest) const {
    if (guest.myAnimSkeleton->Skin() == Anim::SKIN_POWER) return;
    guest.myAnimSkeleton->SetSkin(std::string(Anim::SKIN_POWER));
    guest.RaiseMaxHealth(guest.health * growth);
    guest.ShowHealthBar();
    for (float* stat : {&guest.minDamage, &guest.maxDamage, &guest.minRangedDamage, &guest.maxRangedDamage})
        *stat *= 1 + growth;
    // These calls take the increase alone, not the new total: an armor of 10 at a growth of 0.5
    // passes 5.
    guest.AddArmor(guest.armor * growth);
    guest.AddResistance(guest.resistance * growth);
    SkillKit::Show(guestEffect, guest.EffectHeadPoint());
}

void FeastHostSkill2::Describe(Type<FeastHostSkill2>& t) {
    t.Base<HighTableBossSkill>();
    t.Field("towerEffect", &FeastHostSkill2::towerEffect);
}

// EffectLockTower does the locking, for lockTime; towerEffect is a separate effect shown at the
// tower's EffectPoint.
void FeastHostSkill2::OnHit() {
    for (BaseTower* tower : FindRandomUnit::ChooseTowers(towers)) {
        Lay<EffectLockTower>(EffectIdConstants::LOCKING_TOWER_EFFECT, tower,
                             [&](EffectLockTower& lock) { lock.SetEffect(tower, lockTime); });
        SkillKit::Show(towerEffect, tower->EffectPoint());
    }
}
