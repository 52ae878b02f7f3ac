/*
 * Brings the player from the title to the map of the world or straight into a battle. OnSet
 * chooses the way by flags: a plain opening goes through StartLoadingGame, while one that only
 * reads data calls ReadData at once. Otherwise the routine ReadTablesAndPlayer spreads the work
 * over frames and ends in ReadData, which sets canPlay and isComplete; WaitForGameStart waits for
 * the latter before it lets the bar end. PlayGame is then reached by a touch, or by a timer for
 * the first battle. Tables have to be read before the player.
 */
#include "home/main_menu.h"

#include "battle/flow/expected_player.h"
#include "battle/flow/game_play_utils.h"
#include "cloud/auth.h"
#include "cloud/forced_update.h"
#include "cloud/ownership.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/player_changed.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/machine.h"
#include "engine/draw/pages.h"
#include "engine/storage/preferences.h"
#include "framework/device/social_links.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/timer_service.h"
#include "home/select_language.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "services/app_start.h"
#include "services/game_analytics.h"
#include "services/game_client.h"

REGISTER_COMPONENT(MainMenuScene);

// For a player who has just been read. RefreshData comes last, so that it finds the tables already
// adjusted to him.
static void RefreshPlayer() {
    BaseUser::Instance().SettingData.ApplyLanguage();
    GameLoader::Instance().ApplyPlayerToTables();
    BaseUser::Instance().RefreshData();
}

// With isPlayerRead the caller has loaded the tables and the player and has called RefreshPlayer,
// as ReadTablesAndPlayer does; only the steps of DataRead are left. Without it everything is read
// here in one go. When the result is false, those steps have not run either.
bool GameLoader::Init(bool isPlayerRead) {
    if (!isPlayerRead) {
        // The player's lists are as long as the tables: without them he would lose everything.
        if (!DataStorage::Instance().LoadData()) return false;
        BaseUser::Instance().LoadData();
        RefreshPlayer();
    }
    FeatureRow<StartStep>::Run(StartMoment::DataRead);
    return true;
}

void GameLoader::ApplyPlayerToTables() { PlayerChanged::Run(); }

void MainMenuScene::Describe(Type<MainMenuScene>& t) {
    t.Base<SSController>();
    t.Field("readyGo", &MainMenuScene::readyGo);
    t.Field("languageButton", &MainMenuScene::languageButton);
    t.Field("versionLb", &MainMenuScene::versionLb);
    t.Field("signInButton", &MainMenuScene::signInButton);
    t.Action("PlayGame", &MainMenuScene::PlayGame);
    t.Action("OnClickShowNewsFeed", &MainMenuScene::OnClickShowNewsFeed);
    t.Action("OnClickLanguage", &MainMenuScene::OnClickLanguage);
    t.Action("OnClickSignIn", &MainMenuScene::OnClickSignIn);
}

void MainMenuScene::OnSet(const Data& data) {
    versionLb->SetText(
        GlobalFunction::Format("v{0}({1})", {App::kVersion, BuildSettings::Instance().VersionCode}));
    TakesBackKey = true;
    if (BaseUser::Instance().UserInfoData.IsInChina()) return;
    onlyReadsData = data.GetOr(onlyReadsData);
    readyGo->SetActive(false);
    signInButton->SetActive(false);
    // Asked before PLAY_FIRST_TUT is set below, because from then on IsFirstBattleDue answers no.
    // The "or" keeps a true from an earlier call of OnSet, which a second asking would lose.
    leadsToBattle = leadsToBattle || (!onlyReadsData && IsFirstBattleDue());
    constexpr float kLoading = 2;
    // A player who has already waited 2.5 seconds gets no bar, one who has waited 1.5 does. The
    // first battle and a mere reading of the data show theirs in any case.
    hasWaited = !onlyReadsData && !leadsToBattle && Machine::SecondsWaited() > kLoading;

    LoadingBar& bar = LoadingBar::Instance();
    const float timeOut = GameClient::Instance().TimeOut;
    if (leadsToBattle) {
        Preferences::Instance().SetInt(PlayerPrefsConstants::PLAY_FIRST_TUT, 1);
        bar.ShowLoadingGamePlay(3, timeOut, {});
    } else if (!hasWaited) {
        bar.ShowLoadingMainMenu(kLoading, timeOut, {this, &MainMenuScene::ShowTouchToPlay});
        bar.UpdateProgress(60);
    }
    // Behind a bar the reading starts a second later; without one it starts at the end of OnSet.
    if (!hasWaited) TimerService::Instance().Invoke(this, &MainMenuScene::HandleOnLoadingComplete, 1);
    if (onlyReadsData) {
        SSSceneManager::Instance().DestroyScenesFrom(SceneNameConstants::WORLD_MAP_SETTING);
        ReadData();
    } else {
        StartLoadingGame();
    }
    FeatureRow<StartStep>::Run(StartMoment::MenuOpened);
    // Cleared before the routines start. A true left from an earlier opening would let
    // ReadTablesAndPlayer go on before the pictures of this one have come.
    isWhole = false;
    Start(NotifyOnceOpened());
    if (hasWaited) HandleOnLoadingComplete();  // while the pictures come
}

