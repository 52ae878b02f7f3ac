/*
 * Keeps the ground shapes that are switched on and answers where one can walk and by which way.
 * Shapes enter and leave one shared list, and each change raises a version. The questions about a
 * single point test the exact outlines; standing and finding ways go by a grid of cells instead,
 * which Build makes anew when the version has moved on. The grid helpers do not build it
 * themselves, so whoever calls them has to run Build first. A way is tried as a straight line,
 * then searched from cell to cell and straightened.
 */
#include "engine/physics/ground.h"

#include <numbers>
#include <span>

#include "engine/scene/world.h"

REGISTER_COMPONENT(GroundShape);

constexpr float kCell = 0.2f;
// Whole numbers close to 1 and the root of 2, since Search uses the lengths made of them as
// indices.
constexpr int kStraight = 10, kSlanted = 14;  // what a way across a cell costs
// The position in this table is also the number of the bit in `ways`, so Build and Search must
// share one order, and eight entries fill its uint8_t.
constexpr struct {
    int dx, dy;
} kDirections[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};

void GroundShape::Describe(Type<GroundShape>& t) {
    t.Base<Component>();
    t.Field("points", &GroundShape::points);
    t.Field("width", &GroundShape::width);
    t.Field("isObstacle", &GroundShape::isObstacle);
    t.Field("isSteep", &GroundShape::isSteep);
}

// The points are placed once, here; a later change of the transform or of `points` shows after the
// shape is switched off and on again.
void GroundShape::OnEnable() {
    placed.clear();
    for (Vec2 point : points) placed.push_back(Object().Transform().Apply(point));
    longest = 0;
    for (size_t i = 1; i < placed.size(); ++i)
        longest = std::max(longest, Distance(placed[i - 1], placed[i]));
    Ground& ground = Ground::Get();
    ground.shapes.push_back(this);
    ++ground.version;
}

void GroundShape::OnDisable() {
    Ground& ground = Ground::Get();
    std::erase(ground.shapes, this);
    ++ground.version;
}

// A road is made of its stretches; an area is one piece.
static size_t CountPieces(std::span<const Vec2> shape, float width) {
    // Four points make three stretches as a road and one piece as an area. A single point counts
    // as one piece, no points as none, so IsOn never gets an empty piece.
    return width > 0 && shape.size() > 1 ? shape.size() - 1 : std::min<size_t>(shape.size(), 1);
}
static std::span<const Vec2> PieceOf(std::span<const Vec2> shape, float width, size_t i) {
    return width > 0 ? shape.subspan(i, std::min<size_t>(shape.size(), 2)) : shape;
}
static bool IsOn(std::span<const Vec2> piece, float width, Vec2 point) {
    if (width > 0) {
        const Vec2 way = piece.back() - piece.front();
        const float length = way.SqrLength();
        // The nearest place on the stretch, held between its ends, which makes them round. With
        // width 2 from (0, 0) to (4, 0), the point (5, 0.5) gets part 1 and a squared distance of
        // 1.25, more than 1, so it is off. A stretch without length would divide by zero and takes
        // its first end.
        const float part = length > 0 ? Clamp01(Dot(point - piece.front(), way) / length) : 0;
        return (piece.front() + way * part - point).SqrLength() <= width * width / 4;
    }
    bool isInside = false;
    for (size_t i = 0, last = piece.size() - 1; i < piece.size(); last = i++) {
        Vec2 a = piece[i], b = piece[last];
        // Counts the edges to the right of the point; an odd number means inside. Because one end
        // has to be above and the other not, level edges drop out before the division by their
        // height, and a corner shared by two edges is not counted twice.
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            isInside = !isInside;
    }
    return isInside;
}

bool GroundShape::Contains(Vec2 point) const {
    const size_t count = CountPieces(placed, width);
    for (size_t i = 0; i < count; ++i) {
        // A road needs so many stretches to come from here to the point, and these need no look. A part of
        // one is left for rounding.
        const float needed =
            width > 0 && longest > 0 ? (Distance(placed[i], point) - width / 2) / longest - 0.01f : 0;
        // With longest 2, width 1 and a point 10.5 away, needed is 4.99: i grows by 3 and the loop
        // adds one more, so the next look is four stretches on. The limit by count keeps the cast
        // in range when longest is tiny.
        if (needed >= 1)
            i += static_cast<size_t>(std::min(needed, static_cast<float>(count))) - 1;
        else if (IsOn(PieceOf(placed, width, i), width, point))
            return true;
    }
    return false;
}

