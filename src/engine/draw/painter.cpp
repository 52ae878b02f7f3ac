/*
 * Collects pictures, plain surfaces and triangles as corners and indices in batches that share a
 * page and a clip, and hands them to SDL with one call for each batch. A frame runs from Clear
 * through the drawing methods, which end in Add directly or by way of AddQuad, to Submit. The
 * first `used` batches belong to the frame; those behind them wait to be taken up again. The clip
 * stack and alpha carry over from call to call, so they must be set before the drawing they are to
 * affect. Two painters with successive frames can be compared to find what has to be drawn anew.
 */
#include <SDL.h>

#include "engine/draw/draw.h"
#include "engine/draw/little_changes.h"
#include "engine/draw/pages.h"
#include "engine/draw/shared_pages.h"

// Two triangles that share the diagonal from 1 to 2. Bit 0 of a corner's number means right and
// bit 1 means up, which the index table in Sliced relies on.
static constexpr int kQuad[6] = {0, 1, 2, 2, 1, 3};
static constexpr Rect kUnclipped{-1e6f, -1e6f, 2e6f, 2e6f};

static Rect WholeScreen() { return {0, 0, Screen::Size().x, Screen::Size().y}; }

void Painter::Clear() {
    // Only the count goes back. The batches stay, and Add empties one when it takes it up again.
    used = 0;
    clips.clear();
    alpha = 1;
    seen = WholeScreen();
    cellsPerPixel = {kColumns / seen.w, kRows / seen.h};
}

// Answers with the places to draw anew, or with an empty list when both frames are alike. Without
// a value the frames differ in structure or AddChangedPlace has refused a place, and the caller
// has to draw everything.
std::optional<std::vector<Rect>> Painter::LittleChanges(const Painter& other) const {
    if (used != other.used || background != other.background) return {};
    std::vector<Rect> places;
    for (size_t i = 0; i < used; ++i) {
        const Batch &a = batches[i], &b = other.batches[i];
        // The loop below reads the corners of both batches through the indices of one, so counts
        // and indices have to agree first.
        if (a.page != b.page || a.clip != b.clip || a.corners.count != b.corners.count ||
            !(a.indices == b.indices))
            return {};
        if (a.corners == b.corners) continue;
        for (size_t k = 0; k < a.indices.count; k += 3) {
            // The box spans the triangle in both frames, so that its old place is wiped as well:
            // one that moved from x 10..20 to 15..25 gives 10..25. A triangle that only changed
            // its colour or uv counts too.
            Vec2 least{1e6f, 1e6f}, most{-1e6f, -1e6f};
            bool isSame = true;
            for (size_t c = k; c < k + 3; ++c) {
                const auto corner = static_cast<size_t>(a.indices.items[c]);
                const Corner &now = a.corners.items[corner], &before = b.corners.items[corner];
                isSame &= now == before;
                const Vec2 p = now.position, q = before.position;
                least = {std::min({least.x, p.x, q.x}), std::min({least.y, p.y, q.y})};
                most = {std::max({most.x, p.x, q.x}), std::max({most.y, p.y, q.y})};
            }
            const Rect place = Rect{least.x, least.y, most.x - least.x, most.y - least.y}.Intersect(a.clip);
            if (!isSame && !AddChangedPlace(places, place, Screen::Size())) return {};
        }
    }
    return places;
}

uint32_t Painter::Pack(const Color& color) const {
    if (color == Color{} && alpha == 1) return 0xffffffff;
    auto byte = [](float value) { return static_cast<uint32_t>(Clamp01(value) * 255 + 0.5f); };
    // Red lies in the lowest byte, so on a little-endian machine the bytes stand in memory as r,
    // g, b, a, the order of the SDL_Color that Submit casts them to. A part of 0.5 gives 128.
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a * alpha) << 24;
}

