#include "data/records/shop.h"

#include <cmath>

#include "data/hero_type.h"
#include "data/player_view.h"
#include "data/records/special_item.h"

BaseItem ShopItemData::GetOnceGift() const {
    return {id, quantity + static_cast<int>(bonus / 100 * static_cast<float>(quantity)), type};
}

std::optional<BaseItem> ShopItemData::GetVipPointItem() const {
    if (vipPoint > 0) return BaseItem(0, static_cast<int>(vipPoint), ItemType::Mileage);
    for (const BaseItem& gift : gifts)
        if (gift.type == ItemType::Mileage) return gift;
    return std::nullopt;
}
int ShopItemData::GetVipPoint() const {
    auto item = GetVipPointItem();
    return item ? item->quantity : 0;
}

int ShopItemData::GetSaleOffPercentDisplay() const {
    return pricePrevious > 0 ? static_cast<int>((pricePrevious - price) * 100 / pricePrevious) : 0;
}

void ShopItemData::Describe(Type<ShopItemData>& t) {
    t.Base<BaseItemData>();
    t.Field("price", &ShopItemData::price).Lenient();
    t.Field("price_previous", &ShopItemData::pricePrevious).Lenient();
    t.Field("product_id", &ShopItemData::productID);
    t.Field("consumable", &ShopItemData::consumable).Lenient();
    t.Field("quantity_previous", &ShopItemData::quantityPrevious);
    t.Field("spent_type", &ShopItemData::itemBuyType).Lenient();
    t.Field("spent_quantity", &ShopItemData::itemBuyQuantity).Lenient();
    t.Field("vip_point", &ShopItemData::vipPoint).Lenient();
    t.Field("unlock_price", &ShopItemData::unlockPrice).Lenient();
    t.Field("is_promo_iap", &ShopItemData::isPromoIAP).Lenient();
    t.Field("limit_number_in_day", &ShopItemData::limitNumberInDay).Lenient();
    t.Field("limit_total_number", &ShopItemData::limitTotalNumber).Lenient();
    t.Field("time_reset_next_buy", &ShopItemData::timeResetNextBuy).Lenient();
    t.Field("day_number_receive", &ShopItemData::dayNumberReceive).Lenient();
    t.Field("image_id", &ShopItemData::imageId);
    t.Field("order", &ShopItemData::order);
    t.Field("bonus", &ShopItemData::bonus).Lenient();
    t.Field("gifts", &ShopItemData::gifts).Lenient();
    t.Field("key_save", &ShopItemData::keySave);
}

void ShopItemData::ParseData(const CsvRow& row) {
    isChampion = row.Find("champion") == "1";
    if (row.Find("spent_quantity").value_or("").empty())
        itemBuyQuantity = static_cast<int>(std::nearbyint(price));  // halves to the even neighbour
}

void ShopUnlockHeroItemData::Describe(Type<ShopUnlockHeroItemData>& t) {
    t.Base<ShopItemData>();
    t.Field("purchase_price", &ShopUnlockHeroItemData::purchasePrice).Lenient();
    t.Field("map_unlock_id", &ShopUnlockHeroItemData::mapUnlockId);
    t.Field("exclusive_event_type", &ShopUnlockHeroItemData::eventType);
}

std::vector<GiftItem> SaleBundleItemData::GetGifts() const {
    std::vector<GiftItem> all;
    for (size_t i = 0; i < itemList.size(); ++i) {
        GiftItem entry = itemList[i];
        if (entry.type == ItemType::Rune) {
            for (int n = 0; n < entry.quantity; ++n) all.push_back(SpecialItem::GetRune5StarFromQuantity(-1));
            continue;
        }
        if (entry.type == ItemType::Mileage) entry.id = 0;
        const std::vector<GiftItem> expanded = ExpandGift(entry, static_cast<int>(i), this);
        all.insert(all.end(), expanded.begin(), expanded.end());
    }
    return all;
}

bool HeroSkinOfferData::CheckSkinUnlocked() const {
    for (const BaseItem& gift : gifts)
        if (IsTypeHeroSkin(gift.type)) return PlayerView::Current().HasSkin(gift.type);
    return true;
}
void HeroSkinOfferData::Describe(Type<HeroSkinOfferData>& t) {
    t.Base<ShopItemData>();
    t.Field("price_prev", &HeroSkinOfferData::pricePrev);
    t.Field("benefit", &HeroSkinOfferData::benefit);
    t.Field("discount", &HeroSkinOfferData::discount);
}

void UnlockHeroSkinItemData::Describe(Type<UnlockHeroSkinItemData>& t) {
    t.Base<SaleBundleItemData>();
    t.Field("is_lock", &UnlockHeroSkinItemData::isLock).Lenient();
    t.Field("exclusive_event_type", &UnlockHeroSkinItemData::exclusiveEventType);
    t.Field("topaz_price", &UnlockHeroSkinItemData::topazPrice);
    t.Field("skin_rarity", &UnlockHeroSkinItemData::skinRarity).Required();
}
void UnlockHeroSkinItemData::ParseData(const CsvRow& row) {
    ShopItemData::ParseData(row);
    itemSkinType = type;
    skinId = id;
}

int GetSkinId(ItemType itemType, int skinIdDefault) {
    for (const auto* skin : BaseData::Instance().GetAllLocalData<LocalDataType::UNLOCK_HERO_SKIN>())
        if (skin->itemSkinType == itemType) return skin->skinId;
    return skinIdDefault;
}