Ground& Ground::Get() { return World::Instance().Service<Ground>(); }
uint32_t Ground::Version() { return Get().version; }

bool Ground::IsGround(Vec2 point) {
    for (const GroundShape* shape : Get().shapes)
        if (!shape->isObstacle && shape->Contains(point)) return true;
    return false;
}
bool Ground::IsObstacle(Vec2 point) {
    for (const GroundShape* shape : Get().shapes)
        if (shape->isObstacle && shape->Contains(point)) return true;
    return false;
}

// Tries 24 directions on eight rings, from the inside out, so a hit is near to within the spacing
// of the samples. For reach 4 the rings lie 0.5 apart. Nothing is returned when none of these
// places is walkable.
std::optional<Vec2> Ground::FindNear(Vec2 point, float reach) {
    constexpr int kRings = 8, kDirections = 24;
    if (IsWalkable(point)) return point;
    for (int ring = 1; ring <= kRings; ++ring)
        for (int i = 0; i < kDirections; ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kDirections;
            const float distance = reach * static_cast<float>(ring) / kRings;
            const Vec2 place = point + Vec2{std::cos(angle), std::sin(angle)} * distance;
            if (IsWalkable(place)) return place;
        }
    return std::nullopt;
}

// ---- the grid ----

int Ground::CellAt(Vec2 point) const {
    float x = (point.x - bounds.x) / kCell, y = (point.y - bounds.y) / kCell;
    // Tested before the cast, which would round -0.5 up to cell 0. Written as a negation so that
    // NaN also ends up outside.
    if (!(x >= 0 && y >= 0 && x < static_cast<float>(columns) && y < static_cast<float>(rows))) return -1;
    return static_cast<int>(y) * columns + static_cast<int>(x);
}

// With bounds at (0, 0) and ten columns, cell 12 is column 2 in row 1, and its middle is (0.5,
// 0.3).
Vec2 Ground::Middle(int cell) const {
    return {bounds.x + (static_cast<float>(cell % columns) + 0.5f) * kCell,
            bounds.y + (static_cast<float>(cell / columns) + 0.5f) * kCell};
}

bool Ground::CanStand(Vec2 from, Vec2 at) {
    constexpr float kVerge = 0.35f;
    Ground& ground = Get();
    ground.Build();
    const auto isMarked = [&ground](const auto& marks, Vec2 point) {
        const int cell = ground.CellAt(point);
        return cell >= 0 && marks[static_cast<size_t>(cell)] != 0;
    };
    const Vec2 way = from - at;
    const float distance = way.Length(), verge = isMarked(ground.steep, from) ? 0 : kVerge;
    // Looks at a place up to kVerge back towards `from`: coming from (0, 0) to (1, 0), it is
    // (0.65, 0). From a steep cell the verge is 0 and `at` itself counts. When both points are the
    // same, `from` is taken, which avoids dividing by zero.
    return isMarked(ground.regions, distance > verge ? at + way * (verge / distance) : from);
}

// Takes the points in, with what lies within reach of them.
static void Widen(Vec2& low, Vec2& high, std::span<const Vec2> points, float reach) {
    for (Vec2 point : points) {
        low = {std::min(low.x, point.x - reach), std::min(low.y, point.y - reach)};
        high = {std::max(high.x, point.x + reach), std::max(high.y, point.y + reach)};
    }
}

