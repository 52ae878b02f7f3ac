/*
 * Gives some enemies behaviour beyond their base: extra sounds, a second figure drawn over the
 * first, a flier that keeps moving, shots that leap, and a farewell at death. Most overrides let
 * the base act first and then add their part. LastWords sits beside an enemy instead of deriving
 * from it: it hears of the kill, waits out the death clip, shows the puff and hands the enemy
 * back. Delays go through TimerService, which calls a method of the object later.
 */
#include "battle/enemies/enemy_kinds.h"

#include "battle/bullets/enemy_shots.h"
#include "battle/effects/base_effect.h"
#include "battle/enemies/middle/saltwind_shore.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

// Only classes are registered here; the other kinds in the header are aliases of BaseEnemy or
// BaseRangedEnemy.
REGISTER_COMPONENT(EnemyHobgoblin);
REGISTER_COMPONENT(GoblinRider);
REGISTER_COMPONENT(Barduck);
REGISTER_COMPONENT(Harold);
REGISTER_COMPONENT(Rattlewing);
REGISTER_COMPONENT(EnemySentinel);
REGISTER_COMPONENT(EnemyWizard);
REGISTER_COMPONENT(EventLook);
REGISTER_COMPONENT(LastWords);

// GetAny doesn't roll the sounds' ratio, so the chance in the template has no say here.
void GoblinRider::Attack() {
    BaseRangedEnemy::Attack();
    SoundManager::Instance().PlaySound(AttackSound.GetAny());
}

// ---- Barduck ----

void Barduck::Describe(Type<Barduck>& t) {
    t.Base<BaseEnemy>();
    t.Field("fxSkeleton", &Barduck::fxSkeleton);
    t.Field("MoveStepSound", &Barduck::MoveStepSound);
}

// AskForClips requests these for the second figure and SetAnimation plays them, so both must go by
// this one list.
static constexpr std::string_view kDrawnBlows[] = {ATTACK_MELEE1_NAME, ATTACK_MELEE2_NAME, DIE_NAME,
                                                   SKILL1_NAME};

void Barduck::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    for (std::string_view clip : kDrawnBlows) needs.ClipOf(fxSkeleton.Get(), clip);
}

// The second figure plays a listed clip once, without `loop` or `animEnd`; any other name leaves
// it at what it was showing.
void Barduck::SetAnimation(std::string_view name, bool loop, std::string_view animEnd, bool loopAnimEnd) {
    BaseEnemy::SetAnimation(name, loop, animEnd, loopAnimEnd);
    if (!fxSkeleton) return;
    if (std::ranges::count(kDrawnBlows, name) > 0) fxSkeleton->Play(name, false);
}
void Barduck::SetAnimationSpeed(float speed) {
    BaseEnemy::SetAnimationSpeed(speed);
    if (fxSkeleton) fxSkeleton->timeScale = speed;
}
// SetAnimation doesn't pass the idle name on, so the second figure is sent to idle here; otherwise
// it would go on drawing a blow that the stun cut short.
void Barduck::OnStunned() {
    BaseEnemy::OnStunned();
    if (fxSkeleton) fxSkeleton->Play(IDLE_NAME, true);
}
// Overwrites the whole scale with 1 or -1 by 1, so another size given to that object is lost.
void Barduck::SetFacingRight(bool facesRight) {
    BaseEnemy::SetFacingRight(facesRight);
    if (fxSkeleton) fxSkeleton->Object().SetScale({facesRight ? 1.0f : -1.0f, 1});
}

// ---- Rattlewing ----

namespace {
constexpr float kSoundTime = 1;  // before the same sound may come again
}

void Rattlewing::Describe(Type<Rattlewing>& t) {
    t.Base<BaseEnemy>();
    t.Field("_soundFly", &Rattlewing::_soundFly);
    t.Field("ratioPlaySoundFly", &Rattlewing::ratioPlaySoundFly);
}

// Apart from this, only the timers lower these flags; one left up would keep its sound silent.
void Rattlewing::OnEnable() {
    isPlayingSoundFly = isPlayingSoundSkill = false;
    BaseEnemy::OnEnable();
    isHunting = false;
}

