// A shared world as its database lets a player's login come in: through the few functions that it may call
// (tools/world.sql).
#pragma once
#include "platform/shared/postgres.h"
#include "platform/shared/shared_world.h"

class DatabaseWorld final : public SharedWorld {
  public:
    explicit DatabaseWorld(std::string address) : address(std::move(address)) {}

    std::string Name() const override { return Postgres::Name(address); }
    Json Read(const CloudDatabase::Query& query, const Key& me) override;
    // A keeper has to answer, unless it only changes the player's own record.
    Json Ask(const Json& request, const Key& me) override;
    DateTime Now() override;
    bool SkipTime(std::chrono::milliseconds time) override;
    bool TakeTurnToCheckChanges() override;

  private:
    void Connect();
    template <class Work>
    auto RunConnected(Work work);
    void Write(const Json& changes, const Key& me);
    Json AskWorldKeeper(const Json& request, const Key& me);
    Postgres::Rows Call(const char* sql, const Key& me, std::vector<Postgres::Value> values);

    const std::string address;
    std::unique_ptr<Postgres> connection;
    Time nextTry{}, nextCheck{};
};
