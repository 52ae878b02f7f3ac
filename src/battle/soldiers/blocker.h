// Whoever holds the road for the player: he waits at his post, walks up to enemies that come near, blocks
// them or joins the fight of others, and heals while he rests.
#pragma once
#include "battle/soldiers/rally_modules.h"
#include "battle/units/base_unit.h"
#include "battle/units/clip_needs.h"
#include "battle/units/unit_interfaces.h"

class BaseEnemy;
class CircleArea;
class HealthBarModule;
class RangeDetectEnemy;

class Blocker : public BaseUnit, public ISeesEnemies, public IUpdatable, public IAsksForClips {
  public:
    enum class AI_STATE { NONE, RALLY, ATTACK, DIE, LOCKING };

    static void Describe(Type<Blocker>& t);

    // ---- its life ----
    void HandleOnGetKilled(const Hit& hit) override;
    // Begins with SetDeathState; what becomes of the body is each kind's own.
    virtual void OnDeath() = 0;
    virtual void SetDeathState();
    Action OnEventDisable;  // once

    // ---- where it stands ----
    SoldierRallyModule soldierRallyModule;
    Callback<Vec2> OnPositionChanged, OnMoveDone;
    void RemoveEventListener() { OnPositionChanged = OnMoveDone = {}; }
    AI_STATE myState() const { return currentAIState; }
    void SetMyState(AI_STATE state);
    Vec2 Direction() const { return _direction; }
    void SetDirection(Vec2 value);
    virtual void SetNewRallyPoint(Vec2 point, bool isRallyFromTower);
    // Not while it is locked.
    void ReturnToRallyPoint();
    virtual void MoveTo(Vec2 destination);
    bool IsMoving() const;
    bool IsWhereItFights() const;

    // ---- fighting ----
    Ref<RangeDetectEnemy> sightCircle;
    bool IsHelping() const { return isHelping; }
    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    virtual void FightIfFree(BaseEnemy* enemy);
    void BlockEnemy(BaseEnemy* enemy);           // becomes its blocker
    virtual void HelpAgainst(BaseEnemy* enemy);  // joins a fight from behind
    void OnCancelCombat() override;
    void TakeDamage(const Hit& hit) override;
    virtual void WatchForEnemies(bool active);
    virtual void SwitchSightCircle(bool active);
    // The radius of its circle: the template's, with what was added to its range, times this.
    virtual void ScaleSightRange(float ratio);
    virtual void SetDetectRange(float radius);
    virtual void ShowHealthBar();

    // Stunned on its way to a fight, it gives that up.
    void Stun(float time) override;
    void RemoveStun() override;
    void OnStunned() override;
    void OnStunExpired() override;

    bool CheckCanTakeDamage() const override { return !isDead; }
    void SetTargetable(bool value) override;
    AttackType PreferAttackType() const override { return AttackType::MELEE; }
    virtual std::string_view ChooseClip(AnimationType type) { return CommonAnimationName(type); }
    void AskForClips(ClipNeeds& needs) const override;

    void UpdateManually() override;
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // Fresh, and on its way to that place of the formation around the flag.
    void BeginLife(Vec2 flag, int place);
    // Takes its place by this flag.
    virtual void Rally(Vec2 flag) { soldierRallyModule.Rally(flag); }
    // Hit while it rests, it goes for an attacker who is nearer than this.
    virtual float StrikeBackRange() const = 0;
    virtual void ExecuteNoneState();
    virtual void ExecuteRallyState();
    virtual void ExecuteAttackState();
    virtual void MoveToRallyPoint() { MoveTo(soldierRallyModule.rallyPoint); }
    virtual void MoveToCombat() { MoveTo(combatPoint); }
    virtual void BeginCloseFight();
    virtual void NormalAttack();
    virtual void SkillAttack() {}  // may take the place of the next blow
    virtual void TurnAround();
    void SortTarget();  // nearest first
    void FightFirstSeen();
    void EndAttackWait() { readyToAttack = true; }
    void HoldAttack(float time);
    // While it is off, `radius` remembers how large it was.
    static void SwitchCircle(CircleArea* circle, float& radius, bool active);
    void Face(Vec2 point) { SetDirection((point - Position()).Normalized()); }
    bool IsWithinStep(Vec2 point) const;
    // The living enemy that it fights.
    BaseEnemy* TargetEnemy() const;
    void WalkToCombat(BaseEnemy* enemy, Vec2 point, bool isSecondary);

    AI_STATE currentAIState = AI_STATE::NONE;
    bool isHelping = false;         // joins in; the enemy has another blocker
    bool isInPlaceToFight = false;  // stands where it fights
    bool isAtTaunter = false;       // stands where a taunt has drawn its target
    bool isOnWayToTaunter = false;  // on its way there
    bool readyToAttack = false;
    bool canRegen = false;
    float detectRangeCache = 0;
    AttackType _attackType = AttackType::MELEE;
    Vec2 combatPoint;
    Vec2 _direction;
    Ref<HealthBarModule> healthBarModule;

  private:
    void InitNoneState();
    void Regeneration();
    void ScheduleTurn();
    void StrikeBack(const Hit& hit);
    float templateRange = 0;
};
