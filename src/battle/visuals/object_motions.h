// Small movements and looks that templates and maps put on their objects.
#pragma once
#include "engine/animation/sprite_animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/effects.h"

// Turns for ever.
class AutoRotate : public Component {
  public:
    static void Describe(Type<AutoRotate>& t);
    float _speed = 0;  // degrees a second
    void Rotation(float speed) { _speed = speed; }
    void Frame() override;
};

// Out to a place and back to whoever threw it, wherever that one is by then.
class BoomerangAnimation : public Component {
  public:
    static void Describe(Type<BoomerangAnimation>& t);
    Ease _movementType = Ease::Linear;
    void Init(Vec2 targetPosition, const SceneObject* returnPoint, float flyTime);

  private:
    void FlyBack();
    Ref<SceneObject> returnTo;
    float halfTime = 0;
};

// Fades its picture away.
class FadeAnimation : public Component {
  public:
    static void Describe(Type<FadeAnimation>& t);
    float _duration = 0;
    void Init(float duration);
    void DoFade();
};

// Points where it flies.
class TurnsWithMovement : public Component {
  public:
    static void Describe(Type<TurnsWithMovement>& t) { t.Base<Component>(); }
    void OnEnable() override { lastPosition = Object().WorldPosition(); }
    void Step() override;

  private:
    Vec2 lastPosition;
};

// Shows as many of its objects as a part is of the whole.
class ParticlesAnimation : public Component {
  public:
    static void Describe(Type<ParticlesAnimation>& t);
    std::vector<Ref<SceneObject>> _particles;

    // ---- nobody calls these at present ----
    void SetPercent(float percent);
};

ENUM(MoveCircleType, RotationZ, RotationY)
// Circles around its parent.
class MoveCircle : public Component {
  public:
    static void Describe(Type<MoveCircle>& t);
    float speed = 1, width = 1, height = 1;
    MoveCircleType moveCircleType = MoveCircleType::RotationZ;
    float timeCounterInit = 0;  // where it begins, in radians
    bool isReverseMove = false;
    void OnEnable() override;
    void OnDisable() override { Object().SetPosition({}); }
    void Frame() override;

  private:
    float timeCounter = 0;
};

// Goes when its particles are gone.
class EndsWithParticles : public Component {
  public:
    static void Describe(Type<EndsWithParticles>& t);
    bool OnlyDeactivate = false;
    void OnEnable() override { Start(EndAfterParticles()); }

  private:
    Routine EndAfterParticles();
};

ENUM(BattleEffectAnchor, Head, Body, Foot, Torso)
// A look that can be shown once more while it is still there.
class BattleEffect : public Component {
  public:
    static void Describe(Type<BattleEffect>& t);
    BattleEffectAnchor anchor = BattleEffectAnchor::Head;  // where on a unit it belongs
    void Play();
};

// A flame that flares up now and then.
class IgniteEnvironment : public Component {
  public:
    static void Describe(Type<IgniteEnvironment>& t);
    Ref<SpriteAnimator> animator;                // none: the one on its object
    float timeRandomMin = 0, timeRandomMax = 0;  // seconds between two flares
    // Gives it a rhythm of its own.
    void Setup();
    void OnEnable() override;
    void OnDisable() override;

  private:
    void Wait();
    void Flare();
};
