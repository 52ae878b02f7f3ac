#include "home/invitations.h"

#include <string>

#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "home/popup_director.h"

static std::string KeyOfLook(std::string_view button) { return "looked_on_" + std::string(button); }
static int DayOfLook() { return static_cast<int>(TimeManager::Instance().NowInDays()); }

bool Invitations::Invites(std::string_view button, bool isAny) {
    return isAny && Preferences::Instance().GetInt(KeyOfLook(button)) != DayOfLook();
}

bool Invitations::InvitesOutsideGame(std::string_view button, bool isAny) {
    return Invites(button, isAny) && !PopupDirector::IsFirstDay();
}

void Invitations::MarkSeen(std::string_view button) {
    Preferences::Instance().SetInt(KeyOfLook(button), DayOfLook());
}
