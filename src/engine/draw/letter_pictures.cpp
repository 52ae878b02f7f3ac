/*
 * Turns letters into white pixels with their cover as alpha, packs them onto texture pages and
 * remembers where each one lies. `LetterPicture::Find` looks for a picture of the same letter,
 * font, size, line and shift; on a miss `Draw` scales the kept outline, fills it or draws the line
 * around it, and `Put` finds it a place on a shelf. The pixels wait there until the shelf is full
 * or `Letters::Upload` runs, which therefore has to follow the last `Find` of a frame. Pictures,
 * shelves and pages depend on each other, so `ForgetPictures` lets go of them together.
 */
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <utility>

#include "engine/draw/font_file.h"
#include "engine/draw/letter_pictures.h"
#include "engine/draw/pages.h"
#include "engine/draw/shared_pages.h"

namespace {

constexpr int kPageSize = Pages::kLetterPageSize;
constexpr int kMostPages = 8;
constexpr int kFiner = 4;  // steps of a pixel in which sizes and outlines differ

std::unordered_map<uint64_t, LetterPicture> letterPictures;
// `Pages::generation` starts at 0 and only grows, so the -1 sends the first `Find` through
// `ForgetPictures`, which takes over both counters.
int pagesGeneration = -1, sharedRound = -1;

// Points and contours, as the library has them.
struct Shape {
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> ends;

