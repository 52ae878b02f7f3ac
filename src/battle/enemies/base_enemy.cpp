/*
 * Runs an enemy from the pool through its life: stats from its table row, the walk along a lane,
 * fighting, and death or passage through the gate, then back to the pool. Each update acts on
 * AIState: MOVE walks towards nextPoint, ATTACK strikes or looks for something else to do, and
 * other states do nothing here. The lane position is the pair currentPoint and nextPoint, which
 * the stepping and placing methods keep in line. Walking also depends on the animation: the
 * direction picks the clip, and no step is made until a walking clip plays.
 */
#include "battle/enemies/base_enemy.h"

#include <map>

#include "battle/effects/dynamic_effect.h"
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/towers/base_tower.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/boss_fall.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(BaseEnemy);

void BaseEnemy::Describe(Type<BaseEnemy>& t) {
    t.Base<BaseUnit>();
    t.Field("AttackSound", &BaseEnemy::AttackSound);
    t.Field("TakeDamageSound", &BaseEnemy::TakeDamageSound);
    t.Field("DieSound", &BaseEnemy::DieSound);
    t.Field("SkillSound", &BaseEnemy::SkillSound);
    t.Field("SpawnSound", &BaseEnemy::SpawnSound);
    t.Field("bodyTime", &BaseEnemy::bodyTime);
    t.Field("meleeAnimations", &BaseEnemy::meleeAnimations);
    t.Field("strikesInTurn", &BaseEnemy::strikesInTurn);
    t.Field("rangeAnimation", &BaseEnemy::rangeAnimation);
    t.Field("soundFollowsAnimation", &BaseEnemy::soundFollowsAnimation);
    t.Field("clipNames", &BaseEnemy::clipNames);
    t.Field("startNameAnim", &BaseEnemy::startNameAnim);
    t.Field("skillGait", &BaseEnemy::skillGait);
    t.Field("hasBossBar", &BaseEnemy::hasBossBar);
    t.Field("homeMap", &BaseEnemy::homeMap);
}

// ---- what its table row says ----

std::string BaseEnemy::GetUnitTagKey() const {
    return std::string(LocalizeKey::ENEMY_TAG) + std::to_string(id);
}

void BaseEnemy::LoadStats(const BaseUnitData* data) {
    BaseUnit::LoadStats(data);
    const auto* row = dynamic_cast<const BaseEnemyData*>(data);
    if (!row) return;
    // In the prologue the health stays as the base class loaded it, without the scaling by map and
    // boss.
    if (!ChosenBattle::IsPrologue())
        maxHealth = StatsUtils::GetEnemyHealth(row->health, IsBoss(), ChosenBattle::selectedMapId);
    cost = row->life;
    goldDrop = row->goldDrop;
    expGain = row->expGain;
    gemDrop = row->gemDrop;
    chanceDropGem = row->chanceDropGem;
    SetSkillData(row->GetSkills());
}

// Rows and skills are matched by position, in the order OnWake found the skills. A skill without a
// row is kept from being ready.
void BaseEnemy::SetSkillData(const std::vector<SkillData>& list) {
    for (size_t i = 0; i < skills.size(); ++i) {
        if (i < list.size())
            skills[i]->ReadRow(list[i]);
        else
            skills[i]->isReady = false;
    }
}

void BaseEnemy::StrengthenBy(float healthIncrease, float damageIncrease, float armorIncrease,
                             float resistanceIncrease, float moveSpeedIncrease) {
    HealthIncrease = healthIncrease;
    DamageIncrease = damageIncrease;
    ArmorIncrease = armorIncrease;
    ResistanceIncrease = resistanceIncrease;
    MoveSpeedIncrease = moveSpeedIncrease;
    maxHealth *= 1 + healthIncrease;
    // The present damage is taken from these when its life begins.
    for (float* damage : {&maxDamageInit, &maxDamage, &minDamageInit, &minDamage, &maxRangedDamageInit,
                          &maxRangedDamage, &minRangedDamageInit, &minRangedDamage})
        *damage *= 1 + damageIncrease;
    maxArmor *= 1 + armorIncrease;
    maxResistance *= 1 + resistanceIncrease;
    maxMoveSpeed *= 1 + moveSpeedIncrease;
}

