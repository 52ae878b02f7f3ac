// Counts every allocation of the program, so that a benchmark can show how many one round needs.
#pragma once
#include <benchmark/benchmark.h>

#include <cstdint>

uint64_t AllocationCount();

// Reports the allocations of each iteration between its construction and its end.
class CountAllocations {
  public:
    explicit CountAllocations(benchmark::State& state) : state(state), before(AllocationCount()) {}
    ~CountAllocations() {
        state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                           benchmark::Counter::kAvgIterations);
    }

  private:
    benchmark::State& state;
    uint64_t before;
};
