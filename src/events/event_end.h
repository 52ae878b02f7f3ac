// How an event ends: what the player has reached there and not taken comes to him, and the map of the world
// tells him so. What that is, each event says beside itself:
//
//     static const FeatureRow<EventEnd> kEnd{{.type = EventType::EventSummer, .pay = [] { ... }}};
#pragma once
#include "data/event_type.h"
#include "framework/rows/feature_row.h"
#include "player/events/event_record.h"

struct EventEnd {
    EventType type = EventType::NONE;
    // Gives him all of it, and answers what it was.
    EndedEvent (*pay)() = nullptr;
    int order = 0;

    static void GiveUnclaimed(EventType type);
    // Has the map tell him of it. Also for what ends without being an event of the schedule.
    static void ShowOnMap(EndedEvent end);
    // The name of quests that begin anew, and so never end.
    static constexpr std::string_view kQuests = "quest/title";
};
