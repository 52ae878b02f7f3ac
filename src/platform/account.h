// Who the player is: his account in the cloud, and the one that the phone's games share.
#pragma once
#include <optional>

#include "platform/service.h"

struct Account : Service<Account> {
    struct User {
        std::string id, displayName, email;
        std::vector<std::string> providers;  // with which he signed in; may be empty
        bool isNameMadeUp = false;           // nobody has chosen it
        // The paid edition keeps its records apart, under the same id with an ending.
        bool Owns(std::string_view cloudId) const { return cloudId == id || cloudId == id + "paid"; }
    };
    enum class Provider { GamesService, SocialNetwork };
    enum class SignedIn { Done, Cancelled, Failed };
    static std::unique_ptr<Account> Local();

    // Also a player whom the device remembers. None: nobody is signed in.
    virtual std::optional<User> Current() = 0;
    Signal<> changed{SignalOption::Isolated};
    // `token` comes from the provider.
    virtual void SignIn(Provider provider, const std::string& token, Callback<SignedIn> answer) = 0;
    virtual void SignOut() = 0;
};

struct GamesService : Service<GamesService> {
    struct Player {
        std::string id, name;
        bool isNameMadeUp = false;  // nobody has chosen it
    };
    struct Achievement {
        std::string id;
        double percent = 0;
    };
    static std::unique_ptr<GamesService> Local();

    // `isManual` shows the service's own screen to the player.
    virtual void Authenticate(bool isManual, Callback<bool> answer) = 0;
    // None until he is authenticated.
    virtual std::optional<Player> LocalPlayer() = 0;
    // With which the cloud account signs him in; empty when there is none.
    virtual void ServerAuthCode(bool isRefreshed, Callback<const std::string&> answer) = 0;
    virtual void LoadAchievements(Callback<const std::vector<Achievement>&> answer) = 0;
    virtual void ReportProgress(const std::string& id, double percent, Callback<bool> answer) = 0;
    virtual void ShowAchievements() = 0;
};
