// What features do when something has happened in the cloud: each a FeatureRow in their own source.
#pragma once
#include <functional>

#include "engine/core/callback.h"
#include "engine/core/enum_names.h"
#include "engine/scene/routine.h"
#include "framework/rows/feature_row.h"

// TournamentConfigured: GameRemoteConfig has read the tournament's settings. EventsScheduled: it has a
// document "event_config".
// ShopVariantsChosen: the shop's tables have to be read again. PlayerForgotten: he has signed out, and his
// records are gone. PlayerReplaced: another copy of his game is in its place.
ENUM(CloudMoment, TournamentConfigured, EventsScheduled, ShopVariantsChosen, PlayerForgotten, PlayerReplaced)

struct CloudStep {
    CloudMoment moment = CloudMoment::EventsScheduled;
    int order = 0;
    std::function<void()> run{};
};

// What waits on this device to be sent under the player's name. It goes out as soon as the cloud is reached,
// wherever he is, and is tried once more before he signs out.
struct UnsentWork {
    int order = 0;
    std::function<bool()> isWaiting{};
    std::function<void(Action tried)> send{};
};

// Ends when the platform's services are ready, or when it has waited so long.
Routine WaitForPlatform(float seconds);
