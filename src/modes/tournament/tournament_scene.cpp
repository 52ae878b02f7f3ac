/*
 * Runs the lobby of the tournament, and its door, badge and steps on the world map. Once there is
 * a network and a sign-in, the lobby listens to the session's record and the player's; when both
 * have been heard, TournamentInit enters the session, and the outcome shows the lobby, asks for a
 * name or closes it. Each later change of either record goes the same way again. While it is
 * shown, a timer keeps the clock and the energy current and loads the whole lobby anew when the
 * session ends. Answers that may come after the lobby has gone hold a Ref to it and test it first.
 */
#include "modes/tournament/tournament_scene.h"

#include <fmt/format.h>

#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_utils.h"
#include "cloud/auth.h"
#include "cloud/cloud_calls.h"
#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "cloud/rankings/tournament_rankings.h"
#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/names/tutorial_ids.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/app.h"
#include "engine/draw/draw.h"
#include "engine/scene/scene_file.h"
#include "events/battle_pass.h"
#include "framework/content/resource_paths.h"
#include "framework/device/social_links.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "home/account/name_entry.h"
#include "home/world_map.h"
#include "modes/tournament/ranking_lists.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "player/version_check.h"
#include "rewards/gift_popup.h"
#include "services/game_analytics.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(TournamentScene);

static const UserRecord& CloudUser() { return PlayerCloud::Instance().userRecord; }
static int Tier() { return static_cast<int>(TierOfPlayer::TierOfNumber(CloudUser().tier)); }
// The number of the tier is appended to the text key, so each tier needs a text of its own.
static std::string TierName() {
    return LocalizeUtils::GetText(std::string(LocalizeKey::TOURNAMENT_RANK) + std::to_string(Tier()));
}
static void Tell(std::string_view key) { Popups::ShowNotifyPopup(LocalizeUtils::GetText(key)); }

// ---- on the world map ----

static const WorldMapDoor kTournamentDoor{
    .place = DoorPlace::Modes,
    .order = 1,
    .button = "BtnTournament",
    .icon = "UI/tournament",
    .text = "worldmap/tournament",
    .badge = BadgeType::TournamentReward,
    .isShown = [] { return !BaseUser::Instance().UserInfoData.IsInChina(); },
    .mapToWin = [] { return ConfigStatics::TOURNAMENT_REQUIRED_MAP; },
    .scene = SceneNameConstants::TOURNAMENT,
    .entry =
        [](Action enter) {
            // The door passes him on only when the service answers that the tournament is open.
            auto hear = [enter](bool isOpen) {
                if (isOpen) enter();
            };
            TournamentService::RequireOpenTournament({nullptr, "door", hear});
        },
};
static const FeatureRow<WorldMapDoor> kTournamentDoorRow{kTournamentDoor};

// A session may have ended since he was in the lobby, and only that adds its prize to his record.
struct SessionWatch : Referable {
    // The session as Look last read it. Until then its id is empty, and IsPrizeDue answers false.
    CurrSessionModel session;

    // The live mark alone is not enough: the record read earlier may say live although its end has
    // passed by the server's clock.
    bool IsRunning() const { return session.isLiveSession && CloudCalls::TimeServer() < session.endSession; }
    bool IsPrizeDue() const {
        return Auth::IsUserLoggedIn && !session.sessionId.empty() &&
               TournamentCloud::IsPrizeDue(CloudUser(), session);
    }
    // Asks the cloud only for a signed-in player who has won the map for the tournament, and not
    // while the session it knows is still running, since no prize can be due before that ends.
    void Look() {
        if (!Auth::IsUserLoggedIn || !TournamentService::HasWonTournamentMap() || IsRunning()) return;
        auto hear = [this](CloudDatabase::State state, const Json& record) {
            if (state != CloudDatabase::State::Found) return;
            // Read into a copy first: if the record throws halfway, the session known so far stays
            // whole.
            CurrSessionModel read;
            try {
                read.Read(record);
            } catch (const std::runtime_error& e) {
                return Log::Exception(e);
            }
            session = read;
            // The badge weighs the session against the player's own record, so it is counted again
            // only after both have been asked for. Whether the second read succeeded does not
            // matter here.
            auto show = [this](bool) { PostEvent(this, EventID::ReloadBadgeWorldMap); };
            PlayerCloud::Instance().ReadUser({this, "place", show});
        };
        PlayerCloud::Instance().Read({PlayerCloud::PathOfSession()}, {this, "session", hear});
    }
};
static const FeatureRow<WorldMapStep> kLookForPrize{
    {.moment = VisitMoment::EnergyReloaded,
     .run = [](WorldMapScene&) { World::Instance().Service<SessionWatch>().Look(); }}};

