// What time brings of something that fills up, also while nobody tells the time: energy, the visits to the
// cave.
//
// As much comes as the device's clock has gone on since the last look. A clock that has gone back was ahead
// before: then it counts from the last look that is not still to come, without what he has got since. When
// the network tells the date, no more comes than time has passed since it last did: what came too early is
// waited for. Whoever has had more than a filling too early gets no more without a network until then.
#pragma once
#include <string>
#include <vector>

class Refill {
  public:
    // As this device has left it. One comes with each `interval` of seconds; one of a day ends at midnight.
    Refill(std::string_view what, int64_t interval);
    bool HasBegun() const { return !looks.empty(); }
    // So many seconds ago, perhaps with what another device has noted of the two below.
    void Begin(int64_t ago = 0, int64_t lastTold = 0, int64_t comeUntilNow = 0);

    // What has come since the last time, `full` at most. Of that `room` is kept.
    int Take(int full, int room);
    int64_t wait = 0;  // seconds until the next one, after that

    // When the network has last told the date, and what has come since then, with what had come too early.
    int64_t Since() const { return told.date; }
    int64_t ComeSince() const { return come - told.come; }

  private:
    struct Look {
        int64_t date = 0, come = 0;  // what had come by then, but for what came too early
    };
    // Seconds, below 0 for what came too early.
    int64_t Passed(int64_t filling);
    int64_t PassedSince(const Look& look, int64_t now) const {
        return now - look.date - (come - look.come) * interval;
    }
    void Note(const Look& look);
    void Keep() const;

    const std::string key;
    const int64_t interval;
    int64_t clock;            // what this device's clock shows
    int64_t date = 0;         // what the network tells; 0 for nothing
    int64_t come = 0;         // in all
    std::vector<Look> looks;  // the last ones by this device's clock, each later than the one before
    Look told;                // the last one by the network's date
    int64_t early = 0;        // what had come too early then
    bool wasTold = false;     // nothing has been given without a network since
};
