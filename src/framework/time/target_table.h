// One value for each object, in the order in which the objects first came. An object that comes back keeps
// its place; what is kept for objects that are gone is dropped when the table would have to grow.
//
// Most objects of a battle wait in their pools. So who has nothing to do is told to rest, and whoever goes
// through the table passes him over, until he is asked for with [] again:
//     for (size_t i = table.Next(0); i < table.Count(); i = table.Next(i + 1))
#pragma once
#include <bit>
#include <vector>

#include "engine/core/ref.h"

template <class T>
class TargetTable {
  public:
    struct Entry {
        Handle key;
        T value;
    };

    // None for an object that never came.
    T* Find(Handle key) {
        if (key.slot >= places.size()) return nullptr;
        size_t place = places[key.slot];
        return place < entries.size() && entries[place].key == key ? &entries[place].value : nullptr;
    }
    // Appends a default value for a new object.
    T& operator[](Handle key) {
        if (!Find(key)) {
            if (entries.size() == entries.capacity()) MakeRoom();
            if (places.size() <= key.slot) places.resize(key.slot + 1);
            places[key.slot] = static_cast<uint32_t>(entries.size());
            entries.push_back({key, T{}});
            busy.resize(entries.size() / 64 + 1);
        }
        const size_t place = places[key.slot];
        busy[place / 64] |= Bit(place);
        return entries[place].value;
    }
    void Rest(Handle key) {
        if (Find(key)) busy[places[key.slot] / 64] &= ~Bit(places[key.slot]);
    }
    void Reserve(size_t count) { entries.reserve(count), busy.reserve(count / 64 + 1); }
    void Clear() { entries.clear(), busy.clear(); }
    size_t Count() const { return entries.size(); }
    Entry& At(size_t i) { return entries[i]; }
    // The first from there on who does not rest; Count() when there is none.
    size_t Next(size_t i) const {
        for (; i / 64 < busy.size(); i = (i / 64 + 1) * 64)
            if (const uint64_t left = busy[i / 64] >> i % 64)
                return i + static_cast<size_t>(std::countr_zero(left));
        return entries.size();
    }

  private:
    static uint64_t Bit(size_t place) { return uint64_t{1} << place % 64; }

    void MakeRoom() {
        size_t kept = 0;
        for (size_t i = 0; i < entries.size(); ++i) {
            const bool isBusy = busy[i / 64] & Bit(i);
            busy[i / 64] &= ~Bit(i);
            if (!Target::Find(entries[i].key)) continue;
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
