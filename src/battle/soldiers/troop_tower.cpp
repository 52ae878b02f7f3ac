/*
 * Fields a squad of troops for a tower and keeps it full. InitData writes the tower's row into the
 * troop template, and InitTower plants the flag and trains the whole squad. After that, both a
 * fallen troop and the training timer lead to TrainIfAllowed, which trains one more when the time
 * is up and a place is free. Train hooks a troop's events to the tower, and Dismiss unhooks them
 * before the body serves elsewhere. A lock holds training back until UpdateManually has counted it
 * down. The spawner at the end keeps idle bodies by id.
 */
#include "battle/soldiers/troop_tower.h"

#include "battle/effects/apply_to_stat.h"
#include "battle/effects/lock_effect.h"
#include "data/names/pool_ids.h"
#include "data/records/upgrades.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BarrackTower);
REGISTER_COMPONENT(SoldierSpawner);

// The dead stay in the squad's list until they have left the field, so they are passed over here.
void LockTroop(BaseUnit* troop, float duration) {
    if (troop->IsDead()) return;
    Lay<EffectLockTower>(EffectIdConstants::LOCKING_TOWER_EFFECT, troop,
                         [&](EffectLockTower& lock) { lock.SetEffect(troop, duration); });
}

void TroopTower::Describe(Type<TroopTower>& t) {
    t.Base<BaseTower>();
    t.Field("numOfSoldier", &TroopTower::numOfSoldier);
    t.Field("troopTemplate", &TroopTower::troopTemplate);
    t.Field("timeTrainNewSoldier", &TroopTower::timeTrainNewSoldier).Runtime();
}

// ---- what the tables say ----

void TroopTower::SetValueTower(const BaseTowerData& row) {
    // Both LoadStats and InitData come through here, so a value that the row gives to the tower
    // itself has to be added only once.
    timeTrainNewSoldier = row.timeTrainNewSoldier;
    rallyRange = row.rallyRange;
    rallyRange2 = row.rallyRange2;
    lifeSteal = MaxLifeSteal = row.lifeSteal;
}

// A row is written into the template of its troop, so it must not be that of another row.
bool TroopTower::FieldsTroopOf(const BaseTowerData& row) const {
    // A missing template fails just like a wrong one, so callers may use troopTemplate without
    // another check once this returns true.
    if (troopTemplate && troopTemplate->id == row.soldierId) return true;
    Log::Error("[Tower] troopTemplate of " + PlaceOf(this) + " is not troop " +
               std::to_string(row.soldierId) + ", which its row names");
    return false;
}

void TroopTower::LoadStats(const BaseUnitData* data) {
    BaseTower::LoadStats(data);
    const auto* row = dynamic_cast<const BaseTowerData*>(data);
    if (!row) return;
    cost = row->cost;
    sellValue = row->sellCost;
    // The tower takes its own values before the troop is checked; a wrong template costs only the
    // part below.
    SetValueTower(*row);
    if (!FieldsTroopOf(*row)) return;
    troopTemplate->LoadStats(data);
    // The troop was handed the tower's row, so its id is set from soldierId afterwards.
    // FieldsTroopOf compares this id and Train asks the pool for it.
    troopTemplate->id = row->soldierId;
}

void TroopTower::InitData() {
    BaseTower::InitData();
    const BaseTowerData* row = Row();
    if (!row) return;
    SetValueTower(*row);
    if (FieldsTroopOf(*row)) troopTemplate->InitBaseTowerData(row, UpgradeLevel(), PurpleLevel());
}

// ---- its life ----

void TroopTower::InitTower(TowerPointController* point) {
    // Cleared before the base class runs, so a share that is set during its InitTower is kept.
    survivorBonusShare = 0;
    // A new module has an empty list and is ready to train, whatever OnDisable left behind.
    _trainModule = TowerTrainTroopModule<Soldier>(numOfSoldier, timeTrainNewSoldier);
    BaseTower::InitTower(point);
    _trainModule.ignoredDefensePercent = armorPenetrate;
    // A flag that is already planted stays where it is, as after an upgrade; without a point the
    // troops gather at the tower itself.
    if (!rallyModule.isRally) rallyModule.Rally(point ? point->defaultRallyPoint : Position());
    // SetUpNextTower writes the lock straight into the field, without Stun, so the countdown has
    // to be started here.
    if (_durationLocking > 0) UpdateManager::Instance().Register(this);
    // TrainNewSoldier does not ask whether the module is ready, so the whole squad comes at once
    // instead of one troop for each training time.
    for (int i = 0; i < _trainModule.MaxNumberTroop; ++i) TrainNewSoldier();
}

