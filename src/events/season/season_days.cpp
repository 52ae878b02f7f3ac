// What a new day brings in the three seasons, as soon as the player is on the map of the world.
#include "events/event_service.h"
#include "home/world_map_rows.h"
#include "player/base_user.h"

static void TopSeasonsUp(WorldMapScene&) {
    EventData& events = BaseUser::Instance().EventData;
    events.halloweenEventData.CalculateData();
    events.christmasEventData.CalculateData();
    events.newYearEventData.CalculateData();
}
static const HomeRow<WorldMapStep> kSeasonDay{{.moment = VisitMoment::EnergyReloaded, .run = TopSeasonsUp}};

static void RenewNewYearQuests(WorldMapScene&) {
    if (!EventService::Instance().CheckEventOnlineOpen(EventType::NewYear, false)) return;
    NewYearEventData& record = BaseUser::Instance().EventData.newYearEventData;
    record.DailyQuestData.CalculateQuest();
    record.AchievementQuestData.CalculateQuest();
}
static const HomeRow<WorldMapStep> kNewYearDay{{.moment = VisitMoment::Enabling, .run = RenewNewYearQuests}};
