// What the player has done in the days, weeks and seasons that have ended last. A clock may have run ahead
// for a single start: when it is right again, a period comes a second time, and everything stands as he left
// it.
//
//     const WeeklyQuestUserData done = record;
//     record.ResetQuest();
//     PastPeriod::Turn(done, lastWeek, thisWeek, record);
#pragma once
#include "player/record.h"

struct PastPeriod {
    // Keeps what was done in the one that has ended. Answers what was done in the one that begins, or null
    // when it is new.
    static Json Turn(const std::string& what, int64_t ended, int64_t begun, const Json& done);
    // The same for a whole record. False when the period is new: then `before` stays as it is.
    static bool Turn(const StoredRecord& done, int64_t ended, int64_t begun, StoredRecord& before);
    // For what a period brings once: whether it begins for the first time.
    static bool IsNew(const std::string& what, int64_t ended, int64_t begun);
};
