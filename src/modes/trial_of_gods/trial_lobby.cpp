/*
 * Puts the mode's door and badge on the world map and fills the lobby behind it. The base
 * SeasonLobby calls the overrides for reading the season, its unclaimed prize and his own entry;
 * they go to TrialSeason and its rankings, and the answers return through the callbacks they were
 * given. ShowUi then takes the stage numbers from the season, and the pictures, the line-up and
 * the popups follow those two fields. Popups and the line-up report back when they close, because
 * attacks, coins or the season itself may have changed by then.
 */
#include "modes/trial_of_gods/trial_lobby.h"

#include <fmt/format.h>

#include "cloud/player_cloud.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/qa_manager.h"
#include "data/records/gods.h"
#include "data/text/localize_utils.h"
#include "engine/core/random.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "home/daily_badges.h"
#include "modes/trial_of_gods/god_views.h"
#include "modes/trial_of_gods/trial_leaderboard.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/base_user.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(TrialOfGodMainScene);

using OwnTrialEntry = OwnEntry<TrialOfGodUserDataRDB>;

static const TrialOfGodSeasonData& RunningTrial() { return TrialSeason::Ranking().currDataSeasonTrialOfGod; }

// ---- on the world map ----

static const FeatureRow<WorldMapDoor> kTrialDoor{{
    .place = DoorPlace::Modes,
    .order = 3,
    .button = "TrialButton",
    .icon = "UI/trial",
    .text = "worldmap/trial",
    .badge = BadgeType::TrialOfGod,
    .mapToWin = [] { return TrialSeason::Config() ? TrialSeason::Config()->mapUnlock : -1; },
    .scene = SceneNameConstants::TRIAL_OF_GOD_MAIN,
    .mode = GameMode::TRIALOFGODS,
    .entry =
        [](Action enter) {
            // Without the config row the tap does nothing, since the map to win is read from that
            // row.
            if (TrialSeason::Config())
                SeasonLobby::RequireEntry(TrialSeason::Config()->mapUnlock, std::move(enter));
        },
}};

// Its door has opened, and he has not been through it.
static bool IsFirstVisit() {
    // Checked before use, as the map number comes from the rules. Season 0 stands for a record in
    // which no season has been begun; StartSeason ends that state.
    const auto* rules = TrialSeason::Config();
    return rules && BaseUser::Instance().ProgressData.IsMapWon(rules->mapUnlock) &&
           TrialSeason::Record().CurrentSeason() == 0;
}

static const FeatureRow<WorldMapBadge> kTrialOfGodsBadge{{
    .order = 14,
    .type = BadgeType::TrialOfGod,
    .count =
        [] {
            // Coins and a first visit only invite, so they pass through the daily badge. An
            // achievement to claim lights the dot by itself, and the daily part is then not asked
            // at all.
            const bool isInvited = IsFirstVisit() || TrialSeason::HasCoinsToExchange();
            return TrialSeason::CountAchievementsToClaim() > 0 ||
                   DailyBadges::ShowsToday("TrialButton", isInvited);
        },
}};

void TrialOfGodMainScene::Describe(Type<TrialOfGodMainScene>& t) {
    using T = TrialOfGodMainScene;
    t.Base<SeasonLobby>();
    t.Field("textNameGod", &T::textNameGod);
    t.Field("textTimesRemain", &T::textTimesRemain);
    t.Field("textHighestDamage", &T::textHighestDamage);
    t.Field("teamEnemy", &T::teamEnemy);
    t.Field("mapBgrs", &T::mapBgrs);
    t.Field("listItemViewUI", &T::listItemViewUI);
    t.Field("skillGodUi", &T::skillGodUi);
    t.Field("topRanking", &T::topRanking);
    t.Field("ofSeason", &T::ofSeason);
    t.Field("pauseGo", &T::pauseGo);
    t.Field("closedGo", &T::closedGo);
    t.Action("OnClickBtnChallenge", &T::OnClickBtnChallenge);
    t.Action("OnClickBtnExchange", &T::OnClickBtnExchange);
    t.Action("OnClickBtnUpcoming", &T::OnClickBtnUpcoming);
    t.Action("OnClickBtnLogDamage", &T::OnClickBtnLogDamage);
    t.Action("OnClickBtnAchievement", &T::OnClickBtnAchievement);
    t.Action("InfoClick", &T::InfoClick);
    t.Action("OnClickBack", &T::OnClickBack);
}