// Runs beside the reading. When hasWaited is set, ReadTablesAndPlayer stops halfway until isWhole
// is set here.
Routine MainMenuScene::NotifyOnceOpened() {
    co_await NextFrame();
    co_await Until([] { return Pages::IsFrameComplete(); });
    co_await EndOfFrame();
    Machine::NotifyOpened();
    isWhole = true;
}

// The player is known, but has never been in a battle.
bool MainMenuScene::IsFirstBattleDue() const {
    const Preferences& kept = Preferences::Instance();
    // IsDataLoaded stands before the question about the lesson: until the player is read, his
    // tutorial data says nothing about him.
    return kept.GetInt(PlayerPrefsConstants::LATEST_MAP_STARTED) == 0 &&
           kept.GetInt(PlayerPrefsConstants::PLAY_FIRST_TUT) == 0 && BaseUser::Instance().IsDataLoaded() &&
           !BaseUser::Instance().TutorialData.IsCompleteFirstTutorial();
}

void MainMenuScene::StartLoadingGame() {
    AppStart::SetDefaultLanguageFromDevice();
    BaseUser& user = BaseUser::Instance();
    if (VersionCheck::Instance().IsFirstReadOfRun()) user.LoadVersionData();
    user.LoadUserInfoData();
    user.LoadSettingData();
    // Both may still be true from an earlier opening. An old canPlay would make
    // ReadTablesAndPlayer skip the tables, and an old isComplete would let WaitForGameStart
    // through at once.
    canPlay = isComplete = false;
    Start(WaitForGameStart());
    GameAnalytics::Init();
    FeatureRow<StartStep>::Run(StartMoment::Loading);
}

Routine MainMenuScene::WaitForGameStart() {
    co_await Until([this] { return isComplete; });
    Log::Info("[Loading] Finish loading");
    // No bar was shown, so none will call ShowTouchToPlay when it ends.
    if (hasWaited) co_return ShowTouchToPlay();
    LoadingBar::Instance().EndLoadingIn(leadsToBattle ? 5 : 2);
    if (!leadsToBattle) LoadingBar::Instance().UpdateProgress(100);  // a battle tells by itself how far it is
}

// In some frames, so that none is a long one.
Routine MainMenuScene::ReadTablesAndPlayer() {
    // If IsLoaded is still false after the last table, the player is not touched here:
    // ReadData(false) leaves it to GameLoader::Init to find out whether the game can be played. If
    // OnSet has already read the data, canPlay is true, and only the language, the preloading and
    // the news remain.
    DataStorage& tables = DataStorage::Instance();
    while (!canPlay && tables.LoadNext()) co_await NextFrame();
    BaseUser::Instance().SettingData.ApplyLanguage();  // its texts are read, too
    co_await NextFrame();
    const bool isPlayerRead = !canPlay && tables.IsLoaded();
    if (isPlayerRead) {
        BaseUser::Instance().LoadData();
        co_await NextFrame();
        // What follows asks for music and more pictures.
        if (hasWaited) co_await Until([this] { return isWhole; });
        RefreshPlayer();
        co_await NextFrame();
    }
    if (!canPlay) ReadData(isPlayerRead);
    // Not earlier: the title's own pictures come first.
    leadsToBattle ? GamePlayUtils::PreloadPictures() : WorldMapScene::PreloadPictures();
    if (!leadsToBattle) SceneLoader::Preload(SceneNameConstants::WORLD_MAP);
    // At most one of the two popups. While an update is due ShowUnreadNews is not called, so the
    // length of the news is not stored and they can still open another time.
    if (VersionCheck::Instance().IsUpdateDue())
        Popups::ShowQuestion(LocalizeUtils::GetText(LocalizeKey::REQUIRE_UPDATE_CLIENT),
                             {this, &MainMenuScene::OpenStore});
    else
        ShowUnreadNews();
}

