#include "engine/core/ref.h"

#include <cstdlib>
#include <new>

// The table never shrinks and outlives every static object that may still be destroyed at exit.
struct SlotTable {
    static uint32_t Take() {
        if (freeSlots > 0) return freeList[--freeSlots];
        if (used >= capacity) Grow();
        Target::slots[used] = {nullptr, 1, 0};
        return used++;
    }
    static void Give(uint32_t slot) { freeList[freeSlots++] = slot; }

    static void Grow() {
        uint32_t wanted = capacity ? capacity * 2 : 4096;
        auto* grown = static_cast<Target::Slot*>(
            std::realloc(capacity ? Target::slots : nullptr, wanted * sizeof(Target::Slot)));
        auto* list = static_cast<uint32_t*>(std::realloc(freeList, wanted * sizeof(uint32_t)));
        if (!grown || !list) throw std::bad_alloc();
        if (!capacity) grown[0] = empty;
        Target::slots = grown;
        freeList = list;
        capacity = wanted;
    }

    static constinit inline Target::Slot empty{nullptr, 0, 0};
    static inline uint32_t capacity = 0;
    static inline uint32_t used = 1;
    static inline uint32_t* freeList = nullptr;
    static inline uint32_t freeSlots = 0;
};

constinit Target::Slot* Target::slots = &SlotTable::empty;

Target::Target() {
    handle.slot = SlotTable::Take();
    Slot& slot = slots[handle.slot];
    slot.target = this;
    handle.generation = slot.generation;
}

void Target::EndRefs() {
    Slot& slot = slots[handle.slot];
    if (slot.target != this) return;
    slot.target = nullptr;
    ++slot.generation;
    ++slot.life;
}

Target::~Target() {
    EndRefs();
    SlotTable::Give(handle.slot);
}

void Lost::Throw(std::string_view type) { throw Lost("a lost " + std::string(type) + " was used"); }
