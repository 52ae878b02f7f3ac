// The card of a daily, weekly or monthly bundle: for a video or from the store, a few times in each period.
#pragma once
#include "shop/offers/limited_card.h"

struct BundleCounts;

class PeriodBundleCard final : public LimitedBundleCard {
  public:
    Ref<SceneObject> freeGo;
    BundleCounts* counts = nullptr;  // from its screen, before its row
    static void Describe(Type<PeriodBundleCard>& t);

    void OnClickBtnBuy() override;
    // A bundle from the store is counted and shown by its purchase: `canAddData` is for the free ones.
    void ReceiveGift(bool canAddData, const std::vector<GiftItem>& gifts, const ShopItemData& item);

  private:
    void Show() override;
    int Count() const override;
    void Claim(const ShopItemData& row);
};
