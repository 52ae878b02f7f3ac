/*
 * Runs a boss who sits out his map and casts while the waves pass. A confirmed wave start opens
 * UpdateManually, and from then on a ready skill is cast whenever readyToAttack allows it. The
 * wave number moves the story: with the last wave ChangePhase counts him out through MapBoss, and
 * where scenes are played it also announces his successor before he leaves. His skills pour lava,
 * empower listed guests and lock towers. A victory asks for the closing scene until the player's
 * progress records it as shown.
 */
#include "battle/enemies/bosses/host.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/effects/lock_effect.h"
#include "battle/effects/skill_steps.h"
#include "battle/enemies/bosses/map_boss.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/find_random_unit.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/start_wave_button.h"
#include "data/names/animation_names.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "framework/events/battle_events.h"
#include "framework/events/event_dispatcher.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(Enemy39);
REGISTER_COMPONENT(Enemy39Skill0);
REGISTER_COMPONENT(Enemy39Skill1);
REGISTER_COMPONENT(Enemy39Skill2);

// Where no scene is played, nothing would let go of what he holds back for it.
static bool AreScenesPlayed() { return BattleMode::Current().hasMapEvents; }

void Enemy39::OnWake() {
    BaseEnemy::OnWake();
    EventManager::NewWaveStarted += {this, &Enemy39::HandleTriggerChangePhase};
    // Once the progress says that the scene was shown, nothing is subscribed here, and a later
    // victory is not held up for it.
    if (!BaseUser::Instance().ProgressData.isShowCutSceneMap40 && AreScenesPlayed())
        EventManager::BattleFinished += {this, &Enemy39::ShowCutSceneEndMap40};
}

void Enemy39::OnEnable() {
    _isConfirmStartWave = false;
    BaseEnemy::OnEnable();
    SetLayer(LayerConstants::DEFAULT);  // no range sees him: one has to sit him out
    // Removing before adding leaves one subscription however often he is enabled, since it is
    // OnDestroy that finally takes it away.
    StartWaveButton::WhenStartButtonConfirmed -= {this, &Enemy39::EventOnStartButtonConfirmed};
    StartWaveButton::WhenStartButtonConfirmed += {this, &Enemy39::EventOnStartButtonConfirmed};
}

void Enemy39::OnDestroy() {
    BaseEnemy::OnDestroy();
    StartWaveButton::WhenStartButtonConfirmed -= {this, &Enemy39::EventOnStartButtonConfirmed};
    EventManager::BattleFinished -= {this, &Enemy39::ShowCutSceneEndMap40};
    EventManager::NewWaveStarted -= {this, &Enemy39::HandleTriggerChangePhase};
}

void Enemy39::SetData(const BaseUnitData* data) {
    BaseEnemy::SetData(data);
    Init();
    ShowHealthBar();
    SetFlip(false);
    PlayIdleAnim();
    // The first wave may have been called before he had come.
    if (GamePlay::BattleState::Instance().CurrentWave() > 0) EventOnStartButtonConfirmed(nullptr);
}

// The exchange hands back the old flag, so the first call after OnEnable finds false and opens the
// attack, and the next finds true and changes nothing. The button is not used, which lets SetData
// pass null.
void Enemy39::EventOnStartButtonConfirmed(StartWaveButton*) {
    // A later call must not break off a cast.
    if (!std::exchange(_isConfirmStartWave, true)) canAttack = readyToAttack = true;
}

void Enemy39::UpdateManually() {
    if (_isConfirmStartWave) UpdateAttackState();
}

void Enemy39::UpdateAttackState() {
    if (!readyToAttack) return;
    if (BaseSkillEnemy* skill = GetSkillActiveReady()) Cast(*skill);
}

// He needs no opponent in order to cast, so losing one leaves him ready instead of waiting.
void Enemy39::OnCancelCombat() {
    target = nullptr;
    isChallenged = false;
    canAttack = readyToAttack = true;
}

// The comparison relies on SKILL0 to SKILL2 standing in this order in the enum. Any other type,
// walking and dying included, is answered with the idle clip.
std::string_view Enemy39::GetAnimationName(AnimationType type) {
    const bool isSkill = type >= AnimationType::SKILL0 && type <= AnimationType::SKILL2;
    return BaseEnemy::GetAnimationName(isSkill ? type : AnimationType::IDLE);
}

void Enemy39::PlaySkillSound(int index) {
    SoundManager::Instance().PlaySound(SkillSound.Audios.at(static_cast<size_t>(index)));
}

// ---- the story ----

void Enemy39::HandleTriggerChangePhase(int wave) {
    // Waves count from zero: with a TotalWave of 10, wave 8 sets the delay for the one to come,
    // and wave 9, the last, changes the phase.
    const int total = GamePlay::BattleState::Instance().TotalWave;
    if (total == wave + 2 && AreScenesPlayed())
        GameController::Instance()->waveController->IsDelayStartWave = true;
    if (total == wave + 1) ChangePhase();
}

