// What a new day brings in the three seasons, on the map of the world and on their own screens.
#include "events/event_service.h"
#include "events/holidays/holiday_info.h"
#include "framework/rows/world_map_rows.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"

// Refreshes all three records without asking whether their seasons are open.
static void BeginHolidaysDay() {
    EventData& events = BaseUser::Instance().EventData;
    events.halloweenEventData.RefreshNewDay();
    events.christmasEventData.RefreshNewDay();
    events.newYearEventData.RefreshNewDay();
}

static void RenewNewYearQuests() {
    // While New Year is closed its quests are left alone: nothing is given out or prepared.
    if (!EventService::Instance().IsEventOpen(EventType::NewYear, false)) return;
    NewYearEventData& record = BaseUser::Instance().EventData.newYearEventData;
    // Has to come before PrepareQuests, which readies the list for the new day; gifts of
    // yesterday's finished quests could be lost after it. Only the daily quests are paid out here,
    // while the achievements are just prepared.
    QuestManager::GiveUnclaimed(QuestType::NewYearDailyQuest, record.DailyQuestData, TimeManager::kDay);
    record.DailyQuestData.PrepareQuests();
    record.AchievementQuestData.PrepareQuests();
}

void HolidayInfo::BeginDay() {
    BeginHolidaysDay();
    RenewNewYearQuests();
}
// The map runs it at this moment of a visit; as BeginDay is a member of HolidayInfo, other screens
// can call the same steps.
static const FeatureRow<WorldMapStep> kHolidayDay{
    {.moment = VisitMoment::EnergyReloaded, .run = [](WorldMapScene&) { HolidayInfo::BeginDay(); }}};
