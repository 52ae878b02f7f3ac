/*
 * Lets the player fill places with heroes from a row of cards, and sells the bundle made up of
 * those heroes. SelectedHeroUI keeps the choice in picked, one entry for a place; a touch on a
 * card or a filled place alters it through Put() and then calls changed. The scene answers with
 * ShowWhetherReady(), which sets the reason on the buy button. Buying first writes the choice to
 * disk and then goes to ShopService; after a success LoadData() starts again with the heroes still
 * locked.
 */
#include "shop/offers/hero_picker.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/lists.h"
#include "player/base_user.h"
#include "progression/heroes/hero_card.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(SelectedHeroUI);
REGISTER_COMPONENT(ShopSaleBundleSpecialScene);

void SelectedHeroUI::Describe(Type<SelectedHeroUI>& t) {
    t.Base<Component>();
    t.Field("numberScroll", &SelectedHeroUI::numberScroll);
    t.Field("timeScroll", &SelectedHeroUI::timeScroll);
    t.Field("layout", &SelectedHeroUI::layout);
    t.Field("slots", &SelectedHeroUI::slots);
    t.Field("free", &SelectedHeroUI::free);
    t.Field("scrollView", &SelectedHeroUI::scrollView);
    t.Action("OnClickNext", &SelectedHeroUI::OnClickNext);
    t.Action("OnClickPrevious", &SelectedHeroUI::OnClickPrevious);
}

void SelectedHeroUI::SetData(int numberSelected, Action onSlotChange, const std::vector<int>& heroesData) {
    changed = std::move(onSlotChange);
    // With 5 slots and numberSelected 3, places 0 to 2 are shown empty and 3 and 4 are hidden;
    // asking for 8 gives 5. changed is not called here, so the caller must bring itself up to
    // date.
    picked.assign(std::min(slots.size(), static_cast<size_t>(numberSelected)), std::nullopt);
    for (size_t slot = 0; slot < slots.size(); ++slot) {
        slots[slot]->SetActive(slot < picked.size());
        if (slot < picked.size()) Put(slot, std::nullopt);
    }
    LoadHeroes(heroesData);
}

void SelectedHeroUI::LoadHeroes(const std::vector<int>& heroesData) {
    cards = Fill<HeroItemUI>(*layout, heroesData, [this](HeroItemUI& card, int heroId) {
        card.SetSelectData(BaseUser::Instance().ProgressData.GetHeroItem(heroId), false, false,
                           {this, &SelectedHeroUI::HandleOnSelect});
    });
    // New cards are shown from the start, wherever the old ones had been scrolled to.
    scrollView->SetOffset({});
}

// picked, free and slots share one index and change here together; slot must be below
// picked.size(). A filled place can be touched, which empties it through HandleDeselect(); an
// empty one can't.
void SelectedHeroUI::Put(size_t slot, std::optional<int> heroId) {
    picked[slot] = heroId;
    free[slot]->SetActive(!heroId);
    slots[slot]->Get<Button>()->isInteractable = heroId.has_value();
    slots[slot]->SetSelectData(heroId ? BaseUser::Instance().ProgressData.GetHeroItem(*heroId) : nullptr,
                               false, false, {this, &SelectedHeroUI::HandleDeselect});
}

std::optional<size_t> SelectedHeroUI::GetSlotHeroSelected(std::optional<int> heroId) const {
    // An empty heroId matches the first empty place, which is how GetSlotHeroSelectEmpty() works.
    // Callers test the optional and not the number, so place 0 counts as found.
    for (size_t slot = 0; slot < picked.size(); ++slot)
        if (picked[slot] == heroId) return slot;
    return std::nullopt;
}

HeroItemUI* SelectedHeroUI::GetHeroUI(int heroId) const {
    for (const Ref<HeroItemUI>& card : cards)
        if (card->CheckHeroExists(heroId)) return card.Get();
    return nullptr;
}

std::vector<int> SelectedHeroUI::GetHeroesIdSelected() const {
    std::vector<int> heroes;
    for (const std::optional<int>& hero : picked)
        if (hero) heroes.push_back(*hero);
    return heroes;
}

void SelectedHeroUI::HandleOnSelect(int heroId) {
    // A second touch on a picked hero takes him out again, and HandleDeselect() calls changed
    // itself. When the places are full, a new hero is not put anywhere and his card stays
    // unmarked.
    if (GetSlotHeroSelected(heroId)) return HandleDeselect(heroId);
    if (const auto slot = GetSlotHeroSelectEmpty()) {
        Put(*slot, heroId);
        GetHeroUI(heroId)->Select(false);
    }
    changed();
}

