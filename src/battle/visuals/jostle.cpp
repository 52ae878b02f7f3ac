#include "battle/visuals/jostle.h"

#include <algorithm>
#include <utility>

#include "battle/units/base_unit.h"
#include "engine/draw/presence.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Elbows);
REGISTER_COMPONENT(Jostle);

namespace {

constexpr Vec2 kElbowRoom{0.8f, 0.55f};              // wider than a bar, and half as high as a figure
constexpr float kGivingWay = 2, kComingBack = 1.5f;  // parts a second
constexpr float kStride = 0.148f;  // seconds between two looks around; longer ones make a dense crowd tremble
constexpr size_t kLargestCrowd = 150;  // among more there is no room to give, and looking for it is dear

struct Fighter {
    Elbows* elbows;
    BaseUnit* unit;
    Presence* presence;
    Vec2 speed;  // of his picture, a second
    // As the last look around found him, in rooms: two who are 1 apart do not touch.
    float order = 0;
    Vec2 drawnAt;
    Vec2 wayBack;  // to where he is drawn when he has room
    Vec2 push;
};
std::vector<Fighter> fighters;

Vec2 InRooms(Vec2 way) {
    constexpr Vec2 kRooms{1 / kElbowRoom.x, 1 / kElbowRoom.y};
    return way * kRooms;
}

// Two who touch give way to each other.
void Part(Fighter& one, Fighter& other) {
    const Vec2 way = other.drawnAt - one.drawnAt;
    if (way.SqrLength() >= 1) return;
    const float distance = way.Length();
    const Vec2 push = distance > 0 ? way * ((1 - distance) / distance) : Vec2{1, 0};
    one.push -= push;
    other.push += push;
}

}  // namespace

void Elbows::Describe(Type<Elbows>& t) {
    t.Base<Component>();
    t.Field("leeway", &Elbows::leeway);
}

void Elbows::OnEnable() {
    auto* presence = Get<Presence>();
    ownShift = presence->shift;
    fighters.push_back({this, Get<BaseUnit>(), presence});
}

void Elbows::OnDisable() {
    std::erase_if(fighters, [this](const Fighter& one) { return one.elbows == this; });
}

void Jostle::OnWake() { fighters.reserve(4 * kLargestCrowd); }

void Jostle::Frame() {
    const double now = Scene().DrawnTime();
    const float seconds = std::min(static_cast<float>(now - std::exchange(lastTime, now)), kStride);
    if (seconds <= 0 || fighters.size() > kLargestCrowd) return;
    if (now >= nextLook) {
        nextLook = now + kStride;
        LookAround();
    }
    for (Fighter& one : fighters)
        if (one.speed != Vec2{}) one.presence->shift += one.speed * seconds;
}

void Jostle::LookAround() {
    // Row by row, each as high as a room and from left to right: so who touches stands close by in the same
    // row or in the next. They nearly stand in that order already, for nobody gets far between two looks.
    constexpr float kRow = 100;  // more rooms than the field is wide
    constexpr float kNowhere = 1e9f;
    for (Fighter& one : fighters) {
        const Vec2 shift = InRooms(one.presence->shift);
        one.drawnAt = InRooms(one.elbows->Object().WorldPosition()) + shift;
        one.wayBack = InRooms(one.elbows->ownShift) - shift;
        one.speed = one.push = {};
        const auto row = static_cast<float>(static_cast<int>(one.drawnAt.y + kRow / 2));
        one.order = one.unit->isDead ? kNowhere : row * kRow + one.drawnAt.x;
    }
    for (size_t i = 1; i < fighters.size(); ++i)
        for (size_t j = i; j > 0 && fighters[j].order < fighters[j - 1].order; --j)
            std::swap(fighters[j], fighters[j - 1]);

    Fighter* const end = fighters.data() + fighters.size();
    Fighter* next = fighters.data();
    for (Fighter* one = fighters.data(); one != end && one->order != kNowhere; ++one) {
        for (Fighter* other = one + 1; other != end && other->order < one->order + 1; ++other)
            Part(*one, *other);
        while (next != end && next->order <= one->order + kRow - 1) ++next;
        for (Fighter* other = next; other != end && other->order < one->order + kRow + 1; ++other)
            Part(*one, *other);
    }
    for (Fighter& one : fighters) {
        if (one.order == kNowhere || (one.push == Vec2{} && one.wayBack.SqrLength() < 1e-6f)) continue;
        const Vec2 shift = InRooms(one.presence->shift);
        Vec2 aim = shift + (one.push * kGivingWay + one.wayBack * kComingBack) * kStride;
        aim = aim / std::max(1.0f, aim.Length() / one.elbows->leeway);
        one.speed = (aim - shift) / kStride * kElbowRoom;
    }
}
