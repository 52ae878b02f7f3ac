/*
 * Tells at which row of a sale's table a product stands, and whether the gift box of a rune sale
 * has something to take now. The first is a search by product id. The second holds the player's
 * counts against the daily limits in the table and, for the video, asks the ads service too.
 */
#include "events/sales/sale_badges.h"

#include "data/records/event_rows.h"
#include "player/base_user.h"
#include "services/ads_manager.h"

static int PlaceOfProduct(TableKind table, const std::string& productId) {
    const auto& rows = BaseData::Instance().GetTableRows<ShopItemData>(table);
    for (size_t i = 0; i < rows.size(); ++i)
        if (rows[i]->productID == productId) return static_cast<int>(i);
    return -1;
}

int IndexBundleFlashSaleEvent::GetIndexBundleEventColosseum(const std::string& productId) {
    return PlaceOfProduct(TableKind::FlashSaleEventColosseum, productId);
}

int IndexBundleFlashSaleEvent::GetIndexBundleEventSummer(const std::string& productId) {
    return PlaceOfProduct(TableKind::FlashSaleEventSummer, productId);
}

int IndexBundleFlashSaleEvent::GetIndexBundleEventFlashSaleNewRune(const std::string& productId) {
    // A product missing from a table gives -1, so the larger number is the place that was found: 2
    // and -1 give 2. Found in neither, it stays -1.
    return std::max(PlaceOfProduct(TableKind::FlashSaleEventNewRune, productId),
                    PlaceOfProduct(TableKind::FlashSaleEventNewRune1, productId));
}

static bool HasRuneBoxLeft(const RuneSaleRecord& sale, AdsPlacementType video) {
    using Box = RewardGiftBoxNewRuneData;
    const auto& boxes = BaseData::Instance().GetTableRows<TableKind::RewardGiftBoxNewRune>();
    // A table too short to reach kFree gives no dot and is not read. The video counts only while
    // the ads service has no reason against it.
    return std::ssize(boxes) > Box::kFree &&
           ((sale.numCountWatchVideo < boxes[Box::kVideo]->limitNumberInDay &&
             AdsManager::Instance().WhyNoVideo(video).empty()) ||
            sale.numCountClaimFreeReward < boxes[Box::kFree]->limitNumberInDay);
}

bool RuneSaleBadges::HasGiftOfFirstRuneSale() {
    return HasRuneBoxLeft(BaseUser::Instance().EventData.eventFlashSaleNewRuneData,
                          AdsPlacementType::GiftBoxNewRune);
}
bool RuneSaleBadges::HasGiftOfSecondRuneSale() {
    return HasRuneBoxLeft(BaseUser::Instance().EventData.eventFlashSaleNewRune1Data,
                          AdsPlacementType::GiftBoxNewRune1);
}
