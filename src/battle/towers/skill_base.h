// The skills that the player buys for the highest towers and their troops, each in three levels. A BaseSkill
// is what the tables say about one, Skills how far a single tower or troop has it, and a TowerSkill or
// SoldierSkill what it does.
#pragma once
#include <array>
#include <span>

#include "battle/units/base_unit.h"
#include "data/records/skills.h"

struct Sprite;
class BaseTower;
struct BaseTowerData;

// The numbers that fill {0} to {5} of a skill's description at one level.
struct SkillDetailsData {
    std::array<float, 6> param{};
};
// The same for all levels at once: "10/15/20".
struct SkillUnlockDetailsData {
    std::array<std::string, 6> param;
};

// One skill, shared by all towers and troops that have it.
class BaseSkill final : public Target {
  public:
    enum SKILL_TYPE { PASSIVE, ACTIVE_NO_TARGET, ACTIVE_TARGET };
    static constexpr int MaxLevel = 3;

    std::string_view name;     // of its table and its texts
    std::string_view trigger;  // the animation and its event that cast it on a troop
    SKILL_TYPE myType = PASSIVE;
    std::vector<float> cooldown;  // seconds at each level
    std::vector<int> price;       // in gold, of each level, with the player's reductions

    // By its table's name, "royal_sentinel_skill_data0"; none, with a line in the log, when there is none.
    static BaseSkill* Find(std::string_view name);
    static std::span<BaseSkill> All();
    // All prices as the tables say them.
    static void LoadAll();

    // A number of its table; percentages as shares. `level` counts from 0.
    float Value(std::string_view column, int level, bool isPercent = false) const {
        return skillData.GetParam(column, level, isPercent);
    }
    const Sprite* Icon() const;
    void ReadSkillData(const CsvTable& table);
    void SetPriceFromCached() { price = priceCached; }
    // Takes a share off the prices of the table.
    void ReducePrice(float reduction);
    int GetPrice(int level) const;
    const SkillDetailsData& GetDetails(int level);
    const SkillUnlockDetailsData& GetUnlockDetails();
    static std::string GetUnlockDetails(std::span<const float> values, bool isPercent);

  private:
    UnitSkillData skillData;
    std::vector<int> priceCached;
    const struct SkillRow* row = nullptr;
    SkillDetailsData info;
    SkillUnlockDetailsData unlockInfo;
    friend struct SkillList;
};

// How far one tower or troop has a skill, and whether it is ready. In templates it is written as the skill's
// name.
class Skills : public Target {
  public:
    BaseSkill* skill = nullptr;
    bool isReady = true;
    int level = -1;  // -1 while it is locked, then 0 to 2
    Signal<> onReady{SignalOption::Unique};

    bool CheckUnlocked() const { return level >= 0; }
    // A new one replaces what is left of the old one. It ends with the caller's life.
    void StartCooldown(Component* caller, float time);
    void ReadyForSkill();
    // When the skill is ready already, everybody who listens is told at once.
    void RegisterListenReadySkillEvent(Action callback);
    void IgnorReadySkillEvent(const Action& callback) { onReady -= callback; }
};
template <>
struct Value<Skills> final : PlainValue<Skills> {
    std::string Name() const override { return "name of a tower skill"; }
    bool Read(Skills& value, std::string_view text) const override;
    std::string Write(const Skills& value) const override;
};

// What a skill of a tower does; one component for each, on the tower's object.
class TowerSkill : public Component {
  public:
    static void Describe(Type<TowerSkill>& t) { t.Base<Component>(); }
    // Each time when its tower is built.
    virtual void Init(BaseTower* tower, const BaseTowerData* towerData, Skills* skill, BaseSkill* skillData);
    virtual bool IsUnlock() const { return skills && skills->CheckUnlocked(); }
    virtual bool IsReady() const { return IsUnlock() && IsMatchSkillCondition(); }
    virtual bool IsMatchSkillCondition() const { return skills && skills->isReady; }
    virtual void Utilize() {}
    // After each level that is bought, when the tower is sold, and when an animation asks for its effect.
    virtual void OnUpgrade() { Log::Warning("unimplemented OnUpgrade"); }
    virtual void OnSell() { Log::Warning("unimplemented OnSell"); }
    virtual void Trigger() { Log::Warning("unimplemented Trigger"); }
    virtual bool CanAttack(BaseUnit* enemy) const { return enemy && !enemy->IsDead(); }
    virtual float GetDurationSkill() const { return 0; }  // how long it keeps the tower busy
    ::Skills* Skills() const { return skills; }
    // Bought just now, for the first time.
    bool IsUnlockUpgrade() const { return skills && skills->level == 0; }

  protected:
    Ref<BaseTower> baseTower;
    const BaseTowerData* baseTowerData = nullptr;
    ::Skills* skills = nullptr;  // stands in the tower's own list
    BaseSkill* baseSkillData = nullptr;
};

// What a skill of a troop does.
class SoldierSkill : public Component {
  public:
    static void Describe(Type<SoldierSkill>& t) { t.Base<Component>(); }
    virtual void SetData(BaseUnit* unit, Skills* given, BaseSkill* data);
    virtual void Init() { skill->isReady = true; }
    // The troop's tower has bought a level.
    virtual void UpgradeSkill(BaseUnit* unit, Skills* given, BaseSkill* data);
    virtual void RegisterEvent();
    virtual void IgnoreEvent();
    virtual bool IsMatchRegisterEventCondition() const { return skill->level >= 0; }
    virtual void StartCooldown() { skill->StartCooldown(this, GetCooldown()); }
    virtual float GetCooldown() const;
    virtual void OnSell() { IgnoreEvent(); }
    BaseSkill* SkillData() const { return skillData; }

  protected:
    void HandleOnOwnerDeath(const Hit&) { IgnoreEvent(); }
    Ref<BaseUnit> myUnit;
    Skills* skill = nullptr;  // stands in the troop's own list
    BaseSkill* skillData = nullptr;
};
