/*
 * Sends work that waits on the device once the player is signed in and connected, and lets
 * routines wait for the platform. Every trigger leads to the same Send, which asks each piece of
 * work afresh whether it is waiting, so a trigger too many sends nothing that is already settled.
 */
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
        App::backgroundChanged += {this, "back", [this](bool isAway) {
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
    {.moment = StartMoment::DataRead, .run = [] { World::Instance().Service<UnsentWatch>().Send(); }}};

}  // namespace

Routine WaitForPlatform(float seconds) {
    const double latest = World::Instance().RealTime() + seconds;
    // The caller is not told which of the two ended the wait; ForcedUpdate asks IsStartSettled
    // again for that reason.
    co_await Until(
        [latest] { return GameAnalytics::IsStartSettled() || World::Instance().RealTime() >= latest; });
}