// Finds or begins a batch for the call, copies the indices into it and returns the room for
// `count` corners, which the caller has to fill. The box from least to most must enclose them all,
// as the overlap test knows nothing else of the call.
Painter::Corner* Painter::Add(int page, Vec2 least, Vec2 most, int count, const int* added, int indexCount) {
    constexpr size_t kLookBack = 12;
    const Rect& clip = clips.empty() ? kUnclipped : clips.back();
    // What reaches beyond the screen counts for the nearest cell at its edge, which keeps the
    // shifts and the row numbers below in range.
    auto cell = [](float place, int count) {
        return static_cast<int>(std::min(std::max(place, 0.0f), static_cast<float>(count - 1)));
    };
    const int left = cell(least.x * cellsPerPixel.x, kColumns),
              right = cell(most.x * cellsPerPixel.x, kColumns);
    const int top = cell(least.y * cellsPerPixel.y, kRows), bottom = cell(most.y * cellsPerPixel.y, kRows);
    // One bit for each column from left to right, both included: 3 and 5 give 0x3f & ~7 = 0x38.
    const uint32_t columns = ~0u >> (31 - right) & ~0u << left;

    // It may join an earlier call, unless something that was drawn since then lies in its place. The earliest
    // is best: what comes on top of it then finds a call too, and pictures and letters do not take turns.
    Batch* batch = nullptr;
    // Looks at no more than the last 12 batches. A match is noted before its cells are tested, so
    // a batch that lies in the same place can still be joined: the new triangles follow its own.
    // Going further back would put them beneath it, so the search ends there.
    for (size_t i = used; i-- > 0 && i + kLookBack >= used;) {
        Batch& earlier = batches[i];
        if (earlier.page == page && earlier.clip == clip) batch = &earlier;
        uint32_t touched = 0;
        for (int row = top; row <= bottom; ++row) touched |= earlier.cells[static_cast<size_t>(row)];
        if (touched & columns) break;
    }
    if (!batch) {
        if (used == batches.size()) batches.emplace_back();
        batch = &batches[used++];
        batch->page = page;
        batch->clip = clip;
        batch->corners.count = batch->indices.count = 0;
        batch->cells.fill(0);
    }
    for (int row = top; row <= bottom; ++row) batch->cells[static_cast<size_t>(row)] |= columns;

    // The added indices count from the call's own first corner. Behind 8 corners a quad becomes 8,
    // 9, 10, 10, 9, 11, so the count must be read before room for the new corners is added.
    const int first = static_cast<int>(batch->corners.count);
    int* index = batch->indices.Add(indexCount);
    for (int i = 0; i < indexCount; ++i) index[i] = first + added[i];
    return batch->corners.Add(count);
}

void Painter::AddQuad(int page, const Matrix& toScreen, Rect place, Rect uv, uint32_t color) {
    const Vec2 a = toScreen.Apply({place.x, place.y});
    const Vec2 right = toScreen.x * place.w, up = toScreen.y * place.h;
    const Vec2 b = a + right, c = a + up, d = b + up;
    const Vec2 least{std::min(std::min(a.x, b.x), std::min(c.x, d.x)),
                     std::min(std::min(a.y, b.y), std::min(c.y, d.y))};
    // In a parallelogram opposite corners have the same middle, so least + most = a + d. With a =
    // (0, 0), right = (10, 5) and up = (-2, 8), d is (8, 13) and least (-2, 0), which gives (10,
    // 13).
    const Vec2 most = a + d - least;
    if (!Sees(least, most)) return;
    Corner* corner = Add(page, least, most, 4, kQuad, 6);
    // Pages count from above.
    corner[0] = {a, color, {uv.x, uv.Top()}};
    corner[1] = {b, color, {uv.Right(), uv.Top()}};
    corner[2] = {c, color, {uv.x, uv.y}};
    corner[3] = {d, color, {uv.Right(), uv.y}};
}

void Painter::Picture(const Sprite& sprite, const Matrix& toScreen, Rect place, const Color& color) {
    if (!SharedPages::PreparePicture(sprite)) return;
    AddQuad(sprite.page, toScreen, sprite.ShownIn(place), sprite.uv, Pack(color));
}

