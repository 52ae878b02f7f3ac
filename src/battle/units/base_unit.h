// Everybody who acts on the battlefield: towers and the shooters on them, soldiers, heroes, enemies, gods. A
// unit has stats (a maximum, and the value it has now), a target, effects that lie on it, and events
// through which every hit passes.
//
// One blow, from the strike to the kill:
//   attacker OnStartAttack, OnAttack (critical roll: OnCrit)
//   -> target OnGetAttacked -> OnTakeDamage -> TakeDamage
//   -> attacker OnDealDamage -> target OnGetKilled -> attacker OnKill
#pragma once
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "battle/units/affected_unit.h"
#include "battle/units/hit.h"
#include "data/records/units.h"
#include "engine/scene/object.h"
#include "framework/time/update_manager.h"

class BaseEnemy;
class Presence;
struct Sprite;

// What comes on top of the damage that a unit takes: 0.2 is a fifth more.
struct ChangeTakenDamagePercentData {
    float Percent = 0;
    DamageType damageType = DamageType::DIRECT;
};

class IStunnable {
  public:
    virtual void Stun(float time) = 0;
    virtual void RemoveStun() = 0;
};
class IRootable {
  public:
    virtual void Root(float time) = 0;
    virtual void RemoveRoot() = 0;
};

class BaseUnit : public AffectedUnit, public IStunnable, public IRootable {
  public:
    static void Describe(Type<BaseUnit>& t);
    BaseUnit();

    // ---- who it is ----
    int id = 0;  // in its table
    const Sprite* myIcon = nullptr;
    const Sprite* myAvatar = nullptr;
    std::vector<UnitType> myType;
    UnitSize mySize = UnitSize::TINY;
    virtual std::string MyName() const { return myName; }
    void SetMyName(std::string name) { myName = std::move(name); }
    bool IsType(UnitType type) const;
    bool IsBoss() const { return IsType(UnitType::BOSS); }
    virtual BaseEnemy* AsEnemy() { return nullptr; }  // itself, of an enemy
    virtual std::string GetUnitTagKey() const { return std::to_string(id); }
    std::string GetUnitTag() const;

    // ---- stats; an attack takes so many seconds ----
    float maxHealth = 0, health = 0;
    float maxMoveSpeed = 0, moveSpeed = 0;
    float maxAttackTime = 0, attackTime = 0;
    float maxArmor = 0, armor = 0;
    float maxResistance = 0, resistance = 0;
    // A blow does from minDamage to maxDamage; the full value of each is its ...Init.
    float maxDamageInit = 0, maxDamage = 0, minDamageInit = 0, minDamage = 0;
    float maxRangedDamageInit = 0, maxRangedDamage = 0, minRangedDamageInit = 0, minRangedDamage = 0;
    float maxAttackRange = 0, attackRange = 0;
    float maxCritChance = 0, critChance = 0;
    float maxCritDamage = 0, critDamage = 0;
    float maxRegenRate = 0, regenRate = 0;
    float MaxLifeSteal = 0, lifeSteal = 0;
    float MaxCooldownReducePercent = 0, CooldownReducePercent = 0;
    // By how much the four damages and the attack speed would pass their limits; ApplyToStat tells.
    std::array<float, 5> pastLimits{};
    float meleeDistance = 0.3f;  // two fighters stand at the sum of theirs
    int cost = 0;                // of a tower its gold, of an enemy the lives it takes at the gate
    DamageType damageType = DamageType::PHYSICAL;
    DamageType shotDamageType = DamageType::PHYSICAL;

    // The part of this unit's own armour that does not count.
    void SetArmorPartLost(float value) { armorPartLost = std::min(value, 1.0f); }

    bool CanMelee() const { return minDamage > 0; }
    bool CanShoot() const { return minRangedDamage > 0; }
    float HealthPercent() const { return maxHealth > 0 ? health / maxHealth : 0; }

    // Copies a table row into the maxima.
    virtual void LoadStats(const BaseUnitData* data);
    // Begins a life: present values from the maxima, nobody in sight, every control state gone.
    virtual void Init();
    void ForbidAttack() { canAttack = false; }

    void RaiseMaxHealth(float value);
    void AddArmor(float value) { maxArmor += value, armor += value; }
    void AddResistance(float value) { maxResistance += value, resistance += value; }
    void AddDamage(float minMelee, float maxMelee, float minRanged, float maxRanged, bool canAddInit);
    // Both answer the change that the limits let through.
    virtual float AddAttackTime(float bonus);
    void SetAttackTime(float value);
    virtual float RollMeleeDamage() const;
    virtual float RollRangedDamage() const;
    virtual float RollDamage() const;
    float GetMaxDamage() const;
    // Sorts units from the lowest health up; none comes first.
    int CompareTo(const BaseUnit* other) const;

