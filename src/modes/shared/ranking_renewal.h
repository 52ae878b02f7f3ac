// Has a ranking that stays open read anew when the phone has slept, and when a new season begins. The network
// may come back later than the player: then it is read as soon as there is one.
#pragma once
#include "engine/core/signal.h"

class RankingRenewal final : public Referable {
  public:
    static inline Signal<> seasonBegan;

    // `read` ends with Done.
    explicit RankingRenewal(Action read);
    void Done(bool isRead);

  private:
    void OnBackgroundChanged(bool isAway);
    void Ask() { read(); }

    const Action read;
};