// Flag and lock are handed over before the base call, so that they are there if the new tower is
// initialised in it. The troops are matched after it, because OnUpgradeTroopFrom walks the new
// tower's own squad and does nothing while that is empty.
void TroopTower::SetUpNextTower(BaseTower& next) {
    auto& tower = dynamic_cast<TroopTower&>(next);
    tower.rallyModule.TakeOverPlace(rallyModule.rallyPoint);
    tower._durationLocking = _durationLocking;
    BaseTower::SetUpNextTower(tower);
    tower.OnUpgradeTroopFrom(_trainModule.Troops());
    // Their fights go on without them.
    for (const Ref<Soldier>& troop : _trainModule.Troops()) troop->target = nullptr;
}

void TroopTower::OnUpgradeTroopFrom(const std::vector<Ref<Soldier>>& troops) {
    // By their places: once one has been replaced, a squad's list is in another order than its formation.
    for (const Ref<Soldier>& own : _trainModule.Troops())
        for (const Ref<Soldier>& old : troops)
            if (old->soldierRallyModule.id == own->soldierRallyModule.id) own->OnUpgradeFrom(old.Get());
}

// From now on it may serve another tower.
void TroopTower::Dismiss(Soldier& troop) {
    // Undoes what Train did at its end. The pairs of object and method must be the same as there,
    // or the troop would go on reporting to this tower.
    _trainModule.RemoveTroop(&troop);
    troop.OnGetKilled -= {this, &TroopTower::StrengthenSurvivors};
    troop.OnKill -= {static_cast<BaseUnit*>(this), &BaseUnit::EventKill};
}

void TroopTower::RemoveFromPoint() {
    // Dismiss erases from the list that is being emptied, so the first one is taken again and
    // again instead of iterating. Dismissing comes before OnSell, so a death or kill reported
    // while leaving no longer reaches the tower. Timers and effects go before the body returns to
    // the pool, where its next user would inherit them.
    while (!_trainModule.Troops().empty()) {
        Soldier& troop = *_trainModule.Troops().front();
        Dismiss(troop);
        troop.OnSell();
        TimerService::Instance().CancelInvoke(&troop);
        troop.RemoveAllEffect();
        troop.ReturnToPool();
    }
    BaseTower::RemoveFromPoint();
}

void TroopTower::OnDisable() {
    rallyModule.Reset();
    // With the timer cancelled below, nothing makes the module ready again until InitTower builds
    // a new one.
    _trainModule.IsNewTroopReady = false;
    _durationLocking = 0;
    UpdateManager::Instance().Unregister(this);
    TimerService::Instance().CancelInvoke(this);
    BaseTower::OnDisable();
}

void TroopTower::UpgradeTowerSkill(int index) {
    const int before = GetSkillLevel(index);
    BaseTower::UpgradeTowerSkill(index);
    // The level stays the same when the base class refused the upgrade. Troops trained later get
    // their levels in Train.
    if (GetSkillLevel(index) == before) return;
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        troop->UpgradeSkill(index, mySkills[static_cast<size_t>(index)].level);
}

// ---- training ----

void TroopTower::TrainNewSoldier() {
    if (_durationLocking > 0)
        Start(TrainAfterLock());
    else
        Train();
}

Routine TroopTower::TrainAfterLock() {
    // Each call waits in a routine of its own, so a locked tower with three places has three of
    // them waiting after InitTower, and each trains one troop when the lock ends.
    co_await UntilStep([this] { return _durationLocking <= 0; });
    // Others may have waited for the same place.
    if (_trainModule.NumberTroopCurrent() < _trainModule.MaxNumberTroop) Train();
}

