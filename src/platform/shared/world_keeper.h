// The keeper of a world that players on many machines share: the game's own program without a screen. It ends
// the seasons, ranks the results, and answers what the players' games ask of the server. Several share the
// work, in one program and on many machines: whatever one of them has not finished when it dies, another does
// from the beginning.
#pragma once
#include <condition_variable>
#include <mutex>

#include "platform/shared/world_tables.h"

class WorldKeeper {
  public:
    // `number` is its own in this program.
    WorldKeeper(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end,
                int number = 0);
    ~WorldKeeper();

    // All that is due now, for a second at most. When nobody waits any more: `WaitForWork`, until somebody
    // asks or a second has passed.
    bool DoDueWork();
    void WaitForWork();

    // Keeps the world until `end`, through all times in which its server is away: by as many keepers as the
    // machine has cores.
    static void RunUntil(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end);

  private:
    static void RunUntil(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end,
                         int number);
    void WritePresence();
    void EndSeasons();
    bool AnswerNext();
    // `number` is the call's, as soon as it is known.
    bool AnswerNext(std::string& number);
    void EndLongTransactions();

    // The first hears of each call. Whoever finds one wakes another of this program: there may be more.
    static inline std::mutex waitingForWork;
    static inline std::condition_variable found;

    const int number;
    WorldTables tables;
    Postgres::Clock::time_point nextPresence{}, nextSeasons{};
    std::string name, lastFault;
};
