// The game's page and group on a social network. The game cannot see what the player does there: whoever
// opens one counts as having liked or joined it.
#pragma once
#include "player/user_info.h"

enum class FacebookResultCode { Success, Cancelled, Error };

class FacebookService {
  public:
    using Handler = Callback<FBType, FacebookResultCode>;
    static constexpr std::string_view FACEBOOK_PERMISSION[] = {"public_profile"};

    void OpenPageToLike(Handler handler);
    void OpenGroupToJoin(Handler handler);

    // No account of the network stands behind these.
    void InitFB() {}
    void Login(Handler handler) { callback = std::move(handler); }
    std::string userId;

  private:
    void Succeed(FBType type, Handler handler);
    Handler callback;

  public:
    // ---- nobody calls these at present ----
    void AutoLogin() {}
    void Logout(const Handler&) {}
};
