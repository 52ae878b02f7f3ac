// The chosen rune: what it gives, alone and in a set, and what can be done with it. Wearing it and taking it
// off happen here; the rest has panels of its own.
#pragma once
#include "progression/runes/rune_panel.h"

class RewardItemUI;

// Lies over the hero's slots when all are taken: which rune shall make way?
class UIChoiceSlot : public Component {
  public:
    std::vector<Ref<BaseButtonUI>> slots;
    Ref<BaseButtonUI> cancel;
    static void Describe(Type<UIChoiceSlot>& t);
    // The answer is the slot, or -1.
    void Show(const Callback<int>& answer);
};

class RuneMenuContent : public RuneContentUI {
  public:
    static constexpr float TIME_DELAY_AUTO_SCROLL = 3;
    static constexpr size_t RUNE_SET_ACTIVE_COLOR_INDEX = 0, RUNE_SET_INACTIVE_COLOR_INDEX = 1;

    Ref<RuneItemUI> itemUI;
    Ref<Label> nameRuneLb;
    Ref<Label> detailsItem;      // a plain number, or
    Ref<Label> detailsItemLong;  // words that may need to scroll
    Ref<ScrollView> detailsScroller;
    std::vector<Ref<Label>> detailsSetLb;
    std::vector<Color> _runeSetColor;
    std::vector<Ref<Button>> buttons;  // by RuneReport, from Exit in the first place to Unequip
    Ref<SceneObject> unequipOtherSetGo;
    Ref<SceneObject> unlockHeroGo;  // while the hero is not with the player
    Ref<RewardItemUI> unequipPrice;
    Ref<UIChoiceSlot> equipSlotGo;
    Sound s_equip, s_unequip;

    static void Describe(Type<RuneMenuContent>& t);
    void OnWake() override;
    void OnDisable() override { HideEquipSlot(); }
    void SetData(RuneId data, RuneCallback callback, int heroId) override;
    void ShowRuneInfo();
    void HideEquipSlot();
    void OnClickBtn(RuneReport type);
    void GoBack() override;
    // An occupied slot gives its rune back to the bag, for nothing.
    void OnClickSlotEquip(int slotIndex);
    void ShowUnlockHeroPopup();

  private:
    void SetStateBtn();
    Button& ButtonOf(RuneReport type) const;
    void ShowAnimationRuneDetails();
    Routine IEAutoScroll();

    bool CheckCanCompose() const;
    bool CheckCanEnhance() const;
    bool CheckCanSellItem() const { return !CanUnequip(); }
    bool CheckCanEquip() const;
    bool CanUnequip() const;
    bool CanUnequipOtherSet() const;

    void OnClickEquip();
    void EquipItem(int slotIndex);
    void OnClickUnequip();
    void UnequipAllSet();
    // The price, when the bag has room for the rune and the player can pay.
    std::optional<RewardItemData> RequirePriceToTakeOff() const;
};
