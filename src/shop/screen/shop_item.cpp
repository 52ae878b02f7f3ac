/*
 * Holds what the shop's cards share: keeping a row, writing its name, points and price, and asking
 * for a reload. SetData stores the row and ReloadData calls the card's own Show, which in turn
 * calls ShowOffer and ShowPrice. ShowOffer switches the points on and ShowPrice may switch them
 * off again, so the price comes last. Cards don't know their page; they post an event with its
 * number instead.
 */
#include "shop/screen/shop_item.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/reward_item_ui.h"
#include "rewards/price_button.h"

REGISTER_COMPONENT(VipBonusUI);
REGISTER_COMPONENT(ShopItemUI);

void VipBonusUI::Describe(Type<VipBonusUI>& t) {
    t.Base<Component>();
    t.Field("bonusLb", &VipBonusUI::bonusLb);
}

void VipBonusUI::SetData(float number) { SetData(Wording::Number(number)); }

void ShowValueBadge(Label& percent, const ShopItemData& row) {
    // Without a price or with no higher earlier one there is no gain to show. The text is still
    // written: a multiplier of 2.5 gives 250.
    percent.Object().Parent()->SetActive(row.price > 0 && row.pricePrevious > row.price);
    percent.SetText(Wording::Percent(std::lround(100 * row.GetMultiplier())));
}

void ShopItemUI::Describe(Type<ShopItemUI>& t) {
    t.Base<Component>();
    t.Field("buttonUI", &ShopItemUI::buttonUI);
    t.Field("lbName", &ShopItemUI::lbName);
    t.Field("lbPrice", &ShopItemUI::lbPrice);
    t.Field("lbPercent", &ShopItemUI::lbPercent);
    t.Field("lbOfferPrice", &ShopItemUI::lbOfferPrice);
    t.Field("img", &ShopItemUI::img);
    t.Field("bonusVipPoint", &ShopItemUI::bonusVipPoint);
    // The method is virtual, so this one entry reaches the click of whichever card it is.
    t.Action("OnClickBtnBuy", &ShopItemUI::OnClickBtnBuy);
}

void ShopItemUI::SetData(const ShopItemData* row) {
    // Only the pointer is kept, so the row must outlive the card.
    data = row;
    ReloadData();
}

void ShopItemUI::ReloadData() {
    // Show is not called without a row, which is why the cards read data there without checking
    // it.
    if (data) Show();
}

void ShopItemUI::SetLogData(std::string category, std::string name, int id) {
    if (!buttonUI) return;
    buttonUI->logCategory = std::move(category);
    buttonUI->logName = std::move(name);
    buttonUI->logId = id;
}

void ShopItemUI::ShowOffer(std::string title, std::string_view picture, const std::string& clickPrefix) {
    SetLogData(std::string(AnalyticsConstants::shop), clickPrefix + std::to_string(data->id), data->id);
    if (lbName) lbName->SetText(std::move(title));
    if (img) img->sprite = Sprite::Find(picture);
    if (!bonusVipPoint) return;
    bonusVipPoint->SetActive(data->vipPoint > 0);
    bonusVipPoint->SetData(data->vipPoint);
}

void ShopItemUI::ShowPrice(std::string text, bool isOwned) {
    if (lbOfferPrice) {
        lbOfferPrice->Object().SetActive(!isOwned);
        // Moves the price to its own label and leaves "view" in text for the button below. Without
        // that label the price itself goes on the button.
        lbOfferPrice->SetText(std::exchange(text, LocalizeUtils::GetText("button/view")));
    }
    lbPrice->SetText(isOwned ? LocalizeUtils::GetText(LocalizeKey::OWNED) : std::move(text));
    if (buttonUI) buttonUI->Get<Button>()->isInteractable = !isOwned;
    if (!isOwned) return;
    // An owned offer brings no more points and no gain, so both marks go, whatever was shown
    // before.
    if (bonusVipPoint) bonusVipPoint->SetActive(false);
    if (lbPercent) lbPercent->Object().Parent()->SetActive(false);
}

void ShopItemUI::ShowPrice(const BaseItem& price, bool isOwned) {
    ShowPrice(PriceText(price), isOwned);
    PriceButton::Show(lbPrice->Object(), price);
}

void ShopItemUI::PostReload(int page) { PostEvent(this, EventID::ReloadShop, page); }

void ShopItemUI::OpenOffer(std::string_view scene, Data offer, SubTabSpecial page) {
    // The page is captured by value, as the popup closes long after this call has returned.
    SSSceneManager::Instance().PopUp(
        scene, std::move(offer), {},
        {this, "OpenOffer", [this, page](SSController&) { RequestReload(page); }});
}
