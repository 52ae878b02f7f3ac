/*
 * Changes one stat of a unit and keeps the amount by which it really changed. Start hands Lay a
 * function that fills in the values and options, and Begin reads them to pick the look and apply
 * the change. Start may overwrite stacking and priority, so OnWake notes the template's values and
 * PoolReset puts them back for the next use.
 */
#include "battle/effects/affect_stat_effect.h"

#include "battle/towers/base_tower.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(AffectStatEffect);

void AffectStatEffect::Describe(Type<AffectStatEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("raisedLook", &AffectStatEffect::raisedLook);
    t.Field("loweredLook", &AffectStatEffect::loweredLook);
}

void AffectStatEffect::SetAffectData(float newValue, bool newIsPercent, BaseUnit* newShooter,
                                     BaseUnit* newTarget, EFFECT_TYPE effectType, StatType newStatType,
                                     bool newIsIncrease, float newTime) {
    value = newValue;
    isPercent = newIsPercent;
    shooter = newShooter;
    target = newTarget;
    myType = effectType;
    statType = newStatType;
    isIncrease = newIsIncrease;
    time = liveTime = newTime;
}

LifeRef<AffectStatEffect> AffectStatEffect::Start(float value, bool isPercent, BaseUnit* shooter,
                                                  BaseUnit* target, EFFECT_TYPE effectType, StatType statType,
                                                  bool isIncrease, float time, AffectStatOptions options) {
    return Lay<AffectStatEffect>(options.effectId, target, [&](AffectStatEffect& effect) {
        effect.SetAffectData(value, isPercent, shooter, target, effectType, statType, isIncrease, time);
        // Options can only switch stacking on, and a priority of 0 keeps the one from the
        // template.
        if (options.isStackable) effect.isStackable = true;
        if (options.priority != 0) effect.priority = options.priority;
        effect.ignoresDebuffRules = options.ignoresDebuffRules;
        effect.expireCallback = std::move(options.expireCallback);
    });
}

void AffectStatEffect::OnWake() {
    StatChangingEffect::OnWake();
    isStackableAtFirst = isStackable;
    priorityAtFirst = priority;
}

void AffectStatEffect::PoolReset() {
    StatChangingEffect::PoolReset();
    affectValue = 0;
    isStackable = isStackableAtFirst;
    priority = priorityAtFirst;
}

// A tower passes even when it counts as dead; other units must be alive.
bool AffectStatEffect::CanLieOn(const BaseUnit* unit) const {
    return !unit->IsDead() || dynamic_cast<const BaseTower*>(unit);
}

void AffectStatEffect::ApplyLiveTime(float liveTimeNow) {
    // UNTIL_REMOVED is -1 and so sets no timer.
    if (liveTimeNow > 0) TimerService::Instance().Invoke(this, &AffectStatEffect::Expire, liveTimeNow);
}

void AffectStatEffect::Begin() {
    if (raisedLook) raisedLook->SetActive(isIncrease);
    if (loweredLook) loweredLook->SetActive(!isIncrease);
    // A loss goes in as a negative amount: value 20 without isIncrease asks for -20. The result is
    // stored because the limits may let through less than was asked.
    affectValue = change.AddWithinLimits(*target, statType, isIncrease ? value : -value, isPercent);
}
