#include "engine/physics/overlap.h"

#include <bit>
#include <cstring>

#include "engine/scene/world.h"

REGISTER_COMPONENT(CircleArea);
REGISTER_COMPONENT(BoxArea);

// ---- areas ----

static int lastId = 0;

Area::Area(bool isBox) : id(++lastId), isBox(isBox) {}

void Area::Describe(Type<Area>& t) {
    t.Base<Component>();
    t.Field("offset", &Area::offset);
    t.Field("isSwept", &Area::isSwept);
}
void CircleArea::Describe(Type<CircleArea>& t) {
    t.Base<Area>();
    t.Field("radius", &CircleArea::radius);
}
void BoxArea::Describe(Type<BoxArea>& t) {
    t.Base<Area>();
    t.Field("size", &BoxArea::size);
}

void Area::OnEnable() { Overlap::Get().Add(*this); }
void Area::OnDisable() { Overlap::Get().Remove(*this); }

bool Area::Contains(Vec2 point) const { return Overlap::Touches(Overlap::ShapeOf(*this), {.center = point}); }

// ---- shapes ----

inline Vec2 Overlap::CenterOf(const Area& area, const Matrix& place) {
    return area.offset == Vec2{} ? place.origin : place.Apply(area.offset);
}

inline float Overlap::RadiusOf(const CircleArea& area, const Matrix& place) {
    float scale = std::max(place.x.SqrLength(), place.y.SqrLength());
    return scale == 1 ? area.radius : area.radius * std::sqrt(scale);
}

Overlap::Shape Overlap::ShapeOf(const Area& area) {
    const Matrix& place = area.Object().Transform();
    Shape shape{.center = CenterOf(area, place)};
    if (area.isBox)
        SetBox(shape, static_cast<const BoxArea&>(area).size, place);
    else
        shape.radius = RadiusOf(static_cast<const CircleArea&>(area), place);
    return shape;
}

void Overlap::SetBox(Shape& shape, Vec2 size, const Matrix& place) {
    float width = place.x.Length(), height = place.y.Length();
    if (size.x * width <= 0 || size.y * height <= 0) return;
    shape.right = place.x / width;
    shape.half = Vec2{size.x * width, size.y * height} / 2;
    shape.radius = shape.half.Length();
}

// As seen by somebody who stands in the middle of the box and looks along its width.
static Vec2 Local(Vec2 way, Vec2 right) { return {Dot(way, right), right.x * way.y - right.y * way.x}; }

bool Overlap::Touches(const Shape& a, const Shape& b) {
    Vec2 way = b.center - a.center;
    float reach = a.radius + b.radius;
    if (way.SqrLength() >= reach * reach) return false;
    bool isBoxA = a.half != Vec2{}, isBoxB = b.half != Vec2{};
    if (!isBoxA && !isBoxB) return true;
    if (!isBoxA) return Touches(b, a);
    Vec2 local = Local(way, a.right);
    Vec2 distance{std::abs(local.x), std::abs(local.y)};
    if (!isBoxB) {
        Vec2 beyond{std::max(0.0f, distance.x - a.half.x), std::max(0.0f, distance.y - a.half.y)};
        return beyond == Vec2{} || beyond.SqrLength() < b.radius * b.radius;
    }
    // Two boxes are apart when a line along one of their sides lies between them.
    Vec2 turn = Local(b.right, a.right);
    float c = std::abs(turn.x), s = std::abs(turn.y);
    if (distance.x >= a.half.x + b.half.x * c + b.half.y * s) return false;
    if (distance.y >= a.half.y + b.half.x * s + b.half.y * c) return false;
    Vec2 other = Local(way, b.right);
    return std::abs(other.x) < b.half.x + a.half.x * c + a.half.y * s &&
           std::abs(other.y) < b.half.y + a.half.x * s + a.half.y * c;
}

// ---- who is there ----

static uint64_t Bit(size_t slot) { return uint64_t{1} << slot % 64; }

// In ascending order.
template <class F>
static void ForEachBit(const std::vector<uint64_t>& bits, F visit) {
    for (size_t word = 0; word < bits.size(); ++word)
        for (uint64_t left = bits[word]; left; left &= left - 1)
            visit(word * 64 + static_cast<size_t>(std::countr_zero(left)));
}

Overlap& Overlap::Get() { return Scene().Service<Overlap>(); }

Overlap::Overlap() { Scene().On(Turn::Overlap).Add({this, &Overlap::Step}); }

void Overlap::Meet(int layer, int other) {
    Overlap& overlap = Get();
    overlap.meets[layer] |= 1u << other;
    overlap.meets[other] |= 1u << layer;
}

