#include <SDL_image.h>

#include <atomic>

#include "engine/canvas/touch_delay.h"
#include "engine/core/app.h"
#include "engine/core/log.h"
#include "engine/draw/capture.h"
#include "engine/draw/draw.h"
#include "engine/draw/frame_hold.h"
#include "engine/draw/letter_pictures.h"
#include "engine/draw/pages.h"
#include "engine/draw/screen_cover.h"
#include "engine/draw/shared_pages.h"
#include "engine/draw/text.h"
#include "engine/draw/wait_sign.h"

// What the graphics driver keeps until the end is not ours to free.
#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/lsan_interface.h>
struct Unchecked {
    Unchecked() { __lsan_disable(); }
    ~Unchecked() { __lsan_enable(); }
};
#else
struct Unchecked {
    Unchecked() {}
};
#endif

static Vec2 size{1280, 720};
static float margins[4];
static SDL_Window* window;
static bool isHiddenWindow;
static Painter painter, shown;
static bool isShown;  // `shown` is what the window holds
static int drawCalls;
static float sharpness = 1;
// What the window shows is drawn on it first where the device is slow, on fewer pixels, and where only little
// things move: then the next frame draws anew just the places where they are.
static SDL_Texture* picture;
static bool isPictureShown;  // it holds `shown`
static int calm;             // grows with each frame that changes little, and falls with the others
static constexpr int kCalm = 10, kMostCalm = 180;
static bool isStill;
static bool isWhole, isUploading;  // what is seen of this frame: all of it is there; the rest has arrived
static constexpr uint64_t kLongestHold = 500, kLongestOpening = 10000, kForever = ~0ull;  // ms
static constexpr uint64_t kOpening = 1000;  // so long a screen is new, in ms
static constexpr uint64_t kSeen = 400;      // after that he has seen it, once all of it has been shown
static uint64_t openedAt;
static uint64_t calledAt;               // the same screen, by the touch that has changed it
static uint64_t wholeAt;                // the last picture that lacked nothing
static int shownIn = -1;                // the generation of the pages
static constexpr int kFewestHeld = 12;  // on a busy machine a frame may take long
static uint64_t missesSince;            // the first frame of this stretch that lacks a picture; 0: none does
static int missingFrames;               // so many has it by now
static constexpr uint64_t kUnnoticedWait = 500;  // a wait so short needs no sign
static uint64_t waitsSince;                      // 0: the player waits for nothing
// Set by the events of the system, which may come from another thread.
static std::atomic<bool> isContextLost, isResized, isUncovered;

static void DropPicture() {
    if (picture) SDL_DestroyTexture(picture);
    picture = nullptr;
    isPictureShown = false;
}

// Large programs are the first that the system ends, above all in the background.
static const Action kForgetIdle{nullptr, "pictures", [] {
                                    DropPicture();
                                    Pages::DropUnusedPictures();
                                    SharedPages::DropPreloaded();
                                }};
static const Action kForgetAll{nullptr, "pictures", [] {
                                   DropPicture();
                                   Pages::DropTextures();
                                   SharedPages::DropPreloaded();
                                   isShown = false;
                               }};
static const Callback<bool> kWaitAnew{nullptr, "waits", [](bool) { missesSince = waitsSince = 0; }};

static int SDLCALL WatchEvent(void*, SDL_Event* event) {
    if (event->type == SDL_RENDER_DEVICE_RESET || event->type == SDL_RENDER_TARGETS_RESET)
        isContextLost = true;
    if (event->type == SDL_WINDOWEVENT) {
        if (event->window.event == SDL_WINDOWEVENT_SIZE_CHANGED) isResized = true;
        isUncovered = true;
    }
    return 0;
}

Vec2 Screen::Size() { return size; }

Rect Screen::SafeArea() {
    return {margins[0], margins[1], size.x - margins[0] - margins[2], size.y - margins[1] - margins[3]};
}

void Screen::SetSize(Vec2 value) {
    if (value.x < 1 || value.y < 1 || value == size) return;
    size = value;
    if (!window || !isHiddenWindow) return;
    // A hidden one keeps the size that it was made with.
    Close();
    Open(size, true);
}

void Screen::SetMargins(float left, float top, float right, float bottom) {
    float values[] = {left, top, right, bottom};
    std::copy(values, values + 4, margins);
}

