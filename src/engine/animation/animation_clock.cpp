/*
 * Keeps one list of everything that is switched on and ticks it from two turns of the world, each
 * serving the entries whose isRealTime fits. Entries may come and go during a tick: new ones are
 * appended, old ones become null and are swept out after a run.
 */
#include "engine/animation/animation_clock.h"

#include <algorithm>

#include "engine/animation/tween.h"
#include "engine/scene/world.h"

AnimationClock::AnimationClock() {
    Tween::IsRunning(World::Instance().Root());  // tweens have their turn first, whoever is used first
    World::Instance().On(Turn::Motion).Add({this, &AnimationClock::RunStep});
    World::Instance().On(Turn::RealMotion).Add({this, &AnimationClock::RunFrame});
}

void Animated::StartClock() { World::Instance().Service<AnimationClock>().running.push_back(this); }

void Animated::StopClock() {
    auto& running = World::Instance().Service<AnimationClock>().running;
    // Erasing would shift the entries under a Run() in progress, and one would miss its tick.
    std::replace(running.begin(), running.end(), this, static_cast<Animated*>(nullptr));
}

void AnimationClock::RunStep() { Run(false, static_cast<float>(World::kStep)); }
void AnimationClock::RunFrame() { Run(true, World::Instance().FrameTime()); }

void AnimationClock::Run(bool isRealTime, float seconds) {
    bool hasGaps = false;
    // The count is fixed here, so whoever starts during this run waits for the next. In an empty
    // list `last` wraps round, but the loop never uses it.
    const size_t count = running.size(), last = count - 1;
    for (size_t i = 0; i < count; ++i) {
        // They lie all over the memory: the next ones are on their way while this one moves.
        __builtin_prefetch(running[std::min(i + 3, last)]);
        Animated* const moving = running[i];
        if (!moving) {
            hasGaps = true;
            continue;
        }
        if (moving->isRealTime != isRealTime) continue;
        // One that throws must not stop the ones behind it.
        try {
            moving->Tick(seconds);
        } catch (const std::exception& e) {
            Log::RepeatedException("an animation", e);
        }
    }
    if (hasGaps) std::erase(running, nullptr);
}
