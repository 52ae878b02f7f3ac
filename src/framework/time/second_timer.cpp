/*
 * Posts NextOnlineSecond from the frame loop once at least a second has passed since the last
 * post; a longer gap still gives one event.
 */
#include "framework/time/second_timer.h"

#include "framework/events/event_dispatcher.h"

REGISTER_COMPONENT(Timer);

void Timer::OnWake() {
    Object().isPersistent = true;
    _lastTime = TimeManager::Instance().Now();
}

void Timer::Frame() {
    DateTime now = TimeManager::Instance().Now();
    if (now - _lastTime < std::chrono::seconds(1)) return;
    _lastTime = now;
    PostEvent(this, EventID::NextOnlineSecond);
}
