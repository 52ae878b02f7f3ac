// The skills that the player buys for the highest towers and their troops, each in three levels. A
// TowerSkillTable is what the tables say about one, SkillState how far a single tower or troop has it, and a
// TowerSkill or SoldierSkill what it does.
#pragma once
#include <array>
#include <span>

#include "battle/units/base_unit.h"
#include "data/names/columns.h"
#include "data/records/skills.h"
#include "engine/audio/audio.h"

struct Sprite;
class ShootingTower;
struct BaseTowerData;

// One skill, shared by all towers and troops that have it.
class TowerSkillTable final : public Referable {
  public:
    enum SKILL_TYPE { PASSIVE, ACTIVE_NO_TARGET, ACTIVE_TARGET };
    static constexpr int MaxLevel = 3;

    std::string_view name;     // of its table and its texts
    std::string_view trigger;  // the animation and its event that cast it on a troop
    SKILL_TYPE myType = PASSIVE;
    std::vector<float> cooldown;  // seconds at each level
    std::vector<int> price;       // in gold, of each level, with the player's reductions

    // By its table's name, "royal_sentinel_skill_data0"; none, with a line in the log, when there is none.
    static TowerSkillTable* Find(std::string_view name);
    static std::span<TowerSkillTable> All();
    // All prices as the tables say them.
    static void ResetPrices();

    // A number of its table; percentages as shares. `level` counts from 0.
    float Value(std::string_view column, int level, bool isPercent = false) const {
        return skillData.GetParam(column, level, isPercent);
    }
    const Sprite* Icon() const;
    void ReadSkillData(const CsvTable& table);
    void ResetPrice() { price = priceCached; }
    // Takes a share off the prices of the table.
    void ReducePrice(float reduction);
    int GetPrice(int level) const;
    // That text with this skill's numbers at one level, or at all of them: "10/15/20".
    std::string GetDetails(std::string_view key, int level) const;
    std::string GetUnlockDetails(std::string_view key) const;
    static std::string GetUnlockDetails(std::span<const float> values, bool isPercent);

  private:
    UnitSkillData skillData;
    std::vector<int> priceCached;
    const struct SkillRow* row = nullptr;
    friend struct SkillList;
};

// How far one tower or troop has a skill, and whether it is ready. In templates it is written as the skill's
// name.
class SkillState : public Referable {
  public:
    TowerSkillTable* skill = nullptr;
    bool isReady = true;
    int level = -1;  // -1 while it is locked, then 0 to 2
    Signal<> onReady{SignalOption::Unique};

    bool CheckUnlocked() const { return level >= 0; }
    // A new one replaces what is left of the old one. It ends with the caller's life.
    void StartCooldown(Component* caller, float time);
    void BecomeReady();
    // When the skill is ready already, everybody who listens is told at once.
    void RegisterListenReadySkillEvent(Action callback);
    void StopListeningToReady(const Action& callback) { onReady -= callback; }
};
template <>
struct Value<SkillState> final : PlainValue<SkillState> {
    std::string Name() const override { return "name of a tower skill"; }
    bool Read(SkillState& value, std::string_view text) const override;
    std::string Write(const SkillState& value) const override;
};

// What skills of towers and of troops share: how far theirs is bought, and its numbers at that level.
class BoughtSkill : public Component {
  public:
    static void Describe(Type<BoughtSkill>& t) { t.Base<Component>(); }
    SkillState* State() const { return state; }
    TowerSkillTable* SkillData() const { return skillData; }
    virtual bool IsUnlocked() const { return state && state->CheckUnlocked(); }
    // Bought just now, for the first time.
    bool IsJustBought() const { return state && state->level == 0; }
    // A number of its table at the present level; `Share` makes 0.15 of a percentage of 15.
    float Number(std::string_view column) const { return skillData->Value(column, Level()); }
    float Share(std::string_view column) const { return skillData->Value(column, Level(), true); }
    virtual float GetCooldown() const { return skillData->cooldown[static_cast<size_t>(Level())]; }
    virtual void StartCooldown() { state->StartCooldown(this, GetCooldown()); }

