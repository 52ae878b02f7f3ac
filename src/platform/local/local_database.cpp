// The cloud's database on this machine.
#include <fmt/format.h>

#include "engine/core/app.h"
#include "platform/account.h"
#include "platform/local/cloud_world.h"

namespace {

// Reads and updates go to CloudWorld. Listeners are not told of single changes: after a successful
// update, or when CloudWorld reports a change, each is read again and hears the result if it
// differs.
class LocalDatabase final : public CloudDatabase {
  public:
    LocalDatabase() { CloudWorld::Instance().changed += {this, &LocalDatabase::RefreshAll}; }

    void Read(const Query& query, Answer answer) override {
        auto tell = [answer](const std::optional<Json>& value) { Tell(answer, value); };
        CloudWorld::Instance().Read(query, {this, "read", tell});
    }

    int Listen(const Query& query, Answer answer) override {
        // Numbers start at 1 and are not used again, so a read still under way for a stopped
        // listener cannot reach a newer one.
        listeners[++lastListener] = {query, std::move(answer)};
        Refresh(lastListener);
        return lastListener;
    }
    void StopListening(int listener) override { listeners.erase(listener); }

    void Update(const Json& changes, Callback<bool> answer) override {
        auto tell = [this, answer](const std::optional<Json>& result) {
            // The listeners' reads are asked for before the caller hears that its update is done.
            if (result) RefreshAll();
            answer(result.has_value());
        };
        CloudWorld::Instance().AskServer({{"update", changes}}, Account::Instance().Current(),
                                         {this, "update", tell});
    }

    std::string NewKey() override {
        // The clock may stand still or go back, the keys may not. Account and device tell games apart.
        lastKeyTime = std::max(lastKeyTime + 1, CloudWorld::Now().time_since_epoch().count() * 1000);
        // Fourteen hex digits with leading zeros make the keys of one account and device sort as
        // text in the order they were made. The time is in milliseconds times 1000, so a second
        // key within the same millisecond is simply one higher than the first.
        return fmt::format("k{:014x}{}{:x}", lastKeyTime,
                           Account::Instance().Current().value_or(Account::User{}).id,
                           std::hash<std::string>()(App::dataFolder));
    }

  private:
    // hasHeard is kept apart from heard because a failure is also told when it is the first thing
    // to come; heard is then empty, and a later value differs from it and is passed on.
    struct Listener {
        Query query;
        Answer answer;
        bool hasHeard = false;
        std::optional<Json> heard = {};
    };

    // No value means that the read failed; a JSON null means that it succeeded and nothing is
    // there.
    static void Tell(const Answer& answer, const std::optional<Json>& value) {
        answer(!value             ? State::Failed
               : value->is_null() ? State::Missing
                                  : State::Found,
               value.value_or(Json()));
    }

    void Refresh(int number) {
        auto hear = [this, number](const std::optional<Json>& value) {
            // The listener is looked up by number when the value arrives, since it may have been
            // stopped in the meantime.
            auto found = listeners.find(number);
            if (found == listeners.end()) return;
            Listener& listener = found->second;
            // Who has heard once keeps that through a time without network.
            if (listener.hasHeard && (!value || value == listener.heard)) return;
            listener.hasHeard = true;
            listener.heard = value;
            // A copy of the answer is called, because the answer may stop this very listener and
            // so destroy the original while it runs.
            Tell(Answer(listener.answer), value);
        };
        CloudWorld::Instance().Read(listeners.at(number).query, {this, "listen", hear});
    }
    void RefreshAll() {
        // Listeners whose owner is gone are dropped here, so nobody has to stop them by hand.
        std::erase_if(listeners, [](const auto& entry) { return !entry.second.answer.IsAlive(); });
        for (const auto& entry : listeners) Refresh(entry.first);
    }

    std::map<int, Listener> listeners;
    int lastListener = 0;
    int64_t lastKeyTime = 0;
};

}  // namespace

std::unique_ptr<CloudDatabase> CloudDatabase::Local() { return std::make_unique<LocalDatabase>(); }