void Ground::Build() {
    if (built == version) return;
    built = version;
    Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const GroundShape* shape : shapes)
        if (!shape->isObstacle) Widen(low, high, shape->placed, shape->width / 2);
    // Without any ground, high lies below low; the limit at 0 then gives an empty grid, in which
    // CellAt finds every point outside.
    bounds = {low.x, low.y, std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)};
    columns = static_cast<int>(std::ceil(bounds.w / kCell));
    rows = static_cast<int>(std::ceil(bounds.h / kCell));
    const int count = columns * rows;
    constexpr int kUnknown = -1;
    regions.assign(static_cast<size_t>(count), 0);
    steep.assign(static_cast<size_t>(count), false);
    nodes.assign(static_cast<size_t>(count), {});
    // Clamped before the cast, since obstacles do not widen the bounds and may lie beyond them.
    auto place = [](float distance, int most) {
        return static_cast<int>(std::clamp(distance / kCell, 0.0f, static_cast<float>(most)));
    };
    // Only the cells around each piece are looked at: a map has hundreds of these, and thousands of cells.
    auto mark = [&](const GroundShape& shape, int region) {
        for (size_t i = 0; i < CountPieces(shape.placed, shape.width); ++i) {
            const std::span<const Vec2> piece = PieceOf(shape.placed, shape.width, i);
            Vec2 first = piece.front(), last = first;
            // The extra cell makes up for rounding down and the open upper end. An edge at 1.15
            // would give 5 and leave out column 5, whose middle is at 1.1; with it the limit is 6.
            Widen(first, last, piece, shape.width / 2 + kCell);
            const int right = place(last.x - bounds.x, columns), top = place(last.y - bounds.y, rows);
            for (int row = place(first.y - bounds.y, rows); row < top; ++row)
                for (int column = place(first.x - bounds.x, columns); column < right; ++column) {
                    const auto cell = static_cast<size_t>(row * columns + column);
                    // The middle decides for the whole cell. One that already has this mark is
                    // passed over, so where grounds overlap, the first shape in the list settles
                    // whether it is steep.
                    if (regions[cell] != region && IsOn(piece, shape.width, Middle(row * columns + column)))
                        regions[cell] = region, steep[cell] = shape.isSteep;
                }
        }
    };
    for (const GroundShape* shape : shapes)
        if (!shape->isObstacle) mark(*shape, kUnknown);
    // Obstacles come after all ground, so they close cells no matter in which order the shapes
    // were switched on.
    for (const GroundShape* shape : shapes)
        if (shape->isObstacle) mark(*shape, 0);
    // From each open cell, the ways to its neighbours; not across the corner of a closed one.
    ways.assign(static_cast<size_t>(count), 0);
    for (int cell = 0; cell < count; ++cell) {
        auto isOpen = [&](int dx, int dy) {
            int column = cell % columns + dx, row = cell / columns + dy;
            return column >= 0 && column < columns && row >= 0 && row < rows &&
                   regions[static_cast<size_t>(row * columns + column)] != 0;
        };
        if (!isOpen(0, 0)) continue;
        for (int i = 0; i < 8; ++i) {
            auto [dx, dy] = kDirections[i];
            // A slanting way needs both cells beside it open as well. The rule is the same seen
            // from the other end, so ways lead in both directions, and regions can be compared to
            // tell whether one cell reaches another.
            if (isOpen(dx, dy) && isOpen(dx, 0) && isOpen(0, dy)) ways[static_cast<size_t>(cell)] |= 1 << i;
        }
    }
    int region = 0;
    for (int first = 0; first < count; ++first) {
        if (regions[static_cast<size_t>(first)] != kUnknown) continue;
        cells.assign(1, first);
        regions[static_cast<size_t>(first)] = ++region;
        while (!cells.empty()) {
            int cell = cells.back();
            cells.pop_back();
            for (int i = 0; i < 8; ++i) {
                if (!(ways[static_cast<size_t>(cell)] >> i & 1)) continue;
                // Needs no check of the borders, as a bit in `ways` is set for neighbours within
                // the grid alone.
                int next = cell + kDirections[i].dy * columns + kDirections[i].dx;
                if (regions[static_cast<size_t>(next)] != kUnknown) continue;
                // Numbered when pushed, not when popped, so that no cell gets onto the stack
                // twice.
                regions[static_cast<size_t>(next)] = region;
                cells.push_back(next);
            }
        }
    }
}

bool Ground::IsFree(Vec2 from, Vec2 to) const {
    // Samples lie at most half a cell apart: a distance of 0.25 gives 3 steps and 4 points. With
    // no distance there is one point, and the division is left out.
    const int steps = static_cast<int>(std::ceil(Distance(from, to) / (kCell / 2)));
    for (int i = 0; i <= steps; ++i) {
        int cell = CellAt(Lerp(from, to, steps ? static_cast<float>(i) / static_cast<float>(steps) : 0));
        if (cell < 0 || !regions[static_cast<size_t>(cell)]) return false;
    }
    return true;
}

