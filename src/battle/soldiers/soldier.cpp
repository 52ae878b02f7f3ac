#include "battle/soldiers/soldier.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/enemies/base_enemy.h"
#include "battle/flow/game_controller.h"
#include "battle/map/geometry.h"
#include "battle/soldiers/troop_tower.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Soldier);

void Soldier::Describe(Type<Soldier>& t) {
    t.Base<BaseUnit>();
    t.Field("myDetectRangeDetectEnemy", &Soldier::myDetectRangeDetectEnemy);
    t.Field("myOwnSkill", &Soldier::myOwnSkill);
}

// ---- its life ----

void Soldier::OnWake() {
    if (!myAnimSkeleton) myAnimSkeleton = Object().GetInChildren<Puppet>();
    BaseUnit::OnWake();
    healthBarModule = Object().GetInChildren<HealthBarModule>(true);
    if (!myDetectRangeDetectEnemy) myDetectRangeDetectEnemy = Object().GetInChildren<RangeDetectEnemy>(true);
    if (!myDetectRangeDetectEnemy) return;
    if (!myDetectRangeDetectEnemy->myCircle)
        myDetectRangeDetectEnemy->myCircle = myDetectRangeDetectEnemy->Get<CircleArea>();
    if (CircleArea* circle = myDetectRangeDetectEnemy->myCircle.Get())
        templateRange = detectRangeCache = circle->radius;
}

void Soldier::OnEnable() {
    OnEventDisable = {};
    UpdateManager::Instance().Register(this);
}

void Soldier::OnDisable() {
    BaseUnit::OnDisable();
    UpdateManager::Instance().Unregister(this);
    InvokeProxy::Iinvoke().CancelInvoke(this, &Soldier::TurnAround);
    OnPositionChanged = OnMoveDone = {};
    std::exchange(OnEventDisable, Action{})();
}

void Soldier::Init(BaseTower* office, Vec2 firstPos, int variation) {
    BaseUnit::Init();
    target = nullptr;
    isRooting = isTaunt = false;
    for (size_t i = 0; i < myOwnSkill.size(); ++i) {
        myOwnSkill[i].isReady = true;
        UpgradeSkill(static_cast<int>(i), -1);
    }
    myOffice = office;
    secondaryTarget = closeToAttack = flowToAttack = updateCombatPoint = false;
    regenRate = maxRegenRate;
    readyToAttack = canRegen = true;
    _attackType = AttackType::MELEE;
    tempAIState = AI_STATE::NONE;
    if (healthBarModule) healthBarModule->Hide();
    ActiveDetectRange(true);
    SetLayer(LayerConstants::ALLY);
    soldierRallyModule.Init(variation);
    // A squad looks out from its flag, so that all see the same enemies and can help each other.
    if (myDetectRangeDetectEnemy) myDetectRangeDetectEnemy->Object().SetPosition(-soldierRallyModule.Diff());
    SetNewRallyPoint(firstPos, false);
    OnDealDamage -= {this, &Soldier::HandleUpdateLifeSteal};
    OnDealDamage += {this, &Soldier::HandleUpdateLifeSteal};
    for (std::string_view name : {ATTACK_MELEE1_NAME, ATTACK_MELEE2_NAME, ATTACK_MELEE3_NAME})
        _attackAnimationLength = std::max(_attackAnimationLength, GetAnimationLength(name));
    if (office) lifeSteal = MaxLifeSteal = office->lifeSteal;
}

void Soldier::CopyTowerData(const BaseTower* tower) {
    if (!tower) return;
    maxHealth = tower->maxHealth;
    health = maxHealth;  // it has just been trained
    maxMoveSpeed = moveSpeed = tower->maxMoveSpeed;
    maxAttackSpeed = tower->maxAttackSpeed;
    maxArmor = armor = tower->maxArmor;
    maxResistance = resistance = tower->maxResistance;
    minDamage = tower->minDamage, maxDamage = tower->maxDamage;
    minRangedDamage = tower->minRangedDamage, maxRangedDamage = tower->maxRangedDamage;
    maxAttackRange = attackRange = tower->maxAttackRange;
    maxCritChance = critChance = tower->maxCritChance;
    maxCritDamage = critDamage = tower->maxCritDamage;
    maxRegenRate = regenRate = tower->maxRegenRate;
    SetAttackSpeed(tower->attackSpeed);
}

