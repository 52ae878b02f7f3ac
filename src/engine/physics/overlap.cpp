#include "engine/physics/overlap.h"

#include <bit>
#include <cstring>

#include "engine/scene/world.h"

REGISTER_COMPONENT(CircleArea);
REGISTER_COMPONENT(BoxArea);

// ---- what the overlap world keeps ----

static constexpr size_t kGroup = 16;  // as many as are tested at once
static constexpr uint64_t kUnknown = ~uint64_t{0};

// Where an area is: its circle, or the circle around its box.
struct Overlap::Shape {
    Vec2 center;
    float radius = 0;
    Vec2 right{1, 0};  // along the box's width
    Vec2 half;         // of the box's size; 0 for a circle
};

struct Overlap::Slot {
    Area* area = nullptr;  // while it is live
    const SceneObject* object = nullptr;
    Ref<Area> ref;
    int id = 0;
    bool isLive = false;   // otherwise it leaves everyone with the next step
    bool isMuted = false;  // its object was switched off: nothing is reported to it any more
    bool isHeard = false;  // somebody listens to its reports
    bool isSwept = false;
    bool isBox = false;
    bool hasLast = false;
    uint32_t meets = 0;  // a bit for each layer; none while it has no size or is switched off
    Vec2 center;         // in this step
    Vec2 last;           // in the step before
    float radius = 0;
    int contactsIndex = -1;  // for an area that is heard
};

// Everybody on a layer, as plain numbers for the tests of everyone with everyone.
struct Overlap::Crowd {
    std::vector<float> x, y, radius;
    std::vector<uint32_t> slots;
    size_t size = 0, sizeBefore = 0, room = 0;  // so many fit in before the vectors have to grow
    bool hasBox = false;
    bool isOther = false;  // than in the step before
    uint64_t lineup = 0;   // counts the steps in which it was another one

    void Clear() { sizeBefore = size, size = 0, hasBox = isOther = false; }
    void Add(const Slot& slot, uint32_t number) {
        if (size == room) MakeRoom();
        x[size] = slot.center.x;
        y[size] = slot.center.y;
        radius[size] = slot.radius;
        isOther |= std::exchange(slots[size], number) != number;
        hasBox |= slot.isBox;
        ++size;
    }
    [[gnu::noinline]] void MakeRoom() {
        room = 2 * room + kGroup;
        const size_t whole = room + kGroup;
        x.resize(whole), y.resize(whole), radius.resize(whole), slots.resize(whole);
    }
    // Whole groups, so that none is tested on its own; nobody reaches those that fill the last one up.
    void Close() {
        constexpr float kFar = 1e15f;
        if (size > 0) std::fill_n(&x[size], kGroup, kFar);
        if (isOther || size != sizeBefore) ++lineup;
    }
    size_t Groups() const { return (size + kGroup - 1) / kGroup * kGroup; }
};

// Who is inside an area.
struct Overlap::AreaContacts {
    std::vector<uint32_t> slots;  // in their order
    // Of each crowd that it meets, 1 for whoever its circle touched last; as wide as what is compared.
    std::vector<uint32_t> touched;
    uint32_t meets = 0;  // which crowds these were, and their lineups
    uint64_t lineups = kUnknown;

    AreaContacts() { slots.reserve(64), touched.reserve(512); }  // enough for a large battle
    void Leave() { slots.clear(), lineups = kUnknown; }
};

struct Overlap::Report {
    LifeRef<Area> listener;
    Contact other;
    size_t slot = 0;
    uint32_t otherSlot = 0;
    float way = 0;  // how far along its way a swept area met the other
};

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

Overlap& Overlap::Get() { return World::Instance().Service<Overlap>(); }

Overlap::Overlap() : crowds(kLayers) { World::Instance().On(Turn::Overlap).Add({this, &Overlap::Step}); }
Overlap::~Overlap() = default;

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

void Overlap::Refresh() {
    heard.clear();
    for (Crowd& crowd : crowds) crowd.Clear();
    ForEachBit(used, [this](size_t i) {
        Slot& slot = slots[i];
        slot.meets = 0;
        if (slot.isLive) Locate(static_cast<uint32_t>(i));
        if (slot.contactsIndex >= 0 || (slot.isHeard && slot.meets))
            heard.push_back(static_cast<uint32_t>(i));
    });
    for (Crowd& crowd : crowds) crowd.Close();
}