void Overlap::Add(Area& area) {
    if (freeSlots.empty()) {
        freeSlots.push_back(slots.size());
        slots.emplace_back();
    }
    area.slot = static_cast<int>(freeSlots.back());
    freeSlots.pop_back();
    slots[static_cast<size_t>(area.slot)] = {.area = &area,
                                             .object = &area.Object(),
                                             .ref = &area,
                                             .id = area.id,
                                             .isLive = true,
                                             .isBox = area.isBox};
    used.resize((slots.size() + 63) / 64);
    used[static_cast<size_t>(area.slot) / 64] |= Bit(static_cast<size_t>(area.slot));
    standing.push_back({0, static_cast<uint32_t>(area.slot)});
}

// It keeps its place until the next step has told everyone that it left. When it is switched on again before
// that, it enters anew.
void Overlap::Remove(Area& area) {
    Slot& slot = slots[static_cast<size_t>(area.slot)];
    slot.isLive = false;
    slot.isMuted = !area.Object().IsActive();
    leftSlots.push_back(static_cast<size_t>(area.slot));
    area.slot = -1;
}

static constexpr size_t kGroup = 16;  // as many as are tested at once

uint32_t Overlap::LayersMeeting(const Slot& slot) const {
    return slot.layer ? meets[std::countr_zero(slot.layer)] : 0;
}

void Overlap::Refresh() {
    now.resize(used.size());
    heard.assign(used.size(), 0);
    uint32_t heardLayers = 0;
    ForEachBit(used, [&](size_t i) {
        Slot& slot = slots[i];
        if (slot.row >= 0) heard[i / 64] |= Bit(i);
        slot.layer = 0;
        if (!slot.isLive) return;
        // Areas and objects lie all over the memory: the next ones are on their way while this one is looked
        // at.
        const Slot& soon = slots[std::min(i + 7, slots.size() - 1)];
        __builtin_prefetch(&soon.area->exited);
        __builtin_prefetch(&soon.area->isSwept);
        __builtin_prefetch(&soon.object->layer);
        const Area& area = *slot.area;
        const SceneObject& object = *slot.object;
        int onLayer = object.layer;
        slot.isHeard = !area.entered.IsEmpty() || !area.exited.IsEmpty();
        if (onLayer < 0 || onLayer >= kLayers || !meets[onLayer]) {  // it is there for fingers alone
            slot.hasLast = false;
            return;
        }
        const Matrix& place = object.Transform();
        Vec2 center = CenterOf(area, place);
        slot.last = slot.hasLast ? slot.center : center;
        slot.hasLast = true;
        slot.center = center;
        slot.radius =
            slot.isBox ? ShapeOf(area).radius : RadiusOf(static_cast<const CircleArea&>(area), place);
        slot.isSwept = area.isSwept;
        if (slot.radius <= 0) return;
        slot.layer = 1u << onLayer;
        if (!slot.isHeard) return;
        heardLayers |= slot.layer;
        heard[i / 64] |= Bit(i);
    });
    touched.resize(std::max(touched.size(), standing.size() + kGroup));
    company.resize(touched.size());
    // Nobody walks far in one step, so that few change places.
    for (size_t i = 0; i < standing.size(); ++i) {
        const Slot& slot = slots[standing[i].slot];
        const bool isSeen = LayersMeeting(slot) & heardLayers;
        standing[i].strip = isSeen ? StripOf(slot.center.x) : kStrips;
        for (size_t j = i; j > 0 && standing[j].strip < standing[j - 1].strip; --j)
            std::swap(standing[j], standing[j - 1]);
    }
    for (uint32_t layers = heardLayers; layers; layers &= layers - 1) {
        Crowd& crowd = crowds[std::countr_zero(layers)];
        crowd.MakeRoom(standing.size() + kGroup);
        crowd.size = 0, crowd.stripCount = 0, crowd.largest = 0, crowd.hasBox = false;
    }
    for (const Standing& one : standing) {
        if (one.strip == kStrips) break;
        const Slot& slot = slots[one.slot];
        for (uint32_t viewers = LayersMeeting(slot) & heardLayers; viewers; viewers &= viewers - 1) {
            Crowd& crowd = crowds[std::countr_zero(viewers)];
            crowd.BeginStrips(one.strip + 1);
            crowd.x[crowd.size] = slot.center.x;
            crowd.y[crowd.size] = slot.center.y;
            crowd.radius[crowd.size] = slot.radius;
            crowd.slots[crowd.size++] = one.slot;
            crowd.largest = std::max(crowd.largest, slot.radius);
            crowd.hasBox |= slot.isBox;
        }
    }
    // Whole groups, so that none is tested on its own; nobody reaches those that fill them up.
    constexpr float kFar = 1e15f;
    for (uint32_t layers = heardLayers; layers; layers &= layers - 1) {
        Crowd& crowd = crowds[std::countr_zero(layers)];
        crowd.BeginStrips(kStrips + 1);
        std::fill_n(&crowd.x[crowd.size], kGroup, kFar);
    }
}

