/*
 * Remembers for each button the last day it was looked at, so that it invites once a day: Invites
 * compares the stored day with today's, and MarkSeen stores today's and ends the invitation until
 * the day number changes.
 */
#include "home/invitations.h"

#include <string>

#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "home/popup_director.h"

static std::string KeyOfVisit(std::string_view button) { return "looked_on_" + std::string(button); }
static int DayNumberToday() { return static_cast<int>(TimeManager::Instance().NowInDays()); }

bool Invitations::Invites(std::string_view button, bool isAny) {
    return isAny && Preferences::Instance().GetInt(KeyOfVisit(button)) != DayNumberToday();
}

bool Invitations::InvitesOutsideGame(std::string_view button, bool isAny) {
    return Invites(button, isAny) && !PopupDirector::IsFirstDay();
}

void Invitations::MarkSeen(std::string_view button) {
    Preferences::Instance().SetInt(KeyOfVisit(button), DayNumberToday());
}
