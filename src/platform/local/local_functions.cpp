// The cloud's functions on this machine: the time, the lowest version that may be played, and gift codes.
#include <fmt/chrono.h>

#include "platform/account.h"
#include "platform/local/local_config.h"
#include "platform/local/local_world.h"

namespace {

enum FunctionError { kUsed = 1, kInvalid = 3, kNotFound = 5, kExpired = 10, kRunOut = 14, kNotSignedIn = 16 };

// The server's work answers {"value": ...} or {"error": code}.
Json FunctionFails(FunctionError error) { return {{"error", error}}; }

std::string TextOfArgument(const Json& argument, const char* key) {
    return argument.contains(key) && argument[key].is_string() ? argument[key].get<std::string>() : "";
}

Json RedeemGiftCode(CloudFile& file, const std::string& code, const std::string& user, DateTime now) {
    const Json& codes = LocalWorld::Settings().at("giftCodes");
    if (!codes.contains(code)) return FunctionFails(kNotFound);
    const Json& gift = codes[code];
    const Json log = file.Read({"gift-log/" + code});
    if (log.contains(user)) return FunctionFails(kUsed);
    if (gift.contains("until") && now >= ReadDay(gift["until"].get<std::string>()).value())
        return FunctionFails(kExpired);
    if (gift.contains("uses") && log.size() >= gift["uses"].get<size_t>()) return FunctionFails(kRunOut);
    file.Write("gift-log/" + code + "/" + user, {{"uid", user}});
    Json rewards = Json::object();
    for (const Json& reward : gift.at("rewards")) {
        Json& entry = rewards[std::to_string(rewards.size())];
        for (const char* key : {"id", "number", "type", "star", "level"})
            entry[key] = std::to_string(reward.value(key, 0));
    }
    return {{"value", rewards}};
}

class LocalFunctions final : public CloudFunctions {
  public:
    void Call(const std::string& name, const Json& argument, Callback<const Result&> answer) override {
        LocalWorld& world = LocalWorld::Instance();
        auto tell = [answer](const std::optional<Json>& reply) {
            if (!reply) return answer({.error = kUnavailable});
            answer({.isReached = true,
                    .isDone = reply->contains("value"),
                    .value = reply->value("value", Json()),
                    .error = reply->value("error", 0)});
        };
        const std::string user = TextOfArgument(argument, "user_id");
        if (name == "giftcode-activeGiftCode" && IsCaller(user))
            return world.AskToWrite([code = TextOfArgument(argument, "code"), user, now = LocalWorld::Now()](
                                        CloudFile& file) { return RedeemGiftCode(file, code, user, now); },
                                    {this, "redeem", tell});
        world.Reach({this, "call", [name, tell](bool isReached) {
                         tell(isReached ? std::optional(Reply(name)) : std::nullopt);
                     }});
    }

  private:
    static bool IsCaller(const std::string& user) {
        const std::optional<Account::User> caller = Account::Instance().Current();
        return caller && caller->Owns(user);
    }

    static Json Reply(const std::string& name) {
        const Json& settings = LocalWorld::Settings();
        if (name == "commons-currtimesv") {
            const DateTime now = LocalWorld::Now();
            const int64_t milliseconds = now.time_since_epoch().count();
            const std::string time = fmt::format("{:%Y-%m-%dT%H:%M:%S}.{:03}Z",
                                                 fmt::gmtime(milliseconds / 1000), milliseconds % 1000);
            return {
                {"value",
                 {{"datetime", time}, {"country", settings.at("country")}, {"city", settings.at("city")}}}};
        }
        if (name == "force-update") {
            int version = 0;
            ParseNumber(LocalRemoteValue("force_update"), version);
            return {{"value", {{"version_force", version}}}};
        }
        return FunctionFails(name == "giftcode-activeGiftCode" ? kNotSignedIn : kInvalid);
    }
};

// Nothing is fetched from the net.
struct NoDownloads final : Downloads {
    void Get(const std::string& address, Callback<const Result&> answer) override {
        Answers::Add(answer, GetNow(address));
    }
    Result GetNow(const std::string&) override { return {.error = "there is no connection"}; }
};

}  // namespace

std::unique_ptr<CloudFunctions> CloudFunctions::Local() { return std::make_unique<LocalFunctions>(); }
std::unique_ptr<Downloads> Downloads::Local() { return std::make_unique<NoDownloads>(); }