void Soldier::InitBaseTowerData(const BaseTowerData* data, int levelUpgrade, int levelUpgradeStarPurple) {
    if (!data) return;
    id = data->id;
    const UnitStats stats = data->GetTotals(id, levelUpgrade, levelUpgradeStarPurple);
    maxHealth = stats.health;
    maxMoveSpeed = stats.moveSpeed;
    maxAttackSpeed = stats.attackSpeed;
    maxArmor = stats.armor;
    maxResistance = resistance = stats.resistance;
    minDamageInit = stats.minDamage, maxDamageInit = stats.maxDamage;
    minRangedDamageInit = stats.minRangedDamage, maxRangedDamageInit = stats.maxRangedDamage;
    maxAttackRange = stats.attackRange;
    maxCritChance = stats.critChance;
    maxCritDamage = stats.critDamage;
    maxRegenRate = stats.hpRegen;
}

void Soldier::OnUpgradeFrom(Soldier* oldSoldier) {
    if (!oldSoldier) return;
    soldierRallyModule.Upgrade(oldSoldier->soldierRallyModule.rallyPoint);
    const AI_STATE state = oldSoldier->myState();
    if (state == AI_STATE::DIE || state == AI_STATE::LOCKING) return;
    SetPosition(oldSoldier->Position());
    if (state == AI_STATE::RALLY) {
        SetDirection(oldSoldier->Direction());
    } else if (state == AI_STATE::ATTACK) {
        ActiveDetectRange(true);
        SetMyState(AI_STATE::ATTACK);
        BaseEnemy* enemy = oldSoldier->TargetEnemy();
        oldSoldier->secondaryTarget ? EngageEnemy(enemy) : ChallengeEnemy(enemy);
    }
}

void Soldier::OnSell() {
    if (target && !secondaryTarget) OnCancelCombat();
}

void Soldier::HandleOnGetKilled(const Hit& hit) {
    BaseUnit::HandleOnGetKilled(hit);
    OnDeath();
}

void Soldier::OnDeath() {
    SetDeathState();
    InvokeProxy::Iinvoke().Invoke(this, &Soldier::PushSoldier, 3);
}

void Soldier::SetDeathState() {
    SetLayer(LayerConstants::DEFAULT);
    ActiveDetectRange(false);
    SetMyState(AI_STATE::DIE);
    InvokeProxy::Iinvoke().CancelInvoke(this);
    SetAnimation(GetAnimationName(AnimationType::DIE), false);
    BaseEnemy* enemy = TargetEnemy();
    if (enemy && enemy->IsTarget(this) && _attackType == AttackType::MELEE) enemy->OnCancelCombat();
    SoundManager::Instance().PlayBarrackDie();
}

void Soldier::PushSoldier() {
    RemoveAllEffect();
    OnDealDamage -= {this, &Soldier::HandleUpdateLifeSteal};
    if (SoldierSpawner* pool = SoldierSpawner::Instance())
        pool->PushSoldier(this);
    else
        Object().SetActive(false);
    if (auto* tower = dynamic_cast<BarrackTower*>(myOffice.Get())) tower->OnSoldierGetKilled(this);
}

// ---- where it stands ----

void Soldier::SetMyState(AI_STATE state) {
    tempAIState = state;
    IInvoke& timers = InvokeProxy::Iinvoke();
    if (state != AI_STATE::NONE) return timers.CancelInvoke(this, &Soldier::Regenation);
    timers.InvokeRepeating(this, &Soldier::Regenation, 2, 1);
    ScheduleTurn();
}

void Soldier::ScheduleTurn() {
    InvokeProxy::Iinvoke().Invoke(this, &Soldier::TurnAround,
                                  static_cast<float>(RandomUtils::Range(5, 11, rules)));
}
void Soldier::TurnAround() {
    if (tempAIState == AI_STATE::NONE) ScheduleTurn();
}

