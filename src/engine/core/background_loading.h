// What is too large to be read while somebody looks at the screen: pages of pictures, sounds, fonts. Whoever
// needs such a file asks for it and goes on; it arrives, unpacked, at the beginning of a later frame. The
// game's own thread reads none of them.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

class BackgroundLoading {
  public:
    enum class Kind { Bytes, Picture, Sound };
    struct LoadedFile {
        std::vector<unsigned char> bytes;  // of a picture its pixels, RGBA; of a sound its samples, 16 bits
        int w = 0, h = 0;                  // of a picture; a coarse screen may get half of it
        bool isStereo = false;             // of a sound; else each sample is for both sides
    };
    // Who waits for it goes first. What may be needed later comes when nobody waits.
    enum class Priority { Later, Soon, Now };
    // None when the file cannot be had; the log has the reason.
    using Receiver = std::function<void(std::shared_ptr<const LoadedFile>)>;

    // Asked for once more while it is under way, a file comes once, as soon as the most urgent of those who
    // asked needs it, and all of them are told.
    static void Load(const std::string& path, Kind kind, Priority priority, Receiver receiver);
    // Tells the receivers of what has come. The frame calls it, on the game's thread.
    static void DeliverLoaded();
    // How many files are under way that are needed as much, or more.
    static int CountLoading(Priority least = Priority::Later);
    // Stands still until all have come and were given out: for scripted plays, whose pictures have to be
    // whole.
    static void WaitForAll();
    // Nothing comes any more; what was under way is dropped.
    static void Close();
};
