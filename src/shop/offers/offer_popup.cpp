/*
 * Sells offers in two kinds of popup, each steered by a set of rules that its subclass hands to
 * the constructor. On opening, the popup asks the rules for a row and lets an OfferSheet draw it;
 * with nothing to sell it closes. The buy button goes through RequireChoices to ShopService, whose
 * answer comes back to OnBought. A purchase reported through LatePurchases closes the single
 * popup, or makes the tabbed one go through its tabs again.
 */
#include "shop/offers/offer_popup.h"

#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/tab_bar.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

// ---- one row ----

void OfferPopup::Describe(Type<OfferPopup>& t) {
    t.Base<SSController>();
    t.Action("OnClickBtnBuy", &OfferPopup::OnClickBtnBuy);
    t.Action("SetNotAgainToday", &OfferPopup::SetNotAgainToday);
}

void OfferPopup::OnWake() { LatePurchases::Follow(this, &OfferPopup::CloseIfBought); }

void OfferPopup::OnSet(const Data&) {
    try {
        // The return is reached just when LoadUi has run to its end. A missing row and an
        // exception both fall through to Close, so a half-filled sheet does not stay on the
        // screen.
        if (const ShopItemData* row = rules.row()) return LoadUi(*row);
    } catch (const std::exception& failure) {
        Log::Error(std::string(rules.logPrefix) + failure.what());
    }
    Close();
}

void OfferPopup::LoadUi(const ShopItemData& shown) {
    OfferSheet& sheet = *Get<OfferSheet>();
    sheet.Show(shown, rules.worth);
    sheet.ShowTime(rules.secondsLeft ? rules.secondsLeft() : std::nullopt);
    const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&shown);
    const bool isOwned = bundle && HasAllOf(bundle->GiftsToShow());
    sheet.ShowOwned(isOwned);
    if (!rules.snooze) return;
    sheet.notAgainToday->Object().SetActive(!isOwned);
    // The switch reads the other way round from the record: on means that the offer may not show
    // today.
    sheet.notAgainToday->SetOn(!(BaseUser::Instance().ShopData.*rules.snooze).MayShowToday(), false);
}

void OfferPopup::SetNotAgainToday(bool isOn) {
    ShopData& shop = BaseUser::Instance().ShopData;
    OfferSnooze& snooze = shop.*rules.snooze;
    // Equal values mean that the switch and the record disagree, so there is something to change.
    // Switched on while the offer is hidden already, true meets false and nothing is saved.
    if (isOn != snooze.MayShowToday()) return;
    isOn ? snooze.HideForToday() : snooze.StopHiding();
    shop.QueueSave();
}

bool OfferPopup::WasBought(const ShopItemData& row) const {
    const ShopData& shop = BaseUser::Instance().ShopData;
    return rules.purchased ? shop.*rules.purchased : shop.CheckItemPurchased(row.productID);
}

void OfferPopup::CloseIfBought() {
    const ShopItemData* row = rules.row();
    if (IsActive() && row && WasBought(*row)) Close();
}

void OfferPopup::OnClickBtnBuy() {
    const ShopItemData* row = rules.row();
    if (!row) return;
    if (WasBought(*row)) {
        if (rules.purchased) Close(true);
        return Popups::ShowNotifyError();
    }
    if (OfferSheet::RequireChoices(*row)) ShopService::Buy(*row, {this, &OfferPopup::OnBought});
}

void OfferPopup::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    // The popup does not close here: LeaveSoldOffer goes to the gift popup as its callback and
    // does it from there.
    Popups::ShowGiftPopup(gifts, {}, {this, &OfferPopup::LeaveSoldOffer});
    PostEvent(this, EventID::ReloadBadgeWorldMap);
    if (rules.report) rules.report();
}

void OfferPopup::LeaveSoldOffer() { Close(); }

// ---- a row for each tab ----

void TabbedOfferPopup::Describe(Type<TabbedOfferPopup>& t) {
    t.Base<SSController>();
    t.Field("tabBar", &TabbedOfferPopup::tabBar);
    t.Action("OnTabBarChanged", &TabbedOfferPopup::OnTabBarChanged);
    t.Action("OnClickBtnBuy", &TabbedOfferPopup::OnClickBtnBuy);
}

const SaleBundleItemData* TabbedOfferPopup::RowAt(int tab) const {
    return tab < 0 ? nullptr : BaseData::Instance().GetTableRow<SaleBundleItemData>(rules.table, tab);
}

void TabbedOfferPopup::OnWake() { LatePurchases::Follow(this, &TabbedOfferPopup::ShowAnew); }

void TabbedOfferPopup::OnSet(const Data& data) {
    tabId = data.IsEmpty() ? -1 : data.Get<int>();
    ShowOpenTabs();
}

void TabbedOfferPopup::ShowOpenTabs() {
    // A closed tab is forgotten before the loop, so that the loop can take the first open one
    // instead. Asked for 2 with 1 and 3 open, tabId goes to -1, then to 1, and stays there when 3
    // comes.
    if (tabId >= 0 && !rules.isOpen(tabId)) tabId = -1;
    auto look = [this](TabBarTab& tab) {
        if (!rules.isOpen(tab.index)) return tabBar->AddTabHide(tab.index);
        tabBar->RemoveTabHide(tab.index);
        tab.Object().ForEach<Label>(
            [&](Label& word) { word.SetText(ValueText(*RowAt(tab.index), rules.worth)); }, true);
        if (tabId < 0) tabId = tab.index;
    };
    tabBar->Object().ForEach<TabBarTab>(look, true);
    PostEvent(this, EventID::ReloadBadgeWorldMap);
    tabId < 0 ? Close() : tabBar->SetSelected(tabId);
}

void TabbedOfferPopup::ShowAnew() {
    if (IsActive()) ShowOpenTabs();
}

void TabbedOfferPopup::ShowOfferOf(int tab) {
    // Kept so that the buy button sells the row that is on the sheet.
    tabId = tab;
    OfferSheet& sheet = *Get<OfferSheet>();
    const SaleBundleItemData* row = RowAt(tab);
    row ? sheet.Show(*row, rules.worth) : sheet.ShowGifts(nullptr);
    sheet.ShowTime(row ? std::optional(rules.secondsLeft(tab)) : std::nullopt);
}

void TabbedOfferPopup::OnClickBtnBuy() {
    const SaleBundleItemData* row = RowAt(tabId);
    if (!row) return;
    if (BaseUser::Instance().ShopData.CheckItemPurchased(row->productID)) return Popups::ShowNotifyError();
    if (OfferSheet::RequireChoices(*row)) ShopService::Buy(*row, {this, &TabbedOfferPopup::OnBought});
}

void TabbedOfferPopup::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    // With the sold tab forgotten, the first open one takes its place; with none left the popup
    // closes. The gifts are shown after that.
    LeaveSoldOffer();
    Popups::ShowGiftPopup(gifts);
}

void TabbedOfferPopup::LeaveSoldOffer() {
    tabId = -1;
    ShowOpenTabs();
}