// Gives 0 or 1, not a number of prizes: either something waits in his record, or a session has
// ended whose prize is still to be added.
static int CountPrizes() {
    return !CloudUser().IsNoneClaim() || World::Instance().Service<SessionWatch>().IsPrizeDue();
}
static const FeatureRow<WorldMapBadge> kTournamentBadge{
    {.order = 6, .type = BadgeType::TournamentReward, .count = CountPrizes}};

// Brings him back to the lobby after a result: the result scene sets the flag when it hides, and
// this row clears it, so one battle leads back once. Without a network he stays on the map and is
// told of a result that is still to be sent.
static const FeatureRow<WorldMapPopup> kBackToTournament{{
    .order = -9,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene&) { return WorldMapScene::goesOnToTournament; },
    .open =
        [](WorldMapScene& map) {
            if (GlobalFunction::IsConnected()) return map.Open(kTournamentDoor);
            // Whoever has left the result at once has not read it there.
            if (TournamentCloud::HasResultToSend())
                Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/tournament_unsent"));
        },
    .always = [](WorldMapScene&) { WorldMapScene::goesOnToTournament = false; },
}};

// Outside a running session the tier is reported as 0, so an old rank does not linger in the
// statistics.
static void ReportTournamentTier(WorldMapScene&) {
    const bool isRunning = TournamentService::CheckCanPlay() && TournamentService::HasSession();
    GameAnalytics::LogProperty(AnalyticsConstants::tournament_tier,
                               isRunning ? TournamentService::Instance().Data.rank_current : 0);
}
static const FeatureRow<WorldMapStep> kReportTournamentTier{
    {.moment = VisitMoment::OnlineTimeSent, .run = ReportTournamentTier}};

// ---- coming and going ----

void TournamentScene::Describe(Type<TournamentScene>& t) {
    using T = TournamentScene;
    t.Base<SSController>();
    t.Field("TierLb", &T::TierLb);
    t.Field("SeasonLb", &T::SeasonLb);
    t.Field("TimeRemainLb", &T::TimeRemainLb);
    t.Field("EnergyLb", &T::EnergyLb);
    t.Field("TimeRemainCurrSession", &T::TimeRemainCurrSession);
    t.Field("TimeRemainNewSession", &T::TimeRemainNewSession);
    t.Field("bagCollection", &T::bagCollection);
    t.Field("fillAmountTimeRemainImg", &T::fillAmountTimeRemainImg);
    t.Field("TierImg", &T::TierImg);
    t.Field("btnPlay", &T::btnPlay);
    t.Field("rankings", &T::rankings);
    t.Action("OnClickPlayBtn", &T::OnClickPlayBtn);
    t.Action("OnClickCollectBtn", &T::OnClickCollectBtn);
    t.Action("OnClickRewardBtn", &T::OnClickRewardBtn);
    t.Action("OnClickRulesBtn", &T::OnClickRulesBtn);
    t.Action("OnClickCommentBtn", &T::OnClickCommentBtn);
    t.Action("OnClickBack", &T::OnClickBack);
    t.Action("OnNewDay", &T::TournamentInit);
}

