// Levels of honour that money buys, and what each gives. The game sells none, so no table fills them.
#pragma once
#include "data/names/columns.h"
#include "data/records/shop.h"

ENUM(VipBuffType, ReduceUpgradeHero, BonusTournamentEnergyNewDay, BonusCampaignGem, BonusDailyGiftGem,
     BonusDailyGiftCrystal, ReduceTimeReviveHero, ReducePriceBuyPowerItem, BonusGemBuyShop,
     BonusCrystalBuyShop, ReducePriceBuyRuneShop, None)

struct VipBuffItemData : BaseItemData {
    int isRatio = 0;
    int isReduce = 0;
    VipBuffType buffType = VipBuffType::ReduceUpgradeHero;
    float valuePercent = 0;  // as the player reads it

    bool IsRatio() const { return isRatio > 0; }
    float Value() const { return IsRatio() ? valuePercent / 100 : valuePercent; }
    static void Describe(Type<VipBuffItemData>& t) {
        t.Base<BaseItemData>();
        t.Field("is_ratio", &VipBuffItemData::isRatio);
        t.Field("is_reduce", &VipBuffItemData::isReduce);
        t.Field("buff_type", &VipBuffItemData::buffType);
        t.Field(Column::value, &VipBuffItemData::valuePercent);
    }

    // ---- nobody calls these at present ----
    bool IsReduce() const { return isReduce > 0; }
};
TABLE_RECORD(VipBuffItem, VipBuffItemData);

// Each of its rows names one buff.
struct VipItemData : BaseItemData {
    ShopItemData priceItem;
    std::vector<int> buffsId;

    void AddData(const CsvRow& row) {
        if (int buff = 0; row.Read("item_buff_id", buff)) buffsId.push_back(buff);
    }
    static void Describe(Type<VipItemData>& t) { t.Base<BaseItemData>(); }

    // ---- nobody calls these at present ----
    float VipPoint() const { return priceItem.price; }
    std::vector<const VipBuffItemData*> GetBuffsItem() const {
        std::vector<const VipBuffItemData*> buffs;
        for (int buff : buffsId)
            if (buff >= 0) buffs.push_back(BaseData::Instance().GetTableRow<TableKind::VipBuffItem>(buff));
        return buffs;
    }
};
TABLE_RECORD(VipItem, VipItemData);
