/*
 * Runs one bundle of a sale, from filling its gifts to the purchase. SetData comes first, as it
 * stores the rules and the index that the rest reads. CreateItemViewRewardUI turns the table row
 * into slots and gathers those with a ChoiceSlotView in choices; their changed signal leads to
 * ShowNextChoice. A tap on the button passes the checks, sets the choices aside and goes to
 * ShopService, which answers to OnBought. That redraws the bundle and raises heroesChanged, on
 * which the slots drop choices that no longer stand.
 */
#include "events/sales/sale_bundle.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/scene/scene_file.h"
#include "events/event_service.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "rewards/item_view.h"
#include "rewards/reward_picker.h"
#include "rewards/sale_goods.h"
#include "shop/offers/gift_row.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(SaleBundle);

std::vector<ItemType> SaleRules::SkinsOfEvents() {
    using enum ItemType;
    return {ArrelySkinSwimSuit1, ArrelySkinSwimSuit2, ZanniaSkinSwimSuit, LydiaSkinKimono,
            AzarishSkinNewYear};
}

void SaleBundle::Describe(Type<SaleBundle>& t) {
    t.Base<Component>();
    t.Field("gifts", &SaleBundle::gifts);
    t.Field("_btnBuy", &SaleBundle::_btnBuy);
    t.Field("_textPrice", &SaleBundle::_textPrice);
    t.Field("_textLimit", &SaleBundle::_textLimit);
    t.Field("_textBundleName", &SaleBundle::_textBundleName);
    t.Field("choiceHint", &SaleBundle::choiceHint);
    t.Field("_iconBundle", &SaleBundle::_iconBundle);
    t.Field("vipBonus", &SaleBundle::vipBonus);
    t.Field("bought", &SaleBundle::bought);
    t.Action("OnClickBtnBuy", &SaleBundle::OnClickBtnBuy);
}

void SaleBundle::OnWake() {
    heroesChanged += {this, &SaleBundle::DropOwnedChoices};
    LatePurchases::Follow(this, &SaleBundle::SetStateBtnBuy);
}
// Takes back what OnWake added, so that the signal does not call a bundle that is gone.
void SaleBundle::OnDestroy() { heroesChanged -= {this, &SaleBundle::DropOwnedChoices}; }

void SaleBundle::SetData(const SaleRules& rules, int index) {
    // Only the address is kept, so the rules must outlive the bundle.
    _rules = &rules;
    _index = index;
    if (vipBonus) vipBonus->SetData(Row().vipPoint);
    CreateItemViewRewardUI();
    SetStateBtnBuy();
}

bool SaleBundle::IsWithdrawn() const { return _rules->isWithdrawn && _rules->isWithdrawn(); }
bool SaleBundle::IsStillSold() const { return _rules->purchases(_index) < Limit() && !IsWithdrawn(); }

bool SaleBundle::IsOver() const {
    // A sale tied to an event goes by that event alone. Without one isOver decides, and a sale
    // that has neither does not end.
    if (_rules->event != EventType::NONE) return EventService::IsEventOff(_rules->event);
    return _rules->isOver && _rules->isOver();
}

// The types listed here are shown in a ChoiceSlotView, whether still to be chosen or already
// settled; any other uses the plain view of its place.
static bool IsNormalItem(ItemType type) {
    using enum ItemType;
    return type != CustomItem && type != HeroSelectedSpecial && type != PieceHero && type != SkinHero &&
           type != HeroLevel20;
}

static void ShowSaleSlot(ChoiceSlotView& view, const SaleSlot& slot, const SaleRules& rules, bool isOnSale) {
    using enum ItemType;
    const auto& [item, key] = slot;
    // The id of such an item is itself an ItemType, by which the skin is looked up; one must be
    // found.
    if (item.type == SkinHero)
        return view.ShowSettled(RewardPicker::GetItemDataSkinHero(static_cast<ItemType>(item.id)).value(),
                                SpecialItemType::SelectedSkin);
    if (item.type == HeroLevel20) return view.ShowSettled(item, SpecialItemType::SelectedHeroLevel20);
    view.Bind(item, key);
    // Only this kind of slot has filters. Rules without runes give an empty list, which leaves all
    // kinds on offer.
    if (auto* any = view.Get<ItemViewSelect>()) {
        any->SetItemIgnore(rules.skinsIgnored());
        any->SetRunes(rules.runes ? rules.runes() : std::vector<RuneType>());
    }
    // Once the bundle is no longer sold nothing can be chosen, so a choice kept under the key is
    // shown as settled.
    if (isOnSale) return;
    view.chooseGo->SetActive(false);
    if (const std::optional<GiftItem> taken = BaseUser::Instance().ShopData.GetItemSelected(key))
        view.ShowSettled(*taken, static_cast<SpecialItemType>(item.id));
}

