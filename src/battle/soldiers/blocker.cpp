/*
 * Leads a soldier on foot through a few states: he walks to his rally point, waits there, fights
 * an enemy in sight and walks back. UpdateManually carries the state on with each step, while the
 * sight circle's callbacks keep enemiesInSight and may begin or end a fight in between. An enemy
 * without an opponent is stopped and blocked; one who is busy with somebody else is attacked from
 * behind as a helper. BeginLife resets all this for a new life and ends by sending him to his
 * flag. Dying and locking have no step of their own, so he stays in them until another call
 * changes the state.
 */
#include "battle/soldiers/blocker.h"

#include "battle/enemies/base_enemy.h"
#include "battle/map/geometry.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

void Blocker::Describe(Type<Blocker>& t) {
    t.Base<BaseUnit>();
    t.Field("sightCircle", &Blocker::sightCircle);
}

// ---- its life ----

void Blocker::OnWake() {
    if (!myAnimSkeleton) myAnimSkeleton = Object().GetInChildren<Puppet>();
    BaseUnit::OnWake();
    healthBarModule = Object().GetInChildren<HealthBarModule>(true);
    if (!sightCircle) sightCircle = Object().GetInChildren<RangeDetectEnemy>(true);
    if (!sightCircle) return;
    if (!sightCircle->myCircle) sightCircle->myCircle = sightCircle->Get<CircleArea>();
    // templateRange keeps the radius as it was built, and detectRangeCache the one in use now.
    if (CircleArea* circle = sightCircle->myCircle.Get()) templateRange = detectRangeCache = circle->radius;
}

void Blocker::OnEnable() {
    OnEventDisable = {};
    UpdateManager::Instance().Register(this);
}

void Blocker::OnDisable() {
    BaseUnit::OnDisable();
    UpdateManager::Instance().Unregister(this);
    // TurnAround schedules itself again while he waits, so it has to be stopped here.
    TimerService::Instance().CancelInvoke(this, &Blocker::TurnAround);
    RemoveEventListener();
    // Emptied before the call, so each listener hears of it once, and one added meanwhile is kept
    // for the next time.
    std::exchange(OnEventDisable, Action{})();
}

void Blocker::BeginLife(Vec2 flag, int place) {
    BaseUnit::Init();
    target = nullptr;
    isRooted = isTaunted = false;
    isHelping = isInPlaceToFight = isAtTaunter = isOnWayToTaunter = false;
    readyToAttack = canRegen = true;
    _attackType = AttackType::MELEE;
    // Has to come before SetNewRallyPoint, which does nothing for a soldier left in LOCKING.
    currentAIState = AI_STATE::NONE;
    if (healthBarModule) healthBarModule->Hide();
    SetLayer(LayerConstants::ALLY);
    soldierRallyModule.Init(place);
    SetNewRallyPoint(flag, false);
    // A squad looks out from its flag, so that all see the same enemies and can help each other.
    if (sightCircle) sightCircle->Object().SetPosition(flag - soldierRallyModule.rallyPoint);
}

void Blocker::HandleOnGetKilled(const Hit& hit) {
    BaseUnit::HandleOnGetKilled(hit);
    OnDeath();
}

void Blocker::SetDeathState() {
    SetLayer(LayerConstants::DEFAULT);
    WatchForEnemies(false);
    SetMyState(AI_STATE::DIE);
    // Without a method it drops his other timers too, such as the end of the attack wait and the
    // next turn.
    TimerService::Instance().CancelInvoke(this);
    SetAnimation(ChooseClip(AnimationType::DIE), false);
    BaseEnemy* enemy = TargetEnemy();
    // Only an enemy who fights this very soldier is let go. If a helper falls, the enemy stays
    // with its own opponent.
    if (enemy && enemy->Fights(this) && _attackType == AttackType::MELEE) enemy->OnCancelCombat();
}

// ---- where it stands ----

