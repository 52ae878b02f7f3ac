/*
 * Moves pictures from their own pages onto common ones while the collection is open, and puts them
 * back at its end. A preload asks for a page's file; once it has arrived, PlaceArrived has its
 * pictures cut out and packed into `ready`, on a worker where there is one. PreparePicture unpacks
 * one at its first drawing, writes it into a gap that Room finds, and points the sprite there. All
 * state lies in the one `collection`. Pictures move only while `movedIn` equals the generation of
 * the pages, so Open or Restart has to come first.
 */
#include "engine/draw/shared_pages.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <future>
#include <map>
#include <set>
#include <span>
#include <unordered_map>

#include "engine/canvas/canvas.h"
#include "engine/core/worker.h"
#include "engine/draw/draw.h"
#include "engine/draw/spare_time.h"

namespace {

constexpr int kEdge = 1;  // of the repeated pixels around a picture, copied with it

constexpr int kLetterRoom = 1 << 20;  // pixels; letters beyond them go to their own pages

// The free rectangles of the shared pages.
struct Room {
    struct Gap {
        int page, x, y, w, h;
    };
    std::vector<Gap> gaps;

    // A negative page, the answer when none could be made, leaves the gaps as they were. The top
    // kSpot rows of a page stay out of its gap.
    bool Add(int page) {
        if (page < 0) return false;
        const Vec2 size = Pages::Size(page);
        gaps.push_back(
            {page, 0, Pages::kSpot, static_cast<int>(size.x), static_cast<int>(size.y) - Pages::kSpot});
        return true;
    }
    // Finds a place for the rectangle's size and answers with its page; -1 when no page can be made. It takes
    // the smallest gap on the earliest page, and leaves two: one beside it and one below.
    int Put(SDL_Rect& place) {
        auto rank = [](const Gap& gap) { return std::pair(gap.page, gap.w * gap.h); };
        Gap* best = nullptr;
        for (Gap& gap : gaps)
            if (gap.w >= place.w && gap.h >= place.h && (!best || rank(gap) < rank(*best))) best = &gap;
        if (!best) {
            if (!Add(Pages::AddSharedPage(place.h))) return -1;
            // Taken after Add, whose push_back may have moved the list.
            best = &gaps.back();
        }
        // A copy, since its place in the list is overwritten before the second rest is made from
        // it.
        const Gap gap = *best;
        place.x = gap.x, place.y = gap.y;
        const int right = gap.w - place.w, below = gap.h - place.h;
        // A 30 by 60 picture in a 100 by 100 gap leaves 70 to the right and 40 below: the right
        // rest becomes 70 by 100, the one below only 30 by 40.
        const bool isWide = right > below;  // the larger rest stays whole
        *best = {gap.page, gap.x + place.w, gap.y, right, isWide ? gap.h : place.h};
        gaps.push_back({gap.page, gap.x, gap.y + place.h, isWide ? place.w : gap.w, below});
        return gap.page;
    }
};

// A picture that waits for its room, in a fraction of its pixels' memory: much of it is flat colour, and what
// is not is like the pixel before, or comes back to the same few colours.
struct ReadyPicture {
    int w = 0, h = 0;

