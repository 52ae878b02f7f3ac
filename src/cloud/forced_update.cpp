/*
 * Asks the cloud for the lowest version it still serves and holds an older game behind the update
 * popup. IECheckUpdate waits for the platform, sends the request and passes the number to
 * StopGameIfOlder, which leads through StopGame to KeepPopupOpen. The flag _isForceUpdate is never
 * taken back here, so KeepPopupOpen can be called again to restore the popup.
 */
#include "cloud/forced_update.h"

#include "cloud/cloud_steps.h"
#include "cloud/cloud_values.h"
#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/device/social_links.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "platform/cloud.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(ForcedUpdate);

Routine ForcedUpdate::IECheckUpdate() {
    co_await WaitForPlatform(11);
    co_await NextFrame();
    if (!GameAnalytics::IsStartSettled()) {
        Log::Info(
            "[ForceUpdate] the platform's services are not ready; the version is asked for all the same");
        co_await NextFrame();
    }
    const auto lowest = std::make_shared<std::optional<int>>();
    auto hear = [lowest](const CloudFunctions::Result& reply) {
        // Any reply fills the optional, so the wait below ends even when the reply holds no
        // version.
        ParseNumber(CloudValue::Text(CloudValue::Child(reply.value, "version_force")), lowest->emplace(0));
    };
    const Json edition = {{"platform", SocialUtils::IsPremium() ? 1 : 0}};
    CloudFunctions::Instance().Call("force-update", edition, {this, "version", hear});
    const double latest = World::Instance().RealTime() + 10;
    while (!*lowest && World::Instance().RealTime() < latest) co_await NextFrame();
    // With no reply in time the comparison is made with 0. A reply after that only fills `lowest`
    // and stops nobody.
    StopGameIfOlder(lowest->value_or(0));
}

void ForcedUpdate::StopGameIfOlder(int versionCheck) {
    Log::Info("versionCheck " + std::to_string(versionCheck));
    // With 121 asked for, version 120 is stopped and 121 plays on. A game already stopped is not
    // stopped twice.
    if (!_isForceUpdate && BuildSettings::GetVersionToInt() < versionCheck) StopGame();
}

void ForcedUpdate::StopGame() {
    _isForceUpdate = true;
    KeepPopupOpen();
}

void ForcedUpdate::KeepPopupOpen() {
    // The look through the stacks keeps a second popup from opening over the first.
    if (!_isForceUpdate ||
        SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::ForceUpdatePopupScene))
        return;
    Popups::ShowForceUpdatePopup(LocalizeUtils::GetText(LocalizeKey::NOTIFY_UPDATE_CLIENT),
                                 LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                                 LocalizeUtils::GetText(LocalizeKey::BUTTON_OK),
                                 {this, "store", [](bool) { SocialUtils::OpenUpdate(); }});
}
