/*
 * Carries out the backup and the restore that a player asks for by hand. Both look at the day's
 * allowance, read the cloud's game through ReadCloudAndAsk, and then put a question or, where a
 * game would be lost, let Ownership show both games. Only after a yes does PlayerCloud write or
 * switch. The callback lies in the controller between these steps, so a second call replaces that
 * of the first.
 */
#include "cloud/backup_controllers.h"

#include "cloud/cloud_wait.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/sound/outcome_sound.h"
#include "player/base_user.h"

static constexpr float kBackupSeconds = 10;

static DailyBackupAndRestore& CountsOfToday() { return BaseUser::Instance().Daily.BackupRestore; }

// Looks first. What he asks for by its name is done after a question; where he would lose a game, he sees
// both.
template <class Controller>
static void ReadCloudAndAsk(Controller* owner, bool (*loses)(const SavedGame& found),
                            std::string (*question)(const SavedGame& found),
                            void (Controller::*confirmed)(bool),
                            bool (*admits)(const SavedGame& found) = nullptr) {
    // The wait begins as this function is made, just before the read is sent, and is copied along
    // with it.
    auto hear = [=, wait = CloudWait(0, kBackupSeconds)](const SavedGame& found) {
        if (!wait.End()) return;
        if (!found.isKnown) return Popups::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        // Comes before the choice and the question, so that a false ends the run with neither of
        // them.
        if (admits && !admits(found)) return;
        // A game that cannot be read, but is neither deleted nor of a later version, never gets to
        // loses and leads to the plain question.
        if (found.needsLaterVersion || found.isDeleted || (found.IsReadable() && loses(found)))
            return Ownership::Instance().AskToChooseGame(found);
        Popups::ShowQuestion(question(found), {owner, confirmed});
    };
    Ownership::Instance().ReadGameInCloud({owner, "look", hear});
}

void BackupController::Backup(Action callback) {
    _callback = std::move(callback);
    if (!CountsOfToday().RequireBackupLeft()) return;
    // A cloud game with nothing but purchases is no loss, since SaveToCloud lets them come along.
    auto loses = [](const SavedGame& found) { return !found.MayBeReplaced() && !found.hasOnlyPurchases; };
    auto question = [](const SavedGame&) { return LocalizeUtils::GetText(LocalizeKey::REQUIRE_BACKUP); };
    ReadCloudAndAsk(this, loses, question, &BackupController::OnConfirmed);
}

void BackupController::OnConfirmed(bool isSure) {
    if (!isSure) return;
    auto hear = [this, wait = CloudWait(0, kBackupSeconds)](bool isDone) {
        wait.End();
        DailyBackupAndRestore& counts = CountsOfToday();
        // Or he has played on elsewhere while the question was open, and now sees both.
        const Ownership& ownership = Ownership::Instance();
        // A true from SaveToCloud is not enough: it also comes when this game was only put beside
        // the account's one.
        const bool isBeside = !ownership.IsGameOfAccount() && (isDone || ownership.HasToChoose());
        // Takes back the one counted below: 3 becomes 2. It stops at 0, should the counts have
        // begun anew meanwhile.
        if (!isDone || isBeside) counts.SetNumberBackUp(std::max(counts.number_backup - 1, 0));
        BaseUser::Instance().Daily.QueueSave();
        // Starts over with the look, which now finds the other game and can offer the choice.
        if (isBeside) return Backup(_callback);
        if (!isDone) return Popups::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        OutcomeSound::Done(LocalizeUtils::GetText(LocalizeKey::SOCIAL_BACKUP_FINISH));
        _callback();
    };
    CountsOfToday().IncreaseBackUpNumber();  // before, so that the backup knows of itself
    PlayerCloud::Instance().SaveToCloud(BackUpType::AUTO, "Click back up in Back Up/Restore scene",
                                        {this, "backup", hear});
}

void RestoreController::Restore(Action callback, Action showEarlier) {
    _callback = std::move(callback);
    _showEarlier = std::move(showEarlier);
    if (!CountsOfToday().RequireRestoreLeft(true)) return;
    auto admits = [](const SavedGame& found) {
        // Restoring what he is already playing would change nothing, so he is offered the earlier
        // games instead, and the false ends the restore.
        if (found.ours == CopyRelation::Same && Instance()._showEarlier) {
            auto hear = [](bool isSure) {
                if (isSure) Instance()._showEarlier();
            };
            Popups::ShowQuestion(LocalizeUtils::GetText("social/same_in_cloud"),
                                 {&Instance(), "earlier", hear});
            return false;
        }
        // The allowance is asked a second time, since only the read tells whether his own game is
        // the older one.
        return CountsOfToday().RequireRestoreLeft(found.ours == CopyRelation::Older);
    };
    auto loses = [](const SavedGame& found) {
        return found.ours != CopyRelation::Same && !found.isPlayedOnElsewhere;
    };
    auto question = [](const SavedGame& found) {
        const std::string text = LocalizeUtils::GetText(LocalizeKey::REQUIRE_RESTORE);
        return found.IsReadable() ? text + "\n" + found.lineage.Summary() : text;
    };
    ReadCloudAndAsk(this, loses, question, &RestoreController::OnConfirmed, admits);
}

void RestoreController::OnConfirmed(bool isSure) {
    if (!isSure) return;
    auto hear = [this, wait = CloudWait(0, kBackupSeconds)](RestoreResult result) {
        wait.End();
        // RestoreFromCloud itself tells of a failed read or an empty cloud, and counts the
        // restore, so only success is passed on.
        if (result == RestoreResult::Done) _callback();
    };
    PlayerCloud::Instance().RestoreFromCloud({this, "restore", hear});
}
