/*
 * Runs the loop of a tower that shoots: the range detector reports enemies, one of them becomes
 * the target, and UpdateManually starts a shot or a skill when the state is ATTACK and the last
 * countdown is over. Starting one sets a motion going, and events of that animation call back when
 * it is time to act. ShooterMotions ties those events to the tower and to whoever shoots, and
 * TowerCrew is a shooter who works with the tower's numbers. A lock overrides the state until its
 * timer ends.
 */
#include "battle/towers/shooting_tower.h"

#include "battle/units/animation_choosers.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "data/names/tags_layers.h"
#include "framework/time/timer_service.h"

void ShootingTower::Describe(Type<ShootingTower>& t) {
    t.Base<BaseTower>();
    t.Field("myRangeDetectEnemy", &ShootingTower::myRangeDetectEnemy);
}

void ShootingTower::InitTower(TowerPointController* point) {
    BaseTower::InitTower(point);
    lockEnd = 0;
    readyToAttack = true;
    AIState = AI_STATE::NONE;
    myRangeDetectEnemy->Object().layer = LayerConstants::ENEMY_ONLY;
    SetRange(maxAttackRange);
    PlayIdleAnim();
    InitSkill();
}

void ShootingTower::SellTower() {
    BaseTower::SellTower();
    for (TowerSkill* skill : skills) skill->OnSell();
}

void ShootingTower::OnEnable() { UpdateManager::Instance().Register(this); }
void ShootingTower::OnDisable() {
    UpdateManager::Instance().Unregister(this);
    BaseTower::OnDisable();
}

// ---- targets ----

void ShootingTower::OnDetectEnemyInRange(BaseUnit* enemy) {
    // Whoever is turned away here never enters enemiesInSight, so FindTarget needs no check of its
    // own.
    if (!CanSee(*enemy)) return;
    enemiesInSight.push_back(enemy);
    if (target) return;
    target = enemy;
    // A locked tower still notes its target but stays LOCKING; EndLock turns it to ATTACK later.
    if (AIState != AI_STATE::LOCKING) AIState = AI_STATE::ATTACK;
}

void ShootingTower::OnEnemyGetOutRange(BaseUnit* enemy) {
    std::erase_if(enemiesInSight, [&](const auto& seen) { return !seen || seen == enemy; });
    if (target && target != enemy) return;
    target = FindTarget();
    // Asked before the state changes below, so OnNobodyLeft runs on the way out of ATTACK, and not
    // for a tower that was idle or locked.
    if (AIState == AI_STATE::ATTACK && !target) OnNobodyLeft();
    if (AIState != AI_STATE::LOCKING) AIState = target ? AI_STATE::ATTACK : AI_STATE::NONE;
}

BaseUnit* ShootingTower::FindTarget() const {
    for (const auto& seen : enemiesInSight)
        if (BaseUnit* enemy = seen.Get()) return enemy;
    return nullptr;
}

// ---- attacks ----

void ShootingTower::UpdateManually() {
    if (AIState == AI_STATE::ATTACK && canAttack && !isStunned && IsAbleToAttack()) CastOrAttack();
}

void ShootingTower::CastOrAttack() {
    // A skill of turn OWN takes the place of the shot and brings its own countdown. One of turn
    // SHOT is chosen in BeginShot and uses the shot's countdown.
    const int skill = ChooseReadySkill(TowerSkill::Turn::OWN);
    skill >= 0 ? StartSkill(skill) : BeginShot();
}

void ShootingTower::BeginShot() {
    // The wait runs from the start of the motion, so the motion's length is part of it and not
    // added to it.
    StartAttackCountDown(AttackDelay());
    NotifyShot();
    const int skill = ChooseReadySkill(TowerSkill::Turn::SHOT);
    skill >= 0 ? BeginCast(skill) : BeginAttack();
}

void ShootingTower::StartAttackCountDown(float time) {
    readyToAttack = false;
    TimerService::Instance().Invoke(this, &ShootingTower::EndAttackWait, time);
}

// ---- skills ----

