// What the flash sales and the newcomer's offers sell in the store. A purchase gives its goods and counts
// itself here, and nowhere else.
#include "events/event_service.h"
#include "framework/events/event_dispatcher.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "shop/store/iap_manager.h"

namespace {

using Goods = std::vector<GiftItem>;

// This shelf adds only the tables named here to the store. A new sale needs its table here and its
// item types in kSaleKinds below.
void AddSaleTables(IAPManager& manager) {
    using enum TableKind;
    for (TableKind table : {FlashSaleEventColosseum, FlashSaleEventSummer, SaleSkinEventSummer,
                            FlashSaleEventNewRune, FlashSaleEventNewRune1, RookieRushOffer,
                            RookieRushFlashSale, FlashSaleEventToG, ReinhardSkinFlashSale})
        manager.AddProducts(table);
}
const FeatureRow<StoreShelf> kSaleShelf{{.add = AddSaleTables}};

EventData& PlayerEvents() { return BaseUser::Instance().EventData; }
// Counts a bundle from 0 by subtracting the first type of its sale, so the types of one sale have
// to follow each other in the enum: EventSummerBundle3 less EventSummerBundle1 is 2.
int PlaceOf(const ShopItemData& row, ItemType first) {
    return static_cast<int>(row.type) - static_cast<int>(first);
}

// One that is confirmed after the end takes nothing from the next season's limit.
template <class Counts>
void CountPurchase(EventType event, Counts& counts, int place) {
    // Only the count depends on the event. The givers call HandOut whatever is decided here, so a
    // late buyer still gets his goods.
    if (!EventService::IsEventOff(event)) counts.CountBundlePurchased(place);
}

// Answers the same list that it has given, so that what is reported of a purchase is what the
// player got. The save is queued after the gifts; a giver that counts before calling this has its
// count in the record by then.
Goods HandOut(Goods goods, const std::string& source, const std::string& sourceId) {
    RewardUtils::GiveGifts(goods, true, source, sourceId, false);
    PlayerEvents().QueueSave();
    return goods;
}
Goods HandOut(Goods goods, std::string_view source, int number) {
    return HandOut(std::move(goods), std::string(source) + std::to_string(number), std::to_string(number));
}

// The roll goes by the place from 0, the source by the number from 1: EventColosseumBundle2 rolls
// the goods of place 1 and is noted as event_colosseum_purchase_package_2.
Goods GiveColosseumBundle(const ShopItemData& row, std::string_view source) {
    const int place = PlaceOf(row, ItemType::EventColosseumBundle1);
    CountPurchase(EventType::EventColosseum, PlayerEvents().eventColosseumData, place);
    return HandOut(RollColosseumGoods(place), source, place + 1);
}

Goods GiveSummerBundle(const ShopItemData& row, std::string_view source) {
    const int place = PlaceOf(row, ItemType::EventSummerBundle1);
    CountPurchase(EventType::EventSummer, PlayerEvents().eventSummerData, place);
    return HandOut(RollSummerGoods(place), source, place + 1);
}

// The two sales share their item types.
Goods GiveRuneBundle(const ShopItemData& row, std::string_view source) {
    const int place = PlaceOf(row, ItemType::EventFlashSaleNewRuneBundle1);
    const auto& second = BaseData::Instance().GetTableRows<TableKind::FlashSaleEventNewRune1>();
    // The type cannot tell the two sales apart, so the product ID does: if the second sale's table
    // has it, then counts, event and goods are all the second's, else the first's. One ID must
    // therefore not stand in both tables.
    const bool isSecond =
        std::ranges::any_of(second, [&](const auto* other) { return other->productID == row.productID; });
    SaleCounts& counts = isSecond ? PlayerEvents().eventFlashSaleNewRune1Data.DataChildQuantityBundlePurchased
                                  : PlayerEvents().eventFlashSaleNewRuneData.DataChildQuantityBundlePurchased;
    // Event and counts have to be picked by the same isSecond, or the end of one sale would decide
    // about the limit of the other.
    CountPurchase(isSecond ? EventType::EventNewRune1 : EventType::EventNewRune, counts, place);
    return HandOut(isSecond ? RollNewRune1Goods(place) : RollNewRuneGoods(place), source, place + 1);
}

Goods GiveGodsBundle(const ShopItemData& row, std::string_view source) {
    const int place = PlaceOf(row, ItemType::EventToGBundle1);
    CountPurchase(EventType::EventToG, PlayerEvents().eventTrialOfGodData, place);
    // Here the source is numbered from 0, unlike the other numbered sales: EventToGBundle1 is
    // noted as event_trial_of_god_bundle_0.
    return HandOut(RollTrialGoods(place), source, place);
}

// Day 3 has place 2: the record notes 2, while goods and source go by 3. CountPurchase is not
// used, so no event's end keeps the offer from being noted.
Goods GiveRookieOffer(const ShopItemData& row, std::string_view source) {
    const int place = PlaceOf(row, ItemType::EventRookieRushBundleDay1);
    PlayerEvents().eventRookieRushData.NoteOfferTaken(place);
    return HandOut(RollRookieRushGoods(place + 1), source, place + 1);
}

Goods GiveRookieSale(const ShopItemData&, std::string_view source) {
    const std::string name(source);
    const Goods goods = HandOut(SaleGoods::Of(TableKind::RookieRushFlashSale, 0), name + name, name);
    PlayerEvents().eventRookieRushData.NoteSaleBought();
    // Sent after NoteSaleBought, so that a listener that reads the record finds the sale already
    // bought.
    PostEvent(&PlayerEvents(), EventID::ReloadBadgeWorldMap);
    return goods;
}

Goods GiveReinhardSale(const ShopItemData&, std::string_view source) {
    const std::string name(source);
    PlayerEvents().reinhardSkinFlashSaleData.NoteSaleBought();
    return HandOut(SaleGoods::Of(TableKind::ReinhardSkinFlashSale, 0), name, name);
}

using SaleKind = FeatureRow<PurchaseKind>;
constexpr std::string_view kColosseumSource = "event_colosseum_purchase_package_",
                           kSummerSource = "event_summer_purchase_package_",
                           kRuneSource = "event_new_rune_purchase_package_",
                           kGodsSource = "event_trial_of_god_bundle_",
                           kRookieSource = "event_rookie_rush_offer_day_";
// Ties an item type to its source and to the function that gives it. The bundles of one sale share
// a giver, which finds the bundle by PlaceOf; a new one needs a row here and a type right after
// the last of its sale.
const SaleKind kSaleKinds[] = {
    SaleKind({ItemType::EventColosseumBundle1, kColosseumSource, GiveColosseumBundle}),
    SaleKind({ItemType::EventColosseumBundle2, kColosseumSource, GiveColosseumBundle}),
    SaleKind({ItemType::EventColosseumBundle3, kColosseumSource, GiveColosseumBundle}),
    SaleKind({ItemType::EventSummerBundle1, kSummerSource, GiveSummerBundle}),
    SaleKind({ItemType::EventSummerBundle2, kSummerSource, GiveSummerBundle}),
    SaleKind({ItemType::EventSummerBundle3, kSummerSource, GiveSummerBundle}),
    SaleKind({ItemType::EventSummerBundle4, kSummerSource, GiveSummerBundle}),
    SaleKind({ItemType::EventSummerBundle5, kSummerSource, GiveSummerBundle}),
    SaleKind({ItemType::EventSummerBundle6, kSummerSource, GiveSummerBundle}),
    SaleKind({ItemType::EventFlashSaleNewRuneBundle1, kRuneSource, GiveRuneBundle}),
    SaleKind({ItemType::EventFlashSaleNewRuneBundle2, kRuneSource, GiveRuneBundle}),
    SaleKind({ItemType::EventFlashSaleNewRuneBundle3, kRuneSource, GiveRuneBundle}),
    SaleKind({ItemType::EventToGBundle1, kGodsSource, GiveGodsBundle}),
    SaleKind({ItemType::EventToGBundle2, kGodsSource, GiveGodsBundle}),
    SaleKind({ItemType::EventToGBundle3, kGodsSource, GiveGodsBundle}),
    SaleKind({ItemType::EventRookieRushBundleDay1, kRookieSource, GiveRookieOffer}),
    SaleKind({ItemType::EventRookieRushBundleDay2, kRookieSource, GiveRookieOffer}),
    SaleKind({ItemType::EventRookieRushBundleDay3, kRookieSource, GiveRookieOffer}),
    SaleKind({ItemType::EventRookieRushBundleDay4, kRookieSource, GiveRookieOffer}),
    SaleKind({ItemType::EventRookieRushBundleDay5, kRookieSource, GiveRookieOffer}),
    SaleKind({ItemType::EventRookieRushBundleDay6, kRookieSource, GiveRookieOffer}),
    SaleKind({ItemType::EventRookieRushFlashSale, "rookie_rush_flash_sale", GiveRookieSale}),
    SaleKind({ItemType::ReinhardSkinFlashSale, "reinhard_skin_flash_sale", GiveReinhardSale}),
};

}  // namespace
