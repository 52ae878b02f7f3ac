/*
 * Leads the player into a seasonal mode through a chain of callbacks: read the season, read his
 * user record, ask for a name if he has none, then read his entry. If the saved season differs
 * from the current one, the last reward is shown first and the new season started. Open ends the
 * chain and sets isEntered, without which no challenge is possible. A failed read leads to
 * ShowFailure, which subscribes Renew to the network's return, and Renew runs the chain from its
 * beginning.
 */
#include "modes/shared/season_lobby.h"

#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/device/connectivity.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "home/account/name_entry.h"
#include "home/world_map.h"
#include "modes/shared/ranking_renewal.h"

void SeasonLobby::Describe(Type<SeasonLobby>& t) {
    t.Base<SSController>();
    t.Field("textTimeSeasonEnd", &SeasonLobby::textTimeSeasonEnd);
    t.Field("btnChallenge", &SeasonLobby::btnChallenge);
}

void SeasonLobby::RequireEntry(int mapUnlock, Action enter) {
    if (!WorldMapScene::RequireOnlineAndMapWon(mapUnlock)) return;
    if (PlayerCloud::Instance().userRecord.block)
        return Popups::ShowLongText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                                    LocalizeUtils::GetText(LocalizeKey::BAN_TOURNAMENT));
    // Holds its own copy of enter, because the answer may come after this method has returned.
    auto hear = [enter](bool isSignedIn) {
        if (isSignedIn) return enter();
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_NOT_AUTHENTICATED));
    };
    PlayerService::RequireSignIn({nullptr, "enter", hear}, false);
}

// ---- season and name ----

void SeasonLobby::OnSet(const Data&) {
    // Only Open sets this again, so a renewal also closes the challenge until its reads are
    // through.
    isEntered = false;
    ButtonLook::Of(*btnChallenge).askWhyNot = [this] { return WhyNoChallenge(); };
    if (!GlobalFunction::RequireConnection()) {
        RenewWhenOnline();
        return ShowClosed();
    }
    Wait();
    ReadSeason({this, &SeasonLobby::OnSeasonRead});
}

std::string SeasonLobby::WhyNoChallenge() const {
    // Asked first, because CurrentSeason may not have been read before the lobby is entered.
    if (!isEntered) return LocalizeUtils::GetText(GlobalFunction::WhyNoAnswer());
    return CurrentSeason().isLive ? WhyNoFight() : LocalizeUtils::GetText("social/season_over");
}

void SeasonLobby::OnEnable() {
    // Only Renew turns this on. A run that it did not start shows its wait and its failures.
    isRenewed = false;
    if (isOutdated) Renew();
}

void SeasonLobby::OnDisable() { EndWait(); }

// Who is choosing his team finds the new season when he comes back. A phone that wakes up has its network a
// moment later: until then all stays as it was.
void SeasonLobby::Renew() {
    Connectivity::askAgain -= {this, &SeasonLobby::Renew};
    // While the lobby is not active the renewal is only noted, and OnEnable makes up for it.
    isOutdated = !IsActive();
    if (isOutdated) return;
    // Set before OnSet runs, because Wait and ShowFailure read it to keep a renewal quiet.
    isRenewed = GlobalFunction::IsConnected();
    isRenewed ? OnSet({}) : RenewWhenOnline();
}

void SeasonLobby::RenewWhenOnline() {
    // Removed before it is added, so that repeated failures still leave a single subscription.
    Connectivity::askAgain -= {this, &SeasonLobby::Renew};
    Connectivity::askAgain += {this, &SeasonLobby::Renew};
}

void SeasonLobby::OnSeasonRead(bool isRead) {
    // A season 0, once saved, would make the next good one look new and wipe what he has won in it.
    if (!isRead || CurrentSeason().id < 1) return RequireName(false);
    // Unlike a failed read, this ends the chain without listening for the network, as reading
    // again would not make the season known.
    if (!CurrentSeason().isKnown) {
        ShowClosed();
        EndWait();
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::REQUIRE_UPDATE_CLIENT));
    }
    PlayerCloud::Instance().WithUserRecord({this, &SeasonLobby::RequireName});
}