// ---- its life ----

void BaseEnemy::OnWake() {
    if (!myAnimSkeleton) myAnimSkeleton = Object().GetInChildren<Puppet>();
    BaseUnit::OnWake();
    if (!clipNames._nameMeleeAttack.empty()) meleeAnimations = clipNames._nameMeleeAttack;
    ListWalkingClips();
    skills.clear();
    Object().ForEach<BaseSkillEnemy>([this](BaseSkillEnemy& skill) { skills.push_back(&skill); }, true);
    healthBarModule = Object().GetInChildren<HealthBarModule>(true);
    if (hasBossBar)
        healthBarModule->hpText = FindTemplate("Enemies/BossHealth")
                                      ->Instantiate(healthBarModule->Object())
                                      .GetInChildren<Label>(true);
    Object().ForEach<Puppet>(
        [this](Puppet& figure) {
            figure.started += {this, &BaseEnemy::ForgetWalking};
        },
        true);
    // Remembered so that OnDisable can put it back; a skin changed during one life would otherwise
    // be worn in the next.
    if (myAnimSkeleton) skinAtStart = myAnimSkeleton->Skin();
    ListenToSounds();
}

void BaseEnemy::ListenToSounds() {
    if (!AttackSound.Audios.empty()) OnAttack += {this, &BaseEnemy::HandleOnAttackSound};
    if (!TakeDamageSound.Audios.empty()) OnTakeDamage += {this, &BaseEnemy::HandleOnTakeDamageSound};
    if (!DieSound.Audios.empty()) OnGetKilled += {this, &BaseEnemy::HandleOnGetKillSound};
}

void BaseEnemy::OnEnable() {
    BaseUnit::OnEnable();
    usesSkillGait = isSeenWalking = false;
    UpdateManager::Instance().Register(this);
    // In a mode that shelters new enemies the layer is left alone here, and Init with a lane or
    // SetTargetable makes them targets later.
    if (!BattleMode::Current().sheltersNewEnemies) SetLayer(LayerConstants::ENEMY);
}

void BaseEnemy::OnDisable() {
    if (myAnimSkeleton && myAnimSkeleton->Skin() != skinAtStart) myAnimSkeleton->SetSkin(skinAtStart);
    UpdateManager::Instance().Unregister(this);
    BaseUnit::OnDisable();
}

void BaseEnemy::BeginLife() {
    Init();
    if (healthBarModule) healthBarModule->Hide();
    isRooted = isTaunted = false;
    canAttack = readyToAttack = true;
    _timeDelayToReadyAttack = _elapse = 0;
    ShowHealthBar();
    SetAnimationSpeed(1);
    isHeldByClip = false;
    target = nullptr;
    isReverseMove = false;
    isBeingBlocked = false;
    hasGotThrough = false;
    timeWaitMoveCurrent = 0;
    PlaySpawnSound();
}

// Only the pointer to the lane is kept, so the lane must outlive the walk. Without a lane or
// points the enemy begins its life where it stands and does not walk.
void BaseEnemy::Init(const Lane* lane) {
    BeginLife();
    SetLayer(LayerConstants::ENEMY);
    ownLane = lane;
    currentPoint = 0;
    nextPoint = 1;
    SetAnimation(ChooseClip(AnimationType::IDLE), false);
    AIState = AI_STATE::MOVE;
    if (lane && !lane->points.empty()) {
        SetPosition(lane->points[0]);
        // The first stretch is walked hidden, for as long as it takes: 2 units at speed 0.5 are 4
        // seconds.
        FacePoint(1);
        // Nobody sees it before it has entered the map.
        if (IsOnLane(1) && moveSpeed > 0) HideFor(Distance(lane->points[0], lane->points[1]) / moveSpeed);
    }
    _attackPositionRandomX = RandomUtils::RangeFloat(-0.05f, 0.05f, battleDice);
    _attackPositionRandomY = RandomUtils::RangeFloat(-0.05f, 0.05f, battleDice);
}

// Being a target is a matter of the layer alone, and the dead cannot be made targets again.
void BaseEnemy::SetTargetable(bool value) {
    SetLayer(value && !isDead ? LayerConstants::ENEMY : LayerConstants::DEFAULT);
}

