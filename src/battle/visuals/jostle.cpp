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
constexpr float kGivingWay = 9, kComingBack = 2.2f;  // parts a second
constexpr size_t kLargestCrowd = 150;  // among more there is no room to give, and looking for it is dear

std::vector<Elbows*> allElbows;

Vec2 InRooms(Vec2 way) { return {way.x / kElbowRoom.x, way.y / kElbowRoom.y}; }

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

void Jostle::Frame() {
    // Longer strides would make a dense crowd tremble.
    const double now = Scene().DrawnTime();
    const float seconds = std::min(static_cast<float>(now - std::exchange(lastTime, now)), 1 / 30.0f);
    if (seconds <= 0 || allElbows.size() > kLargestCrowd) return;

    members.clear();
    for (Elbows* elbows : allElbows)
        if (const BaseUnit* unit = elbows->unit.Get(); unit && !unit->isDead)
            members.push_back({elbows, InRooms(unit->Position() + unit->DrawnShift()), {}});
    std::sort(members.begin(), members.end(),
              [](const Member& a, const Member& b) { return a.drawnAt.x < b.drawnAt.x; });

    Member* const end = members.data() + members.size();
    for (Member* one = members.data(); one != end; ++one) {
        for (Member* other = one + 1; other != end && other->drawnAt.x - one->drawnAt.x < 1; ++other) {
            const Vec2 way = other->drawnAt - one->drawnAt;
            if (way.SqrLength() >= 1) continue;
            const float distance = way.Length();
            const Vec2 push = (distance > 0 ? way / distance : Vec2{1, 0}) * (1 - distance);
            one->push -= push;
            other->push += push;
        }
        const Elbows& elbows = *one->elbows;
        Vec2 shift = InRooms(elbows.presence->shift);
        shift += (one->push * kGivingWay + (InRooms(elbows.ownShift) - shift) * kComingBack) * seconds;
        elbows.presence->shift = shift / std::max(1.0f, shift.Length() / elbows.leeway) * kElbowRoom;
    }
}
