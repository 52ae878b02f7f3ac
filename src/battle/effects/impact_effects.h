// Visuals that do a little more than to be seen: impacts with a sound, blasts that hurt, effects in two
// parts, the count before a fight.
#pragma once
#include "battle/effects/dynamic_effect.h"
#include "engine/audio/audio.h"

class CircleArea;
struct Contact;

class ImpactEffect : public BaseEffect {
  public:
    static void Describe(Type<ImpactEffect>& t);
    std::vector<Sound> impactSound;  // one of them
    int soundPercent = 100;          // in so many of a hundred cases
    using BaseEffect::Init;
    void Init() override;
};

// Goes back by itself a while after it appeared, whether or not it was started.
class ImpactEffectUnitAutoDisable : public ImpactEffect {
  public:
    static void Describe(Type<ImpactEffectUnitAutoDisable>& t);
    float _timeDelayAutoDisable = 1.5f;
    void OnEnable() override;
};

// Hurts everybody who gets into its circle.
class EnemyImpactArea final : public ImpactEffectUnitAutoDisable {
  public:
    static void Describe(Type<EnemyImpactArea>& t);
    Ref<CircleArea> _collider2D;
    Sound _soundImpact;
    EnemyImpactArea() { _timeDelayAutoDisable = 0.5f; }
    void InitImpact(float radius, float damage, BaseUnit* attacker);
    void OnWake() override;

  private:
    void OnEnter(const Contact& contact);
    float _damage = 0;
    LifeRef<BaseUnit> _attacker;
};

class BaseSkeletonEffect : public BaseEffect {
  public:
    static void Describe(Type<BaseSkeletonEffect>& t);
    Ref<Puppet> skeleton;
    std::string _animation;
    using BaseEffect::Init;
    void Init() override;
};

// One part over the unit, one under it.
class AboveUnderEffect : public BaseEffect {
  public:
    static void Describe(Type<AboveUnderEffect>& t);
    Ref<SpriteRenderer> aboveSprite, underSprite;
    void SetEffectSize(float aboveSize, float underSize);
    void SetDirection(bool isMirrored) override;
};

// The same of a status effect: an opening part, and after a second the part that stays.
class TwoStageDynamicEffect : public DynamicEffect {
  public:
    static void Describe(Type<TwoStageDynamicEffect>& t);
    Ref<SceneObject> openingGo, underGo;
    void SetEffectSize(float size);
    bool KeepsTimeOnBosses() const override { return myType == EFFECT_TYPE::EFFECT_BUFF; }

  private:
    void ShowPart(bool isOpening);
    void ShowStaying() { ShowPart(false); }
};

// A body that is hurled away.
class FlyAwayEffect final : public BaseEffect {
  public:
    static void Describe(Type<FlyAwayEffect>& t);
    Ref<SceneObject> go;  // its picture, which turns around the middle of the body
    float minX = 1.5f, maxX = 3, minY = 3, maxY = 5;  // of the speed with which it leaves
    using BaseEffect::Init;
    void Init(int direction, BaseUnit* unit);
    void Step() override;

  private:
    Vec2 velocity;
};

// Counts down before a fight, which begins when its time is over.
class StartFightEffect final : public BaseEffect {
  public:
    static void Describe(Type<StartFightEffect>& t) { t.Base<BaseEffect>(); }
    void SetCallbackFight(Action startFight) { _cbStartFight = std::move(startFight); }
    void ReturnEffect() override;

  private:
    Action _cbStartFight;
};
