#include "home/save_notice.h"

#include <fmt/chrono.h>

#include "cloud/forced_update.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/storage/storage_medium.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"

using Found = DiskState::Found;
using Fault = DiskState::Fault;

static const FeatureRow<StartStep> kTellOnTitle{
    {.moment = StartMoment::CanPlay, .run = [] { SaveNotice::Instance().ShowOnTitle(); }}};

SaveNotice::SaveNotice() { World::Instance().On(Turn::Draw) += {this, &SaveNotice::OnFrame}; }

// He has nothing to play with, and a new game in its place would look like a loss.
static void ShowErrorAndQuit(std::string text) {
    Popups::ShowForceUpdatePopup(std::move(text), "", "", {nullptr, "quit", [](bool) { App::Quit(); }});
}

void SaveNotice::ShowOnTitle() {
    known = DiskState::fault;
    if (DiskState::found == Found::InUse)
        return ShowErrorAndQuit(LocalizeUtils::GetText("popup/record_in_use"));
    if (DiskState::found == Found::Later) return ForcedUpdate::Instance().StopGame();
    if (DiskState::found == Found::Locked)
        return ShowErrorAndQuit(StorageMedium::isBrowser ? LocalizeUtils::GetText("page/record_locked")
                                                         : LocalizeUtils::GetFormattedText(
                                                               "popup/record_locked", {DiskState::file}));
    if (DiskState::found == Found::Copy) {
        const std::time_t copied = std::chrono::system_clock::to_time_t(DiskState::copiedAt);
        const std::string date = fmt::format("{:%Y-%m-%d %H:%M}", fmt::localtime(copied));
        Popups::ShowLongText("", LocalizeUtils::GetFormattedText("popup/record_from_copy", {date}));
    }
    if (DiskState::found == Found::Broken) {
        // By the names of the buttons that lead there.
        auto name = [](std::string_view key) { return LocalizeUtils::GetText(key); };
        Popups::ShowLongText("", LocalizeUtils::GetFormattedText(
                                     "popup/record_broken", {name("settings/title"), name("settings/backup"),
                                                             name("settings/restore")}));
    }
    DiskState::found = Found::Whole;
    ShowFault();
}

void SaveNotice::ShowFault(Action opened) {
    known = DiskState::fault;
    if (known == Fault::None) return;
    below = SSSceneManager::Instance().SceneInUse();
    Popups::ShowLongText("",
                         known == Fault::DiskFull ? LocalizeUtils::GetText("popup/disk_full")
                         : StorageMedium::isBrowser
                             ? LocalizeUtils::GetText("page/cannot_save")
                             : LocalizeUtils::GetFormattedText("popup/cannot_save", {DiskState::file}),
                         opened, {this, &SaveNotice::OnClosed});
}

void SaveNotice::OnFrame() {
    // While another screen comes he could not read it.
    if (known == DiskState::fault || SSSceneManager::Instance().IsBusy() ||
        SSSceneManager::Instance().IsShowLoading())
        return;
    ShowFault({this, &SaveNotice::HoldTime});
}

// A battle waits until he has read it.
void SaveNotice::HoldTime() {
    speed = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
}
void SaveNotice::OnClosed() {
    if (speed > 0) TimeManager::SetTimeScale(speed);  // else a scene held it, which lets it go by itself
    speed = 0;
    // Another screen has come and taken it away: he is told again there.
    if (!SSSceneManager::Instance().IsSceneInAnyStack(below)) known = Fault::None;
}
