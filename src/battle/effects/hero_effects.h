// What single heroes lay on others. Many of these look different for each skin of their hero.
#pragma once
#include "battle/effects/damage_effects.h"
#include "battle/effects/impact_effects.h"
#include "battle/effects/mark_effects.h"
#include "battle/effects/protective_effects.h"
#include "engine/canvas/canvas.h"

class RangeUnit;

// Shows one of the looks; none for -1.
void ShowSkin(const std::vector<Ref<SceneObject>>& looks, int skinId);

class GraldurSheildEffect final : public SheildEffect {
  public:
    static void Describe(Type<GraldurSheildEffect>& t);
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
    void SetSkin(int skinId) { ShowSkin(looks, skinId); }
};

class ZanniaImpact : public ImpactEffect {
  public:
    static void Describe(Type<ZanniaImpact>& t);
    std::vector<Ref<SceneObject>> looks;  // one for each skin
    void EnableEffect(int skinId) { ShowSkin(looks, skinId); }
};
class MelaenaSkillActiveImpact final : public ZanniaImpact {
  public:
    void SetSkinEffect(int skinId) { EnableEffect(skinId); }
};

// Counts the hits of its hero and bursts once, as strong as the count. It stays closed for a while, so that
// no new one begins.
class ArrelyStackMarkEffect final : public DynamicEffect {
  public:
    static void Describe(Type<ArrelyStackMarkEffect>& t);
    Ref<SceneObject> icon;
    Ref<Label> txtCount;
    std::string effectExplore;  // its burst, below templates/VFX/Hero
    void SetStackMarkData(BaseUnit* shooter, float damage, float durationEffect);
    bool CheckCanStack() const { return isAttached && !_isIgnore; }
    void StackMark();
    void ApplyLiveTime(float time) override;

  protected:
    void Begin() override;

  private:
    void Explode();
    int _currStack = 0;
    float _damage = 0;
    float _durationEffect = 0;
    bool _isIgnore = false;
    LifeRef<BaseUnit> _shooter;
};

// Counts every hit that its bearer takes, and bursts when it is full.
class MelaenaMarkEffect final : public DynamicEffect {
  public:
    static void Describe(Type<MelaenaMarkEffect>& t);
    std::vector<const Sprite*> pictures;  // for one stack, two, ...
    void SetData(BaseUnit* unit, BaseUnit* attacker, float damagePhysic, float bonusDamageByMaxHp,
                 float lifeTime, int maxStackCount);

  protected:
    void Begin() override;
    void End() override;

  private:
    void HandleOnTakeDamage(const Hit& hit);
    void AddStack();
    int _stack = 0;
    int _maxStackCount = 0;
    float _damagePhysic = 0;
    float _bonusDamageByMaxHp = 0;
    bool _isExplore = false;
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

// A place that bursts a moment after it was chosen: everybody in it is hurt, stunned and marked.
class MelaenaSkillActiveEffect final : public BaseEffect {
  public:
    static void Describe(Type<MelaenaSkillActiveEffect>& t);
    Ref<RangeUnit> rangeUnit;
    struct Numbers {
        float damage = 0, timeStun = 0, timeMark = 0, damagePhysic = 0, maxHpConvert = 0;
        int stackMark = 0;
    };
    void SetEffectData(BaseUnit* owner, const Numbers& newNumbers, float time, Vec2 position, int skinId);

  private:
    void Impact();
    Numbers numbers;
    int skin = 0;
    LifeRef<BaseUnit> _owner;
};
