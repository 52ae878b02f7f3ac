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
    void Write(std::string_view path, const Json& value) override;
    void Transaction(const std::function<void()>& work) override;
    void Lock(std::string_view subject) override;

    DateTime Now() { return TimeOf(line.Ask("SELECT clock()").Text(0, 0)); }

    // ---- for those who serve a world, and those who only play in it ----

    static DateTime TimeOf(std::string_view clock);
    static Json TreeOf(const Postgres::Rows& leaves, const std::string& path);
    // A text for each part of a query after its path.
    static std::vector<Postgres::Value> PartsOf(const CloudDatabase::Query& query);
    // {end of a leaf's path: value, ...}
    static std::string LeavesOf(const std::string& path, const Json& value);

    Postgres line;
};
