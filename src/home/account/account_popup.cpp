#include "home/account/account_popup.h"

#include "cloud/auth.h"
#include "cloud/backup_controllers.h"
#include "cloud/cloud_database.h"
#include "cloud/cloud_functions.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_wait.h"
#include "cloud/player_service.h"
#include "data/lock_scene.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "framework/device/device.h"
#include "framework/events/battle_events.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome.h"
#include "home/account/name_entry.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "services/game_client.h"

REGISTER_COMPONENT(BackupRestorePopupScene);
REGISTER_COMPONENT(RestorePopupScene);
REGISTER_COMPONENT(RequirePopupBackupScene);

static constexpr int kNoRank = 8;

static std::string RankName(int rank) {
    return LocalizeUtils::GetText(std::string(LocalizeKey::TOURNAMENT_RANK) + std::to_string(rank));
}

static std::string HeroesOwned() {
    const Info& info = BaseUser::Instance().InfoData;
    return std::to_string(info.GetNumberUnlockedHero()) + "/" + std::to_string(info.GetNumberHero());
}

static void AskForName(Target* popup, std::function<void()> renamed) {
    TournamentSetNameData data;
    data.callback = {popup, "name", [renamed](bool isSaved) {
                         if (isSaved) renamed();
                     }};
    SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_SET_NAME, data);
}

// A player whom only the record remembers is asked to sign in again.
static bool CheckSignedIn() {
    if (!Auth::IsUserLoggedIn) PopUpUtils::ShowRequirePopupLogin({});
    return Auth::IsUserLoggedIn;
}

// The title reads the player anew. No screen may be used until then, but a notice may be read to its end.
static Routine IEBackToTitle() {
    SSSceneManager::Instance().ShowLoading(0, 0, false);
    co_await RealSeconds(0.5f);
    while (SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::NOTIFY_POPUP))
        co_await NextFrame();
    SSSceneManager::Instance().HideLoading();
    SSSceneManager::Instance().Screen(SceneNameConstants::MAIN_MENU);
}

// ---- the account ----

void BackupRestorePopupScene::Describe(Type<BackupRestorePopupScene>& t) {
    using S = BackupRestorePopupScene;
    t.Base<SSController>();
    t.Field("TournamentRanklb", &S::TournamentRanklb);
    t.Field("HeroNumberLb", &S::HeroNumberLb);
    t.Field("NameUserlb", &S::NameUserlb);
    t.Field("versionLabel", &S::versionLabel);
    t.Field("userIdLabel", &S::userIdLabel);
    t.Field("CountryImg", &S::CountryImg);
    t.Field("rankIcon", &S::rankIcon);
    t.Field("btnLogin", &S::btnLogin);
    t.Field("btnLogout", &S::btnLogout);
    t.Field("btnSave", &S::btnSave);
    t.Field("btnLoad", &S::btnLoad);
    t.Field("btnDelete", &S::btnDelete);
    t.Field("btnLoadID", &S::btnLoadID);
    t.Field("btnCopy", &S::btnCopy);
    t.Field("LbLoginAndroid", &S::LbLoginAndroid);
    t.Field("LbLoginIos", &S::LbLoginIos);
    t.Field("hint", &S::hint);
    t.Action("LoginButton", &S::LoginButton);
    t.Action("LogoutButton", &S::LogoutButton);
    t.Action("DeleteButton", &S::DeleteButton);
    t.Action("OnClickBackupBtn", &S::OnClickBackupBtn);
    t.Action("OnClickRestorBtn", &S::OnClickRestorBtn);
    t.Action("OnClickLoadIDBtn", &S::OnClickLoadIDBtn);
    t.Action("OnClickSetNameBtn", &S::OnClickSetNameBtn);
    t.Action("CopyToClipboardUID", &S::CopyToClipboardUID);
}

void BackupRestorePopupScene::OnEnable() {
    isDisable = false;
    EventManager::OnUserInfoChange += {this, &BackupRestorePopupScene::OnShow};
    Auth::UserLogOutEvent += {this, &BackupRestorePopupScene::OnSignedOut};
}

void BackupRestorePopupScene::OnDisable() {
    isDisable = true;
    EventManager::OnUserInfoChange -= {this, &BackupRestorePopupScene::OnShow};
    Auth::UserLogOutEvent -= {this, &BackupRestorePopupScene::OnSignedOut};
}

void BackupRestorePopupScene::OnShow() {
    LoadUI();
    if (Auth::Instance().CurrentUser)
        FirebaseRDB::Instance().GetUserData({this, &BackupRestorePopupScene::Refresh});
}

