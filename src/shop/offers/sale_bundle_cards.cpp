/*
 * Draws the cards of sale bundles and sells them through the store. SaleBundleCard holds the
 * common course: Show asks ShowBundle to fill the particular card and to say whether it is open,
 * then sets the price and the state of the button. The hero cards answer that they are open, while
 * a deal lets its conditions decide. After a purchase the card is loaded again, so that the record
 * of bought products can turn its price into the owned text. The popup at the end shows one such
 * card for the row it is given.
 */
#include "shop/offers/sale_bundle_cards.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/picture_sets.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_controller.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "shop/offers/gift_row.h"
#include "shop/offers/offer_sheet.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(SaleBundleHeroItemUI);
REGISTER_COMPONENT(SaleBundleItemUI);
REGISTER_COMPONENT(SaleBundleMultiHeroItemUI);
REGISTER_COMPONENT(SaleBundleConditionItemUI);
REGISTER_COMPONENT(SaleBundleConditionUI);
REGISTER_COMPONENT(SaleBundleGiftUI);
REGISTER_COMPONENT(SaleBundleDealUI);

static bool WasBought(const ShopItemData& row) {
    return BaseUser::Instance().ShopData.CheckItemPurchased(row.productID);
}

// ---- a hero ----

void SaleBundleHeroItemUI::Describe(Type<SaleBundleHeroItemUI>& t) {
    t.Base<Component>();
    t.Field("heroImg", &SaleBundleHeroItemUI::heroImg);
    t.Field("auraImg", &SaleBundleHeroItemUI::auraImg);
    t.Field("borderImg", &SaleBundleHeroItemUI::borderImg);
    t.Field("nameLb", &SaleBundleHeroItemUI::nameLb);
    t.Field("unlockLb", &SaleBundleHeroItemUI::unlockLb);
}

void SaleBundleHeroItemUI::SetData(int heroId) {
    if (BaseUser::Instance().ProgressData.GetHeroItem(heroId)) {
        heroImg->sprite = Sprite::Find(PathUtils::HeroLargeIcon(heroId, 0));
        nameLb->SetText(LocalizeUtils::GetHeroName(heroId));
    }
    if (borderImg) borderImg->sprite = Sprite::Find(PathUtils::SaleBundleHeroBorder(heroId));
    // A hero's place in this list picks his colours: hero 4 is at place 1 and gets colour 1. One
    // who is not listed is logged and keeps the colours already set.
    constexpr int kColoured[] = {2, 4, 5};
    const int* found = std::ranges::find(kColoured, heroId);
    if (found == std::end(kColoured))
        return Log::Info("[Shop] Bundle not implement: " + std::to_string(heroId));
    SetColorData(*PictureSets::GetColor(ColorType::SaleBundle, static_cast<int>(found - kColoured)));
}

void SaleBundleHeroItemUI::SetColorData(const SaleBundleColor& color) {
    UpdateColor(color, *unlockLb);
    UpdateColor(color, *nameLb);
    auraImg->color = color.OutlineColor;
}

// Our letters are flat: they have neither a second colour nor a shadow.
void SaleBundleHeroItemUI::UpdateColor(const SaleBundleColor& color, Label& text) {
    text.color = color.GradientColor;
    text.outlineColor = color.OutlineColor;
}

// ---- the cards ----

void SaleBundleCard::Show() {
    // The cast gives null for a row of another kind and for no row at all, and the card then stays
    // as it is.
    const auto* row = dynamic_cast<const SaleBundleItemData*>(data);
    if (!row) return;
    // ShowBundle also fills the card, so it has to run for a bought bundle too; moved into the
    // last condition behind WasBought, it would be skipped there.
    const bool isOpen = ShowBundle(*row);
    lbPrice->SetText(WasBought(*row) ? LocalizeUtils::GetText(LocalizeKey::OWNED)
                                     : IAPManager::Instance().GetPrice(*row));
    if (bonusVipPoint) bonusVipPoint->SetData(row->vipPoint);
    SceneUtils::SetStateButton(*buttonUI->Get<Button>(), isOpen && !WasBought(*row));
}

void SaleBundleCard::OnClickBtnBuy() {
    if (!data) return;
    if (WasBought(*data)) return Popups::ShowNotifyError();
    // A false answer ends the tap here, before the store is asked for anything.
    if (OfferSheet::RequireChoices(*data))
        ShopService::Buy(*data, {this, &SaleBundleCard::OnPurchaseAnswered});
}

void SaleBundleCard::OnPurchaseAnswered(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    Popups::ShowGiftPopup(gifts);
    ReloadData();
}

void SaleBundleItemUI::Describe(Type<SaleBundleItemUI>& t) {
    t.Base<SaleBundleCard>();
    t.Field("lbGem", &SaleBundleItemUI::lbGem);
    t.Field("gifts", &SaleBundleItemUI::gifts);
    t.Field("heroes", &SaleBundleItemUI::heroes);
}

bool SaleBundleItemUI::ShowBundle(const SaleBundleItemData& row) {
    const std::vector<GiftItem> sold = row.GetHeroes();
    // With 3 slots and 2 heroes, slots 0 and 1 are filled and slot 2 is hidden; heroes beyond the
    // last slot are left out. The gifts below follow the same rule.
    for (size_t k = 0; k < heroes.size(); ++k) {
        heroes[k]->Object().SetActive(k < sold.size());
        if (k < sold.size()) heroes[k]->SetData(sold[k].id);
    }
    const std::vector<int> powers = row.FindIndexByType(ItemType::Power);
    for (size_t k = 0; k < gifts.size(); ++k) {
        gifts[k]->Object().SetActive(k < powers.size());
        if (k < powers.size()) gifts[k]->SetSaleBundleData(*row.GetItem(powers[k]));
    }
    // Just the first entry of rubies is shown, and without one the label is emptied, as the card
    // may have shown another row before.
    const std::vector<int> rubies = row.FindIndexByType(ItemType::Ruby);
    lbGem->SetText(rubies.empty() ? ""
                                  : "+ " + Wording::Number(row.GetItem(rubies[0])->quantity) + " " +
                                        LocalizeUtils::GetText(LocalizeKey::GEM_NAME));
    return true;
}