  protected:
    SkillState* state = nullptr;  // stands in the list of its tower or troop
    TowerSkillTable* skillData = nullptr;

  private:
    int Level() const { return std::max(state->level, 0); }
};

// What a skill of a shooting tower does; one component for each, on the tower's object. As it stands it is
// never cast, and acts on what it listens to.
class TowerSkill : public BoughtSkill {
  public:
    // When the tower casts it, if it is ready and has a target.
    enum class Turn {
        NEVER,
        OWN,   // in place of an attack
        SHOT,  // as the shot of an attack, which takes its usual time
    };
    static void Describe(Type<TowerSkill>& t);
    std::vector<Sound> audioSkill;

    // Each time when its tower is built.
    virtual void Init(ShootingTower* tower, const BaseTowerData* towerData, SkillState* skill,
                      TowerSkillTable* data);
    virtual bool IsReady() const { return IsUnlocked() && DecidesToCast(); }
    virtual bool DecidesToCast() const { return state && state->isReady; }
    virtual bool CanAttack(BaseUnit* enemy) const { return enemy && !enemy->IsDead(); }

    virtual Turn CastTurn() const { return Turn::NEVER; }
    // How long a turn of its own takes, but no less than an attack; at 0 just as long as its animation.
    virtual float GetDurationSkill() const { return 0; }
    virtual void OnCastBegin() {}
    virtual void OnCastEvent() { Utilize(); }
    virtual void Utilize() {}
    virtual void Trigger() { Log::Info("unimplemented Trigger"); }

    // After each level that is bought, and after the sold tower has gone back to its pool.
    virtual void OnUpgrade() { Log::Info("unimplemented OnUpgrade"); }
    virtual void OnSell() { Log::Info("unimplemented OnSell"); }
    // All ranges of its tower have grown by this part.
    virtual void SetRangeBonus(float /*ratioScale*/) {}

  protected:
    // Its tower; none for what arrives after the sale.
    BaseUnit* GetAttacker() const;
    DamageType GetDamageType() const { return static_cast<DamageType>(Number(Column::DAMAGE_TYPE)); }
    void PlaySkillSound() const;
    // An arrow of the tower itself at its target; `onFinish` is told whom it hit, or none.
    void ShootArrow(int bulletId, float damage, float flyTime, Callback<BaseUnit*> onFinish = {}) const;

    Ref<ShootingTower> baseTower;
    const BaseTowerData* baseTowerData = nullptr;
};

// Cast in place of an attack; `Utilize` is called at the event of its animation.
class CastTowerSkill : public TowerSkill {
  public:
    Turn CastTurn() const override { return Turn::OWN; }
};

// The same in two steps: `Utilize` prepares it as the animation begins, `Trigger` lets it strike at the
// event.
class PreparedTowerSkill : public CastTowerSkill {
  public:
    void OnCastBegin() override { Utilize(); }
    void OnCastEvent() override { Trigger(); }
};

// What a skill of a troop does; one component for each, on the troop's object.
class SoldierSkill : public BoughtSkill {
  public:
    static void Describe(Type<SoldierSkill>& t) { t.Base<BoughtSkill>(); }
    // With each life of its troop, while it is still locked.
    virtual void BelongTo(BaseUnit* unit, SkillState* given, TowerSkillTable* data);
    virtual void Init() { state->isReady = true; }
    // The troop has got its tower's level: when it is trained, and after each purchase.
    virtual void UpgradeSkill(BaseUnit* unit, SkillState* given, TowerSkillTable* data);
    virtual void StartListening();
    // When the troop dies or leaves.
    virtual void StopListeningToSignals();
    virtual bool IsMatchRegisterEventCondition() const { return IsUnlocked(); }
    virtual void OnSell() { StopListeningToSignals(); }

  protected:
    void HandleOnOwnerDeath(const Hit&) { StopListeningToSignals(); }
    Ref<BaseUnit> myUnit;
};
