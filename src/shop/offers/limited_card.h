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

  protected:
    // How often the player has taken it.
    virtual int Count() const = 0;
    virtual bool IsSoldOut() const;
    void Show() override;

  private:
    // 0 for none.
    int Limit() const;
};
