// What lies on a unit for a time: buffs, marks, poison, and what it refuses to have. The newest comes last.
//
//     unit.HasEffect<ShieldEffect>()    unit.RemoveAllEffectDebuff()    unit.RefuseDebuffs()
#pragma once
#include <vector>

#include "battle/units/animated_unit.h"

class BaseUnit;
class DynamicEffect;
enum class EFFECT_TYPE : int;

class AffectedUnit : public AnimatedUnit {
  public:
    using EffectEvent = Signal<DynamicEffect*>;
    using EffectEvent2 = Signal<BaseUnit*, DynamicEffect*>;
    std::vector<LifeRef<DynamicEffect>> myEffects;  // in the order in which they came
    EffectEvent OnNewEffectAdded;                   // whoever listens may refuse it
    EffectEvent2 OnEffectRemoved;
    void EventNewEffectAdded(DynamicEffect* effect) { OnNewEffectAdded(effect); }
    void EventEffectRemoved(BaseUnit* unit, DynamicEffect* effect) { OnEffectRemoved(unit, effect); }
    virtual void HandleOnNewEffectAdded(DynamicEffect* effect);
    bool Refuses(const DynamicEffect& effect) const;
    void RefuseEffects(EFFECT_TYPE type);
    void RefuseEffectId(int effectId);
    void RefuseDebuffs();
    void AcceptDebuffs();
    static bool CheckIsEffectBuff(const DynamicEffect* effect);
    // Gives the figure the colour of the newest effect on it that has one.
    void ShowGlaze();
    void RemoveAllEffect();
    void RemoveAllEffectDebuff();
    void RemoveAllEffectDebuff(int effectIgnoreId);
    void RemoveEffect(EFFECT_TYPE type);
    void RemoveEffect(int effectId);
    void RemoveAllEffect(int effectId);
    bool HasEffect(int effectId) const { return GetEffect(effectId) != nullptr; }
    DynamicEffect* GetEffect(int effectId) const;
    std::vector<DynamicEffect*> GetEffects(int effectId) const;
    // The effects of a class, in the order in which they came; none may end meanwhile.
    template <class T, class F>
    void ForEachEffect(F visit) const {
        for (const auto& effect : myEffects)
            if (T* match = dynamic_cast<T*>(effect.Get())) visit(*match);
    }
    template <class T>
    std::vector<T*> GetEffects() const {
        std::vector<T*> found;
        ForEachEffect<T>([&](T& effect) { found.push_back(&effect); });
        return found;
    }
    template <class T>
    int CountEffects() const {
        int count = 0;
        ForEachEffect<T>([&](T&) { ++count; });
        return count;
    }
    template <class T>
    bool HasEffect() const {
        return CountEffects<T>() > 0;
    }

  private:
    template <class F>
    void EndEffects(F matches);

    std::vector<EFFECT_TYPE> refusedKinds;
    std::vector<int> refusedIds;

  public:
    // ---- nobody calls these at present ----
    template <class T>
    bool HasMoreEffect() const {
        return CountEffects<T>() > 1;
    }
};