// Every way of reading ends here. isComplete is set even after a failure, or WaitForGameStart
// would never finish; canPlay then stays false, and PlayGame tells the player why.
void MainMenuScene::ReadData(bool isPlayerRead) {
    // A second call after a success would count the start twice.
    if (canPlay) return;
    Log::Info("[MainMenu] Read game local data");
    canPlay = GameLoader::Instance().Init(isPlayerRead);
    if (canPlay) CountStart();
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_CAN_CLICK_TAP_TO_PLAY);
    languageButton->isInteractable = canPlay;
    isComplete = true;
    if (canPlay) FeatureRow<StartStep>::Run(StartMoment::CanPlay);
    // This way has no touch to play, so the timer stands in for it. It is set after a failure as
    // well, since PlayGame is what shows the fault.
    if (leadsToBattle) TimerService::Instance().Invoke(this, &MainMenuScene::PlayGame, 0.2f);
    TimerService::Instance().Invoke(this, &MainMenuScene::FillLoadingBar, 1);
}

void MainMenuScene::FillLoadingBar() {
    // The timer may fire when the bar is already gone.
    if (!leadsToBattle && LoadingBar::Instance().IsShowLoading()) LoadingBar::Instance().UpdateProgress(100);
}

// The session number goes up once in a run, however often the menu opens; the count of menu loads
// goes up with every successful reading.
void MainMenuScene::CountStart() {
    VersionCheck& runs = VersionCheck::Instance();
    if (runs.IsFirstReadOfRun()) BaseUser::Instance().AnalyticData.AddSessionNumber(1);
    runs.AddNumberLoadMainMenu(1);
}

// ShowSignIn has to follow the line that sets readyGo, because it looks at whether that is active.
// A forced update therefore hides both.
void MainMenuScene::ShowTouchToPlay() {
    SSSceneManager::Instance().HideLoading();
    readyGo->SetActive(!ForcedUpdate::Instance().IsForceUpdate());
    BaseData::Instance().FreeOldData();  // no screen is left that could still show it
    ShowSignIn();
}

// ---- who has played on another phone, or has signed out ----

void MainMenuScene::OnEnable() { EventManager::UserInfoChanged += {this, &MainMenuScene::ShowSignIn}; }
void MainMenuScene::OnDisable() {
    EventManager::UserInfoChanged -= {this, &MainMenuScene::ShowSignIn};
    Ownership::Instance().LeaveAccountWithoutGame({});  // he has gone on without
}

// Also called whenever the user's info changes, so the button disappears once he has a token. A
// player who has finished the first lesson sees it only if GameInAccount has a value.
void MainMenuScene::ShowSignIn() {
    const BaseUser& user = BaseUser::Instance();
    signInButton->SetActive(
        readyGo->IsSelfActive() && canPlay && user.UserInfoData.token_id.empty() &&
        (!user.TutorialData.IsCompleteFirstTutorial() || Ownership::GameInAccount().has_value()));
}
void MainMenuScene::OnClickSignIn() {
    if (!GlobalFunction::RequireConnection()) return;
    // Set before the sign-in begins, so that OnNoGame is in place when the answer comes.
    Ownership::Instance().LeaveAccountWithoutGame({this, &MainMenuScene::OnNoGame});
    Auth::Instance().SignInGoogle();
}
void MainMenuScene::OnNoGame(const std::string& account) {
    // A yes leads back to OnClickSignIn, so he can try one account after another until he says no.
    auto hear = [this](bool isSure) {
        if (isSure) OnClickSignIn();
    };
    Popups::ShowQuestion(LocalizeUtils::GetFormattedText("title/account_has_no_game", {account}),
                         {this, "another account", hear});
}

