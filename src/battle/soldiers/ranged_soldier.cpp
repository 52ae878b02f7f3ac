/*
 * Makes a troop shoot from where it stands and switch to melee when an enemy can be blocked. The
 * wide circle fills enemiesInShootingRange and leads to rangeTarget; the small one fills
 * enemiesInSight and leads to target. A blocked enemy outranks one that is shot at, so GoToBlock
 * drops rangeTarget as it sets target. In the NONE state the troop looks for either, and in the
 * ATTACK state it closes in, attacks or gives up the fight.
 */
#include "battle/soldiers/ranged_soldier.h"

#include "battle/enemies/base_enemy.h"
#include "battle/map/geometry.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "data/names/tags_layers.h"

using namespace AnimationConstants;

void RangedSoldier::Describe(Type<RangedSoldier>& t) {
    t.Base<Soldier>();
    t.Field("shootPoint", &RangedSoldier::shootPoint);
    t.Field("_detectRanged", &RangedSoldier::_detectRanged);
}

void RangedSoldier::OnWake() {
    Soldier::OnWake();
    // A circle set on the field wins; otherwise the children are searched. Without one the troop
    // gets no signals from a wide circle, and the other methods here test for that.
    if (!_detectRanged) _detectRanged = Object().GetInChildren<RangeCircle>(true);
    if (!_detectRanged) return Log::Error("[Soldier] " + PlaceOf(this) + " has no RangeCircle to shoot by");
    _detectRanged->UnitInRange += {this, &RangedSoldier::OnDetectEnemyInRangedAttack};
    _detectRanged->UnitOutRange += {this, &RangedSoldier::OnDetectEnemyOutRangedAttack};
}

void RangedSoldier::LoadStats(const BaseUnitData* data) {
    Soldier::LoadStats(data);
    // The cached radius must be set first, because SwitchSightCircle hands it to the wide circle.
    _detectRangedCache = attackRange;
    SwitchSightCircle(true);
}

void RangedSoldier::Init(TroopTower* troopTower, Vec2 firstPos, int variation) {
    // Targets of an earlier life are dropped before the base sets the troop up again.
    rangeTarget = nullptr;
    enemiesInShootingRange.clear();
    Soldier::Init(troopTower, firstPos, variation);
    SetShootingRange(maxAttackRange);
}

void RangedSoldier::SetShootingRange(float radius) {
    // The cache is kept even when there is no circle to resize yet, as SwitchSightCircle reads it
    // later.
    _detectRangedCache = radius;
    if (_detectRanged && _detectRanged->myCircle) _detectRanged->SetRange(radius);
}

void RangedSoldier::AskForClips(ClipNeeds& needs) const {
    Soldier::AskForClips(needs);
    needs.Shot(ATTACK_RANGE1_NAME);
}

void RangedSoldier::RegisterAnimationEvents() {
    Soldier::RegisterAnimationEvents();
    for (std::string_view event : SHOT_EVENTS)
        SubscribeAnimationEvent({this, &RangedSoldier::RangedAttack}, event);
}

void RangedSoldier::WatchForEnemies(bool active) {
    Soldier::WatchForEnemies(active);
    if (_detectRanged)
        _detectRanged->Object().layer = active ? LayerConstants::ENEMY_ONLY : LayerConstants::DEFAULT;
}

void RangedSoldier::SwitchSightCircle(bool active) {
    Soldier::SwitchSightCircle(active);
    SwitchCircle(_detectRanged ? _detectRanged->myCircle.Get() : nullptr, _detectRangedCache, active);
}

// ---- the wide circle ----

static BaseEnemy* FirstOf(const std::vector<LifeRef<BaseUnit>>& units) {
    // Gives null for an empty list, a lapsed reference or a unit that is no BaseEnemy; AimAtIfFree
    // accepts null.
    return units.empty() ? nullptr : dynamic_cast<BaseEnemy*>(units[0].Get());
}