void BaseEnemy::ReturnEnemy() {
    // When it is returned early, the call planned at its death must not come later and pull it out
    // of its next life.
    TimerService::Instance().CancelInvoke(this, &BaseEnemy::ReturnEnemy);
    if (EnemySpawner* pool = EnemySpawner::Instance())
        pool->ReturnEnemy(this);
    else
        Object().SetActive(false);
}

void BaseEnemy::TakeDamage(const Hit& hit) {
    BaseUnit::TakeDamage(hit);
    ShowHealthBar();
}

void BaseEnemy::ShowHealthBar() {
    if (healthBarModule)
        hasBossBar ? healthBarModule->ShowHealth(health, maxHealth)
                   : healthBarModule->ShowWounds(health, maxHealth);
    if (AIState == AI_STATE::DIE) ReleaseBlocker();  // else its death is still to be told
}

void BaseEnemy::ReleaseBlocker() {
    if (!IsDead()) return;
    BaseUnit* blocker = target.Get();
    // A target that is fighting somebody else keeps its combat.
    if (!blocker || !blocker->Fights(this)) return;
    blocker->OnCancelCombat();
    // Taken out of sight as well, so the blocker does not choose the dead enemy again.
    std::erase_if(blocker->enemiesInSight, [this](const auto& unit) { return unit == this; });
    // With the target gone, a second call returns early, which matters because both ShowHealthBar
    // and the death handler may call this.
    target = nullptr;
    BaseUnit::RemoveAllEffect();
}

// The part of dying that can be seen, shared by a real kill and ForceDie. It neither marks the
// enemy as dead nor plans its return; the callers see to the return.
void BaseEnemy::LeaveField() {
    if (healthBarModule) healthBarModule->Hide();
    AIState = AI_STATE::DIE;
    SetAnimation(ChooseClip(AnimationType::DIE), false);
    SetLayer(LayerConstants::DEFAULT);
    // The living need the room, but for a boss, who is seen a little longer than he is there.
    if (!IsBoss()) FadeAwayIn(std::min(bodyTime, 0.9f));
}

void BaseEnemy::HandleOnGetKilled(const Hit& hit) {
    // Set before the base handler runs, so whoever is told of the death from there already finds
    // it dying.
    AIState = AI_STATE::DIE;
    if (mySize == UnitSize::BOSS) BossFall::Show(*this, goldDrop);
    BaseUnit::HandleOnGetKilled(hit);
    LeaveField();
    ReleaseBlocker();
    EventManager::OnEnemyKilled(this, hit.attacker);
    TimerService::Instance().Invoke(this, &BaseEnemy::ReturnEnemy, bodyTime);
}

// Death without a hit: the base death handler is passed over, and the kill is credited to a random
// active tower. When there is none, no kill is reported.
void BaseEnemy::ForceDie() {
    LeaveField();
    if (TowerSpawner* towers = TowerSpawner::Instance())
        if (BaseTower* tower = RandomUtils::Random(towers->TowersActive(), battleDice).Get())
            EventManager::OnEnemyKilled(this, static_cast<BaseUnit*>(tower));
    TimerService::Instance().Invoke(this, &BaseEnemy::ReturnEnemy, bodyTime);
}

void BaseEnemy::GoThroughGate() {
    AIState = AI_STATE::NONE;
    // Counts as dead from here on, but no kill is reported; hasGotThrough keeps the two endings
    // apart.
    isDead = true;
    hasGotThrough = true;
    SetAnimationSpeed(1);
    SetLayer(LayerConstants::DEFAULT);
    EventManager::OnEnemyGotThrough(this);
    constexpr float kLastStep = 0.1f;
    FadeAwayIn(kLastStep);  // it has gone in, and must not linger before the door
    TimerService::Instance().Invoke(this, &BaseEnemy::ReturnEnemy, kLastStep);
}

void BaseEnemy::UpdateManually() {
    // Acting comes before counting, so a wait that runs out in this update allows a strike in the
    // next one.
    MoveOrFight();
    CountAttackDelay();
}