void Blocker::SetMyState(AI_STATE state) {
    currentAIState = state;
    TimerService& timers = TimerService::Instance();
    // He heals only while he waits, first after 2 seconds and then every second. A turn already
    // scheduled is not cancelled: it finds another state and does not schedule the next.
    if (state != AI_STATE::NONE) return timers.CancelInvoke(this, &Blocker::Regeneration);
    timers.InvokeRepeating(this, &Blocker::Regeneration, 2, 1);
    ScheduleTurn();
}

void Blocker::ScheduleTurn() {
    TimerService::Instance().Invoke(this, &Blocker::TurnAround,
                                    static_cast<float>(RandomUtils::Range(5, 11, battleDice)));
}
// Does no more than keep its own timer going. An override that does not call ScheduleTurn ends the
// chain.
void Blocker::TurnAround() {
    if (currentAIState == AI_STATE::NONE) ScheduleTurn();
}

// Healing is a hit with negative damage, so a regenRate of 5 arrives as -5. StrikeBack ignores
// such hits.
void Blocker::Regeneration() {
    if (canRegen && health < maxHealth)
        EventGetAttacked({-regenRate, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, this});
}

void Blocker::SetDirection(Vec2 value) {
    _direction = value;
    SetFacingRight(value.x >= 0);  // figures are drawn facing right
}

void Blocker::SetNewRallyPoint(Vec2 point, bool isRallyFromTower) {
    if (currentAIState == AI_STATE::LOCKING) return;
    Rally(point);
    // When the tower moves the flag, a fallen soldier takes the new point but stays down.
    if (isRallyFromTower && currentAIState == AI_STATE::DIE) return;
    target = nullptr;  // whom it held will notice
    // He does not look for enemies on the way; InitNoneState opens his eyes again on arrival.
    WatchForEnemies(false);
    Face(soldierRallyModule.rallyPoint);
    SetMyState(AI_STATE::RALLY);
    SetAnimation(RUN_NAME, true);
}

// Unlike SetNewRallyPoint it leaves target alone, so a caller who is done with the enemy must let
// go of it himself.
void Blocker::ReturnToRallyPoint() {
    if (currentAIState == AI_STATE::LOCKING) return;
    SetMyState(AI_STATE::RALLY);
    WatchForEnemies(false);
    isHelping = isInPlaceToFight = isAtTaunter = false;
    Face(soldierRallyModule.rallyPoint);
    SetAnimation(RUN_NAME, true);
}

// At a speed of 2 and a delta of 0.02 a step is 0.04, so a point 0.03 away counts as reached. When
// no time passes nothing is within a step, not even the place where he stands.
bool Blocker::IsWithinStep(Vec2 point) const {
    const float step = moveSpeed * TimeManager::GetDeltaTime();
    return (point - Position()).SqrLength() < step * step;
}

void Blocker::MoveTo(Vec2 destination) {
    const float step = moveSpeed * TimeManager::GetDeltaTime();
    const Vec2 way = destination - Position();
    // The last step ends exactly on the destination instead of beyond it. This also keeps a way of
    // zero length from being normalized.
    SetPosition(way.SqrLength() <= step * step ? destination : Position() + way.Normalized() * step);
    OnPositionChanged(Position());
}

bool Blocker::IsWhereItFights() const { return !target || IsWithinStep(combatPoint); }

bool Blocker::IsMoving() const {
    return currentAIState == AI_STATE::RALLY || (currentAIState == AI_STATE::ATTACK && !IsWhereItFights());
}

void Blocker::InitNoneState() {
    SetPosition(soldierRallyModule.rallyPoint);
    WatchForEnemies(true);
    SetAnimation(IDLE_NAME, true);
    OnPositionChanged(Position());
    OnMoveDone(Position());
    // Comes last, so listeners to the arrival still find him in RALLY. An enemy reported since the
    // watch began only joins the list, and ExecuteNoneState takes it up in the next step.
    SetMyState(AI_STATE::NONE);
}

void Blocker::WatchForEnemies(bool active) {
    if (sightCircle) sightCircle->ChangeLayer(active ? LayerConstants::ENEMY_ONLY : LayerConstants::DEFAULT);
}

