/*
 * Turns the rows of the shop's tables into offers, and works out what an offer shows, whether its
 * conditions are met and which gifts it gives. A bundle holds a list of entries, and gifts are
 * worked out entry by entry: GiftsAt turns one place into gifts and RollGifts joins them in order.
 * Bundles with a choice take the heroes, runes or other picks from the current PlayerView, so
 * their result depends on what the player has picked by then. GiftsToShow lists the entries as
 * they stand, without expanding them. The lookups at the end find a look's rarity and id from the
 * skin tables.
 */
#include "data/records/shop.h"

#include <cmath>

#include "data/hero_type.h"
#include "data/names/columns.h"
#include "data/names/loc_keys.h"
#include "data/player_view.h"
#include "data/records/heroes.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"

// The extra part is a percentage of the quantity with its fraction dropped, so a bonus of 100
// doubles the quantity.
BaseItem ShopItemData::GiftWithBonus() const {
    return {id, quantity + static_cast<int>(bonus / 100 * static_cast<float>(quantity)), type};
}

// The row's own points win over any gift of points. Without them the first such gift counts and
// later ones are ignored.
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

// The fraction is dropped: 6 after 9 is 33.3 per cent and shows as 33. Without a previous price
// there is no discount, which also avoids a division by zero.
int ShopItemData::GetSaleOffPercentDisplay() const {
    return pricePrevious > 0 ? static_cast<int>((pricePrevious - price) * 100 / pricePrevious) : 0;
}

void ShopItemData::Describe(Type<ShopItemData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::PRICE, &ShopItemData::price).Lenient();
    t.Field("price_previous", &ShopItemData::pricePrevious).Lenient();
    t.Field(Column::PRODUCT_ID, &ShopItemData::productID);
    t.Field(Column::CONSUMABLE, &ShopItemData::consumable).Lenient();
    t.Field("quantity_previous", &ShopItemData::quantityPrevious);
    t.Field(Column::SPENT_TYPE, &ShopItemData::itemBuyType).Lenient();
    t.Field(Column::SPENT_QUANTITY, &ShopItemData::itemBuyQuantity).Lenient();
    t.Field("vip_point", &ShopItemData::vipPoint).Lenient();
    t.Field("unlock_price", &ShopItemData::comingSoon).Lenient();
    t.Field("is_promo_iap", &ShopItemData::isPromoIAP).Lenient();
    t.Field(Column::limit_number_in_day, &ShopItemData::limitNumberInDay).Lenient();
    t.Field(Column::limit_total_number, &ShopItemData::limitTotalNumber).Lenient();
    t.Field(Column::time_reset_next_buy, &ShopItemData::timeResetNextBuy).Lenient();
    t.Field(Column::day_number_receive, &ShopItemData::dayNumberReceive).Lenient();
    t.Field(Column::image_id, &ShopItemData::imageId);
    t.Field(Column::order, &ShopItemData::order);
    t.Field("bonus", &ShopItemData::bonus).Lenient();
    t.Field("gifts", &ShopItemData::gifts).Lenient();
    t.Field("key_save", &ShopItemData::keySave);
}

// Needs the price to be filled in already, since the amount to spend may be taken from it.
void ShopItemData::ParseData(const CsvRow& row) {
    isChampion = row.Find("champion") == "1";
    // A missing column and an empty cell count alike; a price of 4.99 then gives 5.
    if (row.Find(Column::SPENT_QUANTITY).value_or("").empty())
        itemBuyQuantity = static_cast<int>(std::nearbyint(price));  // halves to the even neighbour
}

void ShopUnlockHeroItemData::Describe(Type<ShopUnlockHeroItemData>& t) {
    t.Base<ShopItemData>();
    t.Field(Column::PURCHASE_PRICE, &ShopUnlockHeroItemData::purchasePrice).Lenient();
    t.Field("map_unlock_id", &ShopUnlockHeroItemData::mapUnlockId);
    t.Field(Column::EXCLUSIVE_EVENT_TYPE, &ShopUnlockHeroItemData::eventType);
}

std::string ShopMileageItemData::MyName() const {
    return LocalizeUtils::GetText(std::string(LocalizeKey::SHOP_ITEM_MILEAGE_NAME) +
                                  std::to_string(position));
}

// ---- bundles ----

void SaleBundleConditionData::Describe(Type<SaleBundleConditionData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::CONDITION_TYPE, &SaleBundleConditionData::conditionType);
    t.Field(Column::CONDITION_VALUE, &SaleBundleConditionData::ConditionValue);
}
// A row without the value's column uses its quantity instead, so the quantity must have been read
// before this.
void SaleBundleConditionData::ParseData(const CsvRow& row) {
    if (!row.Find(Column::CONDITION_VALUE)) ConditionValue = quantity;
}

