// Raises or lowers one stat of a unit for a time, and gives back exactly what it took. Skills lay it with
// SkillKit::Raise and SkillKit::Lower.
#pragma once
#include "battle/effects/stat_change.h"
#include "data/names/pool_ids.h"

// What only some changes of a stat need.
struct AffectStatOptions {
    int effectId = EffectIdConstants::AFFECT_STAT_NONE_EFFECT;  // its look; this one has none
    bool isStackable = false;
    int priority = 0;
    bool ignoresDebuffRules = false;
    std::function<void()> expireCallback{};
};

class AffectStatEffect : public StatChangingEffect {
  public:
    static void Describe(Type<AffectStatEffect>& t);
    Ref<SceneObject> raisedLook, loweredLook;  // for templates that serve both ways

    float value = 0;  // a part of the present stat when `isPercent`
    LifeRef<BaseUnit> shooter;
    StatType statType = StatType::NONE;
    bool isIncrease = false;
    bool isPercent = false;
    float time = 0;  // 0 or less: until it is removed

    void SetAffectData(float value, bool isPercent, BaseUnit* shooter, BaseUnit* target,
                       EFFECT_TYPE effectType, StatType statType, bool isIncrease, float time);
    // Takes one from the pool and starts it. None when the unit refuses it.
    static LifeRef<AffectStatEffect> Start(float value, bool isPercent, BaseUnit* shooter, BaseUnit* target,
                                           EFFECT_TYPE effectType, StatType statType, bool isIncrease,
                                           float time, AffectStatOptions options = {});
    void OnWake() override;
    void PoolReset() override;
    bool CanLieOn(const BaseUnit* unit) const override;
    bool KeepsTimeOnBosses() const override { return isIncrease; }
    // The whole time on every unit.
    void ApplyLiveTime(float time) override;

  protected:
    void Begin() override;

  private:
    float affectValue = 0;  // what it really changed
    // As its template says. Dozens of skills share one pool, and none may inherit what the last one chose.
    bool isStackableAtFirst = false;
    int priorityAtFirst = 0;

  public:
    // ---- nobody calls these at present ----
    float AffectValue() const { return affectValue; }
};