// Draws all pieces in their order or, if one sprite cannot be prepared, none. Neighbours in the
// list that share a page go to Add together, up to 32 at a time, with one box around them for the
// visibility and overlap tests.
void Painter::Pieces(const std::vector<Piece>& pieces) {
    constexpr int kMost = 32;
    static constexpr auto kIndices = [] {
        std::array<int, kMost * 6> made{};
        // Quad after quad, four corners further each time: entry 8 is the third of the second
        // quad, 1 * 4 + 2 = 6.
        for (int i = 0; i < kMost * 6; ++i) made[static_cast<size_t>(i)] = i / 6 * 4 + kQuad[i % 6];
        return made;
    }();
    // The corners wait here because the box of a run, and with it whether it is seen at all, is
    // known only after its last piece.
    static Corner corners[kMost * 4];
    for (const Piece& piece : pieces)
        if (!SharedPages::PreparePicture(*piece.sprite)) return;
    for (auto piece = pieces.begin(); piece != pieces.end();) {
        const int page = piece->sprite->page;
        Vec2 least{1e9f, 1e9f}, most{-1e9f, -1e9f};
        int count = 0;
        // At least one piece is taken each time, as the first has the page that is asked for; so
        // the outer loop always moves on.
        for (; piece != pieces.end() && piece->sprite->page == page && count < kMost; ++piece, ++count) {
            const Rect &place = piece->shown, &uv = piece->sprite->uv;
            const Vec2 a = piece->toScreen.Apply({place.x, place.y});
            const Vec2 right = piece->toScreen.x * place.w, up = piece->toScreen.y * place.h;
            const uint32_t color = Pack(piece->color);
            Corner* corner = corners + count * 4;
            corner[0] = {a, color, {uv.x, uv.Top()}};
            corner[1] = {a + right, color, {uv.Right(), uv.Top()}};
            corner[2] = {a + up, color, {uv.x, uv.y}};
            corner[3] = {a + right + up, color, {uv.Right(), uv.y}};
            const Vec2 middle = a + (right + up) / 2;
            const Vec2 half =
                Vec2{std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)} / 2;
            least = {std::min(least.x, middle.x - half.x), std::min(least.y, middle.y - half.y)};
            most = {std::max(most.x, middle.x + half.x), std::max(most.y, middle.y + half.y)};
        }
        if (Sees(least, most))
            std::copy_n(corners, count * 4, Add(page, least, most, count * 4, kIndices.data(), count * 6));
    }
}

void Painter::Sliced(const Sprite& sprite, const Matrix& toScreen, Rect place, const Color& color,
                     Rect part) {
    if (!SharedPages::PreparePicture(sprite)) return;
    auto [left, top, right, bottom] = sprite.slice;
    // In a place that is too small for them, the borders shrink together.
    float shrink =
        std::min({1.0f, place.w / std::max(left + right, 0.001f), place.h / std::max(top + bottom, 0.001f)});
    // Four lines each way, with their places on the page; a line outside of the part moves to its edge.
    struct Line {
        float at, uv;
    };
    using Lines = std::array<Line, 4>;
    // `part` is a share of the place that was asked for, not of the smaller one that ShownIn may
    // give.
    const Rect whole = place;
    if (!sprite.IsSliced()) place = sprite.ShownIn(place);
    // Moves lines outside of the range to its edge and finds their uv there. With lines at 0, 10,
    // 90 and 100 cut to 0..50, the last two both land on 50, halfway between the second and third,
    // and the cells behind have no width. Stretches without length are passed over, as they would
    // divide by zero.
    auto cut = [](const Lines& lines, float from, float to) {
        Lines result = lines;
        for (Line& line : result) {
            float at = std::clamp(line.at, from, to);
            for (size_t i = 0; i < 3 && at != line.at; ++i) {
                if (at < lines[i].at || at > lines[i + 1].at || lines[i].at == lines[i + 1].at) continue;
                line = {at, Lerp(lines[i].uv, lines[i + 1].uv,
                                 (at - lines[i].at) / (lines[i + 1].at - lines[i].at))};
            }
        }
        return result;
    };
    // Page units for each pixel of the sprite. The lines below take the full border on the page
    // even where it has shrunk on the screen, so it is squeezed and not cut off.
    Vec2 unit{sprite.uv.w / sprite.shown.w, sprite.uv.h / sprite.shown.h};
    const Rect& uv = sprite.uv;
    Lines x{{{place.x, uv.x},
             {place.x + left * shrink, uv.x + left * unit.x},
             {place.Right() - right * shrink, uv.Right() - right * unit.x},
             {place.Right(), uv.Right()}}};
    Lines y{{{place.y, uv.Top()},
             {place.y + bottom * shrink, uv.Top() - bottom * unit.y},
             {place.Top() - top * shrink, uv.y + top * unit.y},
             {place.Top(), uv.y}}};
    if (part != Rect{0, 0, 1, 1}) {
        x = cut(x, whole.x + part.x * whole.w, whole.x + part.Right() * whole.w);
        y = cut(y, whole.y + part.y * whole.h, whole.y + part.Top() * whole.h);
    }
    static constexpr auto kIndices = [] {
        std::array<int, 54> made{};
        // Nine cells over a grid of 4 by 4 corners. Cell 4 starts at corner 1 * 4 + 1 = 5 and gets
        // 5, 6, 9, 9, 6, 10.
        for (int i = 0; i < 9; ++i)
            for (int k = 0; k < 6; ++k)
                made[static_cast<size_t>(i * 6 + k)] =
                    i / 3 * 4 + i % 3 + (kQuad[k] & 1) + (kQuad[k] >> 1) * 4;
        return made;
    }();
    const Rect around = toScreen.BoundsOf({x[0].at, y[0].at, x[3].at - x[0].at, y[3].at - y[0].at});
    if (!Sees({around.x, around.y}, {around.Right(), around.Top()})) return;
    Corner* corner =
        Add(sprite.page, {around.x, around.y}, {around.Right(), around.Top()}, 16, kIndices.data(), 54);
    uint32_t packed = Pack(color);
    // Row by row, four columns each, as the indices expect.
    for (const Line& row : y)
        for (const Line& column : x)
            *corner++ = {toScreen.Apply({column.at, row.at}), packed, {column.uv, row.uv}};
}

