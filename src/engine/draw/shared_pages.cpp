#include "engine/draw/shared_pages.h"

#include <SDL.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/canvas/canvas.h"
#include "engine/draw/draw.h"
#include "engine/draw/pages.h"

namespace {

constexpr int kEdge = 1;         // of the repeated pixels around a picture, copied with it
constexpr float kLargest = 600;  // pixels; anything wider or higher is a background, and stays where it is

constexpr int kLetterRoom = 1 << 20;  // pixels; letters beyond them go to their own pages

// The free rectangles of the shared pages.
struct Room {
    struct Gap {
        int page, x, y, w, h;
    };
    std::vector<Gap> gaps;

    // Finds a place for the rectangle's size and answers with its page; -1 when no page can be made. It takes
    // the smallest gap on the earliest page, and leaves two: one beside it and one below.
    int Put(SDL_Rect& place) {
        auto rank = [](const Gap& gap) { return std::pair(gap.page, gap.w * gap.h); };
        Gap* best = nullptr;
        for (Gap& gap : gaps)
            if (gap.w >= place.w && gap.h >= place.h && (!best || rank(gap) < rank(*best))) best = &gap;
        if (!best) {
            const int page = Pages::AddShared();
            if (page < 0) return -1;
            const Vec2 size = Pages::SharedSize();
            best = &gaps.emplace_back(Gap{page, 0, Pages::kSpot, static_cast<int>(size.x),
                                          static_cast<int>(size.y) - Pages::kSpot});
        }
        const Gap gap = *best;
        place.x = gap.x, place.y = gap.y;
        const int right = gap.w - place.w, below = gap.h - place.h;
        const bool isWide = right > below;  // the larger rest stays whole
        *best = {gap.page, gap.x + place.w, gap.y, right, isWide ? gap.h : place.h};
        gaps.push_back({gap.page, gap.x, gap.y + place.h, isWide ? place.w : gap.w, below});
        return gap.page;
    }
};

struct Collection {
    struct Home {
        Sprite* sprite;
        int page;
        Rect uv;
    };
    bool isOpen = false;
    std::set<std::string, std::less<>> folders;
    std::vector<const Sprite*> wanted;
    std::vector<Home> homes;  // of the copied pictures
    Room room;
    int letterPixels = 0, round = 0;
    int copiedIn = -1;  // the generation of the pages

    bool IsCurrent() const { return Pages::renderer && copiedIn == Pages::generation; }
    void SendHome() {
        for (const Home& home : homes) home.sprite->page = home.page, home.sprite->uv = home.uv;
        homes.clear();
        room = {};
        letterPixels = 0;
        ++round;
        copiedIn = -1;
        Pages::ForgetShared();
    }
} collection;

}  // namespace

void SharedPages::Open() {
    Close();
    collection.isOpen = true;
    StartFrame();
}

void SharedPages::Close() {
    collection.SendHome();
    collection.folders.clear();
    collection.wanted.clear();
    collection.isOpen = false;
}

void SharedPages::Add(std::string_view folder) {
    if (!collection.isOpen || collection.folders.contains(folder)) return;
    collection.folders.emplace(folder);
    Want(Sprite::Below(folder));
}

void SharedPages::Add(const SceneObject& tree) {
    if (!collection.isOpen) return;
    std::vector<const Sprite*> sprites;
    auto add = [&](auto& user) {
        if (user.sprite) sprites.insert(sprites.end(), {user.sprite, user.sprite->Grey()});
    };
    tree.ForEach<Image>(add, true);
    tree.ForEach<SpriteRenderer>(add, true);
    Want(sprites);
}

void SharedPages::Want(const std::vector<const Sprite*>& sprites) {
    collection.wanted.insert(collection.wanted.end(), sprites.begin(), sprites.end());
    if (collection.IsCurrent()) Copy(sprites);
}

bool SharedPages::Lacks(const Sprite& sprite) { return collection.isOpen && !Pages::IsShared(sprite.page); }

int SharedPages::Round() { return collection.round; }

int SharedPages::ReserveLetter(int w, int h, int& x, int& y) {
    if (!collection.IsCurrent() || collection.letterPixels + w * h > kLetterRoom) return -1;
    collection.letterPixels += w * h;
    SDL_Rect place{0, 0, w, h};
    const int page = collection.room.Put(place);
    x = place.x, y = place.y;
    return page;
}

void SharedPages::StartFrame() {
    if (!collection.isOpen || !Pages::renderer || collection.IsCurrent()) return;
    collection.SendHome();
    collection.copiedIn = Pages::generation;
    Copy(collection.wanted);
}

void SharedPages::Copy(const std::vector<const Sprite*>& wanted) {
    std::map<int, std::vector<Sprite*>> byPage;
    for (const Sprite* sprite : wanted) {
        if (sprite->page < 0 || Pages::IsShared(sprite->page)) continue;
        const Vec2 page = Pages::Size(sprite->page);
        if (std::max(sprite->uv.w * page.x, sprite->uv.h * page.y) > kLargest) continue;
        byPage[sprite->page].push_back(const_cast<Sprite*>(sprite));  // the list of pictures owns it
    }
    const Vec2 size = Pages::SharedSize();
    for (auto& [page, sprites] : byPage) {
        const Pages::Pixels pixels = Pages::Load(page);
        if (!pixels) continue;
        std::sort(sprites.begin(), sprites.end(), [](auto* a, auto* b) { return a->uv.h > b->uv.h; });
        for (Sprite* sprite : sprites) {
            if (sprite->page != page) continue;  // it was named twice
            const SDL_Rect own = Pages::PlaceOn(*pixels, sprite->uv);
            SDL_Rect place{0, 0, own.w + 2 * kEdge, own.h + 2 * kEdge};
            const int shared = collection.room.Put(place);
            if (shared < 0) return;
            const Uint8* first =
                static_cast<Uint8*>(pixels->pixels) + (own.y - kEdge) * pixels->pitch + (own.x - kEdge) * 4;
            SDL_UpdateTexture(Pages::Texture(shared), &place, first, pixels->pitch);
            collection.homes.push_back({sprite, page, sprite->uv});
            sprite->page = shared;
            sprite->uv = {static_cast<float>(place.x + kEdge) / size.x,
                          static_cast<float>(place.y + kEdge) / size.y, static_cast<float>(own.w) / size.x,
                          static_cast<float>(own.h) / size.y};
        }
    }
}
