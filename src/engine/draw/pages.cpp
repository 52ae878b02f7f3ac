#include "engine/draw/pages.h"

#include <SDL_image.h>

#include <cmath>
#include <vector>

#include "engine/core/content.h"
#include "engine/core/log.h"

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
static std::vector<SDL_Texture*> added, sharedPages;
static size_t usedBytes;

static PicturePage& Picture(int page) {
    auto place = static_cast<size_t>(page);
    if (place >= pictures.size()) pictures.resize(place + 1);
    return pictures[place];
}

static std::string FileOf(int page) { return Content::built + "/page_" + std::to_string(page) + ".qoi"; }

Vec2 Pages::Size(int page) {
    static std::vector<Vec2> sizes;
    if (page < 0) return {1, 1};
    while (static_cast<size_t>(page) >= sizes.size()) {
        // Width and height stand at the beginning of the file.
        unsigned char head[12] = {};
        std::string file = FileOf(static_cast<int>(sizes.size()));
        SDL_RWops* stream = SDL_RWFromFile(file.c_str(), "rb");
        bool isRead = stream && SDL_RWread(stream, head, 1, sizeof(head)) == sizeof(head);
        if (stream) SDL_RWclose(stream);
        auto number = [&](int at) {
            return static_cast<float>(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]);
        };
        Vec2 size{number(4), number(8)};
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

Pages::Pixels Pages::Load(int page) {
    Pixels pixels(IMG_Load(FileOf(page).c_str()), SDL_FreeSurface);
    if (pixels && pixels->format->format != SDL_PIXELFORMAT_RGBA32)
        pixels.reset(SDL_ConvertSurfaceFormat(pixels.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!pixels) Log::Error(FileOf(page) + ": cannot be read: " + SDL_GetError());
    return pixels;
}

SDL_Rect Pages::PlaceOn(const SDL_Surface& page, const Rect& uv) {
    auto pixel = [](float part, int whole) {
        return static_cast<int>(std::lround(part * static_cast<float>(whole)));
    };
    return {pixel(uv.x, page.w), pixel(uv.y, page.h), pixel(uv.w, page.w), pixel(uv.h, page.h)};
}

SDL_Texture* Pages::Texture(int number) {
    if (number < 0 || !renderer) return nullptr;
    if (number >= kFirstAdded) {
        const auto& made = IsShared(number) ? sharedPages : added;
        auto place = static_cast<size_t>(number - (IsShared(number) ? kFirstShared : kFirstAdded));
        return place < made.size() ? made[place] : nullptr;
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
    // So near the corner that it lies in the spot of a letter page and of a wider shared one.
    spot = page >= kFirstAdded ? Vec2{1, 1} / (2 * kAddedSize) : Picture(page).spot;
    return spot != Vec2{};
}
void Pages::SetSpot(int page, Vec2 spot) { Picture(page).spot = spot; }

static SDL_Texture* NewPage(Vec2 size) {
    SDL_Texture* texture =
        SDL_CreateTexture(Pages::renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                          static_cast<int>(size.x), static_cast<int>(size.y));
    if (!texture) return Log::Error(std::string("no room for another page: ") + SDL_GetError()), nullptr;
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

int Pages::Add() {
    constexpr int size = kAddedSize;
    SDL_Texture* texture = renderer ? NewPage({size, size}) : nullptr;
    if (!texture) return -1;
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

Vec2 Pages::SharedSize() {
    SDL_RendererInfo info{};
    SDL_GetRendererInfo(renderer, &info);
    const float side = std::min(info.max_texture_width, info.max_texture_height) >= 4096 ? 4096.0f : 2048.0f;
    return {side, side};
}

int Pages::AddShared() {
    SDL_Texture* texture = renderer ? NewPage(SharedSize()) : nullptr;
    if (!texture) return -1;
    sharedPages.push_back(texture);
    const int page = kFirstShared + static_cast<int>(sharedPages.size()) - 1;
    Write(page, 0, 0, kSpot, kSpot, std::vector<uint32_t>(kSpot * kSpot, 0xffffffff).data());
    return page;
}

void Pages::ForgetShared() {
    for (SDL_Texture* texture : sharedPages) SDL_DestroyTexture(texture);
    sharedPages.clear();
}

void Pages::ForgetAdded() {
    for (SDL_Texture* texture : added) SDL_DestroyTexture(texture);
    added.clear();
}

void Pages::Forget() {
    for (PicturePage& page : pictures) Drop(page), page.isBroken = false;
    ForgetAdded();
    ForgetShared();
    ++generation;
}
