#include "battle/soldiers/troop_tower.h"

#include "battle/effects/dynamic_effect.h"
#include "data/base_data.h"
#include "data/game_limits.h"
#include "data/names/pool_ids.h"
#include "data/player_view.h"
#include "data/records/upgrades.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/battle_events.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BarrackTower);
REGISTER_COMPONENT(SoldierSpawner);

static void ShowOn(BaseUnit& troop, int effectId, float time) {
    EffectSpawner* effects = EffectSpawner::Instance();
    auto* shown = effects ? effects->GetEffect<DynamicEffect>(effectId) : nullptr;
    if (!shown) return;
    shown->SetData(time, troop.Position(), &troop, 1, false);
    shown->Init();
}

void LockTroop(BaseUnit* troop, float duration) {
    auto* lockable = dynamic_cast<ILockable*>(troop);
    if (!lockable || troop->IsDead()) return;
    lockable->SetLockingState(duration);
    constexpr int kTowerLock = 373;
    ShowOn(*troop, kTowerLock, duration);
}

void BarrackTower::Describe(Type<BarrackTower>& t) {
    t.Base<BaseTower>();
    t.Field("numOfSoldier", &BarrackTower::numOfSoldier);
    t.Field("mySoldier", &BarrackTower::mySoldier);
    t.Field("timeTrainNewSoldier", &BarrackTower::timeTrainNewSoldier).Runtime();
}

// ---- what the tables say ----

void BarrackTower::SetData(const BaseUnitData* data) {
    BaseTower::SetData(data);
    const auto* row = dynamic_cast<const BarrackTowerData*>(data);
    if (!row) return;
    timeTrainNewSoldier = row->timeTrainNewSoldier;
    cost = row->cost;
    sellValue = row->sellCost;
    rallyRange = row->rallyRange;
    rallyRange2 = row->rallyRange2;
    lifeSteal = MaxLifeSteal = row->lifeSteal;
    if (!mySoldier) return;
    mySoldier->SetData(data);
    mySoldier->id = row->soldierId;
}

void BarrackTower::InitData() {
    const auto* row = BaseData::Instance().GetLocalData<LocalDataType::Barrack>(GetTowerId());
    if (!row) return;
    const int levelUpgrade = PlayerView::Current().GetTowerUpgradeLevel(UpgradeType::Barrack);
    const int levelPurple = PlayerView::Current().GetTowerUpgradeStarPurpleLevel(UpgradeType::Barrack);
    InitBaseTowerData(row, levelUpgrade, levelPurple);
    InitCost(*row, levelUpgrade, levelPurple);
    rallyRange = row->rallyRange;
    rallyRange2 = row->rallyRange2;
    timeTrainNewSoldier = row->timeTrainNewSoldier;
    lifeSteal = MaxLifeSteal = row->lifeSteal;
    if (!mySoldier) return;
    mySoldier->InitBaseTowerData(row, levelUpgrade, levelPurple);
    mySoldier->id = row->soldierId;
}

// ---- its life ----

void BarrackTower::InitTower(TowerPointController* point) {
    BaseTower::InitTower(point);
    if (!barrackRallyModule.isRally) barrackRallyModule.Rally(point ? point->defaultPos : Position());
    _trainModule = TowerTrainTroopModule<Soldier>(numOfSoldier, timeTrainNewSoldier);
    RegisterEventUpgradePurple();
    if (_durationLocking > 0) UpdateManager::Instance().Register(this);
    for (int i = 0; i < _trainModule.MaxNumberTroop; ++i) TrainNewSoldier();
}

void BarrackTower::OnUpgrade(int next) {
    auto* tower = dynamic_cast<BarrackTower*>(TowerSpawner::Instance()->GetTower(id, level + 1, next));
    if (!tower) return;
    tower->SetPosition(Position());
    tower->GoldRefund = GetSellCost();
    TowerPointController* point = myPoint.Get();
    if (point) point->myTower = tower;
    tower->barrackRallyModule.Upgrade(barrackRallyModule.rallyPoint);
    tower->_durationLocking = _durationLocking;
    tower->InitTower(point);
    tower->OnUpgradeTroopFrom(_trainModule.Troops());
    for (const Ref<Soldier>& troop : _trainModule.Troops()) troop->target = nullptr;
    ReleaseTroops();
    BaseTower::OnInactive();
}