// Starts each visit from nothing: both records count as unheard until their listeners answer. What
// is added here must be taken away in OnDisable.
void TournamentScene::OnEnable() {
    EventManager::PlayerRestored += {this, &TournamentScene::HandleOnRestoreData};
    App::backgroundChanged += {this, &TournamentScene::OnBackgroundChanged};
    isDataUser = isDataSession = isOpen = isAskingName = TakesBackKey = false;
    // Until the session is known.
    ButtonLook::Of(*btnPlay).whyNot = LocalizeUtils::GetText(GlobalFunction::WhyNoAnswer());
    if (GlobalFunction::RequireConnection())
        PlayerService::RequireSignIn({this, &TournamentScene::OnLogin}, false);
}

void TournamentScene::OnStart() {
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_VIEW_TOURNAMENT, {});
}

void TournamentScene::OnShow() {
    if (std::exchange(isRefreshData, false)) OnStart();
}

void TournamentScene::OnHide() {
    TimerService::Instance().CancelInvoke(this, &TournamentScene::ShowTimeRemain);
}

void TournamentScene::OnDisable() {
    EventManager::PlayerRestored -= {this, &TournamentScene::HandleOnRestoreData};
    App::backgroundChanged -= {this, &TournamentScene::OnBackgroundChanged};
    // The exchange empties the list as it is walked, so the next visit begins without old
    // listeners.
    for (int listener : std::exchange(listeners, {})) CloudDatabase::Instance().StopListening(listener);
    // Without a method this cancels all timers of the lobby, also the one that hands back the back
    // key.
    TimerService::Instance().CancelInvoke(this);
    // There is no wait yet if he leaves before the sign-in has answered.
    if (wait) wait->End();
}

// Acts only on coming back to a lobby that was already shown and whose session is no longer live.
// Clearing isOpen first keeps another return from closing it twice.
void TournamentScene::OnBackgroundChanged(bool isAway) {
    if (isAway || !isOpen || PlayerCloud::Instance().currDataSession.isLiveSession) return;
    isOpen = false;
    Close();
}

// ---- following the cloud ----

void TournamentScene::OnLogin(bool isSignedIn) {
    if (!isSignedIn)
        return Close(false, {nullptr, "refused", [] { Tell(LocalizeKey::SOCIAL_NOT_AUTHENTICATED); }});
    // Must come before the listeners: their answers lead to OnSessionEntered, which ends the wait
    // without asking whether there is one.
    Wait();
    // Both records share one handler that marks its own flag and tries to enter. The state is
    // ignored, so a record that does not exist counts as heard too; otherwise a new player would
    // wait without end.
    auto follow = [this](const std::string& path, bool& isHeard) {
        auto hear = [this, &isHeard](CloudDatabase::State, const Json&) {
            isHeard = true;
            TournamentInit();
        };
        listeners.push_back(CloudDatabase::Instance().Listen({path}, {this, "record", hear}));
    };
    follow(PlayerCloud::PathOfSession(), isDataSession);
    follow(PlayerCloud::Instance().PathOfUser(), isDataUser);
}

// It also holds the back key. An answer may still come to who stays.
void TournamentScene::Wait() {
    // Replaces an earlier wait. Running late only shows the failure in the rankings; the lobby
    // stays, and an answer after that is still used.
    wait.emplace(0, 10, Action{this, "late", [this] { rankings->ShowFailure(); }});
}

// What changes while it runs is seen to by one more run.
void TournamentScene::TournamentInit() {
    // The first record to arrive stops here, and the second one goes through. While the name is
    // asked for, changes are left to OnNamed, which enters by itself.
    if (!isDataUser || !isDataSession || isAskingName) return;
    // The first call finds isEntering false and sends the request. Two more changes before the
    // answer only set entersAgain, and the answer then starts a single new run, which sees them
    // both.
    entersAgain = std::exchange(isEntering, true);
    if (!entersAgain) TournamentCloud::Instance().TournamentInit({this, &TournamentScene::OnSessionEntered});
}

