/*
 * Keeps the textures behind the page numbers: pictures, loaded from PNG files when first asked
 * for, and square pages for letters, created empty by `Add` and filled by `Write`. `Texture` finds
 * both kinds by their number. `ForgetAdded` and `Forget` destroy textures, after which numbers
 * from `Add` start again at `kFirstAdded`, so older ones must not be used any more.
 */
#include "engine/pages.h"

#include <SDL_image.h>

#include <vector>

#include "engine/content.h"
#include "engine/log.h"

// Letter pages are numbered after all picture pages.
static constexpr int kFirstAdded = 1000;
static std::vector<SDL_Texture*> pictures;
static std::vector<bool> isBroken;
static std::vector<SDL_Texture*> added;

static std::string FileOf(int page) { return Content::built + "/page_" + std::to_string(page) + ".png"; }

Vec2 Pages::Size(int page) {
    static std::vector<Vec2> sizes;
    if (page < 0) return {1, 1};
    // Sizes are read in order up to the page asked for, each once, and without loading the
    // picture.
    while (static_cast<size_t>(page) >= sizes.size()) {
        // Width and height stand at the beginning of a PNG file.
        unsigned char head[24] = {};
        std::string file = FileOf(static_cast<int>(sizes.size()));
        SDL_RWops* stream = SDL_RWFromFile(file.c_str(), "rb");
        bool isRead = stream && SDL_RWread(stream, head, 1, sizeof(head)) == sizeof(head);
        if (stream) SDL_RWclose(stream);
        auto number = [&](int at) {
            // The highest byte comes first: 0, 0, 8, 0 is 2048.
            return static_cast<float>(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]);
        };
        Vec2 size{number(16), number(20)};
        if (!isRead || size.x <= 0 || size.y <= 0) {
            Log::Error(file + ": is no picture page; build the target \"pictures\" anew");
            // Stored like a real size, so the file is not read and reported again.
            size = {2048, 2048};
        }
        sizes.push_back(size);
    }
    return sizes[static_cast<size_t>(page)];
}

SDL_Texture* Pages::Texture(int page) {
    if (page < 0 || !renderer) return nullptr;
    auto place = static_cast<size_t>(page);
    if (page >= kFirstAdded) return place - kFirstAdded < added.size() ? added[place - kFirstAdded] : nullptr;
    if (place >= pictures.size()) pictures.resize(place + 1), isBroken.resize(place + 1);
    // A page that failed is not tried again until `Forget`; otherwise each call would read the
    // file and log the error anew.
    if (pictures[place] || isBroken[place]) return pictures[place];
    std::string file = FileOf(page);
    if (SDL_Surface* surface = IMG_Load(file.c_str())) {
        pictures[place] = SDL_CreateTextureFromSurface(renderer, surface);
        SDL_FreeSurface(surface);
    }
    if (pictures[place]) {
        SDL_SetTextureBlendMode(pictures[place], SDL_BLENDMODE_BLEND);
        SDL_SetTextureScaleMode(pictures[place], SDL_ScaleModeLinear);
    } else {
        isBroken[place] = true;
        Log::Error(file + ": its pictures stay invisible: " + SDL_GetError());
    }
    return pictures[place];
}

int Pages::Add(int size) {
    if (!renderer) return -1;
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, size, size);
    if (!texture) return Log::Error(std::string("no page for letters: ") + SDL_GetError()), -1;
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    // White without cover, so that edges do not darken where drawing falls between two pixels.
    std::vector<uint32_t> clear(static_cast<size_t>(size) * static_cast<size_t>(size), 0x00ffffff);
    SDL_UpdateTexture(texture, nullptr, clear.data(), size * 4);
    added.push_back(texture);
    return kFirstAdded + static_cast<int>(added.size()) - 1;
}

void Pages::Write(int page, int x, int y, int w, int h, const uint32_t* pixels) {
    SDL_Rect place{x, y, w, h};
    // Rows of `pixels` follow each other without gaps, four bytes to a pixel. For a page without a
    // texture nothing happens.
    if (SDL_Texture* texture = Texture(page)) SDL_UpdateTexture(texture, &place, pixels, w * 4);
}

static void Destroy(std::vector<SDL_Texture*>& textures) {
    // Pages that were skipped or failed to load are null here.
    for (SDL_Texture* texture : textures)
        if (texture) SDL_DestroyTexture(texture);
    textures.clear();
}

void Pages::ForgetAdded() { Destroy(added); }

void Pages::Forget() {
    Destroy(pictures);
    Destroy(added);
    isBroken.clear();
    ++generation;
}
