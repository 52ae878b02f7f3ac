// The overlap world beside a loop over plain arrays that finds the same entering and leaving.
#include "engine/physics/overlap.h"

#include "allocations.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"

namespace {

constexpr float kRight = 10, kTop = 5.5f;  // the screen, from its middle

// Units that walk to and fro across the field.
struct Walkers {
    std::vector<Vec2> place, speed;
    // The fixed seed gives both benchmarks the same walk, and the ranges begin where the first
    // units begin.
    explicit Walkers(int count) {
        Random random(3);
        for (int i = 0; i < count; ++i) {
            place.push_back({random.Between(-kRight, kRight), random.Between(-kTop, kTop)});
            speed.push_back({random.Between(-0.03f, 0.03f), random.Between(-0.03f, 0.03f)});
        }
    }
    // A walker may pass the edge by one step before it turns: 9.99 + 0.03 = 10.02 makes the speed
    // -0.03, and the next step is back at 9.99.
    void ForEachHandler() {
        for (size_t i = 0; i < place.size(); ++i) {
            place[i] += speed[i];
            if (std::abs(place[i].x) > kRight) speed[i].x = -speed[i].x;
            if (std::abs(place[i].y) > kTop) speed[i].y = -speed[i].y;
        }
    }
};

struct Counter : Referable {
    int64_t reports = 0;
    void Count(const Contact&) { ++reports; }
};

void OverlapStep(benchmark::State& state) {
    Walkers walkers(static_cast<int>(state.range(0)));
    Walkers ranges(static_cast<int>(state.range(1)));
    Counter counter;
    World world;
    // These are the layers given to the units and the ranges below, so they change together.
    Overlap::Meet(8, 11);
    std::vector<SceneObject*> units;
    for (Vec2 place : walkers.place) {
        SceneObject& object = world.Create("unit");
        object.layer = 8;
        object.SetPosition(place);
        object.Add<CircleArea>().radius = 0.3f;
        units.push_back(&object);
    }
    // Ranges stand still: only their places are used, not their speeds.
    for (Vec2 place : ranges.place) {
        SceneObject& object = world.Create("range");
        object.layer = 11;
        object.SetPosition(place);
        auto& area = object.Add<CircleArea>();
        area.radius = 2;
        // Entering and leaving go to one count, so a unit that crosses a range makes two reports.
        area.entered.Add({&counter, &Counter::Count});
        area.exited.Add({&counter, &Counter::Count});
    }
    auto step = [&] {
        walkers.ForEachHandler();
        for (size_t i = 0; i < units.size(); ++i) units[i]->SetPosition(walkers.place[i]);
        world.On(Turn::Overlap)();
    };
    // The first entries and the early growth of lists happen here, outside the count.
    for (int i = 0; i < 600; ++i) step();
    {
        // The block ends the count of allocations before the counter below is stored.
        CountAllocations allocations(state);
        counter.reports = 0;
        for (auto _ : state) step();
    }
    state.counters["reports"] =
        benchmark::Counter(static_cast<double>(counter.reports), benchmark::Counter::kAvgIterations);
}

void PlainLoop(benchmark::State& state) {
    Walkers walkers(static_cast<int>(state.range(0)));
    Walkers ranges(static_cast<int>(state.range(1)));
    // One flag for each pair, a row of units for each range. All start as outside, so the first
    // step reports each unit that is already within.
    std::vector<char> inside(walkers.place.size() * ranges.place.size());
    Counter counter;
    auto step = [&] {
        walkers.ForEachHandler();
        char* was = inside.data();
        for (Vec2 range : ranges.place)
            for (Vec2 unit : walkers.place) {
                // 2.3 is the sum of the radii 2 and 0.3 in OverlapStep. Squares spare the root: a
                // distance of 2.2 gives 4.84, below 5.29, and is inside.
                char is = (range - unit).SqrLength() < 2.3f * 2.3f;
                if (is != *was) counter.Count({});
                *was++ = is;
            }
    };
    for (int i = 0; i < 600; ++i) step();
    counter.reports = 0;
    for (auto _ : state) step();
    state.counters["reports"] =
        benchmark::Counter(static_cast<double>(counter.reports), benchmark::Counter::kAvgIterations);
}

BENCHMARK(OverlapStep)->Args({100, 80})->Args({500, 60})->Args({2000, 100});
BENCHMARK(PlainLoop)->Args({100, 80})->Args({500, 60})->Args({2000, 100});

}  // namespace
