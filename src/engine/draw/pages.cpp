#include "engine/draw/pages.h"

#include <SDL.h>

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/worker.h"
#include "engine/draw/frame_start.h"
#include "engine/draw/shared_pages.h"

// In the memory of the device; what one frame needs is there in any case. Pictures in half of their size take
// a quarter, letters as much as ever.
static constexpr size_t kMostBytes = 64 << 20, kMostCoarseBytes = 24 << 20;
// Of each frame for what can wait, in seconds; more of it while nothing moves yet. Where nobody works beside
// the game there is more to do.
static constexpr double kStillWorkTime = 0.02;
static const double kWorkTime = Worker::isBeside ? 0.002 : 0.003;

struct PicturePage {
    std::string file, group;
    Vec2 size;
    Vec2 spot;
    SDL_Texture* texture = nullptr;
    uint64_t lastUsed = 0;
    bool isAsked = false, isUrgent = false, isBroken = false;
    bool isAwaited = false;              // by the next screen, which has not drawn it yet
    uint64_t askAgainAt = 0, pause = 0;  // for a broken one, in ms
    std::shared_ptr<const BackgroundLoading::LoadedFile> arrived;  // until all of it is on the device
    int rowsSent = 0;
};
static std::vector<PicturePage> pictures;
static std::vector<int> arriving;  // pages of which a part is on the device, or none yet
static std::vector<SDL_Texture*> letterPages, sharedPages;
static size_t usedBytes;
static uint64_t frame;
static bool isCoarse = false;  // the last picture came in half of its size

static PicturePage& PageOf(int page) { return pictures[static_cast<size_t>(page)]; }

void Pages::RegisterPicturePage(std::string_view file, Vec2 size, std::string_view group) {
    PicturePage& page = pictures.emplace_back();
    page.file = Content::built + "/" + std::string(file);
    page.size = size;
    page.group = group;
}
std::vector<int> Pages::PagesOfGroup(std::string_view group) {
    std::vector<int> found;
    for (size_t i = 0; i < pictures.size(); ++i) {
        const std::string& name = pictures[i].group;
        if (name.starts_with(group) && (name.size() == group.size() || name[group.size()] == '/'))
            found.push_back(static_cast<int>(i));
    }
    return found;
}
Vec2 Pages::Size(int page) {
    if (page < kFirstLetterPage) return page < 0 ? Vec2{1, 1} : PageOf(page).size;
    int w = 0, h = 0;
    SDL_QueryTexture(Texture(page), nullptr, nullptr, &w, &h);
    return {static_cast<float>(w), static_cast<float>(h)};
}
const std::string& Pages::FileOf(int page) { return PageOf(page).file; }

// Takes a texture back, with its bytes.
static void Free(SDL_Texture*& texture) {
    int w = 0, h = 0;
    if (!texture) return;
    SDL_QueryTexture(texture, nullptr, nullptr, &w, &h);
    usedBytes -= static_cast<size_t>(w) * static_cast<size_t>(h) * 4;
    SDL_DestroyTexture(texture);
    texture = nullptr;
}

static void Drop(PicturePage& page) {
    Free(page.texture);
    page.isAsked = page.isUrgent = page.isAwaited = false;
    page.arrived = nullptr;
}

// All of it is on the device.
static bool IsThere(const PicturePage& page) { return page.texture && !page.arrived; }
static bool IsIdle(const PicturePage& page) { return IsThere(page) && page.lastUsed + 1 < frame; }