inline void Overlap::Locate(uint32_t number) {
    // Areas and objects lie all over the memory: the next ones are on their way while this one is looked at.
    Slot& slot = slots[number];
    const Slot* soon = std::min(&slot + 7, &slots.back());
    __builtin_prefetch(&soon->area->exited);
    __builtin_prefetch(&soon->area->isSwept);
    __builtin_prefetch(&soon->object->layer);
    const Area& area = *slot.area;
    const int layer = slot.object->layer;
    slot.isHeard = !area.entered.IsEmpty() || !area.exited.IsEmpty();
    const uint32_t met = layer >= 0 && layer < kLayers ? meets[layer] : 0;
    if (!met) {  // it is there for fingers alone
        slot.hasLast = false;
        return;
    }
    const Matrix& place = slot.object->Transform();
    const Vec2 center = CenterOf(area, place);
    slot.last = slot.hasLast ? slot.center : center;
    slot.hasLast = true;
    slot.center = center;
    slot.radius = slot.isBox ? ShapeOf(area).radius : RadiusOf(static_cast<const CircleArea&>(area), place);
    slot.isSwept = area.isSwept;
    if (slot.radius <= 0) return;
    slot.meets = met;
    crowds[layer].Add(slot, number);
}

// ---- the step ----

void Overlap::Step() {
    Refresh();
    exits.clear();
    enters.clear();
    for (const uint32_t i : heard) {
        Slot& slot = slots[i];
        if (slot.contactsIndex < 0) {
            if (freeAreaContacts.empty()) {
                freeAreaContacts.push_back(static_cast<int>(areaContacts.size()));
                areaContacts.emplace_back();
            }
            slot.contactsIndex = freeAreaContacts.back();
            freeAreaContacts.pop_back();
        }
        AreaContacts& contacts = areaContacts[static_cast<size_t>(slot.contactsIndex)];
        if (!slot.isMuted && slot.isHeard && HasChanged(slot, contacts)) Compare(i);
        if (slot.isLive && slot.isHeard) continue;
        contacts.Leave();
        freeAreaContacts.push_back(std::exchange(slot.contactsIndex, -1));
    }
    // Everyone knows by now that they left.
    for (size_t slot : leftSlots) used[slot / 64] &= ~Bit(slot);
    freeSlots.insert(freeSlots.end(), leftSlots.begin(), leftSlots.end());
    leftSlots.clear();
    Deliver();
}

// Plain numbers in a row and no branches, so that the compiler tests several at once: for some hundred units
// that is faster than any grid. Most machines can test eight. Answers whether `inside` has changed.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)  // which cannot start with a choice of functions
__attribute__((target_clones("avx2", "default")))
#endif
static bool
TestAll(size_t count, const float* __restrict x, const float* __restrict y, const float* __restrict radius,
        Vec2 center, float reach, uint32_t* __restrict inside) {
    uint32_t changed = 0;
    for (size_t i = 0; i < count; ++i) {
        const float dx = x[i] - center.x, dy = y[i] - center.y, sum = radius[i] + reach;
        const uint32_t isInside = dx * dx + dy * dy < sum * sum;
        changed |= inside[i] ^ isInside;
        inside[i] = isInside;
    }
    return changed;
}

// In most steps the same circles touch as in the one before, and nobody has to ask who they are. Boxes and
// whoever is swept have to be looked at more closely each time.
inline bool Overlap::HasChanged(const Slot& slot, AreaContacts& contacts) const {
    Vec2 center = slot.center;
    float reach = slot.radius;
    // For a shot, first whatever the circle around its whole way touches.
    if (slot.isSwept && slot.last != center) {
        reach += Distance(slot.last, center) / 2;
        center = (slot.last + center) / 2;
    }
    bool hasNews = slot.isSwept || slot.isBox;
    size_t begin = 0;
    uint64_t lineups = 0;
    for (uint32_t layers = slot.meets; layers; layers &= layers - 1) {
        const Crowd& crowd = crowds[static_cast<size_t>(std::countr_zero(layers))];
        const size_t count = crowd.Groups();
        if (contacts.touched.size() < begin + count) contacts.touched.resize(begin + count);
        hasNews |= TestAll(count, crowd.x.data(), crowd.y.data(), crowd.radius.data(), center, reach,
                           contacts.touched.data() + begin);
        hasNews |= crowd.hasBox;
        begin += count;
        lineups += crowd.lineup;
    }
    hasNews |= contacts.meets != slot.meets || contacts.lineups != lineups;
    contacts.meets = slot.meets;
    contacts.lineups = lineups;
    return hasNews;
}

