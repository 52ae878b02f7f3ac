/*
 * Gives two kinds of troops their names and takes the fallen out of the battle for good instead of
 * keeping them for reuse. The second kind builds on the first with sounds and a clip for its
 * appearance, and in the attack state it may leave its place to go after an enemy who has walked
 * on.
 */
#include "battle/soldiers/troops/skeletons.h"

#include "battle/enemies/base_enemy.h"
#include "battle/soldiers/troop_tower.h"
#include "data/names/animation_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(SkeletonWarrior);
REGISTER_COMPONENT(SkeletonGiant);

std::string SkeletonWarrior::MyName() const {
    return LocalizeUtils::GetText(LocalizeKey::SKELETON_WARRIOR_NAME);
}
std::string SkeletonWarrior::GetUnitTagKey() const {
    return std::string(LocalizeKey::SKELETON_TAG) + std::to_string(id);
}

void SkeletonWarrior::ReturnSoldier() {
    Object().SetActive(false);
    // The tower is handed this very soldier, so it must be told before the object is destroyed.
    // One without a home tower just disappears.
    if (homeTower) homeTower->ReplaceFallen(this);
    Object().Destroy();
}

void SkeletonGiant::Describe(Type<SkeletonGiant>& t) {
    t.Base<SkeletonWarrior>();
    t.Field("atkClip", &SkeletonGiant::atkClip);
    t.Field("dieClip", &SkeletonGiant::dieClip);
}

std::string SkeletonGiant::MyName() const { return LocalizeUtils::GetText(LocalizeKey::SKELETON_GIANT_NAME); }

void SkeletonGiant::Init(TroopTower* troopTower, Vec2 firstPos, int variation) {
    SkeletonWarrior::Init(troopTower, firstPos, variation);
    SetAnimation(Anim::APPEAR_NAME, false, Anim::IDLE_NAME, true);
}

void SkeletonGiant::AskForClips(ClipNeeds& needs) const {
    SkeletonWarrior::AskForClips(needs);
    needs.Clip(Anim::APPEAR_NAME);
}

void SkeletonGiant::Attack() {
    SkeletonWarrior::Attack();
    SoundManager::Instance().PlayRandomSound(atkClip);
}

void SkeletonGiant::HandleOnGetKilled(const Hit& hit) {
    SkeletonWarrior::HandleOnGetKilled(hit);
    SoundManager::Instance().PlaySound(dieClip);
}

void SkeletonGiant::ExecuteAttackState() {
    const bool wouldStrike =
        isInPlaceToFight && !isOnWayToTaunter && canAttack && readyToAttack && !isStunned;
    // FollowEnemy stands last because it changes combatPoint and the state, which may happen only
    // when he would really strike. If it returns true, the usual attack is skipped this time.
    if (!(wouldStrike && isHunting && FollowEnemy())) SkeletonWarrior::ExecuteAttackState();
}

bool SkeletonGiant::FollowEnemy() {
    BaseEnemy* enemy = TargetEnemy();
    // An enemy who stands still, or who is busy with somebody else, is not followed.
    if (!enemy || !enemy->IsMoving() || enemy->target != this) return false;
    const Vec2 point = enemy->GetCombatPoint(this);
    // A squared length of 1e-10 is a distance of 0.00001: the place is still the same, so he
    // strikes.
    if ((point - combatPoint).SqrLength() < 1e-10f) return false;
    // Kept even when the new point is within a step and he strikes from where he is.
    combatPoint = point;
    if (IsWithinStep(point)) return false;
    SetMyState(AI_STATE::NONE);
    return true;
}