void Painter::Tiled(const Sprite& sprite, const Matrix& toScreen, Rect place, const Color& color) {
    if (!SharedPages::PreparePicture(sprite)) return;
    Vec2 tile = sprite.shown.Size();
    // A step of zero would never reach the end of the loops below.
    if (tile.x < 1 || tile.y < 1) return;
    uint32_t packed = Pack(color);
    for (float y = place.y; y < place.Top(); y += tile.y)
        for (float x = place.x; x < place.Right(); x += tile.x) {
            Rect part{x, y, std::min(tile.x, place.Right() - x), std::min(tile.y, place.Top() - y)};
            Rect uv = sprite.uv;
            uv.w *= part.w / tile.x;
            // Rows are laid from place.y on, so a cut tile loses its far end, which has the
            // smaller v on the page. With 10 of 40 left, uv.y moves on by three quarters of the
            // height and uv.Top() stays; this needs uv.h before it is cut.
            uv.y += uv.h * (1 - part.h / tile.y);
            uv.h *= part.h / tile.y;
            AddQuad(sprite.page, toScreen, part, uv, packed);
        }
}

// Plain surfaces are drawn from the page that is in use already.
int Painter::PlainPage(Vec2& spot) const {
    // With the page of the last batch a plain surface can join it instead of needing one of its
    // own. Without a white spot there, -1 means drawing with no texture.
    int page = used == 0 ? -1 : batches[used - 1].page;
    return Pages::FindWhiteSpot(page, spot) ? page : -1;
}

void Painter::Fill(const Matrix& toScreen, Rect place, const Color& color) {
    Vec2 spot;
    int page = PlainPage(spot);
    // A uv without size gives all four corners the same white spot, so only the colour shows.
    AddQuad(page, toScreen, place, {spot.x, spot.y, 0, 0}, Pack(color));
}

void Painter::Triangles(int page, const Vertex* vertices, int count, const int* added, int indexCount) {
    Vec2 spot;
    const bool isPlain = page < 0;
    if (isPlain) page = PlainPage(spot);
    Vec2 least{1e6f, 1e6f}, most{-1e6f, -1e6f};
    for (int i = 0; i < count; ++i) {
        const Vec2 at = vertices[i].position;
        least = {std::min(least.x, at.x), std::min(least.y, at.y)};
        most = {std::max(most.x, at.x), std::max(most.y, at.y)};
    }
    if (!Sees(least, most)) return;
    Corner* corner = Add(page, least, most, count, added, indexCount);
    for (int i = 0; i < count; ++i)
        corner[i] = {vertices[i].position, Pack(vertices[i].color), isPlain ? spot : vertices[i].uv};
}