    // The pitch counts pixels, not bytes. Runs and the last colour carry on from one row into the
    // next, as Unpack knows no rows.
    ReadyPicture(const uint32_t* first, int pitch, int width, int height) : w(width), h(height) {
        thread_local std::vector<uint8_t> made;  // keeps its room for the next one
        made.clear();
        auto put = [](uint32_t value) { made.push_back(static_cast<uint8_t>(value)); };
        // Unpack begins with the same zeroed table and the same last colour 0, and has to change
        // both in the same order, or later codes would mean other colours. Pixels of value 0 at
        // the very start thus count as repeats.
        Seen seen{};
        uint32_t last = 0, repeats = 0;
        for (int y = 0; y < h; ++y) {
            for (const uint32_t colour : std::span(first + y * pitch, static_cast<size_t>(w))) {
                if (colour == last) {
                    // One byte counts up to 128 repeats and is raised in place: 130 repeats give
                    // 255 for the first 128 of them, then 129 for the other two.
                    if (repeats == 0 || repeats == kMostRepeats) put(kRepeats), repeats = 0;
                    made.back() = static_cast<uint8_t>(kRepeats + repeats++);
                    continue;
                }
                repeats = 0;
                uint32_t& alike = seen[PlaceOf(colour)];
                // Two colours may share a place; the comparison tells them apart, and the newer
                // one takes it over below.
                if (alike == colour) {
                    put(PlaceOf(colour));
                } else if (const Step step(last, colour); step.IsSmall()) {
                    put(kSteps + step.green);
                    put(step.red << 4 | step.blue);
                } else {
                    put(kColour);
                    for (int bits = 0; bits < 32; bits += 8) put(colour >> bits);
                }
                last = alike = colour;
            }
        }
        packed = made;
    }
    void Unpack(std::vector<uint32_t>& pixels) const {
        pixels.resize(static_cast<size_t>(w) * static_cast<size_t>(h));
        auto to = pixels.begin();
        Seen seen{};
        uint32_t last = 0;
        for (auto next = packed.begin(); next != packed.end();) {
            const uint8_t code = *next++;
            if (code >= kRepeats) {
                to = std::fill_n(to, code - kRepeats + 1, last);
                continue;
            }
            if (code < kColour) {
                last = seen[code];
            } else if (code == kColour) {
                last = 0;
                for (int bits = 0; bits < 32; bits += 8) last |= static_cast<uint32_t>(*next++) << bits;
            } else {
                // The type of the second argument matters: a byte picks the constructor for the
                // two halves, a uint32_t would pick the one for two colours.
                last = Step(code - kSteps, *next++).From(last);
            }
            *to++ = seen[PlaceOf(last)] = last;
        }
    }

  private:
    // What the bytes mean: which of the colours seen lately comes, or a new one, whose four bytes follow, or
    // a small step from the last one, whose other half follows, or how often the last one comes again.
    static constexpr uint32_t kColour = 64, kSteps = 65, kRepeats = 128, kMostRepeats = 128;
    using Seen = std::array<uint32_t, kColour>;
    // Keeps the top 6 bits of a 32-bit product, so 0 to 63: the place is itself the byte that is
    // written, below kColour.
    static uint32_t PlaceOf(uint32_t colour) { return (colour * 0x9e3779b1u) >> 26; }

    // Between two colours that are equally clear. Red and blue mostly go along with green.
    struct Step {
        // Green holds its change plus 31, red and blue how far theirs differs from green's, plus
        // 8. From 0xff302010 to 0xff332312 red, in the lowest byte, rises by 2, green by 3 and
        // blue by 3: that makes 34, 7 and 8, written as the bytes 99 and 0x78.
        uint32_t green, red, blue;
        bool isAsClear = true;

        Step(uint32_t from, uint32_t to) : isAsClear(from >> 24 == to >> 24) {
            auto part = [&](int bits) { return (to >> bits) - (from >> bits); };
            green = (part(8) + kMiddle) & 0xff;
            red = (part(0) - part(8) + 8) & 0xff;
            blue = (part(16) - part(8) + 8) & 0xff;
        }
        Step(uint32_t green, uint8_t others) : green(green), red(others >> 4), blue(others & 15) {}
        // Green may change by -31 to 31, red and blue by -8 to 7 more than green. Green's 63
        // values then end at code 127, just below kRepeats, and the other two share one byte.
        bool IsSmall() const { return isAsClear && green < 2 * kMiddle + 1 && red < 16 && blue < 16; }
        uint32_t From(uint32_t colour) const {
            const uint32_t up = green - kMiddle;
            auto part = [&](int bits, uint32_t by) { return (((colour >> bits) + by) & 0xff) << bits; };
            return (colour & 0xff000000) | part(0, up + red - 8) | part(8, up) | part(16, up + blue - 8);
        }

