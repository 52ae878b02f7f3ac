/*
 * Moves, arranges and refills content that is larger than its window. A scroll view measures its
 * content against the content's parent, which is the window, and turns drags, glides, wheel turns
 * and set offsets into shifts of the content's position. A grid hashes what its layout depends on
 * and places its children anew when the hash differs. A recycled list remembers where its lines
 * start and gives objects only to those in sight, following the scroll view's offset from frame to
 * frame. Its Reload has to run first, since that counts the entries and sizes the content. Both
 * kinds of list can widen their gaps so that the window's end cuts a line.
 */
#include <bit>

#include "engine/animation/tween.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/line_gaps.h"
#include "engine/canvas/touch_delay.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(ScrollView);
REGISTER_COMPONENT(Grid);
REGISTER_COMPONENT(RecycledList);

// ---- scroll view ----

constexpr float kPull = 15;        // how fast a soft end draws back, per second
constexpr float kSlowest = 4;      // reference pixels a second; below it, a list stands
constexpr float kGliding = 100;    // and above it, nobody can aim at what lies on it
constexpr float kSoftness = 0.4f;  // part of the window by which an end gives way

void ScrollView::Describe(Type<ScrollView>& t) {
    t.Base<Selectable>();
    t.Field("content", &ScrollView::content);
    t.Field("isHorizontal", &ScrollView::isHorizontal);
    t.Field("isVertical", &ScrollView::isVertical);
    t.Field("deceleration", &ScrollView::deceleration);
    t.Field("isBounded", &ScrollView::isBounded);
    t.Field("closestHeight", &ScrollView::closestHeight);
    t.Field("changed", &ScrollView::changed);
    t.Field("released", &ScrollView::released);
}

// Window and content along one axis, in the content's parent.
struct ScrollView::Span {
    float windowLow, windowHigh;
    float low, high;
    float Hidden() const { return (high - low) - (windowHigh - windowLow); }
    // The half unit absorbs rounding, and whoever divides by Hidden() after this check never
    // divides by zero.
    bool Fits() const { return Hidden() < 0.5f; }
    // By how much the content has left its place: below 0 when it has to move up or right.
    float Overshoot() const {
        // Short content has to lie inside the window, long content has to cover it. With a window
        // of 0 to 100, content from 10 to 310 gives 10: a bare strip at its low end.
        if (Fits()) return low < windowLow ? low - windowLow : std::max(0.0f, high - windowHigh);
        return low > windowLow ? low - windowLow : std::min(0.0f, high - windowHigh);
    }
};

// Needs content that has a parent, so callers check `content` first.
ScrollView::Span ScrollView::SpanOf(int axis) const {
    const SceneObject& parent = *content->Parent();
    Rect window = parent.LocalRect(), own = content->LocalRect();
    // Not by way of the world: a popup that begins to open has no size there.
    Vec2 origin = content->Position();
    // A position counts from the anchor's point in the parent, so that point is added to get the
    // parent's own coordinates.
    if (content->HasRect()) origin += Vec2{window.x, window.y} + content->Layout().Anchor() * window.Size();
    Vec2 scale = content->Scale();
    if (axis == 0)
        return {window.x, window.Right(), origin.x + own.x * scale.x, origin.x + own.Right() * scale.x};
    return {window.y, window.Top(), origin.y + own.y * scale.y, origin.y + own.Top() * scale.y};
}

void ScrollView::MoveContent(Vec2 by) { content->SetPosition(content->Position() + by); }

Vec2 ScrollView::WindowSize() const { return content ? content->Parent()->Size() : Vec2{}; }

// 0 is the left or lower end, 1 the right or upper one; content that fits reports its start, left
// and top. Window 0 to 100 and content -50 to 250 hide 200, so x is 50 / 200 = 0.25.
Vec2 ScrollView::NormalizedPosition() const {
    if (!content) return {0, 1};
    Span x = SpanOf(0), y = SpanOf(1);
    return {x.Fits() ? 0 : (x.windowLow - x.low) / x.Hidden(),
            y.Fits() ? 1 : (y.windowLow - y.low) / y.Hidden()};
}