void SaleBundleMultiHeroItemUI::Describe(Type<SaleBundleMultiHeroItemUI>& t) {
    t.Base<SaleBundleItemUI>();
    t.Field("borderImg1", &SaleBundleMultiHeroItemUI::borderImg1);
}

bool SaleBundleMultiHeroItemUI::ShowBundle(const SaleBundleItemData& row) {
    const std::vector<GiftItem> sold = row.GetHeroes();
    // The third hero is at index 2, so his border needs more than two heroes; with exactly two it
    // is hidden and sold[2] is not touched.
    borderImg1->Object().SetActive(sold.size() > 2);
    if (sold.size() > 2) borderImg1->sprite = Sprite::Find(PathUtils::SaleBundleHeroBorder(sold[2].id));
    return SaleBundleItemUI::ShowBundle(row);
}

// ---- a deal ----

void SaleBundleConditionItemUI::Describe(Type<SaleBundleConditionItemUI>& t) {
    t.Base<Component>();
    t.Field("detailsLb", &SaleBundleConditionItemUI::detailsLb);
    t.Field("passedGo", &SaleBundleConditionItemUI::passedGo);
}

void SaleBundleConditionItemUI::SetData(std::string details, bool isPassed) {
    detailsLb->SetText(std::move(details));
    passedGo->SetActive(isPassed);
}

// The list is taken by value because entries are removed from it. Owning a hero is neither listed
// nor required here, and with no other condition left all_of is true, so the deal is open.
bool SaleBundleConditionUI::SetData(std::vector<SaleBundleConditionData> saleConditions) {
    std::erase_if(saleConditions,
                  [](const auto& one) { return one.conditionType == SaleBundleConditionType::HeroOwner; });
    Fill<SaleBundleConditionItemUI>(
        Object(), saleConditions, [](SaleBundleConditionItemUI& line, const SaleBundleConditionData& one) {
            line.SetData(SaleBundleItemData::GetConditionDetails(one), one.IsConditionMet());
        });
    return std::ranges::all_of(saleConditions, &SaleBundleConditionData::IsConditionMet);
}

void SaleBundleGiftUI::Describe(Type<SaleBundleGiftUI>& t) {
    t.Base<Component>();
    t.Field("topazLb", &SaleBundleGiftUI::topazLb);
    t.Field("gemLb", &SaleBundleGiftUI::gemLb);
    t.Field("runeGo", &SaleBundleGiftUI::runeGo);
}

void SaleBundleGiftUI::SetData(const std::vector<ShopItemData>& shopItems, int saleBundleId) {
    // Both labels start empty so that nothing remains from a row shown before. If a type occurs
    // twice, the later item replaces the earlier.
    topazLb->SetText("");
    gemLb->SetText("");
    for (const ShopItemData& item : shopItems) {
        const std::string number = Wording::Number(item.quantity) + " ";
        if (item.type == ItemType::Topaz)
            topazLb->SetText(number + LocalizeUtils::GetText(LocalizeKey::CRYSTAL_NAME));
        if (item.type == ItemType::Ruby)
            gemLb->SetText(number + LocalizeUtils::GetText(LocalizeKey::GEMS_NAME));
    }
    // The rune part hangs on the bundle's id alone and not on its items: 9 is listed and shows it,
    // 12 is not and hides it.
    constexpr int kWithRunes[] = {7, 8, 9, 10, 11, 14, 16};
    runeGo->SetActive(std::ranges::count(kWithRunes, saleBundleId) > 0);
}

void SaleBundleDealUI::Describe(Type<SaleBundleDealUI>& t) {
    t.Base<SaleBundleCard>();
    t.Field("conditionUI", &SaleBundleDealUI::conditionUI);
    t.Field("giftUI", &SaleBundleDealUI::giftUI);
    t.Field("heroUI", &SaleBundleDealUI::heroUI);
}

bool SaleBundleDealUI::ShowBundle(const SaleBundleItemData& row) {
    constexpr int kWithHero = 6, kItsHero = 5;
    giftUI->SetData(row.itemList, row.id);
    heroUI->Object().SetActive(row.id == kWithHero);
    // Bundle 6 shows hero 5, whose colours are then found at place 2 of kColoured. For other
    // bundles the hero is hidden and not filled.
    if (row.id == kWithHero) heroUI->SetData(kItsHero);
    return conditionUI->SetData(row.conditions);
}

// ---- one card as a popup, given its row ----

class ShopSaleBundleScene final : public SSController {
  public:
    Ref<SaleBundleItemUI> card;
    Ref<Label> titleLb;

    static void Describe(Type<ShopSaleBundleScene>& t) {
        t.Base<SSController>();
        t.Field("card", &ShopSaleBundleScene::card);
        t.Field("titleLb", &ShopSaleBundleScene::titleLb);
    }
    void OnSet(const Data& data) override {
        // The type is checked before Get, so a popup opened with other data leaves its card and
        // title untouched.
        if (!data.Is<const SaleBundleItemData*>()) return;
        const auto* row = data.Get<const SaleBundleItemData*>();
        card->SetData(row);
        titleLb->SetText(LocalizeUtils::GetText(std::string(LocalizeKey::SHOP_SALE_BUNDLE_NAME) +
                                                std::to_string(row->id)));
    }
};
REGISTER_COMPONENT(ShopSaleBundleScene);
