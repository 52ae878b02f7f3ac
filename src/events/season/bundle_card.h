// The card of a bundle that a season or Black Friday sells: what is in it, its price, and how many are left.
#pragma once
#include "data/event_type.h"
#include "shop/screen/shop_item.h"

class StateReceiveButtonUI;

class EventBundleCard : public ShopItemUI {
  public:
    Ref<Label> lbLimit;      // in a frame of its own, like the bonus
    Ref<SceneObject> items;  // its first child is the model
    Ref<SceneObject> soldOut;
    Ref<StateReceiveButtonUI> uiButton;
    static void Describe(Type<EventBundleCard>& t);

    void OnClickBtnBuy() final;

  protected:
    virtual EventType Event() const = 0;
    // How often the player has taken it.
    virtual int Count() const = 0;
    virtual bool IsSoldOut() const;
    void Show() override;
    virtual void ShowButton();
    // What a touch does while it is on sale.
    virtual void Buy();
    void ReceiveGift(const std::vector<GiftItem>& gifts);

  private:
    // 0 for none.
    int Limit() const;
};
