// The slots in which events show their rewards (templates UI/ItemView/ItemView_15, _16, _17 and
// ItemViewSelect). They look like every other thing in the game, in whatever size they are given. A choice is
// kept under the key that SaleGoods::Slots names, where the purchase finds it.
#pragma once
#include "data/item.h"
#include "data/records/runes.h"
#include "engine/scene/object.h"

class Data;
class ItemViewUI;

class RewardSlotView : public Component {
  public:
    Ref<ItemViewUI> view;
    static void Describe(Type<RewardSlotView>& t);
    // To its own size, or to the cell of the grid that it stands in.
    void ScaleItem();

  protected:
    void Show(const Data& item, bool canShowInfo);
};

// A reward of a table.
class RewardView final : public RewardSlotView {
  public:
    static void Describe(Type<RewardView>& t) { t.Base<RewardSlotView>(); }
    void SetData(const BaseItemData& item);
    // What it gives; runes and pieces of any hero are drawn anew.
    std::vector<GiftItem> DrawReward() const;

  private:
    BaseItem reward;
};

// What the player has chosen for a reward of that type.
class ChosenItemView final : public RewardSlotView {
  public:
    static void Describe(Type<ChosenItemView>& t) { t.Base<RewardSlotView>(); }
    void SetData(GiftItem item, SpecialItemType specialItemType, bool isShowInfo);
};

// A reward that he may have to choose, and then his choice in its place.
class ChoiceSlotView : public RewardSlotView {
  public:
    Ref<ChosenItemView> _itemSelected;
    Ref<SceneObject> chooseGo, changeGo;
    bool isSelected = false;                 // nothing is left to choose
    GiftItem baseItem;                       // his choice, or else the reward as it was given
    Signal<> changed{SignalOption::Unique};  // he has chosen, or has to choose again
    static void Describe(Type<ChoiceSlotView>& t);

    // A hero or a look that he has by now is no choice any more.
    void DropOwnedChoice();
    void OnEnable() override { DropOwnedChoice(); }
    void ForgetChoice();
    void SetChoice(const GiftItem& choice);
    void Bind(const BaseItem& item, const std::string& key);
    // What is not his to choose any more, or never was. A touch tells what it is.
    void ShowSettled(const GiftItem& gift, SpecialItemType type);

  protected:
    virtual void OpenPicker() = 0;
    SpecialItemType SpecialType() const { return static_cast<SpecialItemType>(_data.id); }
    BaseItem _data;
    std::string _key;

  private:
    void ShowTakenChoice(const GiftItem& choice);
    void ShowChoice(bool isChosen);
};

// For a hero, or a rune of any kind but the two newest.
class HeroOrRuneChoiceView final : public ChoiceSlotView {
  public:
    static void Describe(Type<HeroOrRuneChoiceView>& t) { t.Base<ChoiceSlotView>(); }
    void SetData(const BaseItem& item, const std::string& key) { Bind(item, key); }

  private:
    void OpenPicker() override;
};

// For whatever can be chosen.
class ItemViewSelect final : public ChoiceSlotView {
  public:
    static void Describe(Type<ItemViewSelect>& t) { t.Base<ChoiceSlotView>(); }
    void SetData(const BaseItem& item, const std::string& key);
    // Looks that are not offered; after SetData.
    void SetItemIgnore(std::vector<ItemType> types) { _arrItemTypesIgnore = std::move(types); }
    // The kinds of rune that are offered; none: all. After SetData.
    void SetRunes(std::vector<RuneType> kinds) { runes = std::move(kinds); }

  private:
    void OpenPicker() override;
    std::vector<ItemType> _arrItemTypesIgnore;
    std::vector<RuneType> runes;

  public:
    // ---- nobody calls these at present ----
    std::optional<GiftItem> baseItemSelected() const {
        return isSelected ? std::optional(baseItem) : std::nullopt;
    }
};