void TrialOfGodMainScene::OnSet(const Data& data) {
    // One that reads by itself keeps what it shows until it knows better.
    if (!isRenewed) ShowParts(false, false);
    // Neither the preview nor the badges need the season's answer. They come before the base's
    // OnSet, which starts the reading and may lead to ShowUi or ShowClosed.
    ShowRewardPreview();
    TrialSeason::PostTrialBadges();
    SeasonLobby::OnSet(data);
}

void TrialOfGodMainScene::OnDisable() {
    SeasonLobby::OnDisable();
    // Ranking() dereferences the cloud instance, so nothing below may run without one. Otherwise
    // the read is cancelled and its callback dropped, so that a late answer does not reach a
    // screen that is no longer shown.
    if (PlayerCloud::IsNull()) return;
    TrialSeason::Ranking().CancelSeasonRead();
    TrialSeason::Ranking().ResetCallback();
}

// ---- the season ----

void TrialOfGodMainScene::ReadSeason(Done done) { TrialSeason::Ranking().GetInfoTrialOfGod(std::move(done)); }

SeasonLobby::Season TrialOfGodMainScene::CurrentSeason() const {
    const TrialOfGodSeasonData& season = RunningTrial();
    // The last value is false when the map table has no arena for the season's god, as in a client
    // older than the season.
    return {season.seasonId, season.isLive, season.GetTimeRemain(), season.GetWaitTimeRemain(),
            TrialSeason::IsStage(season.godId)};
}

int TrialOfGodMainScene::SavedSeason() const { return TrialSeason::Record().CurrentSeason(); }

void TrialOfGodMainScene::ReadUnclaimedEntry(Callback<bool, const Data&> done) {
    // An entry that is missing or has 0 damage is passed on as earning nothing. The cached data is
    // dropped before the claim, so that what is read after it comes fresh.
    auto hear = [this, done](const OwnTrialEntry& own) {
        TrialSeason::Ranking().ResetDataCache();
        ClaimReward(own, own.entry && own.entry->highestDamage > 0, done);
    };
    TrialSeason::Ranking().FetchEntryBefore({this, "reward", hear});
}

void TrialOfGodMainScene::StartSeason() {
    // From here on the attacks left, the path of his entry and the names of receipts go by the new
    // season, because they all read the number from his record.
    TrialSeason::Record().BeginSeasonAnew(RunningTrial().seasonId, RunningTrial().godId);
    TrialSeason::Record().QueueSave();
}

void TrialOfGodMainScene::ReadHall() {
    TrialSeason::Ranking().ReadBestOfLastSeason(
        {this, &TrialOfGodMainScene::ShowHall<TrialOfGodUserDataRDB>});
}

void TrialOfGodMainScene::ReadOwnEntry(Done done) {
    // The lobby hears first and the ranking list second, both with the same answer: false when his
    // entry could not be read.
    auto finish = [this, done](bool isRead) {
        done(isRead);
        topRanking->AwaitTrialRanking(isRead);
    };
    // A failed read, a season that is not live, or an entry as good as his record ends here. With
    // a best of 500 here and 300 in the cloud the record is sent first. The lobby then goes on
    // with true whatever became of the sending, because the entry itself was read.
    auto hear = [this, finish](const OwnTrialEntry& own) {
        if (own.isFailed || !RunningTrial().isLive || !TrialSeason::IsAheadOf(own.entry))
            return finish(!own.isFailed);
        // The result of a fight has not arrived.
        TrialSeason::SaveToCloud({this, "sent", [finish](ResultPush) { finish(true); }}, false);
    };
    TrialSeason::ReadOwnEntry({this, "own", hear});
}

// ---- what it shows ----

void TrialOfGodMainScene::ShowParts(bool isSeasonKnown, bool isClosed) {
    // Both false is the state of waiting. ShowUi asks for the first alone and ShowClosed for the
    // second alone.
    for (const Ref<SceneObject>& part : ofSeason) part->SetActive(isSeasonKnown);
    closedGo->SetActive(isClosed);
}

void TrialOfGodMainScene::ShowUi() {
    const TrialOfGodSeasonData& season = RunningTrial();
    _currStageId = season.godId;
    _currStageIdUpcoming = season.godIdUpcoming;
    // In a rehearsal both stages are rolled anew at each ShowUi, so the god may change on the way
    // back from the line-up. The roll has to come before ShowInfoStage, which draws whatever
    // _currStageId holds.
    if (QAManager::IsTesting())
        for (int* stage : {&_currStageId, &_currStageIdUpcoming}) *stage = otherDice.Whole(0, 5);
    ShowParts(true, false);
    ShowInfoStage();
    textTimesRemain->SetText(
        LocalizeUtils::GetFormattedText(LocalizeKey::TITLE_TIMES_REMAIN, {TrialSeason::AttacksLeft()}));
    TrialSeason::PostTrialBadges();
    // His entry is not asked for in a season that he cannot enter.
    if (!season.isLive && season.IsOtherSeason()) topRanking->AwaitTrialRanking();
}

