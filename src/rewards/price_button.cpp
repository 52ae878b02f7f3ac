/*
 * Keeps a button grey while the player cannot pay its prices, and checks his money once more when
 * it is touched. Show stores the prices in a component on the button, and Frame compares them with
 * his money anew. Pay works without that component, from the price it is given.
 */
#include "rewards/price_button.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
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

void PriceButton::Pay(const BaseItem& price, std::string name, Action sell, std::string_view source) {
    if (!BaseUser::Instance().MoneyData.RequirePrice(price, {}, source)) return;
    // The sign is dropped before comparing: 99 rubies sell at once, while 100 or -100 ask first.
    if (price.type != ItemType::Ruby || std::abs(price.quantity) < kManyRubies) return sell();
    QuestionData question;
    question.title = std::move(name);
    question.details =
        LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_ITEM) + "\n" + Popups::PriceLine(price);
    question.kind = QuestionKind::Spends;
    question.callback = {nullptr, "pay", [price, sell](bool isSure) {
                             // His money may have changed while the question stood open, so it is
                             // checked again before selling.
                             if (isSure && BaseUser::Instance().MoneyData.RequirePrice(price)) sell();
                         }};
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP, std::move(question));
}

void PriceButton::Frame() {
    const Money& money = BaseUser::Instance().MoneyData;
    // An empty list passes all_of, so a button without prices is never too dear.
    Get<ButtonLook>()->isTooDear =
        !std::ranges::all_of(prices, [&](const BaseItem& price) { return money.CanPay(price); });
}
