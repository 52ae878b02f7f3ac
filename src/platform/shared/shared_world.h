// A world that players on many machines share, as one player's game reaches it: through the few functions of
// the database that his login may call (tools/world.sql). One thread at a time may use it.
#pragma once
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
    // Changes of the player's own record, which need no keeper.
    void Write(const Json& changes, const Key& me);
    // What a keeper has to answer; see CloudServer::Answer.
    Json Ask(const Json& request, const Key& me);
    DateTime Now();
    // False: this world does not let its players turn the clock.
    bool Pass(std::chrono::milliseconds time);
    // Once a second. If the server told each player of each change, a crowd would do nothing but listen.
    bool MayHaveChanged();

    // Both from any thread.
    bool IsReached() const { return isReached; }
    void End() { end = Postgres::Clock::now() + std::chrono::seconds(2); }  // what is asked now has so long

  private:
    using Time = Postgres::Clock::time_point;
    void Connect();
    template <class Work>
    auto OnLine(Work work);
    Postgres::Rows Call(const char* sql, const Key& me, std::vector<Postgres::Value> values);

    const std::string address;
    std::unique_ptr<Postgres> line;
    std::atomic<bool> isReached = true;
    std::atomic<Time> end = Time::max();
    Time nextTry{}, nextLook{};
};
