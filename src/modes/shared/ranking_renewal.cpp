#include "modes/shared/ranking_renewal.h"

#include "engine/core/app.h"
#include "framework/device/connectivity.h"

RankingRenewal::RankingRenewal(Action read) : read(std::move(read)) {
    App::backgroundChanged += {this, &RankingRenewal::OnBackgroundChanged};
    seasonBegan += {this, &RankingRenewal::Ask};
}

void RankingRenewal::OnBackgroundChanged(bool isAway) {
    if (!isAway) Ask();
}

void RankingRenewal::Done(bool isRead) {
    const Action again{this, &RankingRenewal::Ask};
    Connectivity::askAgain -= again;
    if (!isRead) Connectivity::askAgain += again;
}
