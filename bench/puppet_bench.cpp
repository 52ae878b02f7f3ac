// Figures that walk: the clock that a battle depends on, and their drawing up to the renderer.
#include "engine/animation/puppet.h"

#include "allocations.h"
#include "engine/scene/world.h"
#include "frame.h"

namespace {

// The world is declared first and filled in the constructor, so a benchmark gets its camera and
// all its walkers running before it steps anything.
struct Crowd {
    World world;
    explicit Crowd(int count) {
        const char* figures[] = {"soldier", "enemies/hobgoblin", "enemies/lizardman",
                                 "enemies/goblin_archer"};
        SceneObject& eye = world.Create("camera");
        eye.tag = "MainCamera";
        eye.Add<Camera>();
        for (int i = 0; i < count; ++i) {
            SceneObject& object = world.Create("figure");
            // Figures stand in rows of 20 and 10 rows deep: number 45 gets x = 5 - 9.5 = -4.5 and
            // y = 2 - 5 = -3. From 200 on the places repeat, so a crowd of 400 has two at each.
            object.SetPosition({static_cast<float>(i % 20) - 9.5f, static_cast<float>(i / 20 % 10) - 5});
            auto& puppet = object.Add<Puppet>();
            puppet.SetFigure(figures[i % 4], "");
            puppet.Play("run", true);
        }
    }
};

void PuppetStep(benchmark::State& state) {
    Crowd crowd(static_cast<int>(state.range(0)));
    // These steps run before the counter exists, so what the first second of walking sets up stays
    // out of the figures.
    for (int i = 0; i < 60; ++i) crowd.world.On(Turn::Motion)();
    CountAllocations allocations(state);
    for (auto _ : state) crowd.world.On(Turn::Motion)();
}

void PuppetFrame(benchmark::State& state) {
    Crowd crowd(static_cast<int>(state.range(0)));
    // As in a battle, the figures lie side by side on one page.
    Screen::Open({1280, 720}, true);
    SharedPages::Open();
    Puppet::Prepare(crowd.world.Root());
    Painter painter;
    auto frame = [&] {
        crowd.world.On(Turn::Motion)();
        ComposeFrame(painter);
    };
    for (int i = 0; i < 60; ++i) frame();
    {
        // The inner block ends the counter before the pages are closed.
        CountAllocations allocations(state);
        for (auto _ : state) frame();
    }
    SharedPages::Close();
}

BENCHMARK(PuppetStep)->Arg(100)->Arg(400)->Unit(benchmark::kMicrosecond);
BENCHMARK(PuppetFrame)->Arg(100)->Arg(400)->Unit(benchmark::kMicrosecond);

}  // namespace
