#include "battle/towers/shooting_tower.h"

#include "battle/map/geometry.h"
#include "data/game_limits.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "framework/time/timer_service.h"

void ShootingTower::Describe(Type<ShootingTower>& t) {
    t.Base<BaseTower>();
    t.Field("myRangeDetectEnemy", &ShootingTower::myRangeDetectEnemy);
}

void ShootingTower::InitData() {
    const auto* row =
        BaseData::Instance().GetLocalData<BaseTowerData>(GetTowerDataType(GetTowerType()), GetTowerId());
    if (!row) return;
    const PlayerView& player = PlayerView::Current();
    const int upgrade = player.GetTowerUpgradeLevel(row->GetUpgradeType());
    const int purple = player.GetTowerUpgradeStarPurpleLevel(row->GetUpgradeType());
    InitBaseTowerData(row, upgrade, purple);
    InitCost(*row, upgrade, purple);
}

void ShootingTower::InitTower(TowerPointController* point) {
    BaseTower::InitTower(point);
    lockEnd = 0;
    readyToAttack = true;
    AIState = AI_STATE::NONE;
    myRangeDetectEnemy->Object().layer = LayerConstants::ENEMY_ONLY;
    SetRange(maxAttackRange);
    PlayIdleAnim();
    InitPurple();
    ShareDamageBonus(id);
}

void ShootingTower::OnInactive() {
    BaseTower::OnInactive();
    ShareDamageBonus(id);
}

void ShootingTower::OnEnable() { UpdateManager::Instance().Register(this); }
void ShootingTower::OnDisable() {
    UpdateManager::Instance().Unregister(this);
    BaseTower::OnDisable();
}

// ---- targets ----

void ShootingTower::OnDetectEnemyInRange(BaseUnit* enemy) {
    if (!CanSee(*enemy)) return;
    enemyInSight.push_back(enemy);
    if (target) return;
    target = enemy;
    if (AIState != AI_STATE::LOCKING) AIState = AI_STATE::ATTACK;
}

void ShootingTower::OnEnemyGetOutRange(BaseUnit* enemy) {
    std::erase_if(enemyInSight, [&](const auto& seen) { return !seen || seen == enemy; });
    if (target && target != enemy) return;
    target = FindTarget();
    if (AIState != AI_STATE::LOCKING) AIState = target ? AI_STATE::ATTACK : AI_STATE::NONE;
}

BaseUnit* ShootingTower::FindTarget() const {
    for (const auto& seen : enemyInSight)
        if (BaseUnit* enemy = seen.Get()) return enemy;
    return nullptr;
}

// ---- attacks ----

void ShootingTower::UpdateManually() {
    if (AIState != AI_STATE::ATTACK || !canAttack || isStun || !readyToAttack) return;
    BaseUnit* enemy = target.Get();
    if (enemy && !enemy->IsDead()) DoAttackState(enemy);
}

void ShootingTower::DoAttackState(BaseUnit* enemy) {
    StartAttackCountDown(AttackDelay());
    HandleOnStartAttack();
    BeginAttack(enemy);
}

void ShootingTower::StartAttackCountDown(float time) {
    readyToAttack = false;
    InvokeProxy::Iinvoke().Invoke(this, &ShootingTower::ReadyToAttack, time);
}

void ShootingTower::SetRange(float range) {
    attackRange = range;
    myRangeDetectEnemy->myCircle->radius = range;
}

void ShootingTower::UpdateRanged(float range) {
    SetRange(range);
    if (ratioScaleRanged > 0) UpdateRangedScale(range);
}
void ShootingTower::SetRatioScale(float ratioScale) {
    BaseTower::SetRatioScale(ratioScale);
    SetRange(attackRange * (1 + ratioScale));
}
void ShootingTower::UpdateRangedScale(float range) { SetRange(range * (1 + ratioScaleRanged)); }

void ShootingTower::SetLockingState(float duration) {
    const double now = Scene().GameTime();
    lockEnd = std::max(lockEnd, now + static_cast<double>(duration));
    AIState = AI_STATE::LOCKING;
    myRangeDetectEnemy->ChangeLayer(LayerConstants::DEFAULT);
    InvokeProxy::Iinvoke().Invoke(this, &ShootingTower::EndLock, static_cast<float>(lockEnd - now));
}

void ShootingTower::EndLock() {
    AIState = target ? AI_STATE::ATTACK : AI_STATE::NONE;
    myRangeDetectEnemy->ChangeLayer(LayerConstants::ENEMY_ONLY);
}

// ---- upgrades for purple stars ----

