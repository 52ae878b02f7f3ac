#include "player/own_offers.h"

#include "player/base_user.h"

void OwnOffers::MoveEnds(const std::function<void(int64_t& end)>& move) {
    BaseUser& user = BaseUser::Instance();
    ShopData& shop = user.ShopData;
    for (int64_t* end : {&shop.timeEndStarterPack, &shop.timeEndExpertPack, &shop.Promotion1.offerEnd,
                         &shop.Promotion2.offerEnd})
        move(*end);
    for (auto& [id, sale] : shop.FlashSaleRecords) move(sale.offerEnd);
    for (auto& [hero, end] : shop.EventHeroSkinOfferData.timeEndOffer) move(end);
    for (auto& [type, offer] : user.ColosseumUserData.OpenedOffers) move(offer.timeEndBundle);
    user.EventData.eventRookieRushData.MoveEnds(move);
    shop.QueueSave();
    user.ColosseumUserData.QueueSave();
    user.EventData.QueueSave();
}

void OwnOffers::ExtendEndsByAbsence(int64_t left, int64_t back) {
    if (back <= left) return;
    MoveEnds([left, back](int64_t& end) {
        if (end > left) end += back - left;
    });
    // Its hero may have come meanwhile.
    for (auto& [hero, end] : BaseUser::Instance().ShopData.EventHeroSkinOfferData.timeEndOffer)
        end = std::min(end, back + kSecondsOfSkinOffer);
}
