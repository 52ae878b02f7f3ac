/*
 * Keeps the cloud sign-in in step with the account that the device knows. A sign-in gets a code
 * from the games service and hands it to Account; entering then follows from Account's changed
 * signal, through FollowAccount and Enter, where Ownership decides whether the game in hand may go
 * on under this account. Only OnSignedIn sets CurrentUser and IsUserLoggedIn, so GetUserId can
 * give an id while nobody counts as signed in yet. PlayerCloud's userRead signal comes in beside
 * this and either fills a new record or brings name and country to the device.
 */
#include "cloud/auth.h"

#include "cloud/cloud_calls.h"
#include "cloud/cloud_settings.h"
#include "cloud/cloud_wait.h"
#include "cloud/game_remote_config.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "data/names/scene_names.h"
#include "framework/device/connectivity.h"
#include "framework/device/social_links.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "services/social_manager.h"

REGISTER_COMPONENT(Auth);

static constexpr float kSignInShade = 0.5f, kSignInSeconds = 30;

const std::string& Auth::WebClientId() {
    const auto& ids = Settings<CloudSettings>();
    return SocialUtils::IsPremium() ? ids.webClientPremiumId : ids.webClientId;
}

std::string Auth::GetUserId() {
    const std::optional<Account::User> user = Account::Instance().Current();
    return user ? IdInCloud(user->id) : "";
}
std::string Auth::IdInCloud(const std::string& player) {
    // In the paid edition the player "abc" has the key "abcpaid", so both editions keep separate
    // records for one account.
    return SocialUtils::IsPremium() ? player + "paid" : player;
}

std::string Auth::AccountName() {
    const std::optional<Account::User> user = Account::Instance().Current();
    // A name that was made up for him counts as none, and the email stands in for it.
    const std::string own = !user                                             ? ""
                            : user->isNameMadeUp || user->displayName.empty() ? user->email
                                                                              : user->displayName;
    const UserInfo& info = BaseUser::Instance().UserInfoData;
    // Without a signed-in account, a record that still belongs to one gives the name that it has
    // noted itself.
    return own.empty() && !info.token_id.empty() ? info.ShownName() : UserInfo::ShownName(own);
}

std::string Auth::ProviderId() const {
    return CurrentUser && !CurrentUser->providers.empty() ? CurrentUser->providers[0] : "";
}

void Auth::OnEnable() {
    Account::Instance().changed += {this, &Auth::AuthStateChanged};
    PlayerCloud::userRead += {this, &Auth::OnUserRead};
    // An account that was there before this subscription raises no change any more, so it is
    // looked at once by hand.
    AuthStateChanged();
}

void Auth::OnDisable() {
    Account::Instance().changed -= {this, &Auth::AuthStateChanged};
    PlayerCloud::userRead -= {this, &Auth::OnUserRead};
    IsUserLoggedIn = false;
    CurrentUser.reset();
}

// ---- signing in ----

void Auth::SignInGoogle() { Authenticate(false, CloudWait(kSignInShade, kSignInSeconds)); }

// First without a word, then with the service's own screen.
void Auth::Authenticate(bool isManual, const CloudWait& wait) {
    auto useCode = [this, wait](const std::string& code) {
        if (!wait.End()) return;
        if (code.empty()) return Popups::ShowNotifyError();
        SignInGoogle(code);
    };
    auto hear = [this, isManual, wait, useCode](bool isKnown) {
        // The wait goes on over both steps: when he is known it is useCode that ends it, otherwise
        // the lines below do.
        if (isKnown) {
            SocialManager::Instance().Achievements().Init();
            return GamesService::Instance().ServerAuthCode(true, {this, "code", useCode});
        }
        if (!wait.End()) return;
        if (isManual) return Popups::ShowNotifyError();
        // At most one second attempt follows, since a manual one that fails ends with the error
        // above.
        Authenticate(true, CloudWait(kSignInShade, kSignInSeconds));
    };
    GamesService::Instance().Authenticate(isManual, {this, "authenticate", hear});
}

void Auth::SignIn(Account::Provider provider, const std::string& token) {
    auto hear = [this, provider, wait = CloudWait(kSignInShade, kSignInSeconds)](Account::SignedIn outcome) {
        wait.End();
        // Success only leaves hasAsked behind. Enter takes it later to show a wait and to tell him
        // of a failure.
        if (const auto user = Account::Instance().Current(); user && outcome == Account::SignedIn::Done)
            return hasAsked = true,
                   Log::Info("User signed in successfully: " + user->displayName + " (" + user->id + ")");
        Log::Info(outcome == Account::SignedIn::Cancelled ? "[Auth] the sign-in was cancelled"
                                                          : "[Auth] the sign-in has failed");
        if (provider == Account::Provider::GamesService) Popups::ShowNotifyError();
    };
    Account::Instance().SignIn(provider, token, {this, "sign in", hear});
}

// ---- following the account ----

// An account that the device remembers is there before the player's record is. Nobody counts as signed in
// before the game in hand is his.
Routine Auth::FollowAccount() {
    co_await Until([] { return BaseUser::Instance().IsDataLoaded(); });
    const std::optional<Account::User> now = Account::Instance().Current();
    // Several change signals for one account end here, as does a sign-out when nobody had entered.
    if ((now ? now->id : "") == (CurrentUser ? CurrentUser->id : "")) co_return;
    PlayerCloud::Instance().ForgetUser();
    const std::string& owner = BaseUser::Instance().UserInfoData.token_id;
    // The record in hand may belong to somebody else even when nobody had entered in this run:
    // token_id "a" while the account is "b". It is compared with GetUserId, which has the
    // edition's ending.
    const bool isOfOtherAccount = now && !owner.empty() && owner != GetUserId();
    IsUserLoggedIn = false;
    // The exchange stands first so that CurrentUser is emptied in either case, and before
    // OnSignedOut tells the listeners.
    if (std::exchange(CurrentUser, std::nullopt) || isOfOtherAccount) OnSignedOut();
    if (!now) co_return;
    // Signing out may have set the player's data loading again, and Enter needs them complete.
    co_await Until([] { return BaseUser::Instance().IsDataLoaded(); });
    Enter();
}

