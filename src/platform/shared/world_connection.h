// The line by which a game asks the server of a page for its world. When it breaks, sleeps or is slow, what
// was not answered is asked again by another one, and the server does it once.
#pragma once
#include <future>

#include "platform/shared/page_address.h"
#include "platform/shared/shared_world.h"

class WorldConnection {
  public:
    using Time = SharedWorld::Clock::time_point;
    // Tells whether the server is reached. Whoever is in a hurry brings `end` forward.
    WorldConnection(const PageAddress& page, std::atomic<bool>& isReached, const std::atomic<Time>& end);
    ~WorldConnection();
    // What the server answers to the call of that number. A page cannot wait for it: there this throws
    // SharedWorld::AnswerPending.
    Json Ask(int number, const std::string& call);

    struct Line;

  private:
    void Open();

    const PageAddress page;
    std::atomic<bool>& isReached;
    const std::atomic<Time>& end;
    std::unique_ptr<Line> line;
    std::future<std::unique_ptr<Line>> coming;
    bool hasStood = false;
};
