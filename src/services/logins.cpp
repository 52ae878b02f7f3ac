/*
 * Signs the player in through the platform's games service, as a guest or through Facebook, and
 * reports the outcome as one bool. The services that answer later share a path: Login keeps the
 * caller's callback, the service answers, and Finish logs the result and hands it on. A guest, or
 * a player already signed in to the games service, is answered within Login and never reaches
 * Finish.
 */
#include "services/logins.h"

#include "framework/device/device.h"
#include "framework/scene/global_function.h"
#include "platform/account.h"
#include "player/base_user.h"
#include "services/game_client.h"
#include "services/social_manager.h"

// Nobody signed in and a service that throws look the same to callers: both give a default Player.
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

std::string DeviceLogin::GetUserID() { return PlatformPlayer().id; }
std::string DeviceLogin::GetUserName() { return PlatformPlayer().name; }

// GetUserName and GetUserID are virtual, so the log shows what the concrete login reports, such as
// the device's name for a nameless player.
void DeviceLogin::Finish(bool isSignedIn) {
    Log::Info(isSignedIn ? GlobalFunction::Format("User signed in successfully: {0} ({1})",
                                                  {GetUserName(), GetUserID()})
                         : "User Signed Failed");
    // The member is emptied before the call, so a callback that starts another Login can store a
    // new one without it being wiped afterwards.
    std::exchange(callback, {})(isSignedIn);
}

bool GamesServiceLogin::IsAuthenticated() { return GamesService::Instance().LocalPlayer().has_value(); }
std::string GamesServiceLogin::GetUserName() { return OrDeviceName(DeviceLogin::GetUserName()); }

void GamesServiceLogin::Login(Callback<bool> done) {
    if (IsAuthenticated()) {
        Log::Info("[Login] Ignore repeated call to Authenticate().");
        return done(true);
    }
    // Must be stored before Authenticate, because Finish takes it from the member, also when the
    // call throws.
    callback = std::move(done);
    try {
        GamesService::Instance().Authenticate(true, {this, &GamesServiceLogin::Finish});
    } catch (const std::exception& e) {
        Log::Exception(e);
        Finish(false);
    }
}

void GooglePlayLogin::Login(Callback<bool> done) {
    Log::Info("[Login] Google start login");
    GamesServiceLogin::Login(std::move(done));
}

// The try covers the caller's own callback: whatever std::exception it throws is logged and goes
// no further.
void GuestLogin::Login(Callback<bool> done) {
    try {
        done(true);
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

// The number from the settings is cast unchecked, so it has to be a valid LoginProvider value.
LoginProvider GuestLogin::GetLoginProvider() {
    const GameClient& client = GameClient::Instance();
    return client.IsFakeUser() ? static_cast<LoginProvider>(client.GetFakeAuthProvider())
                               : LoginProvider::GUEST;
}

void FacebookLogin::Login(Callback<bool> done) {
    callback = std::move(done);
    SocialManager::Instance().Facebooks.Login({this, &FacebookLogin::OnFacebookLogin});
}

std::string FacebookLogin::GetUserID() { return SocialManager::Instance().Facebooks.userId; }
// The name comes from the player's own record, not from Facebook, with the device's name when that
// is empty.
std::string FacebookLogin::GetUserName() { return OrDeviceName(BaseUser::Instance().UserInfoData.name); }