    // ---- place; `depth` follows y, so that whoever stands lower is drawn in front ----
    Vec2 Position() const { return Object().WorldPosition(); }
    void SetPosition(Vec2 position);
    Vec2 effectOffset;      // from the position to the middle of the body
    Vec2 headEffectOffset;  // and to the head
    Vec2 EffectPoint() const { return Position() + effectOffset; }
    Vec2 EffectHeadPoint() const { return Position() + headEffectOffset; }
    Vec2 GetEffectPosition() const { return Position(); }  // where effects stand: on the ground
    // From its position to where it is drawn, so that nobody hides exactly behind another. No rule asks.
    Vec2 DrawnShift() const;
    float DrawnNear() const;  // and how far in front of its place, in depth
    float crowd = 0;          // how closely others stand around it, from 0 to 1; no rule asks either
    // Where it will be after `time` seconds.
    virtual Vec2 GetFuturePosition(float /*time*/) const { return Position(); }
    Vec2 GetEffectPointFuturePosition(float time) const { return GetFuturePosition(time) + effectOffset; }

    // ---- fight ----
    LifeRef<BaseUnit> target;
    std::vector<LifeRef<BaseUnit>> enemiesInSight;  // in the order in which they came
    bool canAttack = false;
    bool isHunting = false;
    bool isDead = false;  // its death has run; IsDead() is true as soon as no health is left

    CombatEvent OnStartAttack, OnAttack, OnGetAttacked, OnDealDamage, OnTakeDamage, OnTakeDamageModified;
    CombatEvent OnGetKilled, OnKill, OnCrit;
    // The ways in: each raises the event of that name on this unit.
    void EventStartAttack(const Hit& hit) { OnStartAttack(hit); }
    void EventAttack(const Hit& hit) { OnAttack(hit); }            // rolls this unit's critical hit
    void EventGetAttacked(const Hit& hit) { OnGetAttacked(hit); }  // straight to this unit, without a roll
    void EventTakeDamage(const Hit& hit) { OnTakeDamage(hit); }
    void EventTakeDamageModified(const Hit& hit) { OnTakeDamageModified(hit); }
    void EventDealDamage(const Hit& hit) { OnDealDamage(hit); }
    void EventKill(const Hit& hit) { OnKill(hit); }
    void EventOnCrit(const Hit& hit) { OnCrit(hit); }

    // The melee blow at the present target; animations call it at the moment of contact.
    virtual void Attack();
    // Which moments of its clips are which attack.
    virtual void RegisterAnimationEvents();
    void HandleOnAttack(const Hit& hit);
    void HandleOnGetAttacked(const Hit& hit);
    virtual void HandleOnTakeDamage(const Hit& hit);
    virtual void HandleOnDealDamage(const Hit&) {}
    virtual void HandleOnGetKilled(const Hit& hit);
    virtual void HandleOnKill(const Hit&) {}
    void HandleOnCrit(const Hit& hit);
    void NotifyKiller(const Hit& hit);
    void ShowDeathEffect(const Hit& hit);
    // Applies one hit. Reaching 0 health runs the death exactly once, whoever called.
    virtual void TakeDamage(const Hit& hit);
    // What this unit makes of a hit that it deals.
    virtual float GetModifyDealDamage(const Hit& hit) { return hit.damage; }
    float GetModifyDamageTaken(float damage, DamageType type) const;

    float ShieldLeft() const { return shieldLeft; }
    void SetShieldLeft(float value) { shieldLeft = value; }
    bool IsImmortal() const { return isImmortal; }
    void SetImmortal(bool immortal);
    void SetImmortal(float time);
    bool IsDead() const { return health <= 0 || isDead; }

    ChangeTakenDamagePercentData takenPhysical, takenMagic, takenDirect, takenKnockOut, takenAny;
    void AddTakenDamage(float percent, DamageChangeType type);
    ChangeTakenDamagePercentData& TakenDamageOf(DamageChangeType type);
    static DamageChangeType GetDamageChangeType(DamageType type, bool isOfAllKinds);
    // More damage while stunned, for a time; a new one takes the place of the old.
    float extraWhileStunned = 0;
    void ExposeWhileStunned(float share, float time);
    void EndExposure();

