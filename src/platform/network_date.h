// What the network says of the machine's date, where it can be had without asking anybody.
#pragma once
#include "engine/core/signal.h"
#include "platform/device_clock.h"

struct NetworkDate {
    // None where nobody vouches for what the player has set.
    static std::optional<DateTime> Now();
    static inline std::function<DateTime()> told;  // tests put their own in its place
    // As on a page. Elsewhere the machine knows it as soon as it is online, unless somebody has set it by
    // hand.
    static bool ComesFromServer() { return DeviceClock::SteadyNow().run.empty(); }
    // Whoever serves a world for friends has told it in this run.
    static inline bool isToldByWorld = false;
    static bool IsTold() { return isToldByWorld || Now(); }
    // The machine's date has run too far ahead of all that anybody has vouched for: the player's own world
    // has no time to give for it.
    static inline bool isDoubted = false;
    // How much of that world's date is only what the player has set: days that have neither passed nor been
    // given to him. Below 0 where it is behind those that he has had. Days, weeks, seasons and events do not
    // count them.
    static inline std::chrono::milliseconds unconfirmedTime{};
    // The network has told the date after the start, or after a sleep, and the world's clock is put right:
    // this is its time.
    static inline Signal<DateTime> corrected;
};
