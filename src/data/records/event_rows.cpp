/*
 * Ties the columns of the event tables to their records, each adding its own to those of its base.
 * The lists of items are not among these fields: they grow through AddData, one item for each row
 * handed to it.
 */
#include "data/records/event_rows.h"

#include "data/names/columns.h"
#include "data/records/special_item.h"

void FlashSaleEventItemData::Describe(Type<FlashSaleEventItemData>& t) {
    t.Base<EventOfferRow>();
    t.Field("limited", &FlashSaleEventItemData::limited);
}

void OfferEventRookieRushData::Describe(Type<OfferEventRookieRushData>& t) {
    t.Base<EventOfferRow>();
    t.Field("profit", &OfferEventRookieRushData::profitValue);
}

void FlashSaleEventRookieRushShopData::Describe(Type<FlashSaleEventRookieRushShopData>& t) {
    t.Base<OfferEventRookieRushData>();
    t.Field(Column::TIME, &FlashSaleEventRookieRushShopData::timeFlashSale);
}

// Works on a list made from the row's items, so the record itself stays as it was read and can be
// given again.
std::vector<GiftItem> ColosseumPassItemData::RollGifts() const {
    return ExpandGifts({itemList.begin(), itemList.end()});
}

void EventGiftRow::Describe(Type<EventGiftRow>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::limit_number_in_day, &EventGiftRow::limitNumberInDay);
}

void ExchangeItemData::Describe(Type<ExchangeItemData>& t) {
    t.Base<EventGiftRow>();
    t.Field(Column::SKIN_ID, &ExchangeItemData::idSkinHero);
    t.Field(Column::PRICE, &ExchangeItemData::priceItem);
}
