/*
 * Runs a dragon that shoots from its flag, and the skill flights of the grown ones. A subclass's
 * StartSkill may call Fly in place of a shot; from there FlyLeg carries the dragon out, CastSkill
 * plays the clip, a timer calls MoveBackToRallyPoint, and DoneSkill closes the flight. While
 * isFlying is set, attacks, new rally points and cancelled combat are ignored. A stun, lock, death
 * or sale goes through EndFlight, which undoes whatever stage was reached.
 */
#include "battle/soldiers/dragons/dragon_soldier.h"

#include "battle/bullets/dragon_shots.h"
#include "battle/soldiers/dragons/dragon_skill.h"
#include "battle/soldiers/troop_tower.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "engine/animation/tween.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/small_visuals.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(DragonSoldier);

void DragonSoldier::Describe(Type<DragonSoldier>& t) {
    t.Base<RangedSoldier>();
    t.Field("bodyDragon", &DragonSoldier::bodyDragon);
    t.Field("front", &DragonSoldier::front);
}

void DragonSoldier::UpdateManually() {
    effectOffset = bodyDragon->Position() + Vec2{-0.129f, 0};
    headEffectOffset = effectOffset + Vec2{-0.223f, 0.38f};
    RangedSoldier::UpdateManually();
}

// A lock or a stun may have caught it on its way.
void DragonSoldier::ExecuteNoneState() {
    if (Distance(Position(), soldierRallyModule.rallyPoint) > 0.01f) return ReturnToRallyPoint();
    RangedSoldier::ExecuteNoneState();
}

// It has nowhere to walk back from: without a target it rests where it is.
void DragonSoldier::OnCancelCombat() {
    LeaveFight();
    // With no enemy to block, only the shooting target counts: while that one lives, the dragon
    // stays in ATTACK.
    if (currentAIState != AI_STATE::ATTACK || (rangeTarget && !rangeTarget->IsDead())) return;
    isInPlaceToFight = false;
    SetMyState(AI_STATE::NONE);
}

void DragonSoldier::RangedAttack() {
    RangedSoldier::RangedAttack();
    SoundManager::Instance().PlayDragonCast(id);
    if (!rangeTarget) return;
    const float damage = std::max(RollRangedDamage(), 0.0f);
    // Announced before a bullet is taken, so listeners hear of the attack even when the spawner
    // has none to give.
    EventStartAttack({damage, damageType, AttackType::RANGED, this, target.Get()});
    auto* shot = BulletSpawner::Instance()->TakeBullet<BulletNormalDragonTower>(
        BulletIdConstants::BULLET_NORMAL_DRAGON);
    if (!shot) return;
    shot->Object().SetWorldPosition(ShootPoint());
    shot->Init(id, damage, RANGED_BULLET_FLY_DURATION, this, rangeTarget.Get());
}

void DragonSoldier::ReturnToPool() { SoldierSpawner::Instance()->ReturnDragon(this); }

void DragonSoldier::PlayDieSound() {
    SoundManager& sounds = SoundManager::Instance();
    sounds.PlaySound(sounds.dragon_die.at(0));
}

std::string_view DragonSoldier::ChooseClip(AnimationType type) {
    return type == AnimationType::RANGE_ATTACK ? ATTACK_RANGE_NAME
           : type == AnimationType::SKILL1     ? SKILL1_NAME
           : type == AnimationType::SKILL2     ? SKILL2_NAME
                                               : RangedSoldier::ChooseClip(type);
}

void DragonSoldier::AskForClips(ClipNeeds& needs) const {
    RangedSoldier::AskForClips(needs);
    needs.Clip(ATTACK_RANGE_NAME, ATTACK_RANGE_NAME);
}

void DragonSoldier::PlayIdleAnim() { SetAnimation(IDLE_NAME, true); }

void DragonSoldier::SetFacingRight(bool facesRight) {
    RangedSoldier::SetFacingRight(facesRight);
    front->SetScale({facesRight ? 1.0f : -1.0f, 1});
}

// ---- grown ----

void GrownDragon::ExecuteAttackState() {
    if (!isFlying) DragonSoldier::ExecuteAttackState();
}

void GrownDragon::StartAttackRange() {
    if (!StartSkill()) DragonSoldier::StartAttackRange();
}

void GrownDragon::SetNewRallyPoint(Vec2 point, bool isRallyFromTower) {
    if (!isFlying) DragonSoldier::SetNewRallyPoint(point, isRallyFromTower);
}

void GrownDragon::OnCancelCombat() {
    if (!isFlying) DragonSoldier::OnCancelCombat();
}