void TroopTower::Train() {
    // The tower may have been switched off while TrainAfterLock was waiting.
    if (!IsActive()) return;
    Soldier* troop = TakeTroop(troopTemplate->id);
    // Without a troop no new training time begins, and the module's readiness stays as it was.
    if (!troop) return;
    troop->SetPosition(Position() + TowerRallyModule::DEFAULT_SPAWN_POINT);
    // The place is chosen before AddTroop. A body from the pool may still carry its former place,
    // which would count as taken if it were already in the list.
    troop->Init(this, rallyModule.rallyPoint, FreePlaceInSquad());
    troop->CopyTowerData(this);
    troop->ScaleSightRange(1 + rangeBonus);
    // The two lists may differ in length; only skills that both tower and troop have are passed
    // on.
    for (size_t i = 0; i < std::min(troop->myOwnSkill.size(), mySkills.size()); ++i)
        troop->UpgradeSkill(static_cast<int>(i), mySkills[i].level);
    troop->armorPenetrate = troop->resistancePenetrate = _trainModule.ignoredDefensePercent;

    _trainModule.AddTroop(troop);
    troop->OnGetKilled += {this, &TroopTower::StrengthenSurvivors};
    // What a troop kills is the tower's kill.
    troop->OnKill += {static_cast<BaseUnit*>(this), &BaseUnit::EventKill};
    // Noted while the troop is fresh, before any comrade's death has strengthened it.
    // StrengthenSurvivors reckons its shares from these values.
    soldierHealth = troop->maxHealth;
    soldierMinDamage = troop->minDamage, soldierMaxDamage = troop->maxDamage;
    soldierMinRangeDamage = troop->minRangedDamage, soldierMaxRangeDamage = troop->maxRangedDamage;
    BeginTraining();
}

void TroopTower::BeginTraining() {
    // With a training time of 10 and no lock, a place that falls free 4 after the last training is
    // filled at 10, and one that falls free at 15 is filled at once.
    _trainModule.SetNewTroopReady(false);
    TimerService::Instance().Invoke(this, &TroopTower::AllowTraining, timeTrainNewSoldier);
}

// Gives the lowest place that no listed troop holds. If the troop at place 0 of three falls, the
// list holds 1, 2; the new one gets 0 and is appended, so the list reads 1, 2, 0. With every place
// taken it gives the last one, and 0 for a squad of no places.
int TroopTower::FreePlaceInSquad() const {
    for (int index = 0; index < _trainModule.MaxNumberTroop; ++index) {
        const auto& troops = _trainModule.Troops();
        if (std::none_of(troops.begin(), troops.end(),
                         [index](const auto& troop) { return troop->soldierRallyModule.id == index; }))
            return index;
    }
    return std::max(_trainModule.MaxNumberTroop - 1, 0);
}

void TroopTower::TrainIfAllowed() {
    if (_trainModule.CanTrainTroop()) TrainNewSoldier();
}

void TroopTower::AllowTraining() {
    // If the squad is full now, the module simply stays ready, and the next troop to fall is
    // replaced without delay.
    _trainModule.SetNewTroopReady(true);
    TrainIfAllowed();
}

void TroopTower::ReplaceFallen(Soldier* soldier) {
    // Must come first: CanTrainTroop counts the list, and a body still in it would keep its place
    // occupied.
    Dismiss(*soldier);
    ReplaceTroop();
}

// Needs a spawner that has woken, since its OnWake sets the instance.
Soldier* BarrackTower::TakeTroop(int troopId) { return SoldierSpawner::Instance()->TakeSoldier(troopId); }

// ---- the flag ----

void TroopTower::HandleOnRallyDone(Vec2 point, bool isSuccess) {
    if (!isSuccess) return;
    rallyModule.Rally(point);
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        troop->SetNewRallyPoint(rallyModule.rallyPoint, true);
}

void TroopTower::HandleOnRallyCancel() {
    // Both handlers go together, so after a cancelled or finished choice neither event reaches
    // this tower.
    EventManager::RallyDone -= {this, &TroopTower::HandleOnRallyDone};
    EventManager::UIStateChanged -= {this, &TroopTower::HandleOnRallyCancel};
}

// ---- what changes its troops ----

template <class F>
void TroopTower::ForEachLiving(F visit) {
    // The visitor must not add or remove troops, as the list is being walked.
    for (const Ref<Soldier>& troop : _trainModule.Troops())
        if (!troop->IsDead()) visit(*troop);
}

void TroopTower::SetRangeBonus(float ratio) {
    BaseTower::SetRangeBonus(ratio);
    for (const Ref<Soldier>& troop : _trainModule.Troops()) troop->ScaleSightRange(1 + rangeBonus);
}
void TroopTower::ApplyRangeBonus(float range) {
    BaseTower::ApplyRangeBonus(range);
    // With a range of 100 and a bonus of 0.2 the troops detect up to 120.
    for (const Ref<Soldier>& troop : _trainModule.Troops()) troop->SetDetectRange(range * (1 + rangeBonus));
}

