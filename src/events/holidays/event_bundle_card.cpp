/*
 * Fills the card of an event's bundle and takes it through a purchase. OnClickBtnBuy checks that
 * the bundle is left and the event is on, then calls the virtual Buy, which here goes to the
 * store. Show calls the virtual ShowButton, so derived cards can change the button alone. When a
 * purchase succeeds, the gifts are shown and the card reloads.
 */
#include "events/holidays/event_bundle_card.h"

#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "framework/popups/popups.h"
#include "rewards/item_view.h"
#include "rewards/sale_goods.h"
#include "shop/offers/state_button.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

void EventBundleCard::Describe(Type<EventBundleCard>& t) {
    t.Base<LimitedBundleCard>();
    t.Field("items", &EventBundleCard::items);
}

void EventBundleCard::OnWake() { LatePurchases::Follow<ShopItemUI>(this, &ShopItemUI::ReloadData); }

void EventBundleCard::Show() {
    Object().name = "bundle_" + std::to_string(data->id);
    ShowButton();
    Fill<ItemViewUI>(*items, data->gifts, [&](ItemViewUI& slot, const GiftItem& gift, int place) {
        slot.SetData(gift, {}, true, true, DataUtils::GetKeySelected(*data, place));
    });
    LimitedBundleCard::Show();
}

void EventBundleCard::ShowButton() {
    // With `false` the question is whether the bundle is still of use to the player; Buy asks with
    // `true`, which also fails while a choice is missing.
    const bool isOwned = !DataUtils::IsBundleStillWanted(*data, false);
    uiButton->SetData(
        !isOwned, false,
        isOwned ? LocalizeUtils::GetText(LocalizeKey::OWNED) : IAPManager::Instance().GetPrice(*data));
}

void EventBundleCard::OnClickBtnBuy() {
    // Sold out ends the touch before the event is asked about. Overrides of Buy can count on both
    // checks having passed.
    if (!IsSoldOut() && EventService::RequireEventOn(Event())) Buy();
}

// The purchase counts itself.
void EventBundleCard::Buy() {
    // Stops before the store is called, so nobody pays with a choice still open.
    if (!DataUtils::IsBundleStillWanted(*data, true))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
    auto hear = [this](bool isBought, const std::vector<GiftItem>& gifts) {
        if (!isBought) return;
        Popups::ShowGiftPopup(gifts);
        ReloadData();
    };
    // Must come before the store call, whose answer arrives later: the choices are kept as they
    // were at the moment of buying.
    SaleGoods::SetAsideChoices(SaleGoods::KeysOfListed(*data));
    ShopService::Buy(*data, {this, "bought", hear});
}
