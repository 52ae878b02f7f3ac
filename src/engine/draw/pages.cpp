#include "engine/draw/pages.h"

#include <SDL_image.h>

#include <vector>

#include "engine/core/content.h"
#include "engine/core/log.h"

// Letter pages are numbered after all picture pages.
static constexpr int kFirstAdded = 1000;
// Of picture pages in the memory of the device; what one frame needs is loaded in any case.
static constexpr size_t kMostBytes = 160 << 20;

struct PicturePage {
    SDL_Texture* texture = nullptr;
    size_t bytes = 0;
    uint64_t lastUsed = 0;
    bool isBroken = false;
    Vec2 spot;
};
static std::vector<PicturePage> pictures;
static std::vector<SDL_Texture*> added;
static size_t usedBytes;

static PicturePage& Picture(int page) {
    auto place = static_cast<size_t>(page);
    if (place >= pictures.size()) pictures.resize(place + 1);
    return pictures[place];
}

static std::string FileOf(int page) { return Content::built + "/page_" + std::to_string(page) + ".png"; }

Vec2 Pages::Size(int page) {
    static std::vector<Vec2> sizes;
    if (page < 0) return {1, 1};
    while (static_cast<size_t>(page) >= sizes.size()) {
        // Width and height stand at the beginning of a PNG file.
        unsigned char head[24] = {};
        std::string file = FileOf(static_cast<int>(sizes.size()));
        SDL_RWops* stream = SDL_RWFromFile(file.c_str(), "rb");
        bool isRead = stream && SDL_RWread(stream, head, 1, sizeof(head)) == sizeof(head);
        if (stream) SDL_RWclose(stream);
        auto number = [&](int at) {
            return static_cast<float>(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]);
        };
        Vec2 size{number(16), number(20)};
        if (!isRead || size.x <= 0 || size.y <= 0) {
            Log::Error(file + ": is no picture page; build the target \"pictures\" anew");
            size = {2048, 2048};
        }
        sizes.push_back(size);
    }
    return sizes[static_cast<size_t>(page)];
}

static void Drop(PicturePage& page) {
    if (page.texture) SDL_DestroyTexture(page.texture);
    page.texture = nullptr;
    usedBytes -= page.bytes;
    page.bytes = 0;
}

static void MakeRoom(size_t bytes, uint64_t frame) {
    while (usedBytes + bytes > kMostBytes) {
        PicturePage* oldest = nullptr;
        for (PicturePage& page : pictures)
            if (page.texture && page.lastUsed + 1 < frame && (!oldest || page.lastUsed < oldest->lastUsed))
                oldest = &page;
        if (!oldest) return;
        Drop(*oldest);
    }
}

SDL_Texture* Pages::Texture(int number) {
    if (number < 0 || !renderer) return nullptr;
    if (number >= kFirstAdded) {
        auto place = static_cast<size_t>(number - kFirstAdded);
        return place < added.size() ? added[place] : nullptr;
    }
    PicturePage& page = Picture(number);
    page.lastUsed = frame;
    if (page.texture || page.isBroken) return page.texture;
    std::string file = FileOf(number);
    if (SDL_Surface* surface = IMG_Load(file.c_str())) {
        page.bytes = static_cast<size_t>(surface->w) * static_cast<size_t>(surface->h) * 4;
        MakeRoom(page.bytes, frame);
        page.texture = SDL_CreateTextureFromSurface(renderer, surface);
        usedBytes += page.bytes;
        SDL_FreeSurface(surface);
    }
    if (page.texture) {
        SDL_SetTextureBlendMode(page.texture, SDL_BLENDMODE_BLEND);
        SDL_SetTextureScaleMode(page.texture, SDL_ScaleModeLinear);
    } else {
        Drop(page);
        page.isBroken = true;
        Log::Error(file + ": its pictures stay invisible: " + SDL_GetError());
    }
    return page.texture;
}

bool Pages::HasSpot(int page, Vec2& spot) {
    if (page < 0) return false;
    spot = page >= kFirstAdded ? Vec2{kSpot / 2.0f, kSpot / 2.0f} / kAddedSize : Picture(page).spot;
    return spot != Vec2{};
}
void Pages::SetSpot(int page, Vec2 spot) { Picture(page).spot = spot; }

int Pages::Add() {
    if (!renderer) return -1;
    constexpr int size = kAddedSize;
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, size, size);
    if (!texture) return Log::Error(std::string("no page for letters: ") + SDL_GetError()), -1;
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    // White without cover, so that edges do not darken where drawing falls between two pixels.
    std::vector<uint32_t> clear(static_cast<size_t>(size * size), 0x00ffffff);
    for (int i = 0; i < kSpot * kSpot; ++i)
        clear[static_cast<size_t>(i / kSpot * size + i % kSpot)] = 0xffffffff;
    SDL_UpdateTexture(texture, nullptr, clear.data(), size * 4);
    added.push_back(texture);
    return kFirstAdded + static_cast<int>(added.size()) - 1;
}

void Pages::Write(int page, int x, int y, int w, int h, const uint32_t* pixels) {
    SDL_Rect place{x, y, w, h};
    if (SDL_Texture* texture = Texture(page)) SDL_UpdateTexture(texture, &place, pixels, w * 4);
}

void Pages::ForgetAdded() {
    for (SDL_Texture* texture : added) SDL_DestroyTexture(texture);
    added.clear();
}

void Pages::Forget() {
    for (PicturePage& page : pictures) Drop(page), page.isBroken = false;
    ForgetAdded();
    ++generation;
}
