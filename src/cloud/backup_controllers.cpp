#include "cloud/backup_controllers.h"

#include "cloud/cloud_database.h"
#include "cloud/cloud_wait.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popup_utils.h"
#include "framework/sound/outcome.h"
#include "player/base_user.h"

static constexpr float kBackupSeconds = 10;

static DailyBackupAndRestore& CountsOfToday() { return BaseUser::Instance().Daily.BackupRestore; }

void BackupController::Backup(Action callback) {
    _callback = std::move(callback);
    if (!CountsOfToday().CheckCanBackup()) return;
    PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText(LocalizeKey::REQUIRE_BACKUP),
                                 {this, &BackupController::OnConfirmed});
}

void BackupController::OnConfirmed(bool isSure) {
    if (!isSure) return;
    auto hear = [this, wait = CloudWait(0, kBackupSeconds)](bool isDone) {
        wait.End();
        DailyBackupAndRestore& counts = CountsOfToday();
        if (!isDone) counts.SetNumberBackUp(std::max(counts.number_backup - 1, 0));
        BaseUser::Instance().Daily.AddStackSaveData();
        if (!isDone) return PopUpUtils::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        Outcome::Done(LocalizeUtils::GetText(LocalizeKey::SOCIAL_BACKUP_FINISH));
        _callback();
    };
    CountsOfToday().IncreaseBackUpNumber();  // before, so that the backup knows of itself
    FirebaseRDB::Instance().SaveToCloud(BackUpType::MANUAL, "Click back up in Back Up/Restore scene",
                                        {this, "backup", hear});
}

void RestoreController::Restore(Action callback) {
    _callback = std::move(callback);
    if (!CountsOfToday().CheckCanRestore()) return;
    PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText(LocalizeKey::REQUIRE_RESTORE),
                                 {this, &RestoreController::OnConfirmed});
}

void RestoreController::OnConfirmed(bool isSure) {
    if (!isSure) return;
    auto hear = [this, wait = CloudWait(0, kBackupSeconds)](RestoreResult result) {
        wait.End();
        // A backup that could not be fetched or read is still the only one that he has.
        if (result == RestoreResult::Failed) return;
        FirebaseRDB::Instance().SaveToCloud(BackUpType::MANUAL, "Click restore in Back Up/Restore scene");
        if (result == RestoreResult::Done)
            Outcome::Done(LocalizeUtils::GetText(LocalizeKey::SOCIAL_RESTORE_FINISH));
        _callback();
    };
    FirebaseRDB::Instance().RestoreFromClound({this, "restore", hear});
}
