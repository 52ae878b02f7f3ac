#include "cloud/cloud_steps.h"

#include "cloud/auth.h"
#include "engine/core/app.h"
#include "engine/scene/world.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_manager.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/global_function.h"
#include "services/game_analytics.h"

namespace {

struct UnsentWatch final : Referable {
    UnsentWatch() {
        const Action send(this, &UnsentWatch::Send);
        Connectivity::askAgain += send;
        EventManager::UserInfoChanged += send;  // he has signed in
        App::paused += {this, "back", [this](bool isAway) {
                            if (!isAway) Send();
                        }};
    }
    void Send() {
        if (!Auth::IsUserLoggedIn || !GlobalFunction::IsConnected()) return;
        for (const UnsentWork* work : FeatureRow<UnsentWork>::All())
            if (work->isWaiting()) work->send({});
    }
};
const FeatureRow<StartStep> kWatch{
    {.moment = StartMoment::DataRead, .run = [] { Scene().Service<UnsentWatch>().Send(); }}};

}  // namespace

Routine WaitForPlatform(float seconds) {
    const double latest = Scene().RealTime() + seconds;
    co_await Until([latest] { return GameAnalytics::IsStartSettled() || Scene().RealTime() >= latest; });
}
