// Where the cloud meets the screens at home: the start of the game, the world map and the settings.
#include "cloud/auth.h"
#include "cloud/cloud_calls.h"
#include "cloud/forced_update.h"
#include "cloud/game_remote_config.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "data/names/scene_names.h"
#include "framework/device/connectivity.h"
#include "framework/popups/loading_bar.h"
#include "framework/rows/setting_rows.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "player/past_period.h"
#include "services/game_analytics.h"
#include "services/game_client.h"
#include "services/social_manager.h"

// ---- the start ----

static void Login() {
    Log::Info("[MainMenu] Login");
    // The bar of a title that has its player is on its way to the end.
    if (!BaseUser::Instance().IsDataLoaded())
        LoadingBar::Instance().EndLoadingIn(GameClient::Instance().TimeOut);
    if (BaseUser::Instance().UserInfoData.UserIgnoreFirstLogin()) return;
    auto hear = [](bool isSignedIn) {
        UserInfo& info = BaseUser::Instance().UserInfoData;
        if (isSignedIn) GameAnalytics::Login(info.token_id);
        info.SetUserIgnoreFirstLogin(!isSignedIn);
        info.QueueSave();
    };
    SocialManager::Instance().AnswerNotSignedIn({nullptr, "login", hear});
}

// Where the game may not be played.
static bool IsInChina(const std::string& country) {
    return CloudCalls::IsLanguageChinese() && (country == "cn" || country == "chn");
}

// The answer usually comes before the player is read, who would be read over the mark.
static Routine MarkRegion() {
    co_await Until([] { return BaseUser::Instance().IsDataLoaded(); });
    BaseUser::Instance().UserInfoData.SetInChina(true);
    BaseUser::Instance().UserInfoData.QueueSave();
}

// With the time the server tells where the player is.
static void ReadRegion() {
    const std::string country = CloudCalls::Instance().Country();
    SocialManager::Instance().SetCountryCode(country);
    if (IsInChina(country)) World::Instance().Start(MarkRegion());
}

// An offer that needs a network runs on while one of his devices has it.
static bool IsNetworkDayCounted() {
    return PastPeriod::DayOf(PlayerCloud::Instance().userRecord.lastNetworkDay) == PastPeriod::Today();
}
static void CountNetworkDay(bool isMissing) {
    UserRecord& user = PlayerCloud::Instance().userRecord;
    BaseUser& player = BaseUser::Instance();
    const bool isHis = player.IsDataLoaded() && player.UserInfoData.token_id == user.userId;
    if (isMissing || !isHis || !TimeManager::Instance().IsSyncedTimeWithServer) return;
    const bool isCounted = IsNetworkDayCounted();
    if (!isCounted) ++user.networkDays;
    player.EventData.eventRookieRushData.HearNetworkDays(user.networkDays);
    if (isCounted) return;
    user.lastNetworkDay = CloudCalls::TimeServer();
    PlayerCloud::Instance().UpdateUserData(user);
}

static void WakeCloud() {
    Connectivity::Instance();
    TimeManager::synced += {&CloudCalls::Instance(), "region", ReadRegion};
    PlayerCloud::userRead += {&PlayerCloud::Instance(), "network day", CountNetworkDay};
    CloudCalls::Instance();
    GameRemoteConfig::Instance();
    ForcedUpdate::Instance();
    Ownership::Instance();
    Auth::Instance();
}

static void AskRegionThenLogin() {
    Log::Info("[MainMenu] Update region");
    if (!GlobalFunction::IsConnected()) return Login();
    auto hear = [](const CloudCalls::TimeAndRegion*) { Login(); };
    CloudCalls::Instance().AskForTimeAndRegion({nullptr, "region", hear});
}

static const FeatureRow<StartStep> kWakeCloud{{.moment = StartMoment::Boot, .run = WakeCloud}};
static const FeatureRow<StartStep> kUpdateCurrentTime{
    {.moment = StartMoment::Loading, .run = AskRegionThenLogin}};
static const FeatureRow<StartStep> kStayStopped{
    {.moment = StartMoment::MenuOpened, .run = [] { ForcedUpdate::Instance().KeepPopupOpen(); }}};