void ShootingTower::InitPurple() {
    armorPenetrate = resistancePenetrate = increase_damage_per_active = damage_increase_current = 0;
    const auto tree = static_cast<UpgradeType>(id);
    const PlayerView& player = PlayerView::Current();
    const int upgraded = player.GetTowerUpgradeStarPurpleLevel(tree);
    const UpgradeStarPurpleData& data = GetTowerUpgradePurpleData(tree);
    auto item = [&](int index) { return player.GetTowerUpgradePurpleItemLevel(tree, index); };
    if (upgraded >= ConfigStatics::LEVEL_UPGRADE_PURPLE_2)
        armorPenetrate = resistancePenetrate =
            data.GetIgnoreArmorResistancePercent(upgraded, item(ConfigStatics::LEVEL_UPGRADE_PURPLE_2_INDEX));
    if (upgraded >= ConfigStatics::LEVEL_UPGRADE_PURPLE_4)
        increase_damage_per_active =
            data.GetIncreaseDamagePerActive(upgraded, item(ConfigStatics::LEVEL_UPGRADE_PURPLE_4_INDEX));
    if (upgraded >= ConfigStatics::LEVEL_UPGRADE_PURPLE_5)
        InitPurple5(data, upgraded, item(ConfigStatics::LEVEL_UPGRADE_PURPLE_5_INDEX));
}

void ShootingTower::ShareDamageBonus(int type) {
    const auto& standing = TowerSpawner::Instance()->TowersStanding();
    const auto count = static_cast<float>(TowerSpawner::Instance()->GetTowerActive(type));
    for (const Ref<BaseTower>& other : standing) {
        auto* tower = dynamic_cast<ShootingTower*>(other.Get());
        if (!tower || tower->id != type) continue;
        const float bonus = tower->increase_damage_per_active * count;
        const float change = bonus - std::exchange(tower->damage_increase_current, bonus);
        if (change != 0) tower->AddDamage(change, change, change, change, false);
    }
}

float Penetrate(const Hit& hit, float armorPart, float resistancePart) {
    if (hit.damageType == DamageType::MAGIC && resistancePart > 0)
        return MathUtils::GetDamageIgnoreResistance(hit.damage, hit.target->resistance, resistancePart);
    if (hit.damageType == DamageType::PHYSICS && armorPart > 0)
        return MathUtils::GetDamageIgnoreArmor(hit.damage, hit.target->armor, armorPart);
    return hit.damage;
}

// ---- the crew ----

void TowerCrew::Describe(Type<TowerCrew>& t) {
    t.Base<BaseUnit>();
    t.Field("myTower", &TowerCrew::myTower);
    t.Field("firePoint", &TowerCrew::firePoint);
}

void TowerCrew::OnWake() {
    BaseUnit::OnWake();
    myAnimSkeleton->event += {this, &TowerCrew::HandleAnimation};
    // What the crew does counts as done by the tower.
    BaseUnit* tower = &*myTower;
    OnKill += {tower, &BaseUnit::EventKill};
    OnDealDamage += {tower, &BaseUnit::EventDealDamage};
}

void TowerCrew::Init() {
    BaseUnit::Init();
    maxHealth = health = 1;
    attackSpeed = myTower->attackSpeed;
    attackRange = myTower->attackRange;
    myAnimSkeleton->Play("idle", true);
}

void TowerCrew::BeginAttack(BaseUnit* enemy, float seconds) {
    target = enemy;
    AnimateAttack(*this, *enemy, "attack_range", seconds);
}

void TowerCrew::HandleAnimation(std::string_view name) {
    if (!name.starts_with("attack")) return;
    damageType = myTower->damageType;
    damageRangeType = myTower->damageRangeType;
    critChance = myTower->critChance;
    critDamage = myTower->critDamage;
    if (myTower->canAttack) Attack();
}

void TowerCrew::Flip(float positionX) {
    const Vec2 scale = Object().Scale();
    const float width = std::abs(scale.x);
    Object().SetScale({positionX < Position().x ? -width : width, scale.y});
}

float TowerCrew::GetModifyDealDamage(const Hit& hit) {
    return Penetrate(hit, myTower->armorPenetrate, myTower->resistancePenetrate);
}

void AnimateAttack(BaseUnit& unit, const BaseUnit& enemy, std::string_view animation, float seconds) {
    unit.isDown = enemy.Position().y > unit.Position().y;
    unit.Flip(enemy.Position().x);
    Puppet* figure = unit.myAnimSkeleton.Get();
    if (!figure) return;
    const float length = figure->Duration(animation);
    figure->Play(animation, false).timeScale = length > seconds && seconds > 0 ? length / seconds : 1;
    figure->Queue("idle", true);
}
