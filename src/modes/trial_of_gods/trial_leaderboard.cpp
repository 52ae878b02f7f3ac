/*
 * Shows the season's damage ranking in the lobby and in a popup, both from one TrialRanking. The
 * lobby reads the top list first and the player's own entry after it, and only with the second
 * answer does it fill its rows and signal the change. The popup opens with the ranking the lobby
 * has at that moment and, while it is enabled, takes over each later one from the signal.
 */
#include "modes/trial_of_gods/trial_leaderboard.h"

#include <fmt/format.h>

#include <cmath>

#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "data/names/scene_names.h"
#include "data/text/wording.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(ItemRankingToGUi);
REGISTER_COMPONENT(TopRankingTrialOfGodController);
REGISTER_COMPONENT(ScrollViewLeaderboardToG);
REGISTER_COMPONENT(TrialOfGodLeaderboard);

// ---- a row ----

void ItemRankingToGUi::Describe(Type<ItemRankingToGUi>& t) {
    t.Base<BaseItemListRewardLeaderboard>();
    t.Field("textTotalDamage", &ItemRankingToGUi::textTotalDamage);
}

void ItemRankingToGUi::SetData(const std::optional<TrialOfGodUserDataRDB>& entry, int place) {
    Object().SetActive(true);
    RankRow& row = *Get<RankRow>();
    row.ShowPlace(entry ? place : 0, GetRankingString(entry.has_value(), place));
    // A row with an entry asks by its uid whether it is the player's. Without one, name and
    // country come from the local user data and the row counts as his own.
    if (entry) return row.ShowPlayer(entry->userName, entry->country, RankRow::IsOwn(entry->uid));
    const UserInfo& player = BaseUser::Instance().UserInfoData;
    row.ShowPlayer(player.name, player.country, true);
}

void ItemRankingToGUi::SetDataItem(int place, const std::optional<TrialOfGodUserDataRDB>& entry,
                                   const RankBrackets& brackets) {
    SetData(entry, place);
    // Halves go to the even number.
    textTotalDamage->text = Wording::Number(entry ? std::nearbyint(entry->highestDamage) : 0, "0");
    noPlace->SetActive(!entry || entry->highestDamage <= 0);  // others may stand behind the list
    // Rewards need both an entry and a place in the list. Place 0, which means outside it, passes
    // null instead of a bracket.
    ShowListReward(entry && place >= 1 ? brackets.ShownRowOfPlace(place) : nullptr);
}

// ---- in the lobby ----

void TopRankingTrialOfGodController::Describe(Type<TopRankingTrialOfGodController>& t) {
    t.Base<Component>();
    t.Field("listTopRanking", &TopRankingTrialOfGodController::listTopRanking);
    t.Field("myRanking", &TopRankingTrialOfGodController::myRanking);
    t.Action("RankingClick", &TopRankingTrialOfGodController::RankingClick);
}

void TopRankingTrialOfGodController::AwaitTrialRanking(bool isAnswering) {
    // Only before a first result has been told. If the cloud answers, the wait begins; if not, the
    // list is shown at once as empty and failed. The read is started in either case.
    if (AwaitedList& list = *Get<AwaitedList>(); !list.IsTold())
        isAnswering ? list.Begin(true) : list.Show(true, true);
    ReadTrialRanking();
}

void TopRankingTrialOfGodController::ReadTrialRanking() {
    isReading = true;
    PlayerCloud::Instance().trialRankings->GetTop({this, &TopRankingTrialOfGodController::ShowTop});
}

void TopRankingTrialOfGodController::ShowTop(const std::vector<TrialOfGodUserDataRDB>& list) {
    TrialRankings& store = *PlayerCloud::Instance().trialRankings;
    // Told of every answer, failed or not. It exists only while the panel is enabled.
    if (renewal) renewal->Done(!store.HasTopFailed());
    // What was read of this season before is better than nothing.
    const bool isStillGood =
        !ranking.top.empty() && ranking.top[0].seasonId == store.currDataSeasonTrialOfGod.seasonId;
    if (store.HasTopFailed() && isStillGood) {
        // ShowUi does not run on this path, so the flag has to be cleared here. The rows stay as
        // they are and nothing is signalled.
        isReading = false;
        return;
    }
    ranking.top = list;
    ranking.hasFailed = store.HasTopFailed();
    store.FetchOwnEntry({this, &TopRankingTrialOfGodController::ShowUi});
}

void TopRankingTrialOfGodController::ShowUi(const OwnEntry<TrialOfGodUserDataRDB>& own) {
    isReading = false;
    ranking.own = own.entry;
    // Counted in the top list, which ShowTop has already replaced by now.
    ranking.place = GetMyRank();
    Get<AwaitedList>()->End();
    Get<AwaitedList>()->Show(ranking.top.empty(), ranking.hasFailed);
    myRanking->SetData(ranking.own, ranking.place);
    for (int i = 0; i < std::ssize(listTopRanking); ++i) {
        // With three rows and two entries the third row is hidden. SetData switches a row on again
        // when an entry comes for it.
        if (i < std::ssize(ranking.top))
            listTopRanking[i]->SetData(ranking.top[i], i + 1);
        else
            listTopRanking[i]->Object().SetActive(false);
    }
    // Signalled last, when list, own entry and place belong to the same read.
    changed(ranking);
}

int TopRankingTrialOfGodController::GetMyRank() const {
    for (int i = 0; i < std::ssize(ranking.top); ++i)
        if (RankRow::IsOwn(ranking.top[i].uid)) return i + 1;
    return 0;
}

// Who has waited for it long enough sees there when it comes.
void TopRankingTrialOfGodController::RankingClick() {
    if (!isReading || Get<AwaitedList>()->IsAwaited())
        SSSceneManager::Instance().PopUp(SceneNameConstants::TRIAL_OF_GOD_LEADERBOARD, ranking);
}

// ---- the popup ----

void ScrollViewLeaderboardToG::SetDataLeaderboard(TrialRanking shown, RankBrackets paid, bool keepsPlace) {
    // Ranking and brackets have to be stored before ShowRows, because GetNumberOfCells and
    // SetDataItem read the cells' data from them.
    ranking = std::move(shown);
    brackets = std::move(paid);
    ShowRows(ranking.hasFailed, keepsPlace);
    ownRow->Get<ItemRankingToGUi>()->SetDataItem(ranking.place, ranking.own, brackets);
}

void ScrollViewLeaderboardToG::SetDataItem(SceneObject& cell, int dataIndex) {
    // Cells count from 0, places from 1. The index has to be below GetNumberOfCells, as it is not
    // checked here.
    cell.Get<ItemRankingToGUi>()->SetDataItem(dataIndex + 1, ranking.top[dataIndex], brackets);
}

void TrialOfGodLeaderboard::Describe(Type<TrialOfGodLeaderboard>& t) {
    t.Base<Leaderboard>();
    t.Field("leaderboardContent", &TrialOfGodLeaderboard::leaderboardContent);
}

void TrialOfGodLeaderboard::OnSet(const Data& data) {
    // Opened without a ranking, it starts with an empty one.
    ranking = data.GetOr(TrialRanking{});
    OpenLeaderboardTab(true);
}

void TrialOfGodLeaderboard::Follow(const TrialRanking& shown) {
    ranking = shown;
    // Keeps the place, unlike ShowRanking, so that a list renewed while he reads does not throw
    // him back.
    leaderboardContent->SetDataLeaderboard(ranking, Brackets(), true);
}