    // Hands out pointers into the vectors, not copies: moving the outline moves `points`, and it
    // must not be used once the shape is gone or its vectors have grown.
    FT_Outline Outline() {
        return {static_cast<short>(ends.size()),
                static_cast<short>(points.size()),
                points.data(),
                tags.data(),
                ends.data(),
                FT_OUTLINE_NONE};
    }
};
// The same letter is drawn in several sizes, between two pixels, and with a line around it.
std::unordered_map<uint64_t, Shape> unscaled;

// ---- places ----

// A row of letters of about the same height. What is new in it goes to the device at once: each call for a
// single letter would cost more than the letter.
struct Shelf {
    // `x` counts from the left end of the shelf, not of the page. The entries lie side by side
    // without gaps up to `used`, and `Upload` relies on that.
    struct New {
        int x, w, h;
        std::vector<uint32_t> pixels;
    };
    int page = -1, x = 0, y = 0, w = 0, h = 0;
    int used = 0;
    std::vector<New> news;
};
std::map<int, Shelf> shelves;  // by their height
int pageCount = 0, page = -1, pageUsed = 0;

// References that `Find` gave out end here. Letters still waiting in `news` go too, and are drawn
// again when they are next looked for. `pageUsed` may keep its old value, as `page` = -1 is enough
// to make `Begin` take a new page.
void ForgetPictures() {
    Pages::DropLetterPages();
    letterPictures.clear();
    unscaled.clear();
    shelves.clear();
    pageCount = 0;
    page = -1;
    pagesGeneration = Pages::generation;
    sharedRound = SharedPages::PlacesVersion();
}

void Upload(Shelf& shelf) {
    if (shelf.news.empty()) return;
    // One rectangle reaches from the first new letter to the end of the last: with `first` 40 and
    // `used` 100 it is 60 wide, and what lies left of 40 stays untouched.
    const int first = shelf.news.front().x, w = shelf.used - first;
    // White without cover, so that edges do not darken where drawing falls between two pixels.
    std::vector<uint32_t> pixels(static_cast<size_t>(w * shelf.h), 0x00ffffff);
    for (const Shelf::New& letter : shelf.news)
        for (int row = 0; row < letter.h; ++row)
            std::copy_n(&letter.pixels[static_cast<size_t>(row * letter.w)], letter.w,
                        &pixels[static_cast<size_t>(row * w + letter.x - first)]);
    Pages::WritePixels(shelf.page, shelf.x + first, shelf.y, w, shelf.h, pixels.data());
    shelf.news.clear();
}

// Beside the battle's pictures as long as there is room, so that texts need no change of page.
bool Begin(Shelf& shelf, int w, int h) {
    shelf = {-1, 0, 0, std::max(w, 512), h};
    shelf.page = SharedPages::ReserveLetter(shelf.w, h, shelf.x, shelf.y);
    if (shelf.page >= 0) return true;
    // Otherwise the shelf is a strip across a whole letter page, below the strip before it. A new
    // page starts at row 5, under its white spot, and `Put` lets no shelf be higher than 1019, so
    // that even the highest one fits into 1024.
    if (page < 0 || pageUsed + h > kPageSize) {
        page = Pages::AddLetterPage();
        if (page < 0) return false;
        ++pageCount;
        pageUsed = Pages::kSpot + 1;
    }
    shelf = {page, 0, pageUsed, kPageSize, h};
    pageUsed += h;
    return true;
}

// Answers with the shelf on which the letter now has its place, or none.
Shelf* Put(int w, int h, std::vector<uint32_t> pixels) {
    if (w > kPageSize || h > kPageSize - Pages::kSpot - 1) return nullptr;
    // Rounded up, so that letters of similar height share a shelf: 13 becomes 16, 70 becomes 96,
    // and 1000 would become 1024 but is held at 1019.
    const int height = h <= 64 ? (h + 7) / 8 * 8 : std::min((h + 31) / 32 * 32, kPageSize - Pages::kSpot - 1);
    Shelf& shelf = shelves[height];
    if (shelf.used + w > shelf.w) {
        // Has to come before `Begin`, which overwrites the whole shelf, with its old place and the
        // letters that still wait in `news`.
        Upload(shelf);
        if (!Begin(shelf, w, height)) return nullptr;
    }
    shelf.news.push_back({shelf.used, w, h, std::move(pixels)});
    // From here on `used` counts this letter as well, which is why `Draw` takes `w` off again to
    // find its left edge.
    shelf.used += w;
    return &shelf;
}

// ---- shapes ----

// In the font's own units.
const Shape& ShapeOf(const Letter& letter) {
    auto [entry, isNew] =
        unscaled.try_emplace(static_cast<uint64_t>(letter.id) << 32 | static_cast<unsigned>(letter.font));
    Shape& shape = entry->second;
    if (!isNew) return shape;
    const FontFile& font = FontFile::Of(letter.font);
    auto add = [&](uint32_t glyph, float x, float y) {
        if (FT_Load_Glyph(font.outlines, glyph, FT_LOAD_NO_SCALE) != 0) return;
        const FT_Outline& outline = font.outlines->glyph->outline;
        // Contours end at point numbers that count within one glyph, so those of a further glyph
        // move on by the points already there: after 30 points, an end at 11 becomes 41.
        const auto before = static_cast<short>(shape.points.size());
        for (int i = 0; i < outline.n_points; ++i)
            shape.points.push_back(
                {outline.points[i].x + std::lround(x), outline.points[i].y + std::lround(y)});
        shape.tags.insert(shape.tags.end(), outline.tags, outline.tags + outline.n_points);
        for (int i = 0; i < outline.n_contours; ++i)
            shape.ends.push_back(static_cast<short>(before + outline.contours[i]));
    };
    // A single character is looked up by its code. Several are shaped by the font first, and their
    // glyphs are joined into one outline, each moved to its own position.
    if (letter.first == letter.last)
        add(FT_Get_Char_Index(font.outlines, letter.id), 0, 0);
    else
        for (const FontFile::Glyph& glyph : font.Shape(Letters::TextOf(letter)))
            add(glyph.id, glyph.x, glyph.y);
    return shape;
}

// In the 64 parts of a pixel that the library draws by.
Shape Scaled(const Letter& letter, float size) {
    // A copy, because the kept shape has to stay in font units for other sizes. With 1000 units
    // per em and a size of 18.25 the scale is 1.168, and a point at 500 comes to 584, or 9.125
    // pixels.
    Shape shape = ShapeOf(letter);
    const double scale =
        static_cast<double>(size) * 64 / static_cast<double>(FontFile::Of(letter.font).unitsPerEm);
    for (FT_Vector& point : shape.points)
        point = {std::lround(static_cast<double>(point.x) * scale),
                 std::lround(static_cast<double>(point.y) * scale)};
    return shape;
}

// Straight pieces of a contour, in pixels.
struct Way {
    std::vector<std::pair<Vec2, Vec2>> pieces;
    Vec2 pen;

