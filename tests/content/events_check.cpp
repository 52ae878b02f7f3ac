// An event whose record the schedule does not find would never begin a new season.
#include "content/absences.h"
#include "events/event_service.h"
#include "events/season/season_info.h"

ABSENCE_CHECK(EventRecords) {
    for (const auto& entry : NamesOf(EventType{}).Entries()) {
        const auto type = static_cast<EventType>(entry.value);
        if (EventService::HasEventRecord(type))
            absences.Need(!HomeRow<EventRecordSource>::Where(&EventRecordSource::type, type).empty(),
                          "event-record", std::string(entry.name), "events/event_service.h");
    }
}

ABSENCE_CHECK(SeasonBattles) {
    for (EventType type : {EventType::VirenHalloween, EventType::MerryChristmas, EventType::NewYear}) {
        const SeasonInfo& season = SeasonInfo::Of(type);
        absences.Need(season.questScene.empty(), "door", ToText(season.mode), "events/season/hub.cpp");
    }
}
