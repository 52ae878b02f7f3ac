// The player's account in the cloud. He signs in only when he asks for it, through the games service of his
// phone; the device remembers him from then on.
#pragma once
#include "engine/scene/singleton.h"
#include "platform/account.h"

class CloudWait;

class Auth final : public SingletonMonoDontDestroy<Auth> {
  public:
    // What everything online asks first.
    static inline bool IsUserLoggedIn = false;
    static inline Signal<> UserLogOutEvent;
    // Whether he goes on where he is. Else the title opens, with another game.
    static inline Signal<bool> signedIn;
    // The key of all his records; the paid edition has its own. Empty when nobody is signed in.
    static std::string GetUserId();
    // The same for any player of the phone's games.
    static std::string IdInCloud(const std::string& player);

    std::optional<Account::User> CurrentUser;
    std::string ProviderId() const;
    // As the player knows it; when it has none of its own, he is "Player".
    static std::string AccountName();

    static void Describe(Type<Auth>& t) { t.Base<Component>(); }
    void OnEnable() override;
    void OnDisable() override;

    // `signedIn` tells of a success; of anything else the player is told.
    void SignInGoogle();
    void SignInGoogle(const std::string& serverAuthCode) {
        SignIn(Account::Provider::GamesService, serverAuthCode);
    }
    void SignInApple() {}  // that platform has no edition
    void LogOutUser() { Account::Instance().SignOut(); }

    // Writes the cloud's record of a player who has none.
    void AddNewInfoUser();
    // Brings the account into the record on this device.
    void NoteAccount();

  private:
    void Authenticate(bool isManual, const CloudWait& wait);
    void SignIn(Account::Provider provider, const std::string& token);
    void AuthStateChanged() { Start(FollowAccount()); }
    Routine FollowAccount();
    void Enter();
    void OnSignedIn(bool isGoingOn);
    void OnSignedOut();
    void OnUserRead(bool isNew);
    void ReadNameFromCloud();

    bool hasAsked = false;    // the player waits for his sign-in
    bool isEntering = false;  // it is being found out which game is his

  public:
    // ---- nobody calls these at present ----
    // By which the games service knows this edition.
    static const std::string& WebClientId();
    void PlayGamesSignIn(const std::string& authCode) { SignInGoogle(authCode); }
    void FacebookSignIn(const std::string& accessToken) {
        SignIn(Account::Provider::SocialNetwork, accessToken);
    }
};
