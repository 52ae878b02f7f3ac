/*
 * Runs two helpers: an archer who shoots at whoever comes into range, and a knight who blocks
 * walkers and rises again after death. For the archer, enemies coming and going set the target,
 * the update begins an attack once the wait is over, and an event of the clip sends the arrow. The
 * knight leaves most of the fighting to Blocker; added here are whom he takes on, which blow he
 * strikes, and his way from death through the grave to a new life at his rally point.
 */
#include "battle/map/support_units.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/units/range_detectors.h"
#include "data/base_data.h"
#include "data/names/animation_names.h"
#include "data/text/localize_utils.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(SupportArcher);
REGISTER_COMPONENT(SilverKnightSupport);

// What both take from their rows.
static void LoadPace(BaseUnit& unit, const BaseUnitData& row) {
    unit.maxAttackTime = row.attackTime;
    unit.maxCritChance = row.critChance;
    unit.maxCritDamage = row.critDamage;
}

void BaseSupportUnit::OnWake() {
    BaseUnit::OnWake();
    Init();
}

void BaseSupportUnit::OnEnable() { UpdateManager::Instance().Register(this); }
void BaseSupportUnit::OnDisable() {
    BaseUnit::OnDisable();
    UpdateManager::Instance().Unregister(this);
}

// InitData comes first, so that the numbers of the row are in place when BaseUnit::Init runs.
void BaseSupportUnit::Init() {
    InitData();
    BaseUnit::Init();
    SetPosition(Position());  // which gives it its depth
    readyToAttack = true;
}

void BaseSupportUnit::OnDetectEnemyInRange(BaseUnit* enemy) {
    enemiesInSight.emplace_back(enemy);
    if (target) return;
    target = enemy;
    aiState = AI_STATE::Attack;
}

// Drops the one who left along with those whose references have run empty. A living target is
// kept: with A, B and C seen in this order and A as target, C's leaving changes nothing, while A's
// makes B the target. With nobody left the state falls back to None.
void BaseSupportUnit::OnEnemyGetOutRange(BaseUnit* enemy) {
    std::erase_if(enemiesInSight, [enemy](const auto& seen) { return !seen || seen == enemy; });
    if (target && target != enemy) return;
    target = enemiesInSight.empty() ? LifeRef<BaseUnit>() : enemiesInSight.front();
    aiState = target ? AI_STATE::Attack : AI_STATE::None;
}

void BaseSupportUnit::UpdateManually() {
    // The target can be gone while the state is still Attack, so both are tested.
    if (aiState == AI_STATE::Attack && target && canAttack && readyToAttack) BeginAttack();
}

void BaseSupportUnit::BeginAttack() {
    // Without this the next update would begin another attack; the timer ends the wait after
    // attackTime.
    readyToAttack = false;
    TimerService::Instance().Invoke(this, &BaseSupportUnit::EndAttackWait, attackTime);
}

// ---- the archer ----

void SupportArcher::Describe(Type<SupportArcher>& t) {
    t.Base<BaseUnit>();
    t.Field("firePoint", &SupportArcher::firePoint);
    t.Field("myArrow", &SupportArcher::myArrow);
    t.Field("myRangeDetectEnemy", &SupportArcher::myRangeDetectEnemy);
}

void SupportArcher::InitData() {
    if (const auto& rows = BaseData::Instance().GetTableRows<TableKind::SupportArcher>(); !rows.empty()) {
        LoadPace(*this, *rows.front());
        minRangedDamageInit = rows.front()->minRangedDamage;
        maxRangedDamageInit = rows.front()->maxRangedDamage;
        maxAttackRange = rows.front()->attackRange;
    }
    // Done even if the table is empty, with the range the archer already had, and after the row is
    // read, so that the detector matches it.
    myRangeDetectEnemy->Get<CircleArea>()->radius = maxAttackRange;
}

void SupportArcher::Init() {
    BaseSupportUnit::Init();
    SetAnimation(IDLE_NAME, true);
}

void SupportArcher::RegisterAnimationEvents() {
    for (std::string_view event : {ATTACK_MELEE1_NAME, ATTACK_MELEE_NAME, ATTACK_RANGE_NAME})
        SubscribeAnimationEvent({this, &SupportArcher::Attack}, event);
}

void SupportArcher::AskForClips(ClipNeeds& needs) const {
    // Both shooting clips are asked for together with ATTACK_RANGE_NAME, one of the events that
    // RegisterAnimationEvents ties to Attack.
    for (std::string_view clip : {IDLE_NAME, IDLE_90_NAME}) needs.Clip(clip);
    for (std::string_view clip : {ATTACK_RANGE_NAME, ATTACK_RANGE_90_NAME})
        needs.Clip(clip, ATTACK_RANGE_NAME);
}

// Relies on UpdateManually having just checked the target. Only a target strictly higher gets the
// 90 clips, and one straight above or below counts as to the right. Nothing is shot yet: that
// waits for the clip's event.
void SupportArcher::BeginAttack() {
    facesUp = target->Position().y > Position().y;
    isFacingRight = target->Position().x >= Position().x;
    SetFacingRight(isFacingRight);
    SetAnimation(facesUp ? ATTACK_RANGE_90_NAME : ATTACK_RANGE_NAME, false,
                 facesUp ? IDLE_90_NAME : IDLE_NAME, true);
    BaseSupportUnit::BeginAttack();
}

