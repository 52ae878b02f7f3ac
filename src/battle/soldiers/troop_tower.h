// Towers that field troops: how many, when the next one is trained, and where they gather.
#pragma once
#include <map>
#include <vector>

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
    float ignoredDefensePercent = 0;  // of its targets, for each new troop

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
    // Locks all that live, and shows it.
    void SetLockingStateTroop(float duration) {
        for (const Ref<T>& troop : troops) LockTroop(troop.Get(), duration);
    }

  private:
    std::vector<Ref<T>> troops;

  public:
    // ---- nobody calls these at present ----
    void RemoveAllTroop() { troops.clear(); }
};
void LockTroop(BaseUnit* troop, float duration);

// What barracks and dragon towers share: the flag, the training, and all that passes from tower to troops.
class TroopTower : public BaseTower,
                   public HasUnitTower,
                   public ILockable,
                   public IUpdatable,
                   public IUpdateStatChange {
  public:
    static void Describe(Type<TroopTower>& t);

    int numOfSoldier = 3;
    float timeTrainNewSoldier = 0;  // at least so long between two trainings
    Ref<Soldier> troopTemplate;     // the template of its troops, the one that their pool copies
    TowerRallyModule rallyModule;
    TowerTrainTroopModule<Soldier>& trainModule() { return _trainModule; }

    void InitData() override;
    void InitTower(TowerPointController* point) override;
    void UpgradeTowerSkill(int index) override;
    void RemoveFromPoint() override;

    // Now, or when its lock has ended.
    void TrainNewSoldier();
    // The body has left the field.
    void ReplaceFallen(Soldier* soldier);
    int FreePlaceInSquad() const;

    void HandleOnRallyDone(Vec2 point, bool isSuccess) override;
    void HandleOnRallyCancel() override;

    // Troops keep their own ranges.
    void SetAttackRange(float) override {}
    void SetRangeBonus(float ratio) override;
    void ApplyRangeBonus(float range) override;
    bool CheckCanShowRangeTower() const override { return false; }
    void UpdateStatChange(StatType type, std::span<const float> args) override;

    void LockFor(float duration) override;
    void ExecuteLockingState() override {}
    void Stun(float time) override;
    void UpdateManually() override;

    void OnDisable() override;

  protected:
    // One of that id from the pool of its kind.
    virtual Soldier* TakeTroop(int troopId) = 0;
    // A place in the squad has become free.
    virtual void ReplaceTroop() { TrainIfAllowed(); }
    virtual void OnUpgradeTroopFrom(const std::vector<Ref<Soldier>>& troops);
    void TrainIfAllowed();
    // The next troop comes no sooner than a whole training from now.
    void BeginTraining();
    void SetUpNextTower(BaseTower& next) override;
    void AddDamageBonus(float bonus) override;
    void ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int level, int itemLevel) override;

  private:
    void SetValueTower(const BaseTowerData& row);
    bool FieldsTroopOf(const BaseTowerData& row) const;
    Routine TrainAfterLock();
    void Train();
    void AllowTraining();
    void Dismiss(Soldier& troop);
    void StrengthenSurvivors(const Hit& hit);
    template <class F>
    void ForEachLiving(F visit);

    TowerTrainTroopModule<Soldier> _trainModule;
    float _durationLocking = 0;
    float survivorBonusShare = 0;  // what each survivor gains when a troop dies
    // Of the troop trained last.
    float soldierHealth = 0;
    float soldierMinDamage = 0, soldierMaxDamage = 0;
    float soldierMinRangeDamage = 0, soldierMaxRangeDamage = 0;

  public:
    // ---- nobody calls these at present ----
    void LoadStats(const BaseUnitData* data) override;
};

class BarrackTower : public TroopTower {
  public:
    static void Describe(Type<BarrackTower>& t) { t.Base<TroopTower>(); }

  protected:
    Soldier* TakeTroop(int troopId) override;
};

// The pool of all troops of a battle; whoever waited longest comes out first. Soldiers and dragons are
// numbered each from 0.
class SoldierSpawner : public Component {
  public:
    static void Describe(Type<SoldierSpawner>& t) { t.Base<Component>(); }
    static SoldierSpawner* Instance() { return instance.Get(); }

    // None, with a line in the log, when there is no such template.
    Soldier* TakeSoldier(int id);
    Soldier* TakeDragon(int id);
    Soldier* InstantiateSoldier(int id);
    Soldier* InstantiateDragonSoldier(int id);
    void ReturnSoldier(Soldier* soldier) { Push(poolSoldier, soldier); }
    void ReturnDragon(Soldier* dragon) { Push(poolDragonSoldier, dragon); }

    void OnWake() override { instance = this; }

  private:
    using Queues = std::map<int, std::vector<Ref<Soldier>>>;
    static Soldier* Wake(Queues& pool, int id);
    static void Push(Queues& pool, Soldier* troop);
    Soldier* Make(const std::string& path);

    static inline Ref<SoldierSpawner> instance;
    Queues poolSoldier, poolDragonSoldier;
};
