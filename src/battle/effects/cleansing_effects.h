// Effects on other effects: they take debuffs away, keep new ones off, or keep healing off.
#pragma once
#include "battle/effects/impact_effects.h"

// Takes all debuffs away, and none gets through while it lasts.
class CleanseEffect final : public DynamicEffect {
  public:
    using DynamicEffect::Init;
    void Init() override;
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override { target->RefuseDebuffs(); }
    void End() override { target->AcceptDebuffs(); }
};

// No new debuff gets through; those that are there stay.
class AntiDebuffEffect final : public TwoStageDynamicEffect {
  public:
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override { target->RefuseDebuffs(); }
    void End() override { target->AcceptDebuffs(); }
};

// The dark bishop's mark: no healing takes hold of its bearer.
class AntiHealingEffect final : public DynamicEffect {
  public:
    void HandleOnNewEffectAdded(DynamicEffect* effect) override;
};
