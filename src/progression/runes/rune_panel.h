// What the panels of the rune page have in common. They never call each other: each reports what the player
// wants, or what has happened, to whoever opened it.
#pragma once
#include "progression/runes/rune_cell.h"

enum class RuneReport {
    Menu,
    Compose,
    Enhance,
    Sell,
    Equip,
    Unequip,
    Exit,
    ComposeComplete,
    EnhanceComplete,
    SellComplete,
    UnequipOtherSet
};
using RuneCallback = Callback<RuneReport, RuneId>;

class RuneContentUI : public Component {
  public:
    static void Describe(Type<RuneContentUI>& t) { t.Base<Component>(); }
    virtual void SetData(RuneId data, RuneCallback callback, int heroId);
    // One step back, as its cross does.
    virtual void GoBack() { Report(RuneReport::Exit, data); }

  protected:
    RuneItem* Rune() const { return OwnedRunes::Find(data); }
    void Report(RuneReport type, RuneId rune) const;
    // Sparks or smoke, from behind a rune.
    static void ShowEffect(const SceneObject& effect, RuneItemUI& cell);

    RuneCallback callback;
    RuneId data = NO_RUNE;
    int heroId = 0;
};

// A number as it is, and as it will be.
class RuneEnhanceDetailsItemUI : public Component {
  public:
    Ref<Label> preValueLb, nextValueLb;
    static void Describe(Type<RuneEnhanceDetailsItemUI>& t);
    void SetData(const std::string& preValue, const std::string& nextValue);
};
