// What the player has to know about the file that keeps his game. The preferences see to it; whoever talks to
// him asks here.
#pragma once
#include <chrono>
#include <string>
#include <string_view>

struct DiskState {
    static inline std::string file;

    // How it was found at the start.
    enum class Found {
        Whole,   // or there was none yet
        Copy,    // broken: a copy has taken its place, and what was done since `copiedAt` is lost
        Broken,  // what could not be read begins anew
        // Nothing is read, and nothing will be written:
        InUse,   // by another game
        Locked,  // it is there
        Later,   // it is for a later version
    };
    static inline Found found = Found::Whole;
    static inline std::chrono::system_clock::time_point copiedAt;
    // What the copy beside the file holds under that key, with its time in `copiedAt`.
    static std::string TextInCopy(std::string_view key);
    static bool IsRead() { return found < Found::InUse; }
    // Keeps a broken file under another name, with the journal that belongs to a database: a new one can take
    // its place.
    static bool MoveAside(const std::string& name);

    // Why nothing can be written at the moment. It is tried again every few seconds.
    enum class Fault { None, DiskFull, NoAccess };
    static inline Fault fault = Fault::None;
};