void Soldier::Regenation() {
    if (canRegen && health < maxHealth)
        EventGetAttacked({-regenRate, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, this});
}

void Soldier::SetDirection(Vec2 value) {
    _direction = value;
    SetFlip(value.x >= 0);  // figures are drawn facing right
}

void Soldier::SetNewRallyPoint(Vec2 point, bool isRallyFromTower) {
    if (tempAIState == AI_STATE::LOCKING) return;
    soldierRallyModule.Rally(point);
    if (isRallyFromTower && tempAIState == AI_STATE::DIE) return;
    target = nullptr;  // whom it held will notice
    ActiveDetectRange(false);
    Face(soldierRallyModule.rallyPoint);
    SetMyState(AI_STATE::RALLY);
    SetAnimation(RUN_NAME, true);
}

void Soldier::ReturnToRallyPoint() {
    SetMyState(AI_STATE::RALLY);
    ActiveDetectRange(false);
    secondaryTarget = closeToAttack = flowToAttack = false;
    Face(soldierRallyModule.rallyPoint);
    SetAnimation(RUN_NAME, true);
}

bool Soldier::IsWithinStep(Vec2 point) const {
    const float step = moveSpeed * TimeManager::GetDeltaTime();
    return (point - Position()).SqrLength() < step * step;
}

void Soldier::MoveTo(Vec2 destination) {
    const float step = moveSpeed * TimeManager::GetDeltaTime();
    const Vec2 way = destination - Position();
    SetPosition(way.SqrLength() <= step * step ? destination : Position() + way.Normalized() * step);
    OnPositionChanged(Position());
}

bool Soldier::IsClosedToAttack() const { return !target || IsWithinStep(combatPoint); }

bool Soldier::IsMoving() const {
    return tempAIState == AI_STATE::RALLY || (tempAIState == AI_STATE::ATTACK && !IsClosedToAttack());
}

void Soldier::InitNoneState() {
    SetPosition(soldierRallyModule.rallyPoint);
    ActiveDetectRange(true);
    SetAnimation(IDLE_NAME, true);
    OnPositionChanged(Position());
    OnMoveDone(Position());
    SetMyState(AI_STATE::NONE);
}

void Soldier::ActiveDetectRange(bool active) {
    if (myDetectRangeDetectEnemy)
        myDetectRangeDetectEnemy->ChangeLayer(active ? LayerConstants::ENEMY_ONLY : LayerConstants::DEFAULT);
}

void Soldier::SetActiveDetectRange(bool active) {
    CircleArea* circle = myDetectRangeDetectEnemy ? myDetectRangeDetectEnemy->myCircle.Get() : nullptr;
    if (!circle) return;
    if (!active) detectRangeCache = circle->radius;
    circle->radius = active ? detectRangeCache : 0;
    circle->SetEnabled(active);
}

void Soldier::SetDetectRange(float radius) {
    detectRangeCache = radius;
    CircleArea* circle = myDetectRangeDetectEnemy ? myDetectRangeDetectEnemy->myCircle.Get() : nullptr;
    if (circle && circle->IsEnabled()) circle->radius = radius;
}
void Soldier::ScaleDetectRange(float ratio) { SetDetectRange(templateRange * ratio); }

void Soldier::SetUnitDetectAttack(bool value) {
    SetLayer(value && !isDead ? LayerConstants::ALLY : LayerConstants::DEFAULT);
}

// ---- each step ----

void Soldier::UpdateManually() {
    if (tempAIState == AI_STATE::NONE)
        ExecuteNoneState();
    else if (tempAIState == AI_STATE::RALLY)
        ExecuteRallyState();
    else if (tempAIState == AI_STATE::ATTACK)
        ExecuteAttackState();
}

void Soldier::ExecuteNoneState() {
    if (canAttack && !isStun) CheckDetectNewEnemy();
}

