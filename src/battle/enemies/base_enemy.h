// Every enemy: it walks its lane to the gate, stops for whoever blocks it, fights, and walks on.
//
// One block, from the blocker's side:
//     enemy->StopFor(blocker);        the enemy stops and waits
//     ... walk to enemy->GetCombatPoint(blocker) ...
//     enemy->OnTargetComeClose(blocker);    now both strike
//     enemy->OnCancelCombat();              the blocker leaves or dies: the enemy walks on
// Whoever joins a fight walks to BaseEnemy::ChoosePlaceBehind and does not tell the enemy.
//
// One life, from the wave's side: EnemySpawner::TakeEnemy (LoadStats, StrengthenBy), Init(lane), gate,
// EventManager::OnNewEnemySpawned; the enemy goes back to the pool by itself.
#pragma once
#include "battle/enemies/enemy_sounds.h"
#include "battle/map/lane.h"
#include "battle/units/base_unit.h"
#include "battle/units/clip_names.h"
#include "battle/units/clip_needs.h"
#include "battle/units/unit_interfaces.h"
#include "data/names/animation_names.h"

class BaseSkillEnemy;
class HealthBarModule;
class RangeCircle;

ENUM(AI_STATE, NONE, MOVE, ATTACK, DIE)

class BaseEnemy : public BaseUnit,
                  public IUpdatable,
                  public ITauntable,
                  public IAutoAttack,
                  public IAsksForClips {
  public:
    static void Describe(Type<BaseEnemy>& t);

    // ---- what its table row says ----
    int goldDrop = 0;  // gold for killing it
    int expGain = 0;
    int gemDrop = 0;  // about so many
    int chanceDropGem = 0;
    // What its wave has added: 0.5 is half as much again.
    float HealthIncrease = 0, DamageIncrease = 0, ArmorIncrease = 0, ResistanceIncrease = 0,
          MoveSpeedIncrease = 0;

    void LoadStats(const BaseUnitData* data) override;
    // Row i goes to the skill component i.
    void SetSkillData(const std::vector<SkillData>& list);
    void StrengthenBy(float healthIncrease, float damageIncrease, float armorIncrease,
                      float resistanceIncrease, float moveSpeedIncrease);

    // ---- its life ----
    Ref<const Lane> ownLane;
    int gate = 0;
    int currentPoint = 0;  // the last point passed
    int nextPoint = 1;     // the one it walks to
    AI_STATE AIState = AI_STATE::NONE;
    bool hasToldDeath = false;  // this life's kill was told

    BaseEnemy* AsEnemy() override { return this; }
    using BaseUnit::Init;
    virtual void Init(const Lane* lane);
    void UpdateManually() override;
    bool HasGotThrough() const { return hasGotThrough; }
    bool IsMoving() const { return AIState == AI_STATE::MOVE; }
    void SetState(AI_STATE state) { AIState = state; }
    void SetPath(const Lane* lane, int gateId) { ownLane = lane, gate = gateId; }
    // Back to its pool.
    void ReturnEnemy();
    // A death without a killer; any standing tower is paid for it.
    void ForceDie();
    void TakeDamage(const Hit& hit) override;
    void HandleOnGetKilled(const Hit& hit) override;
    void ReleaseBlocker();
    virtual void ShowHealthBar();

    // ---- walking ----
    Vec2 Direction() const { return _direction; }
    // Also turns it and chooses its way of walking.
    virtual void SetDirection(Vec2 value);
    virtual void UpdateMoveState();
    void OnStepComplete();
    void OnReverseStepComplete();
    void SetReverseMove(bool isReverse);
    // Puts it on its lane at that place, on its way to the first point that lies ahead.
    void PutOnLane(int fromPoint, Vec2 position);
    void PutBehindPoint(int fromPoint, Vec2 position);
    Vec2 GetRandomPoint(int fromPoint, float progress, float progressRate) const;
    // So far ahead on its lane, or behind for a negative distance.
    Vec2 PointOnLaneAt(float distance) const;
    void ReturnToStart();
    void WalkOn();
    Vec2 GetFuturePosition(float time) const override;

    // ---- fighting ----
    virtual void StopFor(BaseUnit* blocker);
    void OnTargetComeClose(BaseUnit* unit);
    void OnCancelCombat() override;
    virtual Vec2 GetCombatPoint(const BaseUnit* unit) const;
    static Vec2 ChoosePlaceBehind(const BaseEnemy* enemy, const BaseUnit* unit);
    Vec2 GetCombatPointTaunt(BaseUnit* unit) override;
    virtual void UpdateAttackState();
    virtual void UpdateAIState();
    void EndAttackWait() { readyToAttack = true, isHeldByClip = false; }
    void PauseAttack(float time);
    // The fight in an arena is over: nobody sees him, and he sees nobody.
    void Disarm();
    float AttackInterval(std::string_view animAttackName) const;
    void FaceTarget(bool updateAnimation);
    void FaceInFight(Vec2 point, bool updateAnimation);
    // Nearer than one step: it then stands exactly there.
    bool ArriveIfNear(Vec2 point);
    bool CheckCanAttack() const { return readyToAttack && canAttack && !isStunned && !isDead; }
    void SendBlockerAway();

    void Stun(float time) override;
    void RemoveStun() override;
    void Root(float time) override;
    void RemoveRoot() override;

    void PrepareTaunt(BaseUnit* hero, float timeMove) override;
    void Taunt(BaseUnit* hero) override;
    void RemoveTaunt(BaseUnit* hero) override;
    Vec2 ChoosePlaceBeside(BaseUnit* unit) const;

    // ---- skills, in the order of their components ----
    std::vector<Ref<BaseSkillEnemy>> skills;
    BaseSkillEnemy* GetSkill(int index) const;
    BaseSkillEnemy* GetSkillActiveReady() const;
    bool CheckCanUseSkill() const {
        return readyToAttack && canAttack && !isStunned && !isSilent && !isHeldByClip;
    }
    bool IsFreeToCast() const { return canAttack && !isSilent && !isStunned && !isDead; }

    // ---- hunting without a lane ----
    float _radiusDetect = 0;
    Vec2 huntingPoint;
    bool isRoaming = false;
    Ref<RangeCircle> huntingCircle;
    void AddRangeAutoAttack();
    void SetHuntingRange(float range) override { _radiusDetect = range; }
    void SetHuntingLayer(int layer);
    // Comes into a fight that is going on, and hunts whoever is so near.
    void JoinArena(Vec2 place, float range);
    void PrepareHunting() override;
    void StartHunting() override;
    void HuntAndStrike() override;
    virtual void HuntAndWalk();
    void HandleHuntedComes(BaseUnit* unit);
    void HandleHuntedLeaves(BaseUnit* unit);
    void SortTarget();
    void AttackFirstSeen();
    void ReplaceIfTarget(BaseUnit* unit);
    virtual void ChooseNextTarget();
    Vec2 PlaceToStrike(const BaseUnit* unit) const;

    // ---- looks and sounds ----
    EnemySounds AttackSound, TakeDamageSound, DieSound, SkillSound, SpawnSound;
    Ref<HealthBarModule> healthBarModule;
    float bodyTime = 3;  // how long it lies there
    // One of these is drawn for each blow; in turn, for those who strike left and right.
    std::vector<std::string> meleeAnimations{std::string(Anim::ATTACK_MELEE1_NAME)};
    bool strikesInTurn = false;
    std::string rangeAnimation{Anim::ATTACK_RANGE1_NAME};
    bool soundFollowsAnimation = false;  // sound i of AttackSound belongs to animation i
    bool hasBossBar = false;             // its bar shows at full health too, and with a number
    int homeMap = 0;                     // of the campaign, for a boss who comes on no other
    ClipNames clipNames;                 // the names that its figure has in place of the usual ones
    // Every clip that it plays goes through one of these two; events keep their plain names.
    virtual std::string_view ChooseClip(AnimationType type);
    std::string_view ClipName(std::string_view plainName) const;
    // What stands before the name of each clip from now on, such as "phase_2/".
    void SetAnimationPrefix(std::string_view prefix);
    // A second way of walking: "skill" is "skill", "skill_90" and "skill_270". It is taken up at the next
    // turn.
    std::string skillGait;
    bool usesSkillGait = false;  // it walks that way
    void ListWalkingClips();
    // Who changes his prefix or his skin adds a look for each.
    void AskForClips(ClipNeeds& needs) const override;
    void PlayIdleAnim() override { SetAnimation(ChooseClip(AnimationType::IDLE), true); }
    void SetAnimationSpeed(float speed) override;
    void PlaySpawnSound();
    virtual void PlayDieSound();
    void PlayTakeDamageSound();
    virtual void PlaySkillSound(int index);
    virtual void PlayAttackSound();
    virtual void PlayBeginAttackSound() {}
    void SetFacingRight(bool facesRight) override {
        isFacingRight = facesRight, BaseUnit::SetFacingRight(facesRight);
    }
    void TurnTo(Vec2 position) { SetFacingRight(position.x > Position().x); }
    // A place beside it, given for one that faces right.
    Vec2 PointBesideBody(Vec2 offset) const {
        return Position() + Vec2{IsFacingRight() ? offset.x : -offset.x, offset.y};
    }
    bool isHeldByClip = false;  // an animation of its own holds it
    void ReleaseFromClip() { isHeldByClip = false; }

    std::string GetUnitTagKey() const override;
    void SetTargetable(bool value) override;

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // Whom it fights may die, leave the field or turn away without a word.
    bool HasLostTarget();
    // Whom its attacks are for.
    virtual LifeRef<BaseUnit>& AttackTarget() { return target; }
    bool IsPlaying(std::string_view animation) const;
    // Asked in every step of every enemy: a yes is kept until its figure begins something else.
    bool IsWalkingAnimated() { return isSeenWalking || (isSeenWalking = IsAnimating(nameAnimsMovement)); }
    void ForgetWalking(int, std::string_view) { isSeenWalking = false; }
    bool isSeenWalking = false;
    // The part of a tick in which it walks or fights, and the part in which the wait after a blow passes.
    void MoveOrFight();
    void CountAttackDelay();
    // No further attack for so long.
    void HoldAttack(float time);
    void PlayAttack(std::string_view animation);
    void Cast(BaseSkillEnemy& skill);
    void FacePoint(int point);
    bool IsOnLane(int point) const;
    int LastPoint() const;
    // Walks on by one step, unless no walking animation plays: after ten seconds of that it begins one.
    void WalkTowards(Vec2 point);
    float StepLength() const;

    std::vector<std::string> nameAnimsMovement;  // aside, up and down, for each gait
    Vec2 _direction;
    float angleRotation = 0;
    bool readyToAttack = false;
    bool isBeingBlocked = false;
    bool isReverseMove = false;
    float timeWaitMoveCurrent = 0;
    float _timeDelayToReadyAttack = 0;
    float _elapse = 0;
    float _timeScaleAnim = 1;
    bool hasGotThrough = false;
    float _attackPositionRandomX = 0, _attackPositionRandomY = 0;
    Vec2 _posTaunt;

  private:
    void HandleOnAttackSound(const Hit&) { PlayAttackSound(); }
    void HandleOnTakeDamageSound(const Hit&) { PlayTakeDamageSound(); }
    void HandleOnGetKillSound(const Hit&) { PlayDieSound(); }
    void GoThroughGate();
    void BeginLife();
    void LeaveField();
    Vec2 AlongLane(Vec2 from, float distance) const;
    void ListenToSounds();
    std::string_view PlainAnimationName(AnimationType type);
    std::string_view WalkingAnimation() const;
    std::string startNameAnim;
    std::string skinAtStart;
    int strike = -1;  // the animation of its last blow

  public:
    // ---- nobody calls these at present ----
    bool CheckCanTakeDamage() const override { return true; }
    void SetEnemyPosition(Vec2 position);
    bool IsMeleeAttack() const { return !isDead && target && AIState == AI_STATE::ATTACK; }
    bool CheckStopSkill() const { return isDead || isStunned || isSilent; }
    void SortSkill();
    virtual void SetIsAnim(int value) { isHeldByClip = value > 0; }
    void HoldByClip(float time);
    bool IsReadyAnim() const { return !isHeldByClip; }
};