// Goes through the whole grid when the point's own cell is closed; -1 means that no cell is open.
int Ground::NearestOpen(Vec2 point) const {
    int cell = CellAt(point);
    if (cell >= 0 && regions[static_cast<size_t>(cell)]) return cell;
    int nearest = -1;
    float least = 0;
    for (int i = 0; i < columns * rows; ++i) {
        if (!regions[static_cast<size_t>(i)]) continue;
        float distance = (Middle(i) - point).SqrLength();
        if (nearest < 0 || distance < least) nearest = i, least = distance;
    }
    return nearest;
}

// ---- the way ----

bool Ground::FindPath(Vec2 from, Vec2 to, std::vector<Vec2>& path) {
    Ground& ground = Get();
    ground.Build();
    path.clear();
    if (!IsWalkable(to)) return false;
    if (ground.IsFree(from, to)) return path.push_back(to), true;
    // The destination passed the exact test, but the middle of its cell may still be closed, so it
    // too needs the nearest open one.
    int start = ground.NearestOpen(from), end = ground.NearestOpen(to);
    if (start < 0 || !ground.Search(start, end)) return false;
    // Straight on as far as one sees, instead of from cell to cell.
    Vec2 corner = from, last = from;
    for (int cell : ground.cells) {
        Vec2 next = cell == end ? to : ground.Middle(cell);
        // When the next place is out of sight from the corner, the one before it was the last in
        // sight and becomes the new corner. The first test keeps a corner from being added twice.
        if (last != corner && !ground.IsFree(corner, next)) path.push_back(corner = last);
        last = next;
    }
    path.push_back(to);
    return true;
}

// Leaves the cells of the way in `cells`.
bool Ground::Search(int from, int to) {
    // The loop below has no other end than reaching `to`, so it relies on this test.
    if (regions[static_cast<size_t>(from)] != regions[static_cast<size_t>(to)]) return false;
    // Makes what earlier searches wrote in the nodes out of date, without clearing them.
    ++search;
    const int toColumn = to % columns, toRow = to / columns;
    // Cells wait under the length of the way that leads through them, at least; the last one comes first.
    auto visit = [&](int cell, int column, int row, int cost, int before) {
        Node& node = nodes[static_cast<size_t>(cell)];
        if (node.search == search && (node.isDone || node.cost <= cost)) return;
        node = {search, cost, before, false};
        int dx = std::abs(column - toColumn), dy = std::abs(row - toRow);
        // The least that can remain on an open grid: 5 columns and 2 rows away is 2 slanted and 3
        // straight steps, 28 + 30 = 58, the same as 50 + 8.
        auto length = static_cast<size_t>(cost + kStraight * std::max(dx, dy) +
                                          (kSlanted - kStraight) * std::min(dx, dy));
        if (length >= waiting.size()) waiting.resize(length + 1, -1);
        open.push_back({cell, waiting[length]});
        waiting[length] = static_cast<int>(open.size()) - 1;
    };
    open.clear();
    std::fill(waiting.begin(), waiting.end(), -1);
    visit(from, from % columns, from / columns, 0, -1);
    // The length never has to go back: a step costs at least as much as it takes off the estimate,
    // so nothing new waits under a shorter one.
    for (size_t length = 0;;) {
        if (waiting[length] < 0) {
            ++length;
            continue;
        }
        const Open first = open[static_cast<size_t>(waiting[length])];
        waiting[length] = first.next;
        const int cell = first.cell, column = cell % columns, row = cell / columns;
        Node& node = nodes[static_cast<size_t>(cell)];
        // A cell that was reached again more cheaply still has its older entry waiting; this drops
        // it.
        if (node.isDone) continue;
        node.isDone = true;
        if (cell == to) break;
        for (int i = 0; i < 8; ++i) {
            if (!(ways[static_cast<size_t>(cell)] >> i & 1)) continue;
            auto [dx, dy] = kDirections[i];
            visit(cell + dy * columns + dx, column + dx, row + dy,
                  node.cost + (dx && dy ? kSlanted : kStraight), cell);
        }
    }
    cells.clear();
    // The start has -1 before it, which ends the walk back.
    for (int cell = to; cell >= 0; cell = nodes[static_cast<size_t>(cell)].before) cells.push_back(cell);
    std::reverse(cells.begin(), cells.end());
    return true;
}