// The battle that the program was started for.
static void StartBattle(int map) {
    ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, map, 0);
    const std::vector<ExpectedPlayer>& expected = Settings<ExpectedPlayers>().maps;
    // Maps count from 0: with 20 entries, 19 is the last that starts, and 20 is logged and starts
    // nothing.
    if (static_cast<size_t>(map) >= expected.size())
        return Log::Error("--map: the campaign has no map " + std::to_string(map));
    expected[static_cast<size_t>(map)].Become();
    GamePlayUtils::PlayGame(true);
}

// The first check that fails shows its popup and ends the call. A broken table is asked about
// first: it also leaves canPlay false, and would otherwise be reported as maintenance of the
// server.
void MainMenuScene::PlayGame() {
    GameAnalytics::LogEvent(AnalyticsConstants::EVENT_PRESS_TAP_TO_PLAY);
    const std::string& fault = DataStorage::Instance().RequiredFault();
    if (!fault.empty())
        return Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText("popup/data_broken", {fault}));
    const Preferences& kept = Preferences::Instance();
    if (kept.GetInt(PlayerPrefsConstants::VERIFY_CLIENT_CODE) == 2 &&
        kept.GetInt(PlayerPrefsConstants::VERIFY_CLIENT_VERSION) >= BuildSettings::GetVersionToInt())
        return Popups::ShowQuestion(LocalizeUtils::GetText(LocalizeKey::REQUIRE_UPDATE_CLIENT),
                                    {this, &MainMenuScene::OpenStoreAndQuit});
    if (!canPlay) return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SERVER_MAINTENANCE));
    if (BaseUser::Instance().UserInfoData.IsInChina())
        return Popups::ShowLongText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                                    LocalizeUtils::GetText(LocalizeKey::GAME_NOT_SUPPORT), {},
                                    {nullptr, "quit", App::Quit});
    GameAnalytics::TapToPlay();
    // A map given to the program goes before both the map of the world and the first battle.
    if (App::map >= 0) return StartBattle(App::map);
    if (!leadsToBattle) return SSSceneManager::Instance().GoHome();
    ChosenBattle::Reset();
    GamePlayUtils::PlayGame(false);
}

// News that are as long as those shown last count as the same.
void MainMenuScene::ShowUnreadNews() {
    // The size is in bytes: with 840 stored, a text of 840 stays closed and one of 852 opens. It
    // is stored before the lesson is asked about, so news that arrive during the first lesson do
    // not open by themselves later.
    const int length = static_cast<int>(LocalizeUtils::GetText(LocalizeKey::NEWS_FEED).size());
    Preferences& kept = Preferences::Instance();
    if (length == 0 || length == kept.GetInt(PlayerPrefsConstants::COUNT_NEWSFEED_CHECK)) return;
    kept.SetInt(PlayerPrefsConstants::COUNT_NEWSFEED_CHECK, length);
    if (BaseUser::Instance().TutorialData.IsCompleteFirstTutorial()) OnClickShowNewsFeed();
}

// Comes from a click or from ShowUnreadNews, so the popup may already be open.
void MainMenuScene::OnClickShowNewsFeed() {
    if (!SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::NEWS_FEED_POPUP))
        SSSceneManager::Instance().PopUp(SceneNameConstants::NEWS_FEED_POPUP);
}

void MainMenuScene::OnClickLanguage() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::SELECT_LANGUAGE, SelectLanguageData::OfThisBuild());
}

// Pressing the back key again must not put a second question on top of the first. The handler has
// no owner, because any screen may ask.
void AskToQuit() {
    if (SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::REQUIRE_QUIT_POPUP)) return;
    auto hear = [](bool isSure) {
        if (isSure) App::Quit();
    };
    Popups::Ask(QuestionKind::Loses, LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_EXIT),
                {nullptr, "quit", hear}, LocalizeUtils::GetText("button/quit"));
}

void MainMenuScene::OpenStore(bool isSure) {
    if (isSure) SocialUtils::OpenUpdate();
}
// Quits after a no as well, since PlayGame does not let this build in.
void MainMenuScene::OpenStoreAndQuit(bool isSure) {
    OpenStore(isSure);
    App::Quit();
}
