/*
 * Pays for an ended season while the popup is being set up. Both Claim methods keep one order:
 * show the place, stop if no reward is due, give the prize, bring the player's record up to date,
 * save it to disk, and only then write the claimed mark to the cloud. PrizeOf builds the prize
 * from the entry's place and the mode's brackets. The wait that covers the cloud write begins in
 * SaveRewardToDisk and ends in StopCovering, either with the answer or when the popup is disabled.
 */
#include "modes/shared/previous_season_reward.h"

#include <fmt/format.h>

#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/records/gift_tables.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "modes/colosseum/shops/colosseum_pass_info.h"
#include "modes/shared/rank_brackets.h"
#include "modes/shared/rank_row.h"
#include "player/base_user.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(PreviousSeasonReward);

void PreviousSeasonReward::Describe(Type<PreviousSeasonReward>& t) {
    t.Base<SSController>();
    t.Field("textContentPopup", &PreviousSeasonReward::textContentPopup);
    t.Field("onMedal", &PreviousSeasonReward::onMedal);
    t.Field("medal", &PreviousSeasonReward::medal);
    t.Field("listItemViewUI", &PreviousSeasonReward::listItemViewUI);
}

void PreviousSeasonReward::OnSet(const Data& data) {
    // Emptied first, so that no gifts are on show when Claim returns early.
    listItemViewUI->ShowItems({});
    // The type held in the data chooses the mode. Claim takes the entry by value and may therefore
    // change it before writing it back.
    if (data.Is<ColosseumUserDataRDB>()) Claim(data.Get<ColosseumUserDataRDB>());
    if (data.Is<TrialOfGodUserDataRDB>()) Claim(data.Get<TrialOfGodUserDataRDB>());
}

void PreviousSeasonReward::SetTextContentPopup(int place) {
    textContentPopup->text =
        LocalizeUtils::GetFormattedText(LocalizeKey::TEXT_CONTENT_PREVIOUS_SEASON, {place});
    // Places outside 1 to 4 have no medal of their own and share one picture: place 3 shows
    // medal_3, place 12 shows medal_5.
    const Sprite* own = RankPictures().MedalOfPlace(place);
    medal->sprite = own ? own : Sprite::Find("Rankings/medal_5");
    onMedal->text = Wording::Number(place);
}

// What both modes' prizes have in common. The entry's own season is part of the name, which keeps
// the prizes of two seasons apart. A place before the first bracket gives a prize without gifts.
static SeasonPrize PrizeOf(const StoredRecord& record, const SeasonEntry& entry,
                           const RankBrackets& brackets) {
    SeasonPrize prize;
    prize.name = fmt::format("{} {}", record.key, entry.seasonId);
    if (const RankGiftsRow* bracket = brackets.Of(entry.place)) prize.gifts = bracket->GetGifts();
    return prize;
}

SeasonPrize PreviousSeasonReward::PrizeOf(const ColosseumUserDataRDB& entry) {
    const ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    // The leading colons reach the free function above; without them the lookup would stop at the
    // class's own PrizeOf.
    SeasonPrize prize = ::PrizeOf(record, entry, RankBrackets::Colosseum());
    prize.mode = "worldmap/colosseum";
    prize.source = AnalyticsConstants::colosseum_leaderboard;
    // Season and stage share one number: season 3 at stage 45 gives 3045. They stay separable as
    // long as the stage is below 1000.
    prize.sourceId = std::to_string(record.CurrentSeason() * 1000 + record.CurrentStage());
    return prize;
}

SeasonPrize PreviousSeasonReward::PrizeOf(const TrialOfGodUserDataRDB& entry) {
    const TrialOfGodsUserData& record = BaseUser::Instance().TrialOfGodsUserData;
    SeasonPrize prize = ::PrizeOf(record, entry, RankBrackets::TrialOfGods());
    prize.mode = "worldmap/trial";
    prize.source = AnalyticsConstants::trial_of_god_leaderboard;
    prize.sourceId = std::to_string(record.CurrentSeason());
    return prize;
}

// A place without a reward starts the season all the same, or the popup would come back at every visit.
void PreviousSeasonReward::Claim(ColosseumUserDataRDB entry) {
    ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    ColosseumRankings& ranking = *PlayerCloud::Instance().colosseumRankings;
    SetTextContentPopup(entry.place);
    if (!entry.IsRewardDue(record.CurrentSeason())) return;
    // PrizeOf reads season and stage from the record, so it has to run before the new season
    // begins on the next line.
    listItemViewUI->SetData(PrizeOf(entry).Give());
    ColosseumPassInfo::BeginSeason(ranking.currDataSeasonColosseum.seasonId);
    // The gifts and the new season go into one save. If it fails, the method ends here and the
    // cloud's entry stays unmarked.
    if (!SaveRewardToDisk(
            fmt::format("[Colosseum] Back up when claim leaderboard colosseum rank {0}", entry.place)))
        return;
    entry.isClaimed = true;
    // Turns the old entry into a blank one for the new season: place 7 moves to placePrev, and
    // place, time and stages become 0. The season comes from the record, which has moved on by
    // now.
    entry.placePrev = std::exchange(entry.place, 0);
    entry.seasonId = record.CurrentSeason();
    entry.totalTimeClear = entry.stageClear = 0;
    ranking.WritePrizeClaimed(entry, {this, &PreviousSeasonReward::StopCovering});
}

void PreviousSeasonReward::Claim(TrialOfGodUserDataRDB entry) {
    TrialOfGodsUserData& record = BaseUser::Instance().TrialOfGodsUserData;
    TrialRankings& ranking = *PlayerCloud::Instance().trialRankings;
    SetTextContentPopup(entry.place);
    if (!entry.IsRewardDue(record.CurrentSeason())) return;
    listItemViewUI->SetData(PrizeOf(entry).Give());
    record.SetPlacePrev(entry.place);
    // Only a season id above 0 is taken over; otherwise the record keeps the season it has.
    if (const TrialOfGodSeasonData& season = ranking.currDataSeasonTrialOfGod; season.seasonId > 0)
        record.BeginSeasonAnew(season.seasonId, season.godId);
    record.QueueSave();
    if (!SaveRewardToDisk(
            fmt::format("[Trial Of Gods] Back up when claim leaderboard trial of god rank {0}", entry.place)))
        return;
    // Unlike the colosseum's entry, this one keeps its place and season and gets nothing but the
    // mark.
    entry.isClaimed = true;
    ranking.WritePrizeClaimed(entry, {this, &PreviousSeasonReward::StopCovering});
}

bool PreviousSeasonReward::SaveRewardToDisk(const std::string& backupReason) {
    BaseUser::AskForBackup(backupReason);
    if (!AutoSaveData::Instance().SaveToDisk()) return false;
    // The cover goes up only after a good save, because only then does a cloud write follow whose
    // answer takes it down.
    wait.emplace(0.0f, 5.0f);
    return true;
}

// A mark that was not taken costs him nothing, so he is not told.
void PreviousSeasonReward::StopCovering(bool) {
    // The cloud's answer and OnDisable both lead here, so whichever comes second finds no wait and
    // does nothing.
    if (wait) wait->End();
    wait.reset();
}
