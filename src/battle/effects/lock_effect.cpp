/*
 * Shows a lock on a unit, in the look for towers or for others, and locks the unit for the same
 * time if it is an ILockable.
 */
#include "battle/effects/lock_effect.h"

#include "battle/towers/base_tower.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(EffectLockTower);

void EffectLockTower::Describe(Type<EffectLockTower>& t) {
    t.Base<DynamicEffect>();
    t.Field("_effect", &EffectLockTower::_effect);
    t.Field("_durationAppear", &EffectLockTower::_durationAppear);
}

void EffectLockTower::SetEffect(BaseUnit* unit, float timeLive) {
    SetData(timeLive, unit->Position(), unit, 1, false);
    const std::string_view skin = dynamic_cast<BaseTower*>(unit) ? NAME_SKIN_TOWER : NAME_SKIN_CHAR;
    for (int i = 0; i < _effect->ChildCount(); ++i)
        _effect->Child(i).SetActive(_effect->Child(i).name == skin);
    // Ends tweens left from an earlier use before new ones start. With 4 to live and 0.3 to
    // appear, shrinking starts at 3.7; for very short times the max keeps it from starting before
    // the growth is over.
    Tween::Stop(*_effect);
    _effect->SetScale({0, 0});
    Tween::Scale(*_effect, {1, 1}, _durationAppear).SetEase(Ease::OutBack);
    Tween::Scale(*_effect, {0, 0}, _durationAppear)
        .Delay(std::max(timeLive - _durationAppear, _durationAppear));
    if (auto* lockable = dynamic_cast<ILockable*>(unit)) lockable->LockFor(timeLive);
}
