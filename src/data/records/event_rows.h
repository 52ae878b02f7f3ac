// What the live events sell, give and ask for, as their tables list it. The rows of one offer share an
// "index": the first says its price, and each one is an item of it.
#pragma once
#include "data/records/shop.h"

// What all offers of events have: items, of which some are drawn and some chosen (rewards/sale_goods.h).
struct EventOfferRow : ShopItemData {
    std::vector<BaseItem> itemList;

    const std::vector<BaseItem>& ItemsData() const { return itemList; }
    void AddData(const CsvRow& row) { AddData(row.Read<BaseItem>()); }
    void AddData(const BaseItem& record) { itemList.push_back(record); }
    static void Describe(Type<EventOfferRow>& t) { t.Base<ShopItemData>(); }
};

// Its first row is no item, and the quantity there is how often it can be bought. The trial of gods reads
// `limited` instead.
struct FlashSaleEventItemData : EventOfferRow {
    int limited = 0;
    static void Describe(Type<FlashSaleEventItemData>& t);
};
TABLE_RECORD(FlashSaleEventColosseum, FlashSaleEventItemData);
TABLE_RECORD(FlashSaleEventSummer, FlashSaleEventItemData);
TABLE_RECORD(FlashSaleEventNewRune, FlashSaleEventItemData);
TABLE_RECORD(FlashSaleEventNewRune1, FlashSaleEventItemData);
TABLE_RECORD(FlashSaleEventToG, FlashSaleEventItemData);
TABLE_RECORD(ReinhardSkinFlashSale, FlashSaleEventItemData);
TABLE_RECORD(SaleSkinEventSummer, SaleBundleItemData);

// What a newcomer is offered with a milestone.
struct OfferEventRookieRushData : EventOfferRow {
    float profitValue = 0;  // per cent, as the offer shows it

    static void Describe(Type<OfferEventRookieRushData>& t);

    // ---- nobody calls these at present ----
    BaseItemData GetFirstReward() const { return itemList.at(0); }
};
TABLE_RECORD(RookieRushOffer, OfferEventRookieRushData);

struct FlashSaleEventRookieRushShopData : OfferEventRookieRushData {
    float timeFlashSale = 0;  // seconds
    static void Describe(Type<FlashSaleEventRookieRushShopData>& t);
};
TABLE_RECORD(RookieRushFlashSale, FlashSaleEventRookieRushShopData);

// One step of the colosseum's pass.
struct ColosseumPassItemData : EventOfferRow {
    std::vector<GiftItem> RollGifts() const override;
    static void Describe(Type<ColosseumPassItemData>& t) { t.Base<EventOfferRow>(); }
};

// Items that are given together.
struct EventGiftRow : BaseItemData {
    std::vector<BaseItem> ItemsData;
    int limitNumberInDay = 0;

    void AddData(const CsvRow& row) { AddData(row.Read<BaseItem>()); }
    void AddData(const BaseItem& record) { ItemsData.push_back(record); }
    static void Describe(Type<EventGiftRow>& t);
};

// The two boxes of a sale of runes.
struct RewardGiftBoxNewRuneData : EventGiftRow {
    static constexpr int kVideo = 0, kFree = 1;
    static void Describe(Type<RewardGiftBoxNewRuneData>& t) { t.Base<EventGiftRow>(); }
};
TABLE_RECORD(RewardGiftBoxNewRune, RewardGiftBoxNewRuneData);

// What the coins of a mode buy.
struct ExchangeItemData : EventGiftRow {
    int idSkinHero = 0;
    int priceItem = 0;
    static void Describe(Type<ExchangeItemData>& t);
};
