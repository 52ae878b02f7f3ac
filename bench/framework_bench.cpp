// What events, routines, timers and the battle's update loop cost, each for as many as a busy battle has. In
// it more wait in their pools than are on the field; here there are as many of both.
#include "allocations.h"
#include "engine/scene/world.h"
#include "framework/time/timer_service.h"
#include "framework/time/update_manager.h"

namespace {

struct Listener : Referable, IUpdatable {
    int heard = 0;
    void Hear(int value) { heard += value; }
    void Ring() { ++heard; }
    void UpdateManually() override { ++heard; }
};

void RaiseEvent(benchmark::State& state) {
    Signal<int> event;
    std::vector<Listener> listeners(static_cast<size_t>(state.range(0)));
    for (Listener& listener : listeners) event += {&listener, &Listener::Hear};
    CountAllocations allocations(state);
    for (auto _ : state) event(1);
}
BENCHMARK(RaiseEvent)->Arg(1)->Arg(10);

// The limit of the above: the calls alone.
void CallDirectly(benchmark::State& state) {
    std::vector<Listener> listeners(static_cast<size_t>(state.range(0)));
    for (auto _ : state)
        for (Listener& listener : listeners) {
            listener.Hear(1);
            benchmark::DoNotOptimize(listener);
        }
}
BENCHMARK(CallDirectly)->Arg(10);

Routine Forever() {
    for (;;) co_await NextStep();
}

// So many routines, each going on once.
void ResumeRoutines(benchmark::State& state) {
    World world;
    for (int i = 0; i < state.range(0); ++i) world.Start(Forever());
    world.RunFrame(World::kStep, 1);
    CountAllocations allocations(state);
    for (auto _ : state) world.RunFrame(World::kStep, 1);
}
BENCHMARK(ResumeRoutines)->Arg(1)->Arg(100);

// A step in which each of so many units waits for two timers and asks for one anew.
void TickTimers(benchmark::State& state) {
    World world;
    auto& timers = TimerService::Instance();
    std::vector<Listener> units(static_cast<size_t>(state.range(0))), pooled(units.size());
    for (Listener& unit : units) timers.InvokeRepeating(&unit, &Listener::Ring, 1, 1);
    for (Listener& unit : pooled) timers.Invoke(&unit, &Listener::Ring, World::kStep);
    auto step = [&] {
        for (Listener& unit : units) timers.Invoke(&unit, &Listener::UpdateManually, 0.5f);
        world.RunFrame(World::kStep, 1);
    };
    for (int i = 0; i < 3; ++i) step();
    CountAllocations allocations(state);
    for (auto _ : state) step();
}
BENCHMARK(TickTimers)->Arg(100)->Arg(1000);

void UpdateUnits(benchmark::State& state) {
    UpdateManager manager;
    std::vector<Listener> units(static_cast<size_t>(state.range(0))), pooled(units.size());
    for (Listener& unit : units) manager.Register(&unit);
    for (Listener& unit : pooled) manager.Register(&unit), manager.Unregister(&unit);
    manager.Update();
    CountAllocations allocations(state);
    for (auto _ : state) {
        manager.Unregister(&units[0]);  // one leaves and comes back in each round
        manager.Register(&units[0]);
        manager.Update();
    }
}
BENCHMARK(UpdateUnits)->Arg(400);

}  // namespace
