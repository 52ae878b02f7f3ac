/*
 * Runs enemies that shoot whoever enters a circle around them and strike whoever stands close, and
 * gives fliers their shadow. The circle is switched on and off by swapping its layer, and the
 * units it reports wait in enemiesInSight until one becomes the attack target. UpdateAttackState
 * picks a skill, a blow or a shot and notes in shotTarget whom the shot is for; the bullet leaves
 * later, when the clip's event calls AttackRange. Being blocked, stunned or killed closes the
 * circle, and the end of a block or a stun opens it again.
 */
#include "battle/enemies/ranged_enemy.h"

#include "battle/bullets/base_bullet.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/geometry.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/tags_layers.h"
#include "engine/physics/overlap.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BaseRangedEnemy);
REGISTER_COMPONENT(BaseOnlyRangedEnemy);
REGISTER_COMPONENT(BaseFlyEnemy);

void BaseRangedEnemy::Describe(Type<BaseRangedEnemy>& t) {
    t.Base<BaseEnemy>();
    t.Field("AttackRangeSounds", &BaseRangedEnemy::AttackRangeSounds);
    t.Field("bullet", &BaseRangedEnemy::bullet);
    t.Field("skillBullet", &BaseRangedEnemy::skillBullet);
    t.Field("firePoint", &BaseRangedEnemy::firePoint);
    t.Field("fireOffset", &BaseRangedEnemy::fireOffset);
    t.Field("flightTime", &BaseRangedEnemy::flightTime);
    t.Field("shootsMeleeType", &BaseRangedEnemy::shootsMeleeType);
    t.Field("onlyShoots", &BaseRangedEnemy::onlyShoots);
}

// ---- its life ----

void BaseRangedEnemy::OnWake() {
    BaseEnemy::OnWake();
    // The circle is found by the name of its child. Without one the fault is logged and the enemy
    // goes on without detecting anybody, since the later uses of myRange check for null.
    if (SceneObject* range = Object().FindByName("range")) myRange = range->Get<CircleArea>();
    if (!myRange) Log::Error("[Enemy] " + PlaceOf(this) + " has no child \"range\" with a CircleArea");
}

void BaseRangedEnemy::OnEnable() {
    BaseEnemy::OnEnable();
    AIState = AI_STATE::NONE;
}

void BaseRangedEnemy::Init(const Lane* lane) {
    BaseEnemy::Init(lane);
    // An empty shotTarget keeps AttackRange from firing until UpdateAttackState has chosen
    // somebody in this life.
    shotTarget = nullptr;
    StartDetecting();
}

void BaseRangedEnemy::StartDetecting() {
    // The order matters for BaseOnlyRangedEnemy: its AttackTarget() gives rangeTarget only while
    // target is empty. Clearing target first makes the next line clear rangeTarget; the other way
    // round the old rangeTarget would stay.
    target = nullptr;
    AttackTarget() = nullptr;
    if (!myRange) return;
    // An attackRange of 2 gives a radius between 1.8 and 2.2, so shooters of one kind do not all
    // stop at the same distance. The draw comes from battleDice and is thus part of what a
    // battle's seed repeats.
    myRange->radius = RandomUtils::RangeFloat(attackRange - 0.2f, attackRange + 0.2f, battleDice);
    myRange->SetEnabled(true);
    // StartHunting comes here again in the middle of a life, so a wait that still runs is stopped
    // before a new one starts.
    Stop(detectRangeCoroutine);
    detectRangeCoroutine = Start(DetectOnceInSight());
}

// It sees nobody before the player sees it.
Routine BaseRangedEnemy::DetectOnceInSight() {
    constexpr float kHead = 1.1f;
    // While this is false EnableDetectRange does nothing, so the end of a stun or of a block
    // cannot open the circle too early.
    hasComeIn = false;
    DisableDetectRange();
    // On a lane it must have passed its first point and be visible at the height of kHead. A
    // hunting enemy need not wait for either.
    co_await UntilStep(
        [this] { return (currentPoint > 0 && VisibleField::Shows(Position(), kHead)) || isHunting; });
    hasComeIn = true;
    EnableDetectRange();
}

