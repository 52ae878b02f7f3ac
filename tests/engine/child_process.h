// A second process of the same program, for what changes the whole process or is killed at any moment.
#pragma once
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

// Whether the program's other threads wait for work, as readers and writers do between two tests.
inline bool DoOtherThreadsRest() {
    const std::string self = std::to_string(getpid());
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        std::string stat;
        std::getline(std::ifstream(thread.path() / "stat"), stat);
        const size_t state = stat.rfind(')') + 2;  // a name may hold anything
        if (thread.path().filename() != self && state < stat.size() && stat[state] != 'S') return false;
    }
    return true;
}

// As fork(). Of all threads only this one goes on in the child: what another one has locked just then, be it
// the memory, would stay so for ever.
inline pid_t ForkWhenOthersRest() {
    constexpr int kMostWaits = 10'000;
    for (int waits = 0; !DoOtherThreadsRest() && waits < kMostWaits; ++waits) usleep(1000);
    return fork();
}