std::string TrialOfGodMainScene::WhyNoFight() const {
    return TrialSeason::AttacksLeft() > 0
               ? ""
               : LocalizeUtils::GetText(LocalizeKey::TRIAL_OF_GOD_NOT_ENOUGH_TICKET);
}

void TrialOfGodMainScene::ShowInfoStage() {
    // Name and skills go by the god's id, the figure and the arena by the stage, so the two
    // numbers must not be mixed up.
    const int godId = TrialSeason::GetGodIdByStageId(_currStageId);
    btnChallenge->Object().SetActive(RunningTrial().isLive);
    pauseGo->SetActive(!RunningTrial().isLive);
    textNameGod->SetText(LocalizeUtils::GetNameGod(godId));
    textHighestDamage->SetText(LocalizeUtils::GetText(LocalizeKey::TITLE_HIGHEST_DAMAGE) + " " +
                               StringUtils::ConvertBigNumberToString(TrialSeason::Record().BestScore()));
    // One above the lobby's own canvas, so that the god is drawn in front of it.
    teamEnemy->ShowTeamEnemy(_currStageId, Get<Canvas>()->order + 1);
    skillGodUi->ShowSkillGod(godId);
    mapBgrs->Show(_currStageId);
}

void TrialOfGodMainScene::ShowRewardPreview() {
    std::vector<BaseItem> kinds;
    for (ItemType type :
         {ItemType::ZirozoCoin, ItemType::BronzeHammer, ItemType::SilverHammer, ItemType::GoldHammer})
        kinds.emplace_back(0, 0, type);
    listItemViewUI->SetData(kinds);
}

// ---- buttons ----

void TrialOfGodMainScene::OnClickBtnChallenge() {
    // The line-up has to ask the cloud before a fight, so it is not even opened without a
    // connection.
    if (!GlobalFunction::RequireConnection()) return;
    SSSceneManager::Instance().AddScreen(SceneNameConstants::TRIAL_OF_GOD_SELECT_HERO, _currStageId, {},
                                         {this, &TrialOfGodMainScene::BackFromLineUp});
}

// The line-up may have learnt of another device's attack or of the season's end, and a list that was under
// way when it opened has not arrived.
void TrialOfGodMainScene::BackFromLineUp(SSController&) {
    // The lobby may itself have gone while the line-up was open. If the season has ended, or his
    // record belongs to another one, everything starts over as on a first opening; otherwise a
    // redraw is enough.
    if (!IsActive()) return;
    if (!TrialSeason::IsRunning()) return OnSet({});
    ShowUi();
    topRanking->AwaitTrialRanking();
}

void TrialOfGodMainScene::OpenAndRecount(std::string_view popup, Data data) {
    // Coins may be spent and achievements claimed in these popups, so both dots are posted again
    // afterwards.
    SSSceneManager::Instance().PopUp(
        popup, std::move(data), {}, {this, "recount", [](SSController&) { TrialSeason::PostTrialBadges(); }});
}

void TrialOfGodMainScene::OnClickBtnExchange() {
    OpenAndRecount(SceneNameConstants::TRIAL_OF_GOD_EXCHANGE, {});
}

void TrialOfGodMainScene::OnClickBtnAchievement() {
    OpenAndRecount(SceneNameConstants::TRIAL_OF_GODS_ACHIEVEMENT, _currStageId);
}

void TrialOfGodMainScene::OnClickBtnUpcoming() {
    // The season can announce a god for whom this client has no map. He is then asked to update,
    // since the popup would get an id without data.
    if (!TrialSeason::IsStage(_currStageIdUpcoming))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::REQUIRE_UPDATE_CLIENT));
    SSSceneManager::Instance().PopUp(SceneNameConstants::TRIAL_OF_GOD_UPCOMING,
                                     TrialSeason::GetGodIdByStageId(_currStageIdUpcoming));
}

void TrialOfGodMainScene::OnClickBtnLogDamage() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::TRIAL_OF_GOD_CHALLENGE_LOG);
}

void TrialOfGodMainScene::InfoClick() {
    Popups::ShowPageOfText(LocalizeUtils::GetText(LocalizeKey::TRIAL_OF_GOD_RULE_TITLE),
                           LocalizeUtils::GetText(LocalizeKey::TRIAL_OF_GOD_RULE));
}
