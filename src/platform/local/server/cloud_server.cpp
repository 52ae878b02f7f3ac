#include "platform/local/server/cloud_server.h"

#include <fmt/format.h>

#include <chrono>
#include <ctime>
#include <set>

#include "platform/local/cloud_world.h"
#include "platform/local/server/season_clock.h"

namespace {

enum FunctionError { kUsed = 1, kInvalid = 3, kNotFound = 5, kExpired = 10, kRunOut = 14, kNotSignedIn = 16 };

Json FunctionFails(FunctionError error) { return {{"error", error}}; }

std::string TextOfArgument(const Json& argument, const char* key) {
    return argument.contains(key) && argument[key].is_string() ? argument[key].get<std::string>() : "";
}

// ---- who may read and write where ----

// A rule is the beginning of paths: "*" stands for any key, "$me" for the id of whoever is signed in. Answers
// with that part of the path; empty when no rule speaks of it.
std::string RuledPart(std::string_view path, const Json& rules, const CloudServer::Caller& me) {
    const std::vector<std::string_view> keys = CloudDatabase::KeysOf(path);
    auto fits = [&](std::string_view wanted, std::string_view key) {
        return wanted == "$me" ? me && me->Owns(key) : wanted == "*" || wanted == key;
    };
    for (const Json& rule : rules) {
        const std::vector<std::string_view> wanted = Split(rule.get_ref<const std::string&>(), '/');
        if (wanted.size() <= keys.size() && std::equal(wanted.begin(), wanted.end(), keys.begin(), fits))
            return fmt::format("{}", fmt::join(keys.begin(), keys.begin() + std::ssize(wanted), "/"));
    }
    return "";
}
bool FollowsRule(std::string_view path, const Json& rules, const CloudServer::Caller& me) {
    return !RuledPart(path, rules, me).empty();
}

const Json& DatabaseRules() { return CloudWorld::Settings().at("database"); }

// In a private tree each reads what stands under his id; only the support reads the rest.
bool MayRead(std::string_view path, const CloudServer::Caller& me) {
    const Json& support = DatabaseRules().at("support");
    return !FollowsRule(path, DatabaseRules().at("private"), me) ||
           FollowsRule(path, Json::array({"*/$me", "*/*/$me"}), me) ||
           (me && std::find(support.begin(), support.end(), me->displayName) != support.end());
}

// What is there already, or a part of it, is nobody's to change. Whoever has not heard the answer says the
// same again.
bool MayAdd(CloudTree& tree, const std::string& path, const Json& value, const CloudServer::Caller& me) {
    const std::string entry = RuledPart(path, DatabaseRules().at("addOnly"), me);
    const size_t last = entry.rfind('/') + 1;
    return last > 0 && (tree.FirstKey(entry.substr(0, last - 1), entry.substr(last)) != entry.substr(last) ||
                        tree.Read({path}) == value);
}

// A condition for all changes beside it: that record of his ends like this, or is empty where nothing is
// said. So nobody has written it since.
constexpr std::string_view kUnchanged = "unchanged/";
std::string_view ConditionOf(std::string_view path) {
    path.remove_prefix(path.starts_with('/'));
    return path.starts_with(kUnchanged) ? path.substr(kUnchanged.size()) : "";
}
bool IsUnchanged(CloudTree& tree, std::string_view path, const Json& end) {
    const Json stored = tree.Read({std::string(path)});
    if (end == "") return stored.is_null() || stored == end;
    return stored.is_string() && end.is_string() &&
           stored.get_ref<const std::string&>().ends_with(end.get_ref<const std::string&>());
}

// A game reads the record of a player who has signed out, so that one is open to all but for his address.
void HideAddresses(Json& found, std::string_view path, const CloudServer::Caller& me) {
    const std::vector<std::string_view> keys = CloudDatabase::KeysOf(path);
    if (keys[0] != "users" || found.is_null()) return;
    if (keys.size() == 1) {
        for (const auto& user : found.items())
            if (user.value().is_object() && !(me && me->Owns(user.key()))) user.value().erase("email");
    } else if (!(me && me->Owns(keys[1]))) {
        if (keys.size() == 2 && found.is_object()) found.erase("email");
        if (keys.size() > 2 && keys[2] == "email") found = nullptr;
    }
}

// What all players read stays short, however many updates somebody takes to fill his entry. A longer one
// would also be cut in their lists, where its owner could be ranked and not be seen.
void RefuseLongEntries(CloudTree& tree, const std::vector<std::string>& paths,
                       const CloudServer::Caller& me) {
    constexpr size_t kMostBytes = 8000, kMostValues = 200;  // several times those of any game
    std::set<std::string> entries;
    for (std::string_view path : paths) {
        if (!FollowsRule(path, DatabaseRules().at("writable"), me)) continue;
        const std::vector<std::string_view> keys = CloudDatabase::KeysOf(path);
        const auto own =
            std::find_if(keys.begin(), keys.end(), [&](auto key) { return me && me->Owns(key); });
        entries.insert(fmt::format("{}", fmt::join(keys.begin(), own == keys.end() ? own : own + 1, "/")));
    }
    for (const std::string& entry : entries) {
        const Json written = tree.Read({entry});
        size_t values = 0;
        CloudTree::ForEachLeaf("", written, [&values](auto&&...) { ++values; });
        if (values > kMostValues || JsonTree::Print(written).size() > kMostBytes)
            throw CloudTree::Refused(entry + " is too long");
    }
}

// Of this thread alone: a busy machine lets it wait. A page cannot tell, and nobody else waits there.
std::chrono::nanoseconds TimeWorked() {
    timespec worked{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
    return std::chrono::seconds(worked.tv_sec) + std::chrono::nanoseconds(worked.tv_nsec);
}

void ApplyChanges(CloudTree& tree, const Json& changes, const CloudServer::Caller& me, DateTime now) {
    if (!changes.is_object()) throw CloudTree::Refused("an update is a map of paths");
    constexpr size_t kLongestPath = 250;  // as tools/world.sql has it; a game's has 160
    // The others wait meanwhile, for a database above all: about a second. A game's longest takes 2 ms.
    const auto most = TimeWorked() + std::chrono::milliseconds(200);
    const Json& rules = DatabaseRules();
    std::vector<std::string> taken;
    for (const auto& [path, value] : changes.get_ref<const Json::object_t&>()) {
        if (TimeWorked() > most) throw CloudTree::Refused("that is too much at once");
        if (!CloudDatabase::IsPath(path)) throw CloudTree::Refused("\"" + path + "\" is no path");
        if (const std::string_view own = ConditionOf(path); FollowsRule(own, rules.at("ownRecord"), me)) {
            if (!IsUnchanged(tree, own, value)) throw CloudTree::Refused(path + " has changed");
            continue;
        }
        if (!FollowsRule(path, rules.at("ownRecord"), me) && !FollowsRule(path, rules.at("writable"), me) &&
            !MayAdd(tree, path, value, me))
            throw CloudTree::Refused("this player may not write " + path);
        CloudTree::ForEachLeaf(path, value, [](const std::string& place, auto&&) {
            if (place.size() > kLongestPath)
                throw CloudTree::Refused(place.substr(0, 40) + "... is too deep");
        });
        if (!FollowsRule(path, rules.at("ignored"), me)) taken.push_back(path);
    }
    SeasonClock::ApplyUpdate(tree, me ? me->id : "", taken, now, [&] {
        for (const std::string& path : taken) tree.Write(path, changes[path]);
        RefuseLongEntries(tree, taken, me);
    });
}

// ---- gift codes ----

// The device that has redeemed it gets the same answer until its game reports that the gifts have arrived. A
// player has one of each, in whichever editions of the game he plays.
Json RedeemGiftCode(CloudTree& tree, const std::string& code, const std::string& device,
                    const Account::User& me, const std::string& user, DateTime now) {
    const Json& codes = CloudWorld::Settings().at("giftCodes");
    if (!codes.contains(code)) return FunctionFails(kNotFound);
    const Json& gift = codes[code];
    const std::string log = "gift-log/" + code;
    auto useOf = [&](const std::string& id) { return tree.Read({log + "/" + id}); };
    if (!useOf(me.id).is_null() || !useOf(me.id + "paid").is_null()) {
        const Json own = useOf(user);
        const bool isWaiting = own.contains("waits") && own.value("device", device) == device;
        if (!isWaiting) return FunctionFails(kUsed);
    } else if (gift.contains("until") && now >= ReadDay(gift["until"].get<std::string>()).value()) {
        return FunctionFails(kExpired);
    } else if (gift.contains("uses") &&
               tree.Read({.path = log, .last = gift["uses"]}).size() >= gift["uses"].get<size_t>()) {
        return FunctionFails(kRunOut);
    }
    tree.Write(log + "/" + user, {{"uid", user}, {"waits", true}, {"device", device}});
    Json rewards = Json::object();
    for (const Json& reward : gift.at("rewards")) {
        Json& entry = rewards[std::to_string(rewards.size())];
        for (const char* key : {"id", "number", "type", "star", "level"})
            entry[key] = std::to_string(reward.value(key, 0));
    }
    return {{"value", rewards}};
}

Json NoteGiftArrived(CloudTree& tree, const std::string& code, const std::string& user) {
    const std::string entry = "gift-log/" + code + "/" + user;
    if (!CloudDatabase::IsKey(code) || tree.Read({entry}).is_null()) return FunctionFails(kNotFound);
    tree.Write(entry, {{"uid", user}});
    return {{"value", true}};
}

// ---- comments on maps ----

// The server numbers and dates a comment, and begins its likes.
Json PostComment(CloudTree& tree, const Json& argument, DateTime now) {
    constexpr size_t kMostBytes = 1500, kMostNameBytes = 80;
    const std::string map = TextOfArgument(argument, "map"), message = TextOfArgument(argument, "message");
    const std::string name = TextOfArgument(argument, "player_name");
    const std::string language = TextOfArgument(argument, "language");
    if (!CloudDatabase::IsKey(map) || message.empty() || message.size() > kMostBytes ||
        std::max(name.size(), language.size()) > kMostNameBytes)
        return FunctionFails(kInvalid);
    const Json last = tree.Read({"server/comments"});
    const int64_t number = last.is_number() ? last.get<int64_t>() + 1 : 1;
    const std::string id = fmt::format("c{:010}", number);
    const Json comment = {{"id", id},
                          {"language", language},
                          {"time", std::to_string(now.time_since_epoch().count() / 1000)},
                          {"number_likes", 0},
                          {"player_name", name},
                          {"message", message}};
    tree.Write("server/comments", number);
    tree.Write("map-comments/" + map + "/" + id, comment);
    return {{"value", comment}};
}

Json LikeComment(CloudTree& tree, const Json& argument) {
    const std::string map = TextOfArgument(argument, "map"), id = TextOfArgument(argument, "id");
    if (!CloudDatabase::IsKey(map) || !CloudDatabase::IsKey(id)) return FunctionFails(kInvalid);
    const std::string path = "map-comments/" + map + "/" + id + "/number_likes";
    const Json likes = tree.Read({path});
    if (!likes.is_number()) return FunctionFails(kNotFound);
    tree.Write(path, likes.get<int64_t>() + 1);
    return {{"value", likes.get<int64_t>() + 1}};
}

// ---- achievements ----

Json ReportAchievement(CloudTree& tree, const Json& argument, const std::string& user) {
    const std::string id = TextOfArgument(argument, "id");
    if (!CloudDatabase::IsKey(id)) return FunctionFails(kInvalid);
    const std::string path = "server/achievements/" + user + "/" + id;
    const Json before = tree.Read({path});
    const Json percent = argument.value("percent", Json());
    if (!percent.is_number()) return FunctionFails(kInvalid);
    tree.Write(path,
               std::clamp(std::max(percent.get<double>(), before.is_number() ? before.get<double>() : 0), 0.0,
                          100.0));
    return {{"value", true}};
}

// Whoever has not heard the answer asks again, with the same number: it is done once.
Json DoOnce(CloudTree& tree, const Json& number, const std::function<Json()>& work) {
    constexpr uint32_t kRemembered = 4096;
    if (!number.is_number_unsigned()) return work();
    const std::string path = fmt::format("server/done/{}", number.get<uint64_t>() % kRemembered);
    const Json done = tree.Read({path});
    if (done.is_object() && done["number"] == number) return done["answer"];
    const Json answer = work();
    tree.Write(path, {{"number", number}, {"answer", answer}});
    return answer;
}

Json CallFunction(CloudTree& tree, const Json& request, const CloudServer::Caller& me, DateTime now) {
    const std::string name = TextOfArgument(request, "call");
    const Json argument = request.value("argument", Json());
    // Functions of one subject ("comments-post", "comments-like") count in the same places.
    const std::string subject = name.substr(0, name.find('-'));
    if (subject != "comments" && subject != "giftcode" && subject != "achievements")
        return FunctionFails(kInvalid);
    tree.Lock(subject);
    if (subject == "comments")
        return DoOnce(tree, request.value("once", Json()), [&] {
            return name == "comments-post"   ? PostComment(tree, argument, now)
                   : name == "comments-like" ? LikeComment(tree, argument)
                                             : FunctionFails(kInvalid);
        });
    const std::string user = TextOfArgument(argument, "user_id");
    if (!me || !me->Owns(user)) return FunctionFails(kNotSignedIn);
    if (name == "giftcode-activeGiftCode")
        return RedeemGiftCode(tree, TextOfArgument(argument, "code"), TextOfArgument(argument, "device"), *me,
                              user, now);
    if (name == "giftcode-received") return NoteGiftArrived(tree, TextOfArgument(argument, "code"), user);
    if (name == "achievements-report") return ReportAchievement(tree, argument, user);
    return FunctionFails(kInvalid);
}

}  // namespace

Json CloudServer::Read(CloudTree& tree, const CloudDatabase::Query& query, const Caller& me, DateTime now) {
    if (!CloudDatabase::IsPath(query.path)) throw CloudTree::Refused("\"" + query.path + "\" is no path");
    if (!MayRead(query.path, me)) throw CloudTree::Refused("this player may not read " + query.path);
    SeasonClock::RunDueJobs(tree, query.path, now);
    constexpr size_t kMostBytes = 5'000'000;  // two backups, or several times the best of any list
    const CloudTree::ReadLimit limit(tree, kMostBytes);
    Json found = tree.Read(query);
    HideAddresses(found, query.path, me);
    return found;
}

Json CloudServer::Answer(CloudTree& tree, const Json& request, const Caller& me, DateTime now) {
    if (request.contains("call")) return CallFunction(tree, request, me, now);
    ApplyChanges(tree, request.value("update", Json()), me, now);
    return Json();
}

bool CloudServer::IsOwnRecord(const Json& changes, const Caller& me) {
    if (!changes.is_object()) return false;
    const auto& all = changes.get_ref<const Json::object_t&>();
    return std::all_of(all.begin(), all.end(), [&](const auto& change) {
        return CloudDatabase::IsPath(change.first) &&
               (FollowsRule(change.first, DatabaseRules().at("ownRecord"), me) ||
                FollowsRule(ConditionOf(change.first), DatabaseRules().at("ownRecord"), me) ||
                FollowsRule(change.first, DatabaseRules().at("addOnly"), me));
    });
}
