// What time brings of something that fills up, also while nobody tells the time: energy, the visits to the
// cave. It belongs to the game, so another of the player's devices goes on from there.
//
// As much comes as the device's clock has gone on since the last look. One that has gone back by some hours
// counts from the first look, without what has come since; one that has gone back further was wrong before,
// and everything has come. When the network tells the date, no more comes than time has passed since it last
// did: what came too early is waited for. Until then 30 days' worth comes at most, and nothing to whoever has
// already had more than two fillings too early. What has come before the network tells any date is his.
#pragma once
#include "engine/core/type.h"

class Refill {
  public:
    static void Describe(Type<Refill>& t);
    bool HasBegun() const { return !looks.empty(); }
    // So many seconds ago. Of a game from before also when the network had last told the date, and what has
    // come since then.
    void Begin(int64_t interval, int64_t ago = 0, int64_t lastTold = 0, int64_t comeSince = 0);

    // What has come since the last time, `full` at most, one with each `interval` of seconds; one of a day
    // ends at midnight. Of that `room` is kept.
    struct Refilled {
        int count;
        int64_t wait;  // seconds until the next one; below 0 while the network has to tell the date first
    };
    Refilled TakeRefilled(int64_t interval, int full, int room);
    bool operator==(const Refill&) const = default;

    // When the network has last told the date, and what has come since then, with what had come too early.
    int64_t LastToldDate() const { return told.date; }
    int64_t RefilledSinceToldDate() const { return come - told.come; }

  private:
    struct ClockReading {
        int64_t date = 0, come = 0;  // what had come by then, but for what came too early
        static void Describe(Type<ClockReading>& t);
        bool operator==(const ClockReading&) const = default;
    };
    struct Clocks;
    // Seconds, below 0 for what came too early.
    int64_t Passed(int64_t now, bool isTold, int64_t interval, int64_t filling);
    void Note(const ClockReading& look);

    int64_t come = 0;                 // in all
    std::vector<ClockReading> looks;  // the first and the last ones by the devices' clocks, in their order
    ClockReading told;                // the last one by the network's date
    int64_t early = 0;                // what had come too early then, and is waited for
};
