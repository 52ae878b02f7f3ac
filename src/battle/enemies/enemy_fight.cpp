// How enemies are stopped, fight, and hunt on their own.
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_skill.h"
#include "battle/flow/battle_mode.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/geometry.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/tags_layers.h"
#include "engine/animation/tween.h"
#include "engine/physics/ground.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"

static bool IsInArena() { return BattleMode::Current().isArena; }

// ---- being blocked ----

void BaseEnemy::StopFor(BaseUnit* blocker) {
    if (!blocker) return;
    // The blocker came for an enemy that has died: it is released, and the dead one is struck from
    // its sight so that it is not picked from there again.
    if (IsDead()) {
        blocker->OnCancelCombat();
        std::erase_if(blocker->enemiesInSight, [this](const auto& unit) { return unit == this; });
        return;
    }
    target = blocker;
    // The enemy stands and waits while the blocker is still on its way; OnTargetComeClose allows
    // the blows once it arrives.
    canAttack = false;
    isBeingBlocked = true;
    PlayIdleAnim();
    AIState = AI_STATE::ATTACK;
}

void BaseEnemy::OnTargetComeClose(BaseUnit* unit) {
    target = unit;
    canAttack = true;
}

void BaseEnemy::OnCancelCombat() {
    target = nullptr;
    isBeingBlocked = false;
    if (!IsDead()) {
        AIState = AI_STATE::MOVE;
        if (isHunting) {
            // StopFor may have left canAttack false, and HuntAndWalk does not approach a target
            // without it.
            canAttack = true;
            ChooseNextTarget();
        } else {
            FacePoint(nextPoint);
        }
    }
    readyToAttack = true;
}

void BaseEnemy::SendBlockerAway() {
    // A blocker that has meanwhile turned to somebody else keeps its new fight.
    if (target && target->Fights(this)) target->OnCancelCombat();
}

// A direction straight up or down has x = 0 and counts as right.
static float Side(Vec2 direction) { return direction.x >= 0 ? 1.0f : -1.0f; }

Vec2 BaseEnemy::GetCombatPoint(const BaseUnit* unit) const {
    return VisibleField::Beside(Position(), Side(Direction()) * (meleeDistance + unit->meleeDistance));
}

Vec2 BaseEnemy::ChoosePlaceBehind(const BaseEnemy* enemy, const BaseUnit* unit) {
    if (!enemy || !unit) return {};
    const float distance = enemy->meleeDistance + unit->meleeDistance;
    // The minus sign turns the place in front, as GetCombatPoint has it, into one behind. The
    // scatter of up to 0.1 each way keeps several units from standing on one spot.
    const Vec2 place = VisibleField::Beside(enemy->Position(), -Side(enemy->Direction()) * distance);
    return {place.x + RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice),
            place.y + RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice)};
}

Vec2 BaseEnemy::GetCombatPointTaunt(BaseUnit* unit) {
    // Measured from the place the taunt moves the enemy to, because Position() is still changing
    // during the move.
    return VisibleField::Beside(_posTaunt, Side(Direction()) * (meleeDistance + unit->meleeDistance));
}

// ---- striking ----

void BaseEnemy::UpdateAIState() {
    // The fight goes on while the target lives and still fights this enemy. A dead target is told
    // to let go first; in both remaining cases the enemy then drops the fight itself.
    if (target && target->Fights(this)) {
        if (!target->IsDead()) {
            AIState = AI_STATE::ATTACK;
            return;
        }
        target->OnCancelCombat();
    }
    OnCancelCombat();
}

void BaseEnemy::HoldAttack(float time) {
    readyToAttack = false;
    _timeDelayToReadyAttack = time;
    _elapse = 0;
}

float BaseEnemy::AttackInterval(std::string_view animAttackName) const {
    // The longer of the two wins, so a blow is not cut off by the next: attackTime 0.8 with a clip
    // of 1.1 seconds waits 1.1.
    return std::max(attackTime, GetAnimationLength(animAttackName));
}

void BaseEnemy::PlayAttack(std::string_view animation) {
    SetAnimation(animation, false, ChooseClip(AnimationType::IDLE), true);
}

void BaseEnemy::Cast(BaseSkillEnemy& skill) {
    HoldAttack(skill.GetDurationSkill());
    FaceTarget(false);
    skill.PlaySkill();
}