    static Vec2 Point(const FT_Vector* at) {
        return Vec2{static_cast<float>(at->x), static_cast<float>(at->y)} / 64;
    }
    void LineTo(Vec2 next) { pieces.emplace_back(std::exchange(pen, next), next); }
    // Through `at`, which answers for each part of the way; `bend` is how far it leaves the straight line.
    template <class At>
    void CurveTo(float bend, At at) {
        // A bend of 4 pixels gives 1 + 3 = 4 pieces, a bend of 0 a single one. The last step has t
        // = 1, so the pen ends on the end of the curve.
        const int count = 1 + static_cast<int>(std::sqrt(bend) * 1.5f);  // within a 20th of a pixel
        for (int i = 1; i <= count; ++i) LineTo(at(static_cast<float>(i) / static_cast<float>(count)));
    }
    explicit Way(FT_Outline outline) {
        // A move only sets the pen and leaves no piece. The library itself closes each contour
        // with a way back to its start.
        constexpr FT_Outline_Funcs kParts{
            [](const FT_Vector* to, void* way) { return static_cast<Way*>(way)->pen = Point(to), 0; },
            [](const FT_Vector* to, void* way) { return static_cast<Way*>(way)->LineTo(Point(to)), 0; },
            [](const FT_Vector* by, const FT_Vector* to, void* way) {
                const Vec2 a = static_cast<Way*>(way)->pen, b = Point(by), c = Point(to);
                static_cast<Way*>(way)->CurveTo(
                    (a - b * 2 + c).Length(), [&](float t) { return Lerp(Lerp(a, b, t), Lerp(b, c, t), t); });
                return 0;
            },
            [](const FT_Vector* by, const FT_Vector* and_, const FT_Vector* to, void* way) {
                const Vec2 a = static_cast<Way*>(way)->pen, b = Point(by), c = Point(and_), d = Point(to);
                const float bend = std::max((a - b * 2 + c).Length(), (b - c * 2 + d).Length());
                static_cast<Way*>(way)->CurveTo(bend * 1.5f, [&](float t) {
                    const Vec2 middle = Lerp(b, c, t);
                    return Lerp(Lerp(Lerp(a, b, t), middle, t), Lerp(middle, Lerp(c, d, t), t), t);
                });
                return 0;
            },
            0,
            0};
        FT_Outline_Decompose(&outline, &kParts, this);
    }
};

// Covers what lies within `width` of the outline. The library's own pen costs ten times as much.
void DrawLine(const FT_Outline& outline, float width, int w, int h, std::vector<unsigned char>& cover) {
    // Cover falls from full to none across one pixel at the edge. For a width of 1.5 it is full up
    // to a distance of 1 and gone at 2; at 1.25 it is 0.75, which gives 191.
    const float clear = width + 0.5f, full = std::max(width - 0.5f, 0.0f);
    static std::vector<float> nearest;  // squares of the distance to the outline
    nearest.assign(cover.size(), clear * clear);
    for (const auto& [from, to] : Way(outline).pieces) {
        const Vec2 along = to - from;
        // Divided by the squared length, so that the product with it below is the part of the way,
        // from 0 to 1. The least value keeps a piece without length from dividing by zero; it then
        // counts as a point.
        const Vec2 onto = along / std::max(along.SqrLength(), 1e-6f);
        const int x0 = std::max(0, static_cast<int>(std::min(from.x, to.x) - clear)),
                  x1 = std::min(w, static_cast<int>(std::max(from.x, to.x) + clear) + 1),
                  y0 = std::max(0, static_cast<int>(std::min(from.y, to.y) - clear)),
                  y1 = std::min(h, static_cast<int>(std::max(from.y, to.y) + clear) + 1);
        for (int y = y0; y < y1; ++y) {
            // Outlines count y upwards, the picture's rows run downwards.
            float* row = &nearest[static_cast<size_t>((h - 1 - y) * w)];
            const float dy = static_cast<float>(y) + 0.5f - from.y;
            for (int x = x0; x < x1; ++x) {
                const float dx = static_cast<float>(x) + 0.5f - from.x;
                const float part = std::min(std::max(dx * onto.x + dy * onto.y, 0.0f), 1.0f);
                const float offX = dx - along.x * part, offY = dy - along.y * part;
                row[x] = std::min(row[x], offX * offX + offY * offY);
            }
        }
    }
    // Only at the edges of the line a root has to be drawn.
    for (size_t i = 0; i < cover.size(); ++i)
        cover[i] = nearest[i] >= clear * clear ? 0
                   : nearest[i] <= full * full
                       ? 255
                       : static_cast<unsigned char>(Clamp01(clear - std::sqrt(nearest[i])) * 255 + 0.5f);
}

LetterPicture Draw(const Letter& letter, float size, int line, int shift) {
    LetterPicture made;
    if (letter.first <= ' ') return made;
    Shape shape = Scaled(letter, size);
    FT_Outline outline = shape.Outline();
    if (outline.n_points == 0) return made;
    // Each step of `shift` is 16 of the 64 parts of a pixel.
    FT_Outline_Translate(&outline, shift * 64 / kFiner, 0);
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // One clear pixel around it for smooth edges.
    const int edge = line * 64 / kFiner + 64;
    // Rounded outwards to whole pixels: without a line, a box from 100 to 500 gives 36 >> 6 = 0
    // and 627 >> 6 = 9. Moving the outline by whole pixels afterwards keeps its position between
    // two of them.
    const int x0 = static_cast<int>((box.xMin - edge) >> 6),
              x1 = static_cast<int>((box.xMax + edge + 63) >> 6);
    const int y0 = static_cast<int>((box.yMin - edge) >> 6),
              y1 = static_cast<int>((box.yMax + edge + 63) >> 6);
    const int w = x1 - x0, h = y1 - y0;
    FT_Outline_Translate(&outline, -x0 * 64, -y0 * 64);
    std::vector<unsigned char> cover(static_cast<size_t>(w * h));
    if (line > 0) {
        DrawLine(outline, static_cast<float>(line) / kFiner, w, h, cover);
    } else {
        FT_Bitmap bitmap{};
        bitmap.rows = static_cast<unsigned>(h);
        bitmap.width = static_cast<unsigned>(w);
        bitmap.pitch = w;
        bitmap.buffer = cover.data();
        bitmap.num_grays = 256;
        bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
        FT_Outline_Get_Bitmap(FontFile::Library(), &outline, &bitmap);
    }
    std::vector<uint32_t> pixels(cover.size());
    for (size_t i = 0; i < cover.size(); ++i) pixels[i] = static_cast<uint32_t>(cover[i]) << 24 | 0xffffff;
    const Shelf* shelf = Put(w, h, std::move(pixels));
    if (!shelf) return made;
    made.page = shelf->page;
    const Vec2 whole = Pages::Size(made.page);
    made.uv = {static_cast<float>(shelf->x + shelf->used - w) / whole.x,
               static_cast<float>(shelf->y) / whole.y, static_cast<float>(w) / whole.x,
               static_cast<float>(h) / whole.y};
    // Where the picture lies from the letter's origin, in whole pixels; y0 is its lower edge.
    made.place = {static_cast<float>(x0), static_cast<float>(y0), static_cast<float>(w),
                  static_cast<float>(h)};
    return made;
}

}  // namespace

