#include "battle/effects/cleansing_effects.h"

REGISTER_COMPONENT(CleanseEffect);
REGISTER_COMPONENT(AntiDebuffEffect);
REGISTER_COMPONENT(AntiHealingEffect);

// It cleanses also where a stronger one of its kind keeps it off.
void CleanseEffect::Init() {
    const LifeRef<BaseUnit> unit = target;
    DynamicEffect::Init();
    if (unit) unit->RemoveAllEffectDebuff();
}

void AntiHealingEffect::HandleOnNewEffectAdded(DynamicEffect* effect) {
    if (!LiesOn(effect->target.Get())) return;
    DynamicEffect::HandleOnNewEffectAdded(effect);
    if (effect->myType == EFFECT_TYPE::BUFF_HEALING) effect->isAccepted = false;
}