void BaseEnemy::UpdateAttackState() {
    BaseSkillEnemy* skill = GetSkillActiveReady();
    // A ready skill goes before the ordinary blow. If CheckCanUseSkill forbids it, the enemy
    // strikes normally instead of standing idle.
    if (skill && CheckCanUseSkill()) return Cast(*skill);
    // Chosen once and used for both the wait and the playing, so that the two belong to the same
    // clip.
    const std::string_view animation = ChooseClip(AnimationType::MELEE_ATTACK);
    HoldAttack(AttackInterval(animation));
    FaceTarget(false);
    PlayBeginAttackSound();
    PlayAttack(animation);
}

void BaseEnemy::PauseAttack(float time) {
    readyToAttack = false;
    TimerService::Instance().Invoke(this, &BaseEnemy::EndAttackWait, time);
}

void BaseEnemy::FaceTarget(bool updateAnimation) {
    if (target) FaceInFight(target->Position(), updateAnimation);
}

void BaseEnemy::FaceInFight(Vec2 point, bool updateAnimation) {
    if (!target) return;
    const Vec2 way = (point - Position()).Normalized();
    // SetDirection can be overridden and may refuse the turn, as the Wolf does while stunned; the
    // other branch writes the direction without asking it.
    if (updateAnimation)
        SetDirection(way);
    else
        _direction = way;
    SetFacingRight(way.x > 0);
}

bool BaseEnemy::ArriveIfNear(Vec2 point) {
    const float step = StepLength();
    // Anything nearer than one step is snapped to, since a full step would overshoot and the enemy
    // would swing about the point. With a step of 0.1, a distance of 0.08 arrives and 0.1 does not
    // yet.
    if ((point - Position()).SqrLength() >= step * step) return false;
    SetPosition(point);
    return true;
}

// ---- skills ----

BaseSkillEnemy* BaseEnemy::GetSkill(int index) const {
    // The sign is checked before the cast, which would turn a negative index into a huge one.
    return index >= 0 && index < static_cast<int>(skills.size()) ? skills[static_cast<size_t>(index)].Get()
                                                                 : nullptr;
}

BaseSkillEnemy* BaseEnemy::GetSkillActiveReady() const {
    for (const Ref<BaseSkillEnemy>& skill : skills)
        if (skill && skill->skillType() == BaseSkillEnemy::ACTIVE && skill->CanBeCast()) return skill.Get();
    return nullptr;
}

void BaseEnemy::SortSkill() {
    // GetSkillActiveReady takes the first skill that can be cast, so a higher Order means
    // precedence; equal ones keep their places.
    std::stable_sort(skills.begin(), skills.end(),
                     [](const auto& a, const auto& b) { return a->Order() > b->Order(); });
}

// ---- stunned, rooted, taunted ----

void BaseEnemy::Stun(float) {
    if (IsDead()) return;
    isStunned = true;
    OnStunned();
    PlayIdleAnim();
}

void BaseEnemy::RemoveStun() {
    isStunned = false;
    if (IsDead()) {
        // An enemy that died while stunned can still be in a walking or fighting state, and its
        // death is completed here.
        if (AIState == AI_STATE::MOVE || AIState == AI_STATE::ATTACK) ForceDie();
    } else if (!isRooted && !isTaunted && (IsMoving() || !target)) {
        // Walkers and those without a target start afresh; one in the middle of a fight is left in
        // it.
        OnCancelCombat();
    } else if (isTaunted && target) {
        AIState = AI_STATE::ATTACK;
    }
}

void BaseEnemy::Root(float) {
    if (IsDead()) return;
    isRooted = true;
    if (IsMoving()) PlayIdleAnim();
}

void BaseEnemy::RemoveRoot() {
    isRooted = false;
    if (IsDead()) return;
    if (!isStunned && !isTaunted && (IsMoving() || !target))
        SetAnimation(ChooseClip(AnimationType::MOVE), true);
    else if (isTaunted && target)
        AIState = AI_STATE::ATTACK;
}

// First half of a taunt: the enemy is disarmed, forgets its target and is drawn to a place beside
// the hero. Taunt completes it. Nothing happens if that hero is its target already.
void BaseEnemy::PrepareTaunt(BaseUnit* hero, float timeMove) {
    if (IsDead() || target == hero) return;
    readyToAttack = canAttack = false;
    _timeDelayToReadyAttack = 0;
    isTaunted = true;
    target = nullptr;
    PlayIdleAnim();
    _posTaunt = ChoosePlaceBeside(hero);
    // Depth follows the height of the destination at once, before the move ends: y = -3 gives
    // -0.3.
    Object().SetDepth(_posTaunt.y / 10);
    Tween::MoveWorld(Object(), _posTaunt, timeMove);
}

