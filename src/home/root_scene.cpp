#include "home/root_scene.h"

#include "data/lock_scene.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/log.h"
#include "framework/device/device.h"
#include "framework/device/diagnostics.h"
#include "framework/events/event_dispatcher.h"
#include "home/app_start.h"
#include "player/base_user.h"

REGISTER_COMPONENT(RootScene);

void RootScene::Describe(Type<RootScene>& t) {
    t.Base<SSSceneManager>();
    t.Field("ShieldBg", &RootScene::ShieldBg);
}

void RootScene::OnWake() {
    if (LockScene::Instance().IsTest) Log::IsTest = true;
    SSSceneManager::OnWake();
    Label::translate = LocalizeUtils::Translate;
    App::paused += {this, &RootScene::OnPause};
    DeviceUtils::AutoSetupDevice();
}

void RootScene::OnFirstSceneLoad() {
    SSSceneManager::OnFirstSceneLoad();
    Start(AppStart::IEStart());
    if (LockScene::Instance().ShowFPS) Object().Add<FPS>();
}

bool RootScene::IsDataLoaded() const { return BaseUser::Instance().IsDataLoaded(); }

void RootScene::OnPause(bool isPaused) { PostEvent(this, EventID::OnApplicationPause, isPaused); }
