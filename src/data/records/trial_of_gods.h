// What the trial of gods gives and sells. Its settings and the gods' skills are in gods.h.
#pragma once
#include "data/records/shop.h"

// What emptying a god's health gives: the first record for the first time, the last one from then on.
struct TrialOfGodsReward {
    int indexReset = 0;
    std::vector<BaseItem> rewards;

    void SetData(const CsvRow& row);
    void ParseData(const CsvRow& row) { SetData(row); }
    static void Describe(Type<TrialOfGodsReward>&) {}
};
TABLE_RECORD(TrialOfGodsRewardConfig, TrialOfGodsReward);

// One thing that a chest may hold.
struct ChestReward {
    int typeChest = 0;
    int itemType = 0;
    int quantityMin = 0;
    int quantityMax = 0;  // never reached, unless it is the least too
    float dropRate = 0;   // from 0 to 1
};

// A kind of chest. Its id is the chest's item type.
struct TrialOfGodsChestReward : BaseItemData {
    std::vector<ChestReward> ItemRewardData;

    // What one of them holds; drawn anew by each call.
    std::vector<GiftItem> Open() const;
    void ParseData(const CsvRow& row);
    void AddData(const CsvRow& row);
    static void Describe(Type<TrialOfGodsChestReward>&) {}
};
TABLE_RECORD(TrialOfGodsChestReward, TrialOfGodsChestReward);

// What Zirozo coins buy. Its id is its place; that of the item stands in its first row.
struct TrialOfGodExchangeItemData : BaseItemData {
    int limitNumberInDay = 0;
    int priceItem = 0;
    int runeStar = 0;                                   // above 0: it is a rune
    std::vector<TrialOfGodExchangeItemData> ItemsData;  // each of its rows by itself

    void AddData(const CsvRow& row) { AddData(row.Read<TrialOfGodExchangeItemData>()); }
    void AddData(TrialOfGodExchangeItemData record) { ItemsData.push_back(std::move(record)); }
    static void Describe(Type<TrialOfGodExchangeItemData>& t);
};
TABLE_RECORD(TrialOfGodExchange, TrialOfGodExchangeItemData);

// The first is paid with a video; of the second one picks one of three gifts, and gets the fourth.
TABLE_RECORD(TrialOfGodBundle, SaleBundleItemData);