void SaleBundle::ShowGift(SaleBundleGiftItemUI& place, const SaleSlot& slot) {
    const bool isPlain = IsNormalItem(slot.item.type);
    SceneObject& thing = place.view->Object();
    thing.SetActive(isPlain);
    // A place that was filled before may already hold a choice slot, which is then used again.
    auto* choice = place.Object().GetInChildren<ChoiceSlotView>(true);
    if (choice) choice->Object().SetActive(!isPlain);
    if (isPlain) return place.SetSaleBundleData(slot.item);
    if (!choice) {
        choice = FindTemplate(_rules->slot)->Instantiate(place.Object()).Get<ChoiceSlotView>();
        choice->Object().SetLayout(thing.Layout());
    }
    ShowSaleSlot(*choice, slot, *_rules, IsStillSold());
    // Connected after the setup, so a new slot does not call ShowNextChoice for it;
    // CreateItemViewRewardUI does so once at the end.
    choice->changed += {this, &SaleBundle::ShowNextChoice};
    choices.push_back({&place, choice});
}

void SaleBundle::CreateItemViewRewardUI() {
    std::vector<SaleSlot> slots = SaleGoods::Slots(Row());
    // Without a view of their own the VIP points take a place among the gifts.
    if (!vipBonus && Row().vipPoint > 0) slots.push_back({*Row().GetVipPointItem(), ""});
    // ShowGift only adds, so entries of an earlier filling have to go first.
    choices.clear();
    Fill<SaleBundleGiftItemUI>(
        *gifts, slots, [this](SaleBundleGiftItemUI& place, const SaleSlot& slot) { ShowGift(place, slot); });
    if (auto* window = gifts->Parent()->Get<ScrollView>()) ArrangeGifts(*window);
    ShowNextChoice();
}

void SaleBundle::ShowNextChoice() {
    for (const Choice& choice : choices) choice.place->ShowName(choice.slot->baseItem);
    if (!choiceHint) return;
    // The hint names the first open slot: with the first chosen and two more open, it is the
    // second.
    const auto open = std::ranges::find_if(choices, [](const Choice& one) { return !one.slot->isSelected; });
    choiceHint->Object().SetActive(open != choices.end() && IsStillSold());
    if (open != choices.end())
        choiceHint->SetText(LocalizeUtils::GetText(
            LocalizeKey::GetItemNameKey(ItemType::CustomItem, open->slot->baseItem.id)));
}

void SaleBundle::SetStateBtnBuy() {
    // LatePurchases is followed from OnWake on and may call before SetData has given any rules.
    if (!_rules) return;
    const bool isOnSale = IsStillSold();
    _btnBuy->isInteractable = isOnSale;
    _textPrice->SetText(
        isOnSale ? IAPManager::Instance().GetPrice(Row())
                 : LocalizeUtils::GetText(IsWithdrawn() ? LocalizeKey::OWNED : LocalizeKey::SOLD_OUT));
    if (vipBonus) vipBonus->SetActive(isOnSale);
    if (!_textLimit) return;
    _textLimit->Object().SetActive(!IsWithdrawn());
    // A limit of 3 with 1 bought shows 2; more bought than the limit shows 0.
    _textLimit->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::bundle_limit,
                                                        {std::max(Limit() - _rules->purchases(_index), 0)}));
}

void SaleBundle::OnClickBtnBuy() {
    if (IsOver()) return Popups::ShowNotifyPopup(LocalizeUtils::GetText("event/is_over"));
    // A purchase that was confirmed late may have taken the last one since the button was drawn.
    if (!IsStillSold())
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::WARNING_CANT_BUY_MORE_BUNDLE));
    if (std::ranges::any_of(choices, [](const Choice& one) { return !one.slot->isSelected; }))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
    // The choices are set aside before the purchase starts, and if that fails nothing is bought.
    if (SaleGoods::SetAsideChoices(Row())) ShopService::Buy(Row(), {this, &SaleBundle::OnBought});
}

void SaleBundle::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    Popups::ShowGiftPopup(gifts);
    ShowPurchased();
    heroesChanged();
    PostEvent(this, EventID::ReloadBadgeWorldMap);
    bought();
}

void SaleBundle::ShowPurchased() {
    CreateItemViewRewardUI();
    SetStateBtnBuy();
    // Only a sale that asks anew and has something left opens its slots again; otherwise the
    // choices stay in view.
    if (_rules->asksAnew && IsStillSold())
        for (const Choice& choice : choices) choice.slot->ForgetChoice();
}

void SaleBundle::DropOwnedChoices() {
    // This can call ShowNextChoice through changed while the loop runs, so that method must not
    // alter the list.
    for (const Choice& choice : choices) choice.slot->DropOwnedChoice();
}