// Switching off saves the radius in the caller's variable and sets the circle to 0; switching on
// puts it back. Switch off only what is on: a second time in a row would save the 0.
void Blocker::SwitchCircle(CircleArea* circle, float& radius, bool active) {
    if (!circle) return;
    if (!active) radius = circle->radius;
    circle->radius = active ? radius : 0;
    circle->SetEnabled(active);
}
void Blocker::SwitchSightCircle(bool active) {
    SwitchCircle(sightCircle ? sightCircle->myCircle.Get() : nullptr, detectRangeCache, active);
}

// While the circle is off only the saved radius changes, and SwitchSightCircle applies it later.
void Blocker::SetDetectRange(float radius) {
    detectRangeCache = radius;
    CircleArea* circle = sightCircle ? sightCircle->myCircle.Get() : nullptr;
    if (circle && circle->IsEnabled()) circle->radius = radius;
}
// Reckoned from the built radius, so repeated calls do not pile up. With 3 as built, an
// attackRange of 2, a maxAttackRange of 1.5 and a ratio of 1.2 it is 3.5 * 1.2 = 4.2.
void Blocker::ScaleSightRange(float ratio) {
    SetDetectRange((templateRange + attackRange - maxAttackRange) * ratio);
}

void Blocker::SetTargetable(bool value) {
    SetLayer(value && !isDead ? LayerConstants::ALLY : LayerConstants::DEFAULT);
}

// ---- each step ----

void Blocker::UpdateManually() {
    if (currentAIState == AI_STATE::NONE)
        ExecuteNoneState();
    else if (currentAIState == AI_STATE::RALLY)
        ExecuteRallyState();
    else if (currentAIState == AI_STATE::ATTACK)
        ExecuteAttackState();
}

void Blocker::ExecuteNoneState() {
    // Asked at every step, because an enemy may have been reported while he was walking or
    // stunned, or before it could be fought.
    if (canAttack && !isStunned) FightFirstSeen();
}

void Blocker::ExecuteRallyState() {
    if (isStunned) return;
    if (IsWithinStep(soldierRallyModule.rallyPoint))
        InitNoneState();
    else
        MoveToRallyPoint();
}

void Blocker::ExecuteAttackState() {
    if (!target) {
        // Its enemy is gone altogether: it takes the next one in sight, or goes back.
        SortTarget();
        if (enemiesInSight.empty()) return ReturnToRallyPoint();
        isHelping = isInPlaceToFight = isAtTaunter = isOnWayToTaunter = false;
        SetAnimation(IDLE_NAME, true);
        WatchForEnemies(true);
        // Set directly and not by SetMyState, so this short stop starts neither healing nor
        // turning. The next step looks for the nearest enemy.
        currentAIState = AI_STATE::NONE;
        return;
    }
    const bool isTargetTaunted = target->isTaunted;
    // A taunted enemy is fought beside its taunter. The place is chosen once, and isInPlaceToFight
    // is already true on the way, so a stun there does not make OnStunned call off the fight.
    if (isTargetTaunted && !isStunned && !isAtTaunter) {
        if (!isOnWayToTaunter) {
            isOnWayToTaunter = isInPlaceToFight = true;
            combatPoint = target->GetCombatPointTaunt(this);
            Face(combatPoint);
            SetAnimation(RUN_NAME, true);
        }
        if (IsWithinStep(combatPoint)) {
            SetPosition(combatPoint);
            Face(target->Position());
            SetAnimation(IDLE_NAME, true);
            isAtTaunter = isHelping = true;
            isOnWayToTaunter = false;
        } else {
            MoveToCombat();
        }
    } else if (isOnWayToTaunter && !isStunned && !isTargetTaunted) {
        // The taunt ended before he arrived. As a helper he blocks the enemy below if it is free;
        // otherwise he walks on to the chosen place as in any fight.
        isInPlaceToFight = false;
        isHelping = true;
    } else if (!isInPlaceToFight && !isStunned && !isTargetTaunted) {
        IsWithinStep(combatPoint) ? BeginCloseFight() : MoveToCombat();
    } else if (canAttack && readyToAttack && !isStunned) {
        if (target->Position().x < Position().x && _direction.x >= 0) Face(target->Position());
        if (!isSilent) SkillAttack();
        // Asked again because SkillAttack may have used up his readiness, and then no second blow
        // follows in the same step.
        if (readyToAttack) NormalAttack();
    }

    // Fetched anew, since a blow above may have called off the fight.
    BaseEnemy* enemy = TargetEnemy();
    if (!enemy || enemy->IsDead()) return;
    // A helper takes the enemy over once it has no opponent.
    if (isHelping && !enemy->target && !enemy->isTaunted) BlockEnemy(enemy);
    if (!enemy->isTaunted) isAtTaunter = isOnWayToTaunter = false;
}