void BarrackTower::OnUpgradeTroopFrom(const std::vector<Ref<Soldier>>& troops) {
    const auto& own = _trainModule.Troops();
    for (size_t i = 0; i < std::min(own.size(), troops.size()); ++i) own[i]->OnUpgradeFrom(troops[i].Get());
}

void BarrackTower::ReleaseTroops() {
    const std::vector<Ref<Soldier>> troops = _trainModule.Troops();
    _trainModule.RemoveAllTroop();
    for (const Ref<Soldier>& troop : troops) {
        if (!troop) continue;
        InvokeProxy::Iinvoke().CancelInvoke(troop.Get());
        troop->RemoveAllEffect();
        SoldierSpawner::Instance()->PushSoldier(troop.Get());
    }
}

void BarrackTower::OnInactive() {
    for (const Ref<Soldier>& troop : _trainModule.Troops()) troop->OnSell();
    ReleaseTroops();
    BaseTower::OnInactive();
}

void BarrackTower::OnDisable() {
    UnregisterEventUpgradePurple();
    barrackRallyModule.Reset();
    _trainModule.IsNewTroopReady = false;
    _durationLocking = 0;
    UpdateManager::Instance().Unregister(this);
    InvokeProxy::Iinvoke().CancelInvoke(this);
    BaseTower::OnDisable();
}

void BarrackTower::OnUpgradeSkill(int index) {
    BaseTower::OnUpgradeSkill(index);
    if (index < 0 || index >= static_cast<int>(mySkills.size())) return;
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        troop->UpgradeSkill(index, mySkills[static_cast<size_t>(index)].level);
}

// ---- training ----

void BarrackTower::TrainNewSoldier() {
    if (_durationLocking > 0)
        Start(ITrainNewSoldier());
    else
        Train();
}

Routine BarrackTower::ITrainNewSoldier() {
    co_await UntilStep([this] { return _durationLocking <= 0; });
    // Others may have waited for the same place.
    if (_trainModule.NumberTroopCurrent() < _trainModule.MaxNumberTroop) Train();
}

void BarrackTower::Train() {
    SoldierSpawner* pool = SoldierSpawner::Instance();
    if (!IsActive() || !mySoldier || !pool) return;
    Soldier* troop = pool->GetSoldier(mySoldier->id);
    if (!troop) return;
    troop->SetPosition(Position() + TowerRallyModule::DEFAULT_SPAWN_POINT);
    troop->Init(this, barrackRallyModule.rallyPoint, GetSoldierIndexPoint());
    troop->CopyTowerData(this);
    troop->ScaleDetectRange(1 + ratioScaleRanged);
    for (size_t i = 0; i < std::min(troop->myOwnSkill.size(), mySkills.size()); ++i)
        troop->UpgradeSkill(static_cast<int>(i), mySkills[i].level);
    troop->armorPenetrate = troop->resistancePenetrade = _trainModule.ignore_armor_resistance_percent;

    _trainModule.SetNewTroopReady(false);
    _trainModule.AddTroop(troop);
    troop->OnGetKilled -= {this, &BarrackTower::HandleSoldierOnGetKilled};
    troop->OnGetKilled += {this, &BarrackTower::HandleSoldierOnGetKilled};
    // What a troop kills is the tower's kill.
    troop->OnKill -= {static_cast<BaseUnit*>(this), &BaseUnit::EventKill};
    troop->OnKill += {static_cast<BaseUnit*>(this), &BaseUnit::EventKill};
    soldierHealth = troop->maxHealth;
    soldierMinDamage = troop->minDamage, soldierMaxDamage = troop->maxDamage;
    soldierMinRangeDamage = troop->minRangedDamage, soldierMaxRangeDamage = troop->maxRangedDamage;
    InvokeProxy::Iinvoke().Invoke(this, &BarrackTower::ReadyToTrain, timeTrainNewSoldier);
}

int BarrackTower::GetSoldierIndexPoint() const {
    for (int index = 0; index < _trainModule.MaxNumberTroop; ++index) {
        const auto& troops = _trainModule.Troops();
        if (std::none_of(troops.begin(), troops.end(),
                         [index](const auto& troop) { return troop->soldierRallyModule.id == index; }))
            return index;
    }
    return std::max(_trainModule.MaxNumberTroop - 1, 0);
}

void BarrackTower::ReadyToTrain() {
    _trainModule.SetNewTroopReady(true);
    if (_trainModule.CanTrainTroop()) TrainNewSoldier();
}

