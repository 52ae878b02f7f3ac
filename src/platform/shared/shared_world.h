// A world that players on many machines share, as one player's game reaches it. One thread at a time may use
// it.
#pragma once
#include <atomic>
#include <functional>
#include <memory>

#include "platform/cloud.h"
#include "platform/device_clock.h"
#include "platform/shared/player_keys.h"

class SharedWorld {
  public:
    using Clock = std::chrono::steady_clock;
    // That of the page whose server keeps it (https://dinner.example.org), or of its database
    // (postgresql://...).
    static bool IsAddress(std::string_view text);
    static std::string Fault(const std::string& address);  // what is wrong with it, or nothing
    static std::unique_ptr<SharedWorld> At(const std::string& address);
    virtual ~SharedWorld() = default;

    // By which players tell one world from another.
    virtual std::string Name() const = 0;
    // All throw CloudTree::Refused when the server says no, and when it cannot be reached. Without a key
    // nobody is signed in.
    using Key = std::optional<PlayerKey>;
    virtual Json Read(const CloudDatabase::Query& query, const Key& me) = 0;
    // See CloudServer::Answer.
    virtual Json Ask(const Json& request, const Key& me) = 0;
    virtual DateTime Now() = 0;
    // False: this world does not let its players turn the clock.
    virtual bool SkipTime(std::chrono::milliseconds time) = 0;
    // True now and then, and then not at once again. If the server told each player of each change, a crowd
    // would do nothing but listen.
    virtual bool TakeTurnToCheckChanges() = 0;

    // A page cannot wait for an answer. There these functions throw this, and `hear` is told when it comes.
    struct AnswerPending {
        std::shared_ptr<std::function<void(const std::optional<Json>&)>> hear;
    };

    // Both from any thread.
    bool IsReached() const { return isReached; }
    void End() { end = Clock::now() + std::chrono::seconds(2); }  // what is asked now has so long

  protected:
    using Time = Clock::time_point;
    std::atomic<bool> isReached = true;
    std::atomic<Time> end = Time::max();
};
