// A shared world as the server of its page brings it to phones and to friends' own computers
// (web/server/world_server.h).
#pragma once
#include "platform/shared/page_address.h"
#include "platform/shared/shared_world.h"
#include "platform/shared/world_connection.h"

class ServedWorld final : public SharedWorld {
  public:
    static constexpr size_t kLongestCall = 1'000'000;  // two backups; one of many years has 50,000
    explicit ServedWorld(const PageAddress& page) : name(page.Name()), connection(page, isReached, end) {}

    std::string Name() const override { return name; }
    Json Read(const CloudDatabase::Query& query, const Key& me) override;
    Json Ask(const Json& request, const Key& me) override;
    DateTime Now() override;
    bool SkipTime(std::chrono::milliseconds) override { return false; }
    bool TakeTurnToCheckChanges() override;

    // What the server has answered; throws CloudTree::Refused when that is no.
    static Json ValueOf(const Json& answer);

  private:
    Json Send(Json call, const Key& me);
    void RequireReached() const;

    const std::string name;
    WorldConnection connection;
    int last = 0;  // call
    Time nextCheck{};
};