bool BaseEnemy::HasLostTarget() {
    // The target is judged only when the enemy is free to strike. While hunting, taunted, stunned
    // or waiting it keeps the one it has.
    if (AIState != AI_STATE::ATTACK || isHunting || isTaunted || isStunned || !readyToAttack) return false;
    const BaseUnit* aim = AttackTarget().Get();
    // A blocked enemy also gives up a living target that no longer fights it.
    return !aim || aim->IsDead() || (isBeingBlocked && !aim->Fights(this));
}

void BaseEnemy::MoveOrFight() {
    if (AIState == AI_STATE::ATTACK) {
        if (HasLostTarget()) return UpdateAIState();
        if (!canAttack || !readyToAttack || isStunned || isHeldByClip) return;
        isHunting ? HuntAndStrike() : UpdateAttackState();
    } else if (AIState == AI_STATE::MOVE && !isStunned && !isRooted) {
        isHunting ? HuntAndWalk() : UpdateMoveState();
    }
}

void BaseEnemy::CountAttackDelay() {
    if (readyToAttack || _timeDelayToReadyAttack <= 0) return;
    // The scale is at most 1, so a slowed enemy waits longer and a hastened one no shorter: at 0.5
    // a delay of 1 second takes 2.
    _elapse += TimeManager::GetDeltaTime() * _timeScaleAnim;
    if (_elapse < _timeDelayToReadyAttack) return;
    EndAttackWait();
    _elapse = _timeDelayToReadyAttack = 0;
}

// ---- walking ----

// A haste that ends under a strong slow takes back more speed than is left.
float BaseEnemy::StepLength() const { return std::max(moveSpeed, 0.0f) * TimeManager::GetDeltaTime(); }

// No lane and an empty lane both give -1, so IsOnLane refuses every point and guards each access
// to the points.
int BaseEnemy::LastPoint() const { return ownLane ? static_cast<int>(ownLane->points.size()) - 1 : -1; }
bool BaseEnemy::IsOnLane(int point) const { return point >= 0 && point <= LastPoint(); }

void BaseEnemy::FacePoint(int point) {
    if (IsOnLane(point))
        SetDirection((ownLane->points[static_cast<size_t>(point)] - Position()).Normalized());
}

bool BaseEnemy::IsPlaying(std::string_view animation) const {
    return myAnimSkeleton && myAnimSkeleton->Current() == animation;
}

// Up and down are sectors of 76 degrees around 90 and -90; the rest counts as sideways. 52 itself
// is sideways, 53 is up.
static bool IsWalkingUp(float angle) { return angle > 52 && angle <= 128; }
static bool IsWalkingDown(float angle) { return angle > -128 && angle <= -52; }

std::string_view BaseEnemy::WalkingAnimation() const {
    // ListWalkingClips lays the names out as side, up, down, followed by the same three for the
    // skill gait, so walking up in the skill gait is 3 + 1 = 4.
    const size_t gait = usesSkillGait && !skillGait.empty() ? 3 : 0;
    return nameAnimsMovement[gait + (IsWalkingUp(angleRotation) ? 1 : IsWalkingDown(angleRotation) ? 2 : 0)];
}

void BaseEnemy::SetDirection(Vec2 value) {
    _direction = value;
    angleRotation = std::atan2(value.y, value.x) / kDegToRad;
    // Only sideways walking turns the figure: 30 degrees faces right, 150 left. Going up or down
    // it keeps the side it had.
    if (!IsWalkingUp(angleRotation) && !IsWalkingDown(angleRotation))
        SetFacingRight(std::abs(angleRotation) < 90);
    // A clip that already plays is left running, or each turn on the lane would start it from the
    // beginning.
    if (const std::string_view animation = WalkingAnimation(); !isStunned && !IsPlaying(animation))
        SetAnimation(animation, true);
    timeWaitMoveCurrent = 0;
}