// ---- the step ----

void Overlap::Step() {
    Refresh();
    exits.clear();
    enters.clear();
    ForEachBit(heard, [this](size_t i) {
        Slot& slot = slots[i];
        if (slot.row < 0) {
            if (freeRows.empty()) {
                freeRows.push_back(static_cast<int>(rows.size()));
                rows.emplace_back().reserve(32);  // for as many areas as a large battle has
            }
            slot.row = freeRows.back();
            freeRows.pop_back();
        }
        std::vector<uint64_t>& row = rows[static_cast<size_t>(slot.row)];
        row.resize(now.size());
        if (!slot.isMuted && slot.isHeard && FindInside(i)) Compare(i);
        if (slot.isLive && slot.isHeard) return;
        std::fill(row.begin(), row.end(), uint64_t{0});
        freeRows.push_back(slot.row);
        slot.row = slot.inside = -1;
    });
    // Everyone knows by now that they left.
    for (size_t slot : leftSlots) used[slot / 64] &= ~Bit(slot);
    if (!leftSlots.empty())
        std::erase_if(standing, [this](const Standing& one) { return !slots[one.slot].isLive; });
    freeSlots.insert(freeSlots.end(), leftSlots.begin(), leftSlots.end());
    leftSlots.clear();
    Deliver();
}

// Plain numbers in a row and no branches, so that the compiler tests several at once: for some hundred units
// that is faster than any grid. Most machines can test eight.
#ifdef __x86_64__
__attribute__((target_clones("avx2", "default")))
#endif
static void TestAll(size_t count, const float* __restrict x, const float* __restrict y,
                    const float* __restrict radius, Vec2 center, float reach, uint8_t* __restrict inside) {
    for (size_t i = 0; i < count; ++i) {
        float dx = x[i] - center.x, dy = y[i] - center.y, sum = radius[i] + reach;
        inside[i] = dx * dx + dy * dy < sum * sum;
    }
}

// Answers whether it is somebody else than before.
bool Overlap::FindInside(size_t listener) {
    Slot& slot = slots[listener];
    auto isAsBefore = [&](int inside) { return std::exchange(slot.inside, inside) == inside; };
    if (!slot.layer) {
        std::fill(now.begin(), now.end(), uint64_t{0});
        return !isAsBefore(0);
    }
    Vec2 center = slot.center;
    float reach = slot.radius;
    // For a shot, first whatever the circle around its whole way touches.
    bool isSwept = slot.isSwept && slot.last != center;
    if (isSwept) {
        reach += Distance(slot.last, center) / 2;
        center = (slot.last + center) / 2;
    }
    const Crowd& crowd = crowds[std::countr_zero(slot.layer)];
    const float far = reach + crowd.largest + 0.01f;  // sums are rounded
    const size_t first = crowd.begins[StripOf(center.x - far)],
                 end = crowd.begins[StripOf(center.x + far) + 1];
    const size_t count = (end - first + kGroup - 1) / kGroup * kGroup;
    const bool areAllRound = !isSwept && !slot.isBox && !crowd.hasBox;
    TestAll(count, &crowd.x[first], &crowd.y[first], &crowd.radius[first], center, reach, touched.data());
    const uint32_t* const tested = crowd.slots.data() + first;
    const uint64_t* const before = rows[static_cast<size_t>(slot.row)].data();
    size_t inside = 0;
    uint64_t isNew = 0;
    for (size_t group = 0; group < count; group += 8) {
        uint64_t found;  // eight of them, a byte for each
        std::memcpy(&found, touched.data() + group, 8);
        for (; found; found &= found - 1) {
            const uint32_t i = tested[group + static_cast<size_t>(std::countr_zero(found)) / 8];
            if (i == listener || (!areAllRound && !TouchesExactly(slot, slots[i]))) continue;
            isNew |= ~before[i / 64] >> i % 64 & 1;
            company[inside++] = i;
        }
    }
    if (isAsBefore(static_cast<int>(inside)) && !isNew) return false;
    std::fill(now.begin(), now.end(), uint64_t{0});
    for (size_t i = 0; i < inside; ++i) now[company[i] / 64] |= Bit(company[i]);
    return true;
}

