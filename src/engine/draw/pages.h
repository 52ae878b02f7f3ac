// The textures that everything is drawn from: the picture pages made by the build, pages that fill up with
// the letters in use, and those that a battle's pictures share. They follow the window: gone with it, and
// loaded again when the device has lost them.
#pragma once
#include <cstdint>
#include <memory>

#include "engine/core/math.h"

struct SDL_Rect;
struct SDL_Renderer;
struct SDL_Surface;
struct SDL_Texture;

class Pages {
  public:
    // Of a picture page, in pixels; known without a window.
    static Vec2 Size(int page);
    // None when the page cannot be loaded; the reason is in the log. Those that have not been used for the
    // longest time make room for others.
    static SDL_Texture* Texture(int page);
    static void StartFrame() { ++frame; }

    // A picture page as it is in its file, four bytes a pixel; none, with the reason in the log.
    using Pixels = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;
    static Pixels Load(int page);
    static SDL_Rect PlaceOn(const SDL_Surface& page, const Rect& uv);

    // A plain white spot of the page, from which surfaces without a picture are drawn; false when it has
    // none.
    static bool HasSpot(int page, Vec2& spot);
    static void SetSpot(int page, Vec2 spot);

    // A new clear page for letters, with a spot in its upper left corner; -1 without a window.
    static int Add();
    static constexpr int kAddedSize = 1024;
    static constexpr int kSpot = 4;
    static void Write(int page, int x, int y, int w, int h, const uint32_t* pixels);

    // A new page for SharedPages, with a spot like that of letters; -1 when there can be none.
    static int AddShared();
    static Vec2 SharedSize();
    static bool IsShared(int page) { return page >= kFirstShared; }
    static void ForgetShared();

    // Of the open window; none while there is none.
    static inline SDL_Renderer* renderer = nullptr;
    // Drops all textures. Picture pages return by themselves, letters have to be written anew.
    static void Forget();
    // Drops the letter pages only.
    static void ForgetAdded();
    static inline int generation = 0;  // counts what was forgotten

  private:
    // Letter pages are numbered after all picture pages, shared ones after those.
    static constexpr int kFirstAdded = 100000, kFirstShared = 200000;
    static inline uint64_t frame = 0;
};
