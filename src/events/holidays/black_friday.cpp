/*
 * Shows the Black Friday bundles as cards and lets two of the rows stand for plans that are sold
 * on another screen. PlanOfSale tells the two kinds apart, and both the cards and PlanOnOffer rely
 * on it. A bundle follows the usual path of EventBundleCard, while a plan's card leads to the
 * plans' screen and reloads when that closes. PlanOnOffer works the other way round: for a plan it
 * finds the row that replaces it while the event is open.
 */
#include "events/holidays/black_friday.h"

#include "data/event_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_service.h"
#include "events/holidays/event_bundle_card.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "shop/offers/plans.h"
#include "shop/offers/state_button.h"
#include "shop/store/shop_service.h"

// The plan that the row stands for; none for a bundle.
static std::optional<int> PlanOfSale(const ShopItemData& row) {
    // The numbers are plan ids: PlanOnOffer compares them with `plan.id`, and Buy hands them to
    // the plans' screen. As 0 is a real plan, test the result with has_value and not by its
    // number.
    if (row.type == ItemType::BlackFridayInvestNormal) return 0;
    if (row.type == ItemType::BlackFridayInvestPremium) return 1;
    return std::nullopt;
}

// The result refers either to a row of the settings or to the argument itself, so a caller must
// not pass a temporary and keep what comes back.
const ShopItemData& PlanOnOffer(const ShopItemData& plan) {
    // A bundle's empty optional equals no id, so only plan rows can match: plan 1 finds the
    // BlackFridayInvestPremium row. With no match, or with the event closed, the plan comes back
    // unchanged.
    if (EventService::Instance().IsEventOpen(EventType::BlackFriday, false))
        for (const ShopItemData& row : Settings<EventSettings>().blackFridayBundle)
            if (PlanOfSale(row) == plan.id) return row;
    return plan;
}

// Each override first asks IsGoTo: bundles are left to the base card, and plans get their own
// button, price and way to buy.
class UIBlackFridayItem final : public EventBundleCard {
  public:
    Ref<SceneObject> planGo;  // what a plan shows in place of gifts

    static void Describe(Type<UIBlackFridayItem>& t) {
        t.Base<EventBundleCard>();
        t.Field("planGo", &UIBlackFridayItem::planGo);
    }

  private:
    void Buy() override {
        if (!IsGoTo()) return EventBundleCard::Buy();
        // The plan can be read without a test because IsGoTo has just held. The callback reloads
        // the card when the screen closes, so a plan bought there shows as owned here.
        SSSceneManager::Instance().PopUp(SceneNameConstants::PLANS, *PlanOfSale(*data), {},
                                         {this, "plans", [this](SSController&) { ReloadData(); }});
    }

    EventType Event() const override { return EventType::BlackFriday; }
    bool IsGoTo() const { return PlanOfSale(*data).has_value(); }
    // A plan never counts as sold out here, so a touch on it still reaches Buy and opens the
    // plans' screen, even when it is already owned.
    bool IsSoldOut() const override { return !IsGoTo() && EventBundleCard::IsSoldOut(); }
    int Count() const override {
        return BaseUser::Instance().EventData.blackFridayEventData.BundlesBought.GetNumberPurchased(data->id);
    }

    void Show() override {
        // Runs first, because the lines below replace or hide parts of what the base has filled
        // in.
        EventBundleCard::Show();
        lbName->SetText(LocalizeUtils::GetText("event/black_friday_pack_" + std::to_string(data->id)));
        img->sprite = Sprite::Find("Events/black_friday_" + std::to_string(data->id));
        lbPercent->SetText("-" + Wording::Percent(data->bonus));
        planGo->SetActive(IsGoTo());
        lbOfferPrice->Object().SetActive(IsGoTo());
        if (IsGoTo()) lbLimit->Object().Parent()->SetActive(false);  // the plans' own page says what is left
    }

    void ShowButton() override {
        if (!IsGoTo()) return EventBundleCard::ShowButton();
        // The button itself says where it leads, so the price, or the word that the plan is owned,
        // goes to the separate price label.
        uiButton->SetData(true, false, LocalizeUtils::GetText(LocalizeKey::go_to));
        lbOfferPrice->SetText(IsPlanRunning(*PlanOfSale(*data)) ? LocalizeUtils::GetText(LocalizeKey::OWNED)
                                                                : IAPManager::Instance().GetPrice(*data));
    }
};
REGISTER_COMPONENT(UIBlackFridayItem);

class BlackFridayScene final : public SSController {
  public:
    Ref<SceneObject> uiItems;  // its first child is the model

    static void Describe(Type<BlackFridayScene>& t) {
        t.Base<SSController>();
        t.Field("uiItems", &BlackFridayScene::uiItems);
        t.Action("OnClickExit", &BlackFridayScene::OnClickExit);
    }

    void OnSet(const Data&) override { LoadData(); }

  private:
    void OnClickExit() { Close(); }
    void LoadData() {
        // Runs with each OnSet, so every opening adds one to the count.
        BaseUser::Instance().AnalyticData.AddNumberOpen(
            std::string(PlayerPrefsConstants::event_black_friday_first_open));
        Fill<UIBlackFridayItem>(*uiItems, Settings<EventSettings>().blackFridayBundle,
                                [](UIBlackFridayItem& card, const ShopItemData& row) { card.SetData(&row); });
    }
};
REGISTER_COMPONENT(BlackFridayScene);