void BaseEnemy::WalkTowards(Vec2 point) {
    if (!IsWalkingAnimated()) {
        if (!Animator()) return;
        timeWaitMoveCurrent += TimeManager::GetDeltaTime();
        // After more than 10 seconds without a walking clip the direction is set again, which asks
        // for the clip once more and restarts the wait.
        if (timeWaitMoveCurrent > 10) SetDirection(_direction);
        return;
    }
    const float step = StepLength();
    const Vec2 way = point - Position();
    // A step that would reach or pass the point ends on it: 0.03 away with a step of 0.05 lands
    // exactly there. This also avoids normalizing a way of length zero.
    SetPosition(way.SqrLength() <= step * step ? point : Position() + way.Normalized() * step);
}

void BaseEnemy::UpdateMoveState() {
    if (!IsOnLane(nextPoint)) return;
    const Vec2 next = ownLane->points[static_cast<size_t>(nextPoint)];
    if (!ArriveIfNear(next)) return WalkTowards(next);
    // Asked before the direction, so reaching the last point leads through the gate even in
    // reverse.
    if (nextPoint == LastPoint())
        GoThroughGate();
    else if (isReverseMove)
        OnReverseStepComplete();
    else
        OnStepComplete();
}

void BaseEnemy::OnStepComplete() {
    if (IsDead()) return;
    ++currentPoint;
    // Held at the last point, so a step taken there leaves the enemy heading for the gate.
    nextPoint = std::min(std::max(nextPoint + 1, 1), LastPoint());
    FacePoint(nextPoint);
}

void BaseEnemy::OnReverseStepComplete() {
    currentPoint = std::max(currentPoint - 1, 0);
    nextPoint = std::max(nextPoint - 1, 0);
    if (IsDead() || !IsOnLane(currentPoint) || !IsOnLane(nextPoint)) return;
    const int faced = nextPoint;
    // The way back ends at point 1. Arriving there makes nextPoint 0, so the pair is put back to 0
    // and 1 while the enemy still looks towards point 0.
    if (nextPoint == 0) currentPoint = 0, nextPoint = 1;
    FacePoint(faced);
}

void BaseEnemy::SetReverseMove(bool isReverse) {
    isReverseMove = isReverse;
    // Turning shifts the points at once: between 2 and 3, a reversal gives 1 and 2, so it heads
    // for 2. The shift happens on every call, even when the direction stays the same.
    isReverse ? OnReverseStepComplete() : OnStepComplete();
}

void BaseEnemy::SetEnemyPosition(Vec2 position) {
    SetPosition(position);
    // The lane points stay as they were; only what to do next is decided anew.
    UpdateAIState();
}

void BaseEnemy::PutOnLane(int fromPoint, Vec2 position) {
    const int last = LastPoint();
    currentPoint = fromPoint;
    nextPoint = std::min(fromPoint + 1, last);
    int faced = last;
    // Looks for the first stretch from fromPoint on whose end still lies ahead of the position.
    for (int k = std::max(nextPoint, 1); k <= last; ++k) {
        const Vec2 point = ownLane->points[static_cast<size_t>(k)];
        const Vec2 before = ownLane->points[static_cast<size_t>(k - 1)];
        const Vec2 way = point - position;
        // Standing on the point, or a stretch without length, gives a product near zero and says
        // nothing about ahead or behind, so it is accepted as the next point.
        const bool isThere = way.Length() * (point - before).Length() < 1e-15f;
        // On a stretch from (0, 0) to (2, 0) the position (3, 0) gives a product of -2: its end is
        // behind, and the next stretch is tried.
        if (!isThere && Dot(way, point - before) <= 0) continue;
        nextPoint = faced = k;
        currentPoint = k - 1;
        break;
    }
    SetPosition(position);
    FacePoint(faced);
}

// Unlike PutOnLane, this takes the given stretch as it is and does not check where the position
// lies on it.
void BaseEnemy::PutBehindPoint(int fromPoint, Vec2 position) {
    currentPoint = fromPoint;
    nextPoint = std::min(fromPoint + 1, LastPoint());
    SetPosition(position);
    FacePoint(nextPoint);
}

Vec2 BaseEnemy::GetRandomPoint(int fromPoint, float progress, float progressRate) const {
    if (!IsOnLane(fromPoint)) return Position();
    const Vec2 from = ownLane->points[static_cast<size_t>(fromPoint)];
    const Vec2 way = ownLane->points[static_cast<size_t>(std::min(fromPoint + 1, LastPoint()))] - from;
    const float part = progress + RandomUtils::RangeFloat(-progressRate, progressRate, battleDice);
    // A part that reaches the next point falls back to the plain progress: 0.9 with a draw of 0.15
    // would be 1.05 and gives 0.9.
    return from + way * (part < 1 ? part : progress);
}