Vec2 BaseEnemy::ChoosePlaceBeside(BaseUnit* unit) const {
    const auto* hero = dynamic_cast<const BaseHero*>(unit);
    if (!hero) return Position();
    const float distance = hero->attackModule->FightingDistance(*this);
    const Vec2 left = unit->Position() - Vec2{distance, 0}, right = unit->Position() + Vec2{distance, 0};
    const bool isLeft = Ground::IsWalkable(left), isRight = Ground::IsWalkable(right);
    if (!isLeft && !isRight) return Position();
    // The coin is thrown when both sides can be walked on; otherwise the single free side is
    // taken. With neither free the enemy has already been told to stay where it is.
    const bool takesRight = isLeft && isRight ? RandomUtils::RollChance(0.5f, battleDice) : isRight;
    return (takesRight ? right : left) + Vec2{RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice),
                                              RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice)};
}

void BaseEnemy::Taunt(BaseUnit* hero) {
    if (IsDead()) return;
    StopFor(hero);
    // StopFor has just forbidden attacks until the blocker arrives, but here the two already stand
    // together.
    canAttack = readyToAttack = true;
}

void BaseEnemy::RemoveTaunt(BaseUnit* hero) {
    isTaunted = false;
    if (IsDead()) return;
    // The taunt pulled the enemy off its route, so it rejoins its lane where it now stands,
    // keeping its waypoint. Hunters and arena fighters are left out, having no lane to return to.
    if (!isHunting && !IsInArena()) PutOnLane(currentPoint, Position());
    if (isStunned || isRooted) {
        // It cannot walk yet. With the target cleared, RemoveStun will later find nobody to fight
        // and send it on its way.
        target = nullptr;
        readyToAttack = true;
    } else if (!hero || !hero->Fights(this)) {
        OnCancelCombat();
    }
}

// ---- hunting without a lane ----

void BaseEnemy::AddRangeAutoAttack() {
    if (huntingCircle) return;
    SceneObject* detector = FindTemplate("Enemies/AutoAttackRange");
    if (detector) huntingCircle = detector->Instantiate(Object()).Get<RangeCircle>();
}

void BaseEnemy::SetHuntingLayer(int layer) {
    if (huntingCircle) huntingCircle->Object().layer = layer;
}

// The order matters: StartHunting takes its first direction from the position and expects the
// circle to be there.
void BaseEnemy::JoinArena(Vec2 place, float range) {
    PrepareHunting();
    SetPosition(place);
    EventManager::OnNewEnemySpawned(this);
    AddRangeAutoAttack();
    SetHuntingRange(range);
    StartHunting();
}

void BaseEnemy::Disarm() {
    SetLayer(0);
    SetHuntingLayer(0);
    canAttack = readyToAttack = false;
    for (const Ref<BaseSkillEnemy>& skill : skills) skill->SetReady(false);
}

void BaseEnemy::PrepareHunting() {
    BeginLife();
    SetLayer(LayerConstants::DEFAULT);
    PlayIdleAnim();
    // Drawn once here and not in PlaceToStrike, which is asked again and again while walking; a
    // new offset each time would make the goal tremble.
    _attackPositionRandomX = RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice);
    _attackPositionRandomY = RandomUtils::RangeFloat(-0.1f, 0.1f, battleDice);
    SetFacingRight(false);
}

void BaseEnemy::StartHunting() {
    isHunting = true;
    SetLayer(LayerConstants::ENEMY);
    if (RangeCircle* range = huntingCircle.Get()) {
        // Removing before adding keeps one subscription when hunting is started again.
        range->UnitInRange -= {this, &BaseEnemy::HandleHuntedComes};
        range->UnitInRange += {this, &BaseEnemy::HandleHuntedComes};
        range->UnitOutRange -= {this, &BaseEnemy::HandleHuntedLeaves};
        range->UnitOutRange += {this, &BaseEnemy::HandleHuntedLeaves};
        range->SetRange(_radiusDetect);
    } else if (!dynamic_cast<ISeesEnemies*>(this)) {
        Log::Error("[Gameplay] Need add range auto attack");
    }
    // Until somebody is seen, the enemy strolls to a random x between -2 and 2 at height 0.
    huntingPoint = {RandomUtils::RangeFloat(-2, 2, battleDice), 0};
    SetDirection((huntingPoint - Position()).Normalized());
    isRoaming = true;
    AIState = AI_STATE::MOVE;
}

void BaseEnemy::HandleHuntedComes(BaseUnit* unit) {
    if (std::find(enemiesInSight.begin(), enemiesInSight.end(), unit) == enemiesInSight.end())
        enemiesInSight.push_back(unit);
    SortTarget();
    AttackFirstSeen();
}

