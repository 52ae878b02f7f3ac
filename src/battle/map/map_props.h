// Things that stand on a map: some hurt or hide whoever walks there, some answer a tap, some only move.
#pragma once
#include <vector>

#include "battle/map/camera_controller.h"
#include "battle/units/base_unit.h"
#include "data/names/pool_ids.h"
#include "engine/audio/audio.h"
#include "engine/physics/overlap.h"

class Particles;
class SpriteAnimator;

// Opens with a wave; until then nobody comes through it.
class SideGateController : public Component {
  public:
    static void Describe(Type<SideGateController>& t);
    Ref<SpriteAnimator> gateAnimator;
    Sound soundOpenGate;
    int waveTrigger = 0;
    void OnStart() override;
    void OnDestroy() override;

  private:
    void HandleNewWaveStarted(int wave);
};

// Moves now and then, and when it is tapped.
class EnvironmentAnimation : public Component, public ITappable {
  public:
    static void Describe(Type<EnvironmentAnimation>& t);
    Ref<SpriteAnimator> myAnimSkeleton;
    std::vector<std::string> animations;
    float timeRandom = 20;  // seconds at most between two of them; 0: only when tapped
    Sound sound;            // of a tap
    void OnStart() override;
    void OnClickBtn();
    void OnTap() override { OnClickBtn(); }

  private:
    void Play();
    void Wait();
};

// A flower that freezes everybody around when it is tapped in bloom.
class FrozenFlower : public Component, public ITappable {
  public:
    static void Describe(Type<FrozenFlower>& t);
    static constexpr Vec2 FROST_NOVA_SCALE{0.8f, 0.8f};
    float cooldown = 25;
    float timeFreeze = 3;
    Ref<SpriteAnimator> myAnim;
    void OnStart() override;
    void OnDestroy() override;
    void OnTap() override;
    bool CanTap() const override { return isReady; }
    void Ready() { isReady = true; }  // called by its bloom
    void Bloom();

  private:
    void HandleNewWaveStarted(int wave);
    bool isReady = false;
};

// A plant that bursts when it is tapped.
class BurstingPlant : public Component, public ITappable {
  public:
    static void Describe(Type<BurstingPlant>& t);
    Ref<SpriteAnimator> myAnim;
    Ref<Particles> particle;
    Sound sound;
    void OnStart() override;
    void OnDestroy() override;
    void OnClickBtn();
    void OnTap() override { OnClickBtn(); }
    bool CanTap() const override { return isReady; }
    // The burst itself.
    void Init(float damage, float region, DamageType damageType, float stunTime, Vec2 place);

  private:
    void HandleNewWaveStarted(int wave);
    void Grow();
    void HideParticles();
    bool isReady = false;
};

// Ground that harms everybody who walks on it, and goes on doing so for a moment afterwards.
class IgniteArea : public Component {
  public:
    static void Describe(Type<IgniteArea>& t);
    float LoopTime = 1;             // between two looks at who is there
    float damageIgnitePercent = 1;  // of the victim's highest health, each second
    float EffectTime = 2;
    int EffectId = 30;
    void OnStart() override;

  protected:
    virtual void Harm(BaseUnit& unit);

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
    void HarmAll();
    std::vector<LifeRef<BaseUnit>> victim;
};

class ToxicArea : public IgniteArea {
  public:
    static void Describe(Type<ToxicArea>& t) { t.Base<IgniteArea>(); }
    static constexpr float TIME_CHECK = 2, EFFECT_TIME = 3;
    ToxicArea() { LoopTime = TIME_CHECK, EffectTime = EFFECT_TIME, EffectId = EffectIdConstants::POISON; }

  protected:
    void Harm(BaseUnit& unit) override;
};

// Under a roof nobody can be aimed at from afar, nor shoot out.
class IndoorArea : public Component {
  public:
    static void Describe(Type<IndoorArea>& t) { t.Base<Component>(); }
    void OnWake() override;

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
};

// Shows a few effects after one another, then others.
class RandomEffect : public Component {
  public:
    static void Describe(Type<RandomEffect>& t);
    Ref<SceneObject> _effectRoot;  // its children are the effects
    float _duration = 1;
    int _minEffects = 1, _maxEffects = 1;
    float _delayShowEffects = 1, _delayShowEffectsRange = 0;
    float _delay2Effect = 0.5f, _delay2EffectRange = 0;
    void OnStart() override { ShowEffects(); }

  private:
    void ShowEffects();
    Routine ShowAfter(Ref<SceneObject> effect, float delay);
};

// A picture that shimmers.
class Twinkling : public Component {
  public:
    static void Describe(Type<Twinkling>& t);
    float _delayStart = 0;
    float _minAlpha = 0.4f, _maxAlpha = 1, _alphaRange = 0.1f;
    float _holdDuration = 0.5f, _holdDurationRange = 0.2f;
    float _durationTransfer = 0.5f, _durationTransferRange = 0.2f;
    Ref<SpriteRenderer> _target;  // none: the one on its object
    void OnStart() override;

  private:
    Routine Twinkle();
};

// Idles now and then, and bleats when it is tapped.
class Sheep : public Component, public ITappable {
  public:
    static void Describe(Type<Sheep>& t);
    Ref<SpriteAnimator> myAnim;
    float min = 3, max = 10;
    Sound sound;
    void OnStart() override;
    void OnTap() override;

  private:
    void Wait();
    void Idle();
};
