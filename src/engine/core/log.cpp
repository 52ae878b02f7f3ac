#include "engine/core/log.h"

#include <cstdio>
#include <unordered_set>

#include "engine/core/log_history.h"

std::deque<LogHistory::Line>& LogHistory::Lines() {
    static auto& lines = *new std::deque<Line>;  // whatever ends with the program may still write
    return lines;
}

void Log::Write(Level level, std::string_view content) {
    static constexpr const char* kPrefix[] = {"", "Warning: ", "Error: "};
    if (listener) listener(level, content);
    if (level == Level::Info && !IsTest) return;
    auto& history = LogHistory::Lines();
    if (history.size() == LogHistory::kLength) history.pop_front();
    history.push_back({level, std::string(content)});
    std::fprintf(stderr, "%s%.*s\n", kPrefix[static_cast<int>(level)], static_cast<int>(content.size()),
                 content.data());
}

void Log::Info(std::string_view content) { Write(Level::Info, content); }
void Log::Warning(std::string_view content) { Write(Level::Warning, content); }
void Log::Error(std::string_view content) { Write(Level::Error, content); }
void Log::Exception(const std::exception& e) { Write(Level::Error, e.what()); }

void Log::ExceptionOnce(std::string_view place, const std::exception& e) {
    static std::unordered_set<std::string> seen;
    std::string line = std::string(place) + ": " + e.what();
    if (seen.insert(line).second) Write(Level::Error, line);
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