void TournamentScene::OnSessionEntered(TournamentOutcome outcome) {
    // Cleared before the test below, because OnEnable does not reset it: a lobby closed during the
    // request could otherwise never enter again.
    isEntering = false;
    if (!IsActive()) return;
    // This outcome is out of date already, so it is dropped and the next run decides.
    if (entersAgain) return TournamentInit();
    wait->End();
    // Done shows the lobby, and NotDue here means that a name is needed first. Any other outcome
    // closes a lobby that has not been shown yet, while one already open keeps what it shows.
    if (outcome == TournamentOutcome::Done) {
        LoadUI();
    } else if (outcome == TournamentOutcome::NotDue) {
        Start(AskName());
    } else if (!isOpen) {
        Close();
        ShowCloudFailure();
    }
}

// The sign-in of a new player may be asking for it already.
Routine TournamentScene::AskName() {
    // Set before the wait below, so that a change in the cloud does not start a second question
    // meanwhile.
    isAskingName = true;
    co_await Until([] {
        return !SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::TOURNAMENT_SET_NAME);
    });
    // The other dialog may have named him while this one waited.
    if (!CloudUser().userName.empty()) co_return OnNamed(true);
    TournamentSetNameData question;
    question.callback = {this, &TournamentScene::OnNamed};
    SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_SET_NAME, question);
}

// The record decides, not the answer of the dialog: without a name there he has to leave. The wait
// starts anew because OnSessionEntered has ended the earlier one.
void TournamentScene::OnNamed(bool) {
    if (CloudUser().userName.empty()) return Close();
    isAskingName = false;
    Wait();
    TournamentInit();
}

// ---- what it shows ----

static bool IsPlayLessonDue() {
    // The lesson is for those who have just come this far: whoever has won the map after the one
    // that unlocks the tournament no longer gets it.
    return !TutorialManager::IsSkipped() &&
           !TutorialManager::CheckCompleteGroupTutorial(AnyTutorialConstants::TOURNAMENT_BATTLE_GROUP) &&
           !BaseUser::Instance().ProgressData.IsMapWon(ConfigStatics::STAGE_UNLOCK_TOURNAMENT + 1);
}

// Runs after each successful entry and again when the session ends under his eyes, so its steps
// must bear being repeated.
void TournamentScene::LoadUI() {
    // A back key that was meant for the wait does not throw him out.
    if (!std::exchange(isOpen, true)) {
        TakesBackKey = true;
        TimerService::Instance().Invoke(this, &TournamentScene::LetBackKeyClose, 2);
    }
    const bool isLive = TournamentService::CheckCanPlay();
    ButtonLook::Of(*btnPlay).whyNot = isLive ? "" : LocalizeUtils::GetText("social/season_over");
    constexpr int kPlayLesson = AnyTutorialConstants::FOCUS_BUTTON_START_TOURNAMENT;
    TutorialManager& lessons = TutorialManager::Instance();
    // The lesson and the hall of fame exclude each other, so that the popup does not cover the
    // button the lesson points at.
    if (isLive && IsPlayLessonDue())
        lessons.ExecuteStepTutorial(kPlayLesson);
    else if (isLive)
        ShowHallOfFame();
    else if (lessons.IsCurrentTutorial(kPlayLesson))
        lessons.GiveUp();  // the hand would wait at a button that is off
    // Must be set before ShowTimeRemain, which takes this object being active without a live
    // session as the sign that it has just ended, and calls LoadUI. The other way round the two
    // would call each other without end.
    TimeRemainCurrSession->SetActive(isLive);
    ShowTimeRemain();
    TimerService::Instance().InvokeRepeating(this, &TournamentScene::ShowTimeRemain, 1, 1);

    TierLb->SetText(TierName());
    TierImg->sprite = Sprite::Find(PathUtils::TierIcon(Tier()));
    SeasonLb->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::SEASON_CURRENT,
                                                      {TournamentService::SessionOfGrandSeason()}));
    rankings->Load();
    PostEvent(this, EventID::LoadCompleteTournament);
    bagCollection->SetActive(!CloudUser().IsNoneClaim());
    BattlePassService::BeginPassIfNew();
}

