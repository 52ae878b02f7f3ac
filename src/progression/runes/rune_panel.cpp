/*
 * Gives the panels of the rune page their shared state (rune, callback and hero) and the way they
 * report back through it.
 */
#include "progression/runes/rune_panel.h"

REGISTER_COMPONENT(RuneEnhanceDetailsItemUI);

void RuneContentUI::SetData(RuneId rune, RuneCallback answer, int hero) {
    data = rune;
    callback = std::move(answer);
    heroId = hero;
}

// SetData would replace the member while it is still being called, so the call runs on a copy.
void RuneContentUI::Report(RuneReport type, RuneId rune) const {
    const RuneCallback answer = callback;  // it may open this panel anew
    answer(type, rune);
}

void RuneContentUI::ShowEffect(const SceneObject& effect, RuneItemUI& cell) {
    effect.Instantiate(cell.Object()).SetSiblingIndex(0);
}

void RuneEnhanceDetailsItemUI::Describe(Type<RuneEnhanceDetailsItemUI>& t) {
    t.Base<Component>();
    t.Field("preValueLb", &RuneEnhanceDetailsItemUI::preValueLb);
    t.Field("nextValueLb", &RuneEnhanceDetailsItemUI::nextValueLb);
}

// An empty first value hides the whole row.
void RuneEnhanceDetailsItemUI::SetData(const std::string& preValue, const std::string& nextValue) {
    Object().SetActive(!preValue.empty());
    preValueLb->SetText(preValue);
    nextValueLb->SetText(nextValue);
}
