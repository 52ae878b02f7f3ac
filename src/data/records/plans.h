// The plans that are bought once and pay over time. Their table has the small plan, the big one and the
// growth package, in this order; how far the player has come with each is in player/shop/plan_data.h.
#pragma once
#include "data/records/quests.h"
#include "data/records/shop.h"

// The first row of a plan is its price, each further one a gift.
struct PlanRow : ShopItemData {
    static constexpr int kSmall = 0, kBig = 1, kGrowth = 2;
    std::vector<RewardItemData> Gifts;

    void AddData(const CsvRow& row) { Gifts.push_back(row.Read<RewardItemData>()); }
    // None beyond the last.
    const RewardItemData* GetGiftIndex(int index) const {
        return static_cast<size_t>(index) < Gifts.size() ? &Gifts[static_cast<size_t>(index)] : nullptr;
    }
    // Of gift 1. What is left over by the division is never paid.
    int PaymentOfDay() const {
        const RewardItemData* all = GetGiftIndex(1);
        return all && dayNumberReceive > 0 ? all->quantity / dayNumberReceive : 0;
    }
    static void Describe(Type<PlanRow>& t) { t.Base<ShopItemData>(); }
};
TABLE_RECORD(ShopPlan, PlanRow);

// Gift 0 comes with the purchase. Gift 1 is what all its `dayNumberReceive` days pay together.
struct DailyPlanRow : PlanRow {
    BaseItem GetGiftPurchase() const { return Gifts.at(0); }
};

// Its gifts are only shown: the rubies and the topaz that all its quests pay together.
struct GrowthItemData : PlanRow {
    std::vector<QuestItemData> QuestData;

    void AddQuestData(const std::vector<QuestItemData>& list) {
        QuestData.insert(QuestData.end(), list.begin(), list.end());
    }
    // Nothing beyond the last quest.
    std::vector<GiftItem> GetGiftQuest(int index) const {
        if (static_cast<size_t>(index) >= QuestData.size()) return {};
        const auto* levels = QuestData[static_cast<size_t>(index)].GetRawRewards();
        return levels && !levels->empty() ? levels->front() : std::vector<GiftItem>();
    }
};