void ShootingTower::InitSkill() {
    skills.clear();
    Object().ForEach<TowerSkill>([this](TowerSkill& skill) { skills.push_back(&skill); }, true);
    if (skills.size() != mySkills.size()) {
        Log::Error("[Tower] " + PlaceOf(this) + " needs one TowerSkill for each of its mySkills");
        // Component i and entry i must pair up, so the surplus is cut: three components with two
        // entries leave two skills. An entry without a component gets nullptr from GetTowerSkill.
        skills.resize(std::min(skills.size(), mySkills.size()));
    }
    // Each skill receives a pointer into mySkills, so that list must not move or shrink while the
    // skills are in use.
    for (size_t i = 0; i < skills.size(); ++i) skills[i]->Init(this, Row(), &mySkills[i], mySkills[i].skill);
}

TowerSkill* ShootingTower::GetTowerSkill(int index) const {
    return index >= 0 && index < static_cast<int>(skills.size()) ? skills[static_cast<size_t>(index)]
                                                                 : nullptr;
}

void ShootingTower::UpgradeTowerSkill(int index) {
    // The base class may leave the level as it was; comparing before and after keeps OnUpgrade for
    // a real rise.
    const int before = GetSkillLevel(index);
    BaseTower::UpgradeTowerSkill(index);
    if (TowerSkill* skill = GetTowerSkill(index); skill && GetSkillLevel(index) > before) skill->OnUpgrade();
}

int ShootingTower::ChooseReadySkill(TowerSkill::Turn turn) const {
    for (size_t i = 0; i < skills.size(); ++i)
        if (skills[i]->CastTurn() == turn && skills[i]->IsReady()) return static_cast<int>(i);
    return -1;
}

void ShootingTower::StartSkill(int index) {
    StartSkilledAttackCountDown(index);
    BeginCast(index);
}

void ShootingTower::BeginCast(int index) {
    GetTowerSkill(index)->OnCastBegin();
    BeginAttackSkill(index);
}

void ShootingTower::StartSkilledAttackCountDown(int index) {
    const float own = GetTowerSkill(index)->GetDurationSkill();
    // With an attackTime of 1, a skill that lasts 0.4 waits 1 and one that lasts 2.5 waits 2.5.
    // One that gives no duration waits as long as its motion, even if that is shorter than
    // attackTime.
    StartAttackCountDown(own > 0 ? std::max(own, attackTime) : Motions().CastDuration(index));
}

void ShootingTower::OnSkillCallback(int index) {
    TowerSkill* skill = GetTowerSkill(index);
    if (canAttack && skill && skill->IsUnlocked()) skill->OnCastEvent();
}

// ---- ranges and locks ----

void ShootingTower::SetRange(float range) {
    attackRange = range;
    myRangeDetectEnemy->myCircle->radius = range;
}

void ShootingTower::SetAttackRange(float range) {
    SetRange(range);
    if (rangeBonus > 0) ApplyRangeBonus(range);
}
void ShootingTower::SetRangeBonus(float ratioScale) {
    BaseTower::SetRangeBonus(ratioScale);
    SetRange(attackRange * (1 + ratioScale));
    for (TowerSkill* skill : skills) skill->SetRangeBonus(ratioScale);
}
void ShootingTower::ApplyRangeBonus(float range) { SetRange(range * (1 + rangeBonus)); }

void ShootingTower::UpdateStatChange(StatType type, std::span<const float>) {
    if (type == StatType::ATTACK_RANGE) SetRange(attackRange);
}

void ShootingTower::LockFor(float duration) {
    const double now = World::Instance().GameTime();
    // Locked at 10 for 5 seconds and again at 12 for 1, the end stays at 15 and the timer is set
    // for the remaining 3.
    lockEnd = std::max(lockEnd, now + static_cast<double>(duration));
    AIState = AI_STATE::LOCKING;
    myRangeDetectEnemy->ChangeLayer(LayerConstants::DEFAULT);
    TimerService::Instance().Invoke(this, &ShootingTower::EndLock, static_cast<float>(lockEnd - now));
}

void ShootingTower::EndLock() {
    // Leaves LOCKING first: an enemy reported once the layer is back would otherwise become the
    // target without switching the tower to ATTACK.
    AIState = target ? AI_STATE::ATTACK : AI_STATE::NONE;
    myRangeDetectEnemy->ChangeLayer(LayerConstants::ENEMY_ONLY);
}