// Nothing is clamped here: a value outside 0 to 1 leaves the content past its end, and Frame draws
// it back if it is bounded. An axis that fits stays where it is.
void ScrollView::SetNormalizedPosition(Vec2 value) {
    if (!content) return;
    StopMoving();
    Span x = SpanOf(0), y = SpanOf(1);
    Vec2 by;
    if (isHorizontal && !x.Fits()) by.x = x.windowLow - value.x * x.Hidden() - x.low;
    if (isVertical && !y.Fits()) by.y = y.windowLow - value.y * y.Hidden() - y.low;
    MoveContent(by);
}

// How far the list has gone on from its left and upper ends, in units of the parent; below 0 while
// it is pulled past them.
Vec2 ScrollView::Offset() const {
    if (!content) return {};
    Span x = SpanOf(0), y = SpanOf(1);
    return {x.windowLow - x.low, y.high - y.windowHigh};
}

void ScrollView::SetOffset(Vec2 value) {
    if (!content) return;
    StopMoving();
    Span x = SpanOf(0), y = SpanOf(1);
    Vec2 by;
    // Content moves left to go on to the right, but up to go on downwards, hence the opposite
    // signs. The inner max keeps the range valid when the content is smaller than the window,
    // which then lands at its start.
    if (isHorizontal) by.x = x.windowLow - x.low - std::clamp(value.x, 0.0f, std::max(0.0f, x.Hidden()));
    if (isVertical) by.y = y.windowHigh - y.high + std::clamp(value.y, 0.0f, std::max(0.0f, y.Hidden()));
    MoveContent(by);
}

// A rest in `dragged` would come back as speed in the next held frame, so both go.
void ScrollView::StopMoving() { speed = dragged = {}; }

void ScrollView::SetZoom(float scale, float x) {
    if (!content) return;
    // The point of the content that lies at `x` in the window stays there. Offset 100 and x 50 at
    // scale 1 keep point 150; at scale 2 the offset becomes 300 - 50 = 250.
    const float kept = (Offset().x + x) / content->Scale().x;
    content->SetScale({scale, scale});
    SetOffset({kept * scale - x, 0});
}

// The answer tells whether the turn was used; if not, the caller can offer it to a list further
// out.
bool ScrollView::OnWheel(Vec2 screen, float notches) {
    constexpr float kNotch = 96, kZoomNotch = 1.06f;
    if (closestHeight > 0) {
        const float height = WindowSize().y, wanted = content->Scale().x * std::pow(kZoomNotch, notches);
        // The smallest scale fits the whole height into the window, the largest shows
        // `closestHeight` of it: window 600, content 1200 and closest 300 give 0.5 to 2. The clamp
        // needs `closestHeight` to be no more than the content's height.
        SetZoom(std::clamp(wanted, height / content->Size().y, height / closestHeight),
                FromScreen(screen).x - Object().LocalRect().x);
        return true;
    }
    // TakesDrag comes first because it also checks `content`, which SpanOf needs. With both axes
    // free it says yes if either overflows, so the vertical one is asked again.
    const bool isDown = TakesDrag({0, 1}) && isVertical && !SpanOf(1).Fits();
    if (!isDown && !TakesDrag({1, 0})) return false;
    const Vec2 by = (isDown ? Vec2{0, 1} : Vec2{1, 0}) * (-notches * kNotch);
    if (isBounded) SetOffset(Offset() + by);
    // Told as the way a finger would have moved the content, the same sense as `way`. Without
    // bounds this is all that happens, and the content stays.
    released({-by.x, by.y});
    return true;
}

bool ScrollView::TakesDrag(Vec2 direction) const {
    if (!content) return false;
    bool isSideways = std::abs(direction.x) > std::abs(direction.y);
    if (isHorizontal && isVertical) return !SpanOf(0).Fits() || !SpanOf(1).Fits();
    // A list with one axis refuses drags across it, so that a list around it can take them. An
    // exact diagonal counts as vertical.
    return isSideways ? isHorizontal && !SpanOf(0).Fits() : isVertical && !SpanOf(1).Fits();
}

void ScrollView::OnPress(Vec2) {
    StopMoving();
    isHeld = true;
    way = {};
}
void ScrollView::OnRelease(Vec2) {
    isHeld = false;
    if (way != Vec2{}) released(way);
}
// Unlike a release this tells nobody, but Frame still glides on and draws back a soft end.
void ScrollView::OnCancel() { isHeld = false; }