Vec2 BaseEnemy::AlongLane(Vec2 from, float distance) const {
    // Uses up the distance stretch by stretch: with 5 to go and the next point 3 away, 2 are left
    // for the stretch after it. What goes beyond the end answers the last point.
    for (int k = nextPoint; IsOnLane(k); ++k) {
        const Vec2 way = ownLane->points[static_cast<size_t>(k)] - from;
        const float length = way.Length();
        if (length >= distance) return from + way.Normalized() * distance;
        distance -= length;
        from += way;
    }
    return IsOnLane(0) ? ownLane->points.back() : from;
}

Vec2 BaseEnemy::PointOnLaneAt(float distance) const {
    if (distance > 0 || !IsOnLane(0)) return AlongLane(Position(), distance);
    const Vec2 way = ownLane->points[0] - Position();
    return way.Length() < -distance ? ownLane->points[0] : Position() + way.Normalized() * distance;
}

Vec2 BaseEnemy::GetFuturePosition(float time) const {
    // One that stands, is stunned or is rooted is expected to be where it is now.
    if (!IsMoving() || isStunned || isRooted) return Position();
    return AlongLane(Position(), moveSpeed * time);
}

void BaseEnemy::ReturnToStart() {
    if (IsDead() || !IsOnLane(1)) return;
    if (EffectSpawner* effects = EffectSpawner::Instance())
        if (BaseEffect* flash = effects->TakeEffect(EffectIdConstants::DISAPPEAR_EFFECT))
            flash->Init(EffectPoint());
    if (target) target->OnCancelCombat();
    RemoveAllEffect();
    // The start is point 1 and not 0, because the stretch before it is the one that is walked
    // hidden.
    SetPosition(ownLane->points[1]);
    currentPoint = 1;
    // On a lane of two points this stays 1, the last point, where the enemy already stands.
    nextPoint = std::min(2, LastPoint());
    WalkOn();
}
void BaseEnemy::WalkOn() {
    AIState = AI_STATE::MOVE;
    FacePoint(nextPoint);
}

// ---- looks and sounds ----

static std::string_view OwnOrUsualName(const std::string& own, std::string_view usual) {
    return own.empty() ? usual : own;
}

std::string_view BaseEnemy::PlainAnimationName(AnimationType type) {
    if (type == AnimationType::IDLE) return OwnOrUsualName(clipNames.NameIdle(), IDLE_NAME);
    if (type == AnimationType::DIE) return OwnOrUsualName(clipNames.NameDie(), DIE_NAME);
    if (type == AnimationType::RANGE_ATTACK)
        return clipNames._nameRangeAttack.empty() ? rangeAnimation : clipNames.RandomNameRangeAttack();
    if (type == AnimationType::MELEE_ATTACK && !meleeAnimations.empty()) {
        const int count = static_cast<int>(meleeAnimations.size());
        // Each request for a melee clip moves strike on, so asking is not free of effect. In turn,
        // three clips run 0, 1, 2, 0; PlayAttackSound later reads the same number.
        strike = strikesInTurn ? (strike + 1) % count : RandomUtils::Range(0, count, battleDice);
        return meleeAnimations[static_cast<size_t>(strike)];
    }
    // Types before SKILL0 give a negative number and take the common name.
    const int skill = static_cast<int>(type) - static_cast<int>(AnimationType::SKILL0);
    return skill >= 0 && !clipNames._nameSkill.empty() ? clipNames.NameSkill(skill)
                                                       : CommonAnimationName(type);
}

std::string_view BaseEnemy::ChooseClip(AnimationType type) {
    // The walking names already carry the prefix and must not go through ClipName again.
    return type == AnimationType::MOVE ? WalkingAnimation() : ClipName(PlainAnimationName(type));
}

