#include "services/logins.h"

#include "framework/device/device.h"
#include "framework/scene/global_function.h"
#include "platform/account.h"
#include "player/base_user.h"
#include "services/game_client.h"
#include "services/social_manager.h"

static GamesService::Player PlatformPlayer() {
    try {
        return GamesService::Instance().LocalPlayer().value_or(GamesService::Player{});
    } catch (const std::exception& e) {
        Log::Exception(e);
        return {};
    }
}

static std::string OrDeviceName(const std::string& name) {
    return name.empty() ? Device::Instance().Name() : name;
}

std::string TDLogin::GetUserID() { return PlatformPlayer().id; }
std::string TDLogin::GetUserName() { return PlatformPlayer().name; }

void TDLogin::Finish(bool isSignedIn) {
    Log::Info(isSignedIn ? GlobalFunction::Format("User signed in successfully: {0} ({1})",
                                                  {GetUserName(), GetUserID()})
                         : "User Signed Failed");
    std::exchange(callback, {})(isSignedIn);
}

bool TDLoginGamesService::IsAuthenticated() { return GamesService::Instance().LocalPlayer().has_value(); }
std::string TDLoginGamesService::GetUserName() { return OrDeviceName(TDLogin::GetUserName()); }

void TDLoginGamesService::Login(Callback<bool> done) {
    if (IsAuthenticated()) {
        Log::Info("[Login] Ignore repeated call to Authenticate().");
        return done(true);
    }
    callback = std::move(done);
    try {
        GamesService::Instance().Authenticate(true, {this, &TDLoginGamesService::Finish});
    } catch (const std::exception& e) {
        Log::Exception(e);
        Finish(false);
    }
}

void TDLoginGooglePlayGame::Login(Callback<bool> done) {
    Log::Info("[Login] Google start login");
    TDLoginGamesService::Login(std::move(done));
}

void TDLoginDeviceInfo::Login(Callback<bool> done) {
    try {
        done(true);
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

LoginProvider TDLoginDeviceInfo::GetLoginProvider() {
    const GameClient& client = GameClient::Instance();
    return client.IsFakeUser() ? static_cast<LoginProvider>(client.GetFakeAuthProvider())
                               : LoginProvider::GUEST;
}

void TDLoginFacebook::Login(Callback<bool> done) {
    callback = std::move(done);
    SocialManager::Instance().Facebooks.Login({this, &TDLoginFacebook::OnFacebookLogin});
}

std::string TDLoginFacebook::GetUserID() { return SocialManager::Instance().Facebooks.userId; }
std::string TDLoginFacebook::GetUserName() { return OrDeviceName(BaseUser::Instance().AccountData.name); }
