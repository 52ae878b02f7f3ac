// What the player has done in each of the last days, weeks and seasons. A clock may have run ahead for a
// single start, or somebody turns it to and fro: whenever it comes back to a period, everything stands as he
// left it. So whatever begins anew with a period pays once in it, and a wrong clock takes nothing for good.
//
//     const ColosseumUserData done = record;
//     record.BeginStages();
//     PastPeriod::EndAndBegin(done, lastSeason, thisSeason, record);
#pragma once
#include "platform/device_clock.h"
#include "player/energy.h"

struct PastPeriod {
    // Null when he has not been in that one.
    static Json Find(const std::string& what, int64_t period);
    static void Keep(const std::string& what, int64_t period, const Json& done);
    // Keeps what was done in the one that has ended, and finds what was done in the one that begins.
    static Json EndAndBegin(const std::string& what, int64_t ended, int64_t begun, const Json& done);
    // The same for a whole record. False when the period is new: then `before` stays as it is.
    static bool EndAndBegin(const StoredRecord& done, int64_t ended, int64_t begun, StoredRecord& before);
    // The number of that day, for whoever counts by it. A day that gets another date, as the network tells
    // it, keeps its number.
    static int64_t DayOf(DateTime date);
    static int64_t Today();
    static void KeepNumberOfToday(DateTime dateBefore);
    // A day begins with `refilled` energy, without what he has used on it already. One to which the clock
    // goes back stands as he left it.
    static void BeginEnergyDay(EnergyType type, int64_t ended, int64_t begun, int refilled);
};
