// Selling: the player lays runes from the bag on the counter, and gets topaz for all of them at once.
#pragma once
#include "progression/runes/rune_panel.h"

class RuneBag;

class RuneSellRunesContent : public RuneContentUI {
  public:
    Ref<RuneBag> runeListUI;
    Ref<SceneObject> slots;  // its first child is the model of a slot
    int _maxSellSlots = 0;
    Ref<Label> quantityLb;
    Ref<Button> _autoSelectButton;
    Sound s_sell;

    static void Describe(Type<RuneSellRunesContent>& t);
    void OnEnable() override;
    void OnDisable() override;
    // With `data` on the counter, when there is one.
    void SetData(RuneId data, RuneCallback callback, int heroId) override;
    // Lays it on the counter or takes it back. A worn one is taken off first, if the player agrees.
    void OnClickItem(RuneId rune, Action onChanged);
    bool Holds(RuneId rune) const { return rune != NO_RUNE && CounterSlotOf(rune) >= 0; }
    std::vector<RuneId> GetRunesSelect() const;
    // The weakest runes that no set wears fill the free slots.
    void OnClickAutoSelectButtonClick();
    void OnClickBtnSell();
    void OnClickBtnExit() { Report(RuneReport::Exit, data); }

  private:
    int CounterSlotOf(RuneId rune) const;
    int GetSlotEmptyIndex() const { return CounterSlotOf(NO_RUNE); }
    bool CheckFullSlot() const { return GetSlotEmptyIndex() < 0; }
    void HandleOnClickSellItem(RuneId rune, int index);
    int Quantity() const;
    void UpdateRewardUI();
    // Those that are not on the counter yet, the weakest first.
    std::vector<const RuneItem*> RunesToSell() const;
    bool CanAutoSelect() const;
    void SellRune();

    std::vector<Ref<RuneSellItemUI>> ItemsUI;
};