void BaseRangedEnemy::EnableDetectRange() {
    // The dead and those still out of sight are refused here, so callers need not check that
    // themselves.
    if (myRange && !IsDead() && hasComeIn) myRange->Object().layer = LayerConstants::ALLY_ONLY;
}
void BaseRangedEnemy::DisableDetectRange() {
    if (myRange) myRange->Object().layer = LayerConstants::DEFAULT;
}

void BaseRangedEnemy::HandleOnGetKilled(const Hit& hit) {
    BaseEnemy::HandleOnGetKilled(hit);
    DisableDetectRange();
}

void BaseRangedEnemy::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    // rangeAnimation is asked for only when there is no list of range clips; otherwise each clip
    // of the list is.
    if (clipNames._nameRangeAttack.empty()) needs.Shot(rangeAnimation);
    for (const std::string& clip : clipNames._nameRangeAttack) needs.Shot(clip);
}

void BaseRangedEnemy::RegisterAnimationEvents() {
    BaseEnemy::RegisterAnimationEvents();
    for (std::string_view event : Anim::SHOT_EVENTS)
        SubscribeAnimationEvent({this, &BaseRangedEnemy::AttackRange}, event);
}

void BaseRangedEnemy::ReplaceLostTarget() {
    // A blocked enemy ends its fight through OnCancelCombat, which also reopens the circle. A free
    // one turns to the next in sight, after the dead have been taken from the list.
    if (!HasLostTarget()) return;
    std::erase_if(enemiesInSight, [](const auto& seen) { return !seen || seen->IsDead(); });
    isBeingBlocked ? OnCancelCombat() : ChooseNextTarget();
}

// A flier beyond the reach of all towers would shoot at a barrack's troops for ever: their places are filled
// as fast as it empties them. So it flies on for a while.
void BaseRangedEnemy::FlyOnAfterLongAttack() {
    constexpr float kPatience = 20, kWay = 2;
    // Patience is full again whenever it is not attacking or its health has changed, so only 20
    // unbroken seconds of fighting unharmed use it up.
    if (AIState != AI_STATE::ATTACK || health != healthInFight) {
        healthInFight = health;
        patience = kPatience;
        return;
    }
    patience -= static_cast<float>(World::kStep);
    if (patience > 0 || !IsType(UnitType::FLY) || isHunting || isBeingBlocked || isStunned) return;
    DisableDetectRange();
    // The circle stays closed for two seconds. DetectIfFree then leaves it closed if the enemy has
    // been stunned or blocked meanwhile, as the end of that opens it.
    TimerService::Instance().Invoke(this, &BaseRangedEnemy::DetectIfFree, kWay);
    // With an empty list ChooseNextTarget finds nobody and, outside the arena, sends it on along
    // its way.
    enemiesInSight.clear();
    ChooseNextTarget();
}

void BaseRangedEnemy::UpdateManually() {
    // Lost targets are replaced before MoveOrFight, so that a step does not act on one who is
    // gone.
    ReplaceLostTarget();
    FlyOnAfterLongAttack();
    MoveOrFight();
    // Whoever walks with nobody to attack has its next attack ready, and does not wait out a delay
    // when somebody appears.
    if (IsMoving() && !AttackTarget()) readyToAttack = true;
    if (!readyToAttack && _timeDelayToReadyAttack > 0)
        CountAttackDelay();
    else
        EndAttackWait();
}

// ---- whom it sees ----

void BaseRangedEnemy::OnDetectEnemyInRange(BaseUnit* unit) {
    // A unit that is reported twice stands in the list once.
    if (std::find(enemiesInSight.begin(), enemiesInSight.end(), unit) == enemiesInSight.end())
        enemiesInSight.push_back(unit);
    SortTarget();
    if (CheckCanAttack()) FightIfFree(unit);
}

void BaseRangedEnemy::FightIfFree(BaseUnit* unit) {
    // A target once chosen is kept; a newcomer only waits in enemiesInSight.
    if (AttackTarget()) return;
    AttackTarget() = unit;
    if (IsMoving()) PlayIdleAnim();
    AIState = AI_STATE::ATTACK;
}