// A condition of any other type is never met, so a bundle that holds one stays closed.
bool SaleBundleConditionData::IsConditionMet() const {
    const PlayerView& player = PlayerView::Current();
    if (conditionType == SaleBundleConditionType::PassMap) return player.IsMapWon(ConditionValue);
    return conditionType == SaleBundleConditionType::HeroOwner && player.HasHero(ConditionValue);
}

// A bundle without conditions passes.
bool SaleBundleItemData::IsConditionMet() const {
    return std::all_of(conditions.begin(), conditions.end(), [](auto& one) { return one.IsConditionMet(); });
}

// The first condition of that type, or nullptr. The pointer leads into this bundle's own list, so
// it must not outlive the list or a change to it.
const SaleBundleConditionData* SaleBundleItemData::GetCondition(SaleBundleConditionType conditionType) const {
    for (const SaleBundleConditionData& condition : conditions)
        if (condition.conditionType == conditionType) return &condition;
    return nullptr;
}

// Only a map condition has a text; the others give an empty one. The map is shown one higher than
// stored: a value of 4 reads as 5.
std::string SaleBundleItemData::GetConditionDetails(const SaleBundleConditionData& condition) {
    if (condition.conditionType != SaleBundleConditionType::PassMap) return "";
    return LocalizeUtils::GetFormattedText(
        LocalizeKey::CONDITION_UNLOCK_MAP,
        {condition.ConditionValue + 1, LocalizeUtils::GetText(LocalizeKey::MODE_NORMAL)});
}

std::string SaleBundleItemData::GetAllConditionDetails() const {
    std::string lines;
    // The first condition is known by its address, so that the line break goes between entries and
    // not before the first.
    for (const SaleBundleConditionData& condition : conditions)
        lines += (&condition == conditions.data() ? "" : "\n") + GetConditionDetails(condition);
    return lines;
}

// An index outside the list gives nullptr. The methods below dereference the result unchecked, so
// they may only be given places that exist.
const ShopItemData* SaleBundleItemData::GetItem(int index) const {
    return index >= 0 && index < NumberItem() ? &itemList[static_cast<size_t>(index)] : nullptr;
}

std::vector<int> SaleBundleItemData::FindIndexByType(ItemType itemType) const {
    std::vector<int> places;
    for (int place = 0; place < NumberItem(); ++place)
        if (GetItem(place)->type == itemType) places.push_back(place);
    return places;
}

std::vector<GiftItem> SaleBundleItemData::GetHeroes() const {
    std::vector<GiftItem> heroes;
    for (int place : FindIndexByType(ItemType::Hero)) heroes.push_back(*GetItem(place));
    return heroes;
}

std::vector<GiftItem> SaleBundleItemData::GiftsToShow() const {
    std::vector<GiftItem> all(itemList.begin(), itemList.end());
    // A count above 0 means that GetVipPointItem has a value, so it can be dereferenced here.
    if (GetVipPoint() > 0) all.push_back(*GetVipPointItem());
    return all;
}

std::vector<GiftItem> SaleBundleItemData::RollGifts() const {
    std::vector<GiftItem> all;
    for (int place = 0; place < NumberItem(); ++place) AppendGifts(all, GiftsAt(place));
    return all;
}

// Each rune is rolled by a call of its own. A count of 0 or less gives an empty list.
static std::vector<GiftItem> TopRunes(int count) {
    std::vector<GiftItem> runes;
    for (int i = 0; i < count; ++i) runes.push_back(SpecialItem::RollTopRune(-1));
    return runes;
}

std::vector<GiftItem> SaleBundleItemData::GiftsAt(int place) const {
    // A copy, because the id may be changed below and the table's row must stay as it is.
    GiftItem entry = *GetItem(place);
    if (entry.type == ItemType::Rune) return TopRunes(entry.quantity);
    // Points carry the id 0, as those from GetVipPointItem do.
    if (entry.type == ItemType::Mileage) entry.id = 0;
    return ExpandGift(entry, place, this);
}

// For bundles with picks: the entry is given as it stands, without ExpandGift. Points are counted
// from the entry's vipPoint here, whereas SaleBundleItemData::GiftsAt passes on its quantity.
std::vector<GiftItem> SaleBundleItemData::UnchosenGiftsAt(int place) const {
    const ShopItemData& entry = *GetItem(place);
    if (entry.type == ItemType::Rune) return TopRunes(entry.quantity);
    if (entry.type == ItemType::Mileage) return {GiftItem(0, static_cast<int>(entry.vipPoint), entry.type)};
    return {entry};
}