// Once in each session, and never over the choice of heroes.
void TournamentScene::ShowHallOfFame() {
    // Copied into the callback, so that the session marked as seen is the one that was asked
    // about, even if the next has begun by then.
    const std::string session = PlayerCloud::Instance().currDataSession.sessionId;
    // The test for hallSeenIn is made again here, because LoadUI may have asked twice before the
    // first answer came. An empty list is not marked as seen, so a later load asks again.
    auto show = [this, session](const std::vector<RankModel>& best) {
        TournamentData& seen = TournamentService::Instance().Data;
        SSSceneManager& scenes = SSSceneManager::Instance();
        if (best.empty() || seen.hallSeenIn == session ||
            scenes.IsSceneInAnyStack(SceneNameConstants::SELECT_HERO) || !IsActive())
            return;
        seen.hallSeenIn = session;
        seen.QueueSave();
        scenes.PopUp(SceneNameConstants::HALL_OF_FAME, best);
    };
    if (TournamentService::Instance().Data.hallSeenIn != session)
        PlayerCloud::Instance().sessionRankings->ReadBestOfLastSession({this, "hall", show});
}

// Called with each tick of the clock and after the battle offer, so energy that was just bought
// shows at once.
void TournamentScene::ShowEnergyUI() {
    const int energy = TournamentService::Instance().Energy();
    EnergyLb->SetText(Wording::Number(energy));
    ButtonLook::Of(*btnPlay).isTooDear = energy < 1;  // he is asked whether he wants more
}

void TournamentScene::ShowTimeRemain() {
    using namespace std::chrono;
    const CurrSessionModel& session = PlayerCloud::Instance().currDataSession;
    const bool isLive = TournamentService::CheckCanPlay();
    // LoadUI hides the object and calls this method again, which then passes this line; the rest
    // of this call is not needed.
    if (!isLive && TimeRemainCurrSession->IsActive()) return LoadUI();  // it has ended just now
    ShowEnergyUI();
    // In a live session the bar spans its start to its end; between sessions it spans the time
    // noted in the record to the opening of the next.
    const DateTime from = isLive ? session.startSession : session.currTime;
    const DateTime to = isLive ? session.endSession : session.startWaitNewSession;
    const int64_t left = std::max<int64_t>(floor<seconds>(CloudCalls::TimeRemaining(to)).count(), 0);
    // At least 1, so that a record with equal or reversed times does not lead to a division by
    // zero.
    const int64_t span = std::max<int64_t>(floor<seconds>(to - from).count(), 1);
    // The bar runs empty: 250 seconds left of 1000 fill a quarter. More time left than the span is
    // capped at full.
    fillAmountTimeRemainImg->fill = std::min(static_cast<float>(left) / static_cast<float>(span), 1.0f);
    const bool isLate = !isLive && left == 0;  // nobody has begun the next one yet
    // One of three is visible: the running session's clock, set in LoadUI, the countdown to the
    // next one, or the plain text once that countdown has reached 0.
    TimeRemainNewSession->SetActive(!isLive && !isLate);
    TimeRemainLb->Object().SetActive(isLate);
    TimeRemainLb->SetText(LocalizeUtils::GetText(LocalizeKey::COMING_SOON));
    TimeRemainCurrSession->GetInChildren<Label>(true)->SetText(TimeRemainUI::Ending(left));
    TimeRemainNewSession->GetInChildren<Label>(true)->SetText(
        TimeRemainUI::Coming(LocalizeKey::WILL_OPEN, left));
}

// ---- its buttons ----