const LetterPicture& LetterPicture::Find(const Letter& letter, float size, float outline, float shift) {
    static const LetterPicture kNone;
    if (!FontFile::Of(letter.font).Open()) return kNone;  // until it has come
    if (pagesGeneration != Pages::generation || sharedRound != SharedPages::PlacesVersion()) ForgetPictures();
    auto steps = [](float pixels) { return static_cast<int>(pixels * kFiner + 0.5f); };
    const int quarters = std::clamp(steps(size), kFiner, 4000), line = std::clamp(steps(outline), 0, 255);
    const uint64_t key = static_cast<uint64_t>(letter.id) << 32 | static_cast<uint64_t>(letter.font) << 28 |
                         static_cast<uint64_t>(quarters) << 12 | static_cast<uint64_t>(line) << 4 |
                         static_cast<uint64_t>(steps(shift) % kFiner);
    if (const auto found = letterPictures.find(key); found != letterPictures.end()) return found->second;
    // Asked only after the search, so letters already drawn still appear in a frame without time
    // left. Nothing is stored for this one, and a later frame tries again.
    if (!Pages::CanPlaceNext()) return Pages::NoteMissingPicture(), kNone;
    const Pages::TimedWork work;
    // Made from the rounded size, not from `size`, so that whatever shares a key looks the same:
    // 18.3 gives 73 quarters and is drawn as 18.25.
    const float drawn = static_cast<float>(quarters) / kFiner * FontFile::Of(letter.font).scale;
    return letterPictures[key] = Draw(letter, drawn, line, steps(shift) % kFiner);
}

void LetterPicture::MakeRoom() {
    // Counts only the letter pages made here, not the places on shared pages. No reference from
    // `Find` may be in use across this call.
    if (pageCount >= kMostPages) ForgetPictures();
}

void Letters::Upload() {
    // The `::` is needed, as the plain name would mean this method itself. Shelves without new
    // letters return at once.
    for (auto& [height, shelf] : shelves) ::Upload(shelf);
}
