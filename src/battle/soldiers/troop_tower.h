// Towers that field troops: how many, when the next one is trained, and where they gather.
#pragma once
#include <deque>

#include "battle/soldiers/soldier.h"
#include "battle/towers/base_tower.h"

// The troops of a tower, and whether it may train another one.
template <class T>
class TowerTrainTroopModule {
  public:
    TowerTrainTroopModule() = default;
    TowerTrainTroopModule(int numberTroop, float timeTrainNewTroop)
        : MaxNumberTroop(numberTroop), TimeTrainNewTroop(timeTrainNewTroop) {}

    bool IsNewTroopReady = true;
    int MaxNumberTroop = 0;
    float TimeTrainNewTroop = 0;
    float ignore_armor_resistance_percent = 0;  // of its targets, for each new troop

    // In the order of their training; the dead too, until they have left the field.
    const std::vector<Ref<T>>& Troops() const { return troops; }
    int NumberTroopCurrent() const { return static_cast<int>(troops.size()); }
    bool CanTrainTroop() const { return IsNewTroopReady && NumberTroopCurrent() < MaxNumberTroop; }
    void SetNewTroopReady(bool isReady) { IsNewTroopReady = isReady; }
    void AddTroop(T* troop) {
        if (std::find(troops.begin(), troops.end(), troop) != troops.end())
            return Log::Error("[TrainTroop] troop exists");
        troops.push_back(troop);
    }
    void RemoveTroop(const T* troop) {
        auto it = std::find(troops.begin(), troops.end(), troop);
        if (it != troops.end()) troops.erase(it);
    }
    void RemoveAllTroop() { troops.clear(); }
    // Locks all that live, and shows it.
    void SetLockingStateTroop(float duration) {
        for (const Ref<T>& troop : troops) LockTroop(troop.Get(), duration);
    }

  private:
    std::vector<Ref<T>> troops;
};
void LockTroop(BaseUnit* troop, float duration);

class BarrackTower : public BaseTower,
                     public HasUnitTower,
                     public ILockable,
                     public IUpdatable,
                     public IUpdateStatChange {
  public:
    static void Describe(Type<BarrackTower>& t);

    int numOfSoldier = 3;
    float timeTrainNewSoldier = 0;  // at least so long between two trainings
    Ref<Soldier> mySoldier;         // the template of its troops, the one that their pool copies
    TowerRallyModule barrackRallyModule;
    TowerTrainTroopModule<Soldier>& trainModule() { return _trainModule; }

    void SetData(const BaseUnitData* data) override;
    void InitData() override;
    void InitTower(TowerPointController* point) override;
    void OnUpgrade(int next) override;
    void OnUpgradeSkill(int index) override;
    void OnInactive() override;

    void TrainNewSoldier();
    void OnSoldierGetKilled(Soldier* soldier);
    int GetSoldierIndexPoint() const;

    void HandleOnRallyDone(Vec2 point, bool isSuccess) override;
    void HandleOnRallyCancel() override;

    // Troops keep their own ranges.
    void UpdateRanged(float) override {}
    void SetRatioScale(float ratio) override;
    void UpdateRangedScale(float range) override;
    bool CheckCanShowRangeTower() const override { return false; }
    void UpdateStatChange(StatType type, std::span<const float> args) override;

    void SetLockingState(float duration) override;
    void ExecuteLockingState() override {}
    void Stun(float time) override;
    void UpdateManually() override;

    void OnDisable() override;

  private:
    Routine ITrainNewSoldier();
    void Train();
    void ReadyToTrain();
    void OnUpgradeTroopFrom(const std::vector<Ref<Soldier>>& troops);
    void ReleaseTroops();
    void RegisterEventUpgradePurple();
    void UnregisterEventUpgradePurple();
    void HandleTowerChange(BaseTower* tower);
    void HandleTowerSold(BaseTower* tower);
    void UpdateDamagePerActive(const BaseTower* without);
    void HandleUpgradeTower(BaseTower* current, BaseTower* next);
    void HandleSoldierOnGetKilled(const Hit& hit);
    void AddDamageBonus(float bonus);
    template <class F>
    void ForEachLiving(F visit);

    TowerTrainTroopModule<Soldier> _trainModule;
    float _durationLocking = 0;
    float increase_damage_per_active = 0;
    float damage_increase_current = 0;
    float die_increase_damage_hp_percent = 0;  // what each survivor gains when a troop dies
    // Of the troop trained last.
    float soldierHealth = 0;
    float soldierMinDamage = 0, soldierMaxDamage = 0;
    float soldierMinRangeDamage = 0, soldierMaxRangeDamage = 0;
};

// The pool of all troops of a battle; whoever waited longest comes out first.
class SoldierSpawner : public Component {
  public:
    static constexpr int MAX_ID = 8;
    static void Describe(Type<SoldierSpawner>& t) { t.Base<Component>(); }
    static SoldierSpawner* Instance() { return instance.Get(); }

    // None, with a line in the log, when there is no such template.
    Soldier* GetSoldier(int id);
    void PushSoldier(Soldier* soldier);

    void OnWake() override { instance = this; }

  private:
    static inline Ref<SoldierSpawner> instance;
    std::array<std::deque<Ref<Soldier>>, MAX_ID> poolSoldier;
};
