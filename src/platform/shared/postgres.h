// A connection to a PostgreSQL server, or to whatever else speaks its protocol. One thread at a time may use
// it.
#pragma once
#include <atomic>
#include <chrono>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

struct pg_conn;
struct pg_result;

class Postgres {
  public:
    // The server cannot be reached, or has not answered in time. Nobody knows whether it did what it was
    // asked.
    struct NoAnswer : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
    // Another transaction was quicker. The same may succeed when it is tried again from its beginning.
    struct Overtaken : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
    // Somebody else holds what it needs, for longer than it may wait (lock_timeout).
    struct Held : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
    // The server does not allow it.
    struct Denied : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    static bool IsAddress(std::string_view text);  // postgresql://...
    // What is wrong with an address, or nothing. Passwords come from where libpq looks for them (~/.pgpass,
    // PGPASSWORD), because everybody on a machine can read how its programs were started.
    static std::string Fault(const std::string& address);
    // "host:port/database", by which players tell one world from another.
    static std::string Name(const std::string& address);
    // How the way there has to be secured: as the player says, but with TLS unless the server is this
    // machine.
    static std::string Security(const std::string& address);

    using Clock = std::chrono::steady_clock;
    // Begins to connect; the first question waits until that is done. `patience` is how long it waits for any
    // answer. Whoever is in a hurry brings `end` forward.
    Postgres(const std::string& address, std::chrono::milliseconds patience,
             const std::atomic<Clock::time_point>& end);

    // Goes on connecting, for so long at most.
    bool FinishConnecting(std::chrono::milliseconds time);

    class Rows {
      public:
        explicit Rows(pg_result* result);
        int Count() const;
        bool IsNull(int row, int column) const;
        std::string_view Text(int row, int column) const;
        [[noreturn]] void Throw() const;  // it is a failure

      private:
        std::shared_ptr<pg_result> result;
    };
    using Value = std::optional<std::string>;
    Rows Ask(const char* sql, const std::vector<Value>& values = {});

    // From now on others can end WaitForNews on this channel.
    void Listen(const std::string& channel);
    // Not at all when something was told meanwhile.
    void WaitForNews(std::chrono::milliseconds time);

  private:
    // Until the socket is ready for one of these.
    void WaitForSocket(short events, Clock::time_point asked);
    void DropConnectionIfLate(Clock::time_point asked);
    [[noreturn]] void DropConnection(const std::string& reason);

    std::shared_ptr<pg_conn> connection;
    short awaited;  // by the connection before its next step; none when it stands
    Clock::time_point begun = Clock::now();
    std::chrono::milliseconds patience;
    const std::atomic<Clock::time_point>& end;
};
