/*
 * Fills the web server's settings from the game_client settings and helps with requests: it picks
 * the server address, builds query strings, turns an answer into a message and logs how a request
 * ended. The constructor loads the fields through the names given in Describe, and the getters
 * read them afterwards. The static helpers use none of these fields.
 */
#include "services/game_client.h"

#include <fmt/format.h>

#include "data/build_settings.h"
#include "data/settings.h"
#include "framework/device/social_links.h"

static constexpr int kHttpOk = 200, kHttpServerError = 500;

GameClient::GameClient() { ReadSettings("game_client", TypeOf<GameClient>(), this); }

// The strings tie the settings to the fields, and their capitals are uneven: serverLocalUrl,
// gameId and bundles begin small.
void GameClient::Describe(Type<GameClient>& t) {
    t.Field("TimeOut", &GameClient::TimeOut);
    t.Field("ServerUrl", &GameClient::ServerUrl);
    t.Field("ServerTestUrl", &GameClient::ServerTestUrl);
    t.Field("serverLocalUrl", &GameClient::serverLocalUrl);
    t.Field("RegionServerUrl", &GameClient::RegionServerUrl);
    t.Field("CheckVersionUrl", &GameClient::CheckVersionUrl);
    t.Field("CheckVersionTestUrl", &GameClient::CheckVersionTestUrl);
    t.Field("GiftCodeUrl", &GameClient::GiftCodeUrl);
    t.Field("ClientKey", &GameClient::ClientKey);
    t.Field("GameApiVersion", &GameClient::GameApiVersion);
    t.Field("gameId", &GameClient::gameId);
    t.Field("isTestLocal", &GameClient::isTestLocal);
    t.Field("isFakeUser", &GameClient::isFakeUser);
    t.Field("fakeAuthProvider", &GameClient::fakeAuthProvider);
    t.Field("fakeAuthToken", &GameClient::fakeAuthToken);
    t.Field("bundles", &GameClient::bundles);
}

// The local address needs both a test build and isTestLocal; in other builds that flag has no
// effect.
const std::string& GameClient::GetServerUrl() const {
    if (!BuildSettings::Instance().IsTest) return ServerUrl;
    return isTestLocal ? serverLocalUrl : ServerTestUrl;
}

bool GameClient::IsAndroidFree() const {
    return !bundles.empty() && bundles[0] == SocialUtils::ApplicationIdentifier();
}

static std::string PercentEncoded(std::string_view text) {
    std::string encoded;
    for (const char c : text) {
        // Where char is signed, bytes above 127 are negative, and isalnum is undefined for those.
        // A space becomes %20.
        const auto byte = static_cast<unsigned char>(c);
        const bool isPlain = std::isalnum(byte) || std::string_view("-._~").find(c) != std::string_view::npos;
        encoded += isPlain ? std::string(1, c) : fmt::format("%{:02X}", byte);
    }
    return encoded;
}

// The separator depends on whether the query is still empty: a=1 and b="x y" give "?a=1&b=x%20y",
// while an empty list gives an empty string without the question mark.
std::string GameClient::PrepareParam(const Parameters& param) {
    std::string query;
    for (const auto& [name, value] : param)
        query += (query.empty() ? "?" : "&") + PercentEncoded(name) + "=" + PercentEncoded(value);
    return query;
}

// Null means that no answer came, and is told as code 500 with the network message. Any status but
// 200, even 201, has its text read as a server's error message.
ServerMessageModel GameClient::ParseResponse(const Response* response) {
    ServerMessageModel told;
    told.code = response ? response->status : kHttpServerError;
    if (!response)
        told.message = ServerMessages::GetServerMessage(ServerMessageKey::NETWORK_UNAVAILABLE);
    else if (response->status == kHttpOk)
        told.message = response->text;
    else
        told.message = ServerMessages::GetServerMessageFromServerResponse<ServerMessageKey>(response->text);
    return told;
}

void GameClient::LogRequest(const Request& request, const Response& response) {
    switch (request.state) {
        case Request::Finished:
            // The response is read in this state alone. A request that finished with 404 is logged
            // as an error.
            return (response.status == kHttpOk ? Log::Info : Log::Error)(
                fmt::format("[{0}][Response] Url={1} \nCode={2}, \nData={3}", request.method, request.address,
                            response.status, response.text));
        case Request::Error:
            return Log::Error("Request Finished with Error! " +
                              (request.failure.empty() ? "No Exception" : request.failure));
        case Request::Aborted:
            return Log::Warning("Request Aborted!");
        case Request::ConnectionTimedOut:
            return Log::Error("Connection Timed Out!");
        case Request::TimedOut:
            return Log::Error("Processing the request Timed Out!");
    }
}
