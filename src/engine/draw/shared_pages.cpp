#include "engine/draw/shared_pages.h"

#include <SDL.h>

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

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

// A picture that waits for its room. Most of it is flat colour, so runs take a fraction of the memory.
struct ReadyPicture {
    struct Run {
        uint32_t color, count;
    };
    int w = 0, h = 0;
    std::vector<Run> runs;

    ReadyPicture(const Uint8* first, int pitch, int width, int height) : w(width), h(height) {
        for (int y = 0; y < h; ++y) {
            const auto* pixel = reinterpret_cast<const uint32_t*>(first + y * pitch);
            for (const uint32_t* end = pixel + w; pixel != end;) {
                const uint32_t* begin = pixel;
                while (pixel != end && *pixel == *begin) ++pixel;
                runs.push_back({*begin, static_cast<uint32_t>(pixel - begin)});
            }
        }
        runs.shrink_to_fit();
    }
    void Unpack(std::vector<uint32_t>& pixels) const {
        pixels.clear();
        for (const Run& run : runs) pixels.insert(pixels.end(), run.count, run.color);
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
    std::vector<const Sprite*> wanted, wantedReady;
    std::unordered_map<const Sprite*, ReadyPicture> ready;
    std::vector<uint32_t> unpacked;
    std::vector<Home> homes;  // of the copied pictures
    Room room;
    int letterPixels = 0, round = 0;
    int copiedIn = -1;  // the generation of the pages

    bool IsCurrent() const { return Pages::renderer && copiedIn == Pages::generation; }
    void SendHome() {
        for (const Home& home : homes) home.sprite->page = home.page, home.sprite->uv = home.uv;
        homes.clear();
        ready.clear();
        room = {};
        letterPixels = 0;
        ++round;
        copiedIn = -1;
        Pages::ForgetShared();
    }

    // Gives `use` the pixels, with their edge, of each of these that still lies on its own page.
    template <class Use>
    void Read(const std::vector<const Sprite*>& pictures, Use use) {
        std::map<int, std::vector<const Sprite*>> byPage;
        for (const Sprite* sprite : pictures) {
            if (sprite->page < 0 || Pages::IsShared(sprite->page) || ready.contains(sprite)) continue;
            const Vec2 page = Pages::Size(sprite->page);
            if (std::max(sprite->uv.w * page.x, sprite->uv.h * page.y) > kLargest) continue;
            byPage[sprite->page].push_back(sprite);
        }
        for (auto& [page, sprites] : byPage) {
            const Pages::Pixels pixels = Pages::Load(page);
            if (!pixels) continue;
            std::sort(sprites.begin(), sprites.end(), [](auto* a, auto* b) { return a->uv.h > b->uv.h; });
            for (const Sprite* sprite : sprites) {
                if (sprite->page != page) continue;  // it was named twice
                const SDL_Rect own = Pages::PlaceOn(*pixels, sprite->uv);
                const Uint8* first = static_cast<Uint8*>(pixels->pixels) + (own.y - kEdge) * pixels->pitch +
                                     (own.x - kEdge) * 4;
                use(sprite, first, pixels->pitch, own.w + 2 * kEdge, own.h + 2 * kEdge);
            }
        }
    }
    void Move(const Sprite* picture, const void* first, int pitch, int w, int h) {
        SDL_Rect place{0, 0, w, h};
        const int shared = room.Put(place);
        if (shared < 0) return;
        SDL_UpdateTexture(Pages::Texture(shared), &place, first, pitch);
        auto* sprite = const_cast<Sprite*>(picture);  // the list of pictures owns it
        homes.push_back({sprite, sprite->page, sprite->uv});
        const Vec2 size = Pages::SharedSize();
        sprite->page = shared;
        sprite->uv = {static_cast<float>(place.x + kEdge) / size.x,
                      static_cast<float>(place.y + kEdge) / size.y,
                      static_cast<float>(w - 2 * kEdge) / size.x, static_cast<float>(h - 2 * kEdge) / size.y};
    }
    void Copy(const std::vector<const Sprite*>& sprites) {
        Read(sprites, [this](const Sprite* sprite, auto... pixels) { Move(sprite, pixels...); });
    }
    void MakeReady(const std::vector<const Sprite*>& sprites) {
        Read(sprites, [this](const Sprite* sprite, auto... pixels) { ready.try_emplace(sprite, pixels...); });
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
    collection.wantedReady.clear();
    collection.isOpen = false;
}

void SharedPages::Add(std::string_view folder) {
    if (!collection.isOpen || collection.folders.contains(folder)) return;
    collection.folders.emplace(folder);
    Want(Sprite::Below(folder));
}

void SharedPages::KeepReady(std::string_view folder) {
    if (!collection.isOpen || !collection.folders.emplace(folder).second) return;
    const std::vector<const Sprite*> sprites = Sprite::Below(folder);
    collection.wantedReady.insert(collection.wantedReady.end(), sprites.begin(), sprites.end());
    if (collection.IsCurrent()) collection.MakeReady(sprites);
}

void SharedPages::Bring(const Sprite& sprite) {
    if (Pages::IsShared(sprite.page) || !collection.IsCurrent()) return;
    const auto found = collection.ready.find(&sprite);
    if (found == collection.ready.end()) return;
    const ReadyPicture& picture = found->second;
    picture.Unpack(collection.unpacked);
    collection.Move(&sprite, collection.unpacked.data(), picture.w * 4, picture.w, picture.h);
    collection.ready.erase(found);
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
    if (collection.IsCurrent()) collection.Copy(sprites);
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
    collection.MakeReady(collection.wantedReady);
    collection.Copy(collection.wanted);
}
