// The settings of the game's own web server, content/settings/game_client.json, and the helpers of requests
// to it. The game sends none: all that it needs comes from the cloud.
#pragma once
#include "data/text/server_messages.h"
#include "engine/scene/singleton.h"

class GameClient final : public Singleton<GameClient> {
  public:
    using Parameters = std::vector<std::pair<std::string, std::string>>;
    struct Response {
        int status = 0;
        std::string text;
    };
    struct Request {
        enum State { Finished, Error, Aborted, ConnectionTimedOut, TimedOut };
        std::string method, address;
        State state = Finished;
        std::string failure = {};
    };

    GameClient();
    static void Describe(Type<GameClient>& t);

    float TimeOut = 15;  // seconds that anything outside the game may take
    std::string ServerUrl, ServerTestUrl, serverLocalUrl, RegionServerUrl, CheckVersionUrl,
        CheckVersionTestUrl, GiftCodeUrl;
    std::string ClientKey;
    int GameApiVersion = 0, gameId = 0;
    bool isTestLocal = false;
    // An account for testing, whose purchases are not logged.
    bool isFakeUser = false;
    int fakeAuthProvider = 0;
    std::string fakeAuthToken;
    std::vector<std::string> bundles;  // the identifiers of the editions, the free one first

    const std::string& GetServerUrl() const;
    bool IsFakeUser() const { return isFakeUser; }
    int GetFakeAuthProvider() const { return fakeAuthProvider; }
    bool IsIOS() const { return false; }

    // ---- nobody calls these at present ----
    // "?a=1&b=2"
    static std::string PrepareParam(const Parameters& param);
    const std::string& GetBackUpUrl() const { return GetServerUrl(); }
    const std::string& GetGiftCodeUrl() const { return GiftCodeUrl; }
    const std::string& GetServerClientKey() const { return ClientKey; }
    int GetGameApiVersion() const { return GameApiVersion; }
    void SetGameApiVersion(int value) { GameApiVersion = value; }
    int GameId() const { return gameId; }
    void SetIsFakeUser(bool value) { isFakeUser = value; }
    const std::string& GetFakeAuthToken() const { return fakeAuthToken; }
    void SetIsLocal(bool value) { isTestLocal = value; }
    bool IsAndroidFree() const;
    bool IsAndroidPremium() const { return false; }
    // Nothing is sent, and nobody answers.
    void CreateGET(const std::string&, const Parameters&, const Parameters&, Callback<const Response&>,
                   bool) {}
    void CreatePOST(const std::string&, const Parameters&, const Parameters&, Callback<const Response&>,
                    bool) {}
    static ServerMessageModel ParseResponse(const Response* response);
    static void LogRequest(const Request& request, const Response& response);
};
