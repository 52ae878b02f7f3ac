/*
 * Reports of three levels meet in Write, which hands each to the listener, drops information
 * outside of tests, keeps the rest in the history and prints it to standard error. Failures that
 * repeat are counted first, so that few of them get as far as Write. Text in `builder` goes to its
 * own file instead, and Write hears of it only when that file cannot be opened.
 */
#include "engine/core/log.h"

#include <cstdio>
#include <unordered_map>

#include "engine/core/log_history.h"

std::deque<LogHistory::Line>& LogHistory::Lines() {
    static auto& lines = *new std::deque<Line>;  // whatever ends with the program may still write
    return lines;
}

void Log::Write(Level level, std::string_view content) {
    // Indexed by the number of the level, so its order must follow the enum.
    static constexpr const char* kPrefix[] = {"", "Warning: ", "Error: "};
    if (listener) listener(level, content);
    if (level == Level::Info && !IsTest) return;
    auto& history = LogHistory::Lines();
    if (history.size() == LogHistory::kLength) history.pop_front();
    history.push_back({level, std::string(content)});
    // fmt::print would throw where this is written to a disk that is full.
    const std::string line = fmt::format("[{}] {}{}\n", step, kPrefix[static_cast<int>(level)], content);
    std::fwrite(line.data(), 1, line.size(), stderr);
}

void Log::Info(std::string_view content) { Write(Level::Info, content); }
void Log::Warning(std::string_view content) { Write(Level::Warning, content); }
void Log::Error(std::string_view content) { Write(Level::Error, content); }
void Log::Exception(const std::exception& e) { Write(Level::Error, e.what()); }

void Log::RepeatedException(std::string_view place, const std::exception& e) {
    static std::unordered_map<std::string, int> seen;
    std::string line = std::string(place) + ": " + e.what();
    const int times = ++seen[line];
    // Finds the first power of ten that is not below the count: the 7th time gives 10 and stays
    // silent, the 10th gives 10 and is told.
    int told = 1;
    while (told < times) told *= 10;
    if (times == told) Write(Level::Error, times == 1 ? line : fmt::format("{} ({} times)", line, times));
}

void Log::FlushToLogFile() {
    if (builder.empty()) return;
    if (FILE* file = std::fopen(dataPath.c_str(), "ab")) {
        std::fwrite(builder.data(), 1, builder.size(), file);
        std::fclose(file);
    } else {
        Error("[Log] cannot open " + dataPath);
    }
    builder.clear();
}
