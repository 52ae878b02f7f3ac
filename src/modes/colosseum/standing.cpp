/*
 * Turns the player's record into a ranking entry, sends it to the cloud and judges whether a
 * stored entry lags behind. Sending and comparing both start from Entry, so they agree on what the
 * record is worth.
 */
#include "modes/colosseum/standing.h"

#include "cloud/auth.h"
#include "cloud/player_cloud.h"
#include "data/qa_manager.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "modes/shared/result_notice.h"
#include "player/base_user.h"

ColosseumUserDataRDB ColosseumStanding::Entry() {
    const ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    ColosseumUserDataRDB entry;
    entry.uid = Auth::GetUserId();
    entry.userName = PlayerCloud::Instance().userRecord.userName;
    entry.stageClear = record.GetTotalStageClear();
    entry.totalTimeClear = record.GetTotalTimeClear();
    entry.isClaimed = true;
    entry.seasonId = record.CurrentSeason();
    return entry;
}

void ColosseumStanding::SaveToCloud() {
    // Test runs send nothing, so they leave the ranking alone.
    if (QAManager::IsTesting()) return;
    auto tell = [] { Popups::ShowNotifyPopup(LocalizeUtils::GetText("colosseum/season_over")); };
    auto hear = [tell](ResultPush outcome) {
        if (outcome == ResultPush::SeasonOver) ShowOverResult({nullptr, "season over", tell});
    };
    PlayerCloud::Instance().colosseumRankings->AddResultColosseumRDB(Entry(),
                                                                     {nullptr, "colosseum result", hear});
}

bool ColosseumStanding::IsAheadOf(const std::optional<ColosseumUserDataRDB>& stored) {
    const ColosseumUserDataRDB own = Entry();
    // Without a stage won there is nothing to rank, even if no entry is stored.
    if (own.stageClear == 0) return false;
    // An entry of another season is behind whatever it holds: 20 stages from season 4 yield to 1
    // stage in season 5.
    return !stored || stored->seasonId != own.seasonId || own.IsAheadOf(*stored);
}