// What the next screen awaits makes room only for what is drawn already.
static SDL_Texture* NewPage(Vec2 size, bool isDrawn = true) {
    const size_t bytes = static_cast<size_t>(size.x) * static_cast<size_t>(size.y) * 4;
    auto rank = [](const PicturePage& page) { return std::pair(page.isAwaited, page.lastUsed); };
    while (usedBytes + bytes > (isCoarse ? kMostCoarseBytes : kMostBytes)) {
        PicturePage* oldest = nullptr;
        for (PicturePage& page : pictures)
            if (IsIdle(page) && (isDrawn || !page.isAwaited) && (!oldest || rank(page) < rank(*oldest)))
                oldest = &page;
        if (!oldest) break;
        Drop(*oldest);
    }
    SDL_Texture* texture =
        SDL_CreateTexture(Pages::renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                          static_cast<int>(size.x), static_cast<int>(size.y));
    if (!texture) return Log::Error(std::string("no room for another page: ") + SDL_GetError()), nullptr;
    usedBytes += bytes;
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

// ---- picture pages ----

// It cannot be had now, and may be in a while; nobody waits for it.
static void LetRest(PicturePage& page) {
    page.isBroken = true;
    page.isAsked = false;
    page.arrived = nullptr;
    page.pause = std::clamp<uint64_t>(2 * page.pause, 1000, 60000);
    page.askAgainAt = SDL_GetTicks64() + page.pause;
}

static void Ask(int number, bool isUrgent) {
    PicturePage& page = PageOf(number);
    if (page.isBroken ? page.isAsked || SDL_GetTicks64() < page.askAgainAt
                      : page.isAsked && page.isUrgent >= isUrgent)
        return;
    page.isAsked = true;
    page.isUrgent = isUrgent;
    auto take = [number](std::shared_ptr<const BackgroundLoading::LoadedFile> loaded) {
        PicturePage& page = PageOf(number);
        if (!page.isAsked || page.texture || page.arrived) return;  // forgotten, or asked for twice
        if (!loaded) return LetRest(page);
        page.isBroken = false;
        page.arrived = std::move(loaded);
        page.rowsSent = 0;
        isCoarse = static_cast<float>(page.arrived->w) < page.size.x;
        arriving.push_back(number);
    };
    BackgroundLoading::Load(page.file, BackgroundLoading::Kind::Picture,
                            page.isBroken ? BackgroundLoading::Priority::Later
                            : isUrgent    ? BackgroundLoading::Priority::Now
                                          : BackgroundLoading::Priority::Soon,
                            take);
}

static void KeepForNextScreen(PicturePage& page) {
    static uint64_t since = 0;
    if (std::exchange(since, frame) != frame)  // another screen will be the next one
        for (PicturePage& other : pictures) other.isAwaited = false;
    page.isAwaited = true;
}

void Pages::Preload(int page, BackgroundLoading::Priority priority) {
    if (!renderer || page < 0 || page >= kFirstLetterPage) return;
    PageOf(page).lastUsed = frame;
    if (priority == BackgroundLoading::Priority::Now) KeepForNextScreen(PageOf(page));
    Ask(page, priority == BackgroundLoading::Priority::Now);
}

void Pages::Preload(std::string_view group, BackgroundLoading::Priority priority) {
    for (int page : PagesOfGroup(group)) Preload(page, priority);
}

void Pages::PreloadForFirstFrame(std::string_view group) {
    for (int page : PagesOfGroup(group)) Ask(page, true);
}

SDL_Texture* Pages::Texture(int number) {
    if (number < 0 || !renderer) return nullptr;
    if (number >= kFirstLetterPage) {
        const auto& made = IsShared(number) ? sharedPages : letterPages;
        auto place = static_cast<size_t>(number - (IsShared(number) ? kFirstShared : kFirstLetterPage));
        return place < made.size() ? made[place] : nullptr;
    }
    PicturePage& page = PageOf(number);
    page.lastUsed = frame;
    page.isAwaited = false;
    if (IsThere(page)) return page.texture;
    Ask(number, true);
    if (!page.isBroken) NoteMissingPicture(page.arrived != nullptr);
    return nullptr;
}

// The next rows of a page, as many as the rest of the frame bears.
static int64_t UploadPart(PicturePage& page, int64_t most) {
    const int64_t row = page.arrived->w * 4;
    if (!page.texture)
        page.texture = NewPage({static_cast<float>(page.arrived->w), static_cast<float>(page.arrived->h)},
                               page.isUrgent && !page.isAwaited);
    if (!page.texture) return LetRest(page), 0;
    const int rows = static_cast<int>(std::clamp<int64_t>(most / row, 1, page.arrived->h - page.rowsSent));
    const SDL_Rect place{0, page.rowsSent, page.arrived->w, rows};
    SDL_UpdateTexture(page.texture, &place, &page.arrived->bytes[static_cast<size_t>(page.rowsSent * row)],
                      static_cast<int>(row));
    page.rowsSent += rows;
    if (page.rowsSent == page.arrived->h) {
        page.arrived = nullptr;
        Pages::hasLateOne |= std::exchange(page.pause, 0) > 0;
    }
    return rows * row;
}

static double SecondsSince(uint64_t began) {
    return static_cast<double>(SDL_GetPerformanceCounter() - began) /
           static_cast<double>(SDL_GetPerformanceFrequency());
}

void Pages::UploadArrived(bool isStill) {
    ++frame;
    isFrameComplete = true;
    isUploading = isFull = false;
    allowance = isStill ? std::numeric_limits<int64_t>::max() : kMostBytesPerFrame;
    // A frame that has opened a screen leaves that to the next one, which then takes it in any case.
    static bool isSpared = false;
    static double usual = 0;  // what a frame has done before it is drawn
    const double done = FrameStart::at ? SecondsSince(FrameStart::at) : 0, more = std::max(done - usual, 0.0);
    usual += (done - usual) / 16;
    isSpared = !isStill && !isSpared && more > kWorkTime / 2;
    workLeft = isStill ? kStillWorkTime : isSpared ? 0 : std::max(kWorkTime - more, kWorkTime / 2);
    // What is drawn already goes first.
    std::stable_sort(arriving.begin(), arriving.end(),
                     [](int a, int b) { return PageOf(a).isUrgent > PageOf(b).isUrgent; });
    for (int number : arriving)
        while (allowance > 0 && PageOf(number).arrived) allowance -= UploadPart(PageOf(number), allowance);
    std::erase_if(arriving, [](int number) { return !PageOf(number).arrived; });
}

bool Pages::HasFrameTime(BackgroundLoading::Priority priority) {
    return workLeft > (priority == BackgroundLoading::Priority::Later ? kWorkTime / 2 : 0);
}
Pages::TimedWork::TimedWork() : began(SDL_GetPerformanceCounter()) {}
Pages::TimedWork::~TimedWork() { workLeft -= SecondsSince(began); }

static bool IsUnderWay(BackgroundLoading::Priority least) {
    return BackgroundLoading::CountLoading(least) > 0 || !arriving.empty() || SharedPages::HasUnplaced(least);
}

bool Pages::IsAllLoaded() {
    return !renderer || App::isHeadless || !IsUnderWay(BackgroundLoading::Priority::Soon);
}
bool Pages::LoadUrgent() {
    if (!renderer || App::isHeadless) return true;
    bool hasAll = true;
    for (size_t i = 0; i < pictures.size(); ++i) {
        const PicturePage& page = pictures[i];
        if (!page.isAwaited || page.isBroken || IsThere(page)) continue;
        Ask(static_cast<int>(i), true);  // again, when it was let go meanwhile
        hasAll = false;
    }
    return hasAll;
}

bool Pages::IsLoaded(int number) {
    if (!renderer || number < 0 || number >= kFirstLetterPage) return true;
    PicturePage& page = PageOf(number);
    constexpr uint64_t kMovingIn = 20;  // frames until its screen has drawn it: nothing takes its room before
    page.lastUsed = frame + kMovingIn;
    Ask(number, true);
    return page.isBroken || IsThere(page);
}

void Pages::WaitForAll() {
    const uint64_t drawn = frame;
    while (IsUnderWay(BackgroundLoading::Priority::Later)) {
        BackgroundLoading::WaitForAll();
        UploadArrived();
        frame = drawn;  // what it needs makes no room for the rest of it
        SharedPages::PlaceArrived(true);
    }
}

bool Pages::FindWhiteSpot(int page, Vec2& spot) {
    if (page < 0) return false;
    // So near the corner that it lies in the spot of a letter page and of a wider shared one.
    spot = page >= kFirstLetterPage ? Vec2{1, 1} / (2 * kLetterPageSize) : PageOf(page).spot;
    return spot != Vec2{};
}
void Pages::SetWhiteSpot(int page, Vec2 spot) { PageOf(page).spot = spot; }

// ---- pages that are made here ----

// Answers with the number of the page among `made`, or -1.
static int AddTexture(std::vector<SDL_Texture*>& made, Vec2 size) {
    SDL_Texture* texture = Pages::renderer ? NewPage(size) : nullptr;
    if (!texture) return -1;
    made.push_back(texture);
    const std::vector<uint32_t> white(Pages::kSpot * Pages::kSpot, 0xffffffff);
    const SDL_Rect spot{0, 0, Pages::kSpot, Pages::kSpot};
    SDL_UpdateTexture(texture, &spot, white.data(), Pages::kSpot * 4);
    return static_cast<int>(made.size()) - 1;
}

int Pages::AddLetterPage() {
    const int place = AddTexture(letterPages, {kLetterPageSize, kLetterPageSize});
    return place < 0 ? -1 : kFirstLetterPage + place;
}

void Pages::WritePixels(int page, int x, int y, int w, int h, const uint32_t* pixels) {
    SDL_Rect place{x, y, w, h};
    if (SDL_Texture* texture = Texture(page)) SDL_UpdateTexture(texture, &place, pixels, w * 4);
    allowance -= w * h * 4;
}

int Pages::AddSharedPage(int height, bool isSpare) {
    const bool isWhole = sharedPages.size() < 2 && !isSpare;
    const int h = isWhole ? sharedSize : std::max(sharedSize / 2, height + kSpot);
    const int place = AddTexture(sharedPages, {static_cast<float>(sharedSize), static_cast<float>(h)});
    return place < 0 ? -1 : kFirstShared + place;
}

void Pages::DropSharedPages() {
    for (SDL_Texture*& texture : sharedPages) Free(texture);
    sharedPages.clear();
    sharedSize = isCoarse ? kCoarseSharedSize : kSharedSize;
}

void Pages::DropLetterPages() {
    for (SDL_Texture*& texture : letterPages) Free(texture);
    letterPages.clear();
}

void Pages::DropUnusedPictures() {
    for (PicturePage& page : pictures)
        if (IsIdle(page)) Drop(page);
}

void Pages::DropTextures() {
    for (PicturePage& page : pictures) {
        const bool isAwaited = page.isAwaited;
        Drop(page);
        page.isAwaited = isAwaited;
        page.isBroken = false;
    }
    DropLetterPages();
    DropSharedPages();
    ++generation;
}
