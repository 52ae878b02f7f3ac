#include "events/sales/sale_badges.h"

#include "data/records/event_rows.h"
#include "player/base_user.h"

static int PlaceOfProduct(LocalDataType table, const std::string& productId) {
    const auto& rows = BaseData::Instance().GetAllLocalData<ShopItemData>(table);
    for (size_t i = 0; i < rows.size(); ++i)
        if (rows[i]->productID == productId) return static_cast<int>(i);
    return -1;
}

int IndexBundleFlashSaleEvent::GetIndexBundleEventColosseum(const std::string& productId) {
    return PlaceOfProduct(LocalDataType::FlashSaleEventColosseum, productId);
}

int IndexBundleFlashSaleEvent::GetIndexBundleEventSummer(const std::string& productId) {
    return PlaceOfProduct(LocalDataType::FlashSaleEventSummer, productId);
}

int IndexBundleFlashSaleEvent::GetIndexBundleEventFlashSaleNewRune(const std::string& productId) {
    return std::max(PlaceOfProduct(LocalDataType::FlashSaleEventNewRune, productId),
                    PlaceOfProduct(LocalDataType::FlashSaleEventNewRune1, productId));
}

static bool HasRuneBoxLeft(const RuneSaleEventData& sale) {
    using Box = RewardGiftBoxNewRuneData;
    const auto& boxes = BaseData::Instance().GetAllLocalData<LocalDataType::RewardGiftBoxNewRune>();
    return std::ssize(boxes) > Box::kFree &&
           (sale.numCountWatchVideo < boxes[Box::kVideo]->limitNumberInDay ||
            sale.numCountClaimFreeReward < boxes[Box::kFree]->limitNumberInDay);
}

bool NotifyEventNewRune::IsExistRewardGiftBox() {
    return HasRuneBoxLeft(BaseUser::Instance().EventData.eventFlashSaleNewRuneData);
}
bool NotifyEventNewRune::IsExistRewardGiftBox1() {
    return HasRuneBoxLeft(BaseUser::Instance().EventData.eventFlashSaleNewRune1Data);
}
