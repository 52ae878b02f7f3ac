#include "player/own_offers.h"

#include <algorithm>
#include <map>

#include "player/base_user.h"

// By kind, and by the number in it.
static std::map<std::pair<int, int>, int64_t*> EndsOf(BaseUser& user) {
    ShopData& shop = user.ShopData;
    std::map<std::pair<int, int>, int64_t*> ends;
    int number = 0;
    for (int64_t* end : {&shop.timeEndStarterPack, &shop.timeEndExpertPack, &shop.Promotion1.offerEnd,
                         &shop.Promotion2.offerEnd})
        ends[{0, number++}] = end;
    for (int64_t* end : user.EventData.eventRookieRushData.Ends()) ends[{0, number++}] = end;
    for (auto& [id, sale] : shop.FlashSaleRecords) ends[{1, id}] = &sale.offerEnd;
    for (auto& [hero, end] : shop.EventHeroSkinOfferData.timeEndOffer) ends[{2, hero}] = &end;
    for (auto& [type, offer] : user.ColosseumUserData.OpenedOffers)
        ends[{3, static_cast<int>(type)}] = &offer.timeEndBundle;
    return ends;
}

static void SaveEnds() {
    BaseUser& user = BaseUser::Instance();
    user.ShopData.QueueSave();
    user.ColosseumUserData.QueueSave();
    user.EventData.QueueSave();
}

void OwnOffers::MoveEnds(const std::function<void(int64_t& end)>& move) {
    for (const auto& [offer, end] : EndsOf(BaseUser::Instance())) move(*end);
    SaveEnds();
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

void OwnOffers::KeepDaysOf(BaseUser& here) {
    int64_t& missed = BaseUser::Instance().EventData.eventRookieRushData.missedBefore;
    const auto endsHere = EndsOf(here);
    int64_t most = 0;
    for (const auto& [offer, end] : EndsOf(BaseUser::Instance())) {
        const auto same = endsHere.find(offer);
        if (same == endsHere.end() || *end <= 0) continue;
        const int64_t more = std::clamp<int64_t>(*same->second - *end, 0, missed);
        *end += more;
        most = std::max(most, more);
    }
    missed -= most;
    SaveEnds();
}
