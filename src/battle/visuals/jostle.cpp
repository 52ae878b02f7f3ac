#include "battle/visuals/jostle.h"

#include <algorithm>
#include <utility>

#include "battle/units/base_unit.h"
#include "engine/draw/presence.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Elbows);
REGISTER_COMPONENT(Jostle);

namespace {

constexpr Vec2 kElbowRoom{0.8f, 0.55f};           // wider than a bar, and half as high as a figure
constexpr float kGivingWay = 3, kComingBack = 2;  // parts a second
constexpr float kStride = 0.098f;  // seconds between two looks around; longer ones make a dense crowd tremble
constexpr size_t kLargestCrowd = 150;  // among more there is no room to give, and looking for it is dear

std::vector<Elbows*> allElbows;

Vec2 InRooms(Vec2 way) {
    constexpr Vec2 kRooms{1 / kElbowRoom.x, 1 / kElbowRoom.y};
    return way * kRooms;
}

}  // namespace

void Elbows::Describe(Type<Elbows>& t) {
    t.Base<Component>();
    t.Field("leeway", &Elbows::leeway);
}

void Elbows::OnEnable() {
    unit = Get<BaseUnit>();
    presence = Get<Presence>();
    ownShift = presence->shift;
    allElbows.push_back(this);
}

void Elbows::OnDisable() { std::erase(allElbows, this); }

void Jostle::OnWake() {
    allElbows.reserve(4 * kLargestCrowd);
    members.reserve(kLargestCrowd);
}

// Two who touch give way to each other.
void Jostle::Part(Member& one, Member& other) {
    const Vec2 way = other.drawnAt - one.drawnAt;
    if (way.SqrLength() >= 1) return;
    const float distance = way.Length();
    const Vec2 push = distance > 0 ? way * ((1 - distance) / distance) : Vec2{1, 0};
    one.push -= push;
    other.push += push;
}

void Jostle::Frame() {
    const double now = Scene().DrawnTime();
    const float seconds = std::min(static_cast<float>(now - std::exchange(lastTime, now)), kStride);
    if (seconds <= 0 || allElbows.size() > kLargestCrowd) return;
    if (now >= nextLook) {
        nextLook = now + kStride;
        FindWays();
    }
    for (Elbows* elbows : allElbows)
        if (elbows->speed != Vec2{}) elbows->presence->shift += elbows->speed * seconds;
}

void Jostle::FindWays() {
    // Row by row, each as high as a room and from left to right: so who touches stands close by in the same
    // row or in the next. They nearly stand in that order already, for nobody gets far in one frame.
    constexpr float kRow = 100;  // more rooms than the field is wide
    members.clear();
    for (Elbows* elbows : allElbows) {
        const Vec2 shift = InRooms(elbows->presence->shift);
        const Vec2 drawnAt = InRooms(elbows->Object().WorldPosition()) + shift;
        const auto row = static_cast<float>(static_cast<int>(drawnAt.y + kRow / 2));
        members.push_back({row * kRow + drawnAt.x, elbows, drawnAt, InRooms(elbows->ownShift) - shift, {}});
    }
    for (size_t i = 1; i < members.size(); ++i)
        for (size_t j = i; j > 0 && members[j].order < members[j - 1].order; --j)
            std::swap(members[j], members[j - 1]);
    for (size_t i = 0; i < members.size(); ++i) {
        allElbows[i] = members[i].elbows;
        allElbows[i]->speed = {};
    }
    std::erase_if(members, [](const Member& member) { return member.elbows->unit->isDead; });

    Member* const end = members.data() + members.size();
    Member* next = members.data();
    for (Member* one = members.data(); one != end; ++one) {
        for (Member* other = one + 1; other != end && other->order < one->order + 1; ++other)
            Part(*one, *other);
        while (next != end && next->order <= one->order + kRow - 1) ++next;
        for (Member* other = next; other != end && other->order < one->order + kRow + 1; ++other)
            Part(*one, *other);
    }
    for (const Member& one : members) {
        if (one.push == Vec2{} && one.wayBack.SqrLength() < 1e-6f) continue;
        const Vec2 shift = InRooms(one.elbows->presence->shift);
        Vec2 next = shift + (one.push * kGivingWay + one.wayBack * kComingBack) * kStride;
        next = next / std::max(1.0f, next.Length() / one.elbows->leeway);
        one.elbows->speed = (next - shift) / kStride * kElbowRoom;
    }
}
