// The textures that everything is drawn from: the picture pages made by the build, pages that fill up with
// the letters in use, and those that a battle's pictures share. They follow the window: gone with it, and
// back again when the device has lost them.
//
// Nobody waits for a picture page. Whoever draws from one that is not there has asked for it, and the frame
// is not whole (`IsFrameComplete`); what has arrived goes to the device a slice a frame.
#pragma once
#include <algorithm>
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/background_loading.h"
#include "engine/core/math.h"

struct SDL_Renderer;
struct SDL_Texture;

class Pages {
  public:
    // The list of pictures names each page, in the order of their numbers, with its size in pixels and the
    // group whose pictures are seen together (content/pictures/pages.txt).
    static void RegisterPicturePage(std::string_view file, Vec2 size, std::string_view group);
    // Those of a group, or of the groups below a folder.
    static std::vector<int> PagesOfGroup(std::string_view group);
    static Vec2 Size(int page);  // in pixels
    static const std::string& FileOf(int page);

    // None while a picture page is under way, or when it cannot be had; the log has the reason then. Those
    // that have not been used for the longest time make room for others.
    static SDL_Texture* Texture(int page);
    // It will be drawn soon; now: by the next screen, which opens only when it is there.
    static void Preload(int page, BackgroundLoading::Priority priority = BackgroundLoading::Priority::Soon);
    static void Preload(std::string_view group,
                        BackgroundLoading::Priority priority = BackgroundLoading::Priority::Soon);

    // The same for the first frame: it is read while the window opens.
    static void PreloadForFirstFrame(std::string_view group);

    // Brings what has arrived to the device, as much as one frame bears; all of it while nothing moves yet.
    static void UploadArrived(bool isStill = false);
    // Whether this frame's pictures were all there.
    static bool IsFrameComplete() { return isFrameComplete; }
    // One has come that could not be had before: frames without it passed for complete.
    static inline bool hasLateOne = false;
    // Whether the next frames bring what is missing: it has arrived, and is on its way to the device.
    static bool IsUploading() { return isUploading; }
    static void NoteMissingPicture(bool hasArrived = false) {
        isFrameComplete = false;
        isUploading |= hasArrived;
    }
    // Whether the picture or letter that is drawn next may go to the device in this frame, with so many
    // bytes. Once one has to wait, so have all after it: they find their places in the order of drawing,
    // however fast the machine is. What is too large for any frame has one for itself.
    static bool CanPlaceNext(int64_t bytes = 0) {
        isFull |= !HasFrameTime() || std::max<int64_t>(allowance, 0) < std::min(bytes, kMostBytesPerFrame);
        return !isFull;
    }
    // What takes long and can be left to the next frame, such as drawing letters, is done while the frame has
    // time for it, and counts as long as a TimedWork lives. What nobody waits for leaves half of it to the
    // others.
    static bool HasFrameTime(BackgroundLoading::Priority priority = BackgroundLoading::Priority::Now);
    struct TimedWork {
        TimedWork();
        ~TimedWork();
        const uint64_t began;
    };
    // Whether all that was expected is there. A play without a window never waits for it, so that it plays
    // alike on every machine.
    static bool IsAllLoaded();
    // The same for what is needed now.
    static bool LoadUrgent();
    // The same for one page, which is asked for if need be. One that cannot be had is not waited for.
    static bool IsLoaded(int page);
    // Stands still until all that was asked for is on the device: for the pictures of a play, and for
    // measuring.
    static void WaitForAll();

    // A plain white spot of the page, from which surfaces without a picture are drawn; false when it has
    // none.
    static bool FindWhiteSpot(int page, Vec2& spot);
    static void SetWhiteSpot(int page, Vec2 spot);

    // A new clear page for letters, with a spot in its upper left corner; -1 without a window.
    static int AddLetterPage();
    static constexpr int kLetterPageSize = 1024;
    static constexpr int kSpot = 4;
    static void WritePixels(int page, int x, int y, int w, int h, const uint32_t* pixels);

    // A new page for SharedPages, with a spot like that of letters; -1 when there can be none. Few battles
    // need more than two: further ones are half as high, or as a picture of this height needs them. So are
    // those that nobody needs yet.
    static int AddSharedPage(int height, bool isSpare = false);
    static bool IsShared(int page) { return page >= kFirstShared; }
    static void DropSharedPages();

    // Of the open window; none while there is none.
    static inline SDL_Renderer* renderer = nullptr;
    // Drops all textures. Picture pages return by themselves, letters have to be written anew.
    static void DropTextures();
    // Drops the picture pages that the last frame has not shown.
    static void DropUnusedPictures();
    // Drops the letter pages only.
    static void DropLetterPages();
    static inline int generation = 0;  // counts what was forgotten

  private:
    // Letter pages are numbered after all picture pages, shared ones after those.
    static constexpr int kFirstLetterPage = 100000, kFirstShared = 200000;
    static constexpr int64_t kMostBytesPerFrame = 14 << 18;  // the rest of 4 MB is for letters
    static constexpr int kSharedSize = 2048;
    static constexpr int kCoarseSharedSize = 1280;  // for pictures that come in half of their size
    static inline int sharedSize = kSharedSize;     // of the next one
    static inline int64_t allowance = kMostBytesPerFrame;
    static inline double workLeft = 1;  // seconds
    static inline bool isFrameComplete = true, isUploading = false, isFull = false;
};