void Enemy39::ChangePhase() {
    constexpr int kWolf = 39;
    constexpr float kWolfComes = 8;
    MapBoss::Withdraw(*this);
    isDead = true;  // a shot that is still on its way must not kill him who is counted out
    CheckCancelCombat();
    // No successor is announced on this path: one who was counted but did not enter would keep the
    // battle from being won.
    if (!AreScenesPlayed()) return Leave();
    // Counted now, eight seconds before Leave asks for the scene, so that the battle cannot be won
    // in the gap between the two bosses.
    MapBoss::Announce(kWolf);
    TimerService::Instance().Invoke(this, &Enemy39::Leave, kWolfComes);
}

void Enemy39::Leave() {
    // The battle may have ended during the delay; then he stays where he is and no scene is asked
    // for.
    if (BaseGameController::IsEndGame()) return;
    Object().SetActive(false);
    PostEvent(this, EventID::SpawnCutSceneChangePhase40);
}

void Enemy39::ShowCutSceneEndMap40(bool isVictory) {
    if (!isVictory) return;
    // Raised before the event is posted, so that a listener who clears it at once is not overruled
    // afterwards.
    BaseGameController::Instance()->IsDelayShowPopupWin = true;
    PostEvent(this, EventID::SpawnCutSceneEndMap40);
    Info& info = BaseUser::Instance().ProgressData;
    info.isShowCutSceneMap40 = true;
    info.SaveData();
}

// ---- his skills ----

void Enemy39Skill0::Describe(Type<Enemy39Skill0>& t) {
    t.Base<BossSkill>();
    t.Field("_idEffectLava", &Enemy39Skill0::_idEffectLava);
}

// The lava is given the place where the unit stands at the hit, not the unit, so it does not
// follow anyone. A place for which PutEffect yields nothing is passed over.
void Enemy39Skill0::OnHit() {
    constexpr float _durationActiveLava = 2;
    for (const BaseUnit* unit : FindRandomUnit::Gets(victims))
        if (auto* lava = PutEffect<LavaEffectEnemy39>(_idEffectLava, unit->Position())) {
            lava->SetEffect(enemy.Get(), _durationActiveLava, burnTime, damage, TypeOfDamage());
            lava->Init();
        }
}

void Enemy39Skill1::Describe(Type<Enemy39Skill1>& t) {
    t.Base<BossSkill>();
    t.Field("guestEffect", &Enemy39Skill1::guestEffect);
}

void Enemy39Skill1::SetData(const SkillData& dataSkill) {
    BossSkill::SetData(dataSkill);
    _arrayIdEnemyBuff = ListedEnemies();
}

void Enemy39Skill1::OnHit() {
    for (const Ref<BaseEnemy>& guest : EnemySpawner::Instance()->enemiesOnField)
        if (!guest->IsDead() && std::ranges::count(_arrayIdEnemyBuff, guest->id) > 0) Empower(*guest);
}

void Enemy39Skill1::Empower(BaseEnemy& guest) const {
    // The skin doubles as the mark of a guest already empowered. Without this check a second cast
    // would compound: with a growth of 0.5, a damage of 10 becomes 15, and would then become 22.5.
    if (guest.myAnimSkeleton->Skin() == Anim::SKIN_POWER) return;
    guest.myAnimSkeleton->SetSkin(std::string(Anim::SKIN_POWER));
    // The part is taken of the health that is left, not of the maximum: a guest at 40 of 100 with
    // a growth of 0.5 is given 20.
    guest.AddHealth(guest.health * growth);
    guest.ShowHealthBar();
    for (float* stat : {&guest.minDamage, &guest.maxDamage, &guest.minRangedDamage, &guest.maxRangedDamage})
        *stat *= 1 + growth;
    guest.AddArmor(guest.armor * growth);
    guest.AddResistance(guest.resistance * growth);
    Steps::Show(guestEffect, guest.EffectHeadPoint());
}

void Enemy39Skill2::Describe(Type<Enemy39Skill2>& t) {
    t.Base<BossSkill>();
    t.Field("towerEffect", &Enemy39Skill2::towerEffect);
}

void Enemy39Skill2::OnHit() {
    for (BaseTower* tower : FindRandomUnit::GetRandomTowers(towers)) {
        // The lambda holds the loop's tower by reference, so it has to be run before this pass of
        // the loop ends and must not be kept for later.
        Lay<EffectLockTower>(EffectIdConstants::LOCKING_TOWER_EFFECT, tower,
                             [&](EffectLockTower& lock) { lock.SetEffect(tower, lockTime); });
        Steps::Show(towerEffect, tower->EffectPoint());
    }
}
