#include "shop/offers/gift_row.h"

#include "data/hero_type.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/text/string_utils.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(SaleBundleGiftItemUI);

void SaleBundleGiftItemUI::Describe(Type<SaleBundleGiftItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("lbQuantity", &SaleBundleGiftItemUI::lbQuantity);
    t.Field("view", &SaleBundleGiftItemUI::view);
}

void SaleBundleGiftItemUI::Write(std::string name, std::string quantity) {
    if (lbName) lbName->SetText(std::move(name));
    if (lbQuantity) lbQuantity->SetText(std::move(quantity));
}

void SaleBundleGiftItemUI::Show() {
    Write(LocalizeUtils::GetItemName(*data), StringUtils::NumberOfThings(data->quantity));
    view->SetData(GiftItem(*data));
}

// The looks of a set share their name, so each has that of its hero.
static std::string NameBelow(const GiftItem& gift) {
    if (SkinRarity(gift) < 0) return LocalizeUtils::GetItemName(gift, false);
    return LocalizeUtils::GetHeroName(
        gift.type == ItemType::SkinHero ? gift.id : static_cast<int>(GetHeroType(gift.type)));
}

void SaleBundleGiftItemUI::SetSalebundleData(const GiftItem& gift) {
    Write(NameBelow(gift), StringUtils::NumberOfThings(gift.quantity));
    view->SetData(gift, {}, false);
}

void SaleBundleGiftItemUI::SetSalebundleDataPromotion(const GiftItem& gift, bool canShowPopupInfo,
                                                      const std::string& key) {
    Write(LocalizeUtils::GetItemName(gift, false), StringUtils::NumberOfThings(gift.quantity));
    view->SetData(gift, {}, false, canShowPopupInfo, key);
}