void TroopTower::UpdateStatChange(StatType type, std::span<const float> args) {
    if (args.empty()) return;
    ForEachLiving([&](Soldier& troop) {
        Damages damages{};
        // The first argument is the general amount; the next two are least and greatest melee
        // damage, the last two the same for shots. With fewer than five, or for a troop that
        // cannot fight that way, the entries stay 0.
        if (args.size() >= 5 && troop.CanMelee()) damages[0] = args[1], damages[1] = args[2];
        if (args.size() >= 5 && troop.CanShoot()) damages[2] = args[3], damages[3] = args[4];
        ApplyToStat(troop, type, args[0], damages);
        // The change may have altered the range, so the tower's bonus is applied again on top of
        // it.
        if (type == StatType::ATTACK_RANGE) troop.ScaleSightRange(1 + rangeBonus);
    });
}

// ---- locked ----

void TroopTower::LockFor(float duration) {
    Stun(duration);
    _trainModule.SetLockingStateTroop(duration);
}

void TroopTower::Stun(float time) {
    // A shorter lock never cuts a longer one: with 3 left, a stun of 2 changes nothing, while one
    // of 5 makes it 5.
    _durationLocking = std::max(_durationLocking, time);
    UpdateManager::Instance().Register(this);
}

void TroopTower::UpdateManually() {
    _durationLocking -= TimeManager::GetDeltaTime();
    if (_durationLocking <= 0) UpdateManager::Instance().Unregister(this);
}

// ---- what the player bought with purple stars ----

void TroopTower::ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int upgraded, int itemLevel) {
    survivorBonusShare = data.GetDieIncreaseDamageHpPercent(upgraded, itemLevel);
}

void TroopTower::AddDamageBonus(float bonus) {
    BaseTower::AddDamageBonus(bonus);
    // The leading 0 is the general amount; the same bonus goes to both ends of melee and ranged
    // damage.
    const float args[] = {0, bonus, bonus, bonus, bonus};
    UpdateStatChange(StatType::DAMAGE, args);
}

void TroopTower::StrengthenSurvivors(const Hit&) {
    const float share = survivorBonusShare;
    if (share <= 0) return;
    ForEachLiving([&](Soldier& troop) {
        Lay(EffectIdConstants::HEALING_EFFECT, &troop, 1);
        // With a share of 0.1, a noted health of 200 and a least damage of 10, each survivor gains
        // 20 health and 1 damage. A second death adds the same again rather than a share of the
        // raised values, unless a newly trained troop has changed the notes.
        troop.RaiseMaxHealth(share * soldierHealth);
        if (troop.CanMelee())
            troop.minDamage += share * soldierMinDamage, troop.maxDamage += share * soldierMaxDamage;
        if (troop.CanShoot()) {
            troop.minRangedDamage += share * soldierMinRangeDamage;
            troop.maxRangedDamage += share * soldierMaxRangeDamage;
        }
    });
}

// ---- the pool ----

Soldier* SoldierSpawner::TakeSoldier(int id) {
    Soldier* waiting = Wake(poolSoldier, id);
    return waiting ? waiting : InstantiateSoldier(id);
}
Soldier* SoldierSpawner::TakeDragon(int id) {
    Soldier* waiting = Wake(poolDragonSoldier, id);
    return waiting ? waiting : InstantiateDragonSoldier(id);
}
Soldier* SoldierSpawner::InstantiateSoldier(int id) { return Make(TemplatePaths::Soldier(id)); }
Soldier* SoldierSpawner::InstantiateDragonSoldier(int id) { return Make(TemplatePaths::DragonSoldier(id)); }

Soldier* SoldierSpawner::Wake(Queues& pool, int id) {
    auto& queue = pool[id];
    if (queue.empty()) return nullptr;
    // The reference may have gone empty while it waited; the callers then make a new soldier, as
    // they do for an empty queue.
    Soldier* troop = queue.front().Get();
    queue.erase(queue.begin());
    if (troop) troop->Object().SetActive(true);
    return troop;
}

Soldier* SoldierSpawner::Make(const std::string& path) {
    SceneObject* found = FindTemplate(path);
    Soldier* soldier = found ? found->Instantiate(Object()).Get<Soldier>() : nullptr;
    if (!soldier) {
        Log::Error("[Soldier] there is no soldier at templates/" + path + ".xml");
        return nullptr;
    }
    // Raised for new bodies only; one woken from the pool was announced when it was made.
    EventManager::OnSoldierObjectCreated(soldier);
    return soldier;
}

void SoldierSpawner::Push(Queues& pool, Soldier* troop) {
    if (!troop) return;
    troop->Object().SetActive(false);
    troop->Object().EndLives();
    auto& queue = pool[troop->id];
    // A body returned twice is queued once, otherwise two towers could be given the same soldier.
    if (std::find(queue.begin(), queue.end(), Ref<Soldier>(troop)) == queue.end()) queue.push_back(troop);
}
