// One value for each object, in the order in which the objects first came. An object that comes back keeps
// its place; what is kept for objects that are gone is dropped when the table would have to grow.
#pragma once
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
        if (T* found = Find(key)) return *found;
        if (entries.size() == entries.capacity()) MakeRoom();
        if (places.size() <= key.slot) places.resize(key.slot + 1);
        places[key.slot] = static_cast<uint32_t>(entries.size());
        return entries.emplace_back(Entry{key, T{}}).value;
    }
    void Reserve(size_t count) { entries.reserve(count); }
    void Clear() { entries.clear(); }
    size_t Count() const { return entries.size(); }
    Entry& At(size_t i) { return entries[i]; }

  private:
    void MakeRoom() {
        std::erase_if(entries, [](const Entry& entry) { return !Target::Find(entry.key); });
        for (size_t i = 0; i < entries.size(); ++i) places[entries[i].key.slot] = static_cast<uint32_t>(i);
        if (entries.size() * 2 >= entries.capacity()) entries.reserve(entries.capacity() * 2 + 64);
    }

    std::vector<Entry> entries;
    std::vector<uint32_t> places;  // by the handle's slot
};
