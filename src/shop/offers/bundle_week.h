// The card of a daily, weekly or monthly bundle: for a video or from the store, a few times in each period.
#pragma once
#include "shop/screen/shop_item.h"

class StateReceiveButtonUI;
struct BundleCounts;

class BundleWeekItemUI final : public ShopItemUI {
  public:
    Ref<Label> lbLimit;  // in a frame of its own, like the bonus
    Ref<SceneObject> soldOut, freeGo;
    Ref<StateReceiveButtonUI> uiButton;
    BundleCounts* counts = nullptr;  // from its screen, before its row
    static void Describe(Type<BundleWeekItemUI>& t);

    void OnClickBtnBuy() override;
    // A bundle from the store is counted and shown by its purchase: `canAddData` is for the free ones.
    void ReceiveGift(bool canAddData, const std::vector<GiftItem>& gifts, const ShopItemData& item);

  private:
    void Show() override;
    bool IsSoldOut(const ShopItemData& row) const;
    void Claim(const ShopItemData& row);
};