// ---- whom it fights ----

BaseEnemy* Blocker::TargetEnemy() const {
    BaseUnit* unit = target.Get();
    return unit ? unit->AsEnemy() : nullptr;
}

void Blocker::SortTarget() {
    auto& units = enemiesInSight;
    std::erase_if(units, [](const auto& unit) { return !unit; });
    auto distanceOf = [from = Position()](const auto& unit) { return (unit->Position() - from).SqrLength(); };
    // Few and nearly in order; whoever came first stays before those who are as far away.
    float farthest = 0;
    for (auto unit = units.begin(); unit != units.end(); ++unit) {
        const float distance = distanceOf(*unit);
        // Takes a closer unit out and puts it behind all who are no farther away. Squared
        // distances 1, 4, 4, 2 become 1, 2, 4, 4: the 2 goes before the first 4, and the two fours
        // keep their order.
        if (distance < farthest) {
            const auto isCloser = [&](float own, const auto& other) { return own < distanceOf(other); };
            std::rotate(std::upper_bound(units.begin(), unit, distance, isCloser), unit, unit + 1);
        }
        farthest = std::max(farthest, distance);
    }
}

void Blocker::OnDetectEnemyInRange(BaseUnit* unit) {
    if (!unit || unit->IsType(UnitType::FLY)) return;
    enemiesInSight.push_back(unit);
    SortTarget();
    // The list holds at least the unit just added. The nearest is tried, which need not be the
    // newcomer.
    FightIfFree(dynamic_cast<BaseEnemy*>(enemiesInSight[0].Get()));
}

void Blocker::OnEnemyGetOutRange(BaseUnit* unit) {
    if (!unit || unit->IsType(UnitType::FLY)) return;
    std::erase_if(enemiesInSight, [&](const auto& seen) { return seen == unit; });
    SortTarget();
    if (target != unit) return;
    // An enemy who fights him needs the full parting of OnCancelCombat; from any other he simply
    // walks away.
    if (unit->Fights(this)) return OnCancelCombat();
    if (!isDead) ReturnToRallyPoint();
    target = nullptr;
}

void Blocker::FightFirstSeen() {
    std::erase_if(enemiesInSight, [](const auto& unit) { return !unit; });
    if (!enemiesInSight.empty()) FightIfFree(dynamic_cast<BaseEnemy*>(enemiesInSight[0].Get()));
}

void Blocker::FightIfFree(BaseEnemy* enemy) {
    // He waits for those who have not come in yet.
    if (!canAttack || !enemy || !VisibleField::Shows(enemy->GetCombatPoint(this))) return;
    // A waiting soldier takes an enemy either way. One who fights changes only from helping to
    // blocking a free enemy, so a blocker stays with his own. In other states nothing happens.
    if (currentAIState == AI_STATE::NONE) {
        SetMyState(AI_STATE::ATTACK);
        enemy->target && !enemy->Fights(this) ? HelpAgainst(enemy) : BlockEnemy(enemy);
    } else if (currentAIState == AI_STATE::ATTACK && isHelping && !enemy->target) {
        BlockEnemy(enemy);
    }
}

void Blocker::BlockEnemy(BaseEnemy* enemy) {
    if (!enemy || enemy->IsDead() || !canAttack) return OnCancelCombat();
    target = enemy;
    // Stopped before its combat point is asked for, so that it does not walk on from the place he
    // heads to.
    enemy->StopFor(this);
    WalkToCombat(enemy, enemy->GetCombatPoint(this), false);
}

void Blocker::HelpAgainst(BaseEnemy* enemy) {
    if (enemy) WalkToCombat(enemy, BaseEnemy::ChoosePlaceBehind(enemy, this), true);
}