// Answers with what the system refuses, or with nothing.
static const char* OpenWindow(const std::string& name, Vec2 wanted) {
    // Nobody draws in depth, and it would take as much memory as one more picture of the whole screen.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    Uint32 flags = isHiddenWindow ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    window = SDL_CreateWindow(name.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              static_cast<int>(wanted.x), static_cast<int>(wanted.y), flags);
    if (!window) return "no window could be opened";
    Uint32 wish = SDL_RENDERER_ACCELERATED;
    if (!isHiddenWindow) wish |= SDL_RENDERER_PRESENTVSYNC;
    Pages::renderer = SDL_CreateRenderer(window, -1, wish);
    if (!Pages::renderer) return "the window cannot be drawn into";
    // Half of the reference screen. Only now: a renderer may make the window anew, which forgets its limits.
    if (!isHiddenWindow) SDL_SetWindowMinimumSize(window, 640, 360);
    SDL_SetRenderDrawBlendMode(Pages::renderer, SDL_BLENDMODE_BLEND);  // for what is drawn without a picture
    return nullptr;
}

static void CloseWindow() {
    Pages::DropTextures();
    DropPicture();
    if (Pages::renderer) SDL_DestroyRenderer(Pages::renderer);
    Pages::renderer = nullptr;
    SDL_DestroyWindow(window);
    window = nullptr;
    isShown = false;
}