void ScrollView::OnDrag(Vec2, Vec2 moved) {
    if (!content) return;
    // `moved` is a distance and not a point: subtracting the image of the origin removes the shift
    // of the conversion.
    Vec2 move = FromScreen(moved) - FromScreen({});
    way += move;
    // Past an end the content follows less and less.
    auto soften = [this](int axis, float distance) {
        Span span = SpanOf(axis);
        if (span.Fits()) return 0.0f;
        float beyond = isBounded ? span.Overshoot() : 0;
        // On the way back from an end the content follows the finger fully.
        if (beyond == 0 || beyond * distance < 0) return distance;
        float room = (span.windowHigh - span.windowLow) * kSoftness;
        // In a window of 500 the room is 200. With 50 beyond, a move of 10 gives 10 * 0.6 * 0.75 =
        // 4.5; at 200 beyond nothing moves any more.
        return distance * 0.6f * std::max(0.0f, 1 - std::abs(beyond) / room);
    };
    Vec2 by{isHorizontal ? soften(0, move.x) : 0, isVertical ? soften(1, move.y) : 0};
    MoveContent(by);
    // Several drags can come in one frame; Frame turns their sum into speed and clears it.
    dragged += by;
}

void ScrollView::Frame() {
    if (!content) return;
    float time = World::Instance().FrameTime();
    // The time is divided by below.
    if (time <= 0) return;
    if (isHeld) {
        // A finger that rests before it lifts throws nothing.
        speed = Lerp(speed, dragged / time, std::min(1.0f, time * 20));
        dragged = {};
    } else {
        auto glide = [&](int axis, float& velocity) {
            float beyond = isBounded ? SpanOf(axis).Overshoot() : 0;
            if (beyond == 0) {
                // `deceleration` is the part of the speed left after a second, whatever the frame
                // rate: 0.25 leaves half after half a second.
                velocity *= std::pow(deceleration, time);
                if (std::abs(velocity) < kSlowest) velocity = 0;
                return velocity * time;
            }
            // Drawn back without swinging over.
            float fade = std::exp(-kPull * time), drive = velocity + kPull * beyond;
            // The exact course of a critically damped spring, so a long frame cannot make it swing
            // or burst. From 30 beyond at rest, 0.1 s leaves (30 + 45) * 0.223, about 16.7.
            float next = (beyond + drive * time) * fade;
            velocity = (velocity - kPull * drive * time) * fade;
            // The curve only approaches the end, so the last half unit is taken in one step.
            if (std::abs(next) < 0.5f && std::abs(velocity) < kSlowest * kPull) next = velocity = 0;
            return next - beyond;
        };
        Vec2 by{isHorizontal ? glide(0, speed.x) : 0, isVertical ? glide(1, speed.y) : 0};
        if (by != Vec2{}) MoveContent(by);
        if (speed.Length() > kGliding) TouchDelay::BeginWhileMoving(*content);
    }
    Vec2 place = NormalizedPosition();
    // Compares places and not causes: an offset set by code or content of a new size is told as
    // well.
    if (place == told) return;
    told = place;
    changed(place);
}

// `starts` must not be empty, and each distance in it includes `spacing`.
float WiderGap(const std::vector<float>& starts, float spacing, float window, float most) {
    constexpr float kLeast = 0.25f, kMost = 0.6f;  // parts of a line that look cut
    if (window <= 0 || starts.back() - spacing < window + 0.5f) return 0;
    // The last line that starts within the window. The check above ensures that a further start
    // follows it, which `length` needs.
    auto last = static_cast<size_t>(std::ranges::upper_bound(starts, window) - starts.begin() - 1);
    auto length = [&](size_t line) { return starts[line + 1] - starts[line] - spacing; };
    const float part = (window - starts[last]) / length(last);
    if (part >= kLeast && part <= kMost) return 0;
    if (part < kLeast && last > 0) --last;
    const float wider =
        last < 2 ? 0 : (window - kMost * length(last) - starts[last]) / static_cast<float>(last);
    return wider > most ? 0 : wider;
}

// ---- grid ----

void Grid::Describe(Type<Grid>& t) {
    t.Base<Component>();
    t.Field("cell", &Grid::cell);
    t.Field("spacing", &Grid::spacing);
    t.Field("padding", &Grid::padding);
    t.Field("columns", &Grid::columns);
    t.Field("align", &Grid::align);
    t.Field("fitsContent", &Grid::fitsContent);
}