void Blocker::WalkToCombat(BaseEnemy* enemy, Vec2 point, bool isSecondary) {
    target = enemy;
    isHelping = isSecondary;
    // StrikeBack comes here straight from waiting, so the state is set here too, which also ends
    // the healing.
    SetMyState(AI_STATE::ATTACK);
    combatPoint = point;
    Face(point);
    isInPlaceToFight = isAtTaunter = isOnWayToTaunter = false;
    SetAnimation(RUN_NAME, true);
}

void Blocker::OnCancelCombat() {
    if (!isDead) ReturnToRallyPoint();
    LeaveFight();
}

void Blocker::BeginCloseFight() {
    SetPosition(combatPoint);
    isInPlaceToFight = true;
    if (target) {
        Face(target->Position());
        // Only the blocker reports his arrival; a helper's enemy is busy with somebody else.
        if (BaseEnemy* enemy = TargetEnemy(); enemy && !isHelping) enemy->OnTargetComeClose(this);
    }
    SetAnimation(IDLE_NAME, true);
}

// ---- blows ----

void Blocker::HoldAttack(float time) {
    readyToAttack = false;
    TimerService::Instance().Invoke(this, &Blocker::EndAttackWait, time);
}

void Blocker::NormalAttack() {
    const std::string_view animation = ChooseClip(AnimationType::MELEE_ATTACK);
    // The wait is never shorter than the clip: with an attackTime of 1 and a clip of 1.3 it is
    // 1.3, so the next blow does not cut this one off.
    HoldAttack(std::max(attackTime, GetAnimationLength(animation)));
    if (!target || target->IsDead()) return OnCancelCombat();
    SetAnimation(animation, false, IDLE_NAME, true);
}

void Blocker::TakeDamage(const Hit& hit) {
    // The base takes the hit first, so the bar shows what is left and StrikeBack can tell whether
    // he survived.
    BaseUnit::TakeDamage(hit);
    ShowHealthBar();
    StrikeBack(hit);
}

void Blocker::ShowHealthBar() {
    if (healthBarModule) healthBarModule->ShowWounds(health, maxHealth);
}

void Blocker::StrikeBack(const Hit& hit) {
    // Only an idle soldier without a ranged attack strikes back. He goes as a helper, and
    // ExecuteAttackState makes him the blocker if the attacker has no opponent.
    if (hit.damage <= 0 || currentAIState != AI_STATE::NONE || IsDead() || minRangedDamage > 0 || target)
        return;
    auto* attacker = dynamic_cast<BaseEnemy*>(hit.attacker);
    if (!attacker || !attacker->CanBeStruckBack() || attacker->IsDead() || attacker->IsType(UnitType::FLY))
        return;
    if (MathUtils::IsInCircleRange(Position(), attacker->Position(), StrikeBackRange()))
        HelpAgainst(attacker);
}

// ---- stunned ----

void Blocker::Stun(float time) {
    BaseUnit::Stun(time);
    if (isDead) return;
    OnStunned();
    SetAnimation(IDLE_NAME, true);
}

void Blocker::RemoveStun() {
    BaseUnit::RemoveStun();
    OnStunExpired();
    // Stun has put him in the idle clip, and walking does not set a clip by itself, so running has
    // to be started again here.
    if (currentAIState == AI_STATE::ATTACK && !isInPlaceToFight) SetAnimation(RUN_NAME, true);
}

void Blocker::OnStunned() {
    // Stunned on the way he gives up the fight; once in place he keeps his enemy and goes on
    // afterwards.
    if (currentAIState == AI_STATE::ATTACK && !isInPlaceToFight) OnCancelCombat();
}

void Blocker::OnStunExpired() {
    if (currentAIState == AI_STATE::RALLY) SetAnimation(RUN_NAME, true);
}

void Blocker::AskForClips(ClipNeeds& needs) const {
    for (std::string_view clip : {IDLE_NAME, RUN_NAME, DIE_NAME}) needs.Clip(clip);
    needs.Blow(ATTACK_MELEE1_NAME);
}
