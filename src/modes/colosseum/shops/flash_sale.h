// The colosseum's flash sale: bundles that passed stages have opened, each for a while and for one purchase.
// The lobby opens them; this popup sells them.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"

class ItemFlashSaleBundle;
class SaleBundle;

// What the bundle of that number, from 1, gives; nothing beyond the last.
std::vector<GiftItem> GetRewardFlashSaleModeColosseum(int number);

class FlashSaleColosseumModeScene final : public SSController {
  public:
    static inline Action EventClosePopup;

    Ref<SceneObject> _parentListBundle;  // its first child is the model of a bundle
    Ref<ScrollView> _scrollRect;
    Ref<SaleBundle> sheet;  // shows and sells the chosen one

    static void Describe(Type<FlashSaleColosseumModeScene>& t);
    void OnSet(const Data&) override;
    void OnShow() override;
    void OnHide() override { EventClosePopup(); }

    void SelectOffer(int index);
    // One has been bought, or its time is over. When none is left the popup closes.
    void SelectOfferOnSale();

  private:
    void ShowOpenBundles();
    // Of those that can still be bought; -1 for none.
    int LastOfferOnSale();
    void ScrollToCenter(const SceneObject& target);

    std::vector<Ref<ItemFlashSaleBundle>> _listBundle;
    int CurrentIndex = -1;
};