      private:
        static constexpr uint32_t kMiddle = 31;
    };
    std::vector<uint8_t> packed;
};

struct SharedPictures {
    struct Home {
        Sprite* sprite;
        int page;
        Rect uv;
    };
    struct Order {
        BackgroundLoading::Priority priority = BackgroundLoading::Priority::Later;
        std::shared_ptr<const BackgroundLoading::LoadedFile> arrived;
        size_t sorted = 0;    // of its pictures
        bool isDone = false;  // its pictures are ready, or cannot be had
    };
    // Pictures of a page that has arrived, on their way into `ready`.
    struct Sorting {
        int page;
        std::future<std::vector<std::pair<const Sprite*, ReadyPicture>>> made;
    };
    bool isOpen = false;
    std::set<int> kept;           // pages
    std::map<int, Order> orders;  // by page
    std::unordered_map<const Sprite*, ReadyPicture> ready;
    bool mayHaveArrived = false;  // one of the orders
    std::optional<Sorting> sorting;
    Worker sorter;
    std::vector<uint32_t> unpacked;
    std::vector<Home> homes;  // of the pictures that have moved
    Room room;
    int letterPixels = 0, round = 0;
    int movedIn = -1;  // the generation of the pages

    bool IsCurrent() const { return Pages::renderer && movedIn == Pages::generation; }
    // Sprites get their places back before the shared pages go, so none points at a dropped one.
    // Finished orders are forgotten, except for kept pages: their packed pictures may have been
    // erased on moving, and a finished order left behind would make PreparePicture leave such a
    // picture on its own page next time.
    void ReturnToOwnPages() {
        for (const Home& home : homes) home.sprite->page = home.page, home.sprite->uv = home.uv;
        homes.clear();
        std::erase_if(
            orders, [this](const auto& order) { return order.second.isDone && !kept.contains(order.first); });
        room = {};
        letterPixels = 0;
        ++round;
        movedIn = -1;
        Pages::DropSharedPages();
    }
    void Restart() {
        if (!isOpen || !Pages::renderer || IsCurrent()) return;
        ReturnToOwnPages();
        movedIn = Pages::generation;
    }
    static SDL_Rect PlaceOf(const Sprite& sprite, const BackgroundLoading::LoadedFile& page) {
        auto pixel = [](float part, int whole) {
            return static_cast<int>(std::lround(part * static_cast<float>(whole)));
        };
        const Rect& uv = sprite.uv;
        const int x = pixel(uv.x, page.w), y = pixel(uv.y, page.h);
        return {x, y, pixel(uv.x + uv.w, page.w) - x, pixel(uv.y + uv.h, page.h) - y};
    }
    // A background fills its page, without an edge.
    static bool CanShare(const Sprite& sprite) { return sprite.uv.x > 0; }