void RangedSoldier::ShootNearest() {
    // A troop that already has somebody to fight or shoot keeps them, even if a nearer enemy
    // arrives.
    if (!canAttack || isStunned || target || rangeTarget) return;
    // Lapsed references have to go before the search, which reads the position of each entry.
    std::erase_if(enemiesInShootingRange, [](const auto& seen) { return !seen; });
    const auto nearest = std::ranges::min_element(enemiesInShootingRange, {}, [this](const auto& seen) {
        // Squared lengths give the same order without a root: an offset of (3, 4) counts 25 and
        // beats (0, 6) with 36.
        return (seen->Position() - Position()).SqrLength();
    });
    if (nearest != enemiesInShootingRange.end()) AimAtIfFree(dynamic_cast<BaseEnemy*>(nearest->Get()));
}

void RangedSoldier::OnDetectEnemyInRangedAttack(BaseUnit* unit) {
    enemiesInShootingRange.push_back(unit);
    SortTarget();
    ShootNearest();
}

void RangedSoldier::OnDetectEnemyOutRangedAttack(BaseUnit* unit) {
    // Takes out the unit that left and, on the way, the references that have lapsed.
    std::erase_if(enemiesInShootingRange, [&](const auto& seen) { return !seen || seen == unit; });
    SortTarget();
    // The fight is cancelled only if the one being shot at has left or died; when somebody else
    // leaves, the aim stays.
    if (rangeTarget && (rangeTarget == unit || rangeTarget->IsDead())) {
        rangeTarget = nullptr;
        OnCancelCombat();
    }
    if (target && (target == unit || target->IsDead())) OnCancelCombat();
    // Looks for a replacement only after both checks above, when no opponent of either kind is
    // left.
    if (!target && !rangeTarget) ShootNearest();
}

void RangedSoldier::AimAtIfFree(BaseEnemy* enemy) {
    if (rangeTarget || target || !enemy || enemy->IsDead()) return;
    // Only an idle troop is put into the ATTACK state; in any other state it just notes whom to
    // shoot.
    if (currentAIState == AI_STATE::NONE) SetMyState(AI_STATE::ATTACK);
    rangeTarget = enemy;
}

bool RangedSoldier::SeekEnemyToShoot() {
    // Takes the first in the circle's own list, not the nearest as ShootNearest does. The result
    // is also true when an earlier rangeTarget still stands.
    if (canAttack && !isStunned && _detectRanged) AimAtIfFree(FirstOf(_detectRanged->listUnitDetect));
    return static_cast<bool>(rangeTarget);
}

// ---- the small circle ----

void RangedSoldier::OnDetectEnemyInRange(BaseUnit* unit) {
    // Flyers are not blocked, so they never enter enemiesInSight here; they can still be shot
    // through the wide circle.
    if (!unit || unit->IsType(UnitType::FLY)) return;
    // Noted even while stunned or unable to attack, so that ExecuteAttackState can pick it up
    // later.
    enemiesInSight.push_back(unit);
    if (canAttack && !isStunned) GoToBlock(dynamic_cast<BaseEnemy*>(unit));
}

void RangedSoldier::OnEnemyGetOutRange(BaseUnit* unit) {
    std::erase_if(enemiesInSight, [&](const auto& seen) { return seen == unit; });
    if (unit && target == unit) OnCancelCombat();
}

void RangedSoldier::GoToBlock(BaseEnemy* enemy) {
    if (target || !enemy || enemy->IsDead()) return;
    // A troop that is rallying, locked or dying does not turn aside to block.
    if (currentAIState != AI_STATE::NONE && currentAIState != AI_STATE::ATTACK) return;
    // He waits for those who have not come in yet.
    if (!VisibleField::Shows(enemy->GetCombatPoint(this))) return;
    rangeTarget = nullptr;
    target = enemy;
    if (currentAIState == AI_STATE::NONE) SetMyState(AI_STATE::ATTACK);
    // An enemy busy with somebody else is joined as a helper; one that is free, or already fights
    // this troop, is blocked.
    enemy->target && !enemy->Fights(this) ? HelpAgainst(enemy) : BlockEnemy(enemy);
}