void Auth::Enter() {
    Connectivity::askAgain -= {this, &Auth::Enter};
    // The exchange has to stay last: it runs only when the other two tests let the call through.
    // Otherwise isEntering would be set with no answer to clear it, and nobody could enter again.
    if (CurrentUser || GetUserId().empty() || std::exchange(isEntering, true)) return;
    const bool isAwaited = std::exchange(hasAsked, false);
    // Empty when the device remembered the account by itself. The answer below then stays quiet
    // and tries again later instead of signing him out.
    std::optional<CloudWait> wait;
    if (isAwaited) wait.emplace(kSignInShade, kSignInSeconds);
    auto hear = [this, wait](Ownership::SignInResult entry) {
        if (wait) wait->End();
        isEntering = false;
        using enum Ownership::SignInResult;
        if (entry == Done || entry == AtTitle) return OnSignedIn(entry == Done);
        // A refusal always signs out. Another failure does so only when he is waiting for it;
        // otherwise the account stays and askAgain calls Enter once more.
        if (entry == Refused || wait) Account::Instance().SignOut();
        if (entry == Refused) return;
        if (wait) return Popups::ShowNotifyError();
        Connectivity::askAgain += {this, &Auth::Enter};
    };
    Ownership::Instance().EnterAccount({this, "enter", hear});
}

void Auth::OnSignedIn(bool isGoingOn) {
    // Must come before NoteAccount, which does nothing without a CurrentUser.
    CurrentUser = Account::Instance().Current();
    IsUserLoggedIn = CurrentUser.has_value();
    Log::Info("Signed in " + GetUserId());
    NoteAccount();
    PlayerCloud::Instance().WithUserRecord({});
    EventManager::UserInfoChanged();
    signedIn(isGoingOn);
    GameAnalytics::Login(GetUserId());
}

void Auth::OnSignedOut() {
    Log::Info("Signed out");
    Ownership::Instance().LeaveAccount();
    UserLogOutEvent();
}

// Name and country that he has chosen stay his at every later start.
void Auth::NoteAccount() {
    if (!CurrentUser) return;
    UserInfo& info = BaseUser::Instance().UserInfoData;
    if (info.name.empty() && !CurrentUser->isNameMadeUp) info.name = CurrentUser->displayName;
    info.Gmail = CurrentUser->email;
    const std::string country = CloudCalls::Instance().Country();
    // Only a code of two letters is taken, so an empty answer leaves the country as it is.
    if (country.size() == 2 && info.CheckNeedSetCountry()) info.country = country;
    info.QueueSave();
}

// He may have chosen them on another device, and the next write from this one would undo that.
void Auth::ReadNameFromCloud() {
    const UserRecord& known = PlayerCloud::Instance().userRecord;
    UserInfo& info = BaseUser::Instance().UserInfoData;
    const std::string country = known.country.size() == 2 ? known.country : info.country;
    // Without a name in the cloud nothing is taken over, not even the country. When both are equal
    // already, neither a save nor an event follows.
    if (known.userName.empty() || (info.name == known.userName && info.country == country)) return;
    info.name = known.userName;
    info.country = country;
    info.QueueSave();
    EventManager::UserInfoChanged();
}

// ---- a new player ----

void Auth::OnUserRead(bool isNew) {
    if (isNew) return AddNewInfoUser();
    ReadNameFromCloud();
}

void Auth::AddNewInfoUser() {
    if (!IsUserLoggedIn) return;
    PlayerCloud& database = PlayerCloud::Instance();
    // A reference to PlayerCloud's own record: what is set here holds on this device at once,
    // whatever becomes of the write.
    UserRecord& user = database.userRecord;
    user.userId = GetUserId();
    user.userName = BaseUser::Instance().UserInfoData.name;
    user.block = false;
    user.country = CloudCalls::Instance().Country();
    user.tier = 0;
    const auto& energy = GameRemoteConfig::Instance().tournament.energy;
    if (energy) user.tournamentEnergy = energy->max;
    user.email = CurrentUser->email;
    user.currGroup = database.currDataSession.currGroup_0;
    user.currSession = database.currDataSession.sessionId;
    // Until the tournament's settings have come nobody knows his attempts: he gets them as on a new day.
    user.energyFilledAt = CloudCalls::TimeServer() - std::chrono::days(energy ? 0 : 1);
    user.loginProvider = ProviderId();
    // Who comes from the door of a lobby is asked there.
    auto askName = [](bool) {
        SSSceneManager& scenes = SSSceneManager::Instance();
        // Asked anew when the answer comes, since he may have signed out, got a name or closed the
        // popup by then.
        if (IsUserLoggedIn && PlayerCloud::Instance().userRecord.userName.empty() &&
            scenes.IsSceneInAnyStack(SceneNameConstants::BACKUP_RESTORE_POPUP))
            scenes.PopUp(SceneNameConstants::TOURNAMENT_SET_NAME);
    };
    database.UpdateUserData(user, {this, "new player", askName});
    NoteAccount();
    GameAnalytics::NewRegisterUser(GetUserId());
}
