/*
 * Replaces the global operator new, and with it the default array form, to count each call before
 * malloc serves it.
 */
#include "allocations.h"

#include <cstdlib>
#include <new>

static uint64_t count = 0;

uint64_t AllocationCount() { return count; }

void* operator new(size_t size) {
    ++count;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
