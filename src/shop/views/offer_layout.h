// The layout of an offer in a slot: its first gift, how often it was bought, and what it costs, or when it is
// free again. A touch on its price is the slot's.
#pragma once
#include "shop/views/item_layouts.h"

class StateReceiveButtonUI;

class ItemViewShopItemUI : public IItemView {
  public:
    Ref<ItemViewUI> giftItemViewUI;
    Ref<PriceLayout> spentItemUI;
    Ref<CaptionLayout> oneTextItemUI;
    Ref<TimeLayout> timeRemainItemUI;
    Ref<Image> imgBg;
    Ref<Label> limitedLb;
    Ref<StateReceiveButtonUI> buyButtonUI;

    static void Describe(Type<ItemViewShopItemUI>& t);
    // An ItemViewShopItemData whose row is a bundle.
    void SetData(const Data& data, bool showQuantity, bool canShowInfo, const std::string& key) override;

  private:
    std::optional<Color> colorInit;
};