    static float AfterDefense(float damage, float valueDefense, DamageType type);
    float GetValueDefense(DamageType type) const;
    static float CalculateDamageIgnoreDefense(float damage, float valueDefense, float ignorePercent,
                                              DamageType type);

    // Told when a tower begins a shot. What replaces the next attack turns it into a skill.
    void ListenToShots(Action callback);
    void StopListeningToShots(const Action& callback) { shotBegins -= callback; }
    void NotifyShot() { shotBegins(); }
    void ReplaceNextAttack(Action callback);
    void KeepNextAttack() { insteadOfAttack = {}; }
    void DoInsteadOfAttack();
    bool IsNextAttackReplaced() const { return static_cast<bool>(insteadOfAttack); }

    // ---- control ----
    bool isStunned = false, isRooted = false, isTaunted = false, isSilent = false;
    void SetStunned(bool value);  // with the hooks below
    void SetSilenced(bool value);
    Signal<bool> onSilent;
    void Stun(float /*time*/) override { isStunned = true; }
    void RemoveStun() override { isStunned = false; }
    void Root(float /*time*/) override { isRooted = true; }
    void RemoveRoot() override { isRooted = false; }
    virtual void OnStunned() {}
    virtual void OnStunExpired() {}
    virtual void OnCancelCombat() {}
    // Lets go of its target. That one walks on only when nobody else holds it.
    void LeaveFight();
    // Where it goes to fight a unit that taunts it.
    virtual Vec2 GetCombatPointTaunt(BaseUnit* /*unit*/) { return {}; }

    // ---- as a target ----
    virtual bool CanBeStruckBack() const { return true; }
    bool IsValidTarget() const { return health > 0 && !isDead; }
    virtual bool Fights(const BaseUnit* unit) const { return target == unit; }
    virtual AttackType PreferAttackType() const { return AttackType::RANGED; }
    void SetLayer(int layer) { Object().layer = layer; }
    virtual void SetTargetable(bool value);
    void HideFor(float time);  // hidden for so long
    void EndHiding();
    virtual void SelectUnit();

    void OnWake() override;
    void OnDisable() override;
    void OnDestroy() override;

  protected:
    // The two halves of TakeDamage. What the attacker's hook, the defence, the protections and the shield
    // leave of a hit. None when the unit is dead or immortal.
    std::optional<float> DamageAfterProtection(const Hit& hit);
    void LoseHealth(const Hit& hit);
    // The armour or resistance that counts against a hit.
    virtual float DefenseAgainst(DamageType type) const;
    // Asked when a hit has brought the health to 0 or, by what was too much, below; the unit is not dead yet.
    // Whoever answers true stays alive, with the health that he has given himself, or else with 1.
    virtual bool RefuseDeath(const Hit&) { return false; }
    // It goes back to its pool after that time, and has faded by then.
    void FadeAwayIn(float seconds);

    std::string myName;
    float shieldLeft = 0;
    bool isImmortal = false;

  private:
    float AbsorbByShield(float damage);  // what the shield lets through
    void ShowBlow(const Hit& hit);
    void NotifyDeath(const Hit& hit);
    void ShowUnitAgain() { SetTargetable(true); }
    Routine EndImmortalAfter(float time);
    Routine EndExposureAfter(float time);

    Ref<Presence> presence;
    double nextFlash = 0;  // game time
    float armorPartLost = 0;
    float resistancePartLost = 0;
    float exposureShare = 0;
    RoutineId exposureTimer = 0;
    RoutineId immortalTimer = 0;
    Signal<> shotBegins{SignalOption::Unique};
    Action insteadOfAttack;
    int layerPrevious = -1;    // while it is hidden
    bool isInHit = false;      // the hit that goes on tells the death itself
    bool isDeathTold = false;  // of this life

  public:
    // ---- nobody calls these at present ----
    virtual bool CheckCanTakeDamage() const { return false; }
    void AddDamageMultiplier(float percent, bool canAddInit);
    void MultiplyDamage(float percent);
    void SetDamageType(DamageType type) { damageType = type; }
    void SetRangedDamageType(DamageType type) { shotDamageType = type; }
    virtual float BonusLifeSteal(float bonus);
    Vec2 EffectUnderPoint() const { return Position(); }
    void EventGetKilled(const Hit& hit) { OnGetKilled(hit); }
    virtual void OnHideAllObjEffect() {}
    // The target is 0, the living units in sight after it 1, 2, ...
    virtual BaseUnit* FindEnemyDetected(int index) const;
    float ArmorPartLost() const { return armorPartLost; }
    float ResistancePartLost() const { return resistancePartLost; }
    virtual bool HasSoul() const { return true; }
};