void Soldier::ExecuteRallyState() {
    if (isStun) return;
    if (IsWithinStep(soldierRallyModule.rallyPoint))
        InitNoneState();
    else
        MoveToRallyPoint();
}

void Soldier::ExecuteAttackState() {
    if (!target) {
        // Its enemy is gone altogether: it takes the next one in sight, or goes back.
        SortTarget();
        if (enemyInSight.empty()) return ReturnToRallyPoint();
        secondaryTarget = closeToAttack = flowToAttack = updateCombatPoint = false;
        SetAnimation(IDLE_NAME, true);
        ActiveDetectRange(true);
        tempAIState = AI_STATE::NONE;
        return;
    }
    const bool isTaunting = target->isTaunt;
    if (isTaunting && !isStun && !flowToAttack) {
        if (!updateCombatPoint) {
            updateCombatPoint = closeToAttack = true;
            combatPoint = target->GetCombatPointTaunt(this);
            Face(combatPoint);
            SetAnimation(RUN_NAME, true);
        }
        if (IsWithinStep(combatPoint)) {
            SetPosition(combatPoint);
            Face(target->Position());
            SetAnimation(IDLE_NAME, true);
            flowToAttack = secondaryTarget = true;
            updateCombatPoint = false;
        } else {
            MoveToCombat();
        }
    } else if (updateCombatPoint && !isStun && !isTaunting) {
        closeToAttack = false;
        secondaryTarget = true;
    } else if (!closeToAttack && !isStun && !isTaunting) {
        IsWithinStep(combatPoint) ? PrepareClosedAttack() : MoveToCombat();
    } else if (canAttack && readyToAttack && !isStun) {
        if (target->Position().x < Position().x && _direction.x >= 0) Face(target->Position());
        if (!isSilent) SkillAttack();
        if (readyToAttack) NormalAttack();
    }

    BaseEnemy* enemy = TargetEnemy();
    if (!enemy || enemy->IsDead()) return;
    if (secondaryTarget && !enemy->target && !enemy->isTaunt) ChallengeEnemy(enemy);
    if (!enemy->isTaunt) flowToAttack = updateCombatPoint = false;
}

// ---- whom it fights ----

BaseEnemy* Soldier::TargetEnemy() const { return dynamic_cast<BaseEnemy*>(target.Get()); }

void Soldier::SortByDistance(std::vector<LifeRef<BaseUnit>>& units, Vec2 from) {
    std::erase_if(units, [](const auto& unit) { return !unit; });
    auto isCloser = [from](const auto& a, const auto& b) {
        return (a->Position() - from).SqrLength() < (b->Position() - from).SqrLength();
    };
    // Few and nearly in order; whoever came first stays before those who are as far away.
    for (auto unit = units.begin(); unit != units.end(); ++unit)
        std::rotate(std::upper_bound(units.begin(), unit, *unit, isCloser), unit, unit + 1);
}
void Soldier::SortTarget() { SortByDistance(enemyInSight, Position()); }

void Soldier::OnDetectEnemyInRange(BaseUnit* unit) {
    if (!unit || unit->IsType(UnitType::FLY)) return;
    enemyInSight.push_back(unit);
    SortTarget();
    DetectNewEnemy(dynamic_cast<BaseEnemy*>(enemyInSight[0].Get()));
}

void Soldier::OnEnemyGetOutRange(BaseUnit* unit) {
    if (!unit || unit->IsType(UnitType::FLY)) return;
    std::erase_if(enemyInSight, [&](const auto& seen) { return seen == unit; });
    SortTarget();
    if (target != unit) return;
    if (unit->IsTarget(this)) return OnCancelCombat();
    if (!isDead) ReturnToRallyPoint();
    target = nullptr;
}

void Soldier::CheckDetectNewEnemy() {
    std::erase_if(enemyInSight, [](const auto& unit) { return !unit; });
    if (!enemyInSight.empty()) DetectNewEnemy(dynamic_cast<BaseEnemy*>(enemyInSight[0].Get()));
}

