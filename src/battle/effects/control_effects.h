// What takes the control of a unit away: stuns, ice, ropes, roots, taunts, silence and slows.
//
// A unit knows only that it is stunned, rooted, taunted or silent, not by how many: the first effect that
// ends frees it.
#pragma once
#include "battle/effects/dynamic_effect.h"

class BaseHero;
class Beam;

// Lies on the living only.
class ControlEffect : public DynamicEffect {
  public:
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }
};

class StunEffect : public ControlEffect {
  public:
    static void Describe(Type<StunEffect>& t) { t.Base<DynamicEffect>(); }
    StunEffect() { myType = EFFECT_TYPE::STUN; }
    void SetStunData(float time, Vec2 position, bool isMirrored, BaseUnit* unit, float size) {
        SetData(time, position, unit, size, isMirrored);
    }
    bool IsEffectHardControl() const override { return true; }

  protected:
    void Begin() override { target->Stun(liveTime); }
    void End() override { target->RemoveStun(); }
};

// A unit in ice: half of every hit hurts it again.
class FrozenEffect : public StunEffect {
  public:
    static void Describe(Type<FrozenEffect>& t);
    static constexpr float RATIO_BONUS_DAMAGE = 0.5f;
    std::vector<const Sprite*> spr;  // the ice around a unit, and around a tower
    FrozenEffect() { myType = EFFECT_TYPE::FROZEN; }

    using DynamicEffect::Init;
    void Init(BaseUnit* unit, float freezeTime);
    void UpdateManually() override;
    virtual void FadeEffect(float fadeTime);

  protected:
    void Begin() override;
    void End() override;

  private:
    void HurtAgain(const Hit& hit);
};

// An icy look without a stun.
class IceSlowEffect : public ControlEffect {
  public:
    static void Describe(Type<IceSlowEffect>& t) { t.Base<DynamicEffect>(); }
    using DynamicEffect::Init;
    void Init(BaseUnit* unit, float freezeTime);

  protected:
    void Begin() override;
    void End() override;
};

// Holds a unit as long as the enemy that pulls it can go on.
class RopeEffect : public StunEffect {
  public:
    static void Describe(Type<RopeEffect>& t) { t.Base<StunEffect>(); }
    LifeRef<BaseUnit> shooter;
    Callback<RopeEffect*> onHide;
    void SetData(float time, Vec2 position, bool isMirrored, BaseUnit* unit, BaseUnit* newShooter, float size,
                 Callback<RopeEffect*> newOnHide);
    void PoolReset() override;

  protected:
    void Begin() override;
    void End() override;

  private:
    Routine EndWithShooter();
};

// A beam that holds a unit where it stands.
class SoulBindEffect : public StunEffect {
  public:
    static void Describe(Type<SoulBindEffect>& t);
    Ref<Beam> light;
    using DynamicEffect::Init;
    void Init(Vec2 startPoint, BaseUnit* unit);
    void UpdateManually() override;
};

class RootingEffect : public ControlEffect {
  public:
    static void Describe(Type<RootingEffect>& t) { t.Base<DynamicEffect>(); }
    RootingEffect() { myType = EFFECT_TYPE::ROOTING; }

  protected:
    void Begin() override { target->Root(liveTime); }
    void End() override { target->RemoveRoot(); }
};

// Draws an enemy to a hero, whom it has to fight until he moves on or falls.
class TauntEffect : public ControlEffect {
  public:
    static void Describe(Type<TauntEffect>& t) { t.Base<DynamicEffect>(); }
    TauntEffect() { myType = EFFECT_TYPE::TAUNT; }
    bool CanLieOn(const BaseUnit* unit) const override;
    void SetDataTaunt(float time, float timeMove, Vec2 position, BaseUnit* unit, BaseHero* owner);

  protected:
    void Begin() override;
    void End() override;

  private:
    void TauntTarget();
    void HandleHeroMove(Vec2) { RemoveFromUnit(); }
    void HandleHeroKilled(const Hit& hit);
    LifeRef<BaseHero> _owner;
    float _timeMove = 0;
    bool _focusing = false;  // it fights him already
};

class SilentEffect : public DynamicEffect {
  public:
    static void Describe(Type<SilentEffect>& t) { t.Base<DynamicEffect>(); }
    SilentEffect() { myType = EFFECT_TYPE::SILENT; }
    using DynamicEffect::Init;
    void Init(float time, BaseUnit* unit);

  protected:
    void Begin() override;
    void End() override { target->SetSilenced(false); }
};

class SlowEffect : public ControlEffect {
  public:
    static void Describe(Type<SlowEffect>& t) { t.Base<DynamicEffect>(); }
    SlowEffect() { myType = EFFECT_TYPE::SLOW; }
    Signal<> expired{SignalOption::Unique};  // it has ended

    void SetSlowData(float slowPercent, float duration, BaseUnit* unit);
    // What is left of the speed.
    float Ratio() const { return ratio; }
    bool CanLieOn(const BaseUnit* unit) const override;
    void PoolReset() override;
    void Expire() override;

  protected:
    void Begin() override;
    void End() override;

  private:
    float ratio = 1;
    float offset = 0;  // of the speed
};
