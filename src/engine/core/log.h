// What the game reports while it runs: one line each to standard error, tagged with its area where it has
// one. The number in front is the step of game time: a run with the same seed can be stopped there.
#pragma once
#include <cstdint>
#include <exception>
#include <functional>
#include <string>
#include <string_view>

class Log {
  public:
    // Warnings and errors say that something is wrong, and are always written; information only with this.
    static inline bool IsTest = false;

    static void Info(std::string_view content);
    static void Warning(std::string_view content);
    static void Error(std::string_view content);
    static void Exception(const std::exception& e);
    // For a failure that may return every step (an object's update): the 1st, 10th, 100th ... time at its
    // place.
    static void RepeatedException(std::string_view place, const std::exception& e);

    static inline uint64_t step = 0;  // World writes it

    static inline std::string dataPath = "./Log_citadel.txt";
    static inline std::string builder;

    enum class Level { Info, Warning, Error };
    // Sees every line, also those that are not written; tests and plays listen here.
    static inline std::function<void(Level, std::string_view)> listener;

  private:
    static void Write(Level level, std::string_view content);

  public:
    // ---- nobody calls these at present ----
    // Appends text that waits in `builder` to the log file and starts anew.
    static void FlushToLogFile();
};