std::vector<GiftItem> SaleBundleSpecialItemData::GiftsAt(int place) const {
    const ShopItemData& entry = *GetItem(place);
    if (entry.type != ItemType::HeroSelectedSpecial) return UnchosenGiftsAt(place);
    std::vector<GiftItem> heroes = PlayerView::Current().GetBundlePicks(BundleWithPicks::Special);
    // The smaller number is taken so that resize can only cut and never pad with blank gifts. With
    // a quantity of 2, three picks become the first two, and a single pick stays one.
    heroes.resize(std::min(heroes.size(), static_cast<size_t>(entry.quantity)));
    return heroes;
}

// The entry for a rune of choice is replaced by all the player's picks, with no cut to its
// quantity.
std::vector<GiftItem> SaleBundleBattleOrderItemData::GiftsAt(int place) const {
    const BaseItem choice(static_cast<int>(SpecialItemType::SelectedRune5Star), 1, ItemType::CustomItem);
    if (!GetItem(place)->CheckSame(choice)) return UnchosenGiftsAt(place);
    return PlayerView::Current().GetBundlePicks(BundleWithPicks::BattleOrder);
}

// Hero and custom entries are left out and the player's picks are added after the rest. The other
// entries are copied directly, without passing through GiftsAt.
std::vector<GiftItem> SaleBundleWinningItemData::RollGifts() const {
    std::vector<GiftItem> all;
    for (const ShopItemData& entry : itemList)
        if (entry.type != ItemType::Hero && entry.type != ItemType::CustomItem) all.push_back(entry);
    AppendGifts(all, PlayerView::Current().GetBundlePicks(BundleWithPicks::Winning));
    return all;
}

// Custom items are expanded on their own, without the place and the bundle that the base method
// hands to ExpandGift.
std::vector<GiftItem> ShopHeroItemData::GiftsAt(int place) const {
    const ShopItemData& entry = *GetItem(place);
    return entry.type == ItemType::CustomItem ? ExpandGift(entry) : SaleBundleItemData::GiftsAt(place);
}

// When the list already has an entry of points, the base method would add them a second time, so
// the bare list is shown.
std::vector<GiftItem> ShopHeroItemData::GiftsToShow() const {
    if (FindIndexByType(ItemType::Mileage).empty()) return SaleBundleItemData::GiftsToShow();
    return {itemList.begin(), itemList.end()};
}

// ---- looks ----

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
    t.Field(Column::IS_LOCK, &UnlockHeroSkinItemData::isLock).Lenient();
    t.Field(Column::EXCLUSIVE_EVENT_TYPE, &UnlockHeroSkinItemData::exclusiveEventType);
    t.Field("topaz_price", &UnlockHeroSkinItemData::topazPrice);
    t.Field("skin_rarity", &UnlockHeroSkinItemData::skinRarity).Required();
}
// The row's type and id are copied to the fields by which SkinRarity and GetSkinId find a skin.
void UnlockHeroSkinItemData::ParseData(const CsvRow& row) {
    ShopItemData::ParseData(row);
    itemSkinType = type;
    skinId = id;
}

// From 0 to 4 for a skin, where 0 also stands for one without a row, and -1 for an item that is no
// skin.
int SkinRarity(const GiftItem& item) {
    const bool isOfHero = item.type == ItemType::SkinHero;
    if (!isOfHero && !IsTypeHeroSkin(item.type)) return -1;
    // A SkinHero item names its hero and skin, so the id of its look must first be found in
    // HERO_SKIN; that id is then sought in UNLOCK_HERO_SKIN. Other skins have an item type of
    // their own and are matched by it directly.
    int look = -1;
    for (const auto* skin : BaseData::Instance().GetTableRows<TableKind::HERO_SKIN>())
        if (isOfHero && skin->heroId == item.id && skin->skinId == item.idSkin) look = skin->id;
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        if (isOfHero ? row->id == look : row->itemSkinType == item.type)
            return std::clamp(row->skinRarity, 0, 4);
    return 0;
}

// The first row with that item type decides; without one the caller's default comes back.
int GetSkinId(ItemType itemType, int skinIdDefault) {
    for (const auto* skin : BaseData::Instance().GetTableRows<TableKind::UNLOCK_HERO_SKIN>())
        if (skin->itemSkinType == itemType) return skin->skinId;
    return skinIdDefault;
}
