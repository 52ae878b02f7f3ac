// Something that a skill hangs on a unit only to be seen: the sign of a wind-up, or its own look for a state
// that many skills share. It moves along with the unit, which knows nothing of it, so no rule does either.
// Skills hang it on with SkillKit::Adorn.
#pragma once
#include "battle/effects/dynamic_effect.h"

class Adornment final : public BaseEffect, public IUpdatable {
  public:
    static void Describe(Type<Adornment>& t);
    EFFECT_POINT typePoint = EFFECT_POINT::BOT;
    bool replacesLook = false;    // of its state
    Ref<SceneObject> stackMarks;  // with a child for each stack that it can show

    // Until its own time is over or the unit falls.
    void HangOn(BaseUnit& unit);
    // Until the state ends.
    void HangOn(DynamicEffect& state, int stacks);

    void UpdateManually() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override;

  private:
    void Follow();

    LifeRef<BaseUnit> bearer;
    LifeRef<DynamicEffect> shown;
    bool showsState = false;
};