void BaseRangedEnemy::OnEnemyGetOutRange(BaseUnit* unit) {
    // A hunter remembers the living who leave its circle and can walk after them; the dead are
    // dropped in either case.
    if (!isHunting || unit->isDead)
        std::erase_if(enemiesInSight, [&](const auto& seen) { return seen == unit; });
    // Only the loss of the present target calls for a new choice, and a blocked enemy keeps to its
    // blocker.
    if (IsDead() || isBeingBlocked || AttackTarget() != unit) return;
    if (isHunting) {
        SortTarget();
        AttackFirstSeen();
    } else {
        ChooseNextTarget();
    }
}

void BaseRangedEnemy::ChooseNextTarget() {
    // SortTarget has to run first, because the front of the list is taken.
    SortTarget();
    if (!enemiesInSight.empty()) {
        AttackTarget() = enemiesInSight[0];
        AIState = AI_STATE::ATTACK;
        return;
    }
    AttackTarget() = nullptr;
    const bool isInArena = BattleMode::Current().isArena;
    AIState = isInArena ? AI_STATE::NONE : AI_STATE::MOVE;
    if (!isInArena) FacePoint(nextPoint);
}

bool BaseRangedEnemy::IsInStrikingRange() const {
    if (!target) return false;
    constexpr float kMargin = 0.15f;  // a blocker stands exactly at its distance, its helpers nearly
    // With melee distances of 0.3 and 0.2 a target counts as close up to 0.65.
    return Distance(target->Position(), Position()) <= meleeDistance + target->meleeDistance + kMargin;
}

bool BaseRangedEnemy::IsInShootingRange() const {
    if (!target || !myRange) return false;
    // Compares squares, which spares a root, and uses the radius drawn in StartDetecting rather
    // than attackRange.
    return (target->Position() - Position()).SqrLength() <= myRange->radius * myRange->radius;
}

// ---- fighting ----

void BaseRangedEnemy::UpdateAttackState() {
    if (!AttackTarget()) return;
    BaseSkillEnemy* skill = GetSkillActiveReady();
    // A ready skill goes before a blow, and a blow before a shot. Fliers are not struck: even
    // close ones are shot at.
    if (skill && CheckCanUseSkill()) return Cast(*skill);
    if (!onlyShoots && IsInStrikingRange() && !target->IsType(UnitType::FLY)) {
        const std::string_view animation = ChooseClip(AnimationType::MELEE_ATTACK);
        // The clip chosen for a close fight may be one that shoots. Only a name that starts with
        // "melee" empties shotTarget, so that a shot event in such a clip fires nothing.
        shotTarget = animation.starts_with("melee") ? LifeRef<BaseUnit>() : target;
        HoldAttack(AttackInterval(animation));
        FaceTarget(false);
        return PlayAttack(animation);
    }
    shotTarget = AttackTarget();
    const std::string_view animation = ChooseClip(AnimationType::RANGE_ATTACK);
    HoldAttack(AttackInterval(animation));
    FaceShotTarget();
    PlayAttack(animation);
    PlayAttackRangeSound();
}

void BaseRangedEnemy::FaceShotTarget() {
    if (!shotTarget) return;
    _direction = (shotTarget->Position() - Position()).Normalized();
    SetFacingRight(_direction.x > 0);
}

Vec2 BaseRangedEnemy::GetFirePoint() const {
    if (firePoint) return firePoint->WorldPosition();
    // The offset is given for facing left. At (3, 1) the default puts the shot at (2.8, 1.334),
    // and at (3.2, 1.334) when it faces right.
    return Position() + Vec2{IsFacingRight() ? -fireOffset.x : fireOffset.x, fireOffset.y};
}

void BaseRangedEnemy::AttackRange() {
    // Damage is rolled as the shot leaves, not when the attack begins, and not at all without a
    // target.
    if (shotTarget) Shoot(RollRangedDamage());
}

void BaseRangedEnemy::Launch(int bulletId, float damage) {
    LaunchBullet(bulletId, {.damage = std::max(damage, 0.0f),
                            .damageType = shootsMeleeType ? damageType : shotDamageType,
                            .shooter = this,
                            .from = GetFirePoint(),
                            .target = shotTarget.Get(),
                            .time = flightTime,
                            .isFacingRight = IsFacingRight()});
}

