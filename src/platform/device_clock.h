// What the device's clocks say. Tests and plays put their own in their place.
#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;  // UTC

// "2027-10-25"; none when there is no such day.
std::optional<std::chrono::sys_days> ReadDay(std::string_view text);

// A moment on the clock that nobody can turn. It begins anew with each run of the machine, so between two
// starts of the game it only tells something when both were in the same run.
struct SteadyTime {
    std::string run;  // its name; empty where nobody knows it, as on a page
    std::chrono::milliseconds time{};

    std::optional<std::chrono::milliseconds> Since(const SteadyTime& earlier) const {
        return run.empty() || run != earlier.run ? std::nullopt : std::optional(time - earlier.time);
    }
};

struct DeviceClock {
    // The date and time as the player has set them, but for what is known to be wrong.
    static DateTime Now() { return MachineTime() + skipped + setWrongBy - ahead; }
    // Seconds since some moment. It goes on while the phone sleeps, and no one can turn it.
    static double Elapsed();
    static SteadyTime SteadyNow();
    // How far the player's own time is ahead of UTC.
    static std::chrono::seconds UtcOffset();

    // The machine's own time, without the distances below.
    static DateTime MachineTime();
    static inline std::chrono::milliseconds skipped{};     // time that a play has let go by at once
    static inline std::chrono::milliseconds setWrongBy{};  // by how much the player has set his clock wrong
    // By how much the machine was ahead when the network told the date in an earlier run of the game. A clock
    // that is wrong stays so: without a network it is right when that is taken off.
    static inline std::chrono::milliseconds ahead{};

    static inline std::function<DateTime()> utcNow;
    static inline std::function<double()> elapsed;
    static inline std::function<int()> utcOffset;
    static inline std::string run;  // in place of the machine's, where the clocks are not its own
    // From now on time passes only with the frames of the game.
    static void UseFrameClock(DateTime start);
    static void UseMachineClocks() { utcNow = nullptr, elapsed = nullptr, utcOffset = nullptr; }
    // Plays and tests begin on this Monday morning, so that offers and events are always the same.
    static constexpr DateTime kRehearsalStart =
        std::chrono::sys_days{std::chrono::year(2025) / 6 / 2} + std::chrono::hours(10);
};
