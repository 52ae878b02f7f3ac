// One gift of an offer, with its number or its name.
#pragma once
#include "shop/screen/shop_item.h"

class ItemViewUI;

class SaleBundleGiftItemUI final : public ShopItemUI {
  public:
    Ref<Label> lbQuantity;  // optional
    Ref<ItemViewUI> view;
    static void Describe(Type<SaleBundleGiftItemUI>& t);

    void SetSalebundleData(const GiftItem& gift);
    // Under `key` the player's choice is kept.
    void SetSalebundleDataPromotion(const GiftItem& gift, bool canShowPopupInfo, const std::string& key);

  private:
    void Show() override;
    void Write(std::string name, std::string quantity);
};