void BackupRestorePopupScene::Refresh(bool isRead) {
    if (isRead && !isDisable) LoadUI();
}

void BackupRestorePopupScene::LoadUI() {
    LbLoginAndroid->SetActive(DeviceUtils::IsAndroid());
    LbLoginIos->SetActive(DeviceUtils::IsIOS());
    btnLoadID->SetActive(LockScene::Instance().IsTest);
    const UserTournamentModel& user = FirebaseRDB::Instance().currUserTournament;
    UserInfo& info = BaseUser::Instance().UserInfoData;
    if (!user.IsMissingUID() && info.token_id != user.userId) {
        info.token_id = user.userId;
        info.AddStackSaveData();
    }
    versionLabel->SetText(
        GlobalFunction::Format("v{0}({1})", {App::kVersion, LockScene::Instance().VersionCode}));
    userIdLabel->SetText(GlobalFunction::Format("UID: {0}", {info.token_id}));
    TournamentService::Instance().LoadData();
    HeroNumberLb->SetText(HeroesOwned());
    NameUserlb->SetText(info.ShownName());
    const int rank = Auth::IsUserLoggedIn && user.rank >= 0 && user.rank < kNoRank ? user.rank : kNoRank;
    TournamentRanklb->SetText(RankName(rank));
    rankIcon->sprite = Sprite::Find(PathUtils::TournamentRankIcon(rank));
    CountryImg->sprite =
        CountryFlag(info.country.empty() ? FirebaseFunc::Instance().Country() : info.country);
    ChangeButtonLogin();
}

void BackupRestorePopupScene::ChangeButtonLogin() {
    const bool isRemembered = !BaseUser::Instance().UserInfoData.token_id.empty();
    Log::Info(isRemembered ? "use user info" : "use auth");
    const bool hasAccount = isRemembered || Auth::IsUserLoggedIn;
    btnLogin->SetActive(!hasAccount);
    for (const Ref<SceneObject>& button : {btnLogout, btnDelete, btnSave, btnLoad, btnCopy})
        button->SetActive(hasAccount);
    hint->SetText(!hasAccount                                  ? "social/sign_in_hint"
                  : FirebaseRDB::Instance().isOtherGameInCloud ? "social/other_game_hint"
                                                               : "social/backup_hint");
}

void BackupRestorePopupScene::LoginButton() {
    if (Auth::IsUserLoggedIn) return Log::Error("Is Logined");
    if (!GlobalFunction::IsConnect(true)) return;
    if (DeviceUtils::IsAndroid())
        Auth::Instance().SignInGoogle();
    else
        Auth::Instance().SignInApple();
}

void BackupRestorePopupScene::LogoutButton() {
    if (CheckSignedIn())
        PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText(LocalizeKey::REQUIRE_LOGOUT),
                                     {this, &BackupRestorePopupScene::OnLogoutConfirmed});
}

// His game goes with the account, so it is saved there first. Another one of his that lies there stays.
void BackupRestorePopupScene::OnLogoutConfirmed(bool isSure) {
    if (!isSure) return;
    auto hear = [this, wait = CloudWait(0, GameClient::Instance().TimeOut)](bool isSaved) {
        if (wait.End()) OnSavedForLogout(isSaved);
    };
    FirebaseRDB::Instance().SaveToCloud(BackUpType::AUTO, "Sign out", {this, "saved", hear});
}

void BackupRestorePopupScene::OnSavedForLogout(bool isSaved) {
    if (isSaved) return Auth::Instance().LogOutUser();
    auto hear = [](bool isSure) {
        if (isSure) Auth::Instance().LogOutUser();
    };
    PopUpUtils::ShowRequirePopup(
        LocalizeUtils::GetText(FirebaseRDB::Instance().isOtherGameInCloud ? "popup/require_logout_other"
                                                                          : "popup/require_logout_unsaved"),
        {this, "lose it", hear});
}

void BackupRestorePopupScene::DeleteButton() {
    if (GlobalFunction::IsConnect(true) && CheckSignedIn())
        PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText(LocalizeKey::REQUIRE_DELETE),
                                     {this, &BackupRestorePopupScene::OnDeleteConfirmed});
}

