// The cloud's functions on this machine. The time and the lowest version that may be played are told here,
// the others run on the server.
#include <fmt/chrono.h>

#include "platform/account.h"
#include "platform/local/cloud_world.h"
#include "platform/local/local_config.h"

namespace {

// Every call ends in the same tell, which turns a reply into a Result. Calls for time and version
// need only the network and are answered here; the others are sent to the server with the current
// account.
class LocalFunctions final : public CloudFunctions {
  public:
    void Call(const std::string& name, const Json& argument, Callback<const Result&> answer) override {
        CloudWorld& world = CloudWorld::Instance();
        // No reply means not reached, with kUnavailable. A reply counts as done if it has a
        // "value"; without one it was reached but not done, and "error" says why, or is 0.
        auto tell = [answer](const std::optional<Json>& reply) {
            if (!reply) return answer({.error = kUnavailable});
            answer({.isReached = true,
                    .isDone = reply->contains("value"),
                    .value = reply->value("value", Json()),
                    .error = reply->value("error", 0)});
        };
        if (name != kTime && name != kVersion)
            return world.AskServer({{"call", name}, {"argument", argument}}, Account::Instance().Current(),
                                   {this, "call", tell});
        auto reach = [name, tell](bool isReached) {
            // The time can be withheld by TellsTime even with network, and the caller then sees
            // the same as without network. The version does not depend on it.
            const bool hasAnswer = isReached && (name != kTime || CloudWorld::Instance().TellsTime());
            tell(hasAnswer ? std::optional(name == kTime ? Time() : Version()) : std::nullopt);
        };
        world.Reach({this, "reach", reach});
    }

  private:
    static constexpr std::string_view kTime = "commons-currtimesv", kVersion = "force-update";

    // Splits the count of milliseconds, as the seconds are formatted apart from the fraction: 1500
    // gives 1970-01-01T00:00:01.500Z.
    static std::string Print(DateTime time) {
        const int64_t milliseconds = time.time_since_epoch().count();
        return fmt::format("{:%Y-%m-%dT%H:%M:%S}.{:03}Z", fmt::gmtime(milliseconds / 1000),
                           milliseconds % 1000);
    }
    static Json Time() {
        const Json& settings = CloudWorld::Settings();
        Json value = {{"datetime", Print(CloudWorld::Now())},
                      {"country", settings.at("country")},
                      {"city", settings.at("city")}};
        // The field "corrected" is there only if CloudWorld holds a correction, so a reader must
        // not expect it.
        if (const auto& correction = CloudWorld::Instance().correction)
            value["corrected"] = {{"wrong", Print(correction->wrong)}, {"right", Print(correction->right)}};
        return {{"value", value}};
    }
    static Json Version() {
        int version = 0;
        // Taken from the values directly, so "set remote.force_update 7" works at once, even if
        // the game has not fetched its configuration.
        ParseNumber(LocalRemoteValue("force_update"), version);
        return {{"value", {{"version_force", version}}}};
    }
};

// Nothing is fetched from the net.
struct NoDownloads final : Downloads {
    // Gives the same result as GetNow, but through Answers, so the callback is served like those
    // of the other local services.
    void Get(const std::string& address, Callback<const Result&> answer) override {
        Answers::Add(answer, GetNow(address));
    }
    Result GetNow(const std::string&) override { return {.error = "there is no connection"}; }
};

}  // namespace

std::unique_ptr<CloudFunctions> CloudFunctions::Local() { return std::make_unique<LocalFunctions>(); }
std::unique_ptr<Downloads> Downloads::Local() { return std::make_unique<NoDownloads>(); }
