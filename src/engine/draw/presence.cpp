/*
 * Turns a few stored moments into the way an object is drawn. OnEnable and OnDisable note the
 * times, and Pose makes offset, scale and alpha of them when asked. One that is switched off while
 * it can still be seen joins a shared list, from which it can be drawn until it has faded.
 */
#include "engine/draw/presence.h"

#include "engine/animation/tween.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(Presence);

namespace {

std::vector<Ref<Presence>> lingering;

// How much of a span has passed; one without length is over as soon as it begins.
float PartOf(double passed, float span) {
    return span > 0 ? static_cast<float>(std::clamp(passed / span, 0.0, 1.0)) : passed >= 0 ? 1.0f : 0.0f;
}

}  // namespace

void Presence::Describe(Type<Presence>& t) {
    t.Base<Component>();
    t.Field("fadeIn", &Presence::fadeIn);
    t.Field("rise", &Presence::rise);
    t.Field("fadeOut", &Presence::fadeOut);
    t.Field("lingers", &Presence::lingers);
    t.Field("stray", &Presence::stray);
    t.Field("leastSize", &Presence::leastSize);
}

void Presence::OnEnable() {
    cameAt = World::Instance().RealTime();
    leftAt = goneAt = kNever;
    shift = {};
    near = 0;
    size = 1;
    if (stray == Vec2{}) return;
    // By the golden angle: those who come one after the other are always far apart.
    static float side = 0;
    // Shared by all presences: the first three get 137.5, 275 and 52.5 degrees.
    side = std::fmod(side + 137.5f, 360.0f);
    shift = stray * Vec2{std::cos(side * kDegToRad), std::sin(side * kDegToRad)};
}

void Presence::OnDisable() {
    leftAt = World::Instance().RealTime();
    // Pose needs the new leftAt: with a fadeOut of 0 it already gives alpha 0, and nothing
    // lingers.
    if (!lingers || leftAt == cameAt || Pose().alpha < 0.01f) return;
    std::erase_if(lingering, [this](const Ref<Presence>& other) {
        return !other || other.Get() == this || other->IsActive() || leftAt - other->leftAt > other->fadeOut;
    });
    lingering.reserve(256);  // so that a fight allocates nothing
    // A full list turns newcomers away instead of growing.
    if (lingering.size() < lingering.capacity()) lingering.push_back(this);
}

const std::vector<Ref<Presence>>& Presence::Lingering() { return lingering; }

void Presence::LeaveIn(float seconds) { goneAt = World::Instance().GameTime() + seconds; }

DrawnPose Presence::Pose() const {
    // Age stops at leftAt, so one switched off 0.06 seconds into a fadeIn of 0.15 fades out from
    // 0.4, not from full alpha.
    const double now = World::Instance().RealTime(), age = std::min(now, leftAt) - cameAt;
    DrawnPose pose{.offset = shift, .scale = {size, size}};
    pose.alpha = PartOf(age, fadeIn) * (1 - PartOf(now - leftAt, fadeOut)) *
                 PartOf(goneAt - World::Instance().DrawnTime(), fadeOut);
    if (age < rise) {
        const float grown = ApplyEase(Ease::OutBack, PartOf(age, rise));
        pose.scale = pose.scale * Vec2{Lerp(0.85f, 1.0f, grown), 0.15f + 0.85f * grown};
    }
    return pose;
}
