// A world that players on many machines share, as one player's game reaches it: through the few functions of
// the database that his login may call (tools/world.sql). One thread at a time may use it.
#pragma once
#include <functional>

#include "platform/cloud.h"
#include "platform/device_clock.h"
#include "platform/shared/player_keys.h"
#include "platform/shared/postgres.h"

class SharedWorld {
  public:
    explicit SharedWorld(std::string address) : address(std::move(address)) {}

    // All throw CloudTree::Refused when the server says no, and when it cannot be reached. Without a key
    // nobody is signed in.
    using Key = std::optional<PlayerKey>;
    Json Read(const CloudDatabase::Query& query, const Key& me);
    // See CloudServer::Answer. A keeper has to answer, unless it only changes the player's own record.
    Json Ask(const Json& request, const Key& me);
    DateTime Now();
    // False: this world does not let its players turn the clock.
    bool Pass(std::chrono::milliseconds time);
    // Once a second. If the server told each player of each change, a crowd would do nothing but listen.
    bool MayHaveChanged();

    // A page cannot wait for an answer. There these functions throw this, and `hear` is told when it comes.
    struct Later {
        std::shared_ptr<std::function<void(const std::optional<Json>&)>> hear;
    };

    // Both from any thread.
    bool IsReached() const { return isReached; }
    void End() { end = Postgres::Clock::now() + std::chrono::seconds(2); }  // what is asked now has so long

  private:
    using Time = Postgres::Clock::time_point;
    void Connect();
    template <class Work>
    auto OnLine(Work work);
    void Write(const Json& changes, const Key& me);
    Json AskKeeper(const Json& request, const Key& me);
    Postgres::Rows Call(const char* sql, const Key& me, std::vector<Postgres::Value> values);

    const std::string address;
    std::unique_ptr<Postgres> line;
    std::atomic<bool> isReached = true;
    std::atomic<Time> end = Time::max();
    Time nextTry{}, nextLook{};
};
