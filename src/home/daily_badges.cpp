/*
 * Stores per button name the number of the day it was last looked at; an invitation shows while
 * that number differs from today's, so MarkSeen silences it until the day changes.
 */
#include "home/daily_badges.h"

#include <string>

#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "home/popup_director.h"

static std::string KeyOfVisit(std::string_view button) { return "looked_on_" + std::string(button); }
static int DayNumberToday() { return static_cast<int>(TimeManager::Instance().NowInDays()); }

bool DailyBadges::ShowsToday(std::string_view button, bool isAny) {
    return isAny && Preferences::Instance().GetInt(KeyOfVisit(button)) != DayNumberToday();
}

bool DailyBadges::ShowsAfterFirstDay(std::string_view button, bool isAny) {
    // The stored day is shared with ShowsToday, so MarkSeen answers both.
    return ShowsToday(button, isAny) && !PopupDirector::IsFirstDay();
}

void DailyBadges::MarkSeen(std::string_view button) {
    Preferences::Instance().SetInt(KeyOfVisit(button), DayNumberToday());
}