void BarrackTower::OnSoldierGetKilled(Soldier* soldier) {
    _trainModule.RemoveTroop(soldier);
    soldier->OnGetKilled -= {this, &BarrackTower::HandleSoldierOnGetKilled};
    soldier->OnKill -= {static_cast<BaseUnit*>(this), &BaseUnit::EventKill};
    if (_trainModule.CanTrainTroop()) TrainNewSoldier();
}

// ---- the flag ----

void BarrackTower::HandleOnRallyDone(Vec2 point, bool isSuccess) {
    if (!isSuccess) return;
    barrackRallyModule.Rally(point);
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        troop->SetNewRallyPoint(barrackRallyModule.rallyPoint, true);
}

void BarrackTower::HandleOnRallyCancel() {
    EventManager::RallyDone -= {this, &BarrackTower::HandleOnRallyDone};
    EventManager::UIStateChanged -= {this, &BarrackTower::HandleOnRallyCancel};
}

// ---- what changes its troops ----

template <class F>
void BarrackTower::ForEachLiving(F visit) {
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        if (!troop->IsDead()) visit(*troop);
}

void BarrackTower::SetRatioScale(float ratio) {
    BaseTower::SetRatioScale(ratio);
    for (const Ref<Soldier>& troop : _trainModule.Troops()) troop->ScaleDetectRange(1 + ratioScaleRanged);
}
void BarrackTower::UpdateRangedScale(float range) {
    BaseTower::UpdateRangedScale(range);
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        troop->SetDetectRange(range * (1 + ratioScaleRanged));
}

void BarrackTower::UpdateStatChange(StatType type, std::span<const float> args) {
    if (args.empty()) return;
    ForEachLiving([&](Soldier& troop) {
        const float amount = args[0];
        switch (type) {
            case StatType::HEALTH:
                troop.health += amount;
                break;
            case StatType::MOVE_SPEED:
                troop.moveSpeed += amount;
                break;
            case StatType::ATTACK_SPEED:
                troop.SetAttackSpeed(troop.attackSpeed + amount);
                break;
            case StatType::ARMOR:
                troop.armor += amount;
                break;
            case StatType::RESISTANCE:
                troop.resistance += amount;
                break;
            case StatType::DAMAGE:
                if (args.size() < 5) break;
                if (troop.CanMelee()) troop.minDamage += args[1], troop.maxDamage += args[2];
                if (troop.CanRanger()) troop.minRangedDamage += args[3], troop.maxRangedDamage += args[4];
                break;
            case StatType::CRIT_RATE:
                troop.critChance += amount;
                break;
            case StatType::CRIT_DAMAGE:
                troop.critDamage += amount;
                break;
            case StatType::LIFE_STEAL:
                troop.lifeSteal += amount;
                break;
            case StatType::ATTACK_RANGE:
                troop.attackRange += amount;
                troop.SetDetectRange(troop.attackRange * (1 + ratioScaleRanged));
                break;
            case StatType::HP_REGEN:
                troop.regenRate += amount;
                break;
            default:
                break;
        }
    });
}

// ---- locked ----

void BarrackTower::SetLockingState(float duration) {
    Stun(duration);
    _trainModule.SetLockingStateTroop(duration);
}

void BarrackTower::Stun(float time) {
    _durationLocking = std::max(_durationLocking, time);
    UpdateManager::Instance().Register(this);
}

void BarrackTower::UpdateManually() {
    _durationLocking -= TimeManager::GetDeltaTime();
    if (_durationLocking <= 0) UpdateManager::Instance().Unregister(this);
}

// ---- what the player bought with purple stars ----

