#include "data/records/event_rows.h"

#include "data/names/columns.h"
#include "data/records/special_item.h"

void FlashSaleEventItemData::Describe(Type<FlashSaleEventItemData>& t) {
    t.Base<EventOfferData>();
    t.Field("limited", &FlashSaleEventItemData::limited);
}

void OfferEventRookieRushData::Describe(Type<OfferEventRookieRushData>& t) {
    t.Base<EventOfferData>();
    t.Field("profit", &OfferEventRookieRushData::profitValue);
}

void FlashSaleEventRookieRushShopData::Describe(Type<FlashSaleEventRookieRushShopData>& t) {
    t.Base<OfferEventRookieRushData>();
    t.Field(Column::TIME, &FlashSaleEventRookieRushShopData::timeFlashSale);
}

std::vector<GiftItem> ColosseumPassItemData::GetGifts() const {
    return ExpandGifts({itemList.begin(), itemList.end()});
}

void EventGiftData::Describe(Type<EventGiftData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::limit_number_in_day, &EventGiftData::limitNumberInDay);
}

void ExchangeItemData::Describe(Type<ExchangeItemData>& t) {
    t.Base<EventGiftData>();
    t.Field(Column::SKIN_ID, &ExchangeItemData::idSkinHero);
    t.Field(Column::PRICE, &ExchangeItemData::priceItem);
}