bool RangedSoldier::SeekEnemyToBlock() {
    FightFirstSeen();
    return static_cast<bool>(target);
}

// ---- fighting ----

void RangedSoldier::ExecuteNoneState() {
    rangeTarget = nullptr;  // whom it aimed at before a lock, it chooses anew
    // Blocking is tried first, and shooting only when that finds nobody.
    if (canAttack && !isStunned && !SeekEnemyToBlock()) SeekEnemyToShoot();
}

void RangedSoldier::ExecuteAttackState() {
    // The change from shooting to blocking waits until the last attack is over. The first enemy
    // that GoToBlock accepts becomes target, and the calls for the rest return at once.
    if (canAttack && !isStunned && readyToAttack && !target)
        for (const auto& seen : enemiesInSight) GoToBlock(dynamic_cast<BaseEnemy*>(seen.Get()));
    // A stunned troop enters this branch too and does nothing in it, which keeps it from moving or
    // cancelling.
    if (isStunned || isInPlaceToFight) {
        if (canAttack && isInPlaceToFight && !isStunned && readyToAttack) {
            if (!isSilent) SkillAttack();
            // Read again because a skill may just have used up this attack.
            if (readyToAttack) NormalAttack();
        }
    } else if (!target || target->IsDead()) {
        if (rangeTarget && !rangeTarget->IsDead())
            isInPlaceToFight = true;  // it shoots from where it stands
        else
            OnCancelCombat();
    } else if (IsCloseToMeleeAttack()) {
        BeginCloseFight();
    } else {
        MoveToCombat();
    }
    BaseEnemy* enemy = TargetEnemy();
    // A helper takes over the block once the enemy has lost the opponent it was fighting.
    if (enemy && !enemy->IsDead() && isHelping && !enemy->target) BlockEnemy(enemy);
}

void RangedSoldier::NormalAttack() {
    // Cleared before the choice, so the next pass cannot start a second attack. Melee comes before
    // shooting; with neither opponent alive the troop still waits attackTime and leaves the fight.
    readyToAttack = false;
    if (target && !target->IsDead()) return StartAttackMelee();
    if (rangeTarget && !rangeTarget->IsDead()) return StartAttackRange();
    HoldAttack(attackTime);
    rangeTarget = nullptr;
    OnCancelCombat();
}

void RangedSoldier::PlayAttack(std::string_view animation) {
    // Holds for the longer of the two, so that the next attack does not cut the clip: attackTime
    // 0.8 with a clip of 1.2 holds 1.2.
    HoldAttack(std::max(attackTime, GetAnimationLength(animation)));
    SetAnimation(animation, false, IDLE_NAME, true);
}

void RangedSoldier::StartAttackMelee() { PlayAttack(ChooseClip(AnimationType::MELEE_ATTACK)); }

void RangedSoldier::StartAttackRange() {
    // Needs a live rangeTarget, which NormalAttack has checked just before.
    Face(rangeTarget->Position());
    PlayAttack(ChooseClip(AnimationType::RANGE_ATTACK));
    PlayAttackRangeSound();
}

void RangedSoldier::RangedAttack() {
    // The event comes partway through the clip, and by then the target may be gone; the attack
    // type is then left alone.
    if (rangeTarget) _attackType = AttackType::RANGED;
}

Vec2 RangedSoldier::GetCombatPoint() const {
    BaseEnemy* enemy = TargetEnemy();
    return enemy ? enemy->GetCombatPoint(this) : Position();
}

void RangedSoldier::ChooseNextTarget() {
    // Lapsed references go first, so that entry 0, if there is one, is a unit that still exists.
    // It becomes rangeTarget although it comes from the small circle's list.
    std::erase_if(enemiesInSight, [](const auto& unit) { return !unit; });
    rangeTarget = enemiesInSight.empty() ? LifeRef<BaseUnit>() : enemiesInSight[0];
    currentAIState = enemiesInSight.empty() ? AI_STATE::NONE : AI_STATE::ATTACK;
}
