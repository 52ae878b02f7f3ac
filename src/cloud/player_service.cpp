/*
 * Makes sure that the player is signed in before something that needs it, and passes his name,
 * country and language on to his cloud record. RequireSignIn is the gate for the cloud's account,
 * LoginController the one for the games service on the device. The login popup starts a sign-in
 * but gets no result from that call: it hears Auth::signedIn and gives its answer when it is
 * disabled. Changes to the record wait for PlayerCloud::WithUserRecord, so that they are compared
 * with what the cloud holds.
 */
#include "cloud/player_service.h"

#include "cloud/auth.h"
#include "cloud/cloud_wait.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/sound/outcome_sound.h"
#include "player/base_user.h"
#include "services/social_manager.h"

REGISTER_COMPONENT(RequirePopupLoginScene);
REGISTER_COMPONENT(LoadUserByIDScene);

static void ShowNotSignedIn() {
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_NOT_AUTHENTICATED));
}

void PlayerService::RequireSignIn(Callback<bool> callback, bool showPopupError) {
    if (Auth::IsUserLoggedIn) return callback(true);
    // The callback is answered after a refusal too; `showPopupError` decides only whether the
    // player sees a notice first.
    auto hear = [callback, showPopupError](bool isSignedIn) {
        if (isSignedIn)
            OutcomeSound::Done(LocalizeUtils::GetText("social/logged_in"));
        else if (showPopupError)
            ShowNotSignedIn();
        callback(isSignedIn);
    };
    Popups::AskToSignIn({nullptr, "gate", hear});
}

void PlayerService::UpdateUserInfo(const std::string& name, const std::string& country,
                                   const std::string& language, Callback<bool> callback) {
    // The shared record is changed only after the read, which would otherwise overwrite the new
    // values. If the write fails they stay in userRecord, still differ from what is stored, and go
    // out with the next update.
    auto write = [=](bool isRead) {
        if (!isRead) return callback(false);
        UserRecord& user = PlayerCloud::Instance().userRecord;
        user.userName = name;
        user.country = country;
        user.language = language;
        PlayerCloud::Instance().UpdateUserData(user, callback);
    };
    PlayerCloud::Instance().WithUserRecord({nullptr, "info", write});
}

void PlayerService::UpdateUserInfoFromLanguage(const std::string& code) {
    UserInfo& info = BaseUser::Instance().UserInfoData;
    // A profile with a gap is left alone, since its empty fields would be written along with the
    // language. Only codes of two characters pass: "en" does, "en-US" with its five does not.
    if (info.name.empty() || info.country.empty() || info.language.empty() || info.token_id.empty() ||
        info.language == code || code.size() != 2)
        return;
    info.language = code;
    info.QueueSave();
    UpdateUserInfo(info.name, info.country, code);
}

// ---- the games service ----

void LoginController::Login(Action action) {
    // Kept because the answer may come two steps later, after the question and the login. Within
    // this class `Callback` names the method that runs it, not the template.
    callback = std::move(action);
    DeviceLogin& provider = SocialManager::Instance().Logins();
    if (provider.IsAuthenticated()) return Callback();
    Popups::ShowQuestion(
        LocalizeUtils::GetFormattedText(LocalizeKey::REQUIRE_LOGIN, {provider.GetLoginProviderString()}),
        {this, &LoginController::OnAnswer});
}

void LoginController::OnAnswer(bool isSure) {
    // After a no nothing more happens: the action is not run and nobody is told.
    if (isSure) SocialManager::Instance().Logins().Login({this, &LoginController::OnLogin});
}

void LoginController::OnLogin(bool isDone) {
    if (!isDone) return ShowNotSignedIn();
    Callback();
}

// ---- the popup ----

void RequirePopupLoginScene::Describe(Type<RequirePopupLoginScene>& t) {
    t.Base<SSController>();
    t.Field("googleLogin", &RequirePopupLoginScene::googleLogin);
    t.Field("appleLogin", &RequirePopupLoginScene::appleLogin);
    t.Field("text", &RequirePopupLoginScene::text);
    t.Action("LoginGG", &RequirePopupLoginScene::LoginGG);
    t.Action("LoginApple", &RequirePopupLoginScene::LoginApple);
    t.Action("OnClose", &RequirePopupLoginScene::OnClose);
}

void RequirePopupLoginScene::OnWake() {
    googleLogin->SetActive(DeviceUtils::IsAndroid());
    appleLogin->SetActive(DeviceUtils::IsIOS());
}

void RequirePopupLoginScene::OnSet(const Data& given) {
    // Without this a scene that is shown again would answer with the result of the last time.
    isOk = false;
    data = given.GetOr(RequirePopLoginData{});
    text->SetText(Ownership::WhySignIn());
}

void RequirePopupLoginScene::OnEnable() { Auth::signedIn += {this, &RequirePopupLoginScene::OnSignedIn}; }

void RequirePopupLoginScene::OnDisable() {
    Auth::signedIn -= {this, &RequirePopupLoginScene::OnSignedIn};
    // The popup's only answer, however it was closed: false unless OnSignedIn has run. The
    // callback is emptied first, so disabling the scene again does not repeat it.
    std::exchange(data.callbackLogin, {})(isOk);
}

void RequirePopupLoginScene::OnSignedIn(bool isGoingOn) {
    // Dropping the callback means that OnDisable answers nobody. This and isOk must be settled
    // before Close, since OnDisable uses both.
    if (!isGoingOn) data.callbackLogin = {};
    isOk = true;
    Close();
}

void RequirePopupLoginScene::LoginGG() {
    if (GlobalFunction::RequireConnection()) Auth::Instance().SignInGoogle();
}
void RequirePopupLoginScene::LoginApple() {
    if (GlobalFunction::RequireConnection()) Auth::Instance().SignInApple();
}

// ---- another player's backup ----

void LoadUserByIDScene::Describe(Type<LoadUserByIDScene>& t) {
    t.Base<SSController>();
    t.Field("inputField", &LoadUserByIDScene::inputField);
    t.Action("OnClickBtn", &LoadUserByIDScene::OnClickBtn);
}

void LoadUserByIDScene::OnClickBtn() {
    // The popup may be gone by the time the answer comes, hence the Ref and its test. The wait
    // ends with any result, but the popup closes only after Done, so another id can be tried.
    auto hear = [popup = Ref<LoadUserByIDScene>(this), wait = CloudWait(0, 10)](RestoreResult result) {
        wait.End();
        if (result == RestoreResult::Done && popup) popup->Close();
    };
    PlayerCloud::Instance().RestoreGameOf(std::string(Trim(inputField->text)), {nullptr, "load", hear});
}
