// What an offer contains (templates/Offers/OfferGift.xml), whoever sells it.
#pragma once
#include "shop/screen/shop_item.h"

class ItemViewUI;
class ScrollView;

class SaleBundleGiftItemUI final : public ShopItemUI {
  public:
    Ref<Label> lbQuantity;  // else the number stands on the thing
    Ref<ItemViewUI> view;
    static void Describe(Type<SaleBundleGiftItemUI>& t);

    void SetSaleBundleData(const GiftItem& gift);
    // What is shown in its place by somebody else has its name from here.
    void ShowName(const GiftItem& gift);
    // Under `key` the player's choice is kept.
    void ShowGiftToChoose(const GiftItem& gift, bool canShowPopupInfo, const std::string& key);

  private:
    void Show() override;
    void Write(const BaseItem& item, std::string name);
};

// In threes in the middle of their window, or in fours and fives when there are many. Two rows fit in most
// offers; of more, the next looks out below.
void ArrangeGifts(ScrollView& window);