// Rolls on each call that passes the guards, not just when the direction changes. The ratio is in
// percent: 30 gives a chance of 0.3.
void Rattlewing::SetDirection(Vec2 value) {
    BaseEnemy::SetDirection(value);
    if (usesSkillGait || isPlayingSoundFly || !_soundFly) return;
    if (!RandomUtils::RollChance(ratioPlaySoundFly / 100, otherDice)) return;
    isPlayingSoundFly = true;
    SoundManager::Instance().PlaySound(_soundFly);
    TimerService::Instance().Invoke(this, &Rattlewing::EndSoundFly, kSoundTime);
}

// A stun or root stops the movement, but the attack delay goes on counting.
void Rattlewing::UpdateManually() {
    if ((IsMoving() || AIState == AI_STATE::ATTACK) && !isStunned && !isRooted) {
        if (!IsWalkingAnimated()) SetDirection(_direction);
        isHunting ? HuntAndWalk() : UpdateMoveState();
    }
    CountAttackDelay();
}

// Takes the first sound without rolling its ratio, and ignores calls while the flag is up.
void Rattlewing::PlaySoundSkill() {
    if (isPlayingSoundSkill || SkillSound.Audios.empty()) return;
    isPlayingSoundSkill = true;
    SoundManager::Instance().PlaySound(SkillSound.Audios[0]);
    TimerService::Instance().Invoke(this, &Rattlewing::EndSoundSkill, kSoundTime);
}

// ---- the sentinel ----

void EnemySentinel::AttackRange() {
    // The target is checked before the pool is asked, so no bullet is taken out without being sent
    // off.
    BulletSpawner* pool = BulletSpawner::Instance();
    auto* shot = shotTarget && pool ? pool->TakeBullet<SentinelShot>(bullet) : nullptr;
    if (!shot) return;
    shot->Object().SetWorldPosition(GetFirePoint());
    const auto* leaping = Get<EnemySentinelSkill0>();
    shot->Init(RollRangedDamage(), this, shotTarget.Get(), leaping ? leaping->Shots() : LeapingHits());
}

void EventLook::Describe(Type<EventLook>& t) {
    t.Base<Component>();
    t.Field("animatorDefault", &EventLook::animatorDefault);
    t.Field("animatorEvent", &EventLook::animatorEvent);
    t.Field("eventType", &EventLook::eventType);
    t.Field("baseEnemy", &EventLook::baseEnemy);
}

// ---- last words ----

void LastWords::Describe(Type<LastWords>& t) {
    t.Base<Component>();
    t.Field("_dieVoiceOverSounds", &LastWords::_dieVoiceOverSounds);
    t.Field("_enemy", &LastWords::_enemy);
    t.Field("_deathPoint", &LastWords::_deathPoint);
    t.Action("ShowDieEffect", &LastWords::ShowDieEffect);
}

void LastWords::OnWake() {
    // Without an enemy in the field there must be one on this object or above it, since the
    // subscription goes through it.
    if (!_enemy) _enemy = Object().GetInParents<BaseEnemy>();
    _enemy->OnGetKilled += {this, &LastWords::HandleOnGetKilled};
}
void LastWords::HandleOnGetKilled(const Hit&) {
    // The roll fails for an empty list, so GetAny has something to draw from.
    if (_dieVoiceOverSounds.RollWhetherHeard())
        SoundManager::Instance().PlaySound(_dieVoiceOverSounds.GetAny());
    constexpr float kLying = 0.3f;
    // A death clip of 1.2 seconds brings the puff after 1.5.
    const float falling = _enemy->GetAnimationLength(_enemy->ChooseClip(AnimationType::DIE));
    TimerService::Instance().Invoke(this, &LastWords::ShowDieEffect, falling + kLying);
}
void LastWords::ShowDieEffect() {
    EffectSpawner* pool = EffectSpawner::Instance();
    if (BaseEffect* puff = pool ? pool->TakeEffect(EffectIdConstants::GRANDO_DIE_EFFECT) : nullptr) {
        if (_deathPoint) puff->Object().SetScale(_deathPoint->Scale());
        // The death point's position is added as an offset to that of this object. The enemy is
        // returned only afterwards, and also when there was no puff to show.
        puff->Init(Object().WorldPosition() + (_deathPoint ? _deathPoint->Position() : Vec2{}));
    }
    _enemy->ReturnEnemy();
}
