#include "cloud/cloud_steps.h"

#include "engine/scene/world.h"
#include "services/game_analytics.h"

Routine IEWaitForPlatform(float seconds) {
    const double latest = Scene().RealTime() + seconds;
    co_await Until([latest] { return GameAnalytics::IsStartSettled() || Scene().RealTime() >= latest; });
}
