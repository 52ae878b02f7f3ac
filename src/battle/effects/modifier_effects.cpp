/*
 * Stores how much a unit's numbers shall change, for Begin to apply to the target. The setters
 * have to run first, and for taken damage the values must stay the same until End, which takes
 * back the same amount.
 */
#include "battle/effects/modifier_effects.h"

REGISTER_COMPONENT(IncreaseTakeDamageEffect);
REGISTER_COMPONENT(ReduceTakeDamageEffect);
REGISTER_COMPONENT(ReduceResistanceEffect);
REGISTER_COMPONENT(WeakenEffect);

void TakenDamageEffect::Describe(Type<TakenDamageEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("percent", &TakenDamageEffect::percent);
    t.Field("isOfAllKinds", &TakenDamageEffect::isOfAllKinds);
    t.Field("damageType", &TakenDamageEffect::damageType);
}

void TakenDamageEffect::SetTakenDamage(float part, float time, BaseUnit* unit, DamageType type) {
    percent = part;
    liveTime = time;
    target = unit;
    damageType = type;
    isOfAllKinds = false;
}

void TakenDamageEffect::SetTakenDamage(float part, float time, BaseUnit* unit) {
    // The call clears isOfAllKinds, so the flag has to be set after it. The kind is handed back
    // unchanged.
    SetTakenDamage(part, time, unit, damageType);
    isOfAllKinds = true;
}

void ReduceResistanceEffect::SetResistanceChange(float reduceRes, float time, BaseUnit* unit) {
    _reduceResistance = reduceRes;
    liveTime = time;
    target = unit;
}

// Stores everything before the plain Init, so that the start finds the target and the amount.
void WeakenEffect::Init(BaseUnit* unit, float amount, float time) {
    target = unit;
    weakenAmount = amount;
    liveTime = time;
    Init();
}