void Soldier::DetectNewEnemy(BaseEnemy* enemy) {
    if (!canAttack || !enemy) return;
    if (tempAIState == AI_STATE::NONE) {
        SetMyState(AI_STATE::ATTACK);
        enemy->target && !enemy->IsTarget(this) ? EngageEnemy(enemy) : ChallengeEnemy(enemy);
    } else if (tempAIState == AI_STATE::ATTACK && secondaryTarget && !enemy->target) {
        ChallengeEnemy(enemy);
    }
}

void Soldier::ChallengeEnemy(BaseEnemy* enemy) {
    if (!enemy || enemy->IsDead() || !canAttack) return OnCancelCombat();
    target = enemy;
    enemy->GetChallenged(this);
    WalkToCombat(enemy, enemy->GetCombatPoint(this), false);
}

void Soldier::EngageEnemy(BaseEnemy* enemy) {
    if (enemy) WalkToCombat(enemy, BaseEnemy::GetEngagePoint(enemy, this), true);
}

void Soldier::WalkToCombat(BaseEnemy* enemy, Vec2 point, bool isSecondary) {
    target = enemy;
    secondaryTarget = isSecondary;
    SetMyState(AI_STATE::ATTACK);
    combatPoint = point;
    Face(point);
    closeToAttack = flowToAttack = updateCombatPoint = false;
    SetAnimation(RUN_NAME, true);
}

void Soldier::OnCancelCombat() {
    if (!isDead && tempAIState != AI_STATE::LOCKING) ReturnToRallyPoint();
    // Both tell each other; the second call finds nobody.
    if (BaseUnit* former = std::exchange(target, nullptr).Get()) former->OnCancelCombat();
}

void Soldier::PrepareClosedAttack() {
    SetPosition(combatPoint);
    closeToAttack = true;
    if (target) {
        Face(target->Position());
        if (BaseEnemy* enemy = TargetEnemy(); enemy && !secondaryTarget) enemy->OnTargetComeClose(this);
    }
    SetAnimation(IDLE_NAME, true);
}

// ---- blows ----

void Soldier::HoldAttack(float time) {
    readyToAttack = false;
    InvokeProxy::Iinvoke().Invoke(this, &Soldier::ReadyToAttack, time);
}

void Soldier::NormalAttack() {
    const std::string_view animation = GetAnimationName(AnimationType::MELEE_ATTACK);
    HoldAttack(std::max(attackSpeed, GetAnimationLength(animation)));
    if (!target || target->IsDead()) return OnCancelCombat();
    SetAnimation(animation, false, IDLE_NAME, true);
}

void Soldier::SkillAttack() {
    for (size_t i = 0; i < myOwnSkill.size(); ++i) {
        if (!CheckSkillCondition(static_cast<int>(i))) continue;
        SetAnimation(myOwnSkill[i].skill->trigger, false, IDLE_NAME, true);
        return HoldAttack(attackSpeed);
    }
}

bool Soldier::CheckSkillCondition(int index) const {
    const Skills& own = myOwnSkill[static_cast<size_t>(index)];
    return own.skill && own.skill->myType != BaseSkill::PASSIVE && !isSilent && own.level >= 0 && own.isReady;
}

void Soldier::UpgradeSkill(int index, int level) {
    if (index >= 0 && index < static_cast<int>(myOwnSkill.size()))
        myOwnSkill[static_cast<size_t>(index)].level = level;
}

Routine Soldier::StartCooldown(int index) {
    Skills& own = myOwnSkill[static_cast<size_t>(index)];
    own.isReady = false;
    co_await Seconds(own.skill->cooldown[static_cast<size_t>(std::max(own.level, 0))]);
    myOwnSkill[static_cast<size_t>(index)].isReady = true;
}

void Soldier::Attack() {
    if (target) {
        _attackType = AttackType::MELEE;
        BaseUnit::Attack();
        UpdateOffice(target.Get());
    }
    SoundManager::Instance().PlayBarrackCast();
}

void Soldier::TakeDamage(const Hit& hit) {
    BaseUnit::TakeDamage(hit);
    ShowHealthBar();
    StrikeBack(hit);
}

