// What time brings of something that fills up, also while nobody tells the time: energy, the visits to the
// cave.
//
// A clock that runs ahead looks like a player who has been away. So it fills up at once, but only once: since
// any earlier look, no more comes than time has passed by the clock since then. What came too early is waited
// for. Without a network that is a filling at most, for his clock may have been ahead all the time. Once the
// network has told the date it is all of it, and whoever has had more than a filling too early gets no more
// without a network until then.
#pragma once
#include <optional>
#include <string>
#include <vector>

class Refill {
  public:
    // As this device has left it.
    explicit Refill(std::string_view what);
    bool HasBegun() const { return !looks.empty(); }
    // Perhaps with what another device has noted of the two below.
    void BeginAt(int64_t date, int64_t lastTold = 0, int64_t comeUntilNow = 0);

    // What has come since the last time: one for each `interval` of seconds, `full` at most. Of that `room`
    // is kept. An interval of a day ends at midnight.
    int Take(int64_t interval, int full, int room);
    int64_t wait = 0;  // seconds until the next one, after that

    // When the network has last told the date, and what has come since then, with what had come too early.
    int64_t Since() const { return since; }
    int64_t ComeSince() const { return comeSince; }

  private:
    struct Look {
        int64_t date;  // by the clock
        int64_t come;
    };
    struct Clock;
    // Seconds, below 0 for what came too early. None when the clock is behind all that it has shown.
    std::optional<int64_t> PassedBy(const Clock& now, int64_t filling, int64_t interval) const;
    // The clock was ahead at that look: it has been behind it for a filling since.
    bool WasAhead(size_t look, int64_t shown, int64_t filling) const;
    // What had come too early when the network last told the date.
    int64_t ComeTooEarly() const;
    void Keep() const;

    const std::string key;
    int64_t since = 0, comeSince = 0;
    std::vector<Look> looks;  // the last ones
};
