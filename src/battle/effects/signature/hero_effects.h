// What single heroes lay on others. Many of these look different for each skin of their hero.
#pragma once
#include "battle/effects/damage_effects.h"
#include "battle/effects/impact_effects.h"
#include "battle/effects/mark_effects.h"
#include "battle/effects/protective_effects.h"
#include "engine/canvas/canvas.h"

class RangeCircle;

// Shows one of the looks: the first for a skin without one of its own, none for -1.
void ShowSkin(const std::vector<Ref<SceneObject>>& looks, int skinId);

class GraldurShieldEffect final : public ShieldEffect {
  public:
    static void Describe(Type<GraldurShieldEffect>& t);
    std::vector<Ref<SceneObject>> looks;  // one for each skin
    void SetIdSkin(int id) { _idSkin = id; }
    void EnableEffectVfx(bool enable) override { ShowSkin(looks, enable ? _idSkin : -1); }

  private:
    int _idSkin = 0;
};

class FireArmorEffectAzarish final : public FireArmorEffect {
  public:
    static void Describe(Type<FireArmorEffectAzarish>& t);
    std::vector<Ref<SceneObject>> looks;  // one for each skin

  protected:
    void Begin() override;
};

class SkinImpact : public ImpactEffect {
  public:
    static void Describe(Type<SkinImpact>& t);
    std::vector<Ref<SceneObject>> looks;  // one for each skin
    void WearSkin(int skinId) { ShowSkin(looks, skinId); }
};
class MelaenaSkillActiveImpact final : public SkinImpact {};
class ArrelyImpact final : public SkinImpact {};

// A look that stays with Arrely.
class ArrelyGlow : public BaseEffect {
  public:
    static void Describe(Type<ArrelyGlow>& t);
    std::vector<Ref<SceneObject>> looks;  // one for each skin
    virtual void SetEffectData(BaseUnit* owner);
    void PoolReset() override { _owner = nullptr; }
    void Step() override;

  private:
    LifeRef<BaseUnit> _owner;
};
// The same until her skill takes it away.
class ArrelySkillAuraEffect final : public ArrelyGlow {
  public:
    void SetEffectData(BaseUnit* owner) override;
};

// Counts the hits of its hero and bursts once, as strong as the count. It stays closed for a while, so that
// no new one begins.
class ArrelyStackMarkEffect final : public DynamicEffect {
  public:
    static void Describe(Type<ArrelyStackMarkEffect>& t);
    Ref<SceneObject> icon;
    Ref<Label> txtCount;
    std::string burstEffect;  // its burst, below templates/VFX/Hero
    void SetStackMarkData(BaseUnit* shooter, float damage, float durationEffect);
    bool CheckCanStack() const { return isAttached && !isBurstOver; }
    void StackMark();
    void ApplyLiveTime(float time) override;

  protected:
    void Begin() override;

  private:
    void Explode();
    int _currStack = 0;
    float _damage = 0;
    float _durationEffect = 0;
    bool isBurstOver = false;
    LifeRef<BaseUnit> _shooter;
};

// Counts every hit that its bearer takes, and bursts when it is full.
class MelaenaMarkEffect final : public CountingMarkEffect {
  public:
    static void Describe(Type<MelaenaMarkEffect>& t);
    std::vector<const Sprite*> markSprites;  // by skin
    void SetData(BaseUnit* unit, BaseUnit* attacker, float damagePhysical, float bonusDamageByMaxHp,
                 float lifeTime, int maxStackCount);

  protected:
    void Begin() override;
    void End() override;

  private:
    void HandleOnTakeDamage(const Hit& hit);
    void AddStack();
    int _stack = 0;
    int _maxStackCount = 0;
    float _damagePhysical = 0;
    float _bonusDamageByMaxHp = 0;
    bool hasBurst = false;
    LifeRef<BaseUnit> _attacker;
};

// Tells its hero when the bearer dies.
class ZanniaSkill3Mark final : public DynamicEffect {
  public:
    static void Describe(Type<ZanniaSkill3Mark>& t);
    std::vector<const Sprite*> markSprites;  // by skin
    void SetData(BaseUnit* unit, float time, Callback<const Hit&> onEnemyDie);
    void SetSkin(int skinId);

  protected:
    void Begin() override { target->OnGetKilled += _onEnemyDie; }
    void End() override { target->OnGetKilled -= _onEnemyDie; }

  private:
    Callback<const Hit&> _onEnemyDie;
};

// Reinhard's mark: when its bearer dies, the skills of all heroes come back sooner.
class EffectReduceCooldownAllHeroes final : public DynamicEffect {
  public:
    static void Describe(Type<EffectReduceCooldownAllHeroes>& t);
    std::vector<const Sprite*> _spritesIcon;  // his usual one, and that of his two other skins
    void InitEffect(BaseUnit* unit, float timeReduce, float timeLive, int idSkin);
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }

  protected:
    void End() override;

  private:
    float _timeReduce = 0;
};

// Keeps seconds by which somebody who was called may stay longer.
class ExtendExistTimeEffect final : public DynamicEffect {
  public:
    void SetData(float time, float extendExistTime, Vec2 position, BaseUnit* unit);
    // Ends it, and answers those seconds.
    float Use();
    bool KeepsTimeOnBosses() const override { return true; }

  private:
    float _extendExistTime = 0;
};

// A place that bursts a moment after it was chosen: everybody in it is hurt, stunned and marked.
class MelaenaSkillActiveEffect final : public BaseEffect {
  public:
    static void Describe(Type<MelaenaSkillActiveEffect>& t);
    static constexpr float DELAY_IMPACT = 0.638f;
    Ref<RangeCircle> rangeCircle;
    std::vector<Ref<SceneObject>> looks;  // one for each skin
    struct Numbers {
        float damage = 0, timeStun = 0, timeMark = 0, damagePhysical = 0, maxHpConvert = 0;
        int stackMark = 0;  // the hits at which the mark bursts
    };
    void SetEffectData(BaseUnit* owner, const Numbers& newNumbers, float time, Vec2 position);

  private:
    void Impact();
    Numbers numbers;
    LifeRef<BaseUnit> _owner;
};