// Reports who is inside now and was not before, or the other way round.
void Overlap::Compare(size_t listener) {
    const Slot& slot = slots[listener];
    std::vector<uint64_t>& row = rows[static_cast<size_t>(slot.row)];
    const size_t firstEnter = enters.size();
    for (size_t word = 0; word < now.size(); ++word) {
        for (uint64_t changed = row[word] ^ now[word]; changed; changed &= changed - 1) {
            size_t i = word * 64 + static_cast<size_t>(std::countr_zero(changed));
            (now[word] & Bit(i) ? enters : exits)
                .push_back({slot.ref.Get(),
                            {slots[i].ref, slots[i].id},
                            listener,
                            i,
                            slot.isSwept ? WayTo(slot, slots[i].center) : 0});
        }
        row[word] = now[word];
    }
    if (slot.isSwept)
        std::sort(enters.begin() + static_cast<long>(firstEnter), enters.end(),
                  [](const Report& a, const Report& b) {
                      return a.way != b.way ? a.way < b.way : a.otherSlot < b.otherSlot;
                  });
}

bool Overlap::TouchesExactly(const Slot& slot, const Slot& other) const {
    Shape shape = slot.isBox ? ShapeOf(*slot.area) : Shape{.center = slot.center, .radius = slot.radius};
    if (slot.isSwept) shape.center = slot.last + (slot.center - slot.last) * WayTo(slot, other.center);
    return Touches(
        shape, other.isBox ? ShapeOf(*other.area) : Shape{.center = other.center, .radius = other.radius});
}

// The part of its way at which a shot comes nearest to a point.
float Overlap::WayTo(const Slot& slot, Vec2 point) {
    Vec2 way = slot.center - slot.last;
    float length = way.SqrLength();
    return length > 0 ? Clamp01(Dot(point - slot.last, way) / length) : 0;
}

// What a report changes (a unit dies, a shot is spent) takes back the reports that would come too late.
void Overlap::Deliver() {
    for (size_t i = 0; i < exits.size(); ++i) {
        const Report report = exits[i];
        Area* area = report.listener.Get();
        if (area && area->Object().IsActive()) area->exited(report.other);
    }
    for (size_t i = 0; i < enters.size(); ++i) {
        const Report report = enters[i];
        const Slot& slot = slots[report.slot];
        const Slot& other = slots[report.otherSlot];
        bool isValid = slot.isLive && other.isLive;
        if (isValid) {
            Area& area = *slot.area;
            int layerNow = area.Object().layer, otherLayer = other.area->Object().layer;
            isValid = layerNow >= 0 && layerNow < kLayers && otherLayer >= 0 && otherLayer < kLayers &&
                      meets[layerNow] >> otherLayer & 1;
        }
        if (isValid) {
            slot.area->entered(report.other);
        } else if (slot.row >= 0) {
            rows[static_cast<size_t>(slot.row)][report.otherSlot / 64] &= ~Bit(report.otherSlot);
            slots[report.slot].inside = -1;
        }
    }
}

// ---- questions at any moment ----

template <class F>
void Overlap::ForEachOn(uint32_t layers, F visit) const {
    for (const Slot& slot : slots) {
        if (!slot.isLive) continue;
        Area& area = *slot.area;
        int onLayer = area.Object().layer;
        if (onLayer < 0 || onLayer >= kLayers || !(layers >> onLayer & 1)) continue;
        Shape shape = ShapeOf(area);
        if (shape.radius > 0) visit(area, shape);
    }
}

void Overlap::FindInCircle(Vec2 center, float radius, uint32_t layers, std::vector<Area*>& found) {
    found.clear();
    Shape circle{.center = center, .radius = radius};
    Get().ForEachOn(layers, [&](Area& area, const Shape& shape) {
        if (Touches(circle, shape)) found.push_back(&area);
    });
}

void Overlap::FindOnRay(Vec2 from, Vec2 to, uint32_t layers, std::vector<RayHit>& found) {
    found.clear();
    Vec2 way = to - from;
    float length = way.Length();
    Vec2 direction = length > 0 ? way / length : Vec2{1, 0};
    Get().ForEachOn(layers, [&](Area& area, const Shape& shape) {
        float begin = 0, end = length;
        if (shape.half == Vec2{}) {
            float middle = Dot(shape.center - from, direction);
            float side = (from + direction * middle - shape.center).SqrLength();
            float part = shape.radius * shape.radius - side;
            if (part <= 0) return;
            begin = std::max(begin, middle - std::sqrt(part));
            end = std::min(end, middle + std::sqrt(part));
        } else {
            Vec2 start = Local(from - shape.center, shape.right), step = Local(direction, shape.right);
            auto cut = [&](float at, float speed, float half) {
                if (speed == 0) return std::abs(at) < half;
                float a = (-half - at) / speed, b = (half - at) / speed;
                begin = std::max(begin, std::min(a, b));
                end = std::min(end, std::max(a, b));
                return true;
            };
            if (!cut(start.x, step.x, shape.half.x) || !cut(start.y, step.y, shape.half.y)) return;
        }
        if (begin <= end) found.push_back({&area, from + direction * begin, begin});
    });
    std::stable_sort(found.begin(), found.end(),
                     [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
}
