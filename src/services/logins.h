// The ways to be signed in on the device, behind one face. This is not the cloud account: only achievements
// and the restore popup ask here.
#pragma once
#include "services/facebook_service.h"

ENUM(LoginProvider, GUEST, GOOGLE_PLAY_GAME, GAME_CENTER, FACEBOOK)

class DeviceLogin : public Referable {
  public:
    virtual bool IsAuthenticated() = 0;
    virtual void Login(Callback<bool> done) = 0;
    virtual std::string GetUserID();
    virtual std::string GetUserName();
    // For the player.
    virtual std::string GetLoginProviderString() = 0;
    void SaveData() {}

  protected:
    // Tells whoever waits how the sign-in has ended.
    void Finish(bool isSignedIn);
    Callback<bool> callback;

  public:
    // ---- nobody calls these at present ----
    virtual std::string GetAccountName() { return ""; }
    virtual LoginProvider GetLoginProvider() = 0;
};

// The account that all games of a phone share.
class GamesServiceLogin : public DeviceLogin {
  public:
    bool IsAuthenticated() override;
    void Login(Callback<bool> done) override;
    std::string GetUserName() override;
};

class GooglePlayLogin final : public GamesServiceLogin {
  public:
    void Login(Callback<bool> done) override;
    LoginProvider GetLoginProvider() override { return LoginProvider::GOOGLE_PLAY_GAME; }
    std::string GetLoginProviderString() override { return "Google Play Games"; }
};

class GameCenterLogin final : public GamesServiceLogin {
  public:
    LoginProvider GetLoginProvider() override { return LoginProvider::GAME_CENTER; }
    std::string GetLoginProviderString() override { return "Game Center"; }
};

// A guest is always let in.
class GuestLogin final : public DeviceLogin {
  public:
    bool IsAuthenticated() override { return true; }
    void Login(Callback<bool> done) override;
    LoginProvider GetLoginProvider() override;
    std::string GetLoginProviderString() override { return "Guest"; }
};

class FacebookLogin final : public DeviceLogin {
  public:
    bool IsAuthenticated() override { return false; }
    void Login(Callback<bool> done) override;
    std::string GetUserID() override;
    std::string GetUserName() override;
    LoginProvider GetLoginProvider() override { return LoginProvider::FACEBOOK; }
    std::string GetLoginProviderString() override { return "Facebook"; }

  private:
    void OnFacebookLogin(FBType, FacebookResultCode result) { Finish(result == FacebookResultCode::Success); }
};
