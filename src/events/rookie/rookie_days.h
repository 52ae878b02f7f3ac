// A newcomer's seven days as they pass: their clock, the missions of each, and what counts for those.
#pragma once
#include "data/records/rookie_rush.h"
#include "events/festivals/event_quests.h"

class EventRookieRushData;
struct RookieMissionRecord;

// A mission by its place, which stays good whatever becomes of the record.
struct RookieMission {
    int day = 1;
    int index = 0;

    // None while that day has not opened.
    static std::vector<RookieMission> OfDay(int day);
    const QuestEventRookieRushData& Row() const;
    RookieMissionRecord& Saved() const;
    QuestState State() const;
    // What can be claimed comes first, then what is for sale, what is unfinished, and what is done with.
    int SortKey() const;
    std::string GetNameQuest() const;

    // One more of what it asks for.
    void CountOne() const;
    // Gives its rewards and answers them; nothing unless it is complete.
    std::vector<GiftItem> ClaimGifts() const;
};

struct RookieDays {
    static EventRookieRushData& Record();
    // His time is not over, and it is the server's clock that says so.
    static bool IsRunning();
    // And there is the network that they need.
    static bool CanBeEntered();
    // Opens the next day if it is due, and lets the missions of all open days count. The map and the screen
    // both come here, so that one midnight opens one day.
    static void OpenDueDay();

    // A video that is still to be watched counts as something to claim.
    static bool HasClaimableQuestInDay(int day);
    static bool HasClaimableQuest();
};
