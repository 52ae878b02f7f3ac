// The cloud's functions on this machine: the time, the lowest version that may be played, gift codes, and
// the comments on maps.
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

// Whoever has redeemed it gets the same answer until his game reports that the gifts have arrived.
Json RedeemGiftCode(CloudFile& file, const std::string& code, const std::string& user, DateTime now) {
    const Json& codes = LocalWorld::Settings().at("giftCodes");
    if (!codes.contains(code)) return FunctionFails(kNotFound);
    const Json& gift = codes[code];
    const Json log = file.Read({"gift-log/" + code});
    if (!log.contains(user)) {
        if (gift.contains("until") && now >= ReadDay(gift["until"].get<std::string>()).value())
            return FunctionFails(kExpired);
        if (gift.contains("uses") && log.size() >= gift["uses"].get<size_t>()) return FunctionFails(kRunOut);
        file.Write("gift-log/" + code + "/" + user, {{"uid", user}, {"waits", true}});
    } else if (!log[user].contains("waits")) {
        return FunctionFails(kUsed);
    }
    Json rewards = Json::object();
    for (const Json& reward : gift.at("rewards")) {
        Json& entry = rewards[std::to_string(rewards.size())];
        for (const char* key : {"id", "number", "type", "star", "level"})
            entry[key] = std::to_string(reward.value(key, 0));
    }
    return {{"value", rewards}};
}

Json NoteGiftArrived(CloudFile& file, const std::string& code, const std::string& user) {
    const std::string entry = "gift-log/" + code + "/" + user;
    if (!CloudDatabase::IsKey(code) || file.Read({entry}).is_null()) return FunctionFails(kNotFound);
    file.Write(entry, {{"uid", user}});
    return {{"value", true}};
}

// The server numbers and dates a comment, and begins its likes.
Json PostComment(CloudFile& file, const Json& argument, DateTime now) {
    constexpr size_t kMostBytes = 1500, kMostNameBytes = 80;
    const std::string map = TextOfArgument(argument, "map"), message = TextOfArgument(argument, "message");
    const std::string name = TextOfArgument(argument, "player_name");
    const std::string language = TextOfArgument(argument, "language");
    if (!CloudDatabase::IsKey(map) || message.empty() || message.size() > kMostBytes ||
        std::max(name.size(), language.size()) > kMostNameBytes)
        return FunctionFails(kInvalid);
    const Json last = file.Read({"server/comments"});
    const int64_t number = last.is_number() ? last.get<int64_t>() + 1 : 1;
    const std::string id = fmt::format("c{:010}", number);
    const Json comment = {{"id", id},
                          {"language", language},
                          {"time", std::to_string(now.time_since_epoch().count() / 1000)},
                          {"number_likes", 0},
                          {"player_name", name},
                          {"message", message}};
    file.Write("server/comments", number);
    file.Write("map-comments/" + map + "/" + id, comment);
    return {{"value", comment}};
}

Json LikeComment(CloudFile& file, const Json& argument) {
    const std::string map = TextOfArgument(argument, "map"), id = TextOfArgument(argument, "id");
    if (!CloudDatabase::IsKey(map) || !CloudDatabase::IsKey(id)) return FunctionFails(kInvalid);
    const std::string path = "map-comments/" + map + "/" + id + "/number_likes";
    const Json likes = file.Read({path});
    if (!likes.is_number()) return FunctionFails(kNotFound);
    file.Write(path, likes.get<int64_t>() + 1);
    return {{"value", likes.get<int64_t>() + 1}};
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
        if (name == "giftcode-received" && IsCaller(user))
            return world.AskToWrite([code = TextOfArgument(argument, "code"),
                                     user](CloudFile& file) { return NoteGiftArrived(file, code, user); },
                                    {this, "received", tell});
        if (name == "comments-post")
            return world.AskToWrite([argument, now = LocalWorld::Now()](
                                        CloudFile& file) { return PostComment(file, argument, now); },
                                    {this, "post", tell});
        if (name == "comments-like")
            return world.AskToWrite([argument](CloudFile& file) { return LikeComment(file, argument); },
                                    {this, "like", tell});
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
