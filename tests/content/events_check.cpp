// An event that lacks one of its parts would never open, or never begin a new season.
#include <nlohmann/json.hpp>

#include "content/absences.h"
#include "engine/core/content.h"
#include "engine/core/json.h"
#include "events/event_service.h"
#include "events/holidays/holiday_info.h"

ABSENCE_CHECK(PartsOfEvents) {
    // A missing settings file ends the check at value(), which throws when there is nothing to
    // read.
    const Json calendar = JsonTree::TryParse(Content::Read("settings/remote.json").value())["calendar"];
    for (const auto& entry : NamesOf(EventType{}).Entries()) {
        const auto type = static_cast<EventType>(entry.value);
        const std::string name(entry.name);
        if (type == EventType::NONE) continue;
        // The calendar names an event by its number, so it is compared with the value of the entry
        // and not with its name. One row is enough.
        const bool isScheduled = std::any_of(calendar.begin(), calendar.end(),
                                             [&](const Json& row) { return row.at("event") == entry.value; });
        absences.Need(isScheduled, "calendar", name, "settings/remote.json");
        // These two have their doors on the map.
        if (type == EventType::Tournament || type == EventType::DailyDungeon) continue;
        // A type may have several rows, and the scene of each has to exist. Without any row the
        // loop below asks nothing, so that lack needs a question of its own.
        const auto rows = FeatureRow<EventRow>::Where(&EventRow::type, type);
        absences.Need(!rows.empty(), "event", name, "events/event_service.h");
        for (const EventRow* row : rows) absences.NeedScene(std::string(row->scene), name);
    }
}

ABSENCE_CHECK(SeasonBattles) {
    for (EventType type : {EventType::VirenHalloween, EventType::MerryChristmas, EventType::NewYear}) {
        const HolidayInfo& season = HolidayInfo::Of(type);
        absences.Need(season.questScene.empty(), "door", ToText(season.mode),
                      "events/holidays/holiday_hub.cpp");
    }
}
