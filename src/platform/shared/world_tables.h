// The tree of a world in PostgreSQL, with all the rights of its owner: for its keepers. tools/world.sql has
// the tables.
#pragma once
#include "platform/device_clock.h"
#include "platform/local/cloud_tree.h"
#include "platform/shared/postgres.h"

class WorldTables final : public CloudTree {
  public:
    WorldTables(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end);

    Json Read(const CloudDatabase::Query& query) override;
    std::vector<std::string> KeysByNumber(std::string_view list, std::string_view field,
                                          double least) override;
    std::string FirstKey(std::string_view path, std::string_view from) override;
    void Write(std::string_view path, const Json& value) override;
    void Forget(std::string_view path) override;
    // Within another one it is undone alone.
    void Transaction(const std::function<void()>& work) override;
    void Lock(std::string_view subject) override;

    DateTime Now() { return TimeOf(connection.Ask("SELECT clock()").Text(0, 0)); }

    // ---- for those who serve a world, and those who only play in it ----

    static DateTime TimeOf(std::string_view clock);
    static Json TreeOf(const Postgres::Rows& leaves, const std::string& path);
    // A text for each part of a query after its path.
    static std::vector<Postgres::Value> PartsOf(const CloudDatabase::Query& query);
    // [path, {end of a leaf's path: value, ...}]
    static std::string ChangeOf(const std::string& path, const Json& value);

    Postgres connection;

  private:
    void RunTransaction(const char* begin, const std::function<void()>& work, const char* end,
                        const char* undo);
    // Within a transaction writes wait here, until one of them would be read or there are many: a season's
    // end has hundreds of thousands.
    bool IsWaiting(const std::string& path) const;
    void SendWrites();

    int depth = 0;                               // transactions within each other
    std::map<std::string, std::string> waiting;  // changes by their paths
};