void TournamentScene::OnClickPlayBtn() {
    if (!GlobalFunction::IsConnected()) {
        SSSceneManager::Instance().GoHome();
        return Tell(GlobalFunction::HowToConnect());
    }
    ChosenBattle::ChooseMode(GameMode::TOURNAMENT);
    TournamentService& service = TournamentService::Instance();
    // The server may name a map that only a later version has.
    if (!VersionCheck::Instance().IsVersionValid() ||
        !FindTemplate(TemplatePaths::TournamentMap(service.Config.GetMapId())))
        isOpen = false;
    // isOpen also stands for being able to play: the test above clears it when the game is too old
    // or lacks the map, and the next LoadUI sets it again.
    if (!isOpen) return Tell(LocalizeKey::REQUIRE_UPDATE_CLIENT);
    if (!TournamentService::CheckCanPlay()) return Popups::ShowNotifyError();
    // The offer may be answered when the lobby is gone, so the callback has no owner and carries a
    // Ref.
    auto hear = [lobby = Ref<TournamentScene>(this)](PopupAnswer type) { PlayGame(lobby, type); };
    service.BeginTournamentBattle({nullptr, "play", hear}, true);
}

// The energy is refreshed whatever the answer, as he may have bought some and still not play. The
// battle starts even if the lobby has been closed in the meantime.
void TournamentScene::PlayGame(const Ref<TournamentScene>& lobby, PopupAnswer type) {
    if (lobby) lobby->ShowEnergyUI();
    if (type != PopupAnswer::Play) return;
    if (lobby) lobby->Close(true);
    GamePlayUtils::PlayGame(true);
}

// Prizes that come late are shown wherever he is by then.
void TournamentScene::OnClickCollectBtn() {
    auto hear = [lobby = Ref<TournamentScene>(this), wait = CloudWait(0, 10)](
                    TournamentOutcome outcome, const std::vector<GiftItem>& gifts) {
        // Tells whether he was still waiting. Prizes are shown in either case, but a refusal or a
        // failure that comes late is not worth interrupting him for.
        const bool isAwaited = wait.End();
        // A failed claim keeps the bag, so that he can try again.
        if (lobby && outcome != TournamentOutcome::Failed) lobby->bagCollection->SetActive(false);
        if (outcome == TournamentOutcome::Done)
            ShowPrizes(gifts);
        else if (isAwaited)
            outcome == TournamentOutcome::NotDue ? Tell(LocalizeKey::NOT_REWARD) : ShowCloudFailure();
    };
    TournamentCloud::Instance().ClaimReward({nullptr, "prizes", hear});
}

// How the session went for him stands above and below what it has brought.
static RewardGiftPopupData WithSession(const std::vector<GiftItem>& gifts) {
    RewardGiftPopupData told{gifts};
    const UserRecord& user = CloudUser();
    const UserRecord::Session& session = user.lastSession;
    // The words are added only if the last session in his record is the one these prizes were
    // claimed for; otherwise the gifts stand alone.
    if (session.id.empty() || session.id != user.ClaimedSessionId()) return told;
    // Only the sign of rise counts: above 0 he goes up, below 0 he goes down, and 0 keeps his
    // tier.
    const char* title = session.rise > 0   ? "social/tournament_rises"
                        : session.rise < 0 ? "social/tournament_falls"
                                           : "social/tournament_stays";
    told.Title = LocalizeUtils::GetFormattedText(title, {TierName()});
    // Both places are handed over each time, but the text that speaks of the grand one is chosen
    // only when grandPlace is above 0.
    told.Details = LocalizeUtils::GetFormattedText(
        session.grandPlace > 0 ? "social/tournament_places" : "social/tournament_place",
        {session.place, session.grandPlace});
    return told;
}

void TournamentScene::ShowPrizes(const std::vector<GiftItem>& gifts) {
    Popups::ShowGiftPopup(WithSession(gifts));
    BaseUser::AskForBackup("[Tournament] Back up when claim tournament");
}

void TournamentScene::OnClickRewardBtn() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_REWARD);
}

void TournamentScene::OnClickRulesBtn() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_GUIDE, {}, {},
                                     {this, "reload", [this](SSController&) { rankings->ReloadUI(); }});
}

void TournamentScene::OnClickCommentBtn() { SocialUtils::OpenFacebookGroup(); }