void BarrackTower::RegisterEventUpgradePurple() {
    increase_damage_per_active = damage_increase_current = die_increase_damage_hp_percent = 0;
    const PlayerView& player = PlayerView::Current();
    const int level = player.GetTowerUpgradeStarPurpleLevel(UpgradeType::Barrack);
    const UpgradeBarrackPurpleData& purple = GetTowerUpgradePurpleData(UpgradeType::Barrack);
    auto bought = [&](int index) {
        return player.GetTowerUpgradePurpleItemLevel(UpgradeType::Barrack, index);
    };
    _trainModule.ignore_armor_resistance_percent =
        purple.GetIgnoreArmorResistancePercent(level, bought(ConfigStatics::LEVEL_UPGRADE_PURPLE_2_INDEX));
    increase_damage_per_active =
        purple.GetIncreaseDamagePerActive(level, bought(ConfigStatics::LEVEL_UPGRADE_PURPLE_4_INDEX));
    die_increase_damage_hp_percent =
        purple.GetDieIncreaseDamageHpPercent(level, bought(ConfigStatics::LEVEL_UPGRADE_PURPLE_5_INDEX));
    if (increase_damage_per_active == 0) return;
    EventManager::NewTowerBuilt += {this, &BarrackTower::HandleTowerChange};
    EventManager::SellTower += {this, &BarrackTower::HandleTowerSold};
    EventManager::UpgradeTower += {this, &BarrackTower::HandleUpgradeTower};
}

void BarrackTower::UnregisterEventUpgradePurple() {
    EventManager::NewTowerBuilt -= {this, &BarrackTower::HandleTowerChange};
    EventManager::SellTower -= {this, &BarrackTower::HandleTowerSold};
    EventManager::UpgradeTower -= {this, &BarrackTower::HandleUpgradeTower};
}

void BarrackTower::HandleTowerChange(BaseTower* tower) {
    if (tower && tower->id == id) UpdateDamagePerActive(nullptr);
}
void BarrackTower::HandleTowerSold(BaseTower* tower) {
    if (tower && tower->id == id) UpdateDamagePerActive(tower);
}
void BarrackTower::HandleUpgradeTower(BaseTower* current, BaseTower*) { HandleTowerChange(current); }

void BarrackTower::UpdateDamagePerActive(const BaseTower* without) {
    int standing = 0;
    Scene().Root().ForEach<BarrackTower>(
        [&](const BarrackTower& tower) { standing += tower.canAttack && &tower != without; });
    AddDamageBonus(-damage_increase_current);
    damage_increase_current = increase_damage_per_active * static_cast<float>(standing);
    AddDamageBonus(damage_increase_current);
}

void BarrackTower::AddDamageBonus(float bonus) {
    if (CanRanger()) minRangedDamage += bonus, maxRangedDamage += bonus;
    if (CanMelee()) minDamage += bonus, maxDamage += bonus;
    const float args[] = {0, bonus, bonus, bonus, bonus};
    UpdateStatChange(StatType::DAMAGE, args);
}

void BarrackTower::HandleSoldierOnGetKilled(const Hit&) {
    const float share = die_increase_damage_hp_percent;
    if (share <= 0) return;
    ForEachLiving([&](Soldier& troop) {
        ShowOn(troop, EffectIdConstants::HEALING_EFFECT, 1);
        troop.AddHealth(share * soldierHealth);
        if (troop.CanMelee())
            troop.minDamage += share * soldierMinDamage, troop.maxDamage += share * soldierMaxDamage;
        if (troop.CanRanger()) {
            troop.minRangedDamage += share * soldierMinRangeDamage;
            troop.maxRangedDamage += share * soldierMaxRangeDamage;
        }
    });
}

// ---- the pool ----

Soldier* SoldierSpawner::GetSoldier(int id) {
    if (id >= 0 && id < MAX_ID) {
        auto& pool = poolSoldier[static_cast<size_t>(id)];
        if (!pool.empty()) {
            Soldier* waiting = pool.front().Get();
            pool.pop_front();
            if (waiting) {
                waiting->Object().SetActive(true);
                return waiting;
            }
        }
    }
    const std::string path = PrefabPathUtils::Soldier(id);
    SceneObject* found = FindTemplate(path);
    Soldier* soldier = found ? found->Instantiate(Object()).Get<Soldier>() : nullptr;
    if (!soldier) {
        Log::Error("[Soldier] there is no soldier at templates/" + path + ".xml");
        return nullptr;
    }
    EventManager::OnSoldierObjectCreated(soldier);
    return soldier;
}

void SoldierSpawner::PushSoldier(Soldier* soldier) {
    if (!soldier) return;
    soldier->Object().SetActive(false);
    soldier->Object().EndLives();
    if (soldier->id < 0 || soldier->id >= MAX_ID) return soldier->Object().Destroy();
    auto& pool = poolSoldier[static_cast<size_t>(soldier->id)];
    if (std::find(pool.begin(), pool.end(), Ref<Soldier>(soldier)) == pool.end()) pool.push_back(soldier);
}