void Grid::OnEnable() {
    // A signature is never 0, so the next turn arranges in any case.
    arranged = 0;
    World::Instance().On(Turn::RealMotion).Add({this, &Grid::ArrangeChanged});
}
void Grid::OnDisable() { World::Instance().On(Turn::RealMotion).Remove({this, &Grid::ArrangeChanged}); }

// What is in sight of a grid that is scrolled up and down; 0 for the others.
static float WindowOf(const SceneObject& grid) {
    const ScrollView* view = grid.Parent() ? grid.Parent()->Get<ScrollView>() : nullptr;
    const bool isScrolled = view && view->isVertical && view->content.Get() == &grid;
    // Divided by the scale, since the window is measured in the parent's units and the lines in
    // the grid's own.
    return isScrolled ? view->WindowSize().y / grid.Scale().y : 0;
}

// What is not folded in here does not cause a new arrangement by itself. The children's handles
// are, so exchanging two of the same size counts too.
uint64_t Grid::Signature() const {
    uint64_t hash = 14695981039346656037u;
    auto add = [&hash](auto... numbers) {
        ((hash = (hash ^ std::bit_cast<uint32_t>(numbers)) * 1099511628211u), ...);
    };
    Vec2 size = Object().Size();
    add(cell.x, cell.y, spacing.x, spacing.y, padding.x, padding.y, padding.w, padding.h, columns,
        static_cast<int>(align), size.x, size.y, WindowOf(Object()));
    for (int i = 0; i < Object().ChildCount(); ++i) {
        const SceneObject& child = Object().Child(i);
        if (!child.IsSelfActive()) continue;
        Vec2 childSize = child.Size();
        add(child.GetHandle().slot, child.GetHandle().generation, childSize.x, childSize.y);
    }
    return hash | 1;
}

void Grid::ArrangeChanged() {
    // A grid inside a grid first finds its own size.
    for (int i = 0; i < Object().ChildCount(); ++i)
        if (Grid* inner = Object().Child(i).Get<Grid>(); inner && inner->IsActive()) inner->ArrangeChanged();
    if (Signature() != arranged) Arrange();
}

// Places the lower left corner of a child, whatever its anchors and pivot.
static void PutCorner(SceneObject& child, Vec2 corner) {
    const RectLayout& layout = child.Layout();
    Rect outer = child.Parent()->LocalRect();
    // The reverse of how a position is read: from the corner to the pivot, then relative to the
    // anchor's point in the parent.
    child.SetPosition(corner + layout.pivot * child.Size() - Vec2{outer.x, outer.y} -
                      layout.Anchor() * outer.Size());
}

