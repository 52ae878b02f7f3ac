// A button that takes something which the player has in the game. It is grey while he cannot pay that, and a
// touch still tells him what he lacks (Money::RequirePrice):
//
//     PriceButton::Show(*label, price);
//     if (!BaseUser::Instance().MoneyData.RequirePrice(price)) return;  // before anything is asked
#pragma once
#include <vector>

#include "data/item.h"
#include "framework/widgets/buttons.h"

class PriceButton final : public Component {
  public:
    static void Describe(Type<PriceButton>& t) { t.Base<Component>(); }
    // On the button that this object is, or that it lies on. Without prices it is free again.
    static void Show(const SceneObject& part, std::vector<BaseItem> prices);
    static void Show(const SceneObject& part, const BaseItem& price) { Show(part, std::vector{price}); }
    void Frame() override;

  private:
    std::vector<BaseItem> prices;
};
