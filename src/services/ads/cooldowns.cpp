#include "services/ads/cooldowns.h"

#include <cmath>
#include <utility>

#include "framework/time/timer_service.h"

void IRequestStrategy::Request() {
    if (std::exchange(isWaiting, true)) return;
    // Never within this call: a format that fails at once would ask again without end.
    TimerService::Instance().Invoke(this, &IRequestStrategy::OnWaited, std::max(NextDelay(), 0.001f));
}

void IRequestStrategy::OnWaited() {
    if (isCancelled) return;
    isWaiting = false;
    OnRequest();
}

float ExponentialCooldown::NextDelay() {
    return static_cast<float>(std::trunc(std::pow(_baseValue, std::min(_maxRetryAttempt, ++_retryAttempt))));
}