void SupportArcher::Attack() {
    // The target may have died since the clip began; then no arrow flies, but the wait runs on all
    // the same.
    if (!target) return;
    LaunchBullet(myArrow->id,
                 {.damage = RollDamage(),
                  .shooter = this,
                  .from = Position() + Vec2{isFacingRight ? firePoint.x : -firePoint.x, firePoint.y},
                  .target = target.Get(),
                  .time = 0.4f,
                  .stay = 2});
}

// ---- the knight ----

void SilverKnightSupport::Describe(Type<SilverKnightSupport>& t) {
    t.Base<Blocker>();
    t.Field("timeReborn", &SilverKnightSupport::timeReborn);
    t.Field("rebornEffect", &SilverKnightSupport::rebornEffect);
    t.Field("graveGo", &SilverKnightSupport::graveGo);
    t.Field("canRegen", &SilverKnightSupport::canRegen);
}

void SilverKnightSupport::OnStart() {
    _pointRally = Position();
    ReturnToPost();
}

std::string SilverKnightSupport::MyName() const { return LocalizeUtils::GetText(myName); }

void SilverKnightSupport::InitData() {
    // Set before the early return, so it holds without a row too.
    maxAttackRange = detectRangeCache;
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::SupportBarrack>();
    if (rows.empty()) return;
    const SilverKnightSupportData& row = *rows.front();
    LoadPace(*this, row);
    minDamageInit = row.minRangedDamage;
    maxDamageInit = row.maxRangedDamage;
    maxArmor = row.armor;
    maxResistance = row.resistance;
    timeReborn = row.timeReborn;
}

void SilverKnightSupport::ReturnToPost() {
    constexpr int kAtTheFlag = 3;
    // Carried over InitData and BeginLife, so that a new life heals or not just as the last one
    // did.
    const bool heals = canRegen;
    InitData();
    BeginLife(_pointRally, kAtTheFlag);
    canRegen = heals;
}

void SilverKnightSupport::OnDetectEnemyInRange(BaseUnit* unit) {
    if (!unit || unit->IsType(UnitType::FLY)) return;
    enemiesInSight.emplace_back(unit);
    SortTarget();
    // The newcomer is the one to fight, whatever order SortTarget gave the list; the cast yields
    // null for a unit that is no BaseEnemy.
    if (!target) FightIfFree(dynamic_cast<BaseEnemy*>(unit));
}

void SilverKnightSupport::OnEnemyGetOutRange(BaseUnit* unit) {
    if (!unit || unit->IsType(UnitType::FLY)) return;
    // Read before Blocker's part, which may change the target. Only a knight who was already free
    // chooses here between walking back and the next enemy.
    const bool isFree = !target;
    Blocker::OnEnemyGetOutRange(unit);
    if (isFree && !isDead) enemiesInSight.empty() ? ReturnToRallyPoint() : FightFirstSeen();
}

void SilverKnightSupport::OnCancelCombat() {
    LeaveFight();
    // The fight is left in any case, but the dead and those on their way to the rally point must
    // not be put into the idle clip.
    if (isDead || myState() == AI_STATE::RALLY) return;
    SetMyState(AI_STATE::NONE);
    WatchForEnemies(true);
    SetAnimation(IDLE_NAME, true);
}

std::string_view SilverKnightSupport::ChooseClip(AnimationType type) {
    if (type != AnimationType::MELEE_ATTACK) return Blocker::ChooseClip(type);
    return RandomUtils::RollChance(0.5f, battleDice) ? ATTACK_MELEE1_NAME : ATTACK_MELEE2_NAME;
}

void SilverKnightSupport::AskForClips(ClipNeeds& needs) const {
    Blocker::AskForClips(needs);
    needs.Blow(ATTACK_MELEE2_NAME);
}

void SilverKnightSupport::Attack() {
    Blocker::Attack();
    SoundManager::Instance().PlayBarrackCast();
}

void SilverKnightSupport::OnDeath() {
    constexpr float kLying = 2.5f;
    SetDeathState();
    SoundManager::Instance().PlayBarrackDie();
    TimerService::Instance().Invoke(this, &SilverKnightSupport::ShowGrave, kLying);
}

void SilverKnightSupport::ShowGrave() {
    // He may have been given a new life during the 2.5 of lying. Otherwise the grave stands for
    // timeReborn, so with 10 he is back 12.5 after his death.
    if (!isDead) return;
    graveGo->SetActive(true);
    SetVisible(false);
    TimerService::Instance().Invoke(this, &SilverKnightSupport::Revive, timeReborn);
}

void SilverKnightSupport::Revive() {
    graveGo->SetActive(false);
    // Shown before ReturnToPost begins the new life at the rally point, so it appears where he
    // fell.
    SkillKit::Show(rebornEffect, Position());
    ReturnToPost();
}
