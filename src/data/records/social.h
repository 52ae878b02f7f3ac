// What the game gives for things that the player does outside of it: videos, and its pages.
#pragma once
#include "data/ads_placement.h"
#include "data/names/columns.h"
#include "data/records/shop.h"

// How many videos may be watched in one place each day.
struct AdsLimitData : ShopItemData {
    AdsPlacementType Placement = AdsPlacementType::CampaignEndGame;
    int Limit = 0;
    static void Describe(Type<AdsLimitData>& t) {
        t.Base<ShopItemData>();
        t.Field(Column::PLACEMENT_ID, &AdsLimitData::Placement).Lenient();
        t.Field(Column::LIMIT, &AdsLimitData::Limit).Lenient();
    }
};
TABLE_RECORD(DAILY_ADS_LIMIT_DATA, AdsLimitData);

// A row for each FBType; its quantity is how often that action is rewarded.
struct FBItemData : BaseItemData {
    std::vector<int> Gifts;  // by how often it was done before

    // Beyond the list it is nothing, or with `canMin` as much as the last time.
    int GetQuantityGift(int index, bool canMin) const {
        if (static_cast<size_t>(index) < Gifts.size()) return Gifts[static_cast<size_t>(index)];
        return canMin && !Gifts.empty() ? Gifts.back() : 0;
    }
    static void Describe(Type<FBItemData>& t) {
        t.Base<BaseItemData>();
        t.Field("gift", &FBItemData::Gifts);
    }

    // ---- nobody calls these at present ----
    ItemType GetTypeGift() const { return type; }
};
TABLE_RECORD(Facebook, FBItemData);

// ---- nobody uses these names at present ----
using FBItem = FBItemData;