void BackupRestorePopupScene::OnDeleteConfirmed(bool isSure) {
    if (!isSure) return;
    auto hear = [wait = CloudWait(0, GameClient::Instance().TimeOut)](bool isDone) {
        const bool isAwaited = wait.End();
        if (!isDone) return PopUpUtils::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        // Who has gone on playing meanwhile keeps the game in his hands.
        if (!isAwaited) return Outcome::Done(LocalizeUtils::GetText("social/backup_deleted"));
        Auth::Instance().LogOutUser();
    };
    FirebaseRDB::Instance().DeleteAccount({nullptr, "delete", hear});
}

void BackupRestorePopupScene::OnSignedOut() {
    FirebaseRDB::Instance().currUserTournament.ClearData();
    BaseUser::Instance().ClearStored();
    BaseUser::ResetData();
    TournamentService::Instance().Data.InitAll();
    HomeRow<CloudStep>::Run(CloudMoment::PlayerForgotten);
    userIdLabel->SetText("UID:");
    ChangeButtonLogin();
    Scene().Start(IEBackToTitle());
}

void BackupRestorePopupScene::OnClickBackupBtn() {
    if (GlobalFunction::IsConnect(true) && CheckSignedIn())
        BackupController::Instance().Backup({this, &BackupRestorePopupScene::ChangeButtonLogin});
}

void BackupRestorePopupScene::OnClickRestorBtn() {
    if (GlobalFunction::IsConnect(true) && CheckSignedIn())
        RestoreController::Instance().Restore({this, &BackupRestorePopupScene::UpdateUIRestoreComplete});
}

void BackupRestorePopupScene::UpdateUIRestoreComplete() {
    LoadUI();
    Scene().Start(IEBackToTitle());
}

void BackupRestorePopupScene::OnClickLoadIDBtn() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::LOAD_USER_BYID, {}, {},
                                     {this, "loaded", [this](SSController&) { LoadUI(); }});
}

void BackupRestorePopupScene::OnClickSetNameBtn() {
    AskForName(this, [this] { LoadUI(); });
}

void BackupRestorePopupScene::CopyToClipboardUID() {
    Device::Instance().CopyText(userIdLabel->Text());
    HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetText("default/copied"), 150, 1);
}

void BackupRestorePopupScene::UpdateDataAfterRestore(const std::string& userName) {
    FirebaseRDB::Instance().UpdateData(userName);
}

// ---- the plain way ----

void RestorePopupScene::Describe(Type<RestorePopupScene>& t) {
    t.Base<SSController>();
    t.Field("_tournamentRankText", &RestorePopupScene::_tournamentRankText);
    t.Field("_heroQuantityText", &RestorePopupScene::_heroQuantityText);
    t.Field("_userNameText", &RestorePopupScene::_userNameText);
    t.Field("_countryImage", &RestorePopupScene::_countryImage);
    t.Action("OnRestoreButtonClick", &RestorePopupScene::OnRestoreButtonClick);
    t.Action("OnReNameButtonClick", &RestorePopupScene::OnReNameButtonClick);
}

void RestorePopupScene::OnShow() { LoginController::Instance().Login({this, &RestorePopupScene::LoadUI}); }
void RestorePopupScene::OnRestoreButtonClick() {
    RestoreController::Instance().Restore({this, &RestorePopupScene::LoadUI});
}
void RestorePopupScene::OnReNameButtonClick() {
    AskForName(this, [this] { LoadUI(); });
}

void RestorePopupScene::LoadUI() {
    const UserInfo& info = BaseUser::Instance().UserInfoData;
    TournamentService::Instance().LoadData();
    _tournamentRankText->SetText(RankName(TournamentService::Instance().Data.rank_current));
    _heroQuantityText->SetText(HeroesOwned());
    _countryImage->sprite = CountryFlag(info.country.empty() ? UserInfo::countryCode : info.country);
    _userNameText->SetText(info.ShownName());
}

// ---- both games side by side ----

void RequirePopupBackupScene::Describe(Type<RequirePopupBackupScene>& t) {
    using S = RequirePopupBackupScene;
    t.Base<SSController>();
    t.Field("nameDev", &S::nameDev);
    t.Field("nameServ", &S::nameServ);
    t.Field("numRubyDev", &S::numRubyDev);
    t.Field("numRubyServ", &S::numRubyServ);
    t.Field("numTopazDev", &S::numTopazDev);
    t.Field("numTopazServ", &S::numTopazServ);
    t.Field("countryImgDev", &S::countryImgDev);
    t.Field("countryImgServ", &S::countryImgServ);
}

void RequirePopupBackupScene::LoadUI() { countryImgDev->sprite = CountryFlag(""); }
