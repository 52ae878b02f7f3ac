// Those who live on a map and help of their own accord: a knight who guards his post, and archers who shoot
// at whoever comes near. Nobody trains them, pays for them or sends them anywhere.
#pragma once
#include "battle/soldiers/blocker.h"

class BaseBullet;

// Stays where it is, and attacks the one who came first for as long as he is in range.
class BaseSupportUnit : public BaseUnit, public ISeesEnemies, public IUpdatable {
  public:
    enum class AI_STATE { None, Attack };
    AI_STATE aiState = AI_STATE::None;
    bool readyToAttack = false;

    void Init() override;
    virtual void InitData() = 0;
    void OnDetectEnemyInRange(BaseUnit* enemy) override;
    void OnEnemyGetOutRange(BaseUnit* enemy) override;
    void UpdateManually() override;
    virtual void BeginAttack();
    virtual void EndAttackWait() { readyToAttack = true; }

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
};

class SupportArcher final : public BaseSupportUnit, public IAsksForClips {
  public:
    static void Describe(Type<SupportArcher>& t);
    Vec2 firePoint;  // when he faces right
    Ref<BaseBullet> myArrow;
    Ref<RangeDetectEnemy> myRangeDetectEnemy;

    void Init() override;
    void InitData() override;
    void BeginAttack() override;
    void Attack() override;
    void RegisterAnimationEvents() override;
    void AskForClips(ClipNeeds& needs) const override;
};

// He blocks as a soldier does, but stays where a fight has left him. Fallen, he lies in his grave for a
// while.
class SilverKnightSupport final : public Blocker {
  public:
    static void Describe(Type<SilverKnightSupport>& t);
    float timeReborn = 0;  // seconds in the grave
    int rebornEffect = 0;
    Ref<SceneObject> graveGo;

    void InitData();
    void Attack() override;
    void OnDetectEnemyInRange(BaseUnit* unit) override;
    void OnEnemyGetOutRange(BaseUnit* unit) override;
    void OnCancelCombat() override;
    void OnDeath() override;
    std::string_view ChooseClip(AnimationType type) override;
    void AskForClips(ClipNeeds& needs) const override;
    std::string MyName() const override;
    std::string GetUnitTagKey() const override { return "gameplay/support_tag"; }
    void OnStart() override;

  private:
    float StrikeBackRange() const override { return 2 * attackRange; }
    void TurnAround() override {}
    void ReturnToPost();
    void ShowGrave();
    void Revive();
    Vec2 _pointRally;

  public:
    // ---- nobody calls these at present ----
    float AttackInterval(std::string_view name) const {
        return std::max(attackTime, GetAnimationLength(name));
    }
    bool CheckCanAttack() const { return canAttack && !isStunned; }
};
