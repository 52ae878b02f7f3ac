/*
 * Runs one read action whenever the app returns to the foreground, the clock is corrected or a
 * season begins. Done ends each read and, after a failure, also listens for the network.
 */
#include "modes/shared/ranking_renewal.h"

#include "engine/core/app.h"
#include "framework/device/connectivity.h"
#include "framework/time/time_manager.h"

RankingRenewal::RankingRenewal(Action read) : read(std::move(read)) {
    App::backgroundChanged += {this, &RankingRenewal::OnBackgroundChanged};
    TimeManager::corrected += {this, &RankingRenewal::Ask};
    seasonBegan += {this, &RankingRenewal::Ask};
}

void RankingRenewal::OnBackgroundChanged(bool isAway) {
    if (!isAway) Ask();
}

void RankingRenewal::Done(bool isRead) {
    const Action again{this, &RankingRenewal::Ask};
    // Taken off in either case, so that several failures in a row leave one subscription and a
    // success leaves none.
    Connectivity::askAgain -= again;
    if (!isRead) Connectivity::askAgain += again;
}