std::string_view BaseEnemy::ClipName(std::string_view plainName) const {
    if (startNameAnim.empty()) return plainName;
    // Each name is put together once.
    static std::map<std::string, std::map<std::string, std::string, std::less<>>> byPrefix;
    // The answer is a view into this map, whose entries do not move and are never erased, so it
    // stays valid. Enemies with the same prefix share the names.
    auto& names = byPrefix[startNameAnim];
    auto found = names.find(plainName);
    if (found == names.end()) found = names.emplace(plainName, startNameAnim + std::string(plainName)).first;
    return found->second;
}

void BaseEnemy::SetAnimationPrefix(std::string_view prefix) {
    startNameAnim = prefix;
    // The walking names were put together with the old prefix and have to be built again.
    ListWalkingClips();
}

void BaseEnemy::ListWalkingClips() {
    nameAnimsMovement.clear();
    auto add = [this](std::string_view name) { nameAnimsMovement.emplace_back(ClipName(name)); };
    // The order is fixed, since WalkingAnimation picks by index.
    add(OwnOrUsualName(clipNames.NameRun(), RUN_NAME));
    add(OwnOrUsualName(clipNames.NameUpRun(), RUN_UP_NAME));
    add(OwnOrUsualName(clipNames.NameDownRun(), RUN_DOWN_NAME));
    if (skillGait.empty()) return;
    for (const char* heading : {"", "_90", "_270"}) add(skillGait + heading);
}

void BaseEnemy::AskForClips(ClipNeeds& needs) const {
    // The prefix is reported once as a look, and the clips below are named without it.
    needs.looks.push_back({.prefix = startNameAnim});
    const ClipNames& own = clipNames;
    for (std::string_view clip :
         {OwnOrUsualName(own.NameIdle(), IDLE_NAME), OwnOrUsualName(own.NameDie(), DIE_NAME),
          OwnOrUsualName(own.NameRun(), RUN_NAME), OwnOrUsualName(own.NameUpRun(), RUN_UP_NAME),
          OwnOrUsualName(own.NameDownRun(), RUN_DOWN_NAME)})
        needs.Clip(clip);
    if (!skillGait.empty())
        for (const char* heading : {"", "_90", "_270"}) needs.Clip(skillGait + heading);
    // Chooses between the two lists as OnWake does, so the answer is the same before the enemy has
    // woken.
    for (const std::string& clip : own._nameMeleeAttack.empty() ? meleeAnimations : own._nameMeleeAttack)
        if (clip != rangeAnimation) needs.Blow(clip);  // else it shoots from close by too
    for (const auto* clips : {&own._nameSkill, &own._specialAnim})
        for (const std::string& clip : *clips) needs.Clip(clip);
}

void BaseEnemy::SetAnimationSpeed(float speed) {
    BaseUnit::SetAnimationSpeed(speed);
    // Capped at 1 for CountAttackDelay, so haste speeds up the figure but does not shorten the
    // wait between attacks.
    _timeScaleAnim = std::min(GetAnimationSpeed(), 1.0f);
}

void BaseEnemy::HoldByClip(float time) {
    // Only attacking is held back by this; an enemy in the MOVE state walks on.
    isHeldByClip = true;
    TimerService::Instance().Invoke(this, &BaseEnemy::ReleaseFromClip, time);
}

static void Play(Sound clip) {
    if (clip) SoundManager::Instance().PlaySound(clip);
}
void BaseEnemy::PlaySpawnSound() { Play(SpawnSound.DrawSound(-1)); }
void BaseEnemy::PlayDieSound() { Play(DieSound.DrawSound(-1)); }
void BaseEnemy::PlayTakeDamageSound() { Play(TakeDamageSound.DrawSound(-1)); }
void BaseEnemy::PlaySkillSound(int index) { Play(SkillSound.DrawSound(index)); }
void BaseEnemy::PlayAttackSound() {
    if (!AttackSound.RollWhetherHeard()) return;
    const auto& clips = AttackSound.Audios;
    // The number of the last melee strike picks the clip. A negative one counts as 0, and one
    // beyond the list falls back to the first clip: strike 3 with two clips plays clip 0.
    const auto index = static_cast<size_t>(std::max(strike, 0));
    Play(soundFollowsAnimation ? clips[index < clips.size() ? index : 0] : AttackSound.GetAny());
}
