/*
 * Posts NextOnlineSecond from the frame loop as soon as the clock stands a second or more away
 * from the last post, ahead or behind. In a test build, a key also opens the analytics scene.
 */
#include "framework/time/second_ticker.h"

#include "data/build_settings.h"
#include "data/names/scene_names.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"

REGISTER_COMPONENT(SecondTicker);

void SecondTicker::OnWake() {
    Object().isPersistent = true;
    _lastTime = TimeManager::Instance().Now();
}

void SecondTicker::Frame() {
    DateTime now = TimeManager::Instance().Now();
    // The server may have set it back by days.
    if (std::chrono::abs(now - _lastTime) >= std::chrono::seconds(1)) {
        // Takes the current moment instead of adding a second, so a jump of an hour gives one
        // event and not 3600.
        _lastTime = now;
        PostEvent(this, EventID::NextOnlineSecond);
    }
    const BuildSettings& build = BuildSettings::Instance();
    if (build.IsTest && build.IsShowAnalyticsPopup && Touches::KeyPressed('a'))
        SSSceneManager::Instance().PopUp(SceneNameConstants::AnalyticsGameScene);
}