void Grid::Arrange() {
    struct Line {
        int first, end;
        Vec2 size;
    };
    std::vector<SceneObject*> shown;
    for (int i = 0; i < Object().ChildCount(); ++i)
        if (SceneObject& child = Object().Child(i); child.IsSelfActive() && child.HasRect())
            shown.push_back(&child);

    auto sizeOf = [this](const SceneObject& child) {
        Vec2 own = child.Size();
        return Vec2{cell.x > 0 ? cell.x : own.x, cell.y > 0 ? cell.y : own.y};
    };

    // The padding's four numbers: left, bottom, right, top.
    float room = Object().Size().x - padding.x - padding.w;
    std::vector<Line> lines;
    Vec2 all;
    for (int i = 0; i < static_cast<int>(shown.size()); ++i) {
        Vec2 size = sizeOf(*shown[static_cast<size_t>(i)]);
        bool isFull =
            !lines.empty() && (columns > 0 ? i - lines.back().first >= columns
                                           : lines.back().size.x + spacing.x + size.x > room + 0.5f);
        // Begins one gap below zero, because each child adds a gap before itself: two of 100 with
        // spacing 10 give -10 + 110 + 110 = 210. A child wider than the room still gets a line.
        if (lines.empty() || isFull) lines.push_back({i, i, {-spacing.x, 0}});
        Line& line = lines.back();
        line.end = i + 1;
        line.size = {line.size.x + spacing.x + size.x, std::max(line.size.y, size.y)};
        all.x = std::max(all.x, line.size.x);
    }
    std::vector<float> starts{0};
    for (const Line& line : lines) starts.push_back(starts.back() + line.size.y + spacing.y);
    // The lines begin below the upper padding, so that part of the window is not theirs.
    const float gap = spacing.y + WiderGap(starts, spacing.y, WindowOf(Object()) - padding.h);
    for (const Line& line : lines) all.y += line.size.y + gap;
    if (!lines.empty()) all.y -= gap;

    const auto [across, down] = PartOf(align);
    if (fitsContent) {
        Vec2 before = Object().Size();
        Vec2 own = all + Vec2{padding.x + padding.w, padding.y + padding.h};
        // Without fixed columns the width decides where lines break, so it must not follow from
        // them.
        if (columns == 0) own.x = before.x;
        Object().SetSize(own);
        // A list grows downwards, a centred row to both sides.
        Vec2 fixed = Vec2{across, 1 - down} - Object().Layout().pivot;
        // Moves the pivot so that the aligned edge stays. Aligned to the top with the pivot in the
        // middle, growing from 100 to 300 shifts it by 0.5 * -200 = -100, and the upper edge
        // stands still.
        Object().SetPosition(Object().Position() + fixed * (before - own) * Object().Scale());
    }

    // Read only now, since fitting may have changed the size.
    Rect area = Object().LocalRect();
    area = {area.x + padding.x, area.y + padding.y, area.w - padding.x - padding.w,
            area.h - padding.y - padding.h};
    float top = area.Top() - (area.h - all.y) * down;
    // Cells of one size stand below each other, also in a last line that is shorter.
    bool isEven = cell.x > 0;
    for (const Line& line : lines) {
        float x = area.x + (area.w - (isEven ? all.x : line.size.x)) * across;
        for (int i = line.first; i < line.end; ++i) {
            SceneObject& child = *shown[static_cast<size_t>(i)];
            child.SetSize(sizeOf(child));
            PutCorner(child, {x, top - (line.size.y + child.Size().y) / 2});
            x += child.Size().x + spacing.x;
        }
        top -= line.size.y + gap;
    }
    // Taken after the work, because the sizes set above are part of it; an earlier one would
    // differ in the next turn and arrange again.
    arranged = Signature();
}

// ---- recycled list ----

void RecycledList::Describe(Type<RecycledList>& t) {
    t.Base<Component>();
    t.Field("scroll", &RecycledList::scroll);
    t.Field("cell", &RecycledList::cell);
    t.Field("spacing", &RecycledList::spacing);
    t.Field("columns", &RecycledList::columns);
}

static bool IsSideways(const ScrollView& scroll) { return scroll.isHorizontal && !scroll.isVertical; }

// Needs `scroll` with its content, `cell`, and at least one column, without which the loop over
// the lines would not end. Call it when the data changes: cells in sight are otherwise not filled
// again.
void RecycledList::Reload(bool keepsPlace) {
    SceneObject& content = *scroll->content;
    bool isSideways = IsSideways(*scroll);
    Vec2 offset = keepsPlace ? scroll->Offset() : Vec2{};
    total = count ? std::max(0, count()) : 0;
    starts.assign(1, 0);
    for (int first = 0; first < total; first += columns) {
        float length = isSideways ? cell->Size().x : cell->Size().y;
        // The first entry of a line sets the length of the whole line.
        if (cellSize) length = cellSize(first);
        starts.push_back(starts.back() + length + spacing);
    }
    const float wider = isSideways ? 0 : WiderGap(starts, spacing, scroll->WindowSize().y);
    // Each start moves by the gaps before it, and so does the end mark. Three lines of 100 with
    // spacing 10 and 5 more give 0, 115, 230, 345, and a content of 345 - 15 = 330.
    for (size_t line = 0; line < starts.size(); ++line) starts[line] += static_cast<float>(line) * wider;
    Vec2 size = content.Size();
    (isSideways ? size.x : size.y) = std::max(0.0f, starts.back() - spacing - wider);
    content.SetSize(size);
    // Only after the new size, against which the offset is clamped; a shorter list thus ends up at
    // its end.
    scroll->SetOffset(offset);
    // The last one is used again first: so each entry keeps its cell, and a quick finger finds it again.
    std::ranges::sort(cells, std::greater{}, &Cell::index);
    // Emptying `cells` makes ShowCells hand out and fill everything in sight anew.
    for (const Cell& old : std::exchange(cells, {})) {
        if (!old.object) continue;
        old.object->SetActive(false);
        spare.push_back(old.object);
    }
    ShowCells();
}

