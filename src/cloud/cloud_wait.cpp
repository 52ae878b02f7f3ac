/*
 * Covers the screen with the loading display and keeps track of whether the wait is over. The time
 * limit and End share one flag, so an answer that comes after the limit learns from End that the
 * player has moved on.
 */
#include "cloud/cloud_wait.h"

#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"

CloudWait::CloudWait(float shade, float seconds, Action released) {
    // Takes the pointer and not `this`, as the CloudWait may be gone by then; its copies share the
    // same flag.
    auto giveUp = [isOver = isOver, released] {
        *isOver = true;
        Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/cloud_slow"));
        released();
    };
    SSSceneManager::Instance().ShowLoading(shade, seconds, true, {nullptr, "cloud", giveUp});
}

bool CloudWait::End() const {
    if (std::exchange(*isOver, true)) return false;
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().HideLoading();
    return true;
}

void ShowCloudFailure() {
    if (GlobalFunction::RequireConnection()) Popups::ShowNotifyError();
}
