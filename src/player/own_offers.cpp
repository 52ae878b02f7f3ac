/*
 * Reaches the ends of the player's own offers, which lie scattered over his shop, colosseum and
 * event records. MoveEnds() hands them out by reference and then queues the saves; SkipDays()
 * postpones through it, while RenewLooks() resets only those of skins.
 */
#include "player/own_offers.h"

#include "framework/time/time_manager.h"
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

std::vector<int64_t> OwnOffers::SkipDays(int64_t left, int64_t days) {
    std::vector<int64_t> moved;
    MoveEnds([&](int64_t& end) {
        // What had ended by `left` stays ended; only later ends move, by whole days.
        if (end > left) moved.push_back(end += days * TimeManager::kDay);
    });
    return moved;
}

void OwnOffers::RenewLooks(bool isFirstNetwork) {
    ShopData& shop = BaseUser::Instance().ShopData;
    const int64_t latest = TimeManager::Instance().NowInSeconds() + kSecondsOfSkinOffer;
    // An end further off than one whole offer from now is cut to that; at the first network each
    // look gets its full time.
    for (auto& [hero, end] : shop.EventHeroSkinOfferData.timeEndOffer)
        if (end > latest || isFirstNetwork) end = latest, shop.QueueSave();
}
