// "set tutorial off" in a play that is about something else.
#include "engine/play/play.h"
#include "player/base_user.h"

PLAY_SWITCH(tutorial) {
    if (words[0] != "on" && words[0] != "off") return "is on or off";
    TutorialData::isSwitchedOff = words[0] == "off";
    if (BaseUser::Instance().IsDataLoaded()) BaseUser::Instance().TutorialData.RefreshData();
    return "";
}