// Of eight numbers that are 0 or 1, a bit for each: two at a time, as they lie in the memory.
static uint64_t BitsOf(const uint32_t* eight) {
    uint64_t pairs[4];
    std::memcpy(pairs, eight, sizeof pairs);
    const uint64_t even = pairs[0] | pairs[1] << 2 | pairs[2] << 4 | pairs[3] << 6;
    return (even | even >> 31) & 0xff;
}

// Reports who is inside now and was not before, or the other way round.
void Overlap::Compare(uint32_t listener) {
    const Slot& slot = slots[listener];
    AreaContacts& contacts = areaContacts[static_cast<size_t>(slot.contactsIndex)];
    now.clear();
    const uint32_t* touched = contacts.touched.data();
    for (uint32_t layers = slot.meets; layers; layers &= layers - 1) {
        const Crowd& crowd = crowds[static_cast<size_t>(std::countr_zero(layers))];
        const bool areAllRound = !slot.isSwept && !slot.isBox && !crowd.hasBox;
        const size_t end = crowd.Groups();
        for (size_t group = 0; group < end; group += 64) {
            uint64_t found = 0;  // a bit for each
            for (size_t i = group; i < std::min(group + 64, end); i += 8)
                found |= BitsOf(touched + i) << (i - group);
            for (; found; found &= found - 1) {
                const uint32_t i = crowd.slots[group + static_cast<size_t>(std::countr_zero(found))];
                if (i != listener && (areAllRound || TouchesExactly(slot, slots[i]))) now.push_back(i);
            }
        }
        touched += end;
    }
    if (slot.meets & (slot.meets - 1)) std::sort(now.begin(), now.end());  // of several layers

    auto report = [&](std::vector<Report>& reports, uint32_t i) {
        reports.push_back({slot.ref.Get(),
                           {slots[i].ref, slots[i].id},
                           listener,
                           i,
                           slot.isSwept ? NearestPartOfWay(slot, slots[i].center) : 0});
    };
    const size_t firstEnter = enters.size();
    auto known = contacts.slots.begin();
    const auto end = contacts.slots.end();
    for (const uint32_t i : now) {
        while (known != end && *known < i) report(exits, *known++);
        if (known != end && *known == i)
            ++known;
        else
            report(enters, i);
    }
    while (known != end) report(exits, *known++);
    std::swap(contacts.slots, now);
    if (slot.isSwept)
        std::sort(enters.begin() + static_cast<long>(firstEnter), enters.end(),
                  [](const Report& a, const Report& b) {
                      return a.way != b.way ? a.way < b.way : a.otherSlot < b.otherSlot;
                  });
}

bool Overlap::TouchesExactly(const Slot& slot, const Slot& other) {
    Shape shape = slot.isBox ? ShapeOf(*slot.area) : Shape{.center = slot.center, .radius = slot.radius};
    if (slot.isSwept)
        shape.center = slot.last + (slot.center - slot.last) * NearestPartOfWay(slot, other.center);
    return Touches(
        shape, other.isBox ? ShapeOf(*other.area) : Shape{.center = other.center, .radius = other.radius});
}

// The part of its way at which a shot comes nearest to a point.
float Overlap::NearestPartOfWay(const Slot& slot, Vec2 point) {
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
        } else if (slot.contactsIndex >= 0) {
            AreaContacts& contacts = areaContacts[static_cast<size_t>(slot.contactsIndex)];
            std::erase(contacts.slots, report.otherSlot);
            contacts.lineups = kUnknown;
        }
    }
}

// ---- questions at any moment ----

void Overlap::FindInCircle(Vec2 center, float radius, uint32_t layers, std::vector<Area*>& found) {
    found.clear();
    const Shape circle{.center = center, .radius = radius};
    for (const Slot& slot : Get().slots) {
        if (!slot.isLive) continue;
        const int layer = slot.area->Object().layer;
        if (layer < 0 || layer >= kLayers || !(layers >> layer & 1)) continue;
        const Shape shape = ShapeOf(*slot.area);
        if (shape.radius > 0 && Touches(circle, shape)) found.push_back(slot.area);
    }
}