void RecycledList::JumpTo(int index) {
    if (total == 0) return;
    float start = starts[static_cast<size_t>(std::clamp(index, 0, total - 1) / columns)];
    // Only an axis that scrolls uses its number. Near the end the offset is clamped, so the entry
    // need not stand at the very start.
    scroll->SetOffset({start, start});
    ShowCells();
}

void RecycledList::JumpTo(int index, float seconds, Action done) {
    Tween::Stop(Object());
    const Vec2 from = scroll->Offset();
    // Jumps first to learn the clamped goal, then place(0) goes back to where the glide begins.
    JumpTo(index);
    if (seconds <= 0) return done();
    const Vec2 to = scroll->Offset();
    auto place = [this, from, to](float part) {
        scroll->SetOffset(Lerp(from, to, part));
        ShowCells();
    };
    place(0);
    Tween::Value(Object(), 0, 1, seconds, place).RealTime().SetEase(Ease::OutQuad).OnEnd(std::move(done));
}

int RecycledList::FirstVisibleIndex() const {
    // Cells are appended as they come into sight, so their order says nothing about their index.
    auto first = std::min_element(cells.begin(), cells.end(),
                                  [](const Cell& a, const Cell& b) { return a.index < b.index; });
    return first == cells.end() ? -1 : first->index;
}

SceneObject* RecycledList::VisibleCell(int index) const {
    for (const Cell& shown : cells)
        if (shown.index == index) return shown.object.Get();
    return nullptr;
}

void RecycledList::Frame() { ShowCells(); }

void RecycledList::Place(int index, SceneObject& object) {
    SceneObject& content = *scroll->content;
    Rect area = content.LocalRect();
    Vec2 size = object.Size();
    float start = starts[static_cast<size_t>(index / columns)];
    auto column = static_cast<float>(index % columns);
    // With three columns this is 1, 0, -1, with two 0.5 and -0.5. The signs below put the first
    // column at the top of a sideways list and at the left of the others.
    float lines = static_cast<float>(columns - 1) / 2 - column;  // away from the middle
    if (IsSideways(*scroll))
        PutCorner(object, {area.x + start, area.Center().y - size.y / 2 + lines * (size.y + spacing)});
    else
        PutCorner(object,
                  {area.Center().x - size.x / 2 - lines * (size.x + spacing), area.Top() - start - size.y});
}

void RecycledList::ShowCells() {
    if (!scroll || !scroll->content || starts.empty()) return;
    bool isSideways = IsSideways(*scroll);
    float from = isSideways ? scroll->Offset().x : scroll->Offset().y;
    float to = from + (isSideways ? scroll->WindowSize().x : scroll->WindowSize().y);
    // The first line that ends behind the upper edge, and the first that begins behind the lower one.
    auto first = std::upper_bound(starts.begin() + 1, starts.end(), from) - starts.begin() - 1;
    auto end = std::lower_bound(starts.begin(), starts.end() - 1, to) - starts.begin();
    // The last line may be short, and a list pulled past its end can have no line in sight.
    int begin = std::min(total, static_cast<int>(first) * columns);
    int stop = std::min(total, static_cast<int>(end) * columns);

    // Before new cells are handed out, so that what has just left can be used again at once.
    // Objects destroyed elsewhere are only forgotten.
    std::erase_if(cells, [&](const Cell& shown) {
        if (!shown.object) return true;
        if (shown.index >= begin && shown.index < stop) return false;
        shown.object->SetActive(false);
        spare.push_back(shown.object);
        return true;
    });
    for (int i = begin; i < stop; ++i) {
        // A cell that stays in sight is neither placed nor filled again.
        if (VisibleCell(i)) continue;
        while (!spare.empty() && !spare.back()) spare.pop_back();
        Ref<SceneObject> object;
        if (spare.empty()) {
            object = &cell->Instantiate(*scroll->content);
        } else {
            object = spare.back();
            spare.pop_back();
        }
        cells.push_back({i, object});
        if (cellSize) {
            Vec2 size = object->Size();
            (isSideways ? size.x : size.y) = cellSize(i);
            object->SetSize(size);
        }
        // After the size is set, since the corner is worked out from it.
        Place(i, *object);
        object->SetActive(true);
        if (fill) fill(i, *object);
    }
}