void SelectedHeroUI::HandleDeselect(int heroId) {
    // Reached from the card and from the place alike, so both are reset. For a hero without a card
    // the choice stays as it is and changed is not called.
    HeroItemUI* card = GetHeroUI(heroId);
    if (!card) return Log::Error("[Salebundle] Can not deselect heroId: " + std::to_string(heroId));
    card->Deselect(false);
    if (const auto slot = GetSlotHeroSelected(heroId)) Put(*slot, std::nullopt);
    changed();
}

void SelectedHeroUI::OnClickScroll(bool isNext) {
    BaseScrollView& list = *scrollView->Get<BaseScrollView>();
    const int wanted = list.GetIndexCurrent() + (isNext ? numberScroll : -numberScroll);
    list.Scroll(std::clamp(wanted, 0, static_cast<int>(cards.size())), timeScroll);
}

// ---- the bundle ----

static const SaleBundleItemData* SpecialBundle() {
    // May be null, in which case LoadData() closes the scene.
    return BaseData::Instance().GetTableRow<TableKind::ShopSaleBundle>(SaleBundleItemData::kSpecial);
}

void ShopSaleBundleSpecialScene::Describe(Type<ShopSaleBundleSpecialScene>& t) {
    t.Base<SSController>();
    t.Field("picker", &ShopSaleBundleSpecialScene::picker);
    t.Field("descriptionLb", &ShopSaleBundleSpecialScene::descriptionLb);
    t.Field("lbPrice", &ShopSaleBundleSpecialScene::lbPrice);
    t.Field("buyBtn", &ShopSaleBundleSpecialScene::buyBtn);
    t.Field("complete", &ShopSaleBundleSpecialScene::complete);
    t.Action("OnClickBtnBuy", &ShopSaleBundleSpecialScene::OnClickBtnBuy);
}

void ShopSaleBundleSpecialScene::LoadData() {
    const SaleBundleItemData* row = SpecialBundle();
    if (!row) return Close();
    BaseUser& user = BaseUser::Instance();
    const int places = static_cast<int>(picker->slots.size());
    const std::vector<int> heroes = user.ProgressData.GetLockedHeroes();
    picker->SetData(places, {this, &ShopSaleBundleSpecialScene::ShowWhetherReady}, heroes);
    picker->Object().SetActive(!heroes.empty());
    descriptionLb->Object().SetActive(!heroes.empty());
    complete->SetActive(heroes.empty());
    user.ShopData.IsOpenedPopupSpecialBundle = true;
    descriptionLb->SetText(
        LocalizeUtils::GetFormattedText("shop/salebundle_condition_" + std::to_string(row->id), {places}));
    // Either nobody is left to unlock or the player may not buy again; both put the word for owned
    // where the price stands and switch the button off.
    const bool isOwned = heroes.empty() || !user.ShopData.CheckCanBuySpecialBundle();
    lbPrice->SetText(isOwned ? LocalizeUtils::GetText(LocalizeKey::OWNED)
                             : IAPManager::Instance().GetPrice(*row));
    SceneUtils::SetStateButton(*buyBtn, !isOwned);
    // Needed because the picker's SetData() does not call back, and placed last because it reads
    // the text just given to descriptionLb.
    ShowWhetherReady();
}

void ShopSaleBundleSpecialScene::ShowWhetherReady() {
    // Unfilled places are named before a closed offer: with 2 of 3 heroes picked the reason is the
    // condition text, even if the bundle is not on offer.
    const bool isReady = picker->GetHeroesIdSelected().size() >= picker->slots.size();
    const bool isOffered = BaseUser::Instance().ShopData.CheckOpenSaleBundle(SpecialBundle());
    ButtonLook::Of(*buyBtn).whyNot = !isReady     ? descriptionLb->Text()
                                     : !isOffered ? LocalizeUtils::GetText(LocalizeKey::SOCIAL_ERROR)
                                                  : "";
}

void ShopSaleBundleSpecialScene::OnClickBtnBuy() {
    std::vector<int> heroes = picker->GetHeroesIdSelected();
    ShopData& shop = BaseUser::Instance().ShopData;
    // The choice must be in the player's data before SaveToDisk(), or the disk would hold an older
    // one. If that write fails, an error is shown and no purchase begins.
    shop.SetHeroIdSelectedSpecialBundle(std::move(heroes));
    shop.QueueSave();
    // The purchase may arrive after a restart, and then gives whom the disk names.
    if (!AutoSaveData::Instance().SaveToDisk()) return Popups::ShowNotifyError();
    ShopService::Buy(*SpecialBundle(), {this, &ShopSaleBundleSpecialScene::OnHeroesBought});
}

void ShopSaleBundleSpecialScene::OnHeroesBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    Popups::ShowGiftPopup(gifts);
    LoadData();
}