    // A page is loaded again only for a higher priority than before. Without a renderer no order
    // is noted, so the page can still be asked for later.
    void Ask(int page, BackgroundLoading::Priority priority) {
        if (!Pages::renderer) return;
        auto [entry, isNew] = orders.try_emplace(page);
        if (!isNew && entry->second.priority >= priority) return;
        entry->second.priority = priority;
        BackgroundLoading::Load(Pages::FileOf(page), BackgroundLoading::Kind::Picture, priority,
                                [this, page](auto pixels) {
                                    // Looked up anew, since the order may be gone by the time the
                                    // file comes. After a raised priority it may come twice; the
                                    // first pixels stay.
                                    const auto order = orders.find(page);
                                    if (order == orders.end() || order->second.isDone) return;
                                    order->second.isDone = !pixels;
                                    if (!order->second.arrived) order->second.arrived = std::move(pixels);
                                    mayHaveArrived = true;
                                });
    }
    void Ask(const Sprite& sprite, BackgroundLoading::Priority priority) {
        if (sprite.page < 0 || Pages::IsShared(sprite.page) || ready.contains(&sprite)) return;
        CanShare(sprite) ? Ask(sprite.page, priority) : Pages::Preload(sprite.page);
    }
    // All pictures of a page, or the next one where nobody works beside the game.
    void Sort(int page, Order& order) {
        const std::vector<const Sprite*>& all = Sprite::On(page);
        // Without a worker each call takes one picture: a page of three needs three calls, and
        // `sorted` remembers how far they came.
        const size_t end = Worker::isBeside ? all.size() : order.sorted + 1;
        std::vector<std::pair<const Sprite*, SDL_Rect>> next;
        for (; order.sorted < end; ++order.sorted) {
            const Sprite* sprite = all[order.sorted];
            // A picture that has already moved has the uv of another page and cannot be cut out
            // here.
            if (sprite->page == page && CanShare(*sprite))
                next.emplace_back(sprite, PlaceOf(*sprite, *order.arrived));
        }
        // The places are worked out beforehand, so the work only passes the sprites' addresses on
        // and reads no sprite that PreparePicture may be moving. It holds the pixels itself,
        // should the order be dropped meanwhile.
        auto make = [next = std::move(next), from = order.arrived] {
            std::vector<std::pair<const Sprite*, ReadyPicture>> made;
            for (const auto& [sprite, own] : next) {
                const auto* first = reinterpret_cast<const uint32_t*>(from->bytes.data()) +
                                    (own.y - kEdge) * from->w + own.x - kEdge;
                made.emplace_back(sprite, ReadyPicture(first, from->w, own.w + 2 * kEdge, own.h + 2 * kEdge));
            }
            return made;
        };
        sorting = {page, sorter.Do(std::move(make))};
    }
    void TakeSorted() {
        for (auto& [sprite, picture] : sorting->made.get()) ready.try_emplace(sprite, std::move(picture));
        const auto order = orders.find(sorting->page);  // gone when the page could not be had a second time
        if (order != orders.end() && order->second.sorted == Sprite::On(sorting->page).size())
            order->second.arrived = nullptr, order->second.isDone = true;
        sorting.reset();
    }
    // A round takes what is finished and starts on the most urgent page. With `waits` TakeSorted
    // blocks on a running job; without it the method leaves and a later call goes on.
    void PlaceArrived(bool waits) {
        while (sorting || mayHaveArrived) {
            if (sorting && !waits &&
                sorting->made.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
                return;
            if (sorting) TakeSorted();
            const auto next = std::ranges::max_element(orders, {}, [](const auto& entry) {
                return entry.second.arrived ? static_cast<int>(entry.second.priority) : -1;
            });
            // When none has arrived all count as -1 and max_element still answers with the first,
            // so it is checked here.
            mayHaveArrived = next != orders.end() && next->second.arrived;
            if (!mayHaveArrived) return;
            if (!Worker::isBeside && !Pages::HasFrameTime(next->second.priority)) return;
            const Pages::TimedWork work;
            Sort(next->first, next->second);
        }
    }

    // True lets the caller draw from whatever page the sprite names then. That is its own when it
    // cannot share, its file could not be had or no shared page can be made.
    bool PreparePicture(const Sprite& picture) {
        if (!IsCurrent()) return true;
        const auto found = ready.find(&picture);
        if (found == ready.end()) {
            if (!CanShare(picture)) return true;
            Ask(picture, BackgroundLoading::Priority::Now);
            const auto order = orders.find(picture.page);
            if (order != orders.end() && order->second.isDone) return true;
            return Pages::NoteMissingPicture(), false;
        }
        const ReadyPicture& pixels = found->second;
        SDL_Rect place{0, 0, pixels.w, pixels.h};
        if (!Pages::CanPlaceNext(place.w * place.h * 4)) return Pages::NoteMissingPicture(true), false;
        const Pages::TimedWork work;
        const int shared = room.Put(place);
        if (shared < 0) return true;
        pixels.Unpack(unpacked);
        Pages::WritePixels(shared, place.x, place.y, place.w, place.h, unpacked.data());
        auto* sprite = const_cast<Sprite*>(&picture);  // the list of pictures owns it
        // Noted before page and uv are overwritten, as the way back depends on it.
        homes.push_back({sprite, sprite->page, sprite->uv});
        const Vec2 size = Pages::Size(shared);
        sprite->page = shared;
        // Leaves the edge out: a 34 by 34 place at x = 100 gives a picture from 101, 32 wide.
        // Smoothing at its rim then meets its own pixels, not a neighbour's.
        sprite->uv = {static_cast<float>(place.x + kEdge) / size.x,
                      static_cast<float>(place.y + kEdge) / size.y,
                      static_cast<float>(place.w - 2 * kEdge) / size.x,
                      static_cast<float>(place.h - 2 * kEdge) / size.y};
        // `pixels` refers into this entry and may not be used after it. A kept page's pictures
        // stay packed, so the next opening needs no other load for them.
        if (!kept.contains(homes.back().page)) ready.erase(found);
        return true;
    }
} collection;

}  // namespace

void SharedPages::Open() {
    // Forgets the generation too, so that Restart, which does nothing for a current collection,
    // begins anew; `isOpen` has to be set before it.
    collection.ReturnToOwnPages();
    collection.isOpen = true;
    collection.Restart();
}

void SharedPages::Close() {
    collection.ReturnToOwnPages();
    collection.isOpen = false;
    SpareTime::Do([] {
        // By then it may be open again and need them. While it is closed the sprites name their
        // own pages, which is what `kept` lists.
        if (!collection.isOpen)
            std::erase_if(collection.ready,
                          [](const auto& entry) { return !collection.kept.contains(entry.first->page); });
    });
}

bool SharedPages::IsOpen() { return collection.isOpen; }

void SharedPages::AddSpareRoom() {
    if (collection.IsCurrent()) collection.room.Add(Pages::AddSharedPage(0, true));
}

void SharedPages::Preload(const Sprite& sprite, BackgroundLoading::Priority priority) {
    collection.isOpen ? collection.Ask(sprite, priority) : Pages::Preload(sprite.page, priority);
}

void SharedPages::Preload(std::string_view folder) {
    for (const Sprite* sprite : Sprite::Below(folder)) Preload(*sprite);
}

void SharedPages::Preload(const SceneObject& tree, BackgroundLoading::Priority priority) {
    auto ask = [priority](const auto* user) {
        if (user && user->sprite) Preload(*user->sprite, priority), Preload(*user->sprite->Grey(), priority);
    };
    for (const auto& component : tree.Components()) {
        const Drawn kind = component->GetType().drawn;
        if (kind == Drawn::Graphic) ask(As<Image>(*component));
        if (kind == Drawn::Visual) ask(As<SpriteRenderer>(*component));
    }
    for (int i = 0; i < tree.ChildCount(); ++i) Preload(tree.Child(i), priority);
}

void SharedPages::PreloadGroup(std::string_view group, BackgroundLoading::Priority priority) {
    for (int page : Pages::PagesOfGroup(group)) {
        // A large picture that lies there alone stays on its page.
        if (SharedPictures::CanShare(*Sprite::On(page).front())) {
            // Marked even while the collection is closed, so that neither a move nor Close throws
            // these pictures away.
            collection.kept.insert(page);
            collection.Ask(page, priority);
        } else {
            Pages::Preload(page);
        }
    }
}

// Does nothing while open, as the pictures are still wanted. A file that comes afterwards finds no
// order and is ignored.
void SharedPages::DropPreloaded() {
    if (collection.isOpen) return;
    collection.sorting.reset();
    collection.ready.clear();
    collection.orders.clear();
}

bool SharedPages::PreparePicture(const Sprite& sprite) {
    return !collection.isOpen || Pages::IsShared(sprite.page) || collection.PreparePicture(sprite);
}

int SharedPages::PlacesVersion() { return collection.round; }

// Letters take gaps from the same Room as the pictures, without an added edge. Their pixels are
// counted until all places are dropped: at 32 by 32 each, 1024 letters fill kLetterRoom exactly
// and the next is refused.
int SharedPages::ReserveLetter(int w, int h, int& x, int& y) {
    if (!collection.IsCurrent() || collection.letterPixels + w * h > kLetterRoom) return -1;
    collection.letterPixels += w * h;
    SDL_Rect place{0, 0, w, h};
    const int page = collection.room.Put(place);
    x = place.x, y = place.y;
    return page;
}

void SharedPages::Restart() { collection.Restart(); }
void SharedPages::PlaceArrived(bool waits) { collection.PlaceArrived(waits); }

// `arrived` is let go with a page's last packed picture, so this asks about packing, not about
// pictures that wait for their first drawing.
bool SharedPages::HasUnplaced(BackgroundLoading::Priority least) {
    return std::any_of(collection.orders.begin(), collection.orders.end(), [least](const auto& entry) {
        return entry.second.arrived && entry.second.priority >= least;
    });
}