void BaseEnemy::HandleHuntedLeaves(BaseUnit* unit) {
    // The one who left must be off the list before a replacement is sought, or it could be chosen
    // again.
    std::erase_if(enemiesInSight, [&](const auto& seen) { return seen == unit; });
    SortTarget();
    ReplaceIfTarget(unit);
}

void BaseEnemy::SortTarget() {
    // Units that are gone must be dropped first, because the comparison reads positions through
    // these references.
    std::erase_if(enemiesInSight, [](const auto& seen) { return !seen; });
    if (!huntingCircle) return;
    const Vec2 place = Position();
    std::stable_sort(enemiesInSight.begin(), enemiesInSight.end(), [place](const auto& a, const auto& b) {
        // Squared distances order the same way without a root: an offset of (2, 2) gives 8 and
        // comes before (3, 0) with 9.
        return (a->Position() - place).SqrLength() < (b->Position() - place).SqrLength();
    });
}

void BaseEnemy::AttackFirstSeen() {
    if (isDead) return;  // the fallen do not get up for whoever passes by
    if (!CheckCanAttack()) return PlayIdleAnim();
    // A present target is kept, even when the newcomer is nearer.
    if (target || enemiesInSight.empty()) return;
    target = enemiesInSight[0];
    if (IsMoving()) PlayIdleAnim();
    // The target may still be far off; HuntAndStrike measures the distance and switches to walking
    // if needed.
    AIState = AI_STATE::ATTACK;
}

void BaseEnemy::ReplaceIfTarget(BaseUnit* unit) {
    // A blocker holds the enemy even after leaving the circle.
    if (!IsDead() && target == unit && !isBeingBlocked) ChooseNextTarget();
}

void BaseEnemy::ChooseNextTarget() {
    SortTarget();
    if (enemiesInSight.empty()) {
        target = nullptr;
        if (isHunting) {
            AIState = AI_STATE::NONE;
            PlayIdleAnim();
        } else {
            AIState = AI_STATE::MOVE;
            FacePoint(nextPoint);
        }
        return;
    }
    for (const LifeRef<BaseUnit>& seen : enemiesInSight) {
        // The list is sorted by nearness when there is a circle, so the nearest on walkable ground
        // wins: one at 1.0 over a chasm loses to one at 1.5 on the road.
        if (!Ground::IsWalkable(seen->Position())) continue;
        target = seen;
        break;
    }
    if (!target) return PlayIdleAnim();
    huntingPoint = PlaceToStrike(target.Get());
    if (ArriveIfNear(huntingPoint)) {
        AIState = AI_STATE::ATTACK;
    } else {
        SetDirection((huntingPoint - Position()).Normalized());
        AIState = AI_STATE::MOVE;
    }
}

Vec2 BaseEnemy::PlaceToStrike(const BaseUnit* unit) const {
    // The side the unit faces is tried first, then its back. For a unit at x = 5 facing right,
    // with melee distances 0.4 and 0.6, that is 6 and then 4.
    const Vec2 aside{(unit->IsFacingRight() ? 1.0f : -1.0f) * (unit->meleeDistance + meleeDistance), 0};
    for (Vec2 point : {unit->Position() + aside, unit->Position() - aside})
        if (Ground::IsWalkable(point)) return point + Vec2{_attackPositionRandomX, _attackPositionRandomY};
    // With neither side free the enemy's own place is returned, which HuntAndStrike reads as
    // having arrived, so it strikes from where it stands.
    return Position();
}

void BaseEnemy::HuntAndWalk() {
    if (target) {
        if (!canAttack || IsDead()) return;
        isRoaming = false;
        // Worked out anew at each call, since the target may be moving.
        huntingPoint = PlaceToStrike(target.Get());
        FaceInFight(huntingPoint, true);
        if (ArriveIfNear(huntingPoint)) {
            AIState = AI_STATE::ATTACK;
            return;
        }
    } else {
        if (!isRoaming || IsDead()) return;
        const float step = StepLength();
        if ((huntingPoint - Position()).SqrLength() < step * step) {
            isRoaming = false;
            return;
        }
    }
    WalkTowards(huntingPoint);
}

void BaseEnemy::HuntAndStrike() {
    if (!target || !target->IsValidTarget()) return OnCancelCombat();
    const float step = StepLength();
    // More than one step away means the target has moved off, and HuntAndWalk takes over until
    // ArriveIfNear brings the enemy back to striking.
    if ((PlaceToStrike(target.Get()) - Position()).SqrLength() > step * step) {
        FaceTarget(true);
        AIState = AI_STATE::MOVE;
    } else {
        UpdateAttackState();
    }
}
