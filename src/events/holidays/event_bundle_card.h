// The card of a bundle that a season or Black Friday sells while it lasts: what is in it, and its price.
#pragma once
#include "data/event_type.h"
#include "shop/offers/limited_card.h"

class EventBundleCard : public LimitedBundleCard {
  public:
    Ref<SceneObject> items;  // its first child is the model
    static void Describe(Type<EventBundleCard>& t);

    void OnWake() override;
    void OnClickBtnBuy() final;

  protected:
    virtual EventType Event() const = 0;
    void Show() override;
    virtual void ShowButton();
    // What a touch does while it is on sale.
    virtual void Buy();
};