// ---- whoever shoots ----

void ShooterMotions::Connect(BaseUnit& unit, ShootingTower& tower, const Action& onShot) {
    using namespace AnimationConstants;
    shooter = &unit;
    attack = unit.Object().GetInChildren<ARangedAttackAnimator>(true);
    skills = {unit.Object().GetInChildren<Skill1Animator>(true),
              unit.Object().GetInChildren<Skill2Animator>(true)};
    if (!attack || !skills[0] || !skills[1])
        Log::Error("[Tower] " + PlaceOf(&unit) +
                   " needs an animator for its shots and for each of two skills");
    for (std::string_view event : SHOT_EVENTS) unit.SubscribeAnimationEvent(onShot, event);
    unit.SubscribeAnimationEvent({&tower, &ShootingTower::OnSkill0Callback}, SKILL1_NAME);
    unit.SubscribeAnimationEvent({&tower, &ShootingTower::OnSkill1Callback}, SKILL2_NAME);
}

void ShooterMotions::Aim(const BaseUnit& enemy) const {
    shooter->facesUp = enemy.Position().y > shooter->Position().y;
    shooter->TurnTowards(enemy.Position().x);
}

float ShooterMotions::AttackDuration() const { return attack->GetAnimationDuration(); }

void ShooterMotions::Attack(float seconds) const {
    // A motion of 0.8 seconds that must fit into 0.5 plays at 1.6. With 2 seconds to spend the
    // ratio is 0.4, which is raised to 1, so the motion is not slowed down.
    shooter->AttackAnimationSpeed = seconds > 0 ? std::max(AttackDuration() / seconds, 1.0f) : 1;
    shooter->SetAttackAnimationSpeed(shooter->AttackAnimationSpeed);
    attack->Animate();
}

void ShooterMotions::Cast(int skill) const { skills.at(static_cast<size_t>(skill))->Animate(); }
float ShooterMotions::CastDuration(int skill) const {
    return skills.at(static_cast<size_t>(skill))->GetAnimationDuration();
}

// ---- the crew ----

void TowerCrew::Describe(Type<TowerCrew>& t) {
    t.Base<BaseUnit>();
    t.Field("myTower", &TowerCrew::myTower);
}

void TowerCrew::OnWake() {
    BaseUnit::OnWake();
    // What the crew does counts as done by the tower.
    BaseUnit* tower = &*myTower;
    OnKill += {tower, &BaseUnit::EventKill};
    OnDealDamage += {tower, &BaseUnit::EventDealDamage};
}

void TowerCrew::RegisterAnimationEvents() {
    motions.Connect(*this, *myTower, {this, &TowerCrew::HandleAnimation});
}

void TowerCrew::Init() {
    BaseUnit::Init();
    maxHealth = health = 1;
    attackTime = myTower->attackTime;
    attackRange = myTower->attackRange;
    CopyTowerStats();
    target = nullptr;
    facesUp = false;
    PlayIdleAnim();
}

void TowerCrew::AimAtEnemy(BaseUnit* enemy) {
    target = enemy;
    motions.Aim(*enemy);
}

// Runs at Init and again for each shot, so a change to the tower's critical chance or damage type
// reaches the next shot. Penetration is not copied, since GetModifyDealDamage reads it from the
// tower.
void TowerCrew::CopyTowerStats() {
    damageType = myTower->damageType;
    shotDamageType = myTower->shotDamageType;
    critChance = myTower->critChance;
    critDamage = myTower->critDamage;
}

void TowerCrew::HandleAnimation() {
    CopyTowerStats();
    if (myTower->canAttack) Attack();
}

void TowerCrew::TurnTowards(float positionX) {
    const Vec2 scale = Object().Scale();
    const float width = std::abs(scale.x);
    Object().SetScale({positionX < Position().x ? -width : width, scale.y});
}

float TowerCrew::GetModifyDealDamage(const Hit& hit) {
    return Penetrate(hit, myTower->armorPenetrate, myTower->resistancePenetrate);
}
