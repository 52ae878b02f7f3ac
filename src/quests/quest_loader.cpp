// The tables of the quests. Those of the growth package come with the shop's plans.
#include "data/data_storage.h"
#include "data/names/columns.h"
#include "data/records/quests.h"
#include "events/festivals/event_quests.h"

// Fills one table from each quest file and then derives the numbers of quests for the
// configuration. The numbers have to come last, since they are read back from the tables that the
// lines above them fill.
class QuestDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::QuestNormal>().GroupedBy("quest/quest", Column::ITEM_ID);
        load.Into<TableKind::QuestAchievement>().GroupedBy("quest/achievement", Column::ITEM_ID);
        load.Into<TableKind::QUEST_DAILY>().GroupedBy("quest/daily_quests", Column::ITEM_ID);
        load.Into<TableKind::QUEST_WEEKLY>().GroupedBy("quest/weekly_quests", Column::ITEM_ID);
        load.Into<TableKind::TrialOfGodAchievement>().GroupedBy("quest/trial_of_god_achievement",
                                                                Column::ITEM_ID);
        load.Into<TableKind::NewYearQuestDaily>().GroupedBy("quest/new_year_daily_quests", Column::ITEM_ID);
        load.Into<TableKind::NewYearAchievementQuest>().GroupedBy("quest/new_year_achievement_quests",
                                                                  Column::ITEM_ID);
        load.Into<TableKind::QuestEventToG>().GroupedBy("quest/quest_event_trial_of_god", Column::ITEM_ID);
        load.Into<TableKind::UnlockDragonTower>().GroupedBy("quest/unlock_dragon_tower", Column::ITEM_ID);
        // The two event tables are grouped by their column "index", where the others use ITEM_ID.
        load.Into<TableKind::QuestEventColosseum>().GroupedBy("event/quest_colosseum", "index");
        load.Into<TableKind::QuestEventSummer>().GroupedBy("event/quest_summer", "index");

        ConfigQuest& config = BaseData::Instance().configQuest;
        // This number comes from the storage itself; the four below are worked out from the
        // highest id of one table each.
        config.MaxNumberQuest = BaseData::Instance().GetNumberQuest();
        config.MaxNumberDailyQuest = NumberAfterLastId(TableKind::QUEST_DAILY);
        config.MaxNumberWeeklyQuest = NumberAfterLastId(TableKind::QUEST_WEEKLY);
        config.MaxNumberNewYearDailyQuest = NumberAfterLastId(TableKind::NewYearQuestDaily);
        config.MaxNumberNewYearAchievementQuest = NumberAfterLastId(TableKind::NewYearAchievementQuest);
    }

    // Answers the highest id plus one, which is not the number of rows when ids have gaps: 0, 1
    // and 4 give 5. The order of the rows does not matter, and an empty table gives 0.
    static int NumberAfterLastId(TableKind table) {
        int count = 0;
        for (const QuestItemData* quest : BaseData::Instance().GetTableRows<QuestItemData>(table))
            count = std::max(count, quest->id + 1);
        return count;
    }
};
DATA_LOADER(QuestDataLoader, LoadOrder::Own);