void Painter::BeginClip(Rect screen) {
    // Each clip is kept already cut by those around it, so EndClip only has to drop the last one.
    // Every BeginClip needs its EndClip.
    clips.push_back(clips.empty() ? screen : clips.back().Intersect(screen));
    seen = clips.back().Intersect(WholeScreen());
}
void Painter::EndClip() {
    clips.pop_back();
    seen = clips.empty() ? WholeScreen() : clips.back().Intersect(WholeScreen());
}

bool Painter::Shows(const Matrix& toScreen, Rect place) const {
    const Rect around = toScreen.BoundsOf(place);
    return Sees({around.x, around.y}, {around.Right(), around.Top()});
}

void Painter::AskForPages() const {
    // The textures themselves are not used here. Compose asks right afterwards whether the frame
    // is complete, and Submit may not run at all while the last frame is held.
    for (size_t i = 0; i < used; ++i) Pages::Texture(batches[i].page);
}

int Painter::Submit(SDL_Renderer& renderer) const {
    int calls = 0;
    const Rect screen = WholeScreen();
    // Counts on a renderer without a clip at the start; the last setClip below leaves it that way
    // for the next call.
    Rect clip = kUnclipped;
    auto setClip = [&](const Rect& wanted) {
        if (wanted == clip) return;
        clip = wanted;
        Rect part = clip.Intersect(screen);
        // The edges are rounded, not the width, so that neighbouring areas meet: 10.4 to 20.6
        // becomes 10 to 21, and what begins at 20.6 begins at 21.
        int x = static_cast<int>(std::lround(part.x)), y = static_cast<int>(std::lround(part.y));
        SDL_Rect rect{x, y, static_cast<int>(std::lround(part.Right())) - x,
                      static_cast<int>(std::lround(part.Top())) - y};
        // In the pixels of the target: a scaled one would lose its last row or column by rounding.
        float scaleX = 1, scaleY = 1;
        SDL_RenderGetScale(&renderer, &scaleX, &scaleY);
        auto at = [](int place, float scale) { return static_cast<int>(static_cast<float>(place) * scale); };
        // Edges again: at a scale of 0.5, 3 and 10 become 1 and 5, four pixels, where half of the
        // width 7 would give only three.
        const int right = at(rect.x + rect.w, scaleX), bottom = at(rect.y + rect.h, scaleY);
        rect.x = at(rect.x, scaleX);
        rect.y = at(rect.y, scaleY);
        rect.w = right - rect.x;
        rect.h = bottom - rect.y;
        SDL_RenderSetScale(&renderer, 1, 1);
        SDL_RenderSetClipRect(&renderer, wanted == kUnclipped ? nullptr : &rect);
        SDL_RenderSetScale(&renderer, scaleX, scaleY);
    };
    static std::vector<int> inside;
    for (size_t i = 0; i < used; ++i) {
        const Batch& batch = batches[i];
        SDL_Texture* texture = Pages::Texture(batch.page);
        // A page whose texture is not there is left out, while a page below zero is drawn in plain
        // colours.
        if (!texture && batch.page >= 0) continue;
        const Corner* first = batch.corners.items.data();
        const int* indices = batch.indices.items.data();
        size_t count = batch.indices.count;
        // With a clip set, as when only changed places are drawn anew, just the triangles that may
        // be seen there are sent. Their indices still count through all corners of the batch, so
        // the corners are passed on whole.
        if (!clips.empty()) {
            inside.clear();
            for (size_t k = 0; k < count; k += 3) {
                const Vec2 a = first[indices[k]].position, b = first[indices[k + 1]].position,
                           c = first[indices[k + 2]].position;
                if (Sees({std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})},
                         {std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})}))
                    inside.insert(inside.end(), indices + k, indices + k + 3);
            }
            indices = inside.data();
            count = inside.size();
            if (count == 0) continue;
        }
        setClip(clips.empty() ? batch.clip : batch.clip.Intersect(clips.back()));
        SDL_RenderGeometryRaw(&renderer, texture, &first->position.x, sizeof(Corner),
                              reinterpret_cast<const SDL_Color*>(&first->color), sizeof(Corner), &first->uv.x,
                              sizeof(Corner), static_cast<int>(batch.corners.count), indices,
                              static_cast<int>(count), sizeof(int));
        ++calls;
    }
    setClip(kUnclipped);
    return calls;
}
