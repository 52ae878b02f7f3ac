// A hero: the player sends him where he is needed and casts his skill; he fights by himself, grows in battle,
// falls and comes back.
//
//     IDLE --nothing to do--> REST (heals)          MOVE --arrives--> IDLE
//     IDLE, REST, MOVE --an enemy in reach--> ATTACK --dies, goes--> IDLE
//     any --the player's skill--> SKILL --its animation ends--> IDLE
//     any --killed--> DIE --after timeRevive--> IDLE
#pragma once
#include "battle/heroes/hero_form.h"
#include "battle/heroes/hero_modules.h"
#include "battle/units/unit_interfaces.h"
#include "data/hero_type.h"

class HealthBarModule;
struct Shot;

enum class StateUnit { IDLE, REST, ATTACK, DIE, MOVE, SKILL, NONE };

class BaseHero : public BaseUnit,
                 public IUpdatable,
                 public IUpdateAttackAnimationSpeed,
                 public IAutoAttack,
                 public IAsksForClips {
  public:
    static void Describe(Type<BaseHero>& t);

    Signal<> OnExpChange;
    Signal<> OnHeroBeginAttack;        // one is due, whatever becomes of it
    Signal<> OnHeroBeginAttackNormal;  // a plain one, no skill
    Signal<> OnShotLanded;             // his shot has landed, whether or not it hurt anybody
    Signal<> HeroSelected;
    Signal<> OnHeroInit;
    Signal<BaseHero*> OnHeroRevive;
    Signal<Vec2> OnHeroMove;  // where the player sends him

    Ref<BaseHeroSoundModule> soundModule;
    Ref<BaseHeroMovementModule> movementModule;
    Ref<BaseHeroAnimationModule> animationModule;
    Ref<BaseHeroDataModule> dataModule;
    Ref<BaseHeroSkillModule> skillModule;
    Ref<BaseHeroAttackModule> attackModule;
    Ref<HeroSkinComponent> heroSkinComponent;

    // ---- parts of his template ----
    Ref<HealthBarModule> healthBar;
    Ref<SceneObject> aura;        // below him while he lives
    Ref<SceneObject> graveGo;     // three seconds after his fall
    Ref<SceneObject> flipGo;      // his figure
    Ref<SceneObject> imageStack;  // fills while a skill charges
    Color selectedColor;          // of the ring below him while he is chosen
    int rebornEffect = 0;         // the number of an effect, 0 for none: a new life, a new level
    bool castsAtRest = false;     // he casts while he rests, too
    // A second figure that draws his blows: it plays these of his clips with him, and else idles unseen.
    Ref<Puppet> skeletonAnimationFx;
    std::vector<std::string> fxAnimations;

    // ---- his shot ----
    std::vector<int> shotBullets;       // by skin
    Vec2 firePoint;                     // from his feet, while he faces right
    float shotTime = 0, shotSpeed = 0;  // of an arc, of a ball; 0: as the shot's template says
    LifeRef<BaseUnit> shotTarget;       // of the attack that has begun
    Vec2 LastBulletFinishPosition;

    // ---- how he travels further than `limitMoveFast`, when that is not 0 ----
    float limitMoveFast = 0;
    bool isLongMoveFast = false;  // at `moveSpeedFast`
    std::string longMoveStart;    // once, while he sets out; may be none
    std::string longMoveWay;
    std::string longMoveEnd;  // once, before he has arrived; may be none

    float idleTimeBeforeRest = 0;  // idle seconds before he rests
    float timeRevive = 0;          // seconds from his fall to his return
    float untilRevival = 0;
    float moveSpeedFast = 0;
    int level = 1;  // in this battle
    float experience = 0;
    float expForNextLevel = 0;  // more than this is the next level
    StateUnit myState = StateUnit::IDLE;
    HeroMoveType heroMoveType = HeroMoveType::STRAIGHT;  // of his last move

    HeroType GetHeroType() const { return static_cast<HeroType>(id); }
    std::string MyName() const override;
    std::string GetUnitTagKey() const override;
    float DistanceMeleeAttack() const { return meleeDistance; }
    virtual bool IsRealHero() const { return true; }  // the player's own

    // ---- his life ----
    // Into the battle; or back to life.
    virtual void InitHero(bool isFirst);
    virtual void LoadData();
    void RefreshButtons();
    void Init() override;
    virtual void InitSkill();
    virtual void Die();
    void ShowGrave();
    virtual void Revive();
    void GainExpFor(BaseEnemy* enemy, bool upExp);
    void UpdateManually() override;

    // ---- orders ----
    void SelectUnit() override;
    void SendTo(Vec2 position);
    virtual void OrderSkill(Vec2 position, BaseUnit* unit);
    // Whether he can cast it at that place, or unit, from where he stands.
    virtual bool ReachesWithSkill(Vec2 position, const BaseUnit* /*unit*/) const {
        return skillModule->ReachesWithSkill(position);
    }
    virtual void CancelSkill();
    virtual void CastOrdered(Vec2 position, const std::vector<BaseUnit*>& targets);
    virtual void OnChargesSpent() {}
    virtual void SelectSkillHero() {}
    virtual void CancelSelectSkillHero() {}
    virtual bool CheckCanAutoSelectSkill() { return true; }
    bool CheckCanUseSkill() const { return !isSilent && !isStunned; }

    // ---- moving ----
    virtual void Move(Vec2 position, HeroMoveType type);
    virtual bool IsLongMove(Vec2 position) const;
    virtual void HandleOnMoveComplete(Vec2 position);
    virtual void HandleOnMoveAnimationComplete();
    Vec2 GetFuturePosition(float time) const override;
    void SetFacingRight(bool facesRight) override;
    bool IsFacingRight() const override { return isFacingRight; }

    // ---- fighting ----
    virtual void SetState(StateUnit state) { myState = state; }
    virtual void UpdateAttack();
    virtual void HeroAttack();
    virtual void StartMeleeAttack();
    virtual void StartRangeAttack();
    virtual void AttackRange();  // the shot leaves
    virtual void Shoot(BaseUnit* victim, float damage);
    // On the field. The offset is from his feet, while he faces right.
    Vec2 PointOfBody(Vec2 offset) const {
        return Position() + Vec2{isFacingRight ? offset.x : -offset.x, offset.y};
    }
    Vec2 FirePoint() const { return PointOfBody(firePoint); }
    void Attack() override;
    void OnCancelCombat() override;
    void AllowAttack() { attackModule->ReadyToAttack = true; }
    void ReloadAttack();
    void RestartAttackWait();
    void RestartAttackWait(float time);
    bool IsNormalAttack() const;
    bool CheckIsMeleeAttack() const;
    bool ArriveAtFight() { return attackModule->ArriveIfNear(movementModule->NextPoint, moveSpeed); }
    std::vector<BaseUnit*> GetEnemiesInSight() const { return attackModule->GetEnemiesInSight(); }
    void UpdateAttackAnimationSpeed() override;
    float AddAttackTime(float bonus) override;
    void TakeDamage(const Hit& hit) override;
    void HandleOnGetKilled(const Hit& hit) override;

    void PrepareHunting() override {}
    void StartHunting() override;
    void HuntAndStrike() override {}
    void SetHuntingRange(float) override {}

    // ---- what his hits add ----
    float GetModifyDealDamage(const Hit& hit) override;
    void HandleOnDealDamage(const Hit& hit) override;
    virtual void StealLifeAndDealBonus();

    // ---- control ----
    void Stun(float time) override;
    void RemoveStun() override;
    virtual void SetDetectingEnemies(bool sees);
    virtual void SetVisibleToEnemies(bool isSeen);
    void SetTargetable(bool value) override { SetVisibleToEnemies(value && !isDead); }

    // ---- look and sound ----
    virtual void InitSkin();
    int SkinId() const { return heroSkinComponent ? heroSkinComponent->Id() : 0; }
    virtual bool IsSpecialSkin() const { return false; }  // it has clips of its own
    // The entry of his skin; the first for a skin that has none.
    template <class List>
    const auto& BySkin(const List& list) const {
        return list.at(SkinId() < std::ssize(list) ? static_cast<size_t>(SkinId()) : 0);
    }
    // Figure, names, bars, body and overlay at once. The caller plays what leads there.
    void SetForm(int index);
    int FormIndex() const { return formIndex; }
    const HeroForm& Form() const { return *currentForm; }
    std::string_view ClipName(std::string_view plainName) const { return Form().ClipName(plainName); }
    virtual std::string_view ChooseClip(AnimationType type);
    static std::string_view GetRandomAnimationName(const std::vector<std::string>& names);
    virtual void PlayClip(std::string_view name, bool loop, std::string_view addIdle = {},
                          float timeScale = 1);
    void StopClips() { animationModule->StopClips(); }
    void PlayIdleAnim() override;
    void SetAnimationSpeed(float speed) override;
    float GetDurationAnim(std::string_view name) const { return animationModule->GetDurationAnim(name); }
    void AskForClips(ClipNeeds& needs) const override;
    virtual void PlayAttackSound() { soundModule->PlaySound(SoundType::ATTACK); }
    virtual void PlaySkillSound(int skillIndex, int index = -1);
    virtual void SetHealth(float value, float offset);
    void SetActiveHealthBar(bool isActive);
    void SetActiveAura(bool isActive);
    // `part` of it is full; a skill that is not learned shows none.
    void ShowStack(float part, bool isShown);
    // At his feet, as one sees them: among others he is drawn beside his place.
    void ShowEffect(int effectId) const;

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // He stops whatever he does, and nobody sees him any more. False when this life is over already.
    bool BeginDeath();
    void Face(Vec2 point) { movementModule->TurnTo(point); }
    virtual void HandleOnGetKillSound() { soundModule->PlaySound(SoundType::DIE); }
    virtual void HandleOnTakeDamageSound(const Hit& hit);
    virtual void SetStun(float time);
    virtual void ExpireStun();
    virtual void CastWhileResting();
    // What this hero's shots have of their own.
    virtual void PrepareShot(Shot&) {}

    // The steps of UpdateAttack. The first finds him a target and a place, and answers whether an attack is
    // due.
    bool PrepareAttack();
    bool IsBusyWithSkill() const { return !skillModule->isFreeOfSkills || skillModule->isSkillWaiting; }
    void AttackOrCast();
    bool IsTooCloseToShoot() const;  // somebody has come too close for shooting
    bool IsLastOnTarget() const;     // his companion has fallen or gone: the enemy is his now
    void ContinueFight();
    void PlayMoveAnim();

    bool isSkillHeld = false;  // ordered while he could not cast
    bool isLongMove = false;

  private:
    void KeepFirstForm();
    void ShowOverlay();
    void HandleAnimationStarted(int track, std::string_view name);
    void Arrive();
    void HandleOnFlyFinish(Vec2 position);
    void RestOrGoBack();
    void SeekFight();
    bool FindsFight() {
        return attackModule->ChooseAttackKind(canAttack, isDead, skillModule->isFreeOfSkills, myState);
    }
    void MoveBack();
    void UpdateRest();
    void Regenerate();
    void CountRevival();
    void ApproachOpponent(BaseUnit& opponent);
    void ChooseOpponent();
    void StopEnemyToFight(BaseUnit* opponent);
    void StandStill();
    void StrikeBack(const Hit& hit);
    void ChooseOwnTarget();
    void HandleOnTriggerEvent(std::string_view name);
    void OnEnemyInStrikingRange(BaseUnit* unit);
    void OnEnemyOutOfStrikingRange(BaseUnit* unit);
    void OnEnemyInRange(BaseUnit* unit);
    void OnEnemyOutRange(BaseUnit* unit);
    void EndStun() { RemoveStun(); }
    void NotifyLevel();
    float RollDamageBonus(const BaseUnit* unit, const BonusDamageItem& bonus) const;
    void DealBonus(const BonusDamageItem& bonus);
    void DealPureDamage(const Hit& hit);
    void RegisterEventUpgradePurple();
    void HandleUpgradePurpleHeroChange(BaseUnit* unit);
    void AddOwnDamage(float value);

    float damageIncrease = 0;  // what he has for the heroes on the field
    float damageIncreasePerActive = 0;
    float pureDamageRatePercent = 0, pureDamagePercent = 0;
    std::vector<BaseUnit*> _listVictimsInSkill;
    bool hasFallen = false;  // this life is over
    bool hideHealthBar = false;
    Ref<HeroForm> currentForm;
    int formIndex = 0;
    bool isSkillAtRestComing = false;

  public:
    // ---- nobody calls these at present ----
    bool CheckCanTakeDamage() const override { return !isDead; }
    void DeadImmediate();
    void MoveIgnoreAnimation(Vec2 position);
    void SetReverseFlip();
    void ImmuneToSkill();
    void RemoveImmuneToSkill();
};