// ---- the world map ----

static void ReadCloudUser(WorldMapScene&) {
    if (Auth::Instance().CurrentUser) PlayerCloud::Instance().FetchUserRecord();
}

static void CheckVersion(WorldMapScene& map) {
    ForcedUpdate& check = ForcedUpdate::Instance();
    if (check.IsForceUpdate()) return check.KeepPopupOpen();
    map.Start(check.IECheckUpdate());
}

// Before all that a day renews: the network may have told that it is the same one. After a sign-out the map
// stands for a moment without a player.
static void RefreshDay(WorldMapScene& map) {
    if (!BaseUser::Instance().IsDataLoaded()) return;
    const bool isNewDay = BaseUser::Instance().Daily.CheckNewDay();
    BaseUser::Instance().Daily.RefreshAll();
    if (isNewDay) map.OnDayKnown();
}

static const FeatureRow<WorldMapStep> kReadCloudUser{
    {.moment = VisitMoment::FirstFrame, .run = ReadCloudUser}};
static const FeatureRow<WorldMapStep> kCheckVersion{{.moment = VisitMoment::Enabling, .run = CheckVersion}};
static const FeatureRow<WorldMapStep> kRefreshDay{
    {.moment = VisitMoment::EnergyReloaded, .order = -2, .run = RefreshDay}};
// He may have signed in since the start, or a new day has begun.
static const FeatureRow<WorldMapStep> kCountNetworkDay{
    {.moment = VisitMoment::EnergyReloaded, .run = [](WorldMapScene& map) {
         if (!IsNetworkDayCounted()) ReadCloudUser(map);
     }}};

// ---- the way to the account ----

static void OpenAccount() { SSSceneManager::Instance().PopUp(SceneNameConstants::BACKUP_RESTORE_POPUP); }

static const FeatureRow<SettingKind> kBackupDoor{{.type = TypeBtnSetting::Backup,
                                                  .action = OpenAccount,
                                                  .order = 2,
                                                  .button = "backup",
                                                  .icon = "UI/backup",
                                                  .text = "settings/backup"}};

// Until he has chosen one of the two games he is asked once a day, as soon as it is known.
static void AskWhichGame(WorldMapScene&) {
    Ownership& ownership = Ownership::Instance();
    if (ownership.HasToChoose()) ownership.AskToChooseGame(ownership.otherGame);
}

static const FeatureRow<WorldMapPopup> kAskWhichGame{
    {.order = -1,
     .kind = PopupKind::Moment,
     .name = "which_game",
     .isDue = [](WorldMapScene&) { return Ownership::Instance().HasToChoose(); },
     .open = AskWhichGame}};
// And at once when what he has bought has gone along with the other one since, or when nothing is saved.
static bool HasToChooseAtOnce(WorldMapScene&) {
    const Ownership& ownership = Ownership::Instance();
    return ownership.HasLentSinceAsked() || ownership.HasToAskWhetherToDelete();
}
static const FeatureRow<WorldMapPopup> kAskAgain{{.order = -1,
                                                  .kind = PopupKind::WayOn,
                                                  .name = "which_game_again",
                                                  .isDue = HasToChooseAtOnce,
                                                  .open = AskWhichGame}};
// He may have signed out for a friend alone.
static const FeatureRow<WorldMapPopup> kSignInAgain{
    {.order = -1,
     .kind = PopupKind::Offer,
     .name = "sign_in_again",
     .isDue = [](WorldMapScene&) { return Ownership::IsNoLongerSaved(); },
     .open = [](WorldMapScene&) { PlayerService::RequireSignIn({}, false); }}};

static const FeatureRow<WorldMapStep> kHearOfChoice{
    {.moment = VisitMoment::Created, .run = [](WorldMapScene& map) {
         Ownership::Instance().choiceChanged += {&map, &WorldMapScene::OpenNextPopup};
     }}};

// Whoever comes home has done something, and may leave at any moment.
static const FeatureRow<WorldMapStep> kSaveChanges{
    {.moment = VisitMoment::Settled,
     .run = [](WorldMapScene&) { Ownership::Instance().SaveChanges("Back on the map"); }}};
