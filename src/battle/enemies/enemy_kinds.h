// The kinds of enemies. Most are one of the bases with other values in their template; only those with
// something of their own are classes.
#pragma once
#include "battle/enemies/ranged_enemy.h"

// Fighters: what they strike with, and how it sounds, stands in their templates.
using ZirozoSpearman = BaseEnemy;
using SandBruiser = BaseEnemy;
using DragonKeeper = BaseEnemy;
using FrostReaver = BaseEnemy;
using IceShieldBearer = BaseEnemy;
using ReefBreaker = BaseEnemy;
using AnchorGiant = BaseEnemy;
using WreckKing = BaseEnemy;
using MoonHowler = BaseEnemy;

// Shooters: so does what they shoot.
using GoblinArcher = BaseRangedEnemy;
using EnemyMage = BaseRangedEnemy;
using ZirozoArbalist = BaseRangedEnemy;
using FireDancer = BaseRangedEnemy;
using Dervish = BaseRangedEnemy;
using KiteRider = BaseRangedEnemy;
using Bombardier = BaseRangedEnemy;
using SlingNomad = BaseRangedEnemy;
using LongbowHunter = BaseRangedEnemy;
using AuroraMage = BaseRangedEnemy;
using StormPetrel = BaseRangedEnemy;

// His spoon clatters twice with each blow.
class EnemyHobgoblin final : public BaseEnemy {
  public:
    void Attack() override { BaseEnemy::Attack(), PlayAttackSound(); }
};

// One of his two sounds is heard with every blow, whatever their chance.
class GoblinRider final : public BaseRangedEnemy {
  public:
    void Attack() override;
};

// A giant whose blows are drawn with a second figure over his own.
class Barduck : public BaseEnemy {
  public:
    static void Describe(Type<Barduck>& t);
    Ref<Puppet> fxSkeleton;
    EnemySounds MoveStepSound;

    void Attack() override { BaseEnemy::Attack(), PlayAttackSound(); }
    void SetAnimation(std::string_view name, bool loop, std::string_view animEnd, bool loopAnimEnd) override;
    void SetAnimationSpeed(float speed) override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnStunned() override;
    void SetFacingRight(bool facesRight) override;
};

// A giant who is heard when he swings, not when he hits.
class Harold : public BaseEnemy {
  public:
    void PlayBeginAttackSound() override { BaseEnemy::PlayAttackSound(); }
    void PlayAttackSound() override {}
};

// Flies past everybody and never fights. Hit, it is slower for a while, and shows and tells it.
class Rattlewing : public BaseEnemy {
  public:
    static void Describe(Type<Rattlewing>& t);
    Sound _soundFly;
    float ratioPlaySoundFly = 30;

    void SetDirection(Vec2 value) override;
    void UpdateAIState() override { AIState = AI_STATE::MOVE; }
    void UpdateManually() override;
    void PlaySoundSkill();
    void OnEnable() override;

  private:
    void EndSoundFly() { isPlayingSoundFly = false; }
    void EndSoundSkill() { isPlayingSoundSkill = false; }
    bool isPlayingSoundFly = false;
    bool isPlayingSoundSkill = false;
};

// Only his beam links on from its target.
class EnemyWizard final : public BaseRangedEnemy {
  public:
    Vec2 AttackRangePosition() const { return GetFirePoint(); }
};

// The sentinel's shots leap on when its skill lets them.
class EnemySentinel : public BaseRangedEnemy {
  public:
    void AttackRange() override;
};

// Names the pictures that an enemy has for a live event.
class EventLook : public Component {
  public:
    static void Describe(Type<EventLook>& t);
    std::string animatorDefault, animatorEvent;
    int eventType = 0;  // an EventType
    Ref<BaseEnemy> baseEnemy;
};

// What an enemy says when it falls, and the puff in which it is gone.
class LastWords : public Component {
  public:
    static void Describe(Type<LastWords>& t);
    EnemySounds _dieVoiceOverSounds;
    Ref<BaseEnemy> _enemy;
    Ref<SceneObject> _deathPoint;  // where the puff is, and how large
    // A moment after its death animation has ended.
    void ShowDieEffect();
    void OnWake() override;

  private:
    void HandleOnGetKilled(const Hit& hit);
};