bool Screen::Open(Vec2 wanted, bool isHidden) {
    if (window) return true;
    Unchecked driver;
    if (isHidden) {
        // The software renderer would be slow and jagged.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    }
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    auto fail = [](const char* what) {
        Log::Error(std::string(what) + ": " + SDL_GetError());
        Close();
        return false;
    };
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return fail("no display was found");
    // Without a display SDL falls back on a picture in memory, before which nobody can sit.
    if (!isHidden && !SDL_GetHint(SDL_HINT_VIDEODRIVER) &&
        SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
        SDL_SetError("neither X11 nor Wayland answers");
        return fail("no display was found");
    }
    isHiddenWindow = isHidden;
    if (const char* fault = OpenWindow("", wanted)) return fail(fault);
    SDL_AddEventWatch(WatchEvent, nullptr);
    App::lowMemory += kForgetIdle;
    App::hidden += kForgetAll;
    App::backgroundChanged += kWaitAnew;
    missesSince = 0;
    if (isHidden)
        size = wanted;
    else
        isResized = true;
    return true;
}

// These pixels, as SDL wants to have them.
using PixelSurface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;
static PixelSurface WrapPixels(const void* pixels, int w, int h) {
    return {SDL_CreateRGBSurfaceWithFormatFrom(const_cast<void*>(pixels), w, h, 32, w * 4,
                                               SDL_PIXELFORMAT_RGBA32),
            SDL_FreeSurface};
}

void Screen::SetName(const std::string& name, const Sprite& icon) {
    if (!window) return;
    SDL_SetWindowTitle(window, name.c_str());
    if (isHiddenWindow) return;
    auto take = [](std::shared_ptr<const BackgroundLoading::LoadedFile> page) {
        if (!window || !page) return;
        const auto icon = WrapPixels(page->bytes.data(), page->w, page->h);
        SDL_SetWindowIcon(window, icon.get());
    };
    BackgroundLoading::Load(Pages::FileOf(icon.page), BackgroundLoading::Kind::Picture,
                            BackgroundLoading::Priority::Later, take);
}

static void UpdateWaitSign(bool waits, uint64_t now) {
    static bool hadWayBack = false;
    waitsSince = !waits ? 0 : waitsSince ? waitsSince : now;
    const bool isLong = waits && now - waitsSince >= kUnnoticedWait;
    const bool hasChanged = std::exchange(hadWayBack, WaitSign::hasWayBack) != WaitSign::hasWayBack;
    if (isLong != WaitSign::isShown || (isLong && hasChanged)) WaitSign::Show(isLong);
}

void Screen::Close() {
    if (!window) return;
    Unchecked driver;
    UpdateWaitSign(false, 0);
    SDL_DelEventWatch(WatchEvent, nullptr);
    App::lowMemory -= kForgetIdle;
    App::hidden -= kForgetAll;
    App::backgroundChanged -= kWaitAnew;
    CloseWindow();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Screen::IsOpen() { return window != nullptr; }
int Screen::DrawCalls() { return drawCalls; }
bool Screen::IsStill() { return isStill; }

// The device has lost all that it held. So has what draws, which cannot tell: it comes anew, with its window.
static void ReopenLostWindow() {
    if (!window || !isContextLost.exchange(false)) return;
    Unchecked driver;
    const std::string name = SDL_GetWindowTitle(window);
    int w = 0, h = 0;
    SDL_GetWindowSize(window, &w, &h);
    CloseWindow();
    const char* fault = OpenWindow(name, {static_cast<float>(w), static_cast<float>(h)});
    isResized = true;
    if (!fault) return;
    Log::Error(std::string(fault) + ": " + SDL_GetError());
    Screen::Close();
    App::Quit();
}

// Takes over what the system told since the last frame.
static void ApplyWindowChanges() {
    if (isUncovered.exchange(false)) isShown = false;
    if (!isResized.exchange(false) || isHiddenWindow) return;
    int w = 0, h = 0;
    SDL_GetRendererOutputSize(Pages::renderer, &w, &h);
    Screen::SetSize({static_cast<float>(w), static_cast<float>(h)});
}

static uint64_t LongestHold() {
    const bool isNew = shownIn != Pages::generation || missesSince <= openedAt + kOpening;
    // What has been missing before is not waited for again.
    if (isNew && FrameHold::isPatient && missesSince >= openedAt) return kForever;
    // A battle goes on without a figure that is late.
    return isNew || !SharedPages::IsOpen() ? kLongestOpening : kLongestHold;
}

static void Compose() {
    ApplyWindowChanges();
    Pages::UploadArrived(shownIn < 0);
    SharedPages::Restart();
    LetterPicture::MakeRoom();
    painter.Clear();
    DrawScene(painter);
    painter.AskForPages();
    isWhole = Pages::IsFrameComplete();
    isUploading = Pages::IsUploading();
    ScreenCover::AskForHidden();
    SharedPages::PlaceArrived();
}

void Screen::SetSharpness(float part) {
    sharpness = part;
    isShown = false;
}

// None for a sharp one in which much moves.
static SDL_Texture* PictureToDrawOn() {
    int w = static_cast<int>(size.x * sharpness), h = static_cast<int>(size.y * sharpness);
    int oldW = 0, oldH = 0;
    if (picture) SDL_QueryTexture(picture, nullptr, nullptr, &oldW, &oldH);
    const bool isNeeded = sharpness < 1 || calm >= (picture ? 1 : kCalm);
    if (!isNeeded || w != oldW || h != oldH) DropPicture();
    if (!isNeeded || picture) return picture;
    calm = kMostCalm;
    picture = SDL_CreateTexture(Pages::renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, w, h);
    SDL_SetTextureBlendMode(picture, SDL_BLENDMODE_NONE);
    return picture;
}

// All of it; or the places that have changed, when the last picture was drawn on one that is still there.
static void Render(const std::optional<std::vector<Rect>>& changes = {}) {
    Unchecked driver;
    Letters::Upload();
    SDL_Renderer* renderer = Pages::renderer;
    SDL_Texture* target = PictureToDrawOn();
    if (target) {
        SDL_SetRenderTarget(renderer, target);
        SDL_RenderSetScale(renderer, sharpness, sharpness);
    }
    auto byte = [](float part) { return static_cast<Uint8>(Clamp01(part) * 255 + 0.5f); };
    const Color& color = painter.background;
    SDL_SetRenderDrawColor(renderer, byte(color.r), byte(color.g), byte(color.b), 255);
    drawCalls = 0;
    if (target && isPictureShown && changes && !changes->empty()) {
        for (const Rect& place : *changes) {
            const SDL_FRect rect{place.x, place.y, place.w, place.h};
            SDL_RenderFillRectF(renderer, &rect);
            painter.BeginClip(place);
            drawCalls += painter.Submit(*renderer);
            painter.EndClip();
        }
    } else {
        SDL_RenderClear(renderer);
        // WebKit may take away the program that all pictures are drawn with, when it throws away one of the
        // page's own, and sets it again only after another one. So each frame begins with a point of the
        // background.
        SDL_RenderDrawPoint(renderer, 0, 0);
        drawCalls = painter.Submit(*renderer);
    }
    if (target) {
        SDL_SetRenderTarget(renderer, nullptr);
        SDL_RenderCopy(renderer, target, nullptr, nullptr);
    }
    isPictureShown = target != nullptr;
}

void Screen::Draw() {
    if (App::IsInBackground()) return;
    ReopenLostWindow();
    if (!window) return;
    const uint64_t now = SDL_GetTicks64();
    const bool awaitsNext = std::exchange(WaitSign::isAsked, false);
    if (std::exchange(FrameHold::isAsked, false)) {
        openedAt = calledAt = now;
        isStill = false;
        return;
    }
    Compose();
    if (std::exchange(Pages::hasLateOne, false)) isShown = false;
    // A screen on which nothing moves is not drawn again: that spares the battery. What still comes behind a
    // loading screen needs its frames.
    const std::optional<std::vector<Rect>> changes =
        isShown ? painter.LittleChanges(shown) : std::optional<std::vector<Rect>>();
    isStill = changes && changes->empty() && Pages::IsFrameComplete();
    // Until the pictures have come the last frame stays: for a moment while one plays, and before a new
    // screen, or when all were let go, for as long as they need.
    missingFrames = isWhole ? 0 : missingFrames + 1;
    if (isWhole) {
        missesSince = 0;
        wholeAt = now;
    } else if (!missesSince) {
        missesSince = now;
        // What his touch has changed is a new screen, too. A battle goes on meanwhile.
        const double sinceClick = TouchDelay::SecondsSinceClick() * 1000;
        if (!SharedPages::IsOpen() && sinceClick < kOpening)
            openedAt = now, calledAt = now - static_cast<uint64_t>(sinceClick);
    }
    const bool isHeld =
        missesSince && (isUploading || now - missesSince < LongestHold() || missingFrames <= kFewestHeld);
    const bool isOpening = missesSince && LongestHold() > kLongestHold;
    UpdateWaitSign(awaitsNext || isOpening, now);
    // A question that he can read takes his answer, however late the map behind it is.
    const bool isSeen = shownIn == Pages::generation && wholeAt >= calledAt + kSeen;
    WaitSign::takesTouches = isHeld && isOpening && WaitSign::isShown && !isSeen;
    if (isStill || isHeld) {
        isStill = !isHeld;
        return;
    }
    calm = std::clamp(calm + (changes ? 1 : -1), 0, kMostCalm);
    Render(changes);
    Unchecked driver;
    SDL_RenderPresent(Pages::renderer);
    std::swap(painter, shown);
    isShown = isWhole;
    ScreenCover::isSeen = ScreenCover::picture && ScreenCover::picture->IsActive();
    shownIn = Pages::generation;
}

std::string ScreenCapture::Read(Bitmap& picture) {
    ReopenLostWindow();
    if (!window && !Screen::Open(size, true)) return "there is no screen";
    // Of a window it is what the player sees.
    if (!isHiddenWindow && shownIn >= 0)
        std::swap(painter, shown);
    else
        for (Compose(); !Pages::IsFrameComplete(); Compose()) Pages::WaitForAll();
    Render();
    isShown = false;  // the window has lost its picture
    Unchecked driver;
    picture = Bitmap(static_cast<int>(size.x), static_cast<int>(size.y));
    if (SDL_RenderReadPixels(Pages::renderer, nullptr, SDL_PIXELFORMAT_RGBA32, picture.pixels.data(),
                             picture.width * 4) != 0)
        return SDL_GetError();
    for (Bitmap::Pixel& pixel : picture.pixels) pixel.a = 255;
    return "";
}

std::string ScreenCapture::Write(const Bitmap& picture, const std::string& pngFile) {
    Unchecked driver;
    const auto surface = WrapPixels(picture.pixels.data(), picture.width, picture.height);
    return surface && IMG_SavePNG(surface.get(), pngFile.c_str()) == 0 ? "" : SDL_GetError();
}

bool Screen::SavePicture(const std::string& path) {
    Bitmap picture;
    std::string fault = ScreenCapture::Read(picture);
    if (fault.empty()) fault = ScreenCapture::Write(picture, path);
    if (!fault.empty()) Log::Error(path + ": the picture was not written: " + fault);
    return fault.empty();
}
