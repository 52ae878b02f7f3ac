// One value for each object, in the order in which the objects first came. An object that comes back keeps
// its place; what is kept for objects that are gone is dropped when the table would have to grow.
//
// Most objects of a battle wait in their pools. So who has nothing to do is told to rest, and ForEachBusy
// passes him over until he is asked for with [] again.
#pragma once
#include <bit>
#include <vector>

#include "engine/core/ref.h"

template <class T>
class ObjectTable {
  public:
    struct Entry {
        Handle key;
        T value;
    };

    // None for an object that never came.
    T* Find(Handle key) {
        const size_t place = PlaceOf(key);
        return place < entries.size() ? &entries[place].value : nullptr;
    }
    // Appends a default value for a new object.
    T& operator[](Handle key) {
        size_t place = PlaceOf(key);
        if (place == entries.size()) place = Append(key);
        busy[place / 64] |= Bit(place);
        return entries[place].value;
    }
    void SetIdle(Handle key) {
        const size_t place = PlaceOf(key);
        if (place < entries.size()) busy[place / 64] &= ~Bit(place);
    }
    void Reserve(size_t count) { entries.reserve(count), busy.reserve(count / 64 + 1); }
    void Clear() { entries.clear(), busy.clear(); }
    // Nobody may be added meanwhile. A visit that clears the table is the last one.
    template <class F>
    void ForEachBusy(F visit) {
        for (size_t word = 0; word < busy.size(); ++word)
            for (uint64_t left = busy[word]; left;) {
                Entry& entry = First(word, left);
                left &= left - 1;
                // Objects lie all over the memory: the next one is on its way while this one is visited.
                if constexpr (std::is_pointer_v<T>)
                    if (left) __builtin_prefetch(First(word, left).value);
                visit(entry);
                if (entries.empty()) return;
            }
    }

  private:
    static uint64_t Bit(size_t place) { return uint64_t{1} << place % 64; }
    Entry& First(size_t word, uint64_t bits) {
        return entries[word * 64 + static_cast<size_t>(std::countr_zero(bits))];
    }

    // As many as there are for an object that never came.
    size_t PlaceOf(Handle key) const {
        const size_t place = key.slot < places.size() ? places[key.slot] : entries.size();
        return place < entries.size() && entries[place].key == key ? place : entries.size();
    }
    [[gnu::noinline]] size_t Append(Handle key) {
        if (entries.size() == entries.capacity()) MakeRoom();
        if (places.size() <= key.slot) places.resize(key.slot + 1);
        places[key.slot] = static_cast<uint32_t>(entries.size());
        entries.push_back({key, T{}});
        busy.resize(entries.size() / 64 + 1);
        return entries.size() - 1;
    }
    void MakeRoom() {
        size_t kept = 0;
        for (size_t i = 0; i < entries.size(); ++i) {
            const bool isBusy = busy[i / 64] & Bit(i);
            busy[i / 64] &= ~Bit(i);
            if (!Referable::Find(entries[i].key)) continue;
            if (isBusy) busy[kept / 64] |= Bit(kept);
            places[entries[i].key.slot] = static_cast<uint32_t>(kept);
            if (kept != i) entries[kept] = std::move(entries[i]);
            ++kept;
        }
        entries.resize(kept);
        if (kept * 2 >= entries.capacity()) entries.reserve(entries.capacity() * 2 + 64);
    }

    std::vector<Entry> entries;
    std::vector<uint32_t> places;  // by the handle's slot
    std::vector<uint64_t> busy;    // a bit for each entry
};