void BaseRangedEnemy::PlayAttackRangeSound() {
    if (AttackRangeSounds.RollWhetherHeard()) SoundManager::Instance().PlaySound(AttackRangeSounds.GetAny());
}

void BaseRangedEnemy::StopFor(BaseUnit* blocker) {
    // One that only shoots skips the base's handling of a block: it takes the blocker as its
    // target and keeps its circle open. The others close theirs for as long as they are blocked.
    if (!onlyShoots || IsDead()) {
        BaseEnemy::StopFor(blocker);
        if (!IsDead()) DisableDetectRange();
        return;
    }
    target = blocker;
    canAttack = true;
    PlayIdleAnim();
    AIState = AI_STATE::ATTACK;
}

void BaseRangedEnemy::OnCancelCombat() {
    BaseEnemy::OnCancelCombat();
    if (!IsDead()) EnableDetectRange();
    // A hunter keeps its target, as it may still walk after it.
    if (!isHunting) target = nullptr;
    canAttack = true;
}

void BaseRangedEnemy::Stun(float time) {
    BaseEnemy::Stun(time);
    DisableDetectRange();
}
void BaseRangedEnemy::RemoveStun() {
    BaseEnemy::RemoveStun();
    // DetectIfFree reads isStunned, so the base has to end the stun first.
    DetectIfFree();
}

// ---- taunted, and without a lane ----

void BaseRangedEnemy::PrepareTaunt(BaseUnit* hero, float timeMove) {
    // A taunt by the hero it already fights at close quarters changes nothing.
    if (IsDead() || (target == hero && IsInStrikingRange())) return;
    target = nullptr;
    BaseEnemy::PrepareTaunt(hero, timeMove);
}

void BaseRangedEnemy::StartHunting() {
    BaseEnemy::StartHunting();
    StartDetecting();
}

void BaseRangedEnemy::HuntAndStrike() {
    if (!target || !target->IsValidTarget()) return OnCancelCombat();
    if (IsInStrikingRange() || IsInShootingRange()) return UpdateAttackState();
    FaceTarget(true);
    AIState = AI_STATE::MOVE;
}

void BaseRangedEnemy::HuntAndWalk() {
    if (target) {
        // Until canAttack is given back it neither walks nor picks a new place.
        if (!canAttack || IsDead()) return;
        isRoaming = false;
        huntingPoint = PlaceToStrike(target.Get());
        FaceInFight(huntingPoint, false);
        // It heads for a place to strike from, but stops as soon as the target is within its
        // shooting radius.
        if (IsInShootingRange()) {
            AIState = AI_STATE::ATTACK;
            return;
        }
    } else if (!isRoaming) {
        AttackFirstSeen();
    }
    WalkTowards(huntingPoint);
}

// ---- who only shoots ----

void BaseOnlyRangedEnemy::StopFor(BaseUnit* blocker) {
    // Forgets whom it shot from afar, so that after the block it chooses afresh from those in
    // sight.
    rangeTarget = nullptr;
    BaseRangedEnemy::StopFor(blocker);
}
void BaseOnlyRangedEnemy::OnCancelCombat() {
    rangeTarget = nullptr;
    BaseRangedEnemy::OnCancelCombat();
}

// ---- fliers ----

void BaseFlyEnemy::Describe(Type<BaseFlyEnemy>& t) {
    t.Base<BaseEnemy>();
    t.Field("bodyTf", &BaseFlyEnemy::bodyTf);
    t.Field("shadowTf", &BaseFlyEnemy::shadowTf);
}
void BaseFlyEnemy::Init(const Lane* lane) {
    BaseEnemy::Init(lane);
    // Death hides the shadow, so each new life has to show it again.
    if (shadowTf) shadowTf->SetActive(true);
}
void BaseFlyEnemy::HandleOnGetKilled(const Hit& hit) {
    BaseEnemy::HandleOnGetKilled(hit);
    if (shadowTf) shadowTf->SetActive(false);
}
