// The card of a bundle that can be had only so often: its bonus, its points, and how many are left.
#pragma once
#include "shop/screen/shop_item.h"

class StateReceiveButtonUI;

class LimitedBundleCard : public ShopItemUI {
  public:
    Ref<Label> lbLimit;  // in a frame of its own, like the bonus
    Ref<SceneObject> soldOut;
    Ref<StateReceiveButtonUI> uiButton;
    static void Describe(Type<LimitedBundleCard>& t);
    // How often it can be had; 0 for as often as he likes.
    static int LimitOf(const ShopItemData& row);

  protected:
    // How often the player has taken it.
    virtual int Count() const = 0;
    virtual bool IsSoldOut() const;
    void Show() override;

  private:
    int Limit() const { return LimitOf(*data); }
};
