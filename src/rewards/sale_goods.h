// What an offer of an event gives. A screen shows its slots and lets the player choose under their keys; the
// purchase finds his choices there, also when it is confirmed after a restart. So a screen never grants or
// counts, and writes nothing into a row:
//
//     for (const SaleSlot& slot : SaleGoods::Slots(row)) view.SetData(slot.item, slot.key);
//     if (SaleGoods::SetAsideChoices(row)) ShopService::Buy(row, {this, &Card::ShowGifts});
#pragma once
#include "data/records/event_rows.h"

struct BattlePassItemData;

struct SaleSlot {
    BaseItem item;
    std::string key;  // where his choice is kept; empty when there is nothing to choose
};

struct SaleGoods {
    // Pieces of any hero are drawn from so many. Some sales leave the newest out.
    static constexpr int kAllHeroes = 15, kHeroesInSales = 14;

    static bool IsChosen(const BaseItem& item);
    // One for each item, and for each of several that he chooses; pieces are all of one hero.
    static std::vector<SaleSlot> Slots(const EventOfferRow& row);
    // A hero or a look that he has by now is no choice.
    static std::optional<GiftItem> ChoiceOf(const std::string& key);
    // Keeps the choices under those keys for a purchase that he is about to make: the store may confirm it
    // after the season has forgotten them.
    static void SetAsideChoices(const std::vector<std::string>& keys);
    // For the purchase; else what he has chosen now.
    static std::optional<GiftItem> OrderedChoice(const std::string& key);
    // The same for all of an offer. False while one is missing, and he is told.
    static bool SetAsideChoices(const EventOfferRow& row);
    // With all that chance decides drawn anew. What is paid is never left out: a choice that has been lost
    // since is made for him.
    static std::vector<GiftItem> Of(const EventOfferRow& row, int heroesWithPieces = kAllHeroes);
    // The same for a row of the events' settings, where each gift has a key.
    static std::vector<GiftItem> OfListed(const ShopItemData& row);
    static std::vector<std::string> KeysOfListed(const ShopItemData& row);
    // And for a bundle of the shop, which knows its choices by their places.
    static std::vector<GiftItem> OfBundle(const SaleBundleItemData& row);
    static void SetAsideChoices(const SaleBundleItemData& row);
    // And for the premium gifts of a step of that pass.
    static std::vector<GiftItem> OfStep(const ShopItemData& pass, const BattlePassItemData& step);
    static std::vector<std::string> KeysOfStep(const ShopItemData& pass, const BattlePassItemData& step);
    static std::vector<GiftItem> Of(TableKind table, int index, int heroesWithPieces = kAllHeroes);
};

inline auto RollColosseumGoods(int index) { return SaleGoods::Of(TableKind::FlashSaleEventColosseum, index); }
inline auto RollSummerGoods(int index) {
    return SaleGoods::Of(TableKind::FlashSaleEventSummer, index, SaleGoods::kHeroesInSales);
}
inline auto RollNewRuneGoods(int index) {
    return SaleGoods::Of(TableKind::FlashSaleEventNewRune, index, SaleGoods::kHeroesInSales);
}
inline auto RollNewRune1Goods(int index) {
    return SaleGoods::Of(TableKind::FlashSaleEventNewRune1, index, SaleGoods::kHeroesInSales);
}
inline auto RollTrialGoods(int index) { return SaleGoods::Of(TableKind::FlashSaleEventToG, index); }
inline auto RollRookieRushGoods(int day) { return SaleGoods::Of(TableKind::RookieRushOffer, day - 1); }
