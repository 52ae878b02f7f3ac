// The lock on a tower or a troop: it stops whoever can be locked for a time, and shows that. It leaves with
// its bearer.
//
//     Lay<EffectLockTower>(EffectIdConstants::LOCKING_TOWER_EFFECT, unit,
//                          [&](EffectLockTower& lock) { lock.SetEffect(unit, 4); });
#pragma once
#include "battle/effects/dynamic_effect.h"

class EffectLockTower final : public DynamicEffect {
  public:
    static constexpr std::string_view NAME_SKIN_TOWER = "skin_tower", NAME_SKIN_CHAR = "skin_char";
    static void Describe(Type<EffectLockTower>& t);
    Ref<SceneObject> _effect;  // with a child for each of the two looks
    float _durationAppear = 0;

    void SetEffect(BaseUnit* unit, float timeLive);
};