static bool HasCloudName() { return !PlayerCloud::Instance().userRecord.userName.empty(); }

void SeasonLobby::RequireName(bool isRead) {
    if (!isRead) {
        ShowClosed();
        return ShowFailure();
    }
    if (HasCloudName()) return LoadUi();
    EndWait();
    // The name is looked up again once the popup has closed: with one the chain goes on, without
    // one the lobby closes.
    auto goOn = [this](SSController&) { HasCloudName() ? LoadUi() : Close(); };
    SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_SET_NAME, TournamentSetNameData{}, {},
                                     {this, "named", goOn});
}

void SeasonLobby::LoadUi() {
    Wait();
    SetTextTimeSeasonEnd();
    ShowUi();
    const Season season = CurrentSeason();
    if (season.id == SavedSeason()) return ReadOwnEntry({this, &SeasonLobby::Open});
    // Between two seasons a mode stops here unless it sets changesWhileWaiting. isEntered stays
    // false, so there is no challenge.
    if (!season.isLive && !changesWhileWaiting) return EndWait();
    Log::Info("Check reward");
    ReadUnclaimedEntry({this, &SeasonLobby::ShowLastReward});
}

void SeasonLobby::SetTextTimeSeasonEnd() {
    const Season season = CurrentSeason();
    // Counts down to the end of a live season, or to the next opening once the old one's time is
    // up. With no live season and 0 left, a waitTimeRemain of 3600 is shown; with 30 still left
    // the result is -1, which hides the clock and has Renew called by a timer.
    const int64_t seconds = season.isLive           ? season.timeRemain
                            : season.timeRemain < 1 ? season.waitTimeRemain
                                                    : -1;
    textTimeSeasonEnd->StopUpdateTimeRemain();
    textTimeSeasonEnd->Object().SetActive(seconds >= 0);
    // A busy server may end a season a little late.
    if (seconds < 0) return TimerService::Instance().Invoke(this, &SeasonLobby::Renew, 10);
    if (season.isLive) return textTimeSeasonEnd->EndsIn(seconds, {this, &SeasonLobby::Renew});
    textTimeSeasonEnd->ComesIn(LocalizeKey::WILL_OPEN, seconds, {this, &SeasonLobby::Renew});
}

// ---- a new season ----

void SeasonLobby::ShowLastReward(bool isRead, const Data& entry) {
    if (!isRead) return ShowFailure();
    // Nothing is left to claim, so the popup is passed over.
    if (entry.IsEmpty()) return EnterSeason();
    EndWait();
    SSSceneManager::Instance().PopUp(SceneNameConstants::COLOSSEUM_PREVIOUS_SEASON_REWARD, entry, {},
                                     {this, "paid", [this](SSController&) { EnterSeason(); }});
}

void SeasonLobby::EnterSeason() {
    // The reward's popup does it together with paying, so that nobody is paid twice.
    if (SavedSeason() != CurrentSeason().id) StartSeason();
    // Sent after the saved season has been brought up to date, so that rankings which read anew at
    // this signal find the new one.
    RankingRenewal::seasonBegan();
    Wait();
    ReadHall();
    ReadOwnEntry({this, &SeasonLobby::Open});
}

void SeasonLobby::OpenHallOfFame(Data best) {
    SSSceneManager::Instance().PopUp(SceneNameConstants::HALL_OF_FAME, std::move(best));
}

void SeasonLobby::Open(bool isRead) {
    // Drawn a second time, as LoadUi drew it before the player's own entry was read.
    ShowUi();
    if (!isRead) return ShowFailure();
    EndWait();
    isEntered = true;
}

// ---- waiting ----

void SeasonLobby::Wait() {
    // A wait that is already running is kept, so steps of the chain may call this again. A renewal
    // covers nothing.
    if (!wait && !isRenewed) wait.emplace(0.5f, 10.0f);
}

void SeasonLobby::EndWait() {
    if (wait) wait->End();
    // Emptied so that Wait can begin a new one and a second EndWait does nothing.
    wait.reset();
}

void SeasonLobby::ShowFailure() {
    EndWait();
    RenewWhenOnline();
    // A renewal fails without a message, and the subscription above lets it try again.
    if (!isRenewed) ShowCloudFailure();
}
