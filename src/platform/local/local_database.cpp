// The cloud's database on this machine, with the rules of who may read and write where.
#include <fmt/format.h>

#include "engine/core/app.h"
#include "platform/account.h"
#include "platform/local/local_world.h"
#include "platform/local/server/season_clock.h"

namespace {

// A rule is the beginning of paths: "*" stands for any key, "$me" for the id of whoever is signed in.
bool FollowsRule(std::string_view path, const Json& rules, const std::optional<Account::User>& me) {
    const std::vector<std::string_view> keys = Split(path.substr(path.starts_with('/')), '/');
    auto fits = [&](std::string_view wanted, std::string_view key) {
        return wanted == "$me" ? me && me->Owns(key) : wanted == "*" || wanted == key;
    };
    return std::any_of(rules.begin(), rules.end(), [&](const Json& rule) {
        const std::vector<std::string_view> wanted = Split(rule.get_ref<const std::string&>(), '/');
        return wanted.size() <= keys.size() && std::equal(wanted.begin(), wanted.end(), keys.begin(), fits);
    });
}

// In a private table each reads his own entry; only the support reads the others.
bool MayRead(std::string_view path, const std::optional<Account::User>& me) {
    const Json& rules = LocalWorld::Settings().at("database");
    const Json& support = rules.at("support");
    return !FollowsRule(path, rules.at("private"), me) || FollowsRule(path, Json::array({"*/$me"}), me) ||
           (me && std::find(support.begin(), support.end(), me->displayName) != support.end());
}

class LocalDatabase final : public CloudDatabase {
  public:
    LocalDatabase() { LocalWorld::Instance().changed += {this, &LocalDatabase::RefreshAll}; }

    void Read(const Query& query, Answer answer) override {
        Fetch(query, {this, "read", [answer](const std::optional<Json>& value) { Tell(answer, value); }});
    }

    int Listen(const Query& query, Answer answer) override {
        listeners[++lastListener] = {query, std::move(answer)};
        Refresh(lastListener);
        return lastListener;
    }
    void StopListening(int listener) override { listeners.erase(listener); }

    void Update(const Json& changes, Callback<bool> answer) override {
        auto write = [changes, me = Account::Instance().Current(), now = LocalWorld::Now()](CloudFile& file) {
            const Json& rules = LocalWorld::Settings().at("database");
            if (!changes.is_object()) throw LocalWorld::Refused("an update is a map of paths");
            std::vector<std::string> taken;
            for (const auto& [path, value] : changes.get_ref<const Json::object_t&>()) {
                if (!IsPath(path)) throw LocalWorld::Refused("\"" + path + "\" is no path");
                const bool isAdded =
                    FollowsRule(path, rules.at("addOnly"), me) && file.Read({path}).is_null();
                if (!isAdded && !FollowsRule(path, rules.at("writable"), me))
                    throw LocalWorld::Refused("this player may not write " + path);
                if (!FollowsRule(path, rules.at("ignored"), me)) taken.push_back(path);
            }
            SeasonClock::TakeUpdate(file, taken, now, [&] {
                for (const std::string& path : taken) file.Write(path, changes[path]);
            });
            return Json();
        };
        auto tell = [this, answer](const std::optional<Json>& result) {
            if (result) RefreshAll();
            answer(result.has_value());
        };
        LocalWorld::Instance().AskToWrite(write, {this, "update", tell});
    }

    std::string NewKey() override {
        // The clock may stand still or go back, the keys may not. Account and device tell games apart.
        lastKeyTime = std::max(lastKeyTime + 1, LocalWorld::Now().time_since_epoch().count() * 1000);
        return fmt::format("k{:014x}{}{:x}", lastKeyTime,
                           Account::Instance().Current().value_or(Account::User{}).id,
                           std::hash<std::string>()(App::dataFolder));
    }

  private:
    struct Listener {
        Query query;
        Answer answer;
        bool hasHeard = false;
        std::optional<Json> heard = {};
    };

    static void Tell(const Answer& answer, const std::optional<Json>& value) {
        answer(!value             ? State::Failed
               : value->is_null() ? State::Missing
                                  : State::Found,
               value.value_or(Json()));
    }

    static void Fetch(const Query& query, LocalWorld::Answer answer) {
        LocalWorld::Instance().Ask(
            [query, me = Account::Instance().Current(), now = LocalWorld::Now()](CloudFile& file) {
                if (!IsPath(query.path)) throw LocalWorld::Refused("\"" + query.path + "\" is no path");
                if (!MayRead(query.path, me))
                    throw LocalWorld::Refused("this player may not read " + query.path);
                SeasonClock::CatchUp(file, query.path, now);
                return file.Read(query);
            },
            std::move(answer));
    }

    void Refresh(int number) {
        auto hear = [this, number](const std::optional<Json>& value) {
            auto found = listeners.find(number);
            if (found == listeners.end()) return;
            Listener& listener = found->second;
            // Who has heard once keeps that through a time without network.
            if (listener.hasHeard && (!value || value == listener.heard)) return;
            listener.hasHeard = true;
            listener.heard = value;
            Tell(Answer(listener.answer), value);
        };
        Fetch(listeners.at(number).query, {this, "listen", hear});
    }
    void RefreshAll() {
        std::erase_if(listeners, [](const auto& entry) { return !entry.second.answer.IsAlive(); });
        for (const auto& entry : listeners) Refresh(entry.first);
    }

    std::map<int, Listener> listeners;
    int lastListener = 0;
    int64_t lastKeyTime = 0;
};

}  // namespace

std::unique_ptr<CloudDatabase> CloudDatabase::Local() { return std::make_unique<LocalDatabase>(); }
