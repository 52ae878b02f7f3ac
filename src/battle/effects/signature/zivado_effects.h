// What Zivado lays on her friends.
#pragma once
#include "battle/effects/dynamic_effect.h"

class BaseHero;
class TimedArea;

// Each blow and shot of its bearer hurts once more, and slows.
class EffectBuffActiveZivado final : public DynamicEffect {
  public:
    static void Describe(Type<EffectBuffActiveZivado>& t) { t.Base<DynamicEffect>(); }
    static constexpr std::string_view PATH_EFFECT = "VFX/Hero/Hero_13_{0}_skill_active_buff";
    // After SetData(). `slowRatio` is a part.
    void InitEffect(float damage, float slowRatio, float timeSlow, int idSkinHero);

  protected:
    void Begin() override { target->OnDealDamage += {this, &EffectBuffActiveZivado::HandleDealDamage}; }
    void End() override { target->OnDealDamage -= {this, &EffectBuffActiveZivado::HandleDealDamage}; }

  private:
    void HandleDealDamage(const Hit& hit);
    void SlowUnit(BaseUnit* unit);
    Ref<SceneObject> _effect;
    float _damage = 0, _slowRatio = 0, _timeSlow = 0;
};

// What a hero has who comes back by her hand.
struct RevivalGifts {
    float atkBonusPercent = 0;
    float criticalBonusPercent = 0;
    float timeBuff = 0;
};

// Brings a fallen hero back after a moment, stronger for a time.
class EffectReviveHero final : public DynamicEffect {
  public:
    static void Describe(Type<EffectReviveHero>& t);
    static constexpr std::string_view PATH_PARTICLE_REVIVAL = "VFX/Hero/Hero_13_{0}_skill_passive_revival";
    float _timeEffectFirst = 0.5f;  // until the light comes down
    void InitEffect(int idSkinHeroZivado, BaseHero* hero, const RevivalGifts& data);
    void OnDisable() override;

  private:
    // The revival cleans the hero of this very effect, so it belongs to the battle.
    static Routine ReviveAfter(LifeRef<EffectReviveHero> effect, float delay, int idSkin,
                               LifeRef<BaseHero> hero, RevivalGifts data);
    void ShowRevival(int idSkin);
    Ref<SceneObject> _particleRevival;
};

// A burst around a friend whom she has healed: it hurts and stuns every enemy that comes into it.
class ZivadoEffectSkill3 final : public DynamicEffect {
  public:
    static void Describe(Type<ZivadoEffectSkill3>& t) { t.Base<DynamicEffect>(); }
    void InitEffect(float damage, float timeStun, BaseUnit* unit);
    void OnWake() override;

  protected:
    void Begin() override;

  private:
    void Strike(BaseUnit* unit);
    Ref<TimedArea> area;
    float _damage = 0, _timeStun = 0;
};
