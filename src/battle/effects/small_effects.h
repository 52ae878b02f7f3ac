// Small effects and the pieces that templates of effects are put together from.
#pragma once
#include "battle/effects/impact_effects.h"

class BaseUnit;

// Two places at once: the ground, and the body of whoever flies over it.
class MagicExplodeEffect final : public BaseEffect {
  public:
    static void Describe(Type<MagicExplodeEffect>& t);
    Ref<SceneObject> positionGo, bodyPositionGo;
    using BaseEffect::SetData;
    void SetData(Vec2 position, Vec2 bodyPosition);
};

// Several pictures that move together.
class SpreadEffect final : public BaseEffect {
  public:
    static void Describe(Type<SpreadEffect>& t);
    std::vector<Ref<SpriteAnimator>> list;
    using BaseEffect::Init;
    void Init() override;

    // ---- nobody calls these at present ----
    // Before its time is over.
    void StopEffect();
};

// Where a mystic ball landed. Its template plays by itself; it only has to go in time.
class MysticSkillBallEffect final : public BaseEffect {
  public:
    static void Describe(Type<MysticSkillBallEffect>& t) { t.Base<BaseEffect>(); }
    using BaseEffect::Init;
    void Init() override;
};

// Of a dragoon's blow: the part on the ground leans and stands on the other side than that of most.
class DragoonSoldierSkillEffect final : public AboveUnderEffect {
  public:
    static void Describe(Type<DragoonSoldierSkillEffect>& t) { t.Base<AboveUnderEffect>(); }
    using AboveUnderEffect::Init;
    void Init(bool direction);
    void SetDirection(bool isMirrored) override;
};

// Lets an animation or a button start particles anew.
class ParticleEffectComponent final : public Component {
  public:
    static void Describe(Type<ParticleEffectComponent>& t);
    std::vector<Ref<Particles>> _particleSystem;
    void PlayParticleEffect();
};

// Gives particles a life that the game decides.
class ParticleLifetime final : public Component {
  public:
    static void Describe(Type<ParticleLifetime>& t);
    std::vector<Ref<Particles>> _arraysPs;
    void SetStartLifetime(float time);
};

// Wraps up whoever is caught by the spider, and bursts when his time is over.
class EffectSpiderCocoon final : public BaseEffect {
  public:
    static constexpr float TIME_DELAY_EFFECT_IMPACT = 0.75f;
    static constexpr std::string_view IMPACT = "impact", SKILL = "skill_2";
    static void Describe(Type<EffectSpiderCocoon>& t);
    Ref<Puppet> _skeleton;
    void InitEffect(bool isHero, float timeEffect, Action onRelease);
    // Holds him, unseen, until it bursts.
    void Wrap(BaseUnit& unit, float timeEffect);

  private:
    Routine HoldThenBurst(float timeEffect, Action onRelease);
    void Release();
    LifeRef<BaseUnit> victim;
};

// Keeps the place of a watch for those who are inside an area when it is switched off. It only complains.
class TriggerExitOnDisable : public Component {
  public:
    void OnWake() override;
    void OnDisable() override;
    virtual void OnTriggerEnter(const Contact& contact);
    virtual void OnTriggerExit(const Contact& contact);

    // ---- nobody calls these at present ----
    virtual void AddTriggerExitCallback(const Callback<const Contact&>& /*callback*/) {}
};

// ---- nobody uses these names at present ----
// Its template has nothing but particles; those of all children play and stop with the effect.
using BaseEffectParticleSystem = BaseEffect;
using ExplodeEffect = BaseEffect;