void Soldier::ShowHealthBar() {
    if (healthBarModule) healthBarModule->SetMinionHp(health, maxHealth);
}

void Soldier::StrikeBack(const Hit& hit) {
    if (hit.damage <= 0 || tempAIState != AI_STATE::NONE || IsDead() || minRangedDamage > 0 || target) return;
    auto* attacker = dynamic_cast<BaseEnemy*>(hit.attacker);
    if (!attacker || !attacker->CanTarget() || attacker->IsDead() || attacker->IsType(UnitType::FLY)) return;
    if (!myOffice) return;
    if (MathUtils::IsInCircleRange(Position(), attacker->Position(), 1.5f * myOffice->rallyRange))
        EngageEnemy(attacker);
}

float Soldier::GetModifyDealDamage(const Hit& hit) {
    const float damage = BaseUnit::GetModifyDealDamage(hit);
    if (!hit.target) return damage;
    if (hit.damageType == DamageType::MAGIC && resistancePenetrade > 0)
        return MathUtils::GetDamageIgnoreResistance(damage, hit.target->resistance, resistancePenetrade);
    if (hit.damageType == DamageType::PHYSICS && armorPenetrate > 0)
        return MathUtils::GetDamageIgnoreArmor(damage, hit.target->armor, armorPenetrate);
    return damage;
}

void Soldier::HandleUpdateLifeSteal(const Hit& hit) {
    if (lifeSteal <= 0 || IsDead()) return;
    TakeDamage({-lifeSteal * hit.damage, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, this});
    if (EffectSpawner* effects = EffectSpawner::Instance())
        if (auto* shown = effects->GetEffect<DynamicEffect>(EffectIdConstants::REGEN_2)) {
            shown->SetData(0, Position(), this, 1, false);
            shown->Init();
        }
}

void Soldier::UpdateAttackAnimationSpeed() {
    const float seconds = attackSpeed > 0 ? attackSpeed : maxAttackSpeed;
    if (seconds > 0 && seconds < _attackAnimationLength)
        AttackAnimationSpeed = _attackAnimationLength / seconds;
    SetAttackAnimationSpeed(AttackAnimationSpeed);
}

// ---- stunned and locked ----

void Soldier::Stun(float time) {
    BaseUnit::Stun(time);
    SetAnimation(IDLE_NAME, true);
}
void Soldier::RemoveStun() {
    BaseUnit::RemoveStun();
    if (tempAIState == AI_STATE::RALLY || (tempAIState == AI_STATE::ATTACK && !closeToAttack))
        SetAnimation(RUN_NAME, true);
}
void Soldier::OnStunned() {
    if (tempAIState != AI_STATE::ATTACK || closeToAttack) return;
    OnCancelCombat();
    SetAnimation(IDLE_NAME, true);
}
void Soldier::OnStunExpired() {
    if (tempAIState == AI_STATE::RALLY) SetAnimation(RUN_NAME, true);
}

void Soldier::SetLockingState(float duration) {
    if (tempAIState == AI_STATE::DIE) return;
    tempAIState = AI_STATE::LOCKING;
    SetAnimation(IDLE_NAME, true);
    InvokeProxy::Iinvoke().Invoke(this, &Soldier::EndLocking, duration);
}
void Soldier::EndLocking() {
    if (tempAIState != AI_STATE::LOCKING) return;
    tempAIState = AI_STATE::NONE;
    target = nullptr;
    ActiveDetectRange(true);  // it may have been on its way, seeing nobody
}
void Soldier::ExecuteLockingState() {
    canAttack = readyToAttack = secondaryTarget = closeToAttack = flowToAttack = false;
    SetActiveDetectRange(false);
}

std::string Soldier::MyName() const {
    const BaseTower* office = myOffice.Get();
    return office ? office->MyName() : myName;
}

std::string Soldier::GetUnitTagKey() const {
    if (myOffice && myOffice->GetTowerType() == TowerType::Dragon) return "tower/dragon_tag";
    return "tower/soldier_tag_" + std::to_string(id);
}
