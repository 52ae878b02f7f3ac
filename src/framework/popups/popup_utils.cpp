/*
 * Packs a popup's texts and callback into a data struct, or a bare string for the plain notice,
 * and has the scene manager pop up the matching scene with it. The calls go through the local
 * `Open`, which hands over the two optional actions beside the data, not inside it. The methods
 * return at once with no result: an answer comes back later through the `Callback<bool>` in the
 * data.
 */
#include "framework/popups/popup_utils.h"

#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/scene/scene_manager.h"

namespace {

void Open(std::string_view sceneName, Data data, Action onActive = {}, Action onDeactive = {}) {
    // The lambda holds its own copy of the action, so it outlives this call's arguments, and it
    // ignores the controller it is given. An empty action becomes a default delegate instead of a
    // wrapper with nothing to call.
    auto forController = [](const Action& action) {
        return action ? SSCallBackDelegate(nullptr, "popup", [action](SSController&) { action(); })
                      : SSCallBackDelegate();
    };
    SSSceneManager::Instance().PopUp(sceneName, std::move(data), forController(onActive),
                                     forController(onDeactive));
}

}  // namespace

void PopUpUtils::ShowNotifyPopup(std::string text) {
    Open(SceneNameConstants::NOTIFY_POPUP, std::move(text));
}

void PopUpUtils::ShowNotifyError() { ShowNotifyPopup(LocalizeUtils::GetText("social/error")); }

void PopUpUtils::ShowNotifyButtonPopup(std::string value, std::string title, std::string btnName,
                                       Callback<bool> callback, Action onActive, Action onDeactive) {
    // Title, button, text: this order differs from that of the parameters, and since all three are
    // strings, a mix-up would still compile.
    NotifyButtonPopupData data{std::move(title), std::move(btnName), std::move(value), std::move(callback)};
    Open(SceneNameConstants::NotifyButtonPopupScene, std::move(data), onActive, onDeactive);
}

void PopUpUtils::ShowForceUpdatePopup(std::string value, std::string title, std::string btnName,
                                      Callback<bool> callback, Action onActive, Action onDeactive) {
    NotifyButtonPopupData data{std::move(title), std::move(btnName), std::move(value), std::move(callback)};
    Open(SceneNameConstants::ForceUpdatePopupScene, std::move(data), onActive, onDeactive);
}

void PopUpUtils::ShowNotifyRequirePopup(std::string title, std::string value, Action onActive,
                                        Action onDeactive) {
    NotifyRequirePopupData data{std::move(title), std::move(value)};
    Open(SceneNameConstants::NOTIFY_REQUIRE_POPUP, std::move(data), onActive, onDeactive);
}

void PopUpUtils::ShowNotifyRequireLargePopup(std::string title, std::string value, Action onActive,
                                             Action onDeactive) {
    NotifyRequirePopupData data{std::move(title), std::move(value)};
    Open(SceneNameConstants::NotifyRequireLargePopupScene, std::move(data), onActive, onDeactive);
}

void PopUpUtils::ShowRequirePopup(std::string question, Callback<bool> callback, std::string title,
                                  std::string btnExitName, std::string btnOkName) {
    // The OK name goes in before the exit name, the reverse of the parameters; swapped, the
    // buttons would carry each other's names.
    RequirePopupData data{std::move(question), std::move(title), std::move(btnOkName), std::move(btnExitName),
                          std::move(callback)};
    Open(SceneNameConstants::REQUIRE_POPUP, std::move(data));
}

void PopUpUtils::ShowRequirePopupAdsIngame(Callback<bool> callback) {
    // Title and exit name stay as the struct makes them.
    RequirePopupData data;
    data.details = LocalizeUtils::GetText("popup/double_speed_ads");
    data.btnOkName = LocalizeUtils::GetText("button/reward_video_claim");
    data.callback = std::move(callback);
    Open(SceneNameConstants::REQUIRE_POPUP_ADS_IMGAME, std::move(data));
}
