/*
 * Keeps an effect on a unit, or on the target of a state, and gives it back when that is over.
 * HangOn sets whom to follow; UpdateManually, registered while the object is enabled, looks for
 * the end before it follows, since Follow needs a bearer.
 */
#include "battle/visuals/adornment.h"

#include "battle/units/base_unit.h"

REGISTER_COMPONENT(Adornment);

void Adornment::Describe(Type<Adornment>& t) {
    t.Base<BaseEffect>();
    t.Field("typePoint", &Adornment::typePoint);
    t.Field("replacesLook", &Adornment::replacesLook);
    t.Field("stackMarks", &Adornment::stackMarks);
}

void Adornment::HangOn(BaseUnit& unit) {
    bearer = &unit;
    showsState = false;
    Follow();
    Init();
}

void Adornment::HangOn(DynamicEffect& state, int stacks) {
    HangOn(*state.target);
    // Has to come after the other HangOn, which clears showsState.
    shown = &state;
    showsState = true;
    if (replacesLook) state.HideLook();
    if (!stackMarks) return;
    for (int i = 0; i < stackMarks->ChildCount(); ++i) stackMarks->Child(i).SetActive(i < stacks);
}

void Adornment::UpdateManually() {
    // A state that no longer exists counts as over, like one that is no longer attached. Without
    // showsState, an effect that never had a state would end at once.
    const bool isOver = showsState && !(shown && shown->IsAttached());
    if (isOver || !bearer || bearer->isDead) return ReturnEffect();
    Follow();
}

void Adornment::Follow() {
    Object().SetWorldPosition(bearer->GetEffectPosition() + OffsetOf(typePoint, *bearer));
    Object().SetDepth(bearer->Object().Depth() - 0.01f);
    DrawWith(*bearer);
}

void Adornment::OnDisable() {
    BaseEffect::OnDisable();
    UpdateManager::Instance().Unregister(this);
}
