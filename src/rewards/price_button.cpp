#include "rewards/price_button.h"

#include "player/base_user.h"

REGISTER_COMPONENT(PriceButton);

void PriceButton::Show(const SceneObject& part, std::vector<BaseItem> prices) {
    SceneObject& button = part.GetInParents<ButtonLook>()->Object();
    auto* own = button.Get<PriceButton>();
    if (!own) own = &button.Add<PriceButton>();
    // The tournament's energy lies in the cloud, which answers when it is asked to take some.
    std::erase_if(prices, [](const BaseItem& price) { return price.type == ItemType::TournamentEnergy; });
    own->prices = std::move(prices);
    own->Frame();
}

void PriceButton::Frame() {
    const Money& money = BaseUser::Instance().MoneyData;
    Get<ButtonLook>()->isTooDear =
        !std::ranges::all_of(prices, [&](const BaseItem& price) { return money.CanPay(price); });
}
