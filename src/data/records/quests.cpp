/*
 * Reads quests whose levels are spread over several rows. ParseData takes the list of targets from
 * a row, while AddData adds the count and the rewards of one level, which GetRawRewards later
 * gives out together. Quests for a dragon also keep each row as a record of its own, and those of
 * the seven days add the day.
 */
#include "data/records/quests.h"

#include "data/data_utils.h"
#include "data/names/columns.h"

// Not those of an item: here "type" is what the quest counts.
void QuestItemData::Describe(Type<QuestItemData>& t) {
    t.Field(Column::ITEM_ID, &QuestItemData::ItemId);
    t.Field(Column::quantity, &QuestItemData::quantity);
    t.Field(Column::order, &QuestItemData::order).Lenient();
    t.Field(Column::loop, &QuestItemData::loop).Lenient();
    t.Field(Column::description, &QuestItemData::description);
    t.Field(Column::type, &QuestItemData::questType).Lenient();
    t.Field(Column::target, &QuestItemData::targetType).Lenient();
}

void QuestItemData::ParseData(const CsvRow& row) {
    // Both separators lead into the same flat list, so the grouping is lost. An empty cell leaves
    // `subjects` empty, which means any target.
    for (std::string_view group : Split(row.Find(Column::victim).value_or(""), Column::SPLIT_LIST_CHAR))
        for (std::string_view piece : Split(group, Column::SPLIT_ITEM))
            if (!piece.empty() && !ParseNumber(piece, subjects.emplace_back()))
                row.Fault(Column::victim, "is no list of whole numbers");
}

void QuestItemData::AddData(const CsvRow& row) {
    constexpr int kLastLevel = 999;
    // The count is added even when the row has no reward. Lists of different length make
    // GetRawRewards return null.
    if (int count = 0; row.Read(Column::count, count)) counts.push_back(count);
    const std::string_view rewards = row.Find(Column::reward).value_or("");
    int level = 0;
    if (!row.Read(Column::id, level) || rewards.empty()) return;
    // The level becomes an index below, so the limit keeps a mistyped id from growing the list
    // without bound.
    if (level < 0 || level > kLastLevel) return row.Fault(Column::id, "is no level");
    const auto place = static_cast<size_t>(level);
    // Rows may come in any order: level 2 on an empty list makes three places, and the lower ones
    // wait for their own rows.
    if (listRewards.size() <= place) listRewards.resize(place + 1);
    for (std::string_view piece : Split(rewards, Column::SPLIT_LIST_CHAR)) {
        const std::optional<BaseItem> reward = DataUtils::ParseSplitFromString(piece, Column::SPLIT_ITEM);
        if (!reward) return row.Fault(Column::reward, "is no list of items (id_quantity_type)");
        listRewards[place].push_back(*reward);
    }
}

bool QuestItemData::IsMapCampaignQuest() const {
    return questType == QUEST_TYPE::COMPLETE &&
           (targetType == TARGET_TYPE::MAP || targetType == TARGET_TYPE::MAP_NIGHTMARE ||
            targetType == TARGET_TYPE::MAP_CHALLENGE);
}

void QuestUnlockDragonItemData::Describe(Type<QuestUnlockDragonItemData>& t) {
    t.Base<QuestItemData>();
    t.Field("tower_id", &QuestUnlockDragonItemData::IdTower).Lenient();
}

void QuestUnlockDragonItemData::AddData(const CsvRow& row) {
    // The base gathers the levels of the whole quest; the rest of the method stores the same row
    // as a single quest.
    QuestItemData::AddData(row);
    auto single = CSVReader::Parse<QuestUnlockDragonItemData>(row);
    single.type = type;
    row.Read(Column::id, single.id);
    // Picks the overload that takes a record, which appends to `ItemsData`, so this is no
    // recursion.
    AddData(std::move(single));
}

void SevenDayQuestItemData::Describe(Type<SevenDayQuestItemData>& t) {
    t.Base<QuestItemData>();
    t.Field(Column::day_id, &SevenDayQuestItemData::DayIndex);
}
