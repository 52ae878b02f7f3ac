// "memory" in a play: remembers how much the process holds. "memory 1.1": now it is at most so many times as
// much.
#include <fmt/format.h>
#include <malloc.h>
#include <unistd.h>

#include <fstream>

#include "engine/core/strings.h"
#include "engine/play/play.h"

namespace {

struct Memory {
    double heap = 0, resident = 0;  // megabytes
};

Memory Held() {
    constexpr double kMega = 1024 * 1024;
    malloc_trim(0);  // what is free only in name does not count
    int64_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    const struct mallinfo2 heap = mallinfo2();
    Memory held;
    held.heap = static_cast<double>(heap.uordblks + heap.hblkhd) / kMega;
    held.resident = static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / kMega;
    return held;
}

}  // namespace

PLAY_STEP(memory) {
    const Memory now = Held();
    const std::string text = fmt::format("{:.1f} MB in use, {:.1f} MB resident", now.heap, now.resident);
    std::puts(text.c_str());
    static Memory first;
    if (words.empty()) {
        first = now;
        return "";
    }
    double most = 0;
    if (!ParseNumber(words[0], most)) return "needs nothing, or how many times as much may be held";
    return now.heap <= most * first.heap && now.resident <= most * first.resident ? "" : text;
}
