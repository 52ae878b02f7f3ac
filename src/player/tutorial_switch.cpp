// "set tutorial off" in a play that is about something else.
#include "engine/play/play.h"
#include "engine/scene/world.h"
#include "player/base_user.h"

static Routine IESkipTutorial() {
    co_await Until([] { return BaseUser::Instance().IsDataLoaded(); });
    BaseUser::Instance().TutorialData.SkipAll();
}

PLAY_SWITCH(tutorial) {
    if (words[0] != "off") return "can only be switched off";
    Scene().Start(IESkipTutorial());
    return "";
}
