// What the local services say from afar: the values of content/settings/remote.json, and the schedule of the
// events, worked out from the calendar there. Before the fetch a play may change them:
//
//     set remote.KEY VALUE     "none" takes the key away
//     set event N              opens that event whatever the calendar says
#pragma once
#include "platform/device_clock.h"
#include "platform/remote_config.h"

struct LocalCalendar {
    // The document "event_config": every event with its running or its next window. An entry of the calendar
    // has the number of its "event" and the "days" that it lasts, from a day "yearly" ("10-20") or "every" so
    // many days "since" a date; without "days" it is always open.
    static Json Schedule(const Json& calendar, DateTime now);
};

// The text that a fetch would give for the key now; empty when there is none.
std::string LocalRemoteValue(const std::string& key);
