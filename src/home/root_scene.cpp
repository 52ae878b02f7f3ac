/*
 * Adds the game's own start and bookkeeping to the general scene manager. OnWake sets up logging,
 * translation and the device; OnFirstSceneLoad then switches on the diagnostics and runs the Boot
 * steps. Each scene opened through PopUp or AddScreen is first noted with PopupDirector, so that
 * it counts as seen today.
 */
#include "home/root_scene.h"

#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/log.h"
#include "engine/storage/preferences.h"
#include "framework/device/device.h"
#include "framework/device/diagnostics.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/rows/start_steps.h"
#include "home/main_menu.h"
#include "home/popup_director.h"
#include "player/base_user.h"
#include "services/app_start.h"

REGISTER_COMPONENT(RootScene);

void RootScene::Describe(Type<RootScene>& t) {
    t.Base<SSSceneManager>();
    t.Field("ShadeBg", &RootScene::ShadeBg);
    t.Field("LogGo", &RootScene::LogGo);
}

void RootScene::OnWake() {
    // Comes before the base class wakes, so that its log already follows the setting.
    if (BuildSettings::Instance().IsTest) Log::IsTest = true;
    SSSceneManager::OnWake();
    Label::translate = LocalizeUtils::Translate;
    App::backgroundChanged += {this, &RootScene::OnBackgroundChanged};
    DeviceUtils::AutoSetupDevice();
}

void RootScene::PopUp(std::string_view scene, Data data, SSCallBackDelegate onActive,
                      SSCallBackDelegate onDeactivated) {
    // Names without a row among the map's popups are ignored by Note, so any scene may be passed.
    PopupDirector::Note(scene);
    SSSceneManager::PopUp(scene, std::move(data), std::move(onActive), std::move(onDeactivated));
}

void RootScene::AddScreen(std::string_view scene, Data data, SSCallBackDelegate onActive,
                          SSCallBackDelegate onDeactivated) {
    PopupDirector::Note(scene);
    SSSceneManager::AddScreen(scene, std::move(data), std::move(onActive), std::move(onDeactivated));
}

void RootScene::OnFirstSceneLoad() {
    SSSceneManager::OnFirstSceneLoad();
    Start(AppStart::ReportWhenSettled());
    // Must come before ShowDiagnostics, which reads ShowLog to decide on the viewer.
    if (Preferences::Instance().GetInt(PlayerPrefsConstants::UNLOCK_LOG_INIT) > 0) {
        BuildSettings::Instance().SetLog(true);
        Log::Info("[Log] Set show log init");
    }
    ShowDiagnostics();
    EventManager::PlayerRestored += {this, &RootScene::HandleOnRestoreData};
    FeatureRow<StartStep>::Run(StartMoment::Boot);
}

void RootScene::ShowDiagnostics() {
    const BuildSettings& build = BuildSettings::Instance();
    // Looks for an existing counter first, so a repeated call does not add a second one.
    if (build.ShowFPS && !Get<FPS>()) Object().Add<FPS>();
    LogGo->SetActive(build.ShowLog);
    // Only ever switches on: hiding the log later leaves IsTest as it was.
    Log::IsTest |= build.ShowLog;  // whoever reads it wants all of it
}

void RootScene::Init() {
    Log::Info("Root scene init");
    GameLoader::Instance().Init();
}

void RootScene::GiveDueEnergy() { BaseUser::Instance().EnergyUserData.GiveRegainedEnergy(); }

// Texts cached before the restore are dropped, so they are looked up anew.
void RootScene::HandleOnRestoreData() { LocalizeUtils::ClearCachedLocalize(); }

bool RootScene::IsDataLoaded() const { return BaseUser::Instance().IsDataLoaded(); }

// Passes the change on as an event, with true when the game goes to the background and false when
// it returns.
void RootScene::OnBackgroundChanged(bool isAway) { PostEvent(this, EventID::OnApplicationPause, isAway); }
