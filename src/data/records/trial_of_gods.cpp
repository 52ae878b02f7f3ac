/*
 * Reads the trial's rewards, chests and exchange goods from table rows, and draws what a chest
 * holds. Rewards and chests find their columns by a word within the name, while the exchange goods
 * use described fields. Open relies on the rates that AddData has already brought down to the
 * range from 0 to 1.
 */
#include "data/records/trial_of_gods.h"

#include "data/formulas/random_utils.h"
#include "data/names/columns.h"

// From the last column that has this word in its name.
template <class V>
static void ReadColumnWith(const CsvRow& row, std::string_view word, V& value) {
    // A later match overwrites an earlier one; without a match the value stays as it was.
    for (std::string_view column : row.Table().Columns())
        if (column.find(word) != column.npos) row.Read(column, value);
}

void TrialOfGodsReward::SetData(const CsvRow& row) {
    // Each call adds one reward, while indexReset is simply set again.
    BaseItem& reward = rewards.emplace_back();
    ReadColumnWith(row, "hp_reset", indexReset);
    ReadColumnWith(row, Column::id, reward.id);
    ReadColumnWith(row, Column::quantity, reward.quantity);
    ReadColumnWith(row, Column::type, reward.type);
}

void TrialOfGodsChestReward::ParseData(const CsvRow& row) {
    ReadColumnWith(row, "type_chest", id);
    type = static_cast<ItemType>(id);
}

void TrialOfGodsChestReward::AddData(const CsvRow& row) {
    ChestReward& reward = ItemRewardData.emplace_back();
    ReadColumnWith(row, "type_chest", reward.typeChest);
    ReadColumnWith(row, "quantity_min", reward.quantityMin);
    ReadColumnWith(row, "quantity_max", reward.quantityMax);
    ReadColumnWith(row, Column::type, reward.itemType);  // so the item's column has to follow the chest's
    ReadColumnWith(row, Column::rate, reward.dropRate);
    // The table has percents: 25 becomes 0.25.
    reward.dropRate /= 100;
}

std::vector<GiftItem> TrialOfGodsChestReward::Open() const {
    std::vector<GiftItem> found;
    for (const ChestReward& reward : ItemRewardData) {
        // Each entry is rolled by itself, so a chest may give several things or none.
        if (!RandomUtils::RollChance(reward.dropRate, otherDice)) continue;
        // 2 and 5 give 2, 3 or 4; equal bounds need no draw.
        const int amount = reward.quantityMin < reward.quantityMax
                               ? RandomUtils::Range(reward.quantityMin, reward.quantityMax, otherDice)
                               : reward.quantityMin;
        found.emplace_back(0, amount, static_cast<ItemType>(reward.itemType));
    }
    return found;
}

void TrialOfGodExchangeItemData::Describe(Type<TrialOfGodExchangeItemData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::limit_number_in_day, &TrialOfGodExchangeItemData::limitNumberInDay).Lenient();
    t.Field(Column::PRICE, &TrialOfGodExchangeItemData::priceItem).Lenient();
    t.Field(Column::RUNE_STAR, &TrialOfGodExchangeItemData::runeStar).Lenient();
}