bool GrownDragon::FlyToTarget(int skill, Vec2 offset, Sound sound) {
    // Measured from the tower to where the target is now, not to where it will be. With a
    // maxRallyRange of 5, a target 6 or more away is refused, and nothing has been started yet.
    if (Distance(rangeTarget->Position(), homeTower->Position()) >= 1.2f * homeTower->maxRallyRange)
        return false;
    const Vec2 aim = rangeTarget->GetFuturePosition(2);
    // The offset is meant for a target on the left, so it is mirrored for one on the right. With
    // the dragon at x = 2, the aim at x = 5 and an offset of 1, it flies to x = 4 and stays on its
    // own side.
    if (aim.x >= Position().x) offset.x = -offset.x;
    Fly({.skill = skill, .destination = aim + offset, .aim = aim, .sound = sound, .speed = moveSpeed});
    return true;
}

void GrownDragon::Fly(const SkillFlight& plan) {
    isFlying = true;
    // Copied, because the plan may be a temporary of the caller, while CastSkill and the way back
    // read it much later.
    flight = plan;
    FlyLeg(flight.destination, {this, &GrownDragon::CastSkill});
}

void GrownDragon::FlyLeg(Vec2 destination, Action onArrival) {
    // Kept in members because the tween reads them at each step; a new leg may only begin once the
    // old tween is over or stopped. The time is length over speed: 6 units at speed 2 take 3
    // seconds, and with a maxMoveSpeed of 2 the speed never counts as less than 0.2, which makes
    // 30 seconds.
    legFrom = Position(), legTo = destination;
    Face(destination);
    SetAnimation(RUN_NAME, true);
    // Slowed to a standstill, it still has to arrive one day.
    const float seconds = Distance(legFrom, legTo) / std::max(flight.speed, 0.1f * maxMoveSpeed);
    Tween::Run(Object(), seconds, [this](float part) { SetPosition(legFrom + (legTo - legFrom) * part); })
        .SetEase(Ease::OutQuad)
        .OnEnd(std::move(onArrival));
}

void GrownDragon::CastSkill() {
    const std::string_view animation = myOwnSkill[static_cast<size_t>(flight.skill)].skill->trigger;
    const float seconds = GetAnimationLength(animation);
    Face(flight.aim);
    SetAnimation(animation, false);
    SoundManager::Instance().PlaySound(flight.sound);
    OnCastBegin(seconds);
    // By the clock: an animation that is replaced never tells its end.
    TimerService::Instance().Invoke(this, &GrownDragon::MoveBackToRallyPoint, seconds);
}

void GrownDragon::MoveBackToRallyPoint() {
    if (!isFlying) return;
    // The same index serves myOwnSkill and skills, and the skill there must be a DragonSkill: a
    // cast to a reference throws on any other.
    dynamic_cast<DragonSkill&>(*skills[static_cast<size_t>(flight.skill)]).StopSkill();
    // OnCastBegin may have set the dragon moving. That tween has to stop before the next leg, or
    // both would set its position.
    Tween::Stop(Object());
    FlyLeg(soldierRallyModule.rallyPoint, {this, &GrownDragon::DoneSkill});
}

void GrownDragon::DoneSkill() {
    EndFlight();
    PlayIdleAnim();
}

void GrownDragon::EndFlight() {
    // The flag is cleared first for two reasons: a dragon that is not flying passes through here
    // untouched, and the OnCancelCombat below would be ignored if the flag were still set.
    if (!std::exchange(isFlying, false)) return;
    dynamic_cast<DragonSkill&>(*skills[static_cast<size_t>(flight.skill)]).StopSkill();
    Tween::Stop(Object());
    TimerService::Instance().CancelInvoke(this, &GrownDragon::MoveBackToRallyPoint);
    readyToAttack = true;
    // It must also be empty before OnCancelCombat, which keeps the dragon in ATTACK as long as its
    // target lives. Once in NONE, ExecuteNoneState sends it home if the flight ended elsewhere.
    rangeTarget = nullptr;  // others may be nearer by now
    OnCancelCombat();
}

void GrownDragon::OnStunned() {
    // The flight ends first, so that the state EndFlight may set does not overwrite what the base
    // sets for the stun. LockFor keeps the same order.
    EndFlight();
    DragonSoldier::OnStunned();
}

void GrownDragon::LockFor(float duration) {
    EndFlight();
    DragonSoldier::LockFor(duration);
}

// The search starts anew after each Despawn and ends when no DestroyMe is left under the dragon.
void GrownDragon::OnDeath() {
    while (DestroyMe* visual = Object().GetInChildren<DestroyMe>()) visual->Despawn();
    EndFlight();
    DragonSoldier::OnDeath();
}

void GrownDragon::OnSell() {
    EndFlight();
    DragonSoldier::OnSell();
}
