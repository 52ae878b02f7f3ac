// Every tower: a unit that stands on a build point, knows what it can become and what it costs, and carries
// the skills that were bought for it. Towers are never destroyed during a battle: the pool keeps them.
#pragma once
#include "battle/enemies/enemy_sounds.h"
#include "battle/towers/tower_skill.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/units/base_unit.h"
#include "battle/units/unit_interfaces.h"

struct UpgradeStarPurpleData;

// What a tower says; without a chance it always says one of its lines.
struct TowerSound : EnemySounds {
    TowerSound() { ratio = 100; }
    static void Describe(Type<TowerSound>& t);
};

// Where the troops of a barrack or a dragon tower gather.
struct TowerRallyModule {
    static constexpr Vec2 DEFAULT_SPAWN_POINT{0, -0.2f};  // new troops appear here, from their tower
    Vec2 rallyPoint;
    bool isRally = false;  // somebody chose the point

    void Rally(Vec2 point) { isRally = true, rallyPoint = point; }
    // From the tower that stood here before.
    void TakeOverPlace(Vec2 point) { isRally = true, rallyPoint = point; }
    void Reset() { isRally = false; }
};

class BaseTower : public BaseUnit, public ISetsAttackRange, public IScalesAttackRange {
  public:
    static void Describe(Type<BaseTower>& t);

    // ---- what it is; the type is the unit's `id` ----
    int branch = 0;  // 0 to 2; 0 below the highest level
    int level = 0;   // 0 to 3
    TowerType GetTowerType() const { return static_cast<TowerType>(id); }
    int RowOfType() const { return level + branch; }  // its row in the table of its type
    std::string MyName() const override;
    std::string GetUnitTagKey() const override;
    // The templates of what it can become: none, one, or the branches to choose from.
    std::vector<Ref<BaseTower>> nextLevelTower;

    // ---- what it is worth ----
    int sellValue = 0;
    bool unsellable = false;
    // Its skills' prices, and what the stage before it would have sold for. No sale reads it.
    int goldPutIn = 0;
    virtual int GetCost() const { return cost; }
    virtual int SellValue() const { return sellValue; }
    // All that it has cost, with its lower stages and its skills: what comes back while the player still
    // plans.
    virtual int TotalPaid() const;
    // Before the first wave a sale undoes all that was built here, apart from what the map gave.
    bool IsPlanned() const;
    // What a sale pays now.
    int SellPrice() const;

    // ---- how far its troops may be sent ----
    float rallyRange = 0, rallyRange2 = 0;
    float maxRallyRange = 0, maxRallyRange2 = 0;

    // ---- life ----
    Ref<TowerPointController> myPoint;
    const BaseTowerData* Row() const;
    // Computes what a template costs and can from the tables and the player's upgrades; only for templates.
    virtual void InitData();
    virtual void InitBaseTowerData(const BaseUnitData* data, int levelUpgrade, int levelUpgradeStarPurple);
    // Sets it up on its point: it is built, or takes the place of a lower one.
    virtual void InitTower(TowerPointController* point);
    virtual void SubInitTower() {}
    // Puts the tower that follows in its place; `next` is the position in nextLevelTower.
    virtual void UpgradeTo(int next);
    virtual void SellTower() { RemoveFromPoint(); }
    // Back to the pool.
    virtual void RemoveFromPoint();
    virtual bool CheckCanShowRangeTower() const { return true; }
    void SelectUnit() override;

    // ---- skills ----
    std::vector<SkillState> mySkills;
    // The player has paid for the next level of one. Nothing happens at the highest.
    virtual void UpgradeTowerSkill(int index);
    // 0 while it is locked.
    int GetSkillLevel(int index) const;

    // ---- ranges; towers with a circle of their own change it too ----
    void SetAttackRange(float range) override { attackRange = range; }
    float RatioScaleRanged() const override { return rangeBonus; }
    void SetRangeBonus(float ratioScale) override;
    void ApplyRangeBonus(float) override {}

    // ---- what the upgrades for purple stars give ----
    float armorPenetrate = 0;  // parts of the target's armour and resistance that do not count
    float resistancePenetrate = 0;
    float damageIncreasePerActive = 0;  // for each tower of this kind that stands
    float damageIncreaseCurrent = 0;

    TowerSound buildVoices, firstSkillVoices, secondSkillVoices;
    void PlayBuildVoice() const;
    void PlayUpgradeSkillVoice(int index) const;

  protected:
    // The player's levels in the two trees of upgrades for this type.
    int UpgradeLevel() const;
    int PurpleLevel() const;
    // The last upgrade for purple stars is another one for each type.
    virtual void ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& /*data*/, int /*level*/,
                                        int /*itemLevel*/) {}
    virtual void AddDamageBonus(float bonus) { AddDamage(bonus, bonus, bonus, bonus, false); }
    // Sets up the tower that follows, while this one still stands.
    virtual void SetUpNextTower(BaseTower& next) { next.InitTower(myPoint.Get()); }
    float rangeBonus = 0;

  private:
    void ApplyPurpleUpgrades();
    void ShareDamageBonus() const;

  public:
    // ---- nobody calls these at present ----
    int GetID() const { return id * 5 + level + branch; }
    void SetGoldPutIn(int gold) { goldPutIn = gold; }
};

// The hit as if a part of the target's defence were not there.
float Penetrate(const Hit& hit, float armorPart, float resistancePart);

// The pool of all towers of a battle.
class TowerSpawner : public Component {
  public:
    static TowerSpawner* Instance() { return instance.Get(); }
    static void Describe(Type<TowerSpawner>& t) { t.Base<Component>(); }

    // Active, but not set up: a preview does not fight. The one that was returned last comes first. None,
    // with a line in the log, when there is no such template.
    BaseTower* TakeTower(int type, int level, int branch);
    void ReturnTower(BaseTower* tower);
    BaseTower* InstantiateTower(int type, int level, int branch);
    // All that were taken from the pool and not returned, previews too, in the order in which they were
    // taken.
    const std::vector<Ref<BaseTower>>& TowersActive() const { return towersActive; }

    // Those that are built, also those that a map began with; and how many of one type.
    const std::vector<Ref<BaseTower>>& TowersStanding() const { return towersStanding; }
    int CountStanding(int type) const;

    // With each battle, all towers are computed anew.
    void OnWake() override;

  private:
    friend class BaseTower;
    using Pool = std::vector<Ref<BaseTower>>;
    Pool* PoolOf(int type, int level, int branch);  // none for a tower that there cannot be
    static inline Ref<TowerSpawner> instance;
    std::vector<Ref<BaseTower>> towersStanding;
    std::vector<Ref<BaseTower>> towersActive;
    Pool poolTower[5][4][3];
};

// The templates of all towers.
struct TowersAssets {
    static std::vector<BaseTower*> TemplatesOf(TowerType type);
    // Writes the tables and the player's upgrades into the templates; towers made afterwards have them.
    static void UpdateTemplates();
};
