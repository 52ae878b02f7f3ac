/*
 * Fills the layout of one offer from its bundle row and the player's state. A countdown, a
 * caption, a price in game goods and a store button are each switched on or off by the row at
 * every fill, so that a reused layout keeps none from the offer before. Data of another kind
 * leaves the layout as it was.
 */
#include "shop/views/offer_layout.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "shop/offers/state_button.h"
#include "shop/store/iap_manager.h"

REGISTER_COMPONENT(ItemViewShopItemUI);

void ItemViewShopItemUI::Describe(Type<ItemViewShopItemUI>& t) {
    t.Base<IItemView>();
    t.Field("giftItemViewUI", &ItemViewShopItemUI::giftItemViewUI);
    t.Field("spentItemUI", &ItemViewShopItemUI::spentItemUI);
    t.Field("oneTextItemUI", &ItemViewShopItemUI::oneTextItemUI);
    t.Field("timeRemainItemUI", &ItemViewShopItemUI::timeRemainItemUI);
    t.Field("imgBg", &ItemViewShopItemUI::imgBg);
    t.Field("limitedLb", &ItemViewShopItemUI::limitedLb);
    t.Field("buyButtonUI", &ItemViewShopItemUI::buyButtonUI);
}

void ItemViewShopItemUI::SetData(const Data& data, bool, bool, const std::string&) {
    if (!data.Is<ItemViewShopItemData>()) return;
    const auto offer = data.Get<ItemViewShopItemData>();
    const auto* row = dynamic_cast<const SaleBundleItemData*>(offer.shopItemData);
    if (!row) return;

    // Never below zero: a limit of 3 with 5 bought shows 0.
    limitedLb->SetText(LocalizeUtils::GetFormattedText(
        LocalizeKey::LIMIT_FORMAT_NAME, {std::max(row->limitTotalNumber - offer.numberBuyCurrent, 0)}));
    giftItemViewUI->SetData(row->GetRawOneGiftItemData());

    // A free offer is either waiting, with at least 1 left on its timer, or can be claimed, or was
    // received. Waiting hides the caption in favour of the countdown.
    const bool waits = row->CostsNothing() && offer.timeRemainReceiveFree >= 1;
    const bool isTaken = waits || (row->CostsNothing() && offer.IsReceived);
    // Remembered at the first fill, before the line below can overwrite it; later the image may
    // already carry the colour of a taken offer.
    if (!colorInit) colorInit = imgBg->color;
    imgBg->color = isTaken ? offer.colorWhenNotReceive : *colorInit;
    Object().GetInParents<Button>()->isInteractable = !isTaken;

    auto show = [](IItemView& view, bool isShown, const Data& what) {
        view.Object().SetActive(isShown);
        if (isShown) view.SetData(what, true, false, "");
    };
    show(*timeRemainItemUI, waits, offer.timeRemainReceiveFree);
    show(*oneTextItemUI, row->CostsNothing() && !waits,
         LocalizeUtils::GetText(offer.IsReceived ? LocalizeKey::FreeName : LocalizeKey::CLAIM));
    show(*spentItemUI, row->HasPriceInGame(true), row->PriceInGame());
    buyButtonUI->SetActive(row->IsInStore());
    if (!row->IsInStore()) return;
    buyButtonUI->Get<Button>()->SetEnabled(false);
    buyButtonUI->SetData(offer.CanBuy, offer.IsReceived);
    buyButtonUI->SetName(offer.CanBuy ? IAPManager::Instance().GetPrice(*row) : offer.NameButtonCanNotBuy);
}
