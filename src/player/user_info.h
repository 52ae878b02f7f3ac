// Who the player is: his account, where he lives, and what he did on the pages of the game.
#pragma once
#include "data/item.h"
#include "player/saved_record.h"

class UserInfo final : public SavedRecord<UserInfo> {
  public:
    UserInfo();
    static void Describe(Type<UserInfo>& t);
    void InitData() override;
    void RefreshData() override { AutoSetData(); }
    // Takes country and language from the device where the record has no valid ones.
    void AutoSetData();
    bool CheckNeedSetCountry() const { return country.size() != 2; }
    bool CheckNeedSetLanguage() const { return language.size() != 2 || language == "iv"; }

    static inline std::string countryCode = "us";  // where the server sees this device

    std::string token_id, name, google_name;
    // The chosen name, else the account's; empty when he has none. Nothing in it counts as markup.
    std::string OwnName() const;
    // For a label.
    std::string ShownName() const { return ShownName(OwnName()); }
    static std::string ShownName(const std::string& ownName);
    std::string country, language;  // codes of two letters
    int auth_provider = 0;
    std::string Gmail, GmailOld;  // of this account, and of the one before
    bool CheckShowOldEmail() const { return CheckAccountOldName(GmailOld); }
    bool CheckAccountOldName(std::string_view gmail) const {
        return !gmail.empty() && !Gmail.empty() && gmail != Gmail;
    }

    bool IsInChina() const { return isInChina > 0; }
    void SetInChina(bool value) { isInChina = value; }
    // True only for what an older version has written.
    bool UserIgnoreFirstLogin() const { return userIgnoreFirstLogin > 1; }
    void SetUserIgnoreFirstLogin(bool ignore) { userIgnoreFirstLogin = ignore; }
    bool FirstOpen() const { return firstOpen; }
    void SetFirstOpen();

    // Until the game is closed.
    bool UserLoginOtherAccount = false;
    bool IgnoreTracking = false;

  private:
    int isInChina = 0, userIgnoreFirstLogin = 0;
    bool firstOpen = false;
    bool ignoreTracking = false;  // only carried along: IgnoreTracking is asked

  public:
    // ---- nobody calls these at present ----
    void SetAccountName(std::string gmail) { Gmail = std::move(gmail); }
    void SetAccountOldName(std::string gmail) { GmailOld = std::move(gmail); }
};

ENUM(FBType, LIKE, INVITE, SHARE, JOIN, LOGIN, LOGOUT, NONE)

// Rewards for liking the game's page and joining its group.
struct FacebookData {
    int like = 0, join = 0;
    bool received_like = false, received_join = false;

    void ClearData() { *this = {}; }
    int CheckCanReceiveLike(int maxLike) const { return like > 0 && like <= maxLike && !received_like; }
    int CheckCanReceiveJoin(int maxJoin) const { return join > 0 && join <= maxJoin && !received_join; }
    static void Describe(Type<FacebookData>& t);
};

class SocialData final : public SavedRecord<SocialData> {
  public:
    SocialData();
    static void Describe(Type<SocialData>& t);
    void InitData() override { facebook = {}; }
    FacebookData facebook;
};
