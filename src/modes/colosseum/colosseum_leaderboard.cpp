/*
 * Asks the rankings for the top of the season, shows it as rows, then asks for the player's own
 * entry and shows that in a row of its own. The order matters, since his place is sought in the
 * list that came first. Load keeps the reward brackets and begins the wait; a renewal repeats only
 * Read and so goes on with the same brackets.
 */
#include "modes/colosseum/colosseum_leaderboard.h"

#include "cloud/auth.h"
#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "data/text/wording.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(ItemLeaderboardUI);
REGISTER_COMPONENT(ScrollViewLeaderboard);
REGISTER_COMPONENT(ColosseumLeaderboard);

void ItemLeaderboardUI::Describe(Type<ItemLeaderboardUI>& t) {
    t.Base<BaseItemListRewardLeaderboard>();
    t.Field("_textStage", &ItemLeaderboardUI::_textStage);
    t.Field("_textTotalTimeUsed", &ItemLeaderboardUI::_textTotalTimeUsed);
}

void ItemLeaderboardUI::SetDataItem(int place, const ColosseumUserDataRDB& entry, const RankBrackets& board) {
    RankRow& row = *Get<RankRow>();
    row.ShowPlace(place, RankRow::PlaceText(place, ScrollViewLeaderboard::kPlaces));
    row.ShowPlayer(entry.userName, entry.country, RankRow::IsOwn(entry.uid));
    _textStage->text = Wording::Number(entry.stageClear);
    _textTotalTimeUsed->text = TimeManager::TimeTaken(entry.totalTimeClear);
    noPlace->SetActive(place < 1 && entry.stageClear == 0);
    // Without a place, or with an empty board, there is no bracket to look up, so no reward is
    // shown.
    ShowListReward(place < 1 || board.rows.empty() ? nullptr : board.rows[board.BracketOfPlace(place)]);
}

void ScrollViewLeaderboard::Load(RankBrackets brackets) {
    Log::Info("get ranking colosseum data");
    dataColosseumLeaderboard = std::move(brackets);
    BeginWait();
    Read();
}

void ScrollViewLeaderboard::Read() {
    PlayerCloud::Instance().colosseumRankings->GetTop({this, &ScrollViewLeaderboard::HandleGetTop});
}

void ScrollViewLeaderboard::HandleGetTop(const std::vector<ColosseumUserDataRDB>& list) {
    Log::Info("get done");
    ColosseumRankings& ranking = *PlayerCloud::Instance().colosseumRankings;
    // Told before the early return, so that it hears of failures too. It is gone once the list is
    // disabled, and an answer may come after that.
    if (renewal) renewal->Done(!ranking.HasTopFailed());
    // A renewal that fails unawaited leaves the old rows standing; a failure that is waited for
    // goes on, and the answer about the own entry ends the wait.
    if (ranking.HasTopFailed() && !IsAwaited()) return;
    _listTop = list;
    ShowRows(ranking.HasTopFailed(), !IsAwaited());
    ranking.FetchOwnEntry({this, &ScrollViewLeaderboard::HandleColosseumUserData});
}

void ScrollViewLeaderboard::HandleColosseumUserData(const OwnEntry<ColosseumUserDataRDB>& own) {
    EndWait();
    if (own.isFailed) return;
    ColosseumUserDataRDB entry;
    // An entry from another season counts as none: a new one with just his id and name takes its
    // place.
    if (own.entry &&
        own.entry->seasonId == PlayerCloud::Instance().colosseumRankings->currDataSeasonColosseum.seasonId) {
        entry = *own.entry;
    } else {
        entry.uid = Auth::GetUserId();
        entry.userName = PlayerCloud::Instance().userRecord.userName;
    }
    ownRow->SetActive(true);
    ownRow->Get<ItemLeaderboardUI>()->SetDataItem(PlaceInList(entry), entry, dataColosseumLeaderboard);
}

int ScrollViewLeaderboard::PlaceInList(const ColosseumUserDataRDB& entry) const {
    for (int i = 0; i < GetNumberOfCells(); ++i)
        if (_listTop[i].uid == entry.uid) return i + 1;
    // Whoever is missing from the list gets 101, even if it holds only 40 rows. An empty list
    // gives -1 whatever he has won.
    return !_listTop.empty() && entry.stageClear > 0 ? kPlaces + 1 : -1;
}

void ScrollViewLeaderboard::SetDataItem(SceneObject& cell, int dataIndex) {
    cell.Get<ItemLeaderboardUI>()->SetDataItem(dataIndex + 1, _listTop[dataIndex], dataColosseumLeaderboard);
}

void ColosseumLeaderboard::Describe(Type<ColosseumLeaderboard>& t) {
    t.Base<Leaderboard>();
    t.Field("leaderboardContent", &ColosseumLeaderboard::leaderboardContent);
}
