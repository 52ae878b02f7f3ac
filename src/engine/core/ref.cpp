/*
 * Keeps the table behind all handles, where a slot holds an object and a generation. The
 * constructor takes a slot and notes its generation in the handle; EndRefs empties the slot and
 * raises the generation, so that older handles no longer match. Only the destructor gives the slot
 * back, and its next user goes on with the raised generation.
 */
#include "engine/core/ref.h"

#include <cstdlib>
#include <new>

// The table never shrinks and outlives every static object that may still be destroyed at exit.
struct SlotTable {
    static uint32_t Take() {
        if (freeSlots > 0) return freeList[--freeSlots];
        if (used >= capacity) Grow();
        Referable::slots[used] = {nullptr, 1, 0};
        return used++;
    }
    static void Give(uint32_t slot) { freeList[freeSlots++] = slot; }

    static void Grow() {
        uint32_t wanted = capacity ? capacity * 2 : 4096;
        // Until the first growth `slots` points at the static `empty`, which realloc must never be
        // given.
        auto* grown = static_cast<Referable::Slot*>(
            std::realloc(capacity ? Referable::slots : nullptr, wanted * sizeof(Referable::Slot)));
        // As long as the table, so Give always has room and a destructor need not allocate.
        auto* list = static_cast<uint32_t*>(std::realloc(freeList, wanted * sizeof(uint32_t)));
        if (!grown || !list) throw std::bad_alloc();
        if (!capacity) grown[0] = empty;
        Referable::slots = grown;
        freeList = list;
        capacity = wanted;
    }

    static constinit inline Referable::Slot empty{nullptr, 0, 0};
    static inline uint32_t capacity = 0;
    static inline uint32_t used = 1;
    static inline uint32_t* freeList = nullptr;
    static inline uint32_t freeSlots = 0;
};

constinit Referable::Slot* Referable::slots = &SlotTable::empty;

Referable::Referable() {
    handle.slot = SlotTable::Take();
    Slot& slot = slots[handle.slot];
    slot.target = this;
    handle.generation = slot.generation;
}

void Referable::EndRefs() {
    Slot& slot = slots[handle.slot];
    // Already ended, perhaps before the destructor: a second call changes nothing.
    if (slot.target != this) return;
    slot.target = nullptr;
    ++slot.generation;
    ++slot.life;
}

Referable::~Referable() {
    EndRefs();
    SlotTable::Give(handle.slot);
}

void LostReference::Throw(std::string_view type) {
    throw LostReference("a lost " + std::string(type) + " was used");
}
