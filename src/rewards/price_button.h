// A button that takes something which the player has in the game. It is grey while he cannot pay that, and a
// touch still tells him what he lacks (Money::RequirePrice):
//
//     PriceButton::Show(*label, price);
//     PriceButton::Pay(price, name, {this, &Shelf::Sell});  // when it is touched
//
// What asks a question of its own, however little it costs, begins with Money::RequirePrice instead.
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
    // Goes on when the player can pay, and asks first when it takes many rubies: they are what he saves up,
    // or buys for money. `name` is what he gets for them.
    static void Pay(const BaseItem& price, std::string name, Action sell, std::string_view source = {});
    void Frame() override;

  private:
    static constexpr int kManyRubies = 100;
    std::vector<BaseItem> prices;
};
