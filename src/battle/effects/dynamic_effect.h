// What lies on a unit for a time: a slow, a burn, a shield, more damage. It decides with the unit whether it
// is accepted, moves along with it, and undoes what it did when it ends.
//
//     Lay<WeakenEffect>(id, unit, [&](WeakenEffect& weak) { weak.Init(unit, 0.3f, 2); });
#pragma once
#include <functional>

#include "battle/effects/base_effect.h"
#include "battle/units/base_unit.h"

ENUM(EFFECT_TYPE, NONE, SLOW, DOT, BUFF, STUN, SILENT, BLEED, DEBUFF, PURIFY, IMMORTAL, UNDYING,
     ATTACK_DAMAGE, LIFE_STEAL, CRIT_RATE, CRIT_DAMAGE, MOVE_SPEED, EFFECT_BUFF, SIGNS_OF_EXPLOSION, POISON,
     REDUCE_DAMAGE, BUFF_HEALING, IGNITE, ATTACK_SPEED, REDUCE_ATTACK_SPEED, ARMOR, RESISTANCE, MARK,
     LAVA_IGNITE, TRUE_DAMAGE, COUNTER_ATTACK, CLEANSE, DAENA_SKILL, SOL_ATTACK_SPEED, SOL_DAMAGE, BURN,
     SOL_RANGE, IMMUNE, INCREASE_DAMAGE, REDUCE_RESISTANCE, REDUCE_TAKE_DAMAGE, ROOTING, TAUNT, FROZEN, CURSE)
ENUM(EFFECT_POINT, CENTER, HEAD, BOT)

// From the unit's feet.
Vec2 OffsetOf(EFFECT_POINT point, const BaseUnit& unit);

class DynamicEffect : public BaseEffect, public IUpdatable {
  public:
    static void Describe(Type<DynamicEffect>& t);

    int priority = 0;
    EFFECT_TYPE myType = EFFECT_TYPE::NONE;
    bool isStackable = false;
    EFFECT_POINT typePoint = EFFECT_POINT::CENTER;
    Color glaze{1, 1, 1, 0};  // over its unit's figure
    Ref<Puppet> skeletonAnimation;
    std::string skeletonAnimationName;
    LifeRef<BaseUnit> target;
    bool isAccepted = false;               // after Init(): whether the unit carries it
    bool ignoresDebuffRules = false;       // no rule about debuffs concerns it
    std::function<void()> expireCallback;  // once, when it ends
    Vec2 effectOffset;                     // from the unit to where it is drawn

    void SetData(float time, Vec2 position, BaseUnit* unit, float size, bool isMirrored);
    void PoolReset() override;
    using BaseEffect::Init;
    void Init() override;
    void UpdateManually() override;
    virtual bool CanLieOn(const BaseUnit* /*unit*/) const { return true; }
    // Its time is over; a second call does nothing.
    virtual void Expire();
    // Somebody takes it away: a newer effect, a cleansing, the unit's death.
    virtual void RemoveFromUnit();
    virtual void HandleOnNewEffectAdded(DynamicEffect* effect);
    virtual bool KeepsTimeOnBosses() const;
    virtual bool IsEffectHardControl() const { return false; }
    virtual void ApplyLiveTime(float time);
    bool IsDebuffEffect() const;
    bool IsAttached() const { return isAttached; }
    void SetEffectPoint();
    // Its child "look" is off for the rest of this life: a skill shows the state in its own way.
    void HideLook();
    void HandleOnGetKilled(const Hit& hit);

    void OnEnable() override;
    void OnDisable() override;

  protected:
    // What it does to its unit: Begin() once the unit has accepted it, End() takes it back, exactly once
    // however it ends. The target is there in both.
    virtual void Begin() {}
    virtual void End() {}
    // It is seen so much longer after its end, unless its unit is dead.
    virtual float LingerTime() const { return 0; }
    // A raise also reaches those who left while it ran, and who may lie on somebody else by then: whoever
    // listens to its unit asks this first.
    bool LiesOn(const BaseUnit* unit) const { return isAttached && target == unit; }

    bool isAttached = false;
    bool isEnding = false;

  private:
    void Follow(const BaseUnit& unit);

    Ref<SceneObject> hiddenLook;

  public:
    // ---- nobody calls these at present ----
    void RestartLiveTime(float time);  // its whole live time begins anew, whatever `time` says
};

// Lays the effect of that number on a unit: `setUp` gives it its numbers, and may start it itself. The answer
// is none when there is no unit, when the unit refuses it, and from the moment when it is back in its pool.
template <class T, class SetUp>
requires std::is_invocable_v<SetUp, T&> LifeRef<T> Lay(int effectId, BaseUnit* unit, SetUp setUp) {
    EffectSpawner* pool = EffectSpawner::Instance();
    const LifeRef<T> effect = unit && pool ? pool->TakeEffect<T>(effectId) : nullptr;
    if (!effect) return nullptr;
    effect->target = unit;
    effect->SetPosition(unit->Position());
    setUp(*effect);
    if (DynamicEffect* started = effect.Get()) started->Init();
    return effect && effect->IsAttached() ? effect : nullptr;
}

// One that needs to know nothing but its time.
template <class T = DynamicEffect>
LifeRef<T> Lay(int effectId, BaseUnit* unit, float time, float size = 1) {
    return Lay<T>(effectId, unit,
                  [&](DynamicEffect& effect) { effect.SetData(time, unit->Position(), unit, size, false); });
}
